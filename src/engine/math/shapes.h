#pragma once

#include "engine/math/vector.h"

/// Areas and boxes. `Bounds` are known by their centre, `BoundsInt` by their lowest corner.
namespace Engine {

struct Rect {
  REFLECT(struct)
  PROPERTY float x = 0;
  PROPERTY float y = 0;
  PROPERTY float width = 0;
  PROPERTY float height = 0;
  friend bool operator==(const Rect&, const Rect&) = default;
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
};
struct BoundsInt {
  REFLECT(struct)
  PROPERTY Vector3Int position;
  PROPERTY Vector3Int size;
  friend bool operator==(const BoundsInt&, const BoundsInt&) = default;
};

}  // namespace Engine
