#include "engine/physics/polygons.h"

#include <algorithm>

namespace Engine {
namespace {
/// Twice the area of a triangle; above 0 when its corners run against the clock.
float Turn(const Vector2& a, const Vector2& b, const Vector2& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
}  // namespace

bool IsInside(const std::vector<Vector2>& polygon, const Vector2& point) {
  bool isInside = false;
  for (size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
    const Vector2 &a = polygon[before], &b = polygon[i];
    if ((a.y > point.y) == (b.y > point.y)) continue;
    if (point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
  }
  return isInside;
}

std::vector<std::array<Vector2, 3>> Triangulate(std::vector<Vector2> polygon) {
  std::vector<std::array<Vector2, 3>> triangles;
  if (polygon.size() < 3) return triangles;
  float area = 0;
  for (size_t i = 2; i < polygon.size(); ++i) area += Turn(polygon[0], polygon[i - 1], polygon[i]);
  if (area < 0) std::ranges::reverse(polygon);
  auto around = [&](size_t i) {
    const size_t count = polygon.size();
    return std::array{polygon[(i + count - 1) % count], polygon[i], polygon[(i + 1) % count]};
  };
  // An ear is a corner that can be cut off, because no other corner lies in it.
  auto isEar = [&](size_t i) {
    const std::array corners = around(i);
    const Vector2 &a = corners[0], &b = corners[1], &c = corners[2];
    if (Turn(a, b, c) <= 0) return false;
    return std::ranges::none_of(polygon, [&](const Vector2& p) {
      return p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
    });
  };
  while (polygon.size() > 3) {
    size_t ear = 0;
    while (ear < polygon.size() && !isEar(ear)) ++ear;
    if (ear == polygon.size()) ear = 0;  // flat there, or crossed
    triangles.push_back(around(ear));
    polygon.erase(polygon.begin() + static_cast<ptrdiff_t>(ear));
  }
  triangles.push_back({polygon[0], polygon[1], polygon[2]});
  return triangles;
}

}  // namespace Engine
