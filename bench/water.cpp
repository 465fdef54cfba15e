#include <benchmark/benchmark.h>

#include "compare.h"
#include "host/gameplay/water/water_identity.h"

/// A step of a water surface of 100 × 100 cells, beside a plain loop with the same arithmetic.
namespace Lumora::GamePlay {
namespace {

using namespace Engine;

constexpr int32_t kSide = 101;

/// Heights in a plain array, without normals, directions or jobs.
class PlainWater {
 public:
  explicit PlainWater(const ImpactInfo& impact) {
    for (int32_t y = 0; y < kSide; ++y) {
      for (int32_t x = 0; x < kSide; ++x) {
        const Vector3 place = {static_cast<float>(x) / 100 - 0.5f, 0, static_cast<float>(y) / 100 - 0.5f};
        if (Vector3::Distance(place, impact.center) < impact.radius) At(_heights, x, y) = impact.power;
      }
    }
  }
  float Step() {
    _before = _heights;
    for (int32_t y = 0; y < kSide; ++y) {
      for (int32_t x = 0; x < kSide; ++x) {
        const int32_t east = std::min(x + 1, kSide - 1), west = std::max(x - 1, 0);
        const int32_t north = std::min(y + 1, kSide - 1), south = std::max(y - 1, 0);
        const auto pull = [&](int32_t column, int32_t row) {
          return column == 0 ? 0 : At(_before, column, row) * 0.25f * 0.5f;
        };
        const float sum = 0 * At(_last, x, y) + pull(x, north) + pull(east, y) + pull(x, south) + pull(west, y) +
                          pull(east, north) + pull(east, south) + pull(west, south) + pull(west, north);
        At(_last, x, y) = At(_heights, x, y);
        At(_heights, x, y) = 63 / 64.f * sum;
      }
    }
    return _heights[kSide + 1];
  }

 private:
  static float& At(std::vector<float>& values, int32_t x, int32_t y) {
    return values[static_cast<size_t>(x + kSide * y)];
  }
  std::vector<float> _heights = std::vector<float>(kSide * kSide), _before = _heights, _last = _heights;
};

void Water(benchmark::State& state) {
  const ImpactInfo impact = {{0.2f, 0, 0.1f}, 0.1f, 1, {}};
  PlainWater plain(impact);
  PWaterIdentity water;
  water.SetWidth(kSide - 1);
  water.Create();
  water.GenerateMatrix();
  water.SetEmissitity(0.5f);
  water.SetDamping(6);
  if (state.range(0) == 0) water.CurMesh = nullptr;  // nobody looks at it
  water.AddImpact(impact);
  Compare(
      state,
      [&] {
        water.UpdatePosJobs();
        return water.Sensors()[kSide + 1].strength;
      },
      [&] { return plain.Step(); });
}
BENCHMARK(Water)->ArgName("mesh")->Arg(0)->Arg(1)->UseManualTime();

}  // namespace
}  // namespace Lumora::GamePlay
