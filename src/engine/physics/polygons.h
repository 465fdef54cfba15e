#pragma once

#include <array>
#include <vector>

#include "engine/math/vector.h"

namespace Engine {

bool IsInside(const std::vector<Vector2>& polygon, const Vector2& point);

/// Cuts a polygon into triangles. One whose edges cross gives some that cover it roughly.
std::vector<std::array<Vector2, 3>> Triangulate(std::vector<Vector2> polygon);

}  // namespace Engine
