#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/culling.h"
#include "engine/jobs/native_array.h"

/// Cameras, boxes and cones as plain values. A camera's own space has x to the right, y up and z forward. The eight corners
/// of a box, or of a part of a camera's view, always come in the same order: the four nearest ones first, each time left
/// below, right below, right above, left above.
namespace Vesko {

using Engine::Bounds;
using Engine::Matrix4x4;
using Engine::NativeArray;
using Engine::Plane;
using Engine::Rect;
using Engine::Vector3;
using Engine::Vector3Int;
using Engine::Vector4;

/// What is known of a camera while it draws.
struct CameraDescriptor {
  CameraDescriptor() = default;
  explicit CameraDescriptor(const Engine::Camera& camera)
      : CameraDescriptor(camera, camera.viewport, camera.PixelRect()) {}
  CameraDescriptor(const Engine::Camera& camera, const Rect& rect, const Rect& pixelRect);

  Vector3 position;
  Engine::Quaternion rotation;
  float aspect = 1;
  float near = 0;
  float far = 0;
  float fov = 0;  ///< The vertical angle of view in radians.
  Rect rect;
  Rect pixelRect;
  float orthographicSize = 0;
  bool orthographic = false;
  Matrix4x4 localToWorldMatrix;
  Matrix4x4 worldToLocalMatrix;
  Matrix4x4 worldToCameraMatrix;  ///< In this space the camera looks along -z.
  Matrix4x4 projectionMatrix;
  Matrix4x4 noJitterProjectionMatrix;
};

/// The shape of what a camera sees: the size of its near side, and how far it reaches. The width of an orthographic
/// camera is negative.
struct CameraFrustum {
  CameraFrustum() = default;
  CameraFrustum(float near, float far, float fovOrSize, float aspect, bool orth);
  explicit CameraFrustum(const Engine::Camera& camera);
  explicit CameraFrustum(const Vector4& values) : width(values.x), height(values.y), near(values.z), far(values.w) {}
  operator Vector4() const { return {width, height, near, far}; }

  NativeArray<Vector4> GetCorners(Engine::Allocator allocator) const;
  /// Four corners for each depth. `rect` says which part of the picture, (0, 0, 1, 1) being all of it.
  NativeArray<Vector4> GetZSplitCorners(Engine::Allocator allocator, std::span<const float> depths,
                                        const Rect& rect) const;
  void SetupZSplitCorners(std::span<Vector4> corners, std::span<const float> depths, const Rect& rect) const;
  /// Six planes with normals that point inwards: right, left, below, above, near, far.
  NativeArray<Vector4> GetCullingPlanes(Engine::Allocator allocator, const Matrix4x4& transform,
                                        const Rect& rect) const;
  void GetCullingPlanes(std::span<Vector4> planes, const Matrix4x4& transform, const Rect& rect) const;
  /// The cell that a point lies in when the view is cut into so many cells. Points outside count to the nearest one.
  Vector3Int GetClusterIndex(const Vector3& posCameraSpace, const Vector3Int& clusterDimension) const;

  float width = 0;
  float height = 0;
  float near = 0;
  float far = 0;

 private:
  float ScaleAt(float depth) const;
};

struct GeometricUtils {
  REFLECT()
  HIDDEN static constexpr Bounds EmptyBounds{};

  HIDDEN static NativeArray<Vector4> GetCorners(const Bounds& box, Engine::Allocator allocator);
  HIDDEN static void SetupCorners(const Bounds& box, std::span<Vector4> corners);
  HIDDEN static void SetupCorners(const Bounds& box, std::span<Vector3> corners);
  HIDDEN static void SetupPlane(std::span<const Vector4> corners, std::span<Vector4> planes);
  /// 1 when the whole box lies on the side that the normal points to, -1 when it lies on the other one, or else 0.
  static int32_t PlaneTest(const Bounds& box, const Plane& plane);
  static bool PlaneOutside(const Bounds& box, const Plane& plane);
  static Plane TransformPlane(const Matrix4x4& trs, const Plane& plane);
  /// Turns and scales the box about its own centre, and moves it.
  static Bounds Transform(const Bounds& box, const Matrix4x4& transform);
  /// The distance to the plane of a triangle, and the place there: u from `c` to `a`, v from `c` to `b`.
  static Vector3 RayCast(const Vector3& o, const Vector3& d, const Vector3& a, const Vector3& b, const Vector3& c);
  static Vector3 RebuildCoords(const Vector3& a, const Vector3& b, const Vector3& c,
                               const Engine::Vector2& barycentricCoords);
};

/// The cone of a spotlight.
struct Spot {
  static Spot Create(const Engine::VisibleLight& light);
  static Spot Create(const Engine::Ref<Engine::Light>& light);

  float Range() const { return pos.w; }
  void SetRange(float range);
  float Angle() const { return direction.w; }  ///< The whole angle in radians.
  void SetAngle(float angle);
  Vector4 GetSphere() const;  ///< A sphere around the cone: its centre and radius.

  Vector4 pos;        ///< The light's place, and its range.
  Vector4 direction;  ///< Where it shines, and the angle.
};

/// Draws boxes and parts of a camera's view for the authors of a scene.
struct GizmosUtils {
  static void DrawBounds(const Bounds& bounds, const Engine::Color& color);
  static void DrawSingleCorner(std::span<const Vector4> corners, const Engine::Color& color);
  static void DrawSingleCorner(std::span<const Vector3> corners, const Engine::Color& color);
  static void DrawCameraClusterCorners(std::span<const Vector4> corners, const Vector3Int& clusterDimension);
  /// Draws nothing when there is no such cell, or when the corners don't fit the dimensions.
  static void DrawSingleCameraClusterCorners(std::span<const Vector4> corners, const Engine::Color& color,
                                             int32_t index, const Vector3Int& clusterDimension);
};

}  // namespace Vesko
