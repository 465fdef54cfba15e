/*
 * Gathers the quads of successive sprites in one shared `batch` and draws them with a single call.
 * `Add` flushes by itself when material, pass or texture changes; whoever draws something else or
 * changes the drawing state must call `Flush` first.
 */
#include "engine/drawing/sprite_batch.h"

#include "engine/drawing/stock.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/full_size.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/quad_stream.h"

namespace Engine::SpriteBatch {
namespace {

struct {
  // Null when nothing is being collected. It is only borrowed, so the material must live until the
  // next `Flush`.
  const Material* material = nullptr;
  int32_t pass = 0;
  const Texture* texture = nullptr;
  // Keeps the texture alive until the quads that show it are drawn.
  std::shared_ptr<Texture> held;
  Gpu::QuadStream quads;
} batch;

/// The engine's own shader shows a picture as it is, unless the material places it. Others may read it anywhere, and as small
/// as they like.
bool IsFullSize() {
  static const int32_t kMainPlace = Shader::PropertyId("_MainTex_ST");
  return batch.material->GetShader() == Stock::Sprites()->GetShader() &&
         !batch.material->Properties().FindRaw(kMainPlace) &&
         Gpu::FullSize::IsShown(batch.quads.Vertices(), 4, {&batch.held, 1});
}

}  // namespace

// Pivot and size are in pixels: a 64 by 32 picture with pivot (32, 16) and 32 pixels per unit
// reaches from (-1, -0.5) to (1, 0.5).
Bounds BoundsOf(const Sprite& sprite) {
  const Rect& rect = sprite.GetRect();
  const Vector2 &pivot = sprite.Pivot(), size = rect.Size() / sprite.PixelsPerUnit();
  const Vector2 min = -pivot / sprite.PixelsPerUnit();
  return Bounds::FromCorners({min.x, min.y, 0}, {min.x + size.x, min.y + size.y, 0});
}

void Add(const SpriteRenderer& renderer, const Material& material, int32_t pass) {
  const Sprite& sprite = *renderer.sprite;
  const auto& texture = sprite.GetTexture();
  if (batch.material != &material || batch.pass != pass || batch.texture != texture.get()) {
    Flush();
    batch.material = &material;
    batch.pass = pass;
    batch.texture = texture.get();
    batch.held = texture;
  }
  const Bounds bounds = BoundsOf(sprite);
  const Vector3 min = bounds.Min(), max = bounds.Max();
  Rect uv = sprite.UvRect();
  // Starts at the far edge and runs backwards: x 0.25 and width 0.5 become 0.75 and -0.5, so the
  // left corners read 0.75 and the right ones 0.25.
  if (renderer.flipX) uv = {uv.x + uv.width, uv.y, -uv.width, uv.height};
  if (renderer.flipY) uv = {uv.x, uv.y + uv.height, uv.width, -uv.height};
  const Matrix4x4& place = renderer.GetTransform()->ToWorld();
  const Color32 color = ToColor32(renderer.color);
  // Corners go to world space here, so sprites with different transforms can share one draw, and
  // `Flush` passes the identity matrix.
  batch.quads.Add({{place.TransformPoint({min.x, min.y, 0}), {uv.x, uv.y}, color},
                   {place.TransformPoint({min.x, max.y, 0}), {uv.x, uv.y + uv.height}, color},
                   {place.TransformPoint({max.x, max.y, 0}), {uv.x + uv.width, uv.y + uv.height}, color},
                   {place.TransformPoint({max.x, min.y, 0}), {uv.x + uv.width, uv.y}, color}});
}

void Flush() {
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex");
  if (!batch.material || batch.quads.IsEmpty()) return;
  // The texture goes into a block of its own, which leaves the shared material unchanged.
  Gpu::PropertyBlock own;
  own.SetTexture(kMainTexture, batch.held);
  const bool isFullSize = IsFullSize();
  if (Gpu::UsePass(*batch.material, batch.pass, {Matrix4x4::Identity(), &own, isFullSize})) batch.quads.Draw();
  // The batch is emptied even when the pass couldn't be used. A null material makes the next `Add`
  // start afresh.
  batch.held = nullptr;
  batch.quads.Clear();
  batch.material = nullptr;
}

}  // namespace Engine::SpriteBatch
