#include "host/render/art/image_effects.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"

namespace LumoraPostProcessing {
namespace {

using Engine::Graphics;
using Engine::RenderTexture;
using Engine::Vector2;

TargetPtr BorrowLike(const TargetPtr& source, int32_t width, int32_t height) {
  return RenderTexture::Borrow(std::max(width, 1), std::max(height, 1), 0, source->Format());
}

/// Draws the picture through a pass into another one of the same size, and gives the old one back.
void Through(TargetPtr& picture, const MaterialPtr& material, int32_t pass) {
  TargetPtr next = BorrowLike(picture, picture->Width(), picture->Height());
  Graphics::Blit(picture, next, material, pass);
  RenderTexture::Return(picture);
  picture = std::move(next);
}

struct BlurSettings {
  int32_t steps;
  float spread;
  int32_t iterations;
  TexturePtr mask;
};

/// The blur of `MaskBlurEffect` and `FrameBlurEffect`.
void BlurTwoWays(const TargetPtr& source, const TargetPtr& target, const MaterialPtr& material,
                 const BlurSettings& settings) {
  const int32_t steps = std::clamp(settings.steps, 0, 16);
  TargetPtr picture = BorrowLike(source, source->Width() >> steps, source->Height() >> steps);
  Graphics::Blit(source, picture);
  for (int32_t i = 0; i < settings.iterations; ++i) {
    material->SetFloat("_BlurSize", settings.spread / static_cast<float>(1 << steps) + static_cast<float>(i));
    Through(picture, material, 0);
    Through(picture, material, 1);
  }
  if (settings.mask) {
    material->SetTexture("_MaskTex", settings.mask);
    material->SetTexture("_BlurTex", picture);
    Graphics::Blit(source, target, material, 2);
  } else {
    Graphics::Blit(picture, target);
  }
  RenderTexture::Return(picture);
}

/// Takes over the static values of an effect's class, or sets them.
template <class T>
void Follow(T& effect) {
  effect.DownSampleNum = T::ChangeValue;
  effect.BlurSpreadSize = T::ChangeValue2;
  effect.BlurIterations = T::ChangeValue3;
}
template <class T>
void Lead(const T& effect) {
  T::ChangeValue = effect.DownSampleNum;
  T::ChangeValue2 = effect.BlurSpreadSize;
  T::ChangeValue3 = effect.BlurIterations;
}

}  // namespace

MaterialPtr PostEffectBase::GenerateMaterial(const ShaderPtr& shader) {
  if (!shader || !shader->IsSupported()) return nullptr;
  auto material = std::make_shared<Engine::Material>(shader);
  material->hideFlags = Object::kHideAndDontSave;
  return material;
}
const MaterialPtr& PostEffectBase::Material() {
  if (!_material) _material = GenerateMaterial(shader);
  return _material;
}

void RadialBlurEffect::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  const MaterialPtr material = Material();
  if (!material) return Graphics::Blit(source, target);
  const int32_t steps = std::clamp(downSampleFactor, 0, 16);
  TargetPtr picture = BorrowLike(source, source->Width() >> steps, source->Height() >> steps);
  Graphics::Blit(source, picture);
  material->SetFloat("_BlurIteration", static_cast<float>(iteration));
  material->SetFloat("_BlurFactor", blurFactor);
  material->SetVector("_BlurCenter", {blurCenter.x, blurCenter.y, 0, 0});
  Through(picture, material, 0);
  material->SetTexture("_BlurTex", picture);
  material->SetFloat("_LerpFactor", lerpFactor);
  Graphics::Blit(source, target, material, 1);
  RenderTexture::Return(picture);
}

void MaskBlurEffect::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  if (!_blurMaterial) _blurMaterial = PostEffectBase::GenerateMaterial(BlurShader);
  if (!_blurMaterial) return Graphics::Blit(source, target);
  BlurTwoWays(source, target, _blurMaterial,
              {DownSampleNum, BlurSpreadSize, BlurIterations,
               !isMask   ? nullptr
               : MaskTex ? MaskTex
                         : Engine::Texture::White()});
}

void MaskBlurEffect_Layer::OnStart() {
  Lead(*this);
  BlurShader = Engine::Shader::Find("Lumora/ScreenEffects/MaskBlurEffect3");
}
void MaskBlurEffect_Layer::OnUpdate() { Follow(*this); }

void RapidBlurEffect::OnStart() {
  Lead(*this);
  CurShader = Engine::Shader::Find("Lumora/ScreenEffects/RapidBlurEffect");
}
void RapidBlurEffect::OnUpdate() { Follow(*this); }

