#pragma once

#include "host/render/pipeline/rendering_data.h"

namespace Vesko {

/// A pass's place in the picture. Any number between these will do, too.
enum class RenderPassEvent : int32_t {
  BeforeRendering = 0,
  BeforeRenderingShadows = 50,
  AfterRenderingShadows = 100,
  BeforeRenderingPrepasses = 150,
  AfterRenderingPrePasses = 200,
  BeforeRenderingOpaques = 250,
  AfterRenderingOpaques = 300,
  BeforeRenderingSkybox = 350,
  AfterRenderingSkybox = 400,
  BeforeRenderingTransparents = 450,
  AfterRenderingTransparents = 500,
  BeforeRenderingPostProcessing = 550,
  AfterRenderingPostProcessing = 600,
  AfterRendering = 1000,
};

/// One step of drawing a camera. Passes are made once and used for every camera.
///
/// For each camera the renderer sorts its passes and calls, in this order: `PrepareRenderList` of all of them, then for
/// each one `Configure` and `Execute`, and at the end `CameraClearup` of all of them.
class VeskoRenderPass {
 public:
  explicit VeskoRenderPass(RenderPassEvent event) : _event(event) {}
  explicit VeskoRenderPass(int32_t event) : VeskoRenderPass(static_cast<RenderPassEvent>(event)) {}
  virtual ~VeskoRenderPass() = default;

  RenderPassEvent Event() const { return _event; }
  void SetEvent(RenderPassEvent event) { _event = event; }
  friend bool operator<(const VeskoRenderPass& a, const VeskoRenderPass& b) { return a._event < b._event; }
  friend bool operator>(const VeskoRenderPass& a, const VeskoRenderPass& b) { return a._event > b._event; }

  void ConfigureTarget(const RenderTarget& color, const RenderTarget& depth);
  void ConfigureClearFlag(bool clearColor, bool clearDepth, const Engine::Color& color);
  void ConfigureColorAction(Engine::LoadAction load) { _colorLoadAction = load; }
  void ConfigureDepthAction(Engine::LoadAction load) { _depthLoadAction = load; }

  /// Binds the pass's targets where others are bound, and clears them. The two references are the renderer's record of
  /// what is bound.
  virtual void Configure(Engine::CommandBuffer& commands, RenderTarget& colorTarget, RenderTarget& depthTarget,
                         RenderingData& renderingData);
  virtual void Execute(const Engine::RenderContext& context, RenderingData& renderingData) = 0;

  void PrepareRenderList(RenderingData& renderingData);
  void CameraClearup(Engine::CommandBuffer& commands);
  virtual void OnCamearStackClearnup(Engine::CommandBuffer&) {}  ///< Called after the last camera of a stack.

 protected:
  /// Adds what the pass wants to draw for this camera.
  virtual void CreateRenderListDesc(std::vector<Engine::RendererListSettings>&, RenderingData&) {}
  virtual Rect GetViewport(const RenderingData& renderingData) const;
  virtual void OnCameraClearnup(Engine::CommandBuffer&) {}  ///< Releases what the pass took for the camera.
  void DrawRenderList(Engine::CommandBuffer& commands) const;

  RenderTarget colorTarget;
  RenderTarget depthTarget;

 private:
  RenderPassEvent _event;
  Engine::LoadAction _colorLoadAction = Engine::LoadAction::Load;
  Engine::LoadAction _depthLoadAction = Engine::LoadAction::Load;
  bool _clearsColor = false;
  bool _clearsDepth = false;
  Engine::Color _clearColor = {0, 0, 0, 0};
  std::vector<Engine::RendererList> _rendererLists;
};

}  // namespace Vesko
