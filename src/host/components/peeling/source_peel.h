#pragma once

#include "host/components/peeling/peel_mesh.h"

namespace App::Main::TinyModule::Peel {

/// A mesh from which balls cut pieces away.
///
///     var skin = new SourcePeel();
///     skin.Read(mesh);
///     skin.Cull(center, 0.2f, 2, out SourcePeel.VertexData[] piece);
///     skin.Apply(mesh);
///
/// A triangle that a ball touches for the first time is divided. Only those of its parts that lie wholly inside the ball
/// are cut away. A part that stays behind goes as a whole when a ball touches it again.
class SourcePeel : public PeelMesh {
  REFLECT()
 public:
  /// Takes the triangles of the mesh's first part, in place of those that were here. Normals and texture coordinates that
  /// the mesh lacks are zero.
  void Read(Engine::Mesh& mesh);
  /// Cuts away what the ball touches, and gives it as three vertices for each triangle. All places are in the mesh's own
  /// space. Each level of `division` cuts a touched triangle into four. With 0, triangles stay whole, and go once they lie
  /// wholly inside a ball.
  void Cull(const Engine::Vector3& center, float radius, int32_t division,
            MARK(Out) Engine::Array<VertexData>& resultVertexDatas);
  void Apply(Engine::Mesh& mesh) const { Show(Triangles(), mesh); }  ///< Writes what is left into a mesh.
  PROPERTY float MeshArea() const { return AreaOf(Triangles()); }    ///< The area of what is left.
  void Clear() { m_VertexCount = 0; }
  void Dispose();

 private:
  /// For each triangle, 0 when it is as the mesh had it. Otherwise it is the `division` of the cut that left it behind.
  HIDDEN Engine::NativeArray<int32_t> m_TrianglesDivision;
};

}  // namespace App::Main::TinyModule::Peel
