/*
 * Holds the working parts of render targets and small helpers for buffers, projections and trace
 * samples. The shared targets are built at their first use, which lets static initializers in
 * other files ask for them. The helpers for buffers and samples act at once or through a command
 * buffer that the caller passes in.
 */
#include "host/render/foundation/render_target.h"

namespace Vesko {

RenderTarget::RenderTarget(const std::shared_ptr<Engine::RenderTexture>& texture) : _name(texture) {
  if (!texture) throw Engine::ArgumentNullException("rt");
}

const RenderTarget& RenderTarget::CameraTarget() {
  // Built from the id and not with the default constructor, which copies this very target.
  static const RenderTarget target(kCamera);
  return target;
}
const RenderTarget& RenderTarget::Unknown() {
  static const RenderTarget target("_VESKO_UNKNOWN");
  return target;
}

int32_t RenderTarget::ID() const {
  if (_id == kNone) throw Engine::InvalidOperationException("未设置ID");
  return _id;
}

void GraphicsExtension::ClearData(const std::shared_ptr<Engine::GpuBuffer>& buffer) {
  if (!buffer || !buffer->IsValid()) return;
  // A vector made with a size alone starts with zero bytes. The factors are widened first, so that
  // their product can't overflow 32 bits.
  buffer->WriteBytes(
      std::vector<std::byte>(static_cast<size_t>(buffer->Count()) * static_cast<size_t>(buffer->Stride())));
}
void GraphicsExtension::ClearBufferData(Engine::CommandBuffer& commands,
                                        const std::shared_ptr<Engine::GpuBuffer>& buffer) {
  if (!buffer || !buffer->IsValid()) return;
  const auto size = static_cast<size_t>(buffer->Count()) * static_cast<size_t>(buffer->Stride());
  commands.WriteBytes(buffer, std::vector<std::byte>(size));
}

bool GraphicsExtension::IsCompatible(const std::shared_ptr<Engine::RenderTexture>& a,
                                     const std::shared_ptr<Engine::RenderTexture>& b) {
  return a && b && a->IsCreated() && b->IsCreated() && a->Width() == b->Width() && a->Height() == b->Height() &&
         a->Format() == b->Format() && a->Settings().depthBits == b->Settings().depthBits;
}

Engine::Rect GraphicsExtension::GetViewport(const Engine::RenderTextureSettings& settings) {
  return {0, 0, static_cast<float>(settings.width), static_cast<float>(settings.height)};
}

void GraphicsExtension::ResolveOrthoProperties(const Engine::Matrix4x4& m, float& left, float& right, float& bottom,
                                               float& top, float& near, float& far) {
  if (!IsOtrhographic(m)) throw Engine::ArgumentException("不是正交投影矩阵");
  // Each line solves the projection for one border of the clip space: near 1 and far 3 give m22 =
  // -1 and m23 = -2, so near is -1 / -1 = 1 and far is -3 / -1 = 3.
  left = (-1 - m.m03) / m.m00;
  right = (1 - m.m03) / m.m00;
  bottom = (-1 - m.m13) / m.m11;
  top = (1 - m.m13) / m.m11;
  near = (m.m23 + 1) / m.m22;
  far = (m.m23 - 1) / m.m22;
}

void ProfilerUtils::BeginSample(Engine::CommandBuffer& commands, const Engine::Text& tag,
                                const Engine::RenderContext& context) {
  commands.BeginSample(tag);
  context.Run(commands);
  // Without this, the same commands would run again with the next Run.
  commands.Clear();
}
void ProfilerUtils::EndSample(Engine::CommandBuffer& commands, const Engine::Text& tag,
                              const Engine::RenderContext& context) {
  commands.EndSample(tag);
  context.Run(commands);
  commands.Clear();
}

}  // namespace Vesko
