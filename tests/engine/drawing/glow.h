/*
 * Gives the volume tests a reflected effect whose clamped numbers, colour and enum can be filled
 * from stored settings by name.
 */
#pragma once

#include "engine/drawing/volumes.h"

namespace Toys {

enum class GlowMode { Soft, Hard };

class GlowModeParameter : public Engine::EnumParameter<GlowMode> {
  REFLECT()
 public:
  explicit GlowModeParameter(GlowMode value = GlowMode::Soft, bool isOverriding = false)
      : EnumParameter(value, isOverriding) {}
};

/// What a toolkit's effects look like to volumes.
class Glow : public Engine::VolumeEffect {
  REFLECT()
 public:
  std::shared_ptr<Engine::ClampedFloatParameter> strength =
      std::make_shared<Engine::ClampedFloatParameter>(0.5f, 0.f, 2.f);
  // The last argument marks this one as overriding from the start, so a test can see that the mark
  // doesn't count without a volume.
  std::shared_ptr<Engine::ClampedIntParameter> rounds = std::make_shared<Engine::ClampedIntParameter>(2, 1, 4, true);
  std::shared_ptr<Engine::ColorParameter> color = std::make_shared<Engine::ColorParameter>();
  std::shared_ptr<GlowModeParameter> mode = std::make_shared<GlowModeParameter>();
};

}  // namespace Toys
