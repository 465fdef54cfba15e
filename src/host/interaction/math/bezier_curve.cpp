/*
 * Evaluates a path through nodes as a chain of Bezier segments, where `t` from 0 to 1 is a share
 * of the whole length. `Find` uses the cached lengths to pick the segment and the place in it, the
 * segment computes the point, and the curve's matrix puts it into the world. The lengths are
 * measured again on demand once `_dirty` is set. Within a segment, equal steps of `t` needn't
 * cover equal distances; the linear mode evens that out with a second table, which maps a share of
 * the distance to the `t` that reaches it.
 */
#include "host/interaction/math/bezier_curve.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "host/interaction/math/bezier_util.h"

namespace Lumora::Nimbra::Math {

using namespace Engine;

namespace {

// A point on a node belongs to the segment before it, also when rounding brings it slightly beyond.
constexpr float kTolerance = 0.005f;
constexpr int32_t kMostLinearPoints = 1 << 20;  ///< Finer than any screen shows; more could take all memory.

// Corrects by one turn at most, which is enough from -360 to 720: -30 becomes 330, and 370 becomes
// 10. Exactly 360 stays as it is.
float NormalizeAngle(float angle) { return angle < 0 ? angle + 360 : angle > 360 ? angle - 360 : angle; }

/// From one angle to the other, the shorter way round.
float TurnBetween(float from, float to, float t) {
  // `fmod` keeps the sign, so from 350 to 10 it gives -340. Adding 360 makes that 20, and halfway
  // the angle is 360. From 10 to 350 it gives 340, which becomes -20.
  float way = std::fmod(to - from, 360.f);
  if (way < 0) way += 360;
  if (way > 180) way -= 360;
  return from + way * std::clamp(t, 0.f, 1.f);
}

}  // namespace

// `count` tells how many of the four points take part: two make a line, three a quadratic curve,
// four a cubic one.
Vector3 BezierCurve::Segment::At(float t) const {
  std::array<Vector3, 4> temp;
  return BezierUtil::PointOf(std::clamp(t, 0.f, 1.f), points, temp, count);
}

Vector3 BezierCurve::Segment::DirectionAt(float t) const {
  const Vector3 slope =
      BezierUtil::EvaluateCubicCurveDerivative(points[0], points[1], points[2], points[3], t).Normalized();
  if (!(slope == Vector3{})) return slope;
  // Where control points coincide, the curve stands still for a moment. It comes from, or goes to, the nearest other
  // one.
  const bool isEnd = t > 0.5f;
  const Vector3 here = isEnd ? points[3] : points[0];
  for (size_t i = 1; i < points.size(); ++i) {
    // The start tries points 1, 2 and 3, the end points 2, 1 and 0. In a segment without handles,
    // points 1 to 3 are all the end node, so at `t` = 1 only the way from point 0 gives a
    // direction.
    const Vector3 way = (isEnd ? here - points[3 - i] : points[i] - here).Normalized();
    if (!(way == Vector3{})) return way;
  }
  // All four points coincide, so there is no direction to give.
  return {};
}

// Adds up the chords between samples, so the result comes close to the true length from below.
// `res` is the number of samples per unit of the control points' outline, which is never shorter
// than the curve.
float BezierCurve::Segment::Length(int32_t res) const {
  float outline = 0;
  for (size_t i = 1; i < count; ++i) outline += Vector3::Distance(points[i - 1], points[i]);
  constexpr int32_t kMostSteps = 1 << 16;  // more would be lost in the rounding of the sum
  // An outline of 2.5 with a `res` of 10 gives 25 steps. At least one is needed, as the loop
  // divides by the number.
  const int32_t steps = std::clamp(Numbers::Truncate(outline * static_cast<float>(res)), 1, kMostSteps);
  float length = 0;
  Vector3 before = At(0);
  for (int32_t i = 1; i <= steps; ++i) {
    const Vector3 point = At(static_cast<float>(i) / static_cast<float>(steps));
    length += Vector3::Distance(before, point);
    before = point;
  }
  return length;
}

int32_t BezierCurve::IndexOf(const NodePtr& node) const {
  const auto found = std::ranges::find(_nodes, node);
  return found == _nodes.end() ? -1 : static_cast<int32_t>(found - _nodes.begin());
}
size_t BezierCurve::Check(int32_t index) const {
  if (index < 0 || index >= NodeCount()) throw ArgumentOutOfRangeException("index");
  return static_cast<size_t>(index);
}
BezierCurve::NodePtr BezierCurve::AddNode(NodePtr node) {
  // Null asks for a new node with default values. The curve and the caller share the node that is
  // returned.
  if (!node) node = std::make_shared<BezierCurveNode>();
  _nodes.push_back(node);
  _dirty = true;
  return node;
}
void BezierCurve::RemoveNode(int32_t index) {
  _nodes.erase(_nodes.begin() + static_cast<ptrdiff_t>(Check(index)));
  _dirty = true;
}
void BezierCurve::UpdateNode(int32_t index, const BezierCurveNode& node) {
  if (index < 0 || index >= NodeCount()) throw ArgumentException();
  _nodes[static_cast<size_t>(index)]->UpdateNode(node);
}

int32_t BezierCurve::Resolution() const {
  // A custom factor of 1 or more takes precedence over the preset.
  return customResolutionFactor >= 1 ? customResolutionFactor : static_cast<int32_t>(_resolutionFactor);
}
// Three nodes make two segments, or three in a closed loop, where the last node is joined to the
// first. A single node makes none, closed or not.
size_t BezierCurve::SegmentCount() const { return _nodes.size() < 2 ? 0 : _nodes.size() - (_isClosedLoop ? 0 : 1); }
BezierCurve::Segment BezierCurve::SegmentFrom(size_t node) const {
  return SegmentBetween(*_nodes[node], *_nodes[(node + 1) % _nodes.size()]);
}
BezierCurve::Segment BezierCurve::SegmentBetween(const BezierCurveNode& start, const BezierCurveNode& end) {
  Segment segment;
  // Filling with the end first leaves the unused places on the end node, and the last `++count`
  // only has to include it. Without handles the points are start, end, end, end with a count of 2;
  // each handle in use adds one. Handles are relative to their node.
  segment.points.fill(end.origin);
  segment.count = 0;
  segment.points[segment.count++] = start.origin;
  if (start.type != ConnectionType::None) segment.points[segment.count++] = start.origin + start.handle1;
  if (end.type != ConnectionType::None) segment.points[segment.count++] = end.origin + end.handle0;
  ++segment.count;
  return segment;
}

float BezierCurve::GetLengthBetweenNodes(const BezierCurveNode& start, const BezierCurveNode& end, int32_t res) {
  return SegmentBetween(start, end).Length(res);
}
float BezierCurve::GetLengthBetweenNodes(const BezierCurveNode& start, const BezierCurveNode& end, ResFactor res) {
  return GetLengthBetweenNodes(start, end, static_cast<int32_t>(res));
}
float BezierCurve::GetLengthBetweenNodes(const BezierCurve& curve, const BezierCurveNode& start,
                                         const BezierCurveNode& end, int32_t res) {
  Segment segment = SegmentBetween(start, end);
  if (curve._applyRootTransform) {
    const Matrix4x4 matrix = curve.GetCurveMatrix();
    // Transforming the control points transforms the whole curve, so the samples needn't be
    // transformed one by one. Without the root transform the curve is only moved, which leaves its
    // length alone.
    for (Vector3& point : segment.points) point = matrix.TransformPoint(point);
  }
  return segment.Length(res);
}
float BezierCurve::GetLengthBetweenNodes(const BezierCurve& curve, const BezierCurveNode& start,
                                         const BezierCurveNode& end, ResFactor res) {
  return GetLengthBetweenNodes(curve, start, end, static_cast<int32_t>(res));
}

float BezierCurve::CalculateCurveLength(int32_t res) const {
  float length = 0;
  for (size_t i = 0; i < SegmentCount(); ++i) {
    length += GetLengthBetweenNodes(*this, *_nodes[i], *_nodes[(i + 1) % _nodes.size()], res);
  }
  return length;
}

void BezierCurve::UpdateCurveData() {
  // One entry per segment, and the sum at the back: lengths of 2 and 3 are stored as 2, 3, 5. With
  // fewer than two nodes only a sum of 0 remains, so `CurveLength` can read the back in any case.
  _cachedLengths.assign(SegmentCount() + 1, 0);
  if (_nodes.size() < 2) return;
  for (size_t i = 0; i < SegmentCount(); ++i) {
    _cachedLengths[i] = GetLengthBetweenNodes(*this, *_nodes[i], *_nodes[(i + 1) % _nodes.size()], Resolution());
    _cachedLengths.back() += _cachedLengths[i];
  }
  // This has to be cleared before `UpdateLinearData`, which asks for current lengths itself and
  // would otherwise call back into this method without end. The linear table is only renewed if it
  // has been asked for before.
  _dirty = false;
  if (_linearMappedPoints) UpdateLinearData();
}
void BezierCurve::UpdateCurveDataIfNecessary() {
  if (_cachedLengths.empty() || _dirty) UpdateCurveData();
}
float BezierCurve::CurveLength() {
  UpdateCurveDataIfNecessary();
  return _cachedLengths.back();
}

Matrix4x4 BezierCurve::GetCurveMatrix() const {
  const Ref<Transform> transform = GetTransform();
  if (!_applyRootTransform) return Matrix4x4::Translate(transform->Position());
  return Matrix4x4::Place(transform->Position(), transform->Rotation(), transform->WorldScale());
}
Vector3 BezierCurve::ActualPositionByNodeOrigin(const Vector3& origin) const {
  return GetCurveMatrix().TransformPoint(origin);
}

// An open curve stops at its ends, a closed one goes round: 1.25 becomes 0.25, -0.25 becomes 0.75,
// and 2 becomes 1. Infinity has no place on a loop and gives 0, as does a value that is not a
// number.
float BezierCurve::Normalized(float t) const {
  if (std::isnan(t)) return 0;
  if (!_isClosedLoop) return std::clamp(t, 0.f, 1.f);
  if (!std::isfinite(t)) return 0;
  if (t > 1) return t - std::ceil(t) + 1;  // whole numbers are the end, not the beginning
  return t < 0 ? t - std::floor(t) : t;
}

// Walks along the segments until the wanted distance falls into one. With lengths of 2 and 3, `t`
// = 0.6 is a distance of 3, which is past the first segment and a third into the second. There is
// no place on a curve without length.
std::optional<BezierCurve::Place> BezierCurve::Find(float t) {
  const float length = CurveLength();
  if (_nodes.size() < 2 || length == 0) return std::nullopt;
  t = Normalized(t);
  float before = 0;
  for (size_t i = 0; i + 1 < _cachedLengths.size(); ++i) {
    // A segment of no length gives 0 instead of a division by zero. The tolerance can bring the
    // share slightly above 1, which `At` clamps.
    const float own = _cachedLengths[i];
    if (t * length <= before + own + kTolerance) return Place{i, own == 0 ? 0 : (t * length - before) / own};
    before += own;
  }
  return std::nullopt;
}

// Gives -1 when the curve has no length.
int32_t BezierCurve::GetSegmentIndex(float t) {
  const auto place = Find(t);
  return place ? static_cast<int32_t>(place->segment) : -1;
}

Array<Vector3> BezierCurve::GetPointsInSegment(int32_t index) const {
  if (_nodes.empty()) throw ArgumentOutOfRangeException("index");
  // The result has four points even if the segment uses fewer; the end node then fills the rest.
  return Array<Vector3>(SegmentFrom(static_cast<size_t>(std::clamp(index, 0, NodeCount() - 1))).points);
}

Vector3 BezierCurve::GetVector(float t) {
  const auto place = Find(t);
  if (!place) return GetTransform()->Position();
  return ActualPositionByNodeOrigin(SegmentFrom(place->segment).At(place->t));
}

Vector3 BezierCurve::GetVector(float t, Vector3& normal, Vector3& forward) {
  // Set first, so that both have a value when there is no curve and the object's own position is
  // returned.
  normal = GetTransform()->Up();
  forward = GetTransform()->Forward();
  const auto place = Find(t);
  if (!place) return GetTransform()->Position();
  const Segment segment = SegmentFrom(place->segment);
  const float from = _nodes[place->segment]->angle;
  const float to = _nodes[(place->segment + 1) % _nodes.size()]->angle;
  // The roll goes from the angle of one node to that of the next in step with the place in the
  // segment, and `_globalAngle` is added on top.
  const float roll = NormalizeAngle(TurnBetween(from, to, place->t) + _globalAngle);
  const Matrix4x4 matrix = GetCurveMatrix();
  forward = matrix.TransformVector(segment.DirectionAt(place->t));
  normal = matrix.TransformVector(Quaternion::AngleAxis(roll, forward) * Vector3{0, 1, 0});
  return matrix.TransformPoint(segment.At(place->t));
}

Vector3 BezierCurve::GetVector(float t, Quaternion& rotation) {
  Vector3 normal, forward;
  const Vector3 point = GetVector(t, normal, forward);
  rotation = Quaternion::LookRotation(forward, normal);
  return point;
}

// Walks the curve in four samples per entry and notes the `t` at which each share of the distance
// is reached. With a length of 10 and 100 entries, each entry covers 0.1, so a sample at a
// distance of 3.27 goes to entry 32 with a time of 0.327. Later samples in the same slice
// overwrite earlier ones.
void BezierCurve::UpdateLinearData() {
  UpdateCurveDataIfNecessary();
  const float length = _cachedLengths.back();
  const int32_t wanted =
      _customLinearModeRes >= 1 ? _customLinearModeRes : Numbers::Truncate(length * static_cast<float>(Resolution()));
  const int32_t count = std::clamp(wanted, 0, kMostLinearPoints);
  std::vector<LinearModeData> table(static_cast<size_t>(count));
  // Without length or entries there are no samples, so the loop, which divides by both, isn't
  // entered.
  const int64_t samples = length == 0 ? 0 : int64_t{4} * count;
  Vector3 before = GetVector(0);
  float distance = 0;
  for (int64_t i = 1; i < samples; ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(samples);
    const Vector3 point = GetVector(t);
    distance += Vector3::Distance(before, point);
    before = point;
    const int32_t entry = Numbers::Truncate(std::floor(distance / (length / static_cast<float>(count))));
    // Rounding in the sum can carry the distance to the full length, which would be one entry past
    // the end.
    if (entry >= 0 && entry < count) table[static_cast<size_t>(entry)] = {distance / length, t};
  }
  _linearMappedPoints = std::move(table);
}

// Looks for the two neighbouring entries whose times enclose `t` and takes the mapped time of the
// first, without blending the two. Where no pair encloses it, `t` is returned unchanged.
float BezierCurve::ToLinear(float t) {
  if (CurveLength() == 0) return t;
  if (!_linearMappedPoints) UpdateLinearData();
  t = Normalized(t);
  // The exact ends are passed through, as the table only holds samples between them.
  if (t == 0 || t == 1) return t;
  const auto next = std::ranges::adjacent_find(
      *_linearMappedPoints,
      [&](const LinearModeData& from, const LinearModeData& to) { return from.time <= t && t < to.time; });
  return next == _linearMappedPoints->end() ? t : next->mappedTime;
}

// The linear versions differ from the plain ones only in the `t` they pass on, so the results at
// both ends are the same.
Vector3 BezierCurve::GetVectorLinearMode(float t) { return GetVector(ToLinear(t)); }
Vector3 BezierCurve::GetVectorLinearMode(float t, Vector3& normal, Vector3& forward) {
  return GetVector(ToLinear(t), normal, forward);
}
Vector3 BezierCurve::GetVectorLinearMode(float t, Quaternion& rotation) { return GetVector(ToLinear(t), rotation); }

}  // namespace Lumora::Nimbra::Math
