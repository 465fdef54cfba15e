#include "host/render/pipeline/lighting/cookies.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/math/math_utils.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {
namespace {

using Shaders::LightConstants;

bool needsUpdate = true;

int64_t AreaOf(const LightCookies::TexturePtr& texture) {
  return static_cast<int64_t>(texture->Width()) * texture->Height();
}

template <class T>
Engine::Array<T> ArrayOf(const std::vector<T>& items) {
  return Engine::Array<T>(std::span<const T>(items));
}

}  // namespace

void LightCookies::UpdateCookieAtlas() { needsUpdate = true; }
int32_t LightCookies::MaxCookieTileCount() { return GlobalUtils::Device().IsDirectX ? 16 : 4; }

ChannelFormat LightCookies::Setup(Engine::CommandBuffer& commands, const LightData& lights) {
  if (lights.cookieAtlasResolution < 2) return ChannelFormat::None;
  const auto most = static_cast<size_t>(MaxCookieTileCount());
  _indexMap.resize(static_cast<size_t>(VeskoRenderPipeline::MaxVisibleLightsCount()), static_cast<float>(most));
  _matrices.resize(most, Matrix4x4::Identity());
  _places.resize(most);

  TexturePtr mainCookie;
  _worldToMainCookie = Matrix4x4::Identity();
  if (const auto main = lights.GetMainALight(); main && main->RenderLight()) mainCookie = main->RenderLight()->cookie;
  if (mainCookie) {
    const auto main = lights.GetMainALight();
    Matrix4x4 placed = Matrix4x4::Scale({main->CookieScale.x, main->CookieScale.y, 1});
    placed.SetColumn(3, {main->CookieOffset.x, main->CookieOffset.y, 0, 1});
    _worldToMainCookie = placed * MathUtils::Matrices::NDCToUV * MathUtils::Matrices::BoxOrtho *
                         MathUtils::FastInverse(lights.GetMainVLight().toWorld);
  }

  std::vector<TexturePtr> textures;
  std::vector<int32_t> indices;
  std::vector<Drawn> wanted;
  for (int32_t i = 0; i < lights.otherLightsCount && textures.size() < most; ++i) {
    const Engine::VisibleLight& light = lights.GetOtherVLight(i);
    if (light.kind != Engine::LightKind::Spot || !light.light || !light.light->cookie) continue;
    textures.push_back(light.light->cookie);
    indices.push_back(i);
    wanted.push_back({light.light->InstanceId(), light.light->cookie->InstanceId(), i});
  }
  if (!textures.empty()) {
    const Engine::RenderTextureSettings settings{
        .width = lights.cookieAtlasResolution, .height = lights.cookieAtlasResolution};
    const bool isNew =
        NativeUtils::EnsureRenderTexture(_atlas, settings, Engine::FilterMode::Bilinear, Engine::WrapMode::Clamp);
    // Lights change their numbers whenever one enters or leaves the view.
    if (isNew || needsUpdate || wanted != _drawn) DrawAtlas(commands, lights, textures, indices);
    _drawn = std::move(wanted);
  }

  const bool isOn = mainCookie || !textures.empty();
  std::vector<Vector4> indexMap(_indexMap.size() / 4);
  std::memcpy(indexMap.data(), _indexMap.data(), _indexMap.size() * sizeof(float));
  if (isOn) {
    const TexturePtr white = Engine::Texture::White();
    commands.SetGlobalMatrix(LightConstants::WorldToMainCookie, _worldToMainCookie);
    commands.SetGlobalTexture(LightConstants::MainLightCookie, mainCookie ? mainCookie : white);
    commands.SetGlobalTexture(LightConstants::OtherLightCookieAtlas, textures.empty() ? white : TexturePtr(_atlas));
    commands.SetGlobalVectors(LightConstants::OtherLightCookieIndexMap, ArrayOf(indexMap));
    commands.SetGlobalMatrices(LightConstants::WorldToOtherCookie, ArrayOf(_matrices));
    commands.SetGlobalVectors(LightConstants::OtherLightCookieST, ArrayOf(_places));
    commands.SetKeyword(LightConstants::Keywords::LightCookie, true);
  }
  if (GlobalUtils::Device().SupportedConstantBuffer) {
    std::vector<Vector4> all(4 + indexMap.size() + _matrices.size() * 4 + _places.size());
    const auto size = static_cast<int32_t>(all.size() * sizeof(Vector4));
    NativeUtils::EnsureBuffer(_buffer, sizeof(Vector4), static_cast<int32_t>(all.size()), Engine::BufferUse::Constants);
    if (isOn) {
      int32_t end = CollectionsUtils::Copy(_worldToMainCookie, all, 0);
      end += CollectionsUtils::Copy(std::span<const Vector4>(indexMap), all, end);
      end += CollectionsUtils::Copy(std::span<const Matrix4x4>(_matrices), all, end);
      CollectionsUtils::Copy(std::span<const Vector4>(_places), all, end);
      commands.WriteBytes(_buffer, std::as_bytes(std::span(all)));
    }
    commands.SetGlobalConstants(LightConstants::LightCookieCBuffer, _buffer, 0, size);
  }
  return mainCookie ? RenderingUtils::GetChannelFormat(mainCookie->Format()) : ChannelFormat::None;
}

void LightCookies::DrawAtlas(Engine::CommandBuffer& commands, const LightData& lights, std::vector<TexturePtr> textures,
                             std::vector<int32_t> indices) {
  static const Engine::Text kSample = "ComputeCookieAtlas";
  const int32_t size = lights.cookieAtlasResolution;
  SortCookies(textures, indices);
  const std::vector<Rect> places = ComputeCookieAtlasRect(size, size, textures);
  commands.BeginSample(kSample);
  commands.SetTarget(RenderTarget(_atlas), Engine::LoadAction::DontCare);
  commands.ClearTarget(false, true, {1, 1, 1, 1});
  commands.SetKeyword(Shaders::BlitShaderConstants::Keywords::DecodeCookie, true);
  std::ranges::fill(_indexMap, static_cast<float>(MaxCookieTileCount()));
  size_t slot = 0;
  for (size_t i = 0; i < textures.size(); ++i) {
    const Rect& place = places[i];
    if (place.width <= 0) continue;
    commands.SetViewport(place);
    commands.SetGlobalFloat(Shaders::BlitShaderConstants::SourcrFormat,
                            static_cast<float>(RenderingUtils::GetChannelFormat(textures[i]->Format())));
    RenderingUtils::DrawFullScreen(commands, textures[i], RenderingUtils::BlitMaterial(), 0);
    const Engine::VisibleLight& light = lights.GetOtherVLight(indices[i]);
    _indexMap[static_cast<size_t>(indices[i])] = static_cast<float>(slot);
    _matrices[slot] =
        Matrix4x4::Perspective(light.spotAngle, 1, 0.001f, light.range) * MathUtils::FastInverse(light.toWorld);
    _places[slot] = Vector4{place.width, place.height, place.x, place.y} / static_cast<float>(size);
    ++slot;
  }
  commands.SetKeyword(Shaders::BlitShaderConstants::Keywords::DecodeCookie, false);
  commands.EndSample(kSample);
  needsUpdate = false;
}

void LightCookies::SortCookies(std::vector<TexturePtr>& textures, std::vector<int32_t>& lights) {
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
  int32_t x = 0, row = 0, top = 0;
  for (const TexturePtr& texture : textures) {
    const int32_t w = texture->Width(), h = texture->Height();
    if (x + w > width) {
      x = 0;
      row = top;
    }
    if (x + w > width || row + h > height) {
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
  _drawn.clear();
}

}  // namespace Vesko
