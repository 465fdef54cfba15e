/*
 * Gives passes their common handling of targets and renderer lists. The setters only store values,
 * which `Configure` turns into commands. `PrepareRenderList` makes a camera's lists,
 * `DrawRenderList` draws them, and `CameraClearup` drops them before the next camera.
 */
#include "host/render/pipeline/render_pass.h"

#include "host/render/foundation/shader_tables.h"

namespace Vesko {

void VeskoRenderPass::ConfigureTarget(const RenderTarget& color, const RenderTarget& depth) {
  colorTarget = color;
  depthTarget = depth;
}
void VeskoRenderPass::ConfigureClearFlag(bool clearColor, bool clearDepth, const Engine::Color& color) {
  _clearsColor = clearColor;
  _clearsDepth = clearDepth;
  _clearColor = color;
}

void VeskoRenderPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                                RenderingData& renderingData) {
  // A pass with the same targets as the one before skips the binding, and its load actions with
  // it.
  if (!(boundColor == colorTarget) || !(boundDepth == depthTarget)) {
    boundColor = colorTarget;
    boundDepth = depthTarget;
    // What is cleared below needn't be loaded.
    commands.SetTarget(colorTarget, depthTarget, _clearsColor ? Engine::LoadAction::DontCare : _colorLoadAction,
                       _clearsDepth ? Engine::LoadAction::DontCare : _depthLoadAction);
    renderingData.cameraData.cameraConstantBuffer.Value().SetLegacyCameraProperties(commands);
  }
  commands.SetViewport(GetViewport(renderingData));
  // Also runs when the targets were bound already. Depth comes first here, unlike in
  // `ConfigureClearFlag`.
  if (_clearsColor || _clearsDepth) commands.ClearTarget(_clearsDepth, _clearsColor, _clearColor);
}

Rect VeskoRenderPass::GetViewport(const RenderingData& renderingData) const {
  return GraphicsExtension::GetViewport(renderingData.cameraData.targetDescriptor);
}

void VeskoRenderPass::PrepareRenderList(RenderingData& renderingData) {
  using Settings = ListPool<Engine::RendererListSettings>;
  Settings::List wanted = Settings::Get();
  CreateRenderListDesc(*wanted, renderingData);
  for (Engine::RendererListSettings& settings : *wanted) {
    if (settings.IsValid()) _rendererLists.emplace_back(std::move(settings));
  }
  Settings::Release(std::move(wanted));
}
void VeskoRenderPass::DrawRenderList(Engine::CommandBuffer& commands) const {
  for (const Engine::RendererList& list : _rendererLists) {
    // The command holds its own copy of the list, so it doesn't depend on `_rendererLists` staying
    // filled.
    if (list.GetStatus() == Engine::RendererList::Status::Populated) commands.Draw([list] { list.Draw(); });
  }
}
void VeskoRenderPass::CameraClearup(Engine::CommandBuffer& commands) {
  // The lists are gone before the override runs, so it can't use them.
  _rendererLists.clear();
  OnCameraClearnup(commands);
}

}  // namespace Vesko
