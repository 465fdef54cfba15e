#pragma once

#include "engine/math/ray.h"
#include "engine/math/vector.h"

/// Rectangles and boxes. `Bounds` are stored by their centre, `BoundsInt` by their lowest corner.
namespace Engine {

struct Rect {
  REFLECT(struct)
  PROPERTY float x = 0;
  PROPERTY float y = 0;
  PROPERTY float width = 0;
  PROPERTY float height = 0;
  friend bool operator==(const Rect&, const Rect&) = default;

  static Rect FromCorners(const Vector2& min, const Vector2& max) {
    return {min.x, min.y, max.x - min.x, max.y - min.y};
  }
  PROPERTY Vector2 Min() const { return {x, y}; }
  PROPERTY Vector2 Max() const { return {x + width, y + height}; }
  PROPERTY Vector2 Center() const { return {x + width / 2, y + height / 2}; }
  PROPERTY Vector2 Size() const { return {width, height}; }
  bool Contains(const Vector2& point) const {
    return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
  }
  bool Overlaps(const Rect& other) const {
    return other.x + other.width > x && other.x < x + width && other.y + other.height > y && other.y < y + height;
  }
};

struct RectInt {
  REFLECT(struct)
  PROPERTY int32_t x = 0;
  PROPERTY int32_t y = 0;
  PROPERTY int32_t width = 0;
  PROPERTY int32_t height = 0;
  friend bool operator==(const RectInt&, const RectInt&) = default;
};

struct Bounds {
  REFLECT(struct)
  PROPERTY Vector3 center;
  PROPERTY Vector3 size;
  friend bool operator==(const Bounds&, const Bounds&) = default;

  static Bounds FromCorners(const Vector3& min, const Vector3& max) { return {(min + max) / 2, max - min}; }
  PROPERTY Vector3 Extents() const { return size / 2; }
  PROPERTY Vector3 Min() const { return center - size / 2; }
  PROPERTY Vector3 Max() const { return center + size / 2; }
  void Include(const Vector3& point) { *this = FromCorners(Vector3::Min(Min(), point), Vector3::Max(Max(), point)); }
  void Include(const Bounds& other) {
    *this = FromCorners(Vector3::Min(Min(), other.Min()), Vector3::Max(Max(), other.Max()));
  }
  void Expand(float by) { size += Vector3{by, by, by}; }
  bool Contains(const Vector3& point) const;
  bool Intersects(const Bounds& other) const;
  Vector3 ClosestPoint(const Vector3& point) const;
  /// Whether the ray hits the box. `distance` is that to the point where the ray enters, or 0 when the ray begins
  /// inside. When the ray misses the box, `distance` stays as it is.
  bool Raycast(const Ray& ray, float& distance) const;
};

struct BoundsInt {
  REFLECT(struct)
  PROPERTY Vector3Int position;
  PROPERTY Vector3Int size;
  friend bool operator==(const BoundsInt&, const BoundsInt&) = default;
};

}  // namespace Engine
