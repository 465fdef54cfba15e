#pragma once

#include "engine/gpu/compute_shader.h"
#include "host/render/foundation/render_target.h"

namespace Vesko {

enum class DenoiseType { Gaussian, JointBilateral, CrossBilateral };

/// Smooths textures with one channel that were worked out from few samples. Without the shader, textures stay as they are.
struct DenoiseUtils {
  using CommandBuffer = Engine::CommandBuffer;
  using TargetName = Engine::TargetName;

  /// Mixes the new result with the last picture's, as far as that can be trusted.
  static void TemporalFilter(CommandBuffer& commands, const TargetName& noise, const TargetName& denoise,
                             const TargetName& previousDenoise, int32_t width, int32_t height);
  /// Smooths the texture in place. The two bilateral kinds keep the edges of things. An unknown kind changes nothing.
  static void SpatialDenoise(CommandBuffer& commands, const TargetName& target, int32_t width, int32_t height,
                             DenoiseType type);
};

/// Makes textures with a pattern of cells.
class WorleyNoise {
 public:
  static void Init(std::shared_ptr<Engine::ComputeShader> core);
  static bool Active();
  static Engine::RenderTextureSettings GetNoiseDescriptor(const Engine::Vector2Int& shape, int32_t cellSize);
  /// None, and a line in the log, without the shader.
  static std::shared_ptr<Engine::RenderTexture> Generate(const Engine::Vector2Int& shape, int32_t cellSize,
                                                         float factor);
  static void Generate(Engine::CommandBuffer& commands, const Engine::TargetName& target,
                       const Engine::Vector2Int& shape, int32_t cellSize, float factor);
};

}  // namespace Vesko
