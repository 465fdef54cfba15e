/*
 * Ties tweens to cancel tokens. The registrations are kept per tween in `_tokenDict` until the
 * tween is killed here or found inactive in `OnUpdate`.
 */
#include "host/components/extensions/tween_token_manager.h"

#include "engine/tasks/main_thread.h"
#include "host/base/global/global_object.h"

namespace App::Main {

using namespace Engine;

Ref<TweenTokenManager> TweenTokenManager::Ins() {
  if (!_instance) Lumora::Corla::GlobalObject::Ins()->AddComponent<TweenTokenManager>();
  return _instance;
}

void TweenTokenManager::SetToken(const TweenPtr& t, const CancelToken& token) {
  if (!t || !t->IsActive()) return;
  auto registration = token.Register([self = Ref(this), t] {
    MainThread::RunOrPost([self, t] {
      // The manager may be destroyed before the token fires; the tween is then killed without
      // touching the table.
      if (self) self->KillTween(t);
      else t->Kill();
    });
  });
  if (t->IsActive()) _tokenDict[t].push_back(std::move(registration));  // or the token had fired already
}

void TweenTokenManager::KillTween(const TweenPtr& t) {
  t->Kill();
  _tokenDict.erase(t);
}

void TweenTokenManager::OnUpdate() {
  // Tweens that end by themselves never pass through `KillTween`, so their entries are dropped
  // here.
  std::erase_if(_tokenDict, [](const auto& entry) { return !entry.first->IsActive(); });
}

}  // namespace App::Main