void RapidBlurEffect::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  if (!_curMaterial) _curMaterial = PostEffectBase::GenerateMaterial(CurShader);
  if (!_curMaterial) return Graphics::Blit(source, target);
  const int32_t steps = std::clamp(DownSampleNum, 0, 16);
  const float spread = BlurSpreadSize / static_cast<float>(1 << steps);
  _curMaterial->SetFloat("_DownSampleValue", spread);
  source->SetFilter(Engine::FilterMode::Bilinear);
  TargetPtr picture = BorrowLike(source, source->Width() >> steps, source->Height() >> steps);
  Graphics::Blit(source, picture, _curMaterial, 0);
  for (int32_t i = 0; i < BlurIterations; ++i) {
    _curMaterial->SetFloat("_DownSampleValue", spread + static_cast<float>(i));
    Through(picture, _curMaterial, 1);
    Through(picture, _curMaterial, 2);
  }
  _curMaterial->SetTexture("_MaskTex", MaskTex);
  _curMaterial->SetTexture("_BlurTex", picture);
  Graphics::Blit(source, target, _curMaterial, 3);
  RenderTexture::Return(picture);
}

void Blur::OnStart() {
  if (!blurShader || !blurShader->IsSupported()) SetEnabled(false);
}
void Blur::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  if (!_material) _material = PostEffectBase::GenerateMaterial(blurShader);
  if (!_material) return Graphics::Blit(source, target);
  const auto taps = [&](const TargetPtr& from, const TargetPtr& to, float away) {
    Graphics::BlitFourTaps(from, to, _material, {{-away, -away}, {-away, away}, {away, away}, {away, -away}});
  };
  const int32_t divisor = std::max(DownSample, 1);
  TargetPtr picture = BorrowLike(source, source->Width() / divisor, source->Height() / divisor);
  taps(source, picture, 1);
  for (int32_t i = 0; i < iterations; ++i) {
    TargetPtr next = BorrowLike(picture, picture->Width(), picture->Height());
    taps(picture, next, 0.5f + static_cast<float>(i) * blurSpread);
    RenderTexture::Return(picture);
    picture = std::move(next);
  }
  Graphics::Blit(picture, target);
  RenderTexture::Return(picture);
}

void FrameBlurEffect::OnEnable() { SetRenderTextureBlur(); }
void FrameBlurEffect::OnDisable() { _destRT = _sourceRT = nullptr; }

void FrameBlurEffect::SetRenderTextureBlur() {
  if (!BlurShader) Engine::Console::Error("BlurShader必须设置值");
  _material = PostEffectBase::GenerateMaterial(BlurShader);
  const int32_t width = Engine::Screen::Width(), height = Engine::Screen::Height(),
                divisor = std::max(DownSampleNum, 1);
  _sourceRT = std::make_shared<RenderTexture>(width, height, 24);
  _destRT = std::make_shared<RenderTexture>(std::max(width / divisor, 1), std::max(height / divisor, 1), 24);
  for (const auto& camera : BlurCameras) {
    if (!camera) continue;
    camera->target = _sourceRT;
    camera->Render();
  }
  if (FrameBlurMaterial) FrameBlurMaterial->SetMainTexture(OnRenderTexBlur(_sourceRT));
  CreatBackground();
  for (const auto& camera : BlurCameras) {
    if (!camera) continue;
    camera->target = nullptr;
    if (isDisableBlurCam) camera->SetEnabled(false);
  }
}

TargetPtr FrameBlurEffect::OnRenderTexBlur(const TargetPtr& sourceRT) {
  if (_material) {
    BlurTwoWays(
        sourceRT, _destRT, _material, {DownSampleNum, BlurSpreadSize, BlurIterations, isMask ? MaskTex : nullptr});
  }
  return _destRT;
}

void FrameBlurEffect::CreatBackground() {
  if (!TargetCam) return;
  const Engine::Ref<Engine::Transform> wall = GetTransform(), eye = TargetCam->GetTransform();
  wall->SetLocalPosition({});
  const float distance = TargetCam->farPlane - len;
  const float half = TargetCam->orthographic ? TargetCam->orthographicSize
                                             : distance * std::tan(TargetCam->fieldOfView * 0.5f * 0.017453292f);
  wall->SetPosition(eye->Position() + eye->Forward() * distance);
  wall->SetRotation(eye->Rotation());
  const Engine::Vector3 above = wall->Parent() ? wall->Parent()->WorldScale() : Engine::Vector3{1, 1, 1};
  const float height = 2 * half;
  const float width =
      height * static_cast<float>(TargetCam->PixelWidth()) / static_cast<float>(TargetCam->PixelHeight());
  wall->SetLocalScale({width / above.x, height / above.y, 1 / above.z});
}

}  // namespace LumoraPostProcessing
