#pragma once

#include "engine/physics/rigidbody_2d.h"

/// Water that pours and splashes in 2D, made of many small bodies. `WaterController` tells how a scene is set up.
namespace Lumora::Nimbra::Water2D {

enum class WaterMode { Refracting };

/// The trail that a particle draws behind it. It fills the gaps between particles.
class Trail {
  REFLECT()
 public:
  float startSize = 0.8f;  ///< Below 0 there is no trail.
  float endSize = 1.5f;
  float lifeTime = 0.574f;  ///< In seconds.
};

/// How a particle falls and bounces.
class Physics {
  REFLECT()
 public:
  /// Without friction the water gets level, otherwise it heaps up.
  std::shared_ptr<Engine::PhysicsMaterial2D> physicMat;
  float colliderSize = 1.5f;  ///< The radius.
  float linearDrag = 0;
  float angularDrag = 0;
  float gravityScale = 1;
  Engine::BodyConstraints2D constraints = Engine::BodyConstraints2D::FreezeRotation;
};

/// How the water looks.
class Refracting {
  REFLECT()
 public:
  Engine::Color tintColor;
  Engine::Color fresnelColor;  ///< The colour of the water's edge.
  float intensity = 0;         ///< How strongly the water bends what is behind it.
  float cutAlpha = 0.5f;       ///< Where particles are thinner than this, there is no water.
};

class WaterParticle {
  REFLECT()
 public:
  /// The layer of the particles, which the water camera shows: its number, or a name from `LayerNames`.
  Engine::Text layerStr = "Default";
  float lifeTime = 0;  ///< In seconds. With 0, particles stay until the next pour.
  float localScale = 1;
  float speed = 3.5f;
  std::shared_ptr<Trail> trail = std::make_shared<Trail>();
  std::shared_ptr<Physics> physics = std::make_shared<Physics>();
};

/// The colours of a particle.
struct ITrailRenderer {
  REFLECT(struct)
  Engine::Color startColor;
  Engine::Color endColor;
};

class WaterSetting {
  REFLECT()
 public:
  WaterMode mode = WaterMode::Refracting;
  bool playOnAwake = true;
  float intervalTime = 0.05f;  ///< The seconds between two particles.
  int32_t particleCount = 200;
  std::shared_ptr<WaterParticle> particle = std::make_shared<WaterParticle>();
  std::shared_ptr<Refracting> refracting = std::make_shared<Refracting>();

  ITrailRenderer GetColor() const { return {refracting->tintColor, refracting->fresnelColor}; }
};

/// Settings of events. There are none yet.
class Event {
  REFLECT()
};

}  // namespace Lumora::Nimbra::Water2D
