#include "host/gameplay/water/water_jobs.h"

#include <cmath>

namespace Lumora::GamePlay {

using namespace Engine;

void MotionSensor::AddForceWithDamping(float x, float y, float z, float damping) {
  constexpr float kNothing = 1e-5f;
  const Vector3 sum = (force * strength + Vector3{x, y, z}) * damping;
  strength = sum.Length();
  force = strength > kNothing ? sum / strength : Vector3{};
}

void WaterSolver::Execute() const {
  const float aroundCell = 1.42f / static_cast<float>(width);
  for (size_t i = 0; i < inputVertices.size(); ++i) {
    for (const ImpactInfo& impact : impacts) {
      const Vector3 way = inputVertices[i].pos - impact.center;
      const float squared = way.SquaredLength(), radius = impact.radius + aroundCell;
      const float reach = radius * radius;
      if (!(squared <= reach)) continue;  // nor when one of them is no number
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

void WaterSolver2::Execute(int32_t row) const {
  const auto rowAt = [&](int32_t y) {
    return source.data() + static_cast<ptrdiff_t>(std::clamp(y, 0, height - 1)) * width;
  };
  const MotionSensor *above = rowAt(row + 1), *own = rowAt(row), *below = rowAt(row - 1);
  const float damping = 1 - 1 / static_cast<float>(static_cast<int32_t>(1u << (concentrated & 31)));
  const float old = 1 - 2 * emissitity;
  // The first column gives nothing to its neighbours.
  const auto pull = [&](const MotionSensor* sensors, int32_t x) {
    return x == 0 ? 0 : sensors[x].strength * 0.25f * emissitity;
  };
  const ptrdiff_t first = static_cast<ptrdiff_t>(row) * width;
  MotionSensor* const into = target.data() + first;
  StandardVertexAttributes* const shown = vertices.data() + first;
  for (int32_t x = 0; x < width; ++x) {
    const int32_t east = std::min(x + 1, width - 1), west = std::max(x - 1, 0);
    float wave =
        damping * (old * own[x].lastStrength + pull(above, x) + pull(own, east) + pull(below, x) + pull(own, west) +
                   pull(above, east) + pull(below, east) + pull(below, west) + pull(above, west));
    if (!std::isfinite(wave)) wave = 0;  // one such height would spread over the whole surface
    into[x].lastStrength = into[x].strength;
    into[x].strength = wave;
    shown[x].pos.y = wave;
  }
}

}  // namespace Lumora::GamePlay
