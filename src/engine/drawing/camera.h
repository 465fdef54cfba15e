#pragma once

#include <optional>

#include "engine/core/event.h"
#include "engine/drawing/light.h"
#include "engine/gpu/command_buffer.h"
#include "engine/gpu/screen.h"
#include "engine/math/ray.h"
#include "engine/scene/transform.h"

namespace Engine {

struct DrawnCamera;

enum class CameraKind { Game, SceneView, Preview, Reflection };
enum class CameraClear { Skybox, Color, Depth, Nothing };
enum class OpaqueSorting { Default, FrontToBack, None };
enum class RenderingPath { Forward, Deferred };
/// What fills a camera's whole picture: behind everything that the camera draws, or before it.
enum class CameraPlane { Far, Near };

/// Draws the part of the world in front of it, onto the screen or into a texture.
///
///     Vector3 point = Camera::Main()->ScreenToWorld({touch.x, touch.y, 10});
///
/// Screen points are pixels from the lower left corner, with the distance from the camera as z. The view looks along -z.
class Camera : public Component {
  REFLECT()
 public:
  PROPERTY static Ref<Camera> Main();     ///< The first active camera that is tagged as main, or none.
  PROPERTY static Ref<Camera> Current();  ///< The camera that is drawing now, or none.
  /// The enabled cameras, in the order in which they draw.
  PROPERTY static std::vector<Ref<Camera>> All();

  PROPERTY CameraKind kind = CameraKind::Game;
  PROPERTY bool isMain = true;
  PROPERTY float depth = 0;  ///< Cameras with a lower depth draw first.
  PROPERTY CameraClear clear = CameraClear::Skybox;
  PROPERTY Color background = {0.19f, 0.3f, 0.47f, 0};
  PROPERTY int32_t layers = -1;  ///< The layers that this camera shows, one bit for each.
  PROPERTY bool orthographic = false;
  /// Half the height of an orthographic view, in units of the world.
  PROPERTY float orthographicSize = 5;
  PROPERTY float fieldOfView = 60;  ///< The angle of view from bottom to top, in degrees.
  PROPERTY float nearPlane = 0.3f;
  PROPERTY float farPlane = 1000;
  /// The part of the target that this camera draws into, from 0 to 1 on both axes.
  PROPERTY Engine::Rect viewport = {0, 0, 1, 1};
  /// The texture to draw into; none stands for the screen.
  PROPERTY std::shared_ptr<RenderTexture> target;
  /// Gives shaders the picture's depth as "_CameraDepthTexture".
  PROPERTY bool drawsDepthTexture = false;
  PROPERTY bool forcesTexture = false;
  PROPERTY OpaqueSorting opaqueSorting = OpaqueSorting::Default;
  PROPERTY Engine::RenderingPath path = RenderingPath::Forward;

  PROPERTY Rect PixelRect() const;
  void SetPixelRect(const Rect& pixels);
  PROPERTY int32_t PixelWidth() const;
  PROPERTY int32_t PixelHeight() const;
  PROPERTY float Aspect() const;  ///< The picture's width divided by its height, unless another value was set.
  void SetAspect(float aspect);
  void ResetAspect();

  /// Converts points of the world into the camera's space, in which it looks along -z.
  PROPERTY Matrix4x4 ViewMatrix() const;
  /// The camera keeps this matrix until it is reset, wherever the camera moves.
  void SetViewMatrix(const Matrix4x4& matrix);
  void ResetViewMatrix();
  PROPERTY Matrix4x4 ProjectionMatrix() const;
  void SetProjectionMatrix(const Matrix4x4& matrix);
  void ResetProjectionMatrix();
  /// Converts a projection into the one that the device needs for drawing into a texture or onto the screen.
  static Matrix4x4 DeviceProjection(const Matrix4x4& projection, bool intoTexture);

  Vector3 WorldToScreen(const Vector3& point) const;
  Vector3 ScreenToWorld(const Vector3& point) const;
  Vector3 WorldToViewport(const Vector3& point) const;
  Vector3 ViewportToWorld(const Vector3& point) const;
  Vector3 ScreenToViewport(const Vector3& point) const;
  Ray ScreenRay(const Vector3& point) const;
  Ray ViewportRay(const Vector3& point) const;

  /// Draws now, even when the camera is disabled or another camera is drawing.
  void Render();
  void CopySettings(Ref<Camera> from);
  /// The cameras as the present pipeline draws them on the screen, one over the other. It may do so in another order than
  /// `All`.
  HIDDEN static std::vector<DrawnCamera> Drawn();
  HIDDEN static void SetCurrent(Ref<Camera> camera);  ///< For render paths, while they draw it.
  /// Raised while a camera draws, for those who have something to show on its planes, such as films. They call
  /// `Gpu::DrawBehind` for the far plane and `Gpu::DrawOver` for the near one.
  HIDDEN static Event<Ref<Camera>, CameraPlane>& PlaneDrawn();

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  std::optional<float> _aspect;
  std::optional<Matrix4x4> _view;
  std::optional<Matrix4x4> _projection;
};

/// A camera in its turn, and what is cleared of the picture so far before it draws.
struct DrawnCamera {
  Ref<Camera> camera;
  CameraClear clear;
  bool operator==(const DrawnCamera&) const = default;
};

/// A component beside a camera that changes its finished picture, such as a blur. Several effects run one after
/// another. The last one gets no `target`, which stands for the camera's own target.
class IImageEffect {
  REFLECT(interface)
 public:
  virtual ~IImageEffect() = default;
  virtual void OnRenderImage(const std::shared_ptr<RenderTexture>& source,
                             const std::shared_ptr<RenderTexture>& target) = 0;
};

/// The background that the camera beside it shows where nothing else is drawn.
class Skybox : public Component {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<Material> material;
};

}  // namespace Engine
