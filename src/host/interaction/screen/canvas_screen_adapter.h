#pragma once

#include "host/interaction/screen/screen_adapter.h"

namespace Lumora::Nimbra::Interaction {

/// Makes the canvas beside it follow the screen's width where the screen is narrower than the design, and its height
/// elsewhere.
class CanvasScreenAdapter : public BaseScreenAdapter {
  REFLECT(Requires(Engine.CanvasScaler))
 public:
  Interaction::ScreenAdapterType ScreenAdapterType = Interaction::ScreenAdapterType::Adapter16x9;

 protected:
  void OnAwake() override;
  void CheckScale(float width, float height) override;

 private:
  float _scale = 0;  // the height of the narrowest screen that counts as wide, as a part of its width
  float _currentScale = 0;
};

}  // namespace Lumora::Nimbra::Interaction
