#pragma once

#include "engine/drawing/camera.h"
#include "host/interaction/screen/screen_adapter.h"

namespace Lumora::Nimbra::Interaction {

/// Lets the camera beside it see more on narrow screens, so that the whole width of the scene's design stays visible.
/// Without defaults of its own it keeps those of the camera.
class CameraScreenAdapter : public BaseScreenAdapter {
  REFLECT(Requires(Engine.Camera))
 public:
  Interaction::ScreenAdapterType ScreenAdapterType = Interaction::ScreenAdapterType::Adapter16x9;
  float defaultFieldOfView = 0;  ///< In degrees.
  float defaultSize = 0;         ///< Half the height of an orthographic view.

 protected:
  void OnAwake() override;
  void CheckScale(float width, float height) override;
};

/// Does the same for designs of 16:9, with a perspective that keeps the width exactly. It only acts when the camera's
/// shape has changed, so the scene may set the camera itself in between, and converts values for that.
class CameraScreenAdapterV2 : public BaseScreenAdapter {
  REFLECT(Requires(Engine.Camera))
 public:
  static constexpr float AspectRatio16x9 = 1.7777778f;
  float defaultFieldOfView = 0;
  float defaultSize = 0;

  /// The size or angle with which a screen shows the same width as one with the aspect ratio of the design.
  static float CalOrthographicSize(float size, float aspectRatio, float newWidth, float newHeight);
  static float CalOrthographicSize(float size);
  static float CalFOV(float fov, float aspectRatio, float newWidth, float newHeight);
  static float CalFOV(float fov);
  // These two convert back, from the present screen to the design.
  static float CalOrthographicSizeTo16x9(float size);
  static float CalFOVTo16x9(float fov);

  void ApplyFOV(float fov);
  void ApplyOrthographicSize(float size);
  // These two convert the value only on screens narrower than 16:9.
  void CheckScaleApplyFOV(float fov);
  void CheckScaleApplyOrthographicSize(float size);

 protected:
  void OnAwake() override;
  void CheckScale(float width, float height) override;

 private:
  bool IsNarrow() const;
  float _aspect = 0;
};

}  // namespace Lumora::Nimbra::Interaction
