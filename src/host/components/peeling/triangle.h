#pragma once

#include "engine/math/ray.h"

/// Where lines and triangles meet a ball. All of these are plain values, which jobs on any thread may use.
///
///     bool isTouched = Triangle{a, b, c}.CrossSphere(center, radius).IsCross();
namespace App::Main::TinyModule::Peel::Internal {

struct Segment {
  REFLECT(struct)
  Engine::Vector3 Point0;
  Engine::Vector3 Point1;

  PROPERTY Engine::Vector3 Vector() const { return Point1 - Point0; }
  PROPERTY Engine::Vector3 Direction() const { return Vector().Normalized(); }

  /// The point nearest to `point` on the line through both ends, which goes on without end.
  Engine::Vector3 GetLinePoint(const Engine::Vector3& point) const;
  /// Where that line enters and leaves the ball. A line that only touches the ball meets it, too. When they don't meet,
  /// both points are the one of the line that is nearest to the centre.
  bool GetLineCrossSphere(const Engine::Vector3& center, float radius, MARK(Out) Engine::Vector3& crossPoint0,
                          MARK(Out) Engine::Vector3& crossPoint1) const;
  /// How many of these points lie between the ends. When it is one, that is `crossPoint0`.
  int32_t GetSegmentCrossSphere(const Engine::Vector3& center, float radius, MARK(Out) Engine::Vector3& crossPoint0,
                                MARK(Out) Engine::Vector3& crossPoint1) const;
  bool IsInLine(const Engine::Vector3& point) const;  ///< Whether the point is less than 0.001 away from the line.
  /// Whether the point lies on the line between the two ends, which don't count themselves.
  bool IsInSegment(const Engine::Vector3& point) const;
};

struct Triangle {
  REFLECT(struct)
  Engine::Vector3 Point0;
  Engine::Vector3 Point1;
  Engine::Vector3 Point2;

  /// How a triangle meets a ball.
  struct CrossSphereInfo {
    REFLECT(struct)
    Engine::Vector3 CrossPoint0, CrossPoint1;  ///< Where `Line0` does: see `Segment.GetSegmentCrossSphere`.
    Engine::Vector3 CrossPoint2, CrossPoint3;  ///< The same for `Line1`.
    Engine::Vector3 CrossPoint4, CrossPoint5;  ///< The same for `Line2`.
    int32_t ValidCrossCount0 = 0;
    int32_t ValidCrossCount1 = 0;
    int32_t ValidCrossCount2 = 0;
    Engine::Vector3 Point;        ///< The point of the triangle's plane that is nearest to the ball's centre.
    bool IsIncludePoint = false;  ///< Whether it lies inside both the ball and the triangle.
    bool ContainPoint0 = false;   ///< Whether this corner lies inside the ball.
    bool ContainPoint1 = false;
    bool ContainPoint2 = false;

    PROPERTY bool IsCross() const {  ///< Whether they meet at all.
      return IsIncludePoint || ValidCrossCount0 > 0 || ValidCrossCount1 > 0 || ValidCrossCount2 > 0 || IsAnyContain();
    }
    PROPERTY bool IsAnyContain() const { return ContainPoint0 || ContainPoint1 || ContainPoint2; }
    PROPERTY bool IsAllContain() const { return ContainPoint0 && ContainPoint1 && ContainPoint2; }
  };

  PROPERTY Segment Line0() const { return {Point0, Point1}; }
  PROPERTY Segment Line1() const { return {Point1, Point2}; }
  PROPERTY Segment Line2() const { return {Point2, Point0}; }

  Engine::Plane GetPlane() const { return Engine::Plane::Through(Point0, Point1, Point2); }
  /// Whether a point of the triangle's plane lies inside. Points on an edge don't.
  bool Contains(const Engine::Vector3& point) const;
  CrossSphereInfo CrossSphere(const Engine::Vector3& center, float radius) const;
  /// Cuts the triangle at the middle of its edges: into one at each corner, and the one between them.
  void SubDivision(MARK(Out) Triangle& triangle0, MARK(Out) Triangle& triangle1, MARK(Out) Triangle& triangle2,
                   MARK(Out) Triangle& newTriangle) const;
};

/// A triangle of a texture.
struct Triangle2D {
  REFLECT(struct)
  Engine::Vector2 Point0;
  Engine::Vector2 Point1;
  Engine::Vector2 Point2;

  void SubDivision(MARK(Out) Triangle2D& triangle0, MARK(Out) Triangle2D& triangle1, MARK(Out) Triangle2D& triangle2,
                   MARK(Out) Triangle2D& newTriangle) const;
};

}  // namespace App::Main::TinyModule::Peel::Internal
