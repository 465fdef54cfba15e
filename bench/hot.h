#pragma once

#include "engine/core/text.h"
#include "engine/math/vector.h"

namespace Bench {

class Body {
  REFLECT()
 public:
  PROPERTY Engine::Vector3 Position() const { return _position; }
  void SetPosition(Engine::Vector3 position) { _position = position; }
  PROPERTY Engine::Vector3 Velocity() const { return _velocity; }
  void SetVelocity(Engine::Vector3 velocity) { _velocity = velocity; }
  int32_t Push(int32_t force) { return _force += force; }
  int32_t Rename(const Engine::Text& name) { return _force += static_cast<int32_t>(name.Length()); }

 private:
  int32_t _force = 0;
  Engine::Vector3 _position, _velocity;
};

}  // namespace Bench
