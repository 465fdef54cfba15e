/*
 * Joins a rope to the scene: the component keeps the settings and the lists of attaches and
 * forces, and hands the movement to a simulation. The simulation shares both lists, so a change to
 * them counts from the next step without a new rope. `Begin` makes the simulation at the first
 * need, whichever of creation, `Simulate` or `CreateRope` comes first.
 */
#include "host/gameplay/soft/verlet_rope.h"

#include "engine/scene/frame.h"
#include "host/gameplay/soft/rope_simulation.h"

namespace Lumora::Nimbra::Rope {

using namespace Engine;

void VerletRope::Begin() {
  if (_simulation) return;
  if (!_verletRopeAttaches) _verletRopeAttaches = std::make_shared<RopeAttaches::element_type>();
  _simulation = std::make_shared<VerletRopeSimulationSerial>(this, _verletRopeAttaches, _verletRopeForces);
  _simulation->CreateRope(segmentLength, {});
}

void VerletRope::Simulate(float deltaTime) {
  Begin();
  const auto simulation = _simulation;  // a force may destroy this rope
  simulation->Simulate(deltaTime);
}

void VerletRope::CreateRope(int32_t length, const Vector3& startPosition) {
  Begin();
  _simulation->CreateRope(length, startPosition);
}

// Negative numbers and NaN give the first point. With 30 points, 0.5 gives 15, and 1 gives 29
// rather than 30, which would be past the end.
int32_t VerletRope::GetIndex(float percent) const {
  if (!(percent > 0)) return 0;
  return percent >= 1 ? segmentLength - 1 : static_cast<int32_t>(static_cast<float>(segmentLength) * percent);
}

Vector3 VerletRope::GetPositionByIndex(int32_t index) const {
  return _simulation ? _simulation->GetPosition(index) : Vector3();
}

// The reference points into the list itself, so it holds only until an attach is added or removed.
std::shared_ptr<VerletRopeAttach>& VerletRope::AttachAt(int32_t index) const {
  if (index < 0 || static_cast<size_t>(index) >= _verletRopeAttaches->size())
    throw ArgumentOutOfRangeException("index");
  return (*_verletRopeAttaches)[static_cast<size_t>(index)];
}

void VerletRope::RemoveAttachPoint(int32_t index) {
  AttachAt(index);  // or an error
  _verletRopeAttaches->erase(_verletRopeAttaches->begin() + index);
}

void VerletRope::RemoveAttachPoint(const std::shared_ptr<VerletRopeAttach>& attach) {
  const auto found = std::ranges::find(*_verletRopeAttaches, attach);
  if (found != _verletRopeAttaches->end()) _verletRopeAttaches->erase(found);
}

void VerletRope::AddForce(std::shared_ptr<IVerletRopeForce> force) {
  if (std::ranges::find(*_verletRopeForces, force) == _verletRopeForces->end())
    _verletRopeForces->push_back(std::move(force));
}

// Pointers are compared by the object they point to. The new pointer that `UnderwaterDampingForce`
// makes with `Share` therefore matches the one it added before.
void VerletRope::RemoveForce(const std::shared_ptr<IVerletRopeForce>& force) { std::erase(*_verletRopeForces, force); }

void VerletRope::OnFixedUpdate() {
  if (_updateMode == UpdateMode::PhysicsStep) Simulate(Time::FixedDelta());
}

void VerletRope::OnDestroy() { _simulation->OnDispose(); }

void UnderwaterDampingForce::OnCreate() {
  _verletRope = Owner()->GetComponent<VerletRope>();
  if (_verletRope) _verletRope->AddForce(Share());
}

void UnderwaterDampingForce::OnDestroy() {
  if (_verletRope) _verletRope->RemoveForce(Share());
}

// With the surface at 0 and a pull of -9.8, a point at -0.5 gets +4.9 and one at -2 gets +19.6.
// Forces earlier in the list are turned round as well, later ones aren't.
Vector3 UnderwaterDampingForce::GetForce(const RopeSegment& ropeSegment, const Vector3& force) {
  const float depth = waterSurface - ropeSegment.posNow.y;
  return depth > 0 ? -force * depth : force;
}

}  // namespace Lumora::Nimbra::Rope
