/*
 * Turns a row of objects into a ribbon mesh and reveals it from its beginning. OnCreate has to
 * come first, as it fetches the mesh that the other methods write to. InitWithRespectToXYPlane
 * then computes the vertices and keeps the full index list in _triangles, and DisplayLine hands
 * the mesh a leading part of that list.
 */
#include "host/interaction/math/omber/line_renderer.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/drawing/camera.h"
#include "engine/scene/get_or_add.h"
#include "engine/scene/scene_object.h"
#include "host/interaction/math/omber/omber_path.h"

namespace Omber::Tools {

using namespace Engine;

namespace {

Routine Draw(Ref<LineRenderer> line) {
  for (int i = 0; i < 200; ++i) {
    // The value climbs to 1.99, but DisplayLine limits the index count, so the second half of the
    // steps shows the whole ribbon.
    line->DisplayLine(static_cast<float>(i) * 0.01f);
    co_yield nullptr;
  }
}

}  // namespace

void LineRenderer::OnCreate() {
  GetOrAdd<MeshRenderer>(Owner());
  const Ref<MeshFilter> filter = GetOrAdd<MeshFilter>(Owner());
  filter->SetSharedMesh(nullptr);
  _mesh = filter->GetMesh();  // the filter's own, so it stays the same for whoever reads it
}

void LineRenderer::InitWithRespectToXYPlane(float initUV) {
  // The vertices are the positions of the path's objects, taken over unchanged, so an offset of
  // this object would shift the ribbon away from them.
  GetTransform()->SetPosition({});
  if (!pathPoints) return Console::Error("path is null!");
  if (pathPoints.Length() < 2) return Console::Error("path needs at least two points");
  if (lineSegmentCount < 1) return Console::Error("the line needs at least one segment");

  std::vector<float> lengths{0};  // of the way to each point
  for (size_t i = 1; i < pathPoints.Length(); ++i) {
    lengths.push_back(lengths.back() + Vector3::Distance(pathPoints[i - 1]->Position(), pathPoints[i]->Position()));
  }
  if (lengths.back() == 0) return Console::Error("all points of the path are the same");
  Path::OmberPath path;
  for (size_t i = 0; i < lengths.size(); ++i) {
    // Keys are shares of the distance: pieces of length 1 and 3 give 0, 0.25 and 1. The check
    // above keeps this from dividing by zero.
    path.AddKeyFrame(pathPoints[i]->Position(), lengths[i] / lengths.back());
  }

  const Ref<Transform> camera =
      referenceCamera  ? referenceCamera
      : Camera::Main() ? Camera::Main()->GetTransform()
                       : nullptr;
  const Vector3 normal{0, 0, camera && camera->Position().z > 0 ? 1.f : -1.f};
  std::vector<Vector3> vertices;
  std::vector<Vector2> uvs;
  _triangles.clear();
  const auto placeOf = [&](int32_t j) { return static_cast<float>(j) / static_cast<float>(lineSegmentCount); };
  for (int32_t j = 0; j <= lineSegmentCount; ++j) {
    const Vector3 point = path.Evaluate(placeOf(j));
    // The direction runs from the previous sample to the next. At the two ends the limits replace
    // the absent neighbour with the end itself.
    const Vector3 direction =
        path.Evaluate(placeOf(std::min(j + 1, lineSegmentCount))) - path.Evaluate(placeOf(std::max(j - 1, 0)));
    const Vector3 side = Vector3::Cross(direction, normal).Normalized() * (lineWidth / 2);
    vertices.insert(vertices.end(), {point + side, point - side});
    const bool isEnd = j == 0 || j == lineSegmentCount;
    const float u = isEnd || initUV == -1 ? placeOf(j) : initUV;
    uvs.insert(uvs.end(), {{u, 0}, {u, 1}});
    if (j < lineSegmentCount) {
      // Each segment is two triangles with the same winding over four vertices. The first one uses
      // 0, 2, 1 and 1, 2, 3, and shares vertices 2 and 3 with the second segment.
      _triangles.insert(_triangles.end(), {2 * j, 2 * j + 2, 2 * j + 1, 2 * j + 1, 2 * j + 2, 2 * j + 3});
    }
  }
  _mesh->Clear();
  _mesh->SetVertices(Array<Vector3>(vertices));
  _mesh->SetUv(Array<Vector2>(uvs));
}

void LineRenderer::DisplayLine(float percentage) {
  const auto all = static_cast<int32_t>(_triangles.size());
  const int32_t begun = std::clamp(Numbers::Truncate(static_cast<float>(all) * percentage), 0, all);
  // Rounds up, so a triangle that has been begun is shown whole. Of 60 indexes, 0.52 gives 31,
  // which becomes 33; 0 stays 0.
  const size_t shown = (static_cast<size_t>(begun) + 2) / 3 * 3;  // whole triangles
  _mesh->SetTriangles(Array<int32_t>(std::span(_triangles).first(shown)));
}

void LineRenderer::Test() { StartRoutine(Draw(this)); }

}  // namespace Omber::Tools
