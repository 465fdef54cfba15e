#pragma once

#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/math/gradient.h"
#include "engine/scene/scene_object.h"

namespace Engine {

enum class ParticleStop { StopEmittingAndClear, StopEmitting };

/// Where particles begin, and which way they go.
enum class EmitterShape {
  Cone,    ///< From a disc upwards, within the angle.
  Sphere,  ///< Out of a ball, to all sides.
  Circle,  ///< Out of a disc that faces the viewer, to all sides of it.
  Box,     ///< Out of a box, upwards.
};

/// Components of this kind, beside a particle system or beside what its particles hit, hear of the hits: once a frame of
/// each object.
class IParticleCollisionReceiver {
  REFLECT(interface)
 public:
  virtual ~IParticleCollisionReceiver() = default;
  virtual void OnParticleCollision(Ref<SceneObject> other) = 0;
};

/// Many small pictures that fly, such as bubbles or sparks. The renderer that comes with it says what they look like.
///
///     {"type": "ParticleSystem", "rate": 20, "speed": [1, 2], "lifetime": [2, 3], "collides": true},
///     {"type": "ParticleRenderer", "sprite": "pictures/bubble.png"}
///
/// Of two numbers each particle gets one between them.
class ParticleSystem : public Component {
  REFLECT(Requires(ParticleRenderer))
 public:
  MARK(Stored) PROPERTY float duration = 5;   ///< Of one round, in seconds.
  MARK(Stored) PROPERTY bool looping = true;  ///< Switched off, it ends with the round.
  MARK(Stored) PROPERTY bool playsOnEnable = true;
  MARK(Stored) PROPERTY bool inWorldSpace = false;  ///< Particles that fly already don't follow the object.
  MARK(Stored) PROPERTY int32_t maxParticles = 1000;

  MARK(Stored) PROPERTY float rate = 10;    ///< Particles a second.
  MARK(Stored) PROPERTY int32_t burst = 0;  ///< So many at once, at the beginning of each round.
  MARK(Stored) PROPERTY EmitterShape shape = EmitterShape::Cone;
  MARK(Stored) PROPERTY Vector3 shapeSize;  ///< The radius is its x. Without a size all begin at one point.
  MARK(Stored) PROPERTY float angle = 25;   ///< Of the cone, in degrees.

  MARK(Stored) PROPERTY Vector2 lifetime = { 5, 5 };  ///< In seconds.
  MARK(Stored) PROPERTY Vector2 speed = { 5, 5 };
  MARK(Stored) PROPERTY Vector2 size = { 1, 1 };
  MARK(Stored) PROPERTY Vector2 rotation;       ///< In degrees.
  MARK(Stored) PROPERTY Vector2 spin;           ///< In degrees a second.
  MARK(Stored) PROPERTY float gravity = 0;      ///< Times that of the physics.
  MARK(Stored) PROPERTY bool collides = false;  ///< They bounce off 3D colliders.

  MARK(Stored) PROPERTY Color color = { 1, 1, 1, 1 };
  MARK(Stored) PROPERTY std::shared_ptr<Gradient> colorOverLifetime;       ///< From 0 to 1.
  MARK(Stored) PROPERTY std::shared_ptr<AnimationCurve> sizeOverLifetime;  ///< From 0 to 1, times the size.

  // These four reach all active particle systems below, unless told otherwise.
  void Play(bool withChildren = true);  ///< Goes on where it was paused, or begins.
  void Pause(bool withChildren = true);
  void Stop(bool withChildren = true, ParticleStop mode = ParticleStop::StopEmitting);
  void Clear(bool withChildren = true);

  PROPERTY bool IsPlaying() const { return _isPlaying && !_isPaused; }  ///< It makes particles.
  PROPERTY bool IsPaused() const { return _isPaused; }
  PROPERTY bool IsAlive() const { return _isPlaying || !_particles.empty(); }
  PROPERTY int32_t ParticleCount() const { return static_cast<int32_t>(_particles.size()); }

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class ParticleRenderer;
  friend class ParticleFrame;
  struct Particle {
    Vector3 position, velocity;  // in the world, or as seen from the object
    float age, lifetime, size, rotation, spin;
  };

  template <class Do>
  void ForAll(bool withChildren, const Do& act);
  void Step(float seconds);
  void Move(float seconds);
  void Emit(float seconds);
  Particle Make() const;
  void BounceAll(float seconds);
  void Bounce(Particle& particle, const Vector3& from, std::vector<Ref<SceneObject>>& hit) const;
  void TellHits(const std::vector<Ref<SceneObject>>& hit);

  std::vector<Particle> _particles;  // the oldest first
  float _time = 0;                   // in this round
  float _due = 0;                    // a part of the next particle
  bool _isPlaying = false;
  bool _hasBurst = false;  // the first round's is still due
  bool _isPaused = false;
};

/// Draws the particles of the system beside it, turned to the camera.
class ParticleRenderer : public Renderer {
  REFLECT()
 public:
  ParticleRenderer();
  ~ParticleRenderer() override;
  MARK(Stored) PROPERTY std::shared_ptr<Sprite> sprite;  ///< None: the material's own texture.
  PROPERTY Engine::Bounds Bounds() const override;

 protected:
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
  HIDDEN std::shared_ptr<Material> DefaultMaterial() const override;

 private:
  struct Quads;
  std::unique_ptr<Quads> _quads;
};

}  // namespace Engine
