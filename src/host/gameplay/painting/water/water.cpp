/*
 * Particles are prepared, poured, aged and recycled here. One is taken from the pool or copied
 * from the template, given its settings while inactive, and then placed and switched on when it is
 * poured. Its age is checked once per update and switches it off, but it stays with its owner
 * until it is pushed back. The pool parks particles under an inactive object.
 */
#include "host/gameplay/painting/water/water.h"

#include <fmt/format.h>

#include "engine/scene/frame.h"
#include "engine/scene/get_or_add.h"

namespace Lumora::Nimbra::Water2D {

using namespace Engine;

void WaterBase::Inital() {
  rigidbody = GetOrAdd<Rigidbody2D>(Owner());
  spriteRenderer = GetOrAdd<SpriteRenderer>(Owner());
  circleCollider2D = GetOrAdd<CircleCollider2D>(Owner());
  trailRenderer = GetOrAdd<TrailRenderer>(Owner());
}

bool Water::Active() const { return Owner()->ActiveSelf(); }
void Water::SetActive(bool active) {
  Owner()->SetActive(active);
  // Without this the trail would still hold points from the previous flight.
  trailRenderer->Clear();
}

void Water::Inital(const Vector3& position, const Vector3& speed) {
  // The move comes before the activation, whose clearing of the trail then prevents a streak from
  // the old place to the new one.
  GetTransform()->SetPosition(position);
  SetActive(true);
  rigidbody->SetVelocity(speed.XY());
}

void Water::SetOption(const Ref<SceneObject>& parent, const std::shared_ptr<WaterParticle>& particle,
                      const ITrailRenderer& renderer, int32_t layer) {
  SetActive(false);
  delta = 0;
  _particleSetting = particle;
  Owner()->SetParent(parent);
  Owner()->layer = layer;
  GetTransform()->SetLocalScale(Vector3{1, 1, 1} * particle->localScale);

  spriteRenderer->color = trailRenderer->startColor = renderer.startColor;
  trailRenderer->endColor = renderer.endColor;
  const Trail& trail = *particle->trail;
  trailRenderer->SetEnabled(trail.startSize >= 0);
  // The sizes and the time are written only for a trail that is shown; a start size of exactly 0
  // still counts as one.
  if (trail.startSize >= 0) {
    trailRenderer->startWidth = trail.startSize;
    trailRenderer->endWidth = trail.endSize;
    trailRenderer->time = trail.lifeTime;
  }

  const auto& physics = *particle->physics;
  rigidbody->sharedMaterial = physics.physicMat;
  rigidbody->drag = physics.linearDrag;
  rigidbody->angularDrag = physics.angularDrag;
  rigidbody->gravityScale = physics.gravityScale;
  rigidbody->constraints = physics.constraints;
  circleCollider2D->SetSharedMaterial(physics.physicMat);
  circleCollider2D->SetRadius(physics.colliderSize);
}

void Water::UpdateLifeTime() {
  if (!_particleSetting || _particleSetting->lifeTime <= 0) return;
  // The age is compared before the frame is added. With a lifetime of 1 and frames of 0.4 seconds
  // it reaches 1.2 in the third update, and the particle ends in the fourth.
  if (_particleSetting->lifeTime < delta) {
    delta = 0;
    SetActive(false);
  } else {
    delta += Time::Delta();
  }
}

Ref<Water> WaterPool::Pop() {
  while (!_pool.empty()) {
    const Ref<Water> last = _pool.back();
    _pool.pop_back();
    // A particle may have been destroyed while it lay in the pool; such entries are dropped and
    // the search goes on.
    if (last) return last;
  }
  const Ref<Water> water = GetOrAdd<Water>(_pfb->Copy());
  // The base has to be named, because the `Inital` of `Water` hides the one without parameters.
  water->WaterBase::Inital();
  return water;
}
void WaterPool::Push(const Ref<Water>& obj) {
  constexpr size_t kMost = 10;
  // A full pool destroys the particle's whole object, so the caller must not use it after pushing.
  if (_pool.size() >= kMost) return Engine::Destroy(obj->Owner());
  obj->Owner()->SetParent(TempParent(), false);
  _pool.push_back(obj);
}
Ref<SceneObject> WaterPool::TempParent() {
  if (!_tempParent) {
    _tempParent = SceneObject::Create("tempPool");
    // The name is set in a second step, as the id exists only once the object does.
    _tempParent->SetName(fmt::format("tempPool_{}", _tempParent->InstanceId()));
    _tempParent->SetActive(false);
  }
  return _tempParent;
}
void WaterPool::Destroy() {
  // This drops only the references; the pooled objects themselves are children of the parent
  // destroyed next.
  Clear();
  Engine::Destroy(_tempParent);
}

}  // namespace Lumora::Nimbra::Water2D
