#pragma once

#include <optional>
#include <span>

#include "engine/gpu/quad_stream.h"
#include "engine/gpu/texture.h"
#include "engine/math/matrix.h"

/// Finds out whether pictures are shown at least as large as they are. Then nobody has to choose among their smaller versions
/// and to mix two of them, which is a third of what a pixel costs.
///
///     const bool isFullSize = FullSize::IsShown(quads.Vertices(), 4, *picture, FullSize::Pixels());
namespace Engine::Gpu::FullSize {

/// Turns the world into pixels of the target, as the present view does. None in a perspective, where each place has a scale
/// of its own.
std::optional<Matrix4x4> Pixels();

/// Whether each of these shapes, which have so many corners and are flat, shows the texture in its own size or larger.
bool IsShown(std::span<const QuadStream::Vertex> shapes, size_t corners, const Texture& texture,
             const std::optional<Matrix4x4>& pixels);

}  // namespace Engine::Gpu::FullSize
