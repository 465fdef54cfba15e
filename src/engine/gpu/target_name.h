#pragma once

#include "engine/gpu/render_texture.h"

namespace Engine {

/// Names the texture that a command reads or draws into: a given texture, a temporary or global one by its property id,
/// the target of the camera that is being drawn, or the active target. An id is looked up when the command runs, first
/// among the temporary textures, then among the global ones.
struct TargetName {
  enum class Kind : uint8_t { None, Texture, Id, Camera, Active };

  TargetName() = default;
  TargetName(std::nullptr_t) {}
  TargetName(std::shared_ptr<Engine::Texture> named) : kind(Kind::Texture), texture(std::move(named)) {}
  TargetName(std::shared_ptr<RenderTexture> named) : TargetName(std::shared_ptr<Engine::Texture>(std::move(named))) {}
  explicit TargetName(int32_t propertyId) : kind(Kind::Id), id(propertyId) {}
  static TargetName Camera() { return TargetName(Kind::Camera); }
  static TargetName Active() { return TargetName(Kind::Active); }

  friend bool operator==(const TargetName&, const TargetName&) = default;

  Kind kind = Kind::None;
  int32_t id = 0;
  std::shared_ptr<Engine::Texture> texture;

 private:
  explicit TargetName(Kind special) : kind(special) {}
};

/// What happens to a target's content when drawing into it begins. `StoreAction` says the same for the end.
enum class LoadAction { Load, Clear, DontCare };
enum class StoreAction { Store, DontCare };  ///< Even `DontCare` keeps the content, because overlays rely on it.

}  // namespace Engine
