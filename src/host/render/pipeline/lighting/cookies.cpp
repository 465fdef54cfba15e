/*
 * Gathers the pictures that lights project and hands them to the shaders. `LightCookies::Setup`
 * fills a fresh `Table`: `PlaceMain` adds the main light's matrix, and `PlaceOthers` chooses
 * spotlights, sorts and places their pictures, has `DrawAtlas` copy them into one texture and
 * notes a slot for each that fits. The table then goes out as single values and, where the device
 * supports it, also as one block of constants. The atlas outlives the call and is drawn again only
 * when its tiles change, when it is new or when `UpdateCookieAtlas` has asked for it.
 */
#include "host/render/pipeline/lighting/cookies.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/math/math_utils.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {
namespace {

using Shaders::LightConstants;

// `DrawAtlas` compares only the ids and places of the pictures, so it can't notice that the
// content of one has changed. This flag makes it draw nevertheless. It belongs to the file and not
// to one `LightCookies`.
bool needsUpdate = true;

int64_t AreaOf(const LightCookies::TexturePtr& texture) {
  // Widens before it multiplies, as 65536 * 65536 would not fit into 32 bits.
  return static_cast<int64_t>(texture->Width()) * texture->Height();
}

template <class T>
Engine::Array<T> ArrayOf(const std::vector<T>& items) {
  return Engine::Array<T>(std::span<const T>(items));
}

}  // namespace

void LightCookies::UpdateCookieAtlas() { needsUpdate = true; }
int32_t LightCookies::MaxCookieTileCount() { return GlobalUtils::Device().IsDirectX ? 16 : 4; }

// Four lights share one vector of the index map, so 32 lights take 8. Each component starts as
// `MaxCookieTileCount()`, one past the last slot, which marks a light without a picture. `places`
// takes its size from `matrices` and so must be declared after it.
LightCookies::Table::Table()
    : indexMap(static_cast<size_t>(VeskoRenderPipeline::MaxVisibleLightsCount()) / 4,
               Vector4{1, 1, 1, 1} * static_cast<float>(MaxCookieTileCount())),
      matrices(static_cast<size_t>(MaxCookieTileCount()), Matrix4x4::Identity()),
      places(matrices.size()) {}

ChannelFormat LightCookies::Setup(Engine::CommandBuffer& commands, const LightData& lights) {
  if (lights.cookieAtlasResolution < 2) return ChannelFormat::None;
  Table table;
  const TexturePtr mainCookie = PlaceMain(lights, table);
  const bool hasOthers = PlaceOthers(commands, lights, table);
  const bool isOn = mainCookie || hasOthers;
  if (isOn) {
    // When only one kind of picture exists, white fills the other name, so that both textures are
    // bound.
    const TexturePtr white = Engine::Texture::White();
    commands.SetGlobalMatrix(LightConstants::WorldToMainCookie, table.worldToMainCookie);
    commands.SetGlobalTexture(LightConstants::MainLightCookie, mainCookie ? mainCookie : white);
    commands.SetGlobalTexture(LightConstants::OtherLightCookieAtlas, hasOthers ? TexturePtr(_atlas) : white);
    commands.SetGlobalVectors(LightConstants::OtherLightCookieIndexMap, ArrayOf(table.indexMap));
    commands.SetGlobalMatrices(LightConstants::WorldToOtherCookie, ArrayOf(table.matrices));
    commands.SetGlobalVectors(LightConstants::OtherLightCookieST, ArrayOf(table.places));
    commands.SetKeyword(LightConstants::Keywords::LightCookie, true);
  }
  if (GlobalUtils::Device().SupportedConstantBuffer) {
    // Counted in vectors, with four for a matrix. With 32 lights and 16 slots that is 4 + 8 + 64 +
    // 16 = 92 vectors, or 1472 bytes.
    std::vector<Vector4> all(4 + table.indexMap.size() + table.matrices.size() * 4 + table.places.size());
    const auto size = static_cast<int32_t>(all.size() * sizeof(Vector4));
    NativeUtils::EnsureBuffer(_buffer, sizeof(Vector4), static_cast<int32_t>(all.size()), Engine::BufferUse::Constants);
    if (isOn) {
      // The parts must follow each other in the order of `Table`, which is how shaders read them.
      // `end` counts vectors: in the example above the parts start at 0, 4, 12 and 76.
      int32_t end = CollectionsUtils::Copy(table.worldToMainCookie, all, 0);
      end += CollectionsUtils::Copy(std::span<const Vector4>(table.indexMap), all, end);
      end += CollectionsUtils::Copy(std::span<const Matrix4x4>(table.matrices), all, end);
      CollectionsUtils::Copy(std::span<const Vector4>(table.places), all, end);
      commands.WriteBytes(_buffer, std::as_bytes(std::span(all)));
    }
    commands.SetGlobalConstants(LightConstants::LightCookieCBuffer, _buffer, 0, size);
  }
  return mainCookie ? RenderingUtils::GetChannelFormat(mainCookie->Format()) : ChannelFormat::None;
}

