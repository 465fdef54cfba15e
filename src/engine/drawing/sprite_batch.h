#pragma once

#include "engine/drawing/renderer.h"

/// Collects sprites that follow one another with the same material, pass and texture, and draws them together.
namespace Engine::SpriteBatch {

void Add(const SpriteRenderer& renderer, const Material& material, int32_t pass);
void Flush();  ///< Before anything else is drawn.

Bounds BoundsOf(const Sprite& sprite);  ///< In the space of the object that shows it.

}  // namespace Engine::SpriteBatch
