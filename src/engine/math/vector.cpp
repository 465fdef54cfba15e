/*
 * Works out the longer vector and quaternion operations: angles, interpolation, projection and the
 * building of rotations. Vector2 and Vector3 share the templates at the top. Rotations are mostly
 * put together from AngleAxis, and FromTo and LookRotation normalise their directions first. Input
 * too short to have a direction gives a plain value instead of a division by zero: a zero vector,
 * or a default Quaternion, which is the identity because its w is 1. Public angles are in degrees,
 * and radians stay inside.
 */
#include "engine/math/vector.h"

#include <algorithm>

#include "engine/math/angles.h"

namespace Engine {
namespace {

// Up to this length a vector counts as having no direction. Normalize then returns an exact zero,
// which callers detect with `==`.
constexpr float kShortest = 1e-5f;

float Clamp(float t) { return std::clamp(t, 0.f, 1.f); }

template <class V>
V Normalize(const V& vector) {
  const float length = vector.Length();
  return length > kShortest ? vector / length : V{};
}

// One root of the product of both squared lengths replaces two roots. For (1, 0) and (0, 2) that
// is sqrt(1 * 4) = 2, the dot product is 0, and the angle 90 degrees.
template <class V>
float AngleBetween(const V& from, const V& to) {
  const float lengths = std::sqrt(from.SquaredLength() * to.SquaredLength());
  return lengths < 1e-15f ? 0 : Angles::Acos(V::Dot(from, to) / lengths) * Angles::kToDegrees;
}

// Within reach it returns `to` itself, so that repeated steps end exactly there and don't
// overshoot. The test for 0 matters when `most` is negative: the first comparison then fails, and
// the division would be by zero.
template <class V>
V Towards(const V& from, const V& to, float most) {
  const V way = to - from;
  const float length = way.Length();
  return length <= most || length == 0 ? to : from + way / length * most;
}

}  // namespace

float Vector2::Angle(const Vector2& from, const Vector2& to) { return AngleBetween(from, to); }
Vector2 Vector2::Lerp(const Vector2& a, const Vector2& b, float t) { return a + (b - a) * Clamp(t); }
Vector2 Vector2::MoveTowards(const Vector2& from, const Vector2& to, float most) { return Towards(from, to, most); }
Vector2 Vector2::Normalized() const { return Normalize(*this); }

float Vector3::Angle(const Vector3& from, const Vector3& to) { return AngleBetween(from, to); }
// The axis chooses nothing but the sign; the angle isn't measured in the plane across it. From (1,
// 0, 0) to (0, 1, 0) the cross product is (0, 0, 1), so the axis (0, 0, 1) gives 90 and its
// opposite -90.
float Vector3::SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
  return std::copysign(Angle(from, to), Dot(axis, Cross(from, to)));
}
Vector3 Vector3::Project(const Vector3& vector, const Vector3& onto) {
  const float square = onto.SquaredLength();
  // Dividing by the squared length spares `onto` from being normalised: (3, 4, 0) onto (2, 0, 0)
  // is 6 / 4 = 1.5 times `onto`, or (3, 0, 0). A zero `onto` gives zero, so ProjectOnPlane with a
  // zero normal returns its vector unchanged.
  return square < 1e-15f ? Vector3{} : onto * (Dot(vector, onto) / square);
}
Vector3 Vector3::ProjectOnPlane(const Vector3& vector, const Vector3& normal) {
  return vector - Project(vector, normal);
}
Vector3 Vector3::Lerp(const Vector3& a, const Vector3& b, float t) { return LerpUnclamped(a, b, Clamp(t)); }
Vector3 Vector3::MoveTowards(const Vector3& from, const Vector3& to, float most) { return Towards(from, to, most); }
Vector3 Vector3::Normalized() const { return Normalize(*this); }

