#pragma once

#include "engine/animator/animator_controller.h"
#include "engine/scene/component.h"

namespace Engine {

struct AnimatorClipInfo {
  REFLECT(struct)
  std::shared_ptr<AnimationClip> clip;
  float weight = 1;
};

/// Plays the states of its controller on the objects below it.
///
///     animator->Play("Jump");
///     animator->SetBool("Idle", false);
///
/// States and parameters go by name or by `Hash`. A state may be named alone, "Jump", or with what it lies in,
/// "Body.Tricks.Jump". While the component is disabled, everything stands still; when its object is activated again, it
/// begins anew.
class Animator : public Component {
  REFLECT(Single)
 public:
  static int32_t Hash(std::string_view name);

  MARK(Stored) PROPERTY float speed = 1;
  PROPERTY const std::shared_ptr<AnimatorController>& Controller() const { return _controller; }
  void SetController(std::shared_ptr<AnimatorController> controller);

  /// Goes to a state at once; -1 means the first layer that has it. What this class tells shows it from the animator's
  /// next step on.
  void Play(std::string_view state, int32_t layer = -1, float normalizedTime = 0);
  void Play(int32_t state, int32_t layer = -1, float normalizedTime = 0);
  /// Looks for the objects below anew, and begins from the start. Parameters stay.
  void Rebind();
  void Advance(float seconds);  ///< One step now, for what drives it from outside.
  /// Shows the objects below as a clip has them at a time, or goes that part of the way there. The next step of the
  /// animator itself counts over it.
  void Sample(const std::shared_ptr<AnimationClip>& clip, float time, float weight = 1);

  void SetBool(std::string_view parameter, bool value) { SetBool(Hash(parameter), value); }
  void SetBool(int32_t parameter, bool value) { _parameters.Set(parameter, value); }
  bool GetBool(std::string_view parameter) const { return GetBool(Hash(parameter)); }
  bool GetBool(int32_t parameter) const;

  PROPERTY int32_t LayerCount() const;
  AnimatorStateInfo CurrentState(int32_t layer = 0) const;  ///< Empty when there is no such layer.
  AnimatorStateInfo NextState(int32_t layer = 0) const;     ///< Empty unless it is in transition.
  bool IsInTransition(int32_t layer = 0) const;
  std::vector<AnimatorClipInfo> CurrentClips(int32_t layer = 0) const;  ///< Two while it is in transition.

  /// The first behaviour of that class, which its states have for this animator; none when there is no such.
  template <class T>
  std::shared_ptr<T> GetBehaviour() const {
    return std::dynamic_pointer_cast<T>(GetBehaviour(TypeOf<T>()));
  }
  std::shared_ptr<StateBehaviour> GetBehaviour(const TypeInfo& type) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  struct Playback;
  Playback& Begin() const;
  bool TryPlay(int32_t state, int32_t layer, float normalizedTime);

  MARK(Stored) std::shared_ptr<AnimatorController> _controller;
  Dictionary<int32_t, bool> _parameters;  // those that were set, by their hashes
  mutable std::shared_ptr<Playback> _playback;
};

}  // namespace Engine
