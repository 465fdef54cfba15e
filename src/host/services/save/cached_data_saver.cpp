/*
 * Passes the timer and the scene, pause and quit events on to the region provider, as long as its
 * policy is Cached.
 */
#include "host/services/save/cached_data_saver.h"

#include "host/services/global_obj.h"
#include "host/services/save/save.h"

namespace Pivra::Impl::Save {

using namespace Engine;
using ::Pivra::Save;

void CachedDataSaver::Initiate() {
  if (!_ins) _ins = GlobalObj::Ins()->AddComponent<CachedDataSaver>();
}

void CachedDataSaver::OnStart() {
  Scene::ActiveChanged() += &OnSceneChanged;
  InvokeEvery(10, 10, [] { TrySave(false); });
}
void CachedDataSaver::OnDestroy() { Scene::ActiveChanged() -= &OnSceneChanged; }
void CachedDataSaver::OnPause(bool paused) {
  if (paused) TrySave(true);
}
void CachedDataSaver::OnQuit() { TrySave(true); }
void CachedDataSaver::OnSceneChanged(Ref<Scene>, Ref<Scene>) { TrySave(false); }

void CachedDataSaver::TrySave(bool immediate) {
  auto provider = Save::Provider();
  if (!provider || provider->SavingPolicy() != Save::SavingPolicy::Cached) return;
  // In FileBasedRegionProvider, the background save does nothing while an earlier one still runs,
  // and the changes wait for a later event. The immediate one waits for it and then writes on this
  // thread.
  if (immediate) Forget(provider->Save(true));
  else provider->SaveInBackground();
}

}  // namespace Pivra::Impl::Save
