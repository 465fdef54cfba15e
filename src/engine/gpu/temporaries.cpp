/*
 * Lends render textures by property id and keeps them in one map until they are released. While an
 * id is taken, its texture is normally the global texture of that id as well.
 */
#include "engine/gpu/temporaries.h"

#include <map>

#include "engine/gpu/graphics.h"

namespace Engine::Gpu::Temporaries {
namespace {

std::map<int32_t, std::shared_ptr<RenderTexture>>& Taken() {
  static auto& taken = *new std::map<int32_t, std::shared_ptr<RenderTexture>>();
  return taken;
}

}  // namespace

void Get(int32_t id, const RenderTextureSettings& settings, FilterMode filter) {
  // Gives back what the id held before, since the map has one place for each id.
  Release(id);
  auto texture = RenderTexture::Borrow(settings);
  texture->SetFilter(filter);
  Graphics::SetGlobalTexture(id, texture);
  Taken()[id] = std::move(texture);
}

void Release(int32_t id) {
  const auto found = Taken().find(id);
  if (found == Taken().end()) return;
  // Another texture may have been set under this id since, and that one stays.
  if (Graphics::GetGlobalTexture(id) == found->second) Graphics::SetGlobalTexture(id, nullptr);
  RenderTexture::Return(found->second);
  Taken().erase(found);
}

std::shared_ptr<RenderTexture> Find(int32_t id) {
  const auto found = Taken().find(id);
  return found == Taken().end() ? nullptr : found->second;
}

void ReleaseAll() {
  while (!Taken().empty()) Release(Taken().begin()->first);
}

}  // namespace Engine::Gpu::Temporaries
