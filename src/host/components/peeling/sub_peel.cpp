/*
 * Collects the cut pieces as a flat strip, with one control point for each piece, and bends a copy
 * of it into a roll. Append adds triangles and control together, and Clear drops both, so a strip
 * with triangles has at least one control. Apply ties each corner to its nearest control and turns
 * its way behind the newest cut into an angle and a distance from the axis. The stored strip stays
 * flat, so Apply can run again with other values.
 */
#include "host/components/peeling/sub_peel.h"

#include "engine/math/angles.h"

namespace App::Main::TinyModule::Peel {

using namespace Engine;
using namespace Internal;

void SubPeel::Append(const Array<VertexData>& vertexDatas, const Vector3& controlPoint, const Vector3& controlTangent,
                     const Vector3& controlNormal, float delta) {
  if (vertexDatas.Length() == 0) return;
  if (vertexDatas.Length() % 3 != 0) throw ArgumentException("A triangle has three vertices.", "vertexDatas");
  const std::span<const TriangleData> added(
      reinterpret_cast<const TriangleData*>(vertexDatas.Data()), vertexDatas.Length() / 3);
  // Comes first, for it throws when there is no more room, and the area and controls are then
  // unchanged.
  Add(added);
  m_MeshArea += AreaOf(added);

  const int32_t newest = m_ControlPointCount;
  m_ControlBufferCount = std::max(4, m_ControlBufferCount);
  // One doubling is enough, as only one control is added at a time: the room goes 4, 8, 16.
  if (newest + 1 > m_ControlBufferCount) m_ControlBufferCount *= 2;
  const auto set = [&](auto& array, const auto& value) {
    NativeArrayExtension::Expand(array, m_ControlBufferCount, Allocator::Lasting, NativeContents::Uninitialized);
    array[newest] = value;
  };
  set(m_ControlPoints, controlPoint);
  set(m_ControlTangents, controlTangent);
  set(m_ControlNormals, controlNormal);
  set(m_ControlWeights, 0.f);
  // Deltas of 0.1, 0.2 and 0.3 lead to the weights 0.5, 0.3 and 0. The first delta has no effect,
  // since no older control is there to take it.
  for (float& weight : m_ControlWeights.Slice(0, newest)) weight += delta;
  ++m_ControlPointCount;
}

// Weights and area stay as they are. The triangles' normals can stay behind because Apply makes
// its own.
void SubPeel::ApplyTransform(const Matrix4x4& mat) {
  if (m_VertexCount == 0) return;
  RunEach(m_VertexCount, kQuickCalls,
          [&mat, to = m_VertexDatas.Data()](int32_t i) { to[i].Position = mat.TransformPoint(to[i].Position); });
  for (int32_t i = 0; i < m_ControlPointCount; ++i) {
    m_ControlPoints[i] = mat.TransformPoint(m_ControlPoints[i]);
    m_ControlTangents[i] = mat.TransformVector(m_ControlTangents[i]);
    m_ControlNormals[i] = mat.TransformVector(m_ControlNormals[i]);
  }
}

int32_t SubPeel::NearestControl(const Vector3& position) const {
  int32_t nearest = 0;
  float least = std::numeric_limits<float>::max();
  for (int32_t i = 0; i < m_ControlPointCount; ++i) {
    const float distance = (m_ControlPoints.Data()[i] - position).SquaredLength();
    // Among equally near controls, the oldest wins.
    if (distance >= least) continue;
    least = distance;
    nearest = i;
  }
  return nearest;
}

void SubPeel::Apply(Mesh& mesh, float radius, float maxLength, float tolerance) const {
  const auto bend = [&](const VertexData& vertex, int32_t control) -> VertexData {
    const Vector3 way = vertex.Position - m_ControlPoints.Data()[control];
    const Vector3& tangent = m_ControlTangents.Data()[control];
    const float aside = Vector3::Dot(way, Vector3::Cross(m_ControlNormals.Data()[control], tangent));
    // The way from the corner back to the newest cut. With weight 0.5 and a corner 0.1 ahead of
    // its control, it is 0.4; radius 0.1 and maxLength 1 then give an angle of 4 radians and a
    // distance of 0.06.
    const float length = m_ControlWeights.Data()[control] - Vector3::Dot(way, tangent);
    // A strip without a radius or a length lies on the axis.
    const float angle = radius == 0 ? 0 : length / radius;
    const float distance = maxLength == 0 ? 0 : radius * (1 - length / maxLength);
    const Vector3 place{m_ControlPoints.Data()[m_ControlPointCount - 1].x - aside, -distance * Angles::Cos(angle),
                        -distance * Angles::Sin(angle)};
    return {place, place.Normalized(), vertex.Texcoord0};
  };

  const std::span<const TriangleData> triangles = Triangles();
  const NativeArray<TriangleData> bent(
      static_cast<int32_t>(triangles.size()), Allocator::Temporary, NativeContents::Uninitialized);
  RunEach(bent.Length(), kQuickCalls / (16 + m_ControlPointCount), [&, to = bent.Data()](int32_t index) {
    const auto& [a, b, c] = triangles[static_cast<size_t>(index)];
    int32_t controls[] = {NearestControl(a.Position), NearestControl(b.Position), NearestControl(c.Position)};
    const auto weight = [&](int32_t control) { return m_ControlWeights.Data()[control]; };
    const auto [newest, oldest] = std::ranges::minmax(controls, {}, weight);
    // Corners tied to cuts far apart would stretch the triangle across the roll. With maxLength 1
    // and tolerance 0.1, weights of 0.5 and 0.3 are too far apart, and all corners take the
    // control with 0.3.
    if (weight(oldest) - weight(newest) > maxLength * tolerance) std::ranges::fill(controls, int32_t{newest});
    to[index] = {bend(a, controls[0]), bend(b, controls[1]), bend(c, controls[2])};
  });
  Show(bent.Span(), mesh);
}

void SubPeel::Dispose() {
  Free();
  m_ControlPointCount = m_ControlBufferCount = 0;
  for (auto* each : {&m_ControlPoints, &m_ControlTangents, &m_ControlNormals}) NativeArrayExtension::Release(*each);
  NativeArrayExtension::Release(m_ControlWeights);
}

}  // namespace App::Main::TinyModule::Peel
