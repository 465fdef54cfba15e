#pragma once

#include "host/components/peeling/source_peel.h"

namespace App::Main::TinyModule::Peel {

/// A mesh without normals of triangles that share no vertices.
inline std::shared_ptr<Engine::Mesh> MeshOf(const std::vector<Engine::Vector3>& corners) {
  auto mesh = std::make_shared<Engine::Mesh>();
  Engine::Array<int32_t> indices(corners.size());
  for (size_t i = 0; i < corners.size(); ++i) indices[i] = static_cast<int32_t>(i);
  mesh->SetVertices(Engine::Array<Engine::Vector3>(std::span(corners)));
  mesh->SetTriangles(indices);
  return mesh;
}

/// The area of triangles whose corners `place` gives by their number.
template <class F>
double Area(size_t vertexCount, F place) {
  double area = 0;
  for (size_t i = 0; i + 2 < vertexCount; i += 3)
    area += Engine::Vector3::Cross(place(i + 1) - place(i), place(i + 2) - place(i)).Length() / 2;
  return area;
}

}  // namespace App::Main::TinyModule::Peel
