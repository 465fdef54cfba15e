#pragma once

#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/math/gradient.h"

namespace Engine {

enum class ParticleStop { StopEmittingAndClear, StopEmitting };
enum class EmitterShape { Point, Cone, Sphere, Box, Circle };

/// Components of this kind, beside a particle system or what its particles hit, hear of the hits.
class IParticleCollisionReceiver {
  REFLECT(interface)
 public:
  virtual ~IParticleCollisionReceiver() = default;
  virtual void OnParticleCollision(const Ref<SceneObject>& other) = 0;
};

/// Many small pictures that fly. A `ParticleRenderer` beside it draws them.
class ParticleSystem : public Component {
  REFLECT()
 public:
  MARK(Stored) PROPERTY float duration = 5;
  MARK(Stored) PROPERTY bool looping = true;
  MARK(Stored) PROPERTY bool playOnStart = true;
  MARK(Stored) PROPERTY bool worldSpace = false;
  MARK(Stored) PROPERTY int32_t maxParticles = 1000;
  MARK(Stored) PROPERTY float rate = 10;    ///< Particles a second.
  MARK(Stored) PROPERTY int32_t burst = 0;  ///< So many at once, at the beginning of each round.
  MARK(Stored) PROPERTY EmitterShape shape = EmitterShape::Cone;
  MARK(Stored) PROPERTY float angle = 25;  ///< Of the cone, in degrees.
  MARK(Stored) PROPERTY Vector3 shapeSize = { 1, 1, 1 };
  MARK(Stored) PROPERTY Vector2 lifetime = { 5, 5 };  ///< Each particle gets a value between the two; so below.
  MARK(Stored) PROPERTY Vector2 speed = { 5, 5 };
  MARK(Stored) PROPERTY Vector2 size = { 1, 1 };
  MARK(Stored) PROPERTY Vector2 rotation = { 0, 0 };
  MARK(Stored) PROPERTY Vector2 spin = { 0, 0 };  ///< Degrees a second.
  MARK(Stored) PROPERTY Color color = { 1, 1, 1, 1 };
  MARK(Stored) PROPERTY float gravity = 0;  ///< A part of that of the physics.
  MARK(Stored) PROPERTY std::shared_ptr<AnimationCurve> sizeOverLifetime;
  MARK(Stored) PROPERTY std::shared_ptr<Gradient> colorOverLifetime;
  MARK(Stored) PROPERTY bool collides = false;
  MARK(Stored) PROPERTY int32_t seed = 0;  ///< 0 is a new one each time.

  // With all particle systems below that are active, unless told otherwise.
  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  void Stop(bool withChildren = true, ParticleStop mode = ParticleStop::StopEmitting);
  void Clear(bool withChildren = true);
  void Emit(int32_t count);
  void Simulate(float seconds);  ///< Moves it on now.

  PROPERTY bool IsPlaying() const;
  PROPERTY bool IsPaused() const;
  PROPERTY bool IsEmitting() const;
  PROPERTY bool IsAlive() const;  ///< It emits, or particles live.
  PROPERTY int32_t ParticleCount() const;
  PROPERTY float Time() const;

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class ParticleRenderer;
  struct Swarm;
  std::shared_ptr<Swarm> _swarm;
};

class ParticleRenderer : public Renderer {
  REFLECT(Requires(ParticleSystem))
 public:
  PROPERTY Engine::Bounds Bounds() const override;

 protected:
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
  HIDDEN std::shared_ptr<Material> DefaultMaterial() const override;
};

}  // namespace Engine
