/*
 * Times the engine's water against a plain loop over vectors, through two callbacks given to
 * Compare. Both get the same impact, put in by the plain side's callback, and both return the
 * height at index 102. The benchmark's argument chooses whether a mesh is kept up to date as well.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "host/gameplay/water/water_identity.h"

/// A step of a water surface of 100 × 100 cells, beside a plain loop with the same arithmetic.
namespace Lumora::GamePlay {
namespace {

using namespace Engine;

// Points on a side: 100 cells need 101 of them, so the plane gets kSide and the water kSide - 1.
constexpr int32_t kSide = 101;

/// Heights in a plain array, without directions or jobs.
class PlainWater {
 public:
  explicit PlainWater(const PlaneMesh& plane) : _triangles(plane.Indices().begin(), plane.Indices().end()) {
    for (const StandardVertexAttributes& vertex : plane.Vertices()) _places.push_back(vertex.pos);
  }
  void Drop(const ImpactInfo& impact) {
    // Vertex i belongs to height i, so the plane's vertices have to come row by row, as At counts
    // them.
    for (size_t i = 0; i < _places.size(); ++i) {
      if (Vector3::Distance(_places[i], impact.center) < impact.radius) _heights[i] += impact.power;
    }
  }
  /// What a mesh needs: the places of its vertices, the box around them, and their normals.
  void Show() {
    _min = _max = _places[0];
    for (size_t i = 0; i < _places.size(); ++i) {
      Vector3& place = _places[i];
      place.y = _heights[i];
      _min = {std::min(_min.x, place.x), std::min(_min.y, place.y), std::min(_min.z, place.z)};
      _max = {std::max(_max.x, place.x), std::max(_max.y, place.y), std::max(_max.z, place.z)};
    }
    _normals.assign(_places.size(), {});
    for (size_t i = 0; i < _triangles.size(); i += 3) {
      const uint32_t a = _triangles[i], b = _triangles[i + 1], c = _triangles[i + 2];
      // The cross product is twice as long as the triangle's area, so larger triangles weigh more
      // in a vertex's normal until the last loop makes them unit length.
      const Vector3 normal = Vector3::Cross(_places[b] - _places[a], _places[c] - _places[a]);
      _normals[a] += normal;
      _normals[b] += normal;
      _normals[c] += normal;
    }
    for (Vector3& normal : _normals) normal = normal / normal.Length();
  }
  float Step() {
    // Neighbours are read from this copy. Read from _heights, they would be partly those of the
    // new step, as the loop overwrites it.
    _before = _heights;
    for (int32_t y = 0; y < kSide; ++y) {
      for (int32_t x = 0; x < kSide; ++x) {
        const int32_t east = std::min(x + 1, kSide - 1), west = std::max(x - 1, 0);
        const int32_t north = std::min(y + 1, kSide - 1), south = std::max(y - 1, 0);
        const auto pull = [&](int32_t column, int32_t row) {
          // Eight neighbours count an eighth each and column 0 nothing. If all eight are 8, the
          // sum is 8 and the new height 7.875. At the far edges the clamped index repeats a row or
          // column.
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
  // _heights has to stay first, since the other two are initialized as copies of it.
  std::vector<float> _heights = std::vector<float>(kSide * kSide), _before = _heights, _last = _heights;
  std::vector<Vector3> _places, _normals;
  std::vector<uint32_t> _triangles;
  Vector3 _min, _max;
};

void Water(benchmark::State& state) {
  const ImpactInfo impact = {{0.2f, 0, 0.1f}, 0.1f, 1, {}};
  const bool isShown = state.range(0) != 0;
  StandardPlane plane;
  plane.SetWidth(kSide);
  plane.CreateData();
  PlainWater plain(plane.Identity());
  PWaterIdentity water;
  water.SetWidth(kSide - 1);
  water.Create();
  water.GenerateMatrix();
  water.SetEmissitity(0.5f);
  water.SetDamping(6);
  if (!isShown) water.CurMesh = nullptr;
  int64_t steps = 0;
  Compare(
      state,
      [&] {
        water.UpdatePosJobs();
        return water.Sensors()[kSide + 1].strength;
      },
      [&] {
        // True at calls 0, 200, 400 and so on. The factor 63/64 alone leaves about 4% of a height
        // after 200 steps.
        if (steps++ % 200 == 0) {  // or there would be no waves any more
          plain.Drop(impact);
          water.AddImpact(impact);
        }
        if (isShown) plain.Show();
        return plain.Step();
      });
}
BENCHMARK(Water)->ArgName("mesh")->Arg(0)->Arg(1)->UseManualTime();

}  // namespace
}  // namespace Lumora::GamePlay
