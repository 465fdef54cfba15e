#pragma once

#include "engine/math/vector.h"

namespace Bench {

class Body {
  REFLECT()
 public:
  PROPERTY Engine::Vector3 Position() const { return _position; }
  void SetPosition(Engine::Vector3 position) { _position = position; }
  PROPERTY Engine::Vector3 Velocity() const { return _velocity; }
  void SetVelocity(Engine::Vector3 velocity) { _velocity = velocity; }

 private:
  Engine::Vector3 _position, _velocity;
};

}  // namespace Bench
