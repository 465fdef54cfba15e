#pragma once

#include "host/render/pipeline/rendering_data.h"

namespace Vesko {

/// Scales a picture that was drawn smaller up to the camera's size: first along its edges, then it sharpens.
struct FSRUtils {
  static float GetScale(AMDFSR mode);  ///< The size of the drawing as a part of the picture's; 1 when it is disabled.
  static float GetBias(AMDFSR mode);   ///< Moves the choice of smaller textures, to make up for the smaller drawing.

  static void Execute(Engine::CommandBuffer& commands, const CameraData& cameraData, const RenderTarget& source,
                      const RenderTarget& destination);
  /// `settings` describes the source. `easuResult` gets the picture before it is sharpened, when it is given.
  static void Execute(Engine::CommandBuffer& commands, const RenderTarget& source, const RenderTarget& destination,
                      Engine::RenderTextureSettings settings, AMDFSR mode, int32_t outputWidth, int32_t outputHeight,
                      bool hdr, const std::shared_ptr<Engine::RenderTexture>& easuResult = nullptr);
  /// The constants of the first step: the sizes of the drawn part, of its texture and of the result.
  static std::array<Vector4, 4> ComputeEASUParams(const Engine::Vector2& viewport, const Engine::Vector2& source,
                                                  const Engine::Vector2& destination);
  /// The parameters of the second step. Each step of `scale` sharpens half as much.
  static Vector4 ComputeRCASParams(float scale);
};

}  // namespace Vesko
