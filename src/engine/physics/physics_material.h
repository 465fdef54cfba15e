#pragma once

#include <algorithm>
#include <cmath>

#include "engine/content/data_asset.h"

namespace Engine {

/// How surfaces rub and bounce. Of two that touch, the bouncier one decides.
class PhysicsMaterial : public DataAsset {
  REFLECT()
 public:
  PROPERTY float friction = 0.4f;
  PROPERTY float bounciness = 0;
};

/// The same for shapes in 2D.
class PhysicsMaterial2D : public PhysicsMaterial {
  REFLECT()
};

/// What the physics needs to know of a material.
struct Surface {
  float friction = PhysicsMaterial().friction, bounciness = 0;
  friend bool operator==(const Surface&, const Surface&) = default;

  /// That of a collider with its own material, or else that of its body.
  static Surface Of(const PhysicsMaterial* own, const PhysicsMaterial* ofBody) {
    const PhysicsMaterial* material = own ? own : ofBody;
    if (!material) return {};
    auto sound = [](float value, float most) { return std::isfinite(value) ? std::clamp(value, 0.f, most) : 0; };
    return {sound(material->friction, 1e3f), sound(material->bounciness, 1)};
  }
};

}  // namespace Engine
