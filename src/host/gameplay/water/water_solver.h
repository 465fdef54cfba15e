#pragma once

#include "engine/drawing/renderer.h"
#include "host/gameplay/basics/update_mode.h"
#include "host/gameplay/water/water_identity.h"

namespace Lumora::GamePlay {

/// Water that ripples where something falls into it.
///
///     [{"type": "MeshFilter"}, {"type": "MeshRenderer", "materials": ["water.material"]},
///      {"type": "Lumora.GamePlay.PWaterSolver", "Size": 100}, {"type": "Lumora.GamePlay.PWaterGeometryInput"}]
///
///     pond.InputImpact(new ImpactInfo {center = stone, radius = 0.05f, power = 0.1f, weights = new Vector2(4, 0)});
///
/// The surface is a square from -0.5 to 0.5 on the object's x and z axes. Impacts are given in this space, so a larger
/// pond has a larger scale. `PWaterDefaultInput` and its kin make impacts by themselves.
class PWaterSolver : public Engine::Component {
  REFLECT(Requires(Engine.MeshFilter))
 public:
  MARK(Unsaved) const std::shared_ptr<PWaterIdentity> _core = std::make_shared<PWaterIdentity>();
  /// Cells on each side, 254 at most. After a change call `Create` and `_core.GenerateMatrix`.
  int32_t Size = 100;

  /// How strongly waves spread, from 0 to 1. At 1 they run on as rings; up to 0.5 they only level out.
  PROPERTY float Emissivity() const { return _emissivity; }
  void SetEmissivity(float value);
  PROPERTY int32_t Damping() const { return _damping; }  ///< The higher, up to 31, the longer the waves last.
  void SetDamping(int32_t value) { _damping = std::max(0, value); }
  // These are kept, but the waves don't use them:
  PROPERTY float Gravity() const { return _gravity; }
  void SetGravity(float value) { _gravity = value; }
  PROPERTY float Deep() const { return _deep; }
  void SetDeep(float value) { _deep = value; }
  PROPERTY float Speed() const { return _speed; }
  void SetSpeed(float value);

  PROPERTY bool Active() const { return _active; }  ///< Whether it steps by itself.
  void SetActive(bool value) { _active = value; }
  UpdateMode RefreshMode = UpdateMode::Fixed;
  /// The most impacts that count in one step. The oldest ones count, and the others are dropped. With 0 or 1 there is
  /// no limit.
  int32_t MaxImpactPerFrame = 4;
  bool UseSerializabled = false;  ///< Takes the surface that `PreCompute` has stored, in place of a new one.

  PROPERTY bool HasSerialized() const;
  void Create();
  void Step(float deltaTime);
  void InputImpact(const ImpactInfo& impact) { _core->AddImpact(impact); }
  /// How high the water stands at a place, for what floats on it. Both are in the surface's own space. Beyond its edges,
  /// the nearest place counts.
  float GetHeight(const Engine::Vector3& place) const { return _core->GetHeight(place); }
  /// The callback gets the number of impacts of each step, and that of the vertices.
  void RegistUpdateCallBack(const Engine::Action<int32_t, int32_t>& callback) { _core->OnUpdate += callback; }
  /// The callback gets the mesh before each change.
  void RegistUpdateVertice(const Engine::Action<std::shared_ptr<Engine::Mesh>, bool>& callback) {
    _core->OnUpdateVertices += callback;
  }

  // For tools that build scenes; in a running game they do nothing.
  void PreCompute();  ///< Stores the surface in the component, so that it needn't be made when the scene is loaded.
  void ReleaseSerializable();

 protected:
  void OnCreate() override;
  void OnUpdate() override;
  void OnFixedUpdate() override;
  void OnLateUpdate() override;
  void OnDestroy() override { _core->Dispose(); }

 private:
  HIDDEN Engine::MeshFilter& Filter();
  HIDDEN Engine::Ref<Engine::MeshFilter> _filter;
  MARK(Stored) float _emissivity = 0.5f;
  MARK(Stored) int32_t _damping = 6;
  MARK(Stored) float _gravity = 9.81f;
  MARK(Stored) float _deep = 0.01f;
  MARK(Stored) float _speed = 1;
  MARK(Stored) bool _active = true;
  MARK(Stored) Engine::Array<StandardVertexAttributes> _serializableVertices;
  MARK(Stored) Engine::Array<uint16_t> _serializableTriangles;
  MARK(Stored) int32_t _serializableWidth = 0;
};

}  // namespace Lumora::GamePlay
