#pragma once

#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/math/gradient.h"
#include "engine/scene/scene_object.h"

namespace Engine {

enum class ParticleStop { StopEmittingAndClear, StopEmitting };

/// Says where particles begin and in which direction they fly.
enum class EmitterShape {
  Cone,    ///< They begin on a disc and fly upwards, within the angle.
  Sphere,  ///< They begin in a ball and fly to all sides.
  Circle,  ///< They begin on a disc that faces the viewer, and fly away from its middle.
  Box,     ///< They begin in a box and fly upwards.
};

/// A component that is told when particles hit something. It stands on the object of the particle system, or on the object
/// that is hit. Each object is told once a frame.
class IParticleCollisionReceiver {
  REFLECT(interface)
 public:
  virtual ~IParticleCollisionReceiver() = default;
  virtual void OnParticleCollision(Ref<SceneObject> other) = 0;
};

/// Makes many small pictures that fly, such as bubbles or sparks. The `ParticleRenderer` that is added with it draws them.
///
///     {"type": "ParticleSystem", "rate": 20, "speed": [1, 2], "lifetime": [2, 3], "collides": true},
///     {"type": "ParticleRenderer", "sprite": "pictures/bubble.png"}
///
/// Where a property has two numbers, each particle gets a random one between them.
class ParticleSystem : public Component {
  REFLECT(Requires(ParticleRenderer))
 public:
  PROPERTY float duration = 5;   ///< The length of one round, in seconds.
  PROPERTY bool looping = true;  ///< When this is switched off, no more particles come after the present round.
  PROPERTY bool playsOnEnable = true;
  PROPERTY bool inWorldSpace = false;  ///< Flying particles don't follow the object.
  PROPERTY int32_t maxParticles = 1000;

  PROPERTY float rate = 10;    ///< Particles a second.
  PROPERTY int32_t burst = 0;  ///< Particles that come all at once when a round begins.
  PROPERTY EmitterShape shape = EmitterShape::Cone;
  PROPERTY Vector3 shapeSize;  ///< Discs and balls take x as their radius.
  PROPERTY float angle = 25;   ///< The cone's angle in degrees.

  PROPERTY Vector2 lifetime = {5, 5};  ///< In seconds.
  PROPERTY Vector2 speed = {5, 5};
  PROPERTY Vector2 size = {1, 1};
  PROPERTY Vector2 rotation;       ///< In degrees.
  PROPERTY Vector2 spin;           ///< In degrees a second.
  PROPERTY float gravity = 0;      ///< How much of the physics' gravity they feel.
  PROPERTY bool collides = false;  ///< They bounce off 3D colliders.

  PROPERTY Color color = {1, 1, 1, 1};
  PROPERTY std::shared_ptr<Gradient> colorOverLifetime;       ///< Its times go from 0 to 1.
  PROPERTY std::shared_ptr<AnimationCurve> sizeOverLifetime;  ///< A factor of the size.

  // These four also reach all active particle systems on the objects below, unless `withChildren` is false.
  void Play(bool withChildren = true);  ///< Begins, or goes on after `Pause`.
  void Pause(bool withChildren = true);
  void Stop(bool withChildren = true, ParticleStop mode = ParticleStop::StopEmitting);
  void Clear(bool withChildren = true);

  PROPERTY bool IsPlaying() const { return _isPlaying && !_isPaused; }  ///< True while new particles come.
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

/// Draws the particles of the system on the same object. They always face the camera.
class ParticleRenderer : public Renderer {
  REFLECT()
 public:
  ParticleRenderer();
  ~ParticleRenderer() override;
  PROPERTY std::shared_ptr<Sprite> sprite;  ///< Without one, the material's own texture is drawn.
  PROPERTY Engine::Bounds Bounds() const override;

 protected:
  void OnDisable() override;
  HIDDEN void DrawPart(int32_t index, const Material& material, int32_t pass) override;
  HIDDEN const std::shared_ptr<Material>& DefaultMaterial() const override;

 private:
  struct Quads;
  std::unique_ptr<Quads> _quads;
};

}  // namespace Engine
