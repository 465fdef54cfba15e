/*
 * Gives the tests small components to store, copy and call by name. `Lamp` mixes plain values,
 * references and a shared object, and `Door` logs its private methods in one string.
 */
#pragma once

#include "engine/scene/scene_object.h"

/// Components with stored fields of each kind.
namespace Parts {

using Engine::Ref;

class Note {
  REFLECT()
 public:
  Engine::Text text;
  Ref<Engine::SceneObject> about;
};

class Battery : public Engine::Component {
  REFLECT(Single)
 public:
  int32_t charge = 5;
};

class Lamp : public Engine::Component {
  REFLECT(Requires(Battery))
 public:
  float brightness = 1;
  Engine::Text label = "unnamed";
  std::vector<Ref<Engine::SceneObject>> lights;
  // Each lamp starts with a note of its own, never a shared default.
  std::shared_ptr<Note> note = std::make_shared<Note>();
  Ref<Battery> battery;
  MARK(Unsaved) int32_t uses = 0;
  int32_t Secret() const { return _secret; }
  void SetSecret(int32_t secret) { _secret = secret; }

 protected:
  // Counts creations, so a test can tell whether the callback ran on a given lamp.
  void OnCreate() override { ++uses; }

 private:
  MARK(Stored) int32_t _secret = 1;
};

class Door : public Engine::Component {
  REFLECT()
 public:
  HIDDEN std::string calls;

 private:
  void Open() { calls += "open;"; }
  // A null text is logged as "none", which keeps a missing argument apart from an empty one. The
  // conditional is evaluated before `+=`, so one entry is added per call.
  void Open(Engine::Text how) { calls += how == nullptr ? "open none;" : "open " + how.String() + ";"; }
  void Paint(Engine::Text colour) { calls += colour == nullptr ? "paint none;" : "paint " + colour.String() + ";"; }
  void Close() { calls += "close;"; }
};

}  // namespace Parts
