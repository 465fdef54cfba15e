#pragma once

#include "engine/core/event.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Effects {

/// Marks an effect: it stands on the top object of the template, and so of each copy. It can also have the copy disappear
/// after a while.
///
///     {"type": "EffectIdentity", "address": "effects/bubbles.template", "autoDestroy": true, "delayTime": 2,
///      "transforms": [{"key": "left", "localPosition": [-3, 0, 0]}]}
///
/// A negative delay switches the action off. Where an effect is both to be destroyed and to be disabled, it is destroyed.
class EffectIdentity : public Engine::Component {
  REFLECT()
 public:
  /// A place that effect holders choose by its key.
  class TransformInfo {
    REFLECT()
   public:
    Engine::Text key;
    Engine::Vector3 localPosition;
    Engine::Vector3 eulerAngles;  ///< In degrees.
    Engine::Vector3 localScale = {1, 1, 1};
    void Reset();  ///< Sets everything but the key to what a new one has.
  };
  using TransformInfoPtr = std::shared_ptr<TransformInfo>;

  // These are raised with this component's object when a delay is over. The object still exists, even in the last one.
  Engine::Event<Engine::Ref<Engine::SceneObject>> OnWillDisable;
  Engine::Event<Engine::Ref<Engine::SceneObject>> OnDisableOver;
  Engine::Event<Engine::Ref<Engine::SceneObject>> OnWillDestroy;
  Engine::Event<Engine::Ref<Engine::SceneObject>> OnDestroyOver;

  Engine::Text address;  ///< The key of the template.

  // The delay of these begins whenever the effect becomes active.
  bool autoDestroyActive = false;
  bool autoDisableActive = false;
  float delayTimeActive = 0;  ///< In seconds of the game clock.

  // Kept for the effect's users. Nothing here applies them.
  int32_t gravityRatio = 100;
  bool useGravityRatio = false;
  int32_t startSpeedRatio = 100;
  bool useStartSpeedRatio = false;

  std::vector<TransformInfoPtr> transforms;

  // The delay of these begins once, when the effect starts, and ends for good when the effect becomes inactive.
  bool autoDestroy = false;
  bool autoDisable = false;
  float delayTime = 0;  ///< In seconds of the game clock.

  TransformInfoPtr GetTransformInfo(const Engine::Text& key) const;  ///< The first place with this key, or none.

 protected:
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  HIDDEN Engine::RoutinePtr StartDelayed(bool destroys, bool disables, float delay);

  HIDDEN Engine::RoutinePtr _sinceActive;
};

}  // namespace Lumora::Nimbra::Effects
