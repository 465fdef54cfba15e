#pragma once

#include "engine/drawing/lines.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/painting/water/water_setting.h"

namespace Lumora::Nimbra::Water2D {

/// Knows the components of a particle.
class WaterBase : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) Engine::Ref<Engine::Rigidbody2D> rigidbody;
  MARK(Unsaved) Engine::Ref<Engine::SpriteRenderer> spriteRenderer;
  MARK(Unsaved) Engine::Ref<Engine::CircleCollider2D> circleCollider2D;
  MARK(Unsaved) Engine::Ref<Engine::TrailRenderer> trailRenderer;

  void Inital();  ///< Finds them, and adds those that are missing.
};

/// A particle of water.
class Water : public WaterBase {
  REFLECT()
 public:
  MARK(Unsaved) float delta = 0;  ///< The seconds since it was poured.

  PROPERTY bool Active() const;
  void SetActive(bool active);

  /// Pours it from a place.
  void Inital(const Engine::Vector3& position, const Engine::Vector3& speed);
  /// Gets it ready to be poured.
  void SetOption(const Engine::Ref<Engine::SceneObject>& parent, const std::shared_ptr<WaterParticle>& particle,
                 const ITrailRenderer& renderer, int32_t layer);
  void UpdateLifeTime();  ///< Ends it when it is old enough.

 private:
  HIDDEN std::shared_ptr<WaterParticle> _particleSetting;
};

/// Particles that aren't needed at the moment. It keeps up to ten.
class WaterPool {
  REFLECT()
 public:
  explicit WaterPool(std::shared_ptr<Engine::SceneObject> pfb) : _pfb(std::move(pfb)) {}

  /// Takes a drop from the pool, or makes a new copy of the template when the pool is empty.
  Engine::Ref<Water> Pop();
  void Push(const Engine::Ref<Water>& obj);
  void Clear() { _pool.clear(); }  ///< Forgets them all, but destroys none.
  void Destroy();
  PROPERTY Engine::Ref<Engine::SceneObject> TempParent();  ///< The inactive object that holds them.

 private:
  HIDDEN const std::shared_ptr<Engine::SceneObject> _pfb;
  HIDDEN Engine::Ref<Engine::SceneObject> _tempParent;
  HIDDEN std::vector<Engine::Ref<Water>> _pool;
};

}  // namespace Lumora::Nimbra::Water2D
