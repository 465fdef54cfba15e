#pragma once

#include "engine/physics/collider_2d.h"
#include "engine/ui/graphic.h"

namespace App::Main {

/// Shows nothing, and is hit by pointers only inside the polygon collider beside it: a button with a shape of its own.
class UIPolygon : public Engine::Image {
  REFLECT()
 public:
  PROPERTY Engine::Ref<Engine::PolygonCollider2D> polygon() const;
  bool IsHit(const Engine::Vector2& screen, Engine::Ref<Engine::Camera> camera) const override;

 protected:
  void BuildGeometry(const std::shared_ptr<Engine::UiGeometry>&) override {}

 private:
  HIDDEN mutable Engine::Ref<Engine::PolygonCollider2D> _polygon;
};

}  // namespace App::Main
