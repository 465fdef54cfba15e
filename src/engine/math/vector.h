#pragma once

#include <cstdint>

#include "engine/core/reflect.h"

/// Plain values. Space is left-handed: x to the right, y up, z forward.
namespace Engine {

struct Vector2 {
  REFLECT(struct)
  float x = 0, y = 0;
  friend bool operator==(const Vector2&, const Vector2&) = default;
};
struct Vector3 {
  REFLECT(struct)
  float x = 0, y = 0, z = 0;
  friend bool operator==(const Vector3&, const Vector3&) = default;
};
struct Vector4 {
  REFLECT(struct)
  float x = 0, y = 0, z = 0, w = 0;
  friend bool operator==(const Vector4&, const Vector4&) = default;
};
struct Vector2Int {
  REFLECT(struct)
  PROPERTY int32_t x = 0;
  PROPERTY int32_t y = 0;
  friend bool operator==(const Vector2Int&, const Vector2Int&) = default;
};
struct Vector3Int {
  REFLECT(struct)
  PROPERTY int32_t x = 0;
  PROPERTY int32_t y = 0;
  PROPERTY int32_t z = 0;
  friend bool operator==(const Vector3Int&, const Vector3Int&) = default;
};
struct Quaternion {
  REFLECT(struct)
  float x = 0, y = 0, z = 0, w = 1;
  friend bool operator==(const Quaternion&, const Quaternion&) = default;
};

}  // namespace Engine