LightCookies::TexturePtr LightCookies::PlaceMain(const LightData& lights, Table& table) {
  const auto main = lights.GetMainALight();
  // The main light, its render light or the picture can each be absent. The matrix then stays the
  // identity.
  const TexturePtr cookie = main && main->RenderLight() ? main->RenderLight()->cookie : nullptr;
  if (!cookie) return nullptr;
  Matrix4x4 placed = Matrix4x4::Scale({main->CookieScale.x, main->CookieScale.y, 1});
  placed.SetColumn(3, {main->CookieOffset.x, main->CookieOffset.y, 0, 1});
  // Read from right to left: from the world into the light's space, through the box projection to
  // texture coordinates, and last the light's own scale and offset. The offset isn't scaled: 0.5
  // with scale 2 and offset 0.25 becomes 1.25.
  table.worldToMainCookie = placed * MathUtils::Matrices::NDCToUV * MathUtils::Matrices::BoxOrtho *
                            MathUtils::FastInverse(lights.GetMainVLight().toWorld);
  return cookie;
}

bool LightCookies::PlaceOthers(Engine::CommandBuffer& commands, const LightData& lights, Table& table) {
  std::vector<TexturePtr> textures;
  std::vector<int32_t> indices;
  // Stops once there are as many pictures as slots, so later spotlights go without one even if a
  // chosen picture turns out not to fit.
  for (int32_t i = 0; i < lights.otherLightsCount && textures.size() < table.places.size(); ++i) {
    const Engine::VisibleLight& light = lights.GetOtherVLight(i);
    if (light.kind != Engine::LightKind::Spot || !light.light || !light.light->cookie) continue;
    textures.push_back(light.light->cookie);
    indices.push_back(i);
  }
  if (textures.empty()) return false;
  const int32_t size = lights.cookieAtlasResolution;
  // `indices` must move along with `textures`, because it is the only link from a picture back to
  // its light.
  SortCookies(textures, indices);
  const std::vector<Rect> places = ComputeCookieAtlasRect(size, size, textures);
  DrawAtlas(commands, size, textures, places);

  // Counts only pictures that found a place, so the slots have no gaps and may fall behind `i`.
  size_t slot = 0;
  for (size_t i = 0; i < textures.size(); ++i) {
    const Rect& place = places[i];
    if (place.width <= 0) continue;
    // The light's number picks a vector and a component in it: light 6 goes to vector 1, component
    // 2, which is z.
    const auto number = static_cast<size_t>(indices[i]);
    const Engine::VisibleLight& light = lights.GetOtherVLight(indices[i]);
    (&table.indexMap[number / 4].x)[number % 4] = static_cast<float>(slot);
    // Projects from the light through its cone, with the range as the far plane.
    table.matrices[slot] =
        Matrix4x4::Perspective(light.spotAngle, 1, 0.001f, light.range) * MathUtils::FastInverse(light.toWorld);
    // Turns pixels into fractions of the atlas, the size first and then the offset. A tile of 256
    // at x = 512, y = 0 in an atlas of 1024 becomes {0.25, 0.25, 0.5, 0}.
    table.places[slot] = Vector4{place.width, place.height, place.x, place.y} / static_cast<float>(size);
    ++slot;
  }
  return true;
}

