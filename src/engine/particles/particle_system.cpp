/*
 * Simulates particles on the processor. Enabled systems stand in one list that is stepped once a
 * frame; a step first moves, ends and bounces the present particles, then emits new ones.
 * Positions and velocities are in world space or in that of the transform, as `inWorldSpace` says,
 * and are converted for physics. Receivers of collisions run in the middle of a step and may
 * disable or destroy systems, so list and loops are built to bear that.
 */
#include "engine/particles/particle_system.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guarded.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// Moves all that are enabled, once a frame.
class ParticleFrame {
 public:
  static std::vector<ParticleSystem*>& Systems() {
    // Allocated and not freed, so the list still exists for whatever is disabled while the program
    // ends.
    static auto& systems = *new std::vector<ParticleSystem*>();
    return systems;
  }
  static void Step() {
    std::erase(Systems(), nullptr);  // those that have gone
    // Goes by index up to a fixed count, as a system that is enabled during the loop may move the
    // list's memory.
    const size_t count = Systems().size();
    for (size_t i = 0; i < count; ++i) {  // the later ones were added meanwhile
      // Whatever was destroyed in this frame stays enabled until its end.
      if (const Ref<ParticleSystem> system = Systems()[i]) Guarded([&] { system->Step(Time::Delta()); });
    }
  }
};

namespace {

constexpr int32_t kMostParticles = 100'000;

// Its initialiser hooks the step into the frame at startup; the value itself doesn't matter.
const bool joined = [] {
  Frame::At(Frame::Animation) += &ParticleFrame::Step;
  return true;
}();

// The two ends may come in either order.
float Between(const Vector2& range) { return Random::Range(std::min(range.x, range.y), std::max(range.x, range.y)); }

}  // namespace

void ParticleSystem::OnEnable() {
  ParticleFrame::Systems().push_back(this);
  if (playsOnEnable) Play(false);
}

void ParticleSystem::OnDisable() {
  // Leaves a gap instead of erasing, which would shift the others under a running
  // ParticleFrame::Step. The next step removes it.
  std::ranges::replace(ParticleFrame::Systems(), this, static_cast<ParticleSystem*>(nullptr));
  Stop(false);
  _particles = std::vector<Particle>();  // `{}` would keep the memory
}

template <class Do>
void ParticleSystem::ForAll(bool withChildren, const Do& act) {
  act(*this);
  if (!withChildren || !Owner()) return;
  for (const Ref<ParticleSystem>& system : Owner()->GetComponentsInChildren<ParticleSystem>()) {
    // The search can return this system as well, which has had its turn already.
    if (system.Get() != this) act(*system);
  }
}

void ParticleSystem::Play(bool withChildren) {
  ForAll(withChildren, [](ParticleSystem& system) {
    // A paused system just goes on with its time and its due particles, and one that plays isn't
    // restarted. The rest begin anew, with a burst.
    if (std::exchange(system._isPaused, false) || system._isPlaying) return;
    system._isPlaying = system._hasBurst = true;
    system._time = system._due = 0;
  });
}
void ParticleSystem::Pause(bool withChildren) {
  // One that isn't alive is not marked, so a later Play starts it instead of merely ending a
  // pause.
  ForAll(withChildren, [](ParticleSystem& system) { system._isPaused = system.IsAlive(); });
}
void ParticleSystem::Stop(bool withChildren, ParticleStop mode) {
  ForAll(withChildren, [mode](ParticleSystem& system) {
    // Without clearing, particles in the air live out their time, since Step moves them even when
    // nothing is emitted.
    system._isPlaying = system._isPaused = false;
    if (mode == ParticleStop::StopEmittingAndClear) system._particles.clear();
  });
}
void ParticleSystem::Clear(bool withChildren) {
  ForAll(withChildren, [](ParticleSystem& system) { system._particles.clear(); });
}

void ParticleSystem::Step(float seconds) {
  if (_isPaused || !(seconds > 0)) return;
  Move(seconds);
  if (_isPlaying && !IsDestroyed()) Emit(seconds);  // those who were hit may have destroyed it
}

