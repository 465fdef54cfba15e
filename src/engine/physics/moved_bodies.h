#pragma once

#include <vector>

namespace Engine {

/// Calls `move` for each body, and so brings its scene object to where the physics has moved it. A body below another one
/// was taken along by that, so it is moved again until it stays in its own place. `isHere` tells whether a body has a scene
/// object, and `isDisplaced` whether that was moved since the last call of `move`.
template <class Body, class IsHere, class IsDisplaced, class Move>
void MoveBodies(const std::vector<Body*>& bodies, const IsHere& isHere, const IsDisplaced& isDisplaced,
                const Move& move) {
  for (Body* body : bodies) {
    if (isHere(*body)) move(*body);
  }
  constexpr int kDeepest = 16;
  bool goesOn = true;
  for (int depth = 0; goesOn && depth < kDeepest; ++depth) {
    goesOn = false;
    for (Body* body : bodies) {
      if (!isHere(*body) || !isDisplaced(*body)) continue;
      move(*body);
      goesOn = true;
    }
  }
}

}  // namespace Engine
