/*
 * Turns keys into clips through a resource manager and decides when they are unloaded. Both ways
 * of loading end in ClipOf, which logs a failure and returns null instead of throwing.
 * HandleReleasePolicy does nothing in the default loader; the smart one overrides it to queue or
 * count keys and then calls Unload.
 */
#include "host/audio/audio_loaders.h"

#include "host/services/log/log.h"

namespace Pivra::Impl::Aud::Default {

using namespace Engine;

namespace {

using ClipPtr = std::shared_ptr<AudioClip>;

Res::ReleasePolicy PolicyFor(bool crossScene) {
  return crossScene ? Res::ReleasePolicy::Manual : Res::ReleasePolicy::OnSceneChange;
}

ClipPtr ClipOf(const Res::IResPtr& loaded, const Text& key) {
  if (loaded && loaded->IsLoaded()) return loaded->Result().As<ClipPtr>();
  ::Pivra::Log::Error("音频加载失败：" + key);
  return nullptr;
}

}  // namespace

DefaultAudioLoader::DefaultAudioLoader(Res::IResourceManagerPtr resMan)
    : _resMan(resMan ? std::move(resMan) : Res::GetManager("Pivra.Aud")) {}

ClipPtr DefaultAudioLoader::Load(const Text& key, const Text&, bool crossScene) {
  return ClipOf(_resMan ? _resMan->Load<AudioClip>(key, PolicyFor(crossScene)) : nullptr, key);
}

Task<ClipPtr> DefaultAudioLoader::LoadAsync(Text key, Text, bool crossScene) {
  // Copied into the coroutine's own frame, so that nothing after the co_await reads a member of a
  // loader that may be gone by then.
  const Res::IResourceManagerPtr manager = _resMan;
  Res::IResPtr loaded;
  if (manager) loaded = co_await manager->LoadAsync<AudioClip>(key, PolicyFor(crossScene));
  co_return ClipOf(loaded, key);
}

void DefaultAudioLoader::HandleReleasePolicy(const Text&, Aud::ReleasePolicy) {}

void DefaultAudioLoader::MarkCrossScene(const Text& key) {
  // Asks for the clip again with the policy Manual, where an ordinary load asks for OnSceneChange.
  if (IsUsable()) _resMan->Load<AudioClip>(key, PolicyFor(true));
}

// Doesn't return the clip to the scene's policy but unloads it at once.
void DefaultAudioLoader::UnmarkCrossScene(const Text& key) { Unload(key); }

void DefaultAudioLoader::Unload(const Text& key) {
  if (IsUsable()) _resMan->Unload(key);
}

SmartAudioLoader::SmartAudioLoader(int32_t autoLimit, int32_t smartLimit)
    : SmartAudioLoader(nullptr, autoLimit, smartLimit) {}
SmartAudioLoader::SmartAudioLoader(Res::IResourceManagerPtr resMan, int32_t autoLimit, int32_t smartLimit)
    : DefaultAudioLoader(std::move(resMan)), AutoLimit(autoLimit), SmartLimit(smartLimit) {}

void SmartAudioLoader::HandleReleasePolicy(const Text& key, Aud::ReleasePolicy releasePolicy) {
  if (releasePolicy == Aud::ReleasePolicy::Auto) {
    _autoQueue.push_back(key);
    // With AutoLimit 20, the 21st key pushes out the first. Each call adds an entry, so a repeated
    // key takes several places.
    if (std::ssize(_autoQueue) <= AutoLimit) return;
    // A copy, because pop_front destroys the element before Unload needs the key.
    const Text oldest = _autoQueue.front();
    _autoQueue.pop_front();
    Unload(oldest);
  } else if (releasePolicy == Aud::ReleasePolicy::Smart) {
    // With SmartLimit 5, the first five calls for a key unload its clip, and from the sixth on it
    // stays.
    if (++_smartDic[key] <= SmartLimit) Unload(key);
  }
}

}  // namespace Pivra::Impl::Aud::Default