Vector3 Vector3::Slerp(const Vector3& a, const Vector3& b, float t) {
  t = Clamp(t);
  const float lengthA = a.Length(), lengthB = b.Length();
  // Without a direction there is nothing to turn, so a straight line has to do.
  if (lengthA < kShortest || lengthB < kShortest) return Lerp(a, b, t);
  const float length = lengthA + (lengthB - lengthA) * t;
  const Vector3 from = a / lengthA, to = b / lengthB;
  const float angle = Angles::Acos(Dot(from, to));
  const float sine = Angles::Sin(angle);
  // The two weights keep the direction at unit length: at a right angle and t = 0.5 both are
  // 0.7071. They divide by the sine, which vanishes for directions that are nearly the same or
  // nearly opposite; those are handled below.
  if (sine > 1e-4f) {
    return (from * (Angles::Sin((1 - t) * angle) / sine) + to * (Angles::Sin(t * angle) / sine)) * length;
  }
  if (Dot(from, to) > 0) return Lerp(a, b, t);
  // Opposite ones: any way round is as short.
  const Vector3 aside = std::fabs(from.x) < 0.9f ? Cross(from, {1, 0, 0}) : Cross(from, {0, 1, 0});
  // The axis is perpendicular to `from`, crossed with y instead of x when `from` lies close to x,
  // as that product would nearly vanish. AngleAxis normalises it.
  return Quaternion::AngleAxis(t * 180, aside) * from * length;
}

Vector4 Vector4::Lerp(const Vector4& a, const Vector4& b, float t) { return a + (b - a) * Clamp(t); }

// The rightmost factor turns first. EulerAngles takes the matrix of this very order apart, so the
// two must change together.
Quaternion Quaternion::Euler(float x, float y, float z) {
  return AngleAxis(y, {0, 1, 0}) * AngleAxis(x, {1, 0, 0}) * AngleAxis(z, {0, 0, 1});
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
  const float half = degrees * Angles::kToRadians / 2;
  const Vector3 part = axis.Normalized() * Angles::Sin(half);
  // True for an axis that is too short as well as for a sine of zero. A zero axis would otherwise
  // leave (0, 0, 0, cos), which isn't of unit length.
  if (part == Vector3{}) return {};
  return {part.x, part.y, part.z, Angles::Cos(half)};
}

Quaternion Quaternion::FromTo(const Vector3& from, const Vector3& to) {
  const Vector3 a = from.Normalized(), b = to.Normalized();
  if (a == Vector3{} || b == Vector3{}) return {};
  const Vector3 axis = Vector3::Cross(a, b);
  const float cosine = Vector3::Dot(a, b);
  // For an angle d the axis has the length sin d = 2 sin(d/2) cos(d/2), and 1 + cos d = 2
  // cos²(d/2). Normalising drops the common factor 2 cos(d/2) and leaves the half-angle form,
  // without any trigonometry.
  if (cosine > 0) return Quaternion{axis.x, axis.y, axis.z, 1 + cosine}.Normalized();
  // Nearly opposite ones leave too few digits for that.
  const float sine = axis.Length();
  if (sine > kShortest) return AngleAxis(Angles::Atan2(sine, cosine) * Angles::kToDegrees, axis);
  // For exact opposites the cross product gives no axis, so any perpendicular one serves for the
  // half turn.
  return AngleAxis(180, std::fabs(a.x) < 0.9f ? Vector3::Cross(a, {1, 0, 0}) : Vector3::Cross(a, {0, 1, 0}));
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
  const Vector3 z = forward.Normalized();
  if (z == Vector3{}) return {};
  const Vector3 x = Vector3::Cross(up, z).Normalized();
  // `up` is zero or runs along `forward`, which leaves the roll open. The shortest turn from the z
  // axis settles it.
  if (x == Vector3{}) return FromTo({0, 0, 1}, z);
  const Vector3 y = Vector3::Cross(z, x);
  // From the matrix whose columns are the three axes, by its largest part.
  const float trace = x.x + y.y + z.z;
  // Here s is 4w, as trace + 1 = 4w². No rotation at all has the trace 3, so s = 4 and w = 1.
  if (trace > 0) {
    const float s = std::sqrt(trace + 1) * 2;
    return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
  }
  // With a trace of 0 or less w may be near zero and useless as a divisor, so the largest diagonal
  // entry picks the part to divide by. A half turn about x has the diagonal 1, -1, -1: s = 4 and x
  // = 1.
  if (x.x >= y.y && x.x >= z.z) {
    const float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
    return {s / 4, (x.y + y.x) / s, (z.x + x.z) / s, (y.z - z.y) / s};
  }
  if (y.y >= z.z) {
    const float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
    return {(x.y + y.x) / s, s / 4, (y.z + z.y) / s, (z.x - x.z) / s};
  }
  const float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
  return {(z.x + x.z) / s, (y.z + z.y) / s, s / 4, (x.y - y.x) / s};
}

