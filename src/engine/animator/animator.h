#pragma once

#include "engine/animator/animator_controller.h"
#include "engine/scene/component.h"

namespace Engine {

struct AnimatorClipInfo {
  REFLECT(struct)
  std::shared_ptr<AnimationClip> clip;
  float weight = 1;
};

/// A clip at some time, in seconds.
struct ClipMoment {
  std::shared_ptr<AnimationClip> clip;
  float time = 0;
  float weight = 1;
};

/// Plays the states of its controller on the objects below it.
///
///     animator->Play("Jump");
///     animator->SetBool("Idle", false);
///
/// States and parameters are named by their text or by its `Hash`. A state can be named alone, "Jump", or with the layer
/// and the machines that it belongs to, "Body.Tricks.Jump". An animator that was disabled goes on where it stopped. An
/// animator whose object was inactive begins with its first state again.
class Animator : public Component {
  REFLECT(Single)
 public:
  static int32_t Hash(std::string_view name);

  PROPERTY float speed = 1;
  PROPERTY const std::shared_ptr<AnimatorController>& Controller() const { return _controller; }
  void SetController(std::shared_ptr<AnimatorController> controller);

  /// Goes to a state without blending. With -1 as the layer, the first layer that has the state plays it. `CurrentState`
  /// and the other questions tell the new state from the animator's next step on.
  void Play(std::string_view state, int32_t layer = -1, float normalizedTime = 0);
  void Play(int32_t state, int32_t layer = -1, float normalizedTime = 0);
  /// Looks for the objects below again, because some were added or removed, and begins with the first state. Parameters
  /// keep their values.
  void Rebind();
  void Advance(float seconds);  ///< Moves everything on by so much time now.
  /// Moves the objects below to where the clip has them at that time. With a `weight` below 1 they go only that part of
  /// the way. An animator with a controller moves them back in its next step, so call this in every frame after it.
  void Sample(const std::shared_ptr<AnimationClip>& clip, float time, float weight = 1);

  /// Blends several clips by their weights. What these leave of 1 goes to where the objects stand.
  HIDDEN void Sample(std::span<const ClipMoment> moments);

  void SetBool(std::string_view parameter, bool value) { SetBool(Hash(parameter), value); }
  void SetBool(int32_t parameter, bool value) { _parameters.Set(parameter, value); }
  bool GetBool(std::string_view parameter) const { return GetBool(Hash(parameter)); }
  bool GetBool(int32_t parameter) const;

  PROPERTY int32_t LayerCount() const;
  AnimatorStateInfo CurrentState(int32_t layer = 0) const;  ///< All zeros when there is no such layer.
  AnimatorStateInfo NextState(int32_t layer = 0) const;     ///< All zeros unless the layer is in transition.
  bool IsInTransition(int32_t layer = 0) const;
  std::vector<AnimatorClipInfo> CurrentClips(int32_t layer = 0) const;  ///< There are two in a transition.

  /// Finds the first behaviour of that class among those of this animator's states. None when there is no such behaviour.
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
  Dictionary<int32_t, bool> _parameters;  // the ones that somebody has set, by the hashes of their names
  mutable std::shared_ptr<Playback> _playback;
};

}  // namespace Engine
