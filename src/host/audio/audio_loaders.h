#pragma once

#include <deque>

#include "engine/core/dictionary.h"
#include "host/services/aud/aud.h"
#include "host/services/res/res.h"

namespace Pivra::Impl::Aud::Default {

/// Loads clips through a resource manager, whatever the language. Clips stay until the scene changes.
class DefaultAudioLoader : public Aud::IAudioLoader, public Aud::IAudioCrossSceneMarker {
  REFLECT()
 public:
  /// Without a manager it uses "Pivra.Aud", which all such loaders share.
  explicit DefaultAudioLoader(Res::IResourceManagerPtr resMan = nullptr);

  std::shared_ptr<Engine::AudioClip> Load(const Engine::Text& key, const Engine::Text& lang, bool crossScene) override;
  Engine::Task<std::shared_ptr<Engine::AudioClip>> LoadAsync(Engine::Text key, Engine::Text lang,
                                                             bool crossScene) override;
  void HandleReleasePolicy(const Engine::Text& key, Aud::ReleasePolicy releasePolicy) override;
  void MarkCrossScene(const Engine::Text& key) override;
  void UnmarkCrossScene(const Engine::Text& key) override;

 protected:
  HIDDEN void Unload(const Engine::Text& key);

 private:
  HIDDEN bool IsUsable() const { return _resMan && !_resMan->Disposed(); }
  Res::IResourceManagerPtr _resMan;
};

/// Also unloads clips after they were played, for channels with many sounds that are seldom heard twice.
///
///     var voice = Aud.GetChannel("voice", audioLoader: new SmartAudioLoader());
///     voice.Play("lesson/hello.ogg", Aud.ReleasePolicy.Auto);
///
/// A clip that is unloaded while it plays is heard to its end.
class SmartAudioLoader : public DefaultAudioLoader {
  REFLECT()
 public:
  explicit SmartAudioLoader(int32_t autoLimit = 20, int32_t smartLimit = 5);
  explicit SmartAudioLoader(Res::IResourceManagerPtr resMan, int32_t autoLimit = 20, int32_t smartLimit = 5);

  PROPERTY int32_t AutoLimit;  ///< How many of the last sounds with the policy `Auto` stay loaded.
  PROPERTY int32_t
      SmartLimit;  ///< With the policy `Smart`, a clip stays loaded once it was played more often than this.

  void HandleReleasePolicy(const Engine::Text& key, Aud::ReleasePolicy releasePolicy) override;

 private:
  std::deque<Engine::Text> _autoQueue;
  Engine::Dictionary<Engine::Text, int32_t> _smartDic;
};

}  // namespace Pivra::Impl::Aud::Default
