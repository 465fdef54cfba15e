/*
 * Keeps GPU buffers and render textures that callers hold in fields of their own. The Ensure
 * functions compare what a pointer holds with what is wanted, and release it and make a new one on
 * a mismatch. The Release functions free the device memory by hand and clear the caller's pointer.
 */
#include "host/render/foundation/native_utils.h"

namespace Vesko {

const GpuBufferPtr& NativeUtils::EnsureBuffer(GpuBufferPtr& buffer, int32_t stride, int32_t count,
                                              Engine::BufferUse use) {
  const bool fits = buffer && buffer->IsValid() && buffer->Stride() == stride && buffer->Count() == count;
  if (!fits) {
    ReleaseBuffer(buffer);
    buffer = std::make_shared<Engine::GpuBuffer>(count, stride, use);
  }
  return buffer;
}
void NativeUtils::ReleaseBuffer(GpuBufferPtr& buffer) {
  if (buffer && buffer->IsValid()) buffer->Dispose();
  buffer = nullptr;
}

bool NativeUtils::EnsureRenderTexture(RenderTexturePtr& texture, const Engine::RenderTextureSettings& settings,
                                      Engine::FilterMode filter, Engine::WrapMode wrap) {
  if (texture && texture->IsCreated()) {
    const Engine::RenderTextureSettings& now = texture->Settings();
    const bool fits =
        now.width == settings.width && now.height == settings.height && now.depthBits == settings.depthBits &&
        now.format == settings.format && now.randomWrites == settings.randomWrites;
    if (!fits) ReleaseRenderTexture(texture);
  } else {
    // An uncreated texture is dropped here, because ReleaseRenderTexture returns early for it and
    // would leave the pointer set.
    texture = nullptr;
  }
  const bool isNew = !texture;
  if (isNew) texture = std::make_shared<Engine::RenderTexture>(settings);
  // Filter and wrap are set on a kept texture too, as the comparison above leaves them out.
  texture->SetFilter(filter);
  texture->SetWrap(wrap);
  if (isNew) texture->Create();
  return isNew;
}
void NativeUtils::ReleaseRenderTexture(RenderTexturePtr& texture) {
  if (!texture || !texture->IsCreated()) return;
  texture->Release();
  texture = nullptr;
}

}  // namespace Vesko
