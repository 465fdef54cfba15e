#pragma once

#include "host/components/peeling/peel_mesh.h"

namespace App::Main::TinyModule::Peel {

/// The strip that comes off. It grows by one piece at each step, and rolls up behind the newest cut.
class SubPeel : public PeelMesh {
  REFLECT()
 public:
  /// Adds a piece: its triangles, where it was cut, the directions of the cut and of the surface there, and how far the cut
  /// was from the one before. An empty piece changes nothing.
  void Append(const Engine::Array<VertexData>& vertexDatas, const Engine::Vector3& controlPoint,
              const Engine::Vector3& controlTangent, const Engine::Vector3& controlNormal, float delta);
  void ApplyTransform(const Engine::Matrix4x4& mat);  ///< Moves everything but the triangles' normals.
  /// Writes the strip into a mesh, rolled up about the x axis: from `radius` away at the newest cut to the axis itself at a
  /// way of `maxLength` behind it. A triangle that lies between cuts whose ways differ by more than the part `tolerance` of
  /// `maxLength` follows only the newer one.
  void Apply(Engine::Mesh& mesh, float radius, float maxLength, float tolerance) const;
  PROPERTY float MeshArea() const { return m_MeshArea; }  ///< The area of all pieces ever added, those cleared too.
  void Clear() { m_VertexCount = m_ControlPointCount = 0; }
  void Dispose();

 private:
  HIDDEN int32_t NearestControl(const Engine::Vector3& position) const;

  // For each cut, the oldest first:
  HIDDEN Engine::NativeArray<Engine::Vector3> m_ControlPoints;
  HIDDEN Engine::NativeArray<Engine::Vector3> m_ControlTangents;
  HIDDEN Engine::NativeArray<Engine::Vector3> m_ControlNormals;
  HIDDEN Engine::NativeArray<float> m_ControlWeights;  // the way from there to the newest one
  HIDDEN int32_t m_ControlPointCount = 0;
  HIDDEN int32_t m_ControlBufferCount = 0;
  HIDDEN float m_MeshArea = 0;
};

}  // namespace App::Main::TinyModule::Peel
