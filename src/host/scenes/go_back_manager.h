#pragma once

#include "host/scenes/scene_go_back_info.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Scene::Nimbra {

/// Remembers the way through the scenes, also through those of several sub-apps. Only what is worth returning to stays:
/// within one sub-app, a scene leads back to the nearest one with a greater tag, and coming to a scene again forgets the
/// round trip.
///
///     Map (Module) -> Shop (Normal) -> Bakery (Normal)       leaves Map behind Bakery
///     Map (Module) -> Castle (Module) -> Map                 leaves nothing behind Map
class GoBackManager : public Scene::ISceneGoBackManager {
  REFLECT()
 public:
  using AnimationPtr = Scene::ISwitchSceneAnimationPtr;

  /// The newest scene with at least this tag, or else the oldest; it forgets those above. `Scene::
  /// SwitchSceneAlreadyStartedException` during a switch, as for `GoRoot`.
  Scene::ISwitchSessionPtr GoBack(Scene::Tag tag, const AnimationPtr& anim) override;
  Scene::ISwitchSessionPtr GoRoot(const AnimationPtr& anim) override;
  std::shared_ptr<Scene::IGoBackInfo> Peek(Scene::Tag tag = Scene::Tag::Module) override;
  void SetCurrentScene(const Engine::Text& key, Scene::LoadFrom loadFrom, Scene::Tag tag) override;
  void TagCurrentScene(Scene::Tag tag) override;
  /// Removes the scenes of the newest visit to a sub-app. What has ended beside a running game is no place to go back to.
  HIDDEN void ForgetLastVisit(const Engine::Text& subAppId);

  Scene::ISwitchSessionPtr GoBack(const AnimationPtr& anim) final { return GoBack(Scene::Tag::Module, anim); }
  void Clear() final;

 protected:
  virtual bool WillStopTrace(const SceneGoBackInfoPtr& current, const SceneGoBackInfoPtr& prev, int32_t index);

  /// The newest scene that `matchFn` accepts, or else the oldest.
  Scene::ISwitchSessionPtr GoBackInternal(const Engine::Delegate<bool(SceneGoBackInfoPtr)>& matchFn,
                                          const AnimationPtr& anim);
  SceneGoBackInfoPtr PeekStack() const { return _stack.empty() ? nullptr : _stack.back(); }
  // `IndexOutOfRangeException` for an empty stack.
  SceneGoBackInfoPtr Pop();
  SceneGoBackInfoPtr Pop(int32_t count);  ///< The last one of so many, or of as many as there are.
  void Push(const SceneGoBackInfoPtr& entry) { _stack.push_back(entry); }
  void CompactStack();
  /// The place in the stack of the scene that `current` leads back to; -1 when there is none.
  int32_t TraceSource(const SceneGoBackInfoPtr& current) const;
  void PrintDebugInfo(const Engine::Text& actionName);

  std::vector<SceneGoBackInfoPtr> _stack;  // the oldest first
  SceneGoBackInfoPtr _current;             // not in the stack

 private:
  /// Goes back to this place in the stack, and forgets it with all above. They stay when there can't be a switch now.
  Scene::ISwitchSessionPtr GoBackTo(size_t place, const AnimationPtr& anim);
  Scene::ISwitchSessionPtr SwitchScene(const SceneGoBackInfoPtr& entry, const AnimationPtr& anim) const;

  std::shared_ptr<Pivra::Log::ILogger> _logger;
};

}  // namespace Pivra::Impl::Scene::Nimbra
