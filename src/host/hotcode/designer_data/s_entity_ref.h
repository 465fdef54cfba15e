#pragma once

#include "engine/scene/scene_object.h"

namespace Brannock {

/// Ends a hot object with the scene object that this stands on.
///
///     lamp.AddComponent<SEntityRef>().__SetInstance__(this);
class SEntityRef : public Engine::Component {
  REFLECT()
 public:
  PROPERTY const Engine::Value& Target() const { return _target; }
  void SetTarget(Engine::Value value) { _target = std::move(value); }
  void __SetInstance__(Engine::Value target) { SetTarget(std::move(target)); }

  /// Frees the hot objects of `go` and of all active ones below: they live on. With `destroyRefScriptImmediately` they end
  /// with this frame, and their scene objects stay.
  static void BreakRef(const Engine::Ref<Engine::SceneObject>& go, bool destroyRefScriptImmediately = false);

 protected:
  void OnDestroy() override;

 private:
  Engine::Value _target HIDDEN;
};

}  // namespace Brannock