// Dividing by the squared length makes this right for quaternions that aren't of unit length, too.
Quaternion Quaternion::Inverse(const Quaternion& rotation) {
  const float square = Dot(rotation, rotation);
  if (square == 0) return {};
  return {-rotation.x / square, -rotation.y / square, -rotation.z / square, rotation.w / square};
}

float Quaternion::Angle(const Quaternion& a, const Quaternion& b) {
  // q and -q are the same rotation, hence the absolute value. The dot product is the cosine of
  // half the angle, hence the doubling below. Turns under about 0.16 degrees count as 0.
  const float cosine = std::fabs(Dot(a, b));
  return cosine > 0.999999f ? 0 : Angles::Acos(cosine) * 2 * Angles::kToDegrees;
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float t) {
  t = Clamp(t);
  float cosine = Dot(a, b);
  // Turns `b` into its equal -b when that lies nearer, which makes the way the shorter one.
  const float side = cosine < 0 ? -1.f : 1.f;
  cosine = std::fabs(cosine);
  // The sine is too small here to divide by. LerpUnclamped picks the shorter way again for itself,
  // so it gets `b` as it is.
  if (cosine > 0.9995f) return LerpUnclamped(a, b, t);
  const float angle = Angles::Acos(cosine), sine = Angles::Sin(angle);
  const float one = Angles::Sin((1 - t) * angle) / sine, other = Angles::Sin(t * angle) / sine * side;
  return {a.x * one + b.x * other, a.y * one + b.y * other, a.z * one + b.z * other, a.w * one + b.w * other};
}
Quaternion Quaternion::Lerp(const Quaternion& a, const Quaternion& b, float t) { return LerpUnclamped(a, b, Clamp(t)); }
Quaternion Quaternion::LerpUnclamped(const Quaternion& a, const Quaternion& b, float t) {
  const float s = Dot(a, b) < 0 ? -t : t;
  const float r = 1 - t;
  return Quaternion{a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s}.Normalized();
}
// Slerp limits the fraction, so a step larger than the angle ends at `to`: 30 of 90 degrees is t =
// 1/3, 120 of 90 is 1. An angle of 0 would divide by zero.
Quaternion Quaternion::RotateTowards(const Quaternion& from, const Quaternion& to, float mostDegrees) {
  const float angle = Angle(from, to);
  return angle == 0 ? to : Slerp(from, to, mostDegrees / angle);
}

Vector3 Quaternion::EulerAngles() const {
  const double qx = x, qy = y, qz = z, qw = w;
  // Parts of the rotation's matrix, each times the squared length of the quaternion.
  const double m02 = 2 * (qx * qz + qw * qy), m12 = 2 * (qy * qz - qw * qx),
               m22 = qw * qw - qx * qx - qy * qy + qz * qz;
  // This is the cosine of the turn about x, times the squared length. That factor cancels in each
  // atan2, so the quaternion needn't be normalised.
  const double level = std::hypot(m02, m22);
  auto degrees = [](double sine, double cosine) {
    return Angles::Wrap(static_cast<float>(std::atan2(sine, cosine)) * Angles::kToDegrees);
  };
  const float aboutX = degrees(-m12, level);
  if (level < 1e-6 * std::fabs(m12)) {  // straight up or down, the other two turns share one axis
    // m10 and m11 both carry that cosine and vanish here. The whole shared turn goes to y, and z
    // is set to 0.
    const double m00 = qw * qw + qx * qx - qy * qy - qz * qz, m20 = 2 * (qx * qz - qw * qy);
    return {aboutX, degrees(-m20, m00), 0};
  }
  const double m10 = 2 * (qx * qy + qw * qz), m11 = qw * qw - qx * qx + qy * qy - qz * qz;
  return {aboutX, degrees(m02, m22), degrees(m10, m11)};
}

Quaternion Quaternion::Normalized() const {
  const float length = std::sqrt(Dot(*this, *this));
  return length < kShortest ? Quaternion{} : Quaternion{x / length, y / length, z / length, w / length};
}

}  // namespace Engine
