#pragma once

#include "engine/core/array.h"
#include "engine/math/shapes.h"
#include "engine/physics/hearing.h"
#include "engine/physics/physics_material.h"
#include "engine/scene/transform.h"

namespace Engine {

class Rigidbody2D;

/// A flat shape in the world's x and y, for bodies and for points. It follows its object.
///
///     if (shape->Contains(camera->ScreenToWorld(finger).XY())) ...
///
/// It takes its object's turns about z; other turns only make it narrower.
class Collider2D : public Component {
  REFLECT()
 public:
  HIDDEN static const std::vector<Collider2D*>& All();  ///< The enabled ones, in the order of their enabling.

  /// Bodies pass through it, and it hears of them: see `ITriggerReceiver2D`.
  PROPERTY bool IsTrigger() const { return _isTrigger; }
  void SetIsTrigger(bool isTrigger);
  PROPERTY const Vector2& Offset() const { return _offset; }  ///< From its object, which is its centre.
  void SetOffset(const Vector2& offset);
  /// None is that of its body.
  PROPERTY const std::shared_ptr<PhysicsMaterial2D>& SharedMaterial() const { return _material; }
  void SetSharedMaterial(std::shared_ptr<PhysicsMaterial2D> material) { _material = std::move(material); }
  PROPERTY Engine::Bounds Bounds() const;     ///< In the world, without depth.
  PROPERTY Ref<Rigidbody2D> GetBody() const;  ///< The one that moves it; may be none.
  bool Contains(const Vector2& point) const;  ///< Takes a point of the world. False while the collider is disabled.

  /// A ball about one point, or the corners of an area.
  struct Outline {
    std::vector<Vector2> points;
    float radius = 0;
  };
  HIDDEN Outline WorldOutline() const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnParentChange() override;
  /// Call this after any change that makes a difference to `GetOutline`.
  HIDDEN void Reshape();
  HIDDEN virtual Outline GetOutline() const = 0;  ///< Without the offset.

 private:
  friend class Dynamics2D;
  struct Solid;

  MARK(Stored) bool _isTrigger = false;
  MARK(Stored) Vector2 _offset;
  MARK(Stored) std::shared_ptr<PhysicsMaterial2D> _material;
  std::shared_ptr<Solid> _solid;  // while bodies may bump into it
  Hearing _hearing;
};

class BoxCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY const Vector2& Size() const { return _size; }
  void SetSize(const Vector2& size);

 protected:
  HIDDEN Outline GetOutline() const override;

 private:
  MARK(Stored) Vector2 _size = { 1, 1 };
};

/// Stays round when its object is stretched, as large as the longer side asks for.
class CircleCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY float Radius() const { return _radius; }
  void SetRadius(float radius);

 protected:
  HIDDEN Outline GetOutline() const override;

 private:
  MARK(Stored) float _radius = 0.5f;
};

/// Any shape whose edges don't cross.
class PolygonCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY Array<Vector2> Points() const;
  void SetPoints(const Array<Vector2>& points);

 protected:
  HIDDEN Outline GetOutline() const override;

 private:
  MARK(Stored) std::vector<Vector2> _points;
};

}  // namespace Engine
