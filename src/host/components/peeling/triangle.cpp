/*
 * Finds where segments and triangles meet a ball, and cuts triangles into four. CrossSphere asks
 * each edge for its crossing points, each corner whether it is inside, and the plane for its point
 * nearest to the centre. All three are needed, since a triangle may lie wholly inside the ball, or
 * the ball may pierce only its middle.
 */
#include "host/components/peeling/triangle.h"

namespace App::Main::TinyModule::Peel::Internal {

using namespace Engine;

namespace {

// Each part keeps the turning direction of the whole. Corners (0, 0), (2, 0) and (0, 2) give the
// middle part (1, 0), (1, 1), (0, 1).
template <class T>
void Divide(const T& whole, T& triangle0, T& triangle1, T& triangle2, T& newTriangle) {
  const auto [a, b, c] = whole;  // a copy, for the caller may pass the same triangle as a result
  const auto ab = (a + b) * 0.5f, bc = (b + c) * 0.5f, ca = (c + a) * 0.5f;
  triangle0 = {a, ab, ca};
  triangle1 = {b, bc, ab};
  triangle2 = {c, ca, bc};
  newTriangle = {ab, bc, ca};
}

}  // namespace

Vector3 Segment::GetLinePoint(const Vector3& point) const {
  const Vector3 direction = Direction();
  return Point0 + Vector3::Dot(point - Point0, direction) * direction;
}

bool Segment::GetLineCrossSphere(const Vector3& center, float radius, Vector3& crossPoint0,
                                 Vector3& crossPoint1) const {
  const Vector3 nearest = GetLinePoint(center);
  const float square = (nearest - center).SquaredLength();
  crossPoint0 = crossPoint1 = nearest;
  if (!(square <= radius * radius)) return false;
  const Vector3 half = std::sqrt(radius * radius - square) * Direction();
  crossPoint0 = nearest - half;
  crossPoint1 = nearest + half;
  return true;
}

int32_t Segment::GetSegmentCrossSphere(const Vector3& center, float radius, Vector3& crossPoint0,
                                       Vector3& crossPoint1) const {
  if (!GetLineCrossSphere(center, radius, crossPoint0, crossPoint1)) return 0;
  const int32_t second = IsInSegment(crossPoint1) ? 1 : 0;
  if (IsInSegment(crossPoint0)) return 1 + second;
  // Only the way out can still count, so it moves to the first place. A segment wholly inside the
  // ball gives 0.
  crossPoint0 = crossPoint1;
  return second;
}

bool Segment::IsInLine(const Vector3& point) const {
  const Vector3 along = Vector();
  // The cross product's length over that of the segment is the distance from the line.
  return std::sqrt(Vector3::Cross(Point0 - point, along).SquaredLength() / along.SquaredLength()) < 0.001f;
}
bool Segment::IsInSegment(const Vector3& point) const {
  const Vector3 along = Vector();
  // Not divided by the length, so it runs from 0 to the squared length: the middle of a segment of
  // length 2 has 2 of 4.
  const float way = Vector3::Dot(point - Point0, along);
  return way > 0 && way < along.SquaredLength() && IsInLine(point);
}

bool Triangle::Contains(const Vector3& point) const {
  const Vector3 a = Point0 - point, b = Point1 - point, c = Point2 - point;
  // Seen from a point inside, all three products point to the same side. On an edge one of them is
  // zero, and the test fails.
  const Vector3 ab = Vector3::Cross(a, b), bc = Vector3::Cross(b, c), ca = Vector3::Cross(c, a);
  return Vector3::Dot(ab, bc) > 0 && Vector3::Dot(bc, ca) > 0 && Vector3::Dot(ca, ab) > 0;
}

Triangle::CrossSphereInfo Triangle::CrossSphere(const Vector3& center, float radius) const {
  // A corner exactly on the ball's surface doesn't count as inside.
  const auto isInside = [&](const Vector3& point) { return (point - center).SquaredLength() < radius * radius; };
  CrossSphereInfo info;
  info.ValidCrossCount0 = Line0().GetSegmentCrossSphere(center, radius, info.CrossPoint0, info.CrossPoint1);
  info.ValidCrossCount1 = Line1().GetSegmentCrossSphere(center, radius, info.CrossPoint2, info.CrossPoint3);
  info.ValidCrossCount2 = Line2().GetSegmentCrossSphere(center, radius, info.CrossPoint4, info.CrossPoint5);
  info.ContainPoint0 = isInside(Point0);
  info.ContainPoint1 = isInside(Point1);
  info.ContainPoint2 = isInside(Point2);
  info.Point = GetPlane().ClosestPoint(center);
  info.IsIncludePoint = isInside(info.Point) && Contains(info.Point);
  return info;
}

void Triangle::SubDivision(Triangle& triangle0, Triangle& triangle1, Triangle& triangle2, Triangle& newTriangle) const {
  Divide(*this, triangle0, triangle1, triangle2, newTriangle);
}
void Triangle2D::SubDivision(Triangle2D& triangle0, Triangle2D& triangle1, Triangle2D& triangle2,
                             Triangle2D& newTriangle) const {
  Divide(*this, triangle0, triangle1, triangle2, newTriangle);
}

}  // namespace App::Main::TinyModule::Peel::Internal
