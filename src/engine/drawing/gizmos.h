#pragma once

#include <vector>

#include "engine/math/color.h"
#include "engine/math/vector.h"

namespace Engine {

/// Coloured lines that explain a scene to its authors. There is no editor that shows them; tools and tests read them.
class Gizmos {
 public:
  struct Line {
    Vector3 from, to;
    Color color;
    friend bool operator==(const Line&, const Line&) = default;
  };

  static void SetColor(const Color& color);
  static void DrawLine(const Vector3& from, const Vector3& to);
  static std::vector<Line> Take();  ///< All lines since the last call.
};

}  // namespace Engine
