#pragma once

#include "host/render/pipeline/rendering_data.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {

/// The pictures that lights project: one of the main light, and those of spotlights in a common texture.
class LightCookies {
 public:
  static void UpdateCookieAtlas();  ///< Has the common texture drawn anew.
  static int32_t MaxCookieTileCount();

  /// Returns the format of the main light's picture, or `None`.
  ChannelFormat Setup(Engine::CommandBuffer& commands, const LightData& lights);
  void Dispose();

  using TexturePtr = std::shared_ptr<Engine::Texture>;
  /// Sorts pictures by their area, the smallest first, together with the numbers of their lights.
  static void SortCookies(std::vector<TexturePtr>& textures, std::vector<int32_t>& lights);
  /// Places pictures in rows, in their order. What doesn't fit gets an empty rectangle.
  static std::vector<Rect> ComputeCookieAtlasRect(int32_t width, int32_t height, std::span<const TexturePtr> textures);

 private:
  struct Drawn {
    int32_t light;
    int32_t cookie;
    int32_t index;
    friend bool operator==(const Drawn&, const Drawn&) = default;
  };
  void DrawAtlas(Engine::CommandBuffer& commands, const LightData& lights, std::vector<TexturePtr> textures,
                 std::vector<int32_t> indices);

  Matrix4x4 _worldToMainCookie = Matrix4x4::Identity();
  RenderTexturePtr _atlas;
  GpuBufferPtr _buffer;
  std::vector<Drawn> _drawn;         // what the atlas shows
  std::vector<float> _indexMap;      // the slot of each other light, or `MaxCookieTileCount` for none
  std::vector<Matrix4x4> _matrices;  // of each slot
  std::vector<Vector4> _places;      // in the atlas
};

}  // namespace Vesko
