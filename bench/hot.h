/*
 * Gives the benchmarks a reflected class with state of several kinds: vectors, a running sum, a
 * shared list of label arrays and a value of open type. Push and Rename add to the same sum and
 * return it, so a result depends on the calls before: on a new body, Push(3) and then Push(4)
 * return 3 and 7.
 */
#pragma once

#include "engine/core/array.h"
#include "engine/core/text.h"
#include "engine/core/value.h"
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
  /// Labels that the caller gets as its own, or that the body keeps.
  static std::shared_ptr<std::vector<Engine::Array<Engine::Text>>> NewLabels(int32_t count) {
    auto labels = std::make_shared<std::vector<Engine::Array<Engine::Text>>>();
    for (int32_t i = 0; i < count; ++i) labels->push_back({"cat", "Katze", "chat"});
    return labels;
  }
  // The body stores the very pointer that it returns, so both sides share one list until the next
  // call replaces the body's.
  std::shared_ptr<std::vector<Engine::Array<Engine::Text>>> KeepLabels(int32_t count) {
    return _labels = NewLabels(count);
  }
  /// Keeps whatever it is given.
  PROPERTY const Engine::Value& Cargo() const { return _cargo; }
  void SetCargo(Engine::Value cargo) { _cargo = std::move(cargo); }
  int32_t Rename(const Engine::Text& name) { return _force += static_cast<int32_t>(name.Length()); }

 private:
  int32_t _force = 0;
  std::shared_ptr<std::vector<Engine::Array<Engine::Text>>> _labels;
  Engine::Value _cargo;
  Engine::Vector3 _position, _velocity;
};

}  // namespace Bench
