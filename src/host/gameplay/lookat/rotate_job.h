#pragma once

#include <memory>

#include "engine/math/matrix.h"

namespace Lumora::GamePlay {

/// Calculates the next rotation of a `LookAtTarget`, on any thread. It has a copy of all that it needs, and writes only
/// `localRotation`.
struct RotateJob {
  std::shared_ptr<Engine::Quaternion> localRotation;  ///< Lives as long as a job that writes to it.
  Engine::Quaternion invInitRotation, initRotation;   ///< The pivot's at rest.
  Engine::Quaternion objectToVirtual, virtalToObject;
  float maxVAngle = 0, maxHAngle = 0;  ///< In degrees.
  float maxRadius = 0;
  Engine::Vector3 position, targetPosition;  ///< In the world.
  Engine::Matrix4x4 relativeMatrix;          ///< From the world to the pivot's parent.
  bool look = false, autoBack = false, ignoreSpeed = false;
  float rotateSpeed = 0;  ///< For this turn.
  bool useSlerp = false;

  void Execute() const;

 private:
  bool FindGoal(Engine::Quaternion& goal) const;  ///< False when the pivot is to stay as it is.
  Engine::Quaternion Approach(const Engine::Quaternion& goal) const;
};

}  // namespace Lumora::GamePlay
