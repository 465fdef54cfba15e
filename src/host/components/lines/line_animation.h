#pragma once

#include "engine/core/array.h"
#include "engine/math/vector.h"

namespace App::Main {

/// A point on its way to its place.
struct SimplePoint {
  REFLECT(struct)
  Engine::Vector3 InitPositionWS;
  Engine::Vector3 CurPositionWS;
  Engine::Vector3 TargetPositionWS;
  float Time = 0;  ///< The seconds for which it has been flying.
  float LifeTime = 0;
};

/// The flying points of a line.
class LineAnimation {
  REFLECT()
 public:
  const std::shared_ptr<std::vector<SimplePoint>> Points = std::make_shared<std::vector<SimplePoint>>();

  void AddPoint(const Engine::Vector3& start, const Engine::Vector3& end, float lifeTime) {
    Points->push_back({start, start, end, 0, lifeTime});
  }
  void UpdatePoints();  ///< Moves all points on by the time of a frame.
  Engine::Array<Engine::Vector3> GetPositions() const;
  Engine::Array<Engine::Vector3> GetInvPosition() const;  ///< The last one first.
};

}  // namespace App::Main
