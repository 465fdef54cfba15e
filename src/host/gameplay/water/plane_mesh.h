#pragma once

#include "engine/gpu/mesh.h"
#include "engine/jobs/jobs.h"

namespace Lumora::GamePlay {

/// A vertex as it lies in the memory of a water surface's mesh.
struct StandardVertexAttributes {
  REFLECT(struct)
  Engine::Vector3 pos;
  Engine::Vector3 normal;
  Engine::Color32 tangent;
  Engine::Vector2 uv0;

  void Set(const Engine::Vector3& p, const Engine::Vector3& n, const Engine::Color32& t, const Engine::Vector2& uv) {
    pos = p;
    normal = n;
    tangent = t;
    uv0 = uv;
  }
  PROPERTY float PosX() const { return pos.x; }
  void SetPosX(float x) { pos.x = x; }
  PROPERTY float PosY() const { return pos.y; }
  void SetPosY(float y) { pos.y = y; }
  PROPERTY float PosZ() const { return pos.z; }
  void SetPosZ(float z) { pos.z = z; }
};
static_assert(sizeof(StandardVertexAttributes) == 36);

/// Describes `StandardVertexAttributes` to a mesh.
class VertexLayout {
  REFLECT()
 public:
  PROPERTY static Engine::Array<Engine::VertexLayout> Standard();
};

/// The vertices and triangles of a square of size 1 that lies flat around the origin.
struct PlaneMesh {
  REFLECT(struct)
  PlaneMesh() = default;
  explicit PlaneMesh(int32_t size);  ///< Makes room for so many cells on each side, 255 at most.
  PlaneMesh(int32_t width, int32_t height, Engine::Array<StandardVertexAttributes> v, Engine::Array<uint16_t> i)
      : _width(width), _height(height), _vertices(std::move(v)), _indices(std::move(i)) {}

  // In vertices:
  PROPERTY int32_t Width() const { return _width; }
  PROPERTY int32_t Height() const { return _height; }
  PROPERTY const Engine::Array<StandardVertexAttributes>& Vertices() const { return _vertices; }
  PROPERTY const Engine::Array<uint16_t>& Indices() const { return _indices; }

  void CreateVertex() const { PlaneMesh_CreateVertex(*this); }
  void CreateIndex() const { PlaneMesh_CreateIndex(*this); }
  static void PlaneMesh_CreateVertex(const PlaneMesh& plane);
  static void PlaneMesh_CreateIndex(const PlaneMesh& plane);
  void Apply(const std::shared_ptr<Engine::Mesh>& mesh) const;  ///< Writes the plane into a mesh.

 private:
  int32_t _width = 0;
  int32_t _height = 0;
  Engine::Array<StandardVertexAttributes> _vertices;
  Engine::Array<uint16_t> _indices;
};

/// Makes such a plane together with its mesh.
///
///     var plane = new StandardPlane {Width = 101};
///     plane.Create();
///     filter.Mesh = plane.CurMesh;
struct StandardPlane {
  REFLECT(struct)
  PROPERTY int32_t Width() const { return _width; }  ///< In vertices. Only values above 1 can be set.
  void SetWidth(int32_t value) {
    if (value > 1) _width = value;
  }
  PROPERTY const PlaneMesh& Identity() const { return _planeMesh; }
  PROPERTY bool IsCreate() const { return _isCreate; }
  PROPERTY const std::shared_ptr<Engine::Mesh>& CurMesh() const { return _mesh; }

  void Create();  ///< Makes the plane and its mesh. A plane of more than 255 vertices a side is an error in the log.
  void CreateData();
  void ApplyAfterCreate();
  void CreateByData(int32_t width, int32_t height, const Engine::Array<StandardVertexAttributes>& vertices,
                    const Engine::Array<uint16_t>& triangles);
  void Dispose() { _isCreate = false; }

 private:
  int32_t _width = 0;
  PlaneMesh _planeMesh;
  bool _isCreate = false;
  std::shared_ptr<Engine::Mesh> _mesh;
  Engine::JobHandle _resultHandle;
};

}  // namespace Lumora::GamePlay
