#pragma once

#include "engine/gpu/render_texture.h"

/// Render textures that command buffers take and release by a property id, under which shaders find them, too.
namespace Engine::Gpu::Temporaries {

void Get(int32_t id, const RenderTextureSettings& settings, FilterMode filter);
void Release(int32_t id);
std::shared_ptr<RenderTexture> Find(int32_t id);  ///< None when it isn't taken.
void ReleaseAll();                                ///< After a frame's drawing: what nobody released.

}  // namespace Engine::Gpu::Temporaries
