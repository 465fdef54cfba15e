#pragma once

#include <memory>
#include <span>

#include "engine/gpu/quad_stream.h"
#include "engine/gpu/texture.h"

/// Finds out whether pictures are shown at least as large as they are. Then nobody has to choose among their smaller versions
/// and to mix two of them, which is a third of what a pixel costs.
///
///     const bool isFullSize = FullSize::IsShown(quads.Vertices(), 4, pictures);
namespace Engine::Gpu::FullSize {

/// Whether each of these shapes, which have so many corners and are flat, shows the texture of its slot in its own size or
/// larger in the present view. Never so in a perspective, where each place has a scale of its own.
bool IsShown(std::span<const QuadStream::Vertex> shapes, size_t corners,
             std::span<const std::shared_ptr<Texture>> textures);

}  // namespace Engine::Gpu::FullSize
