#pragma once

#include "engine/drawing/lines.h"
#include "host/gameplay/soft/verlet_rope.h"

namespace Lumora::Nimbra::Rope {

/// Shows a rope as a line. The `holder` is an object of its own, since it is put to the middle of the world; its
/// `LineRenderer`, which is added when there is none, has the width and the colours.
class VerletRopeLineDrawer : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<VerletRope> rope;
  Engine::Ref<Engine::SceneObject> holder;

 protected:
  void OnLateUpdate() override;

 private:
  HIDDEN Engine::Ref<Engine::LineRenderer> _lr;
};

/// Shows a rope as a tube. The `holder` is an object of its own, since it is put to the middle of the world.
///
///     {"type": "Lumora.Nimbra.Rope.VerletRopeMeshDrawer", "rope": "#Liana", "holder": "#Tube", "radius": 0.1,
///      "resolution": 12, "ropeMaterial": "bark", "ropeSectionMaterial": "wood"}
class VerletRopeMeshDrawer : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<VerletRope> rope;
  Engine::Ref<Engine::SceneObject> holder;
  std::shared_ptr<Engine::Material> ropeMaterial;         ///< For the tube.
  std::shared_ptr<Engine::Material> ropeSectionMaterial;  ///< For its two ends.
  int32_t segFaces = 6;                                   ///< The number of faces around the tube, from 3 on.
  float radius = 0.05f;
  /// How often the material's texture repeats over a `length` of 1. Its `Wrap` has to be `Repeat`.
  float UVFill = 1;
  bool reverseFill = false;  ///< Begins the texture at the other end.
  float length = 1;          ///< The length that texture coordinates and `resolution` count in.
  float resolution = 5;      ///< The number of bends over a `length` of 1.

 protected:
  void OnLateUpdate() override;
  void OnDestroy() override;

 private:
  struct Ring {
    Engine::Vector3 centre;
    Engine::Quaternion rotation;
    float v;
  };
  void PlaceRings();
  void AddRing(const Engine::Vector3& centre, const Engine::Vector3& direction, float v);
  void FillVertices();
  void SetTriangles();

  HIDDEN std::vector<Ring> _rings;
  HIDDEN Engine::Array<Engine::Vector3> _verticies;
  HIDDEN Engine::Array<Engine::Vector3> _normals;
  HIDDEN Engine::Array<Engine::Vector2> _uv;
  HIDDEN int32_t _shownFaces = 0;  // that the mesh's triangles are made for
  HIDDEN Engine::Ref<Engine::MeshFilter> _meshFilter;
  HIDDEN Engine::Ref<Engine::MeshRenderer> _meshRenderer;
  HIDDEN std::shared_ptr<Engine::Mesh> _mesh;
};

}  // namespace Lumora::Nimbra::Rope
