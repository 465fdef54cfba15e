/*
 * Connects the wave calculation in `_core` with a scene object and its `MeshFilter`. `OnCreate`
 * gets a surface, either a new flat one or one from stored arrays, and prepares its sensors. After
 * that, the update callback that fits `RefreshMode` calls `Step`, which hands over the settings
 * and moves the waves on. `PreCompute` fills the stored arrays outside of play.
 */
#include "host/gameplay/water/water_solver.h"

#include <fmt/format.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/basics/clamp.h"

namespace Lumora::GamePlay {

using namespace Engine;

// Within these limits the weight `1 - 2 * emissitity` of the old height in `WaterSolver2` stays
// between -1 and 1.
void PWaterSolver::SetEmissivity(float value) { _emissivity = Clamp(value, 0, 1); }
void PWaterSolver::SetSpeed(float value) { _speed = AtLeastZero(value); }

MeshFilter& PWaterSolver::Filter() {
  if (!_filter) _filter = Owner()->GetComponent<MeshFilter>();
  return *_filter;
}

bool PWaterSolver::HasSerialized() const {
  return !_serializableVertices.Span().empty() && !_serializableTriangles.Span().empty();
}

void PWaterSolver::OnCreate() {
  if (!_core->CurMesh) Create();
  _core->GenerateMatrix();
}

void PWaterSolver::Create() {
  if (!UseSerializabled || !HasSerialized()) {
    _core->SetWidth(Size);
    _core->Create();
    if (_core->CurMesh) Filter().SetMesh(_core->CurMesh);
    return;
  }
  // The stored width wins over `Size`, because `GenerateMatrix` throws when the vertices don't fit
  // the width: a width of 10 needs exactly 121 of them.
  Size = _serializableWidth;
  _core->SetWidth(Size);
  if (!Filter().SharedMesh()) {
    StandardPlane plane;
    plane.CreateByData(Size + 1, Size + 1, _serializableVertices, _serializableTriangles);
    Filter().SetMesh(plane.CurMesh());
  }
  _core->ApplyData(_serializableVertices, Filter().GetMesh());
}

// The time isn't used: each call is one step of the waves, so they run faster when the callbacks
// come more often. Mesh and settings are handed over each time, which lets changes count from the
// next step.
void PWaterSolver::Step(float) {
  if (!_core->Exists()) return;
  _core->CurMesh = Filter().GetMesh();
  _core->MaxImpactPerFrame = MaxImpactPerFrame;
  _core->SetEmissitity(_emissivity);
  _core->SetDamping(_damping);
  _core->UpdatePosJobs();
}

void PWaterSolver::OnUpdate() {
  if (_active && RefreshMode == UpdateMode::PerFrame) Step(Time::Delta());
}
void PWaterSolver::OnFixedUpdate() {
  if (_active && RefreshMode == UpdateMode::Fixed) Step(Time::FixedDelta());
}
void PWaterSolver::OnLateUpdate() {
  if (_active && RefreshMode == UpdateMode::Late) Step(Time::Delta());
}

void PWaterSolver::PreCompute() {
  if (App::IsPlaying()) return Console::Warning("You can use it on playmode");
  _core->SetWidth(Size);
  _core->PreCreate(_serializableVertices, _serializableTriangles);
  // Stored along with the arrays, so that a later change of `Size` can't part them from their
  // width.
  _serializableWidth = Size;
  if (_core->CurMesh) {
    _core->CurMesh->SetName(fmt::format("{0}x{1}", Size, Size));
    Filter().SetSharedMesh(_core->CurMesh);
  }
  _core->Dispose();
}

// Without the arrays `HasSerialized` is false, and `Create` builds a flat plane of `Size` even
// when `UseSerializabled` is set.
void PWaterSolver::ReleaseSerializable() {
  if (App::IsPlaying()) return;
  _serializableVertices = nullptr;
  _serializableTriangles = nullptr;
}

}  // namespace Lumora::GamePlay
