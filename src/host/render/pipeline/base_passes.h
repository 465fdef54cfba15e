#pragma once

#include "host/render/pipeline/render_pass.h"

/// The passes that every camera is made of.
namespace Vesko {

using MaterialPtr = std::shared_ptr<Engine::Material>;

/// Draws the depth of opaque things, and their normals where somebody reads them.
class RenderingPrepass : public VeskoRenderPass {
 public:
  explicit RenderingPrepass(RenderPassEvent event) : VeskoRenderPass(event) {}
  RenderTarget CopyDepthTarget = RenderTarget::Unknown();  ///< Where the depth is copied to, too.
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void CreateRenderListDesc(std::vector<Engine::RendererListSettings>& lists, RenderingData& renderingData) override;
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;
};

/// Draws what the camera sees, with the passes that have one of the tags.
class DrawObjectPass : public VeskoRenderPass {
 public:
  DrawObjectPass(Engine::Text profilerTag, RenderPassEvent event, std::vector<Engine::Text> shaderTypes, bool opaque)
      : VeskoRenderPass(event),
        _profilerTag(std::move(profilerTag)),
        _shaderTypes(std::move(shaderTypes)),
        _opaque(opaque) {}
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void CreateRenderListDesc(std::vector<Engine::RendererListSettings>& lists, RenderingData& renderingData) override;

 private:
  Engine::Text _profilerTag;
  std::vector<Engine::Text> _shaderTypes;
  bool _opaque;
};

class DrawSkyboxPass : public VeskoRenderPass {
 public:
  DrawSkyboxPass() : VeskoRenderPass(RenderPassEvent::BeforeRenderingSkybox) {}
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;
};

/// Draws how far each pixel has moved since the last picture.
class DrawVelocityPass : public VeskoRenderPass {
 public:
  explicit DrawVelocityPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void CreateRenderListDesc(std::vector<Engine::RendererListSettings>& lists, RenderingData& renderingData) override;
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  MaterialPtr _material;
};

/// Draws how much filters may trust the last picture at each pixel.
class DrawTemporalWeightsPass : public VeskoRenderPass {
 public:
  explicit DrawTemporalWeightsPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  MaterialPtr _material;
};

/// Copies the depth to where shaders can read it.
class CopyDepthPass : public VeskoRenderPass {
 public:
  CopyDepthPass(const std::shared_ptr<Engine::Shader>& shader, RenderPassEvent event);
  void Setup(const RenderTarget& source) { _source = source; }
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  MaterialPtr _material;
  RenderTarget _source;
};

/// Copies the picture so far to where shaders can read it, also in a smaller size.
class CopyColorPass : public VeskoRenderPass {
 public:
  explicit CopyColorPass(const std::shared_ptr<Engine::Shader>& shader);
  void Setup(const RenderTarget& source) { _source = source; }
  void SetDownSample(int32_t times) { _downSample = std::max(0, times); }  ///< Halves the size so many times.
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  Rect GetViewport(const RenderingData& renderingData) const override;
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  MaterialPtr _material;
  RenderTarget _source;
  int32_t _downSample = 0;
  int32_t _width = 1, _height = 1;
};

/// Keeps textures of this picture for the next one.
class CopyCameraTexturesPass : public VeskoRenderPass {
 public:
  explicit CopyCameraTexturesPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Setup(const RenderTarget& color) { _colorSource = color; }
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 private:
  RenderTarget _colorSource;
};

/// Draws one target into another, and then calls somebody.
class BlitPass : public VeskoRenderPass {
 public:
  BlitPass(Engine::Text profilerTag, RenderPassEvent event, const std::shared_ptr<Engine::Shader>& shader,
           bool toBackBuffer);
  void Setup(const RenderTarget& source, const Rect& viewport, std::function<void()> done);
  void SetSource(const RenderTarget& source) { _source = source; }
  void Configure(Engine::CommandBuffer&, RenderTarget&, RenderTarget&, RenderingData&) override {}
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 private:
  Engine::Text _profilerTag;
  MaterialPtr _material;
  bool _toBackBuffer;
  RenderTarget _source;
  Rect _viewport;
  std::function<void()> _done;
};

}  // namespace Vesko