void LightCookies::DrawAtlas(Engine::CommandBuffer& commands, int32_t size, std::span<const TexturePtr> textures,
                             std::span<const Rect> places) {
  static const Engine::Text kSample = "ComputeCookieAtlas";
  const bool isNew = NativeUtils::EnsureRenderTexture(
      _atlas, Engine::RenderTextureSettings{.width = size, .height = size}, Engine::FilterMode::Bilinear,
      Engine::WrapMode::Clamp);
  std::vector<Tile> wanted;
  for (size_t i = 0; i < textures.size(); ++i) wanted.push_back({textures[i]->InstanceId(), places[i]});
  if (!isNew && !needsUpdate && wanted == _drawn) return;

  commands.BeginSample(kSample);
  commands.SetTarget(RenderTarget(_atlas), Engine::LoadAction::DontCare);
  commands.ClearTarget(false, true, {1, 1, 1, 1});
  // Switched off again after the loop, so that later draws don't decode as well.
  commands.SetKeyword(Shaders::BlitShaderConstants::Keywords::DecodeCookie, true);
  for (size_t i = 0; i < textures.size(); ++i) {
    if (places[i].width <= 0) continue;
    // The viewport confines the full-screen draw to the tile of this picture.
    commands.SetViewport(places[i]);
    commands.SetGlobalFloat(Shaders::BlitShaderConstants::SourcrFormat,
                            static_cast<float>(RenderingUtils::GetChannelFormat(textures[i]->Format())));
    RenderingUtils::DrawFullScreen(commands, textures[i], RenderingUtils::BlitMaterial(), 0);
  }
  commands.SetKeyword(Shaders::BlitShaderConstants::Keywords::DecodeCookie, false);
  commands.EndSample(kSample);
  // Noted only after the drawing is recorded, so that `_drawn` describes what the atlas holds.
  _drawn = std::move(wanted);
  needsUpdate = false;
}

void LightCookies::SortCookies(std::vector<TexturePtr>& textures, std::vector<int32_t>& lights) {
  // Quadratic, but `PlaceOthers` passes at most 16 pictures. Areas 256², 128² and 64² of lights 0,
  // 3 and 5 end as 64², 128² and 256² of lights 5, 3 and 0. Equal areas may change their order,
  // yet the same input always gives the same result, so the tiles compare equal from frame to
  // frame.
  for (size_t p = 0; p < textures.size(); ++p) {
    for (size_t q = p + 1; q < textures.size(); ++q) {
      if (AreaOf(textures[q]) >= AreaOf(textures[p])) continue;
      std::swap(textures[p], textures[q]);
      std::swap(lights[p], lights[q]);
    }
  }
}

std::vector<Rect> LightCookies::ComputeCookieAtlasRect(int32_t width, int32_t height,
                                                       std::span<const TexturePtr> textures) {
  std::vector<Rect> places;
  // `row` is where the current row begins and `top` is the furthest extent so far, where the next
  // one will begin. In an atlas of 512, squares of 64, 256 and 256 land at (0, 0), (64, 0) and (0,
  // 256), the last because 320 + 256 exceeds 512.
  int32_t x = 0, row = 0, top = 0;
  for (const TexturePtr& texture : textures) {
    const int32_t w = texture->Width(), h = texture->Height();
    if (x + w > width) {
      x = 0;
      row = top;
    }
    if (x + w > width || row + h > height) {
      // The empty rectangle keeps the places in step with the textures; callers recognise it by
      // its width of 0. Later pictures are still tried.
      places.emplace_back();
      continue;
    }
    places.push_back({static_cast<float>(x), static_cast<float>(row), static_cast<float>(w), static_cast<float>(h)});
    x += w;
    top = std::max(top, row + h);
  }
  return places;
}

void LightCookies::Dispose() {
  NativeUtils::ReleaseRenderTexture(_atlas);
  NativeUtils::ReleaseBuffer(_buffer);
  // The note must go with the atlas, or it would describe a texture that has been released.
  _drawn.clear();
}

}  // namespace Vesko
