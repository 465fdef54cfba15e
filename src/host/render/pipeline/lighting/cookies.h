#pragma once

#include "host/render/pipeline/rendering_data.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {

/// The pictures that lights project: one of the main light, and those of spotlights in a common texture.
class LightCookies {
 public:
  static void UpdateCookieAtlas();  ///< Has the common texture drawn anew, which is dear.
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
  /// What shaders know of the pictures while one camera is drawn, in the order in which they read it.
  struct Table {
    Table();
    Matrix4x4 worldToMainCookie = Matrix4x4::Identity();
    std::vector<Vector4> indexMap;    // the slot of each other light, or `MaxCookieTileCount` for none
    std::vector<Matrix4x4> matrices;  // of each slot
    std::vector<Vector4> places;      // in the atlas
  };
  struct Tile {
    int32_t cookie;
    Rect place;
    friend bool operator==(const Tile&, const Tile&) = default;
  };
  static TexturePtr PlaceMain(const LightData& lights, Table& table);
  /// Returns false when no spotlight has a picture.
  bool PlaceOthers(Engine::CommandBuffer& commands, const LightData& lights, Table& table);
  /// Does nothing while the atlas shows the same already.
  void DrawAtlas(Engine::CommandBuffer& commands, int32_t size, std::span<const TexturePtr> textures,
                 std::span<const Rect> places);

  RenderTexturePtr _atlas;
  GpuBufferPtr _buffer;
  std::vector<Tile> _drawn;  // what the atlas shows
};

}  // namespace Vesko
