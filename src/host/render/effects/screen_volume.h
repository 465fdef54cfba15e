#pragma once

#include "host/render/pipeline/post/post_processing.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {

/// Base of the effects that volumes switch on and that change the whole picture. Each has a material of one of the
/// pipeline's shaders; without the shader it doesn't run.
class ScreenVolume : public Engine::VolumeEffect, public IPostProcessing {
  REFLECT()
 protected:
  using ShaderEntry = std::shared_ptr<Engine::Shader> AdditionalRenderAssets::*;
  HIDDEN bool EnsureMaterial(ShaderEntry shader);
  /// Draws a pass of the material over all of `output`.
  HIDDEN void Draw(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output, int32_t pass,
                   bool renderToBackBuffer = false) const;
  std::shared_ptr<Engine::Material> _material;
};

template <class T, class... A>
std::shared_ptr<T> Parameter(A... arguments) {
  return std::make_shared<T>(arguments...);
}

using Engine::BoolParameter;
using Engine::ClampedFloatParameter;
using Engine::ClampedIntParameter;
using Engine::ColorParameter;
using Engine::FloatParameter;
using Engine::Vector2Parameter;
using Engine::Vector3Parameter;

class Texture2DParameter : public Engine::TextureParameter {
  REFLECT()
 public:
  explicit Texture2DParameter(std::shared_ptr<Engine::Texture> value = nullptr, bool isOverriding = false)
      : TextureParameter(std::move(value), isOverriding) {}
};
/// None of the effects has one, and files can't name shaders here.
class ShaderParameter : public Engine::VolumeParameterOf<std::shared_ptr<Engine::Shader>> {
  REFLECT()
 public:
  explicit ShaderParameter(std::shared_ptr<Engine::Shader> value = nullptr, bool isOverriding = false)
      : VolumeParameterOf(std::move(value), isOverriding) {}
  HIDDEN bool Read(const Engine::Value&) override { return false; }
};

/// For parameters that have a lower limit only.
inline constexpr float kNoLimit = std::numeric_limits<float>::max();

}  // namespace Vesko
