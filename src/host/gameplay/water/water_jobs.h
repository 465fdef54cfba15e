#pragma once

#include <span>

#include "host/gameplay/water/plane_mesh.h"

namespace Lumora::GamePlay {

/// What a vertex of the water remembers from step to step.
struct MotionSensor {
  REFLECT(struct)
  int32_t index = 0;
  Engine::Vector3 force;  ///< The direction of all pushes together, of length 1.
  float strength = 0;     ///< The height now.
  float lastStrength = 0;

  void AddForce(float x, float y, float z) { AddForceWithDamping(x, y, z, 1); }
  void AddForceWithDamping(float x, float y, float z, float damping);
};

/// Something that falls into the water. All lengths are in the plane's own space, where it has the size 1.
struct ImpactInfo {
  REFLECT(struct)
  Engine::Vector3 center;
  float radius = 0;
  float power = 0;
  Engine::Vector2 weights;  ///< The higher the first one is, the softer is the impact. The second isn't used.

  void SetCenter(float x, float y, float z) { center = {x, y, z}; }
  void SetWeights(float weight0, float weight1) { weights = {weight0, weight1}; }
};

/// Pushes the vertices around the impacts of a step.
struct WaterSolver {
  std::span<const ImpactInfo> impacts;
  std::span<MotionSensor> sensors;
  std::span<const StandardVertexAttributes> inputVertices;  ///< As many as there are sensors.
  int32_t width = 0;                                        ///< In vertices, as below.

  void Execute() const;
};

/// Moves the waves on. Rows can be calculated at the same time, since each reads only the pulls and writes its own.
struct WaterSolver2 {
  std::span<float> pulls;  ///< How far each vertex lifts its neighbours, with a further column on both sides.
  std::span<MotionSensor> target;
  std::span<StandardVertexAttributes> vertices;
  int32_t width = 0;
  int32_t height = 0;
  float emissitity = 0;      ///< How strongly neighbours pull at each other, from 0 to 1.
  int32_t concentrated = 0;  ///< The higher, the longer the waves last.

  void CalculatePulls() const;  ///< Comes before all rows.
  void Execute(int32_t row) const;
};

}  // namespace Lumora::GamePlay
