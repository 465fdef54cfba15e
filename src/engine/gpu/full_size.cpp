#include "engine/gpu/full_size.h"

#include <algorithm>

#include "engine/gpu/device.h"
#include "engine/gpu/drawing.h"

namespace Engine::Gpu {
namespace {

float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; }

/// Nothing for a texture without smaller versions, which can be shown in any size.
Vector2 SizeOf(const std::shared_ptr<Texture>& texture) {
  if (!texture || texture->IsDestroyed() || !texture->Storage().HasMipmaps()) return {};
  return {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

}  // namespace

bool FullSize::IsShown(std::span<const QuadStream::Vertex> shapes, size_t corners,
                       std::span<const std::shared_ptr<Texture>> textures) {
  const auto& [view, projection] = CurrentView();
  const Matrix4x4 whole = projection * view;
  if (whole.GetRow(3) != Vector4{0, 0, 0, 1}) return false;
  const Matrix4x4 pixels = Matrix4x4::Scale({Viewport().width / 2, Viewport().height / 2, 1}) * whole;
  std::vector<Vector2> sizes(textures.size());
  std::ranges::transform(textures, sizes.begin(), &SizeOf);
  for (size_t i = 0; i + corners <= shapes.size(); i += corners) {
    const QuadStream::Vertex &a = shapes[i], &b = shapes[i + 1], &c = shapes[i + 2];
    // Two sides, in pixels of the target and in those of the texture.
    const Vector2 shownB = pixels.TransformVector(b.position - a.position).XY(),
                  shownC = pixels.TransformVector(c.position - a.position).XY();
    const Vector2& size = sizes[static_cast<size_t>(a.slot)];
    const Vector2 ownB = Vector2::Multiply(b.uv - a.uv, size), ownC = Vector2::Multiply(c.uv - a.uv, size);
    const float area = Cross(shownB, shownC);
    if (area == 0) continue;  // nobody sees it
    // How far one goes in the texture with a step to the right, and with one upwards.
    const Vector2 right = (ownB * shownC.y - ownC * shownB.y) / area, up = (ownC * shownB.x - ownB * shownC.x) / area;
    // The longest step in any direction. Its square solves x² - sum * x + product = 0, and is at most `kMost` if this holds.
    constexpr float kMost = 1.002f;  // own size, but for rounding
    const float sum = right.SquaredLength() + up.SquaredLength(), determinant = Cross(right, up);
    if (sum > 2 * kMost || sum > kMost + determinant * determinant / kMost) return false;
  }
  return true;
}

}  // namespace Engine::Gpu
