#pragma once

#include "engine/scene/component.h"

namespace Lumora::Nimbra::Interaction {

/// The shape of the screen for which a scene was designed.
enum class ScreenAdapterType { Adapter16x9, Adapter4x3 };

/// Adapts something to the screen's shape: at the beginning, in the frame in which the screen changes, and also once a
/// second, since cameras may get another shape by themselves.
class BaseScreenAdapter : public Engine::Component {
  REFLECT()
 public:
  void CheckScreen();

 protected:
  virtual void OnAwake() {}  ///< Called once, before the first check.
  void OnEnable() override;
  void OnDisable() override;
  /// Called with the size of the screen in pixels, whether it has changed or not.
  virtual void CheckScale(float width, float height) = 0;

  void OnCreate() override;
};

}  // namespace Lumora::Nimbra::Interaction
