/*
 * Turns picture files into textures and sprites. DecodeTexture unpacks the pixels, while
 * DecodeSprite unpacks nothing: it asks for the texture with the same key and lays a sprite over
 * the whole of it, so both assets share one picture. Both read the same settings, each using its
 * own part of them. The two adders at the end register the decoders for the same file endings.
 */
#include "engine/gpu/sprite.h"

#include <algorithm>

#include "engine/content/asset_format.h"
#include "engine/content/stored_document.h"
#include "engine/core/console.h"
#include "engine/gpu/texture.h"

namespace Engine {
namespace {

/// Settings refer to no other assets.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

/// The usual settings when there are none, or when the file is no JSON.
SpriteSettings SettingsOf(const AssetFormat::File& file, bool logsError) {
  // Stays null when reading fails or yields no settings object, and the last line then gives the
  // defaults.
  std::shared_ptr<SpriteSettings> settings;
  if (!file.settings) return {};
  try {
    const StoredDocument document(ViewOf(file.settings), file.key.String() + ".settings");
    settings = document.MakeObject(TypeOf<SpriteSettings>(), NoAssets()).As<std::shared_ptr<SpriteSettings>>();
  } catch (const FormatException& error) {
    // DecodeTexture passes true and DecodeSprite false, so a broken settings file that both read
    // is reported by only one of them.
    if (logsError) Console::Error(error.Message());
  }
  return settings ? *settings : SpriteSettings();
}

/// A picture file is a texture, and a sprite of all of it, unless the settings beside it say more. Both are read in the
/// background.
AssetFormat::Decoded DecodeTexture(const AssetFormat::File& file) {
  const SpriteSettings settings = SettingsOf(file, true);
  // The sides of a frame are squeezed in one direction, and a smaller version would be blurred in both.
  const bool hasMipmaps = settings.mipmaps && settings.border == Vector4{};
  // With false for release the texture stays readable: once the device has the pixels they leave
  // main memory, and Texture::Pixels fetches them back on demand.
  auto texture = Texture::Decode(file.content, false, Texture::kMostPixels, hasMipmaps);
  if (!texture) {
    throw FormatException(fmt::format("{} is no whole PNG or JPEG file with at most 8192 by 8192 pixels.", file.key));
  }
  texture->SetName(file.key);
  texture->SetWrap(settings.wrap);
  texture->SetFilter(settings.filter);
  // Both functions hold the same texture. Each call of sendPart copies one strip and returns true
  // while more is left.
  return {.finish = [texture](const IAssetSource&) -> Value { return texture; },
          .sendPart = [texture] { return texture->SendStrip(); }};
}

AssetFormat::Decoded DecodeSprite(const AssetFormat::File& file) {
  AssetFormat::Decoded decoded;
  // The key is the sprite's own, but the type differs, so this names the texture made of the same
  // file.
  decoded.needs = {{file.key, &TypeOf<Texture>()}};
  // The settings are read here, while the capture is made, and not when finish runs.
  decoded.finish = [key = file.key, settings = SettingsOf(file, false)](const IAssetSource& source) -> Value {
    const auto texture = source.Load(key, TypeOf<Texture>(), key).As<std::shared_ptr<Texture>>();
    if (!texture) return {};
    const Rect whole{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    // Zero, negative numbers and NaN all fail this comparison and become the default of 100,
    // because Sprite::Create throws on them.
    const float scale = settings.pixelsPerUnit > 0 ? settings.pixelsPerUnit : SpriteSettings().pixelsPerUnit;
    auto sprite = Sprite::Create(texture, whole, settings.pivot, scale, settings.border);
    sprite->SetName(key);
    return sprite;
  };
  return decoded;
}

// Must stand before the adders: objects at this level are constructed from top to bottom within a
// file, and both adders read the list.
const std::vector<std::string_view> kPictures{".png", ".jpg", ".jpeg"};
const AssetFormat::Adder textures({.type = &TypeOf<Texture>(), .endings = kPictures, .decode = &DecodeTexture});
const AssetFormat::Adder sprites(
    {.type = &TypeOf<Sprite>(), .endings = kPictures, .decode = &DecodeSprite, .settings = &TypeOf<SpriteSettings>()});

}  // namespace

// A null texture gives a null sprite here, whereas the longer Create throws.
std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture) {
  if (!texture) return nullptr;
  const Rect whole{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
  return Create(std::move(texture), whole, {0.5f, 0.5f});
}
std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, const Rect& rect, const Vector2& pivot,
                                       float pixelsPerUnit, const Vector4& border) {
  if (!texture) throw ArgumentNullException("texture");
  // Written as a negation so that NaN is refused, too.
  if (!(pixelsPerUnit > 0)) throw ArgumentOutOfRangeException("pixelsPerUnit");
  auto sprite = std::make_shared<Sprite>();
  sprite->_texture = std::move(texture);
  sprite->_rect = rect;
  // Turns parts into pixels, counted from the corner of the rectangle and not of the texture: a
  // pivot of 0.5, 0.5 in a rectangle of 64 by 32 becomes 32, 16.
  sprite->_pivot = {pivot.x * rect.width, pivot.y * rect.height};
  sprite->_pixelsPerUnit = pixelsPerUnit;
  sprite->_border = border;
  return sprite;
}

// Divides by the texture's present size. A rectangle at 64, 0 of 64 by 128 pixels in a texture of
// 256 by 128 gives 0.25, 0, 0.25, 1. Without a texture it is the full range.
Rect Sprite::UvRect() const {
  if (!_texture) return {0, 0, 1, 1};
  const auto width = static_cast<float>(_texture->Width()), height = static_cast<float>(_texture->Height());
  return {_rect.x / width, _rect.y / height, _rect.width / width, _rect.height / height};
}

// Searches from the front on each call, passing over empty entries. Of several sprites with one
// name, the first is found.
std::shared_ptr<Sprite> SpriteAtlas::GetSprite(std::string_view name) const {
  const auto found =
      std::ranges::find_if(sprites, [&](const auto& sprite) { return sprite && sprite->Name() == name; });
  return found == sprites.end() ? nullptr : *found;
}

}  // namespace Engine
