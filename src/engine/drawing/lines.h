#pragma once

#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/math/gradient.h"

namespace Engine {

class Camera;

/// A ribbon through points that always shows its face to the camera.
class StrokeRenderer : public Renderer {
  REFLECT()
 public:
  PROPERTY Engine::Bounds Bounds() const override;
  PROPERTY float widthMultiplier = 1;
  /// The width along the line, whose ends are at 0 and 1. None stands for a width of 1.
  PROPERTY std::shared_ptr<AnimationCurve> widthCurve;
  PROPERTY std::shared_ptr<Gradient> colors;  ///< The colour along the line; none stands for white.
  PROPERTY int32_t capVertices = 0;
  PROPERTY int32_t cornerVertices = 0;

  /// Writes the ribbon, as `camera` or else the main camera sees it, into a mesh. With `useTransform` its points are in
  /// the object's own space, otherwise in that of the world.
  void Bake(const std::shared_ptr<Mesh>& into, Ref<Camera> camera = nullptr, bool useTransform = false) const;

 protected:
  HIDDEN virtual std::vector<Vector3> WorldPoints() const = 0;
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
  HIDDEN const std::shared_ptr<Material>& DefaultMaterial() const override;

 private:
  struct Look;
  Look LookFor(Ref<Camera> camera) const;
  void Fill(Mesh& mesh, const Look& look, const Matrix4x4& toLocal) const;

  std::shared_ptr<Mesh> _ribbon;
  std::shared_ptr<const Look> _ribbonLook;  // as the ribbon was last made
};

/// A line through given points.
class LineRenderer : public StrokeRenderer {
  REFLECT()
 public:
  PROPERTY bool useWorldSpace = true;
  PROPERTY bool loop = false;
  PROPERTY int32_t PointCount() const { return static_cast<int32_t>(_points.size()); }
  void SetPointCount(int32_t count);
  Vector3 GetPoint(int32_t index) const;
  void SetPoint(int32_t index, const Vector3& point);
  PROPERTY Array<Vector3> Points() const;
  void SetPoints(const Array<Vector3>& points);

 protected:
  HIDDEN std::vector<Vector3> WorldPoints() const override;

 private:
  MARK(Stored) std::vector<Vector3> _points;
};

/// Draws the way that its object has taken in the last seconds.
class TrailRenderer : public StrokeRenderer {
  REFLECT()
 public:
  PROPERTY float time = 5;
  PROPERTY float minVertexDistance = 0.1f;
  PROPERTY bool emitting = true;
  PROPERTY float startWidth = 1;
  PROPERTY float endWidth = 1;
  PROPERTY Color startColor = {1, 1, 1, 1};
  PROPERTY Color endColor = {1, 1, 1, 1};
  void Clear();

 protected:
  void OnLateUpdate() override;
  HIDDEN std::vector<Vector3> WorldPoints() const override;

 private:
  struct Point {
    Vector3 position;
    double time;
  };
  std::vector<Point> _points;
};

}  // namespace Engine
