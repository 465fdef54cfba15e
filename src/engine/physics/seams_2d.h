#pragma once

#include <box2d/box2d.h>

namespace Engine {

/// Lets bodies in 2D move over tiles that stand side by side as over a single one: see `GroundPiece`.
class Seams2D : public b2ContactListener {
 public:
  void PreSolve(b2Contact* contact, const b2Manifold* before) override;
};

}  // namespace Engine
