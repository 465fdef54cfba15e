#pragma once

#include <optional>

#include "engine/core/event.h"
#include "engine/gpu/command_buffer.h"
#include "engine/gpu/screen.h"
#include "engine/math/ray.h"
#include "engine/scene/transform.h"

namespace Engine {

enum class CameraKind { Game, SceneView, Preview, Reflection };
enum class CameraClear { Skybox, Color, Depth, Nothing };
enum class OpaqueSorting { Default, FrontToBack, None };
enum class RenderingPath { Forward, Deferred };

/// Draws what stands before it, onto the screen or into a texture.
///
///     Vector3 point = Camera::Main()->ScreenToWorld({touch.x, touch.y, 10});
///
/// Screen points are pixels from the lower left corner, with the distance from the camera as z. The view looks along -z.
class Camera : public Component {
  REFLECT()
 public:
  PROPERTY static Ref<Camera> Main();     ///< The first active one that is tagged as main; may be none.
  PROPERTY static Ref<Camera> Current();  ///< The one that is drawing now.
  /// The enabled ones in the order in which they draw.
  PROPERTY static std::vector<Ref<Camera>> All();

  MARK(Stored) PROPERTY CameraKind kind = CameraKind::Game;
  MARK(Stored) PROPERTY bool isMain = true;
  MARK(Stored) PROPERTY float depth = 0;  ///< Lower ones draw first.
  MARK(Stored) PROPERTY CameraClear clear = CameraClear::Skybox;
  MARK(Stored) PROPERTY Color background = { 0.19f, 0.3f, 0.47f, 0 };
  MARK(Stored) PROPERTY int32_t layers = -1;  ///< A bit for each layer that it shows.
  MARK(Stored) PROPERTY bool orthographic = false;
  MARK(Stored) PROPERTY float orthographicSize = 5;  ///< Half the height, in units of the world.
  MARK(Stored) PROPERTY float fieldOfView = 60;      ///< From bottom to top, in degrees.
  MARK(Stored) PROPERTY float nearPlane = 0.3f;
  MARK(Stored) PROPERTY float farPlane = 1000;
  MARK(Stored) PROPERTY Engine::Rect viewport = { 0, 0, 1, 1 };  ///< A part of the target, from 0 to 1.
  MARK(Stored) PROPERTY std::shared_ptr<RenderTexture> target;   ///< None is the screen.
  MARK(Stored) PROPERTY bool drawsDepthTexture = false;          ///< Shaders get "_CameraDepthTexture".
  MARK(Stored) PROPERTY bool forcesTexture = false;
  MARK(Stored) PROPERTY OpaqueSorting opaqueSorting = OpaqueSorting::Default;
  MARK(Stored) PROPERTY Engine::RenderingPath path = RenderingPath::Forward;

  PROPERTY Rect PixelRect() const;
  void SetPixelRect(const Rect& pixels);
  PROPERTY int32_t PixelWidth() const;
  PROPERTY int32_t PixelHeight() const;
  PROPERTY float Aspect() const;  ///< Width by height of what it draws, unless set.
  void SetAspect(float aspect);
  void ResetAspect();

  PROPERTY Matrix4x4 ViewMatrix() const;        ///< From the world to the camera, which looks along -z.
  void SetViewMatrix(const Matrix4x4& matrix);  ///< Holds until the reset, wherever the camera goes.
  void ResetViewMatrix();
  PROPERTY Matrix4x4 ProjectionMatrix() const;
  void SetProjectionMatrix(const Matrix4x4& matrix);
  void ResetProjectionMatrix();
  /// A projection as the device wants it, for drawing into a texture or onto the screen.
  static Matrix4x4 DeviceProjection(const Matrix4x4& projection, bool intoTexture);

  Vector3 WorldToScreen(const Vector3& point) const;
  Vector3 ScreenToWorld(const Vector3& point) const;
  Vector3 WorldToViewport(const Vector3& point) const;
  Vector3 ViewportToWorld(const Vector3& point) const;
  Vector3 ScreenToViewport(const Vector3& point) const;
  Ray ScreenRay(const Vector3& point) const;
  Ray ViewportRay(const Vector3& point) const;

  /// Draws now, enabled or not, also while another camera draws.
  void Render();
  void CopySettings(Ref<Camera> from);
  HIDDEN static void SetCurrent(Ref<Camera> camera);  ///< For render paths, while they draw it.

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  std::optional<float> _aspect;
  std::optional<Matrix4x4> _view;
  std::optional<Matrix4x4> _projection;
};

/// A component beside a camera that changes its finished picture, such as a blur. Several follow one another; the last
/// one gets no `target`, which means the camera's own.
class IImageEffect {
  REFLECT(interface)
 public:
  virtual ~IImageEffect() = default;
  virtual void OnRenderImage(const std::shared_ptr<RenderTexture>& source,
                             const std::shared_ptr<RenderTexture>& target) = 0;
};

/// What a camera beside it shows where nothing else is.
class Skybox : public Component {
  REFLECT()
 public:
  MARK(Stored) PROPERTY std::shared_ptr<Material> material;
};

/// How a frame's pictures come about. One path is active: the built-in one, or one that a toolkit sets.
class IRenderPath {
  REFLECT(interface)
 public:
  virtual ~IRenderPath() = default;
  /// Draws these, already in their order.
  HIDDEN virtual void Render(const std::vector<Ref<Camera>>& cameras) = 0;
};

/// Settings of the whole drawing.
class Rendering {
  REFLECT()
 public:
  /// Takes effect at the next frame's drawing. None is the built-in path.
  HIDDEN static void SetPath(std::shared_ptr<IRenderPath> path);
  HIDDEN static std::shared_ptr<IRenderPath> Path();
  /// Raised when all cameras have drawn, for what lies over their pictures.
  HIDDEN static Event<>& Overlays();

  PROPERTY static bool Fog();
  static void SetFog(bool enabled);
  PROPERTY static Color FogColor();
  static void SetFogColor(const Color& color);
  PROPERTY static float FogStart();
  static void SetFogStart(float distance);
  PROPERTY static float FogEnd();
  static void SetFogEnd(float distance);
  PROPERTY static Color AmbientColor();
  static void SetAmbientColor(const Color& color);
  PROPERTY static int32_t QualityLevel();
  static void SetQualityLevel(int32_t level);
  PROPERTY static int32_t PixelLightCount();
  static void SetPixelLightCount(int32_t count);
};

}  // namespace Engine
