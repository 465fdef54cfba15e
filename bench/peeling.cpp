/*
 * Times SourcePeel::Cull on a flat square mesh against a plain loop over the same corners. The
 * mesh is built and read into one SourcePeel before the timing, and that object then takes each
 * cut in turn, at a place that moves with a step counter.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "host/components/peeling/source_peel.h"

namespace App::Main::TinyModule::Peel {
namespace {

using namespace Engine;

/// A step of a knife through a large mesh, beside one pass over its triangles that sums up their area.
void CutThroughMesh(benchmark::State& state) {
  constexpr int32_t kSide = 158;  // about 50,000 triangles
  Array<Vector3> corners(static_cast<size_t>(kSide * kSide * 6));
  Array<int32_t> indices(corners.Length());
  for (size_t i = 0; i < corners.Length(); ++i) {
    // The two triangles of a cell share no vertices, so index i is simply vertex i. Vertex 7 is in
    // cell 1 with offset {0, 1}, which puts it at x = 1/158 and y = 1/158.
    constexpr int32_t kCorners[6][2] = {{0, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 1}, {1, 0}};
    const auto cell = static_cast<int32_t>(i / 6);
    const auto& [x, y] = kCorners[i % 6];
    corners[i] = {static_cast<float>(cell % kSide + x) / kSide, static_cast<float>(cell / kSide + y) / kSide, 0};
    indices[i] = static_cast<int32_t>(i);
  }
  Mesh mesh;
  mesh.SetVertices(corners);
  mesh.SetTriangles(indices);
  SourcePeel skin;
  skin.Read(mesh);

  int step = 0;
  Compare(
      state,
      [&] {
        Array<SourcePeel::VertexData> cut;
        // The cuts go over a grid of 30 by 30 places and begin again after 900. Place 31 is at x =
        // 0.06 and y = 0.06.
        const int place = step++ % 900;
        skin.Cull(
            {0.03f * static_cast<float>(place % 30 + 1), 0.03f * static_cast<float>(place / 30 + 1), 0}, 0.02f, 2, cut);
        return cut;
      },
      [&] {
        float area = 0;
        for (size_t i = 0; i < corners.Length(); i += 3) {
          const Vector3* corner = corners.Data() + i;
          area += Vector3::Cross(corner[1] - corner[0], corner[2] - corner[0]).Length() / 2;
        }
        return area;
      });
}
BENCHMARK(CutThroughMesh)->UseManualTime();

}  // namespace
}  // namespace App::Main::TinyModule::Peel
