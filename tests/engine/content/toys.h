/*
 * Declares small reflected types whose fields between them cover numbers, an enum, text, lists,
 * shared objects, a dictionary, a curve, an open value and references into the scene. Many fields
 * start with a value other than zero. OnLoad and OnCreate leave their marks in fields and statics,
 * so a test can tell when they ran and what they could see.
 */
#pragma once

#include <chrono>
#include <set>

#include "engine/content/data_asset.h"
#include "engine/math/animation_curve.h"
#include "engine/math/color.h"
#include "engine/scene/scene_object.h"

/// What the tests' documents are made of.
namespace Toys {

using Engine::Ref;
using Engine::Text;

enum class Mood { Sleepy, Happy, Wild };

class Wheel {
  REFLECT()
 public:
  float radius = 1;
  Engine::Color color = {0, 0, 0, 1};
};
class SpikedWheel : public Wheel {
  REFLECT()
 public:
  int32_t spikes = 3;
};

class Paint : public Engine::DataAsset {
  REFLECT()
 public:
  Text shade = "white";
  std::vector<int32_t> mixes;
  MARK(Unsaved) int32_t loads = 0;
  void OnLoad() override { ++loads; }
};

/// Takes longer to make than a scene may use of a frame.
class ThickPaint : public Paint {
  REFLECT()
 public:
  HIDDEN inline static int32_t turn = 0;
  HIDDEN inline static std::set<int32_t> turns;  ///< In which such paints were made.
  // Doesn't call Paint::OnLoad, so loads stays as it is here. Loads that share a turn leave a
  // single entry in the set.
  void OnLoad() override {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(5);
    while (std::chrono::steady_clock::now() < end) {
    }
    turns.insert(turn);
  }
};

class Motor : public Engine::Component {
  REFLECT(Single)
 public:
  int32_t power = 1;
  Engine::Vector3 size = {1, 1, 1};
};

class Car : public Engine::Component {
  REFLECT()
 public:
  int32_t seats = 2;
  Mood mood = Mood::Sleepy;
  Engine::Vector3 exit;
  Engine::Quaternion tilt;
  std::vector<std::shared_ptr<Wheel>> wheels;
  std::shared_ptr<Engine::Dictionary<Text, float>> prices;
  std::shared_ptr<Engine::AnimationCurve> speed;
  Engine::Value extra;
  Ref<Engine::SceneObject> garage;
  Ref<Car> towedBy;
  std::shared_ptr<Paint> paint;
  float Fuel() const { return _fuel; }
  int32_t Doors() const { return m_Doors; }
  MARK(Unsaved) Text seenAtCreation;

 protected:
  // Needs towedBy to lead to its car already, since the name is read once, here.
  void OnCreate() override { seenAtCreation = towedBy ? towedBy->Owner()->Name() : "nobody"; }
  int32_t ExecutionOrder() const override { return seats; }

 private:
  MARK(Stored) float _fuel = 10;
  MARK(Stored) int32_t m_Doors = 4;
};

}  // namespace Toys
