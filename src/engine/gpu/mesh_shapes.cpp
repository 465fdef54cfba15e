/*
 * Builds a cube and a quad with sides of length 1, centred on the origin. The cube has 24
 * vertices, four a side, because a corner needs another normal on each side that meets there.
 */
#include "engine/gpu/mesh.h"

namespace Engine {

std::shared_ptr<Mesh> Mesh::Cube() {
  auto cube = std::make_shared<Mesh>();
  std::vector<Vector3> positions, normals;
  std::vector<Vector2> uv;
  std::vector<int32_t> triangles;
  for (const Vector3& normal : {Vector3{0, 0, -1}, {0, 0, 1}, {-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}}) {
    // The upward direction mustn't be parallel to the view, so the top and the bottom use z.
    const Quaternion turn = Quaternion::LookRotation(-normal, normal.y == 0 ? Vector3{0, 1, 0} : Vector3{0, 0, 1});
    const auto first = static_cast<int32_t>(positions.size());
    for (const Vector2& corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
      // Before the turn the side faces -z at a distance of 0.5; the turn takes -z to `normal`.
      positions.push_back(turn * Vector3{corner.x - 0.5f, corner.y - 0.5f, -0.5f});
      normals.push_back(normal);
      uv.push_back(corner);
    }
    for (int32_t index : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + index);
  }
  cube->SetVertices(Array<Vector3>(positions));
  cube->SetNormals(Array<Vector3>(normals));
  cube->SetUv(Array<Vector2>(uv));
  cube->SetTriangles(Array<int32_t>(triangles));
  return cube;
}

std::shared_ptr<Mesh> Mesh::Quad() {
  auto quad = std::make_shared<Mesh>();
  quad->SetVertices({{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
  quad->SetNormals({{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}});
  quad->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
  quad->SetTriangles({0, 1, 2, 0, 2, 3});
  return quad;
}

}  // namespace Engine