void ParticleSystem::Move(float seconds) {
  Vector3 fall = Physics::Gravity() * gravity * seconds;
  // Local velocities need the pull in local directions, or it would turn along with the object.
  if (!inWorldSpace) fall = GetTransform()->VectorToLocal(fall);
  bool hasEnded = false;  // apart, and without a jump: this loop goes through all of them in one stride
  for (Particle& particle : _particles) {
    particle.age += seconds;
    // The velocity changes before the position. BounceAll relies on that when it finds the former
    // position by subtracting velocity * seconds.
    particle.velocity += fall;
    particle.position += particle.velocity * seconds;
    particle.rotation += particle.spin * seconds;
    hasEnded |= !(particle.age < particle.lifetime);
  }
  if (hasEnded) std::erase_if(_particles, [](const Particle& each) { return !(each.age < each.lifetime); });
  if (collides) BounceAll(seconds);
}

void ParticleSystem::BounceAll(float seconds) {
  std::vector<Ref<SceneObject>> hit;
  for (Particle& particle : _particles) Bounce(particle, particle.position - particle.velocity * seconds, hit);
  // Told after the loop, because a receiver may clear or change the particles that it goes
  // through.
  if (!hit.empty()) TellHits(hit);
}

void ParticleSystem::Bounce(Particle& particle, const Vector3& from, std::vector<Ref<SceneObject>>& hit) const {
  const Ref<Transform> place = GetTransform();
  const Vector3 begin = inWorldSpace ? from : place->PointToWorld(from);
  const Vector3 way = (inWorldSpace ? particle.position : place->PointToWorld(particle.position)) - begin;
  const float length = way.Length();
  RayHit nearest;
  // A particle that hasn't moved has no direction to cast along.
  if (!(length > 0) || !Physics::Raycast({begin, way / length}, nearest, length)) return;
  if (nearest.collider->IsTrigger()) {  // these let particles pass, to what may lie behind
    // Starts over with no collider and an unlimited distance. If the collider is still missing
    // after the loop, there were only triggers on the way.
    nearest = {.distance = Physics::kUnlimited};
    for (const RayHit& each : Physics::RaycastAll({begin, way / length}, length)) {
      if (!each.collider->IsTrigger() && each.distance < nearest.distance) nearest = each;
    }
    if (!nearest.collider) return;
  }
  // Keeps the particle slightly off the surface, so that its next ray doesn't begin right on it.
  constexpr float kGap = 1e-3f;
  const Vector3 position = nearest.point + nearest.normal * kGap;
  const Vector3 velocity = inWorldSpace ? particle.velocity : place->VectorToWorld(particle.velocity);
  // Mirrors the part that goes into the surface: (1, -2, 0) on the normal (0, 1, 0) has the dot
  // product -2 and becomes (1, 2, 0). The minimum leaves a particle alone that is already on its
  // way out.
  const Vector3 away = velocity - nearest.normal * (2 * std::min(Vector3::Dot(velocity, nearest.normal), 0.f));
  particle.position = inWorldSpace ? position : place->PointToLocal(position);
  particle.velocity = inWorldSpace ? away : place->VectorToLocal(away);
  const Ref<SceneObject> object = nearest.collider->Owner();
  // An object is listed once a step, however many particles hit it.
  if (std::ranges::find(hit, object) == hit.end()) hit.push_back(object);
}

void ParticleSystem::TellHits(const std::vector<Ref<SceneObject>>& hit) {
  const Ref<SceneObject> own = Owner();
  auto tell = [](const Ref<SceneObject>& hears, const Ref<SceneObject>& other) {
    if (!hears || !other) return;
    for (const auto& receiver : hears->GetComponents<IParticleCollisionReceiver>()) {
      // Tested one by one, as an earlier receiver may have destroyed a later one.
      if (receiver) Guarded([&] { receiver->OnParticleCollision(other); });
    }
  };
  for (const Ref<SceneObject>& object : hit) {
    tell(own, object);
    tell(object, own);
  }
}

