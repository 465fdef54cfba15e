#pragma once

#include "host/render/foundation/render_target.h"

namespace Vesko {

struct CameraData;

/// An effect on a camera's finished picture. Volume effects implement it, too.
class IPostProcessing {
 public:
  virtual ~IPostProcessing() = default;
  virtual bool Setup(CameraData& cameraData) = 0;  ///< Whether the effect runs for this camera.
  /// Reads `input` and writes the result into `output`, which is always another target.
  virtual void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                       CameraData& cameraData, bool renderToBackBuffer) = 0;
};

}  // namespace Vesko
