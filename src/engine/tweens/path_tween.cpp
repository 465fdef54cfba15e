/*
 * Moves a transform along a smooth curve at even speed by measuring the curve first. Begin puts
 * the current position in front of the points and adds up the lengths of short straight pieces,
 * Apply turns progress into a distance and looks up its place in that table, and At computes the
 * position. Begin must run before Apply, which needs the table.
 */
#include "engine/tweens/path_tween.h"

#include <algorithm>

namespace Engine {

PathTween::PathTween(Ref<Transform> target, std::vector<Vector3> points, int32_t resolution, bool isFlat)
    : _target(std::move(target)),
      _points(std::move(points)),
      _resolution(std::clamp(resolution, 1, 1000)),
      _isFlat(isFlat) {}

void PathTween::Begin() {
  // At needs two points, so at least one must have been given.
  _points.insert(_points.begin(), _target->Position());
  const size_t pieces = (_points.size() - 1) * static_cast<size_t>(_resolution);
  _lengths = {0};
  Vector3 before = At(0);
  for (size_t i = 1; i <= pieces; ++i) {
    const Vector3 next = At(static_cast<float>(i) / static_cast<float>(pieces));
    _lengths.push_back(_lengths.back() + Vector3::Distance(before, next));
    before = next;
  }
}

void PathTween::Apply(float progress) {
  const float way = std::clamp(progress, 0.f, 1.f) * _lengths.back();
  // With lengths 0, 1 and 4, a progress of 0.5 means a way of 2. That is a third into the second
  // piece, so the place is (1 + 1/3) / 2, about 0.67.
  const auto next = std::ranges::lower_bound(_lengths, way);
  const auto index = static_cast<size_t>(next - _lengths.begin());
  float place = 0;
  if (index > 0) {
    const float piece = _lengths[index] - _lengths[index - 1];
    const float part = piece > 0 ? (way - _lengths[index - 1]) / piece : 0;
    place = (static_cast<float>(index - 1) + part) / static_cast<float>(_lengths.size() - 1);
  }
  Vector3 position = At(place);
  if (_isFlat) position.z = _target->Position().z;
  _target->SetPosition(position);
}

Vector3 PathTween::At(float t) const {
  const auto last = static_cast<int64_t>(_points.size()) - 1;
  const float place = t * static_cast<float>(last);
  // At t = 1 this stays in the last span with s = 1, which gives exactly the last point.
  const auto from = std::min(static_cast<int64_t>(place), last - 1);
  const float s = place - static_cast<float>(from);
  auto point = [&](int64_t index) {  // beyond the ends the line goes straight on
    if (index < 0) return _points[0] * 2 - _points[1];
    if (index > last) return _points[static_cast<size_t>(last)] * 2 - _points[static_cast<size_t>(last - 1)];
    return _points[static_cast<size_t>(index)];
  };
  const Vector3 a = point(from - 1), b = point(from), c = point(from + 1), d = point(from + 2);
  return (b * 2 + (c - a) * s + (a * 2 - b * 5 + c * 4 - d) * (s * s) + (b * 3 - a - c * 3 + d) * (s * s * s)) * 0.5f;
}

}  // namespace Engine