void ParticleSystem::Emit(float seconds) {
  constexpr float kShortestRound = 0.01f;
  // The lower limit keeps the divisions by `round` below away from zero.
  const float round = std::isfinite(duration) ? std::max(duration, kShortestRound) : kShortestRound;
  // The part of the frame in which it sprays. Without looping, at 4.9 of 5 seconds, a frame of 0.2
  // has 0.1 left.
  const float left = looping ? seconds : std::clamp(round - _time, 0.f, seconds);
  _time += seconds;
  float bursts = std::exchange(_hasBurst, false) ? 1 : 0;
  if (looping) {
    // Each round that ends brings another burst: with rounds of 1 second, 0.9 + 0.3 gives one
    // burst and leaves 0.2.
    bursts += std::floor(_time / round);
    _time = std::fmod(_time, round);
  } else if (_time >= round) {
    _isPlaying = false;
  }
  // Fractions are carried over, so low rates work at any frame rate: 10 a second for 0.125 seconds
  // is 1.25, of which 1 is emitted and 0.25 waits.
  _due += std::max(rate, 0.f) * left;
  const float sprayed = std::floor(_due);
  _due -= sprayed;

  const auto room =
      static_cast<float>(std::clamp(maxParticles, 0, kMostParticles)) - static_cast<float>(_particles.size());
  // Room is negative when the limit was lowered below the present number. The burst takes what
  // room there is before the spray, and what doesn't fit is dropped, not put off.
  const float burstSize = std::clamp(bursts * static_cast<float>(burst), 0.f, std::max(room, 0.f));
  const float count = std::clamp(burstSize + sprayed, 0.f, std::max(room, 0.f));
  for (float i = 0; i < count; ++i) {
    Particle particle = Make();
    // Those of the spray began one after another since the last frame.
    if (i >= burstSize) particle.age = left * (1 - (i - burstSize + 1) / std::max(sprayed, 1.f));
    // Moves it as far as its age demands, which spreads the spray along its way. With 0.1 seconds
    // left and two sprayed, the ages are 0.05 and 0; those of a burst start at 0.
    particle.position += particle.velocity * particle.age;
    _particles.push_back(particle);
  }
}

ParticleSystem::Particle ParticleSystem::Make() const {
  Vector3 position, direction{0, 1, 0};
  const Vector2 onDisc = Random::InsideCircle();
  switch (shape) {
    case EmitterShape::Cone: {
      position = Vector3{onDisc.x, 0, onDisc.y} * shapeSize.x;
      // The root spreads directions about evenly over the cone's opening, where a plain random
      // number would crowd them in the middle. With an angle of 30, a value of 0.25 gives a tilt
      // of 15.
      const float tilt = angle * std::sqrt(Random::Value());
      direction = Quaternion::Euler(0, Random::Range(0.f, 360.f), 0) * (Quaternion::Euler(tilt, 0, 0) * direction);
      break;
    }
    case EmitterShape::Sphere:
      // The random point serves as both: its length sets the distance from the center, and its
      // direction the flight.
      direction = Random::InsideSphere();
      position = direction * shapeSize.x;
      break;
    case EmitterShape::Circle:
      direction = {onDisc.x, onDisc.y, 0};
      position = direction * shapeSize.x;
      break;
    case EmitterShape::Box:
      for (float Vector3::* side : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        position.*side = shapeSize.*side * Random::Range(-0.5f, 0.5f);
      }
      break;
  }
  // A point at the very center has no direction and would leave the particle without speed.
  if (direction.Normalized() == Vector3{}) direction = {0, 1, 0};
  Particle particle{
      position,     direction.Normalized() * Between(speed), 0, Between(lifetime), Between(size), Between(rotation),
      Between(spin)};
  if (inWorldSpace) {
    const Ref<Transform> place = GetTransform();
    particle.position = place->PointToWorld(particle.position);
    // Velocity is turned but not scaled, while the position takes the whole transform.
    particle.velocity = place->Rotation() * particle.velocity;
  }
  return particle;
}

}  // namespace Engine
