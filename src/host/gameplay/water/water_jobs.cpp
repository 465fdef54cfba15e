/*
 * Calculates a step of the waves on plain spans, without knowledge of meshes or components.
 * `WaterSolver` adds the impacts to the sensors' strengths. `WaterSolver2` first copies these
 * strengths, scaled, into `pulls`, and then makes the new heights from that copy, so a row may
 * overwrite its sensors while others still need the old values.
 */
#include "host/gameplay/water/water_jobs.h"

#include <cmath>
#include <limits>

namespace Lumora::GamePlay {

using namespace Engine;

void MotionSensor::AddForceWithDamping(float x, float y, float z, float damping) {
  constexpr float kNothing = 1e-5f;
  // Adds the pushes as vectors and splits the sum into length and direction. A strength of 3 along
  // x and a push of 4 along z give a strength of 5 and the direction (0.6, 0, 0.8).
  const Vector3 sum = (force * strength + Vector3{x, y, z}) * damping;
  strength = sum.Length();
  force = strength > kNothing ? sum / strength : Vector3{};
}

void WaterSolver::Execute() const {
  // About the diagonal of a cell, so that even an impact with a radius of 0 reaches a vertex.
  const float aroundCell = 1.42f / static_cast<float>(width);
  for (size_t i = 0; i < inputVertices.size(); ++i) {
    for (const ImpactInfo& impact : impacts) {
      const Vector3 way = inputVertices[i].pos - impact.center;
      const float squared = way.SquaredLength(), radius = impact.radius + aroundCell;
      const float reach = radius * radius;
      if (!(squared <= reach)) continue;  // nor when one of them is no number
      // Falls from the centre to 0 at the edge. With a weight of 4, no vertex gets more than a
      // quarter of the power. A weight of 0 divides to infinity, which the next line turns into 1.
      float part = (reach - squared) / (reach * impact.weights.x);
      part = part <= 1 ? std::max(part, 0.f) : 1;
      const float force = impact.power * part;
      // A vertex right below the impact isn't pushed to any side.
      if (force == 0 || !std::isfinite(force) || squared == 0) continue;
      const float scale = 1 / std::sqrt(squared);
      sensors[i].AddForce(force * way.x * scale, 0, force * way.z * scale);
    }
  }
}

void WaterSolver2::CalculatePulls() const {
  float* into = pulls.data();
  const MotionSensor* from = target.data();
  for (int32_t y = 0; y < height; ++y, into += width + 2, from += width) {
    into[0] = into[1] = 0;  // the first column gives nothing to its neighbours
    for (int32_t x = 1; x < width; ++x) into[x + 1] = from[x].strength * 0.25f * emissitity;
    // Repeats the last column beyond the edge, so that `Execute` can read `x + 1` there without a
    // special case.
    into[width + 1] = into[width];
  }
}

void WaterSolver2::Execute(int32_t row) const {
  const auto rowAt = [&](int32_t y) {
    // The 1 skips the spare column, so index -1 is valid. The clamp lets the first and last rows
    // stand in for their missing neighbours.
    return pulls.data() + static_cast<ptrdiff_t>(std::clamp(y, 0, height - 1)) * (width + 2) + 1;
  };
  const float *north = rowAt(row + 1), *own = rowAt(row), *south = rowAt(row - 1);
  // A value of 5 keeps 1 - 1/32 of a wave in each step, and 0 keeps nothing. The mask holds the
  // shift below 32, beyond which it would be undefined.
  const float damping = 1 - 1 / static_cast<float>(static_cast<int32_t>(1u << (concentrated & 31)));
  // Together with eight neighbours at a quarter of `emissitity` each, the weights add up to 1, so
  // only `damping` takes height away.
  const float old = 1 - 2 * emissitity;
  constexpr float kLowest = 1e-20f, kHighest = std::numeric_limits<float>::max();
  const ptrdiff_t first = static_cast<ptrdiff_t>(row) * width;
  MotionSensor* const into = target.data() + first;
  StandardVertexAttributes* const shown = vertices.data() + first;
  for (int32_t x = 0; x < width; ++x) {
    float wave = damping * (old * into[x].lastStrength + north[x] + own[x + 1] + south[x] + own[x - 1] + north[x + 1] +
                            south[x + 1] + south[x - 1] + north[x - 1]);
    // An endless height would spread over the whole surface. Tiny ones, which nobody sees, slow processors down.
    if (!(std::abs(wave) > kLowest && std::abs(wave) < kHighest)) wave = 0;
    into[x].lastStrength = into[x].strength;
    into[x].strength = wave;
    shown[x].pos.y = wave;
  }
}

}  // namespace Lumora::GamePlay
