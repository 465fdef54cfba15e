/*
 * A simulated rope is drawn after each update, either as a line through its points or as a tube.
 * For the tube, rings are placed along the rope, vertices are computed around every ring, and
 * triangles join neighbouring rings and close both ends. Vertices are refilled each frame, but
 * triangles are rebuilt only when the number of vertices or faces changes. Both drawers put their
 * holder at the origin, so that the rope's points serve directly as local ones.
 */
#include "host/gameplay/soft/rope_drawers.h"

#include "engine/scene/get_or_add.h"

namespace Lumora::Nimbra::Rope {

using namespace Engine;

namespace {

/// Whether there is a rope to draw. The holder is then where the rope's points can be used as they are.
bool GetReady(const Ref<VerletRope>& rope, const Ref<SceneObject>& holder) {
  // A single point makes no rope. The holder is left untouched then, and what was drawn before
  // stays.
  if (!rope || rope->segmentLength <= 1 || !holder) return false;
  const Ref<Transform> transform = holder->GetTransform();
  transform->SetRotation({});
  transform->SetPosition({});
  transform->SetLocalScale({1, 1, 1});
  return true;
}

}  // namespace

void VerletRopeLineDrawer::OnLateUpdate() {
  if (!GetReady(rope, holder)) return;
  if (!_lr) _lr = GetOrAdd<LineRenderer>(holder);
  if (_lr->PointCount() != rope->segmentLength) _lr->SetPointCount(rope->segmentLength);
  for (int32_t i = 0; i < rope->segmentLength; ++i) _lr->SetPoint(i, rope->GetPositionByIndex(i));
}

void VerletRopeMeshDrawer::OnLateUpdate() {
  if (!GetReady(rope, holder)) return;
  constexpr float kMostFaces = 1e6f;
  if (segFaces < 3) throw InvalidOperationException("A rope needs at least 3 faces.");
  // Estimated in floats, so that large settings can't overflow an integer before they are refused.
  // With 8 faces, length 10 and resolution 5 the estimate is 400.
  if (static_cast<float>(segFaces) * std::max(1.f, length * resolution) > kMostFaces)
    throw InvalidOperationException("The rope has too many faces.");

  if (!_mesh) {
    _mesh = std::make_shared<Mesh>();
    _mesh->SetName("verletRopeMesh");
    _mesh->MarkDynamic();
  }
  if (!_meshFilter) {
    _meshFilter = GetOrAdd<MeshFilter>(holder);
    _meshFilter->SetSharedMesh(_mesh);
  }
  if (!_meshRenderer) {
    _meshRenderer = GetOrAdd<MeshRenderer>(holder);
    // The order matches the submeshes: the sides come first, the ends second.
    _meshRenderer->SetSharedMaterials({ropeMaterial, ropeSectionMaterial});
  }

  PlaceRings();
  if (_rings.size() < 3) {  // there is nothing between the ends
    _mesh->Clear();
    // No valid rope has 0 faces, so the next one that is long enough rebuilds everything.
    _shownFaces = 0;
    return;
  }
  const size_t count = _rings.size() * static_cast<size_t>(segFaces + 1);
  // The vertex count alone wouldn't do: 5 rings of 5 faces and 6 rings of 4 faces both have 30
  // vertices.
  const bool isNew = _shownFaces != segFaces || _verticies.Length() != count;
  if (isNew) {
    // The old triangles must go before the vertices are replaced, as they could point past the end
    // of a shorter array.
    _mesh->Clear();
    _verticies = Array<Vector3>(count);
    _normals = Array<Vector3>(count);
    _uv = Array<Vector2>(count);
  }
  FillVertices();
  _mesh->SetVertices(_verticies);
  _mesh->SetNormals(_normals);
  // Comes after the vertices, which the indices refer to.
  if (isNew) SetTriangles();
  _mesh->RecalculateBounds();
  _mesh->SetUv(_uv);
}

void VerletRopeMeshDrawer::PlaceRings() {
  const float step = 1 / resolution;
  _rings.clear();
  const Vector3 start = rope->GetPositionByIndex(0);
  AddRing(start, rope->GetPosition(step) - start, reverseFill ? length : 0);
  // A length of 0 would be divided by below, and a step of 0 would never end the loop. Length 2
  // with resolution 2 gives rings at 0.5, 1, 1.5 and 2, so six with both ends.
  if (length > 0 && step > 0) {
    for (float at = step; at <= length; at += step) {
      const Vector3 centre = rope->GetPosition(at / length);
      // Each ring faces away from the one before it, which is why the rings must be added in
      // order.
      AddRing(centre, centre - _rings.back().centre, reverseFill ? length - at : at);
    }
  }
  // The empty direction makes the last ring take over the rotation of its neighbour.
  AddRing(rope->GetPositionByIndex(rope->segmentLength - 1), {}, reverseFill ? 0 : length);
}

/// Without a direction, as at the start when all points lie in one place, a ring lies as the one before it.
void VerletRopeMeshDrawer::AddRing(const Vector3& centre, const Vector3& direction, float v) {
  const Vector3 along = direction.Normalized();
  Quaternion rotation = _rings.empty() ? Quaternion() : _rings.back().rotation;
  // Rings are laid out around the y axis, so its downward end is turned to point along the rope.
  if (along != Vector3()) rotation = Quaternion::FromTo({0, -1, 0}, along);
  _rings.push_back({centre, rotation, std::max(0.f, v) * UVFill});
}

/// The last vertex of a ring lies where its first one does, and ends the texture.
void VerletRopeMeshDrawer::FillVertices() {
  const int32_t degrees = 360 / segFaces;
  // One extra vertex per ring lets the texture end at the seam instead of running backwards. With
  // 8 faces a ring takes 9 places, and vertex 3 of ring 2 is at 21.
  const size_t width = static_cast<size_t>(segFaces) + 1;
  for (int32_t i = 0; i <= segFaces; ++i) {
    const bool isLast = i == segFaces;
    const auto angle = static_cast<float>(isLast ? 0 : i * degrees);
    const Vector3 outwards = Quaternion::AngleAxis(angle, {0, 1, 0}) * Vector3{1, 0, 0};
    const float u = isLast ? UVFill : static_cast<float>(i) / static_cast<float>(segFaces);
    size_t at = static_cast<size_t>(i);
    for (const Ring& ring : _rings) {
      _normals.Data()[at] = ring.rotation * outwards;
      // The normal has length 1, so it also serves as the direction from the centre to the
      // surface.
      _verticies.Data()[at] = ring.centre + _normals.Data()[at] * radius;
      _uv.Data()[at] = {u, ring.v};
      at += width;
    }
  }
}

void VerletRopeMeshDrawer::SetTriangles() {
  // `last` is the index of the last ring's first vertex: 45 for 6 rings of 8 faces.
  const int32_t width = segFaces + 1, last = (static_cast<int32_t>(_rings.size()) - 1) * width;
  std::vector<int32_t> sides, ends;
  for (int32_t ring = 0; ring < last; ring += width) {
    for (int32_t a = ring; a < ring + segFaces; ++a) {
      const int32_t b = a + width;
      // Two triangles fill the square between two rings. With 8 faces the first square is 0, 9, 1
      // and 1, 9, 10.
      sides.insert(sides.end(), {a, b, a + 1, a + 1, b, b + 1});
    }
  }
  for (int32_t i = 1; i < segFaces - 1; ++i) ends.insert(ends.end(), {0, i, i + 1});
  // Both ends are fans around a ring's first vertex. This one runs the other way round, so that it
  // faces away from the opposite end.
  for (int32_t i = 1; i < segFaces - 1; ++i) ends.insert(ends.end(), {last, last + i + 1, last + i});
  _mesh->SetSubMeshCount(2);
  _mesh->SetTriangles(Array<int32_t>(std::span<const int32_t>(sides)), 0);
  _mesh->SetTriangles(Array<int32_t>(std::span<const int32_t>(ends)), 1);
  _shownFaces = segFaces;
}

void VerletRopeMeshDrawer::OnDestroy() {
  // The drawer made this mesh itself, so it destroys it too; the components added to the holder
  // stay.
  Destroy(Ref<Mesh>(_mesh.get()));
  _mesh = nullptr;
}

}  // namespace Lumora::Nimbra::Rope
