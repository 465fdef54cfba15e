#pragma once

#include "engine/tasks/cancellation.h"
#include "engine/tweens/tween.h"
#include "host/base/global/mono_singleton.h"

namespace App::Main {

/// Kills tweens when tokens fire. `TweenTokenExtensions` has the call for that.
class TweenTokenManager : public Lumora::Corla::LegitSingletonBase<TweenTokenManager> {
  REFLECT()
 public:
  /// The one on the global object, made when it is first asked for.
  PROPERTY static Engine::Ref<TweenTokenManager> Ins();
  /// Kills the tween on the main thread when the token fires. A tween may have several tokens.
  void SetToken(const Engine::TweenPtr& t, const Engine::CancelToken& token);

 protected:
  void OnUpdate() override;

 private:
  HIDDEN void KillTween(const Engine::TweenPtr& t);
  HIDDEN std::unordered_map<Engine::TweenPtr, std::vector<Engine::CancelToken::Registration>> _tokenDict;
};

}  // namespace App::Main

/// `tween_token_extensions.cs` has the same for C#.
class TweenTokenExtensions {
 public:
  /// Has the tween killed when the token fires, and returns it.
  template <class T>
  static std::shared_ptr<T> SetToken(std::shared_ptr<T> t, const Engine::CancelToken& token) {
    if (t && t->IsActive()) App::Main::TweenTokenManager::Ins()->SetToken(t, token);
    return t;
  }
};
