/*
 * Blurs a camera's finished picture in four image effects, and for a wall behind a view blurs one
 * capture of several cameras. The image effects shrink the source into a borrowed texture, run
 * shader passes that swap this texture for a fresh one, and write the result to the target.
 * Whatever is borrowed must be returned before the method ends. Materials are made at the first
 * draw, and without one the source is copied unchanged, so the camera still shows a picture.
 */
#include "host/render/art/image_effects.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/screen.h"
#include "engine/math/angles.h"
#include "engine/scene/scene_object.h"

namespace LumoraPostProcessing {
namespace {

using Engine::Graphics;
using Engine::RenderTexture;

constexpr int32_t kMostRounds = 64;  // a scene may ask for any number

/// A texture for the same picture in a smaller size.
TargetPtr BorrowLike(const TargetPtr& source, int32_t divisor) {
  // Integer division would turn a side of 1 into 0 at divisor 2, so each side stays at least one
  // pixel.
  return RenderTexture::Borrow(
      std::max(source->Width() / divisor, 1), std::max(source->Height() / divisor, 1), 0, source->Format());
}
/// The number by which the picture's size is divided after this many halvings.
int32_t DivisorOf(int32_t steps) { return 1 << std::clamp(steps, 0, 16); }

/// Draws the picture through a pass into another one of the same size, and gives the old one back.
void Through(TargetPtr& picture, const MaterialPtr& material, int32_t pass) {
  // A pass can't read and write the same texture, so both exist during the draw. The old one is
  // returned here, so the argument must be a borrowed texture and not the camera's source.
  TargetPtr next = BorrowLike(picture, 1);
  Graphics::Blit(picture, next, material, pass);
  RenderTexture::Return(picture);
  picture = std::move(next);
}

// An empty mask makes the blur cover the whole picture and skips the pass that mixes in the sharp
// source.
struct BlurSettings {
  int32_t steps;
  float spread;
  int32_t iterations;
  TexturePtr mask;
};

/// The blur of `MaskBlurEffect` and `FrameBlurEffect`.
void BlurTwoWays(const TargetPtr& source, const TargetPtr& target, const MaterialPtr& material,
                 const BlurSettings& settings) {
  // Three steps give 1 << 3 = 8, so a picture of 1920 x 1080 is blurred at 240 x 135. Negative
  // steps count as none.
  const int32_t divisor = DivisorOf(settings.steps);
  TargetPtr picture = BorrowLike(source, divisor);
  Graphics::Blit(source, picture);
  for (int32_t i = 0; i < std::min(settings.iterations, kMostRounds); ++i) {
    // The reach grows by one each round: spread 3 at divisor 4 gives 0.75, then 1.75, then 2.75.
    // It is set before both passes so that the two directions blur equally far.
    material->SetFloat("_BlurSize", settings.spread / static_cast<float>(divisor) + static_cast<float>(i));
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
  // This runs each frame, so a value written to a single instance lasts only until its next
  // update. Lasting changes go through the static values.
  effect.DownSampleNum = T::ChangeValue;
  effect.BlurSpreadSize = T::ChangeValue2;
  effect.BlurIterations = T::ChangeValue3;
}
template <class T>
void Lead(const T& effect) {
  // Must come before the first `Follow`, which would otherwise replace the instance's own settings
  // with whatever the class holds.
  T::ChangeValue = effect.DownSampleNum;
  T::ChangeValue2 = effect.BlurSpreadSize;
  T::ChangeValue3 = effect.BlurIterations;
}

}  // namespace

// Callers must expect an empty result. It is static so that effects that don't derive from this
// base can use it too.
MaterialPtr PostEffectBase::GenerateMaterial(const ShaderPtr& shader) {
  if (!shader || !shader->IsSupported()) return nullptr;
  auto material = std::make_shared<Engine::Material>(shader);
  material->hideFlags = Object::kHideAndDontSave;
  return material;
}
// A failed attempt isn't remembered, so a shader that is assigned later still works. Once a
// material exists, changing the shader has no effect on it.
const MaterialPtr& PostEffectBase::Material() {
  if (!_material) _material = GenerateMaterial(shader);
  return _material;
}

void RadialBlurEffect::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  const MaterialPtr material = Material();
  if (!material) return Graphics::Blit(source, target);
  TargetPtr picture = BorrowLike(source, DivisorOf(downSampleFactor));
  Graphics::Blit(source, picture);
  material->SetFloat("_BlurIteration", static_cast<float>(iteration));
  material->SetFloat("_BlurFactor", blurFactor);
  material->SetVector("_BlurCenter", {blurCenter.x, blurCenter.y, 0, 0});
  // Pass 0 makes the blurred picture; pass 1 then mixes it with the sharp source, which is why the
  // source is drawn again below.
  Through(picture, material, 0);
  material->SetTexture("_BlurTex", picture);
  material->SetFloat("_LerpFactor", lerpFactor);
  Graphics::Blit(source, target, material, 1);
  RenderTexture::Return(picture);
}

void MaskBlurEffect::OnRenderImage(const TargetPtr& source, const TargetPtr& target) {
  if (!_blurMaterial) _blurMaterial = PostEffectBase::GenerateMaterial(BlurShader);
  if (!_blurMaterial) return Graphics::Blit(source, target);
  // With masking on but no texture, a white mask stands in, so the picture is blurred everywhere
  // through the masking pass. Only with masking off is the mask empty.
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
  const int32_t divisor = DivisorOf(DownSampleNum);
  // Dividing by the shrink factor keeps the reach in proportion to the smaller picture: 3 at
  // divisor 4 becomes 0.75.
  const float spread = BlurSpreadSize / static_cast<float>(divisor);
  TargetPtr picture = BorrowLike(source, divisor);
  source->SetFilter(Engine::FilterMode::Bilinear);
  _curMaterial->SetFloat("_DownSampleValue", spread);
  // Unlike in `BlurTwoWays`, shrinking is a shader pass of its own, so the two directions are
  // passes 1 and 2, and the masked mix is pass 3.
  Graphics::Blit(source, picture, _curMaterial, 0);
  for (int32_t i = 0; i < std::min(BlurIterations, kMostRounds); ++i) {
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
  // Here the number divides the size directly and doesn't count halvings: 3 gives a third of the
  // width. Values below 1 keep the full size.
  TargetPtr picture = BorrowLike(source, std::max(DownSample, 1));
  taps(source, picture, 1);
  for (int32_t i = 0; i < std::min(iterations, kMostRounds); ++i) {
    TargetPtr next = BorrowLike(picture, 1);
    // The distance grows each round: with a spread of 0.6 it is 0.5, then 1.1, then 1.7.
    taps(picture, next, 0.5f + static_cast<float>(i) * blurSpread);
    RenderTexture::Return(picture);
    picture = std::move(next);
  }
  Graphics::Blit(picture, target);
  RenderTexture::Return(picture);
}

void FrameBlurEffect::OnEnable() { SetRenderTextureBlur(); }
void FrameBlurEffect::OnDisable() { _destRT = _sourceRT = nullptr; }

// The order matters: the cameras fill the source texture, the blur reads it, and only then are the
// cameras released from it.
void FrameBlurEffect::SetRenderTextureBlur() {
  if (!BlurShader) Engine::Console::Error("BlurShader必须设置值");
  _material = PostEffectBase::GenerateMaterial(BlurShader);
  const int32_t width = Engine::Screen::Width(), height = Engine::Screen::Height(),
                divisor = std::max(DownSampleNum, 1);
  _sourceRT = std::make_shared<RenderTexture>(width, height, 24);
  _destRT = std::make_shared<RenderTexture>(std::max(width / divisor, 1), std::max(height / divisor, 1), 24);
  const Cameras cameras = *BlurCameras;  // drawing them may run code that changes the list
  for (const auto& camera : cameras) {
    if (!camera) continue;
    // All cameras draw into one texture in list order, so a later one lies over what its clear
    // settings keep of the earlier ones.
    camera->target = _sourceRT;
    camera->Render();
  }
  if (FrameBlurMaterial) FrameBlurMaterial->SetMainTexture(OnRenderTexBlur(_sourceRT));
  CreatBackground();
  for (const auto& camera : cameras) {
    // Checked again, because a camera may have been destroyed while the others were drawing.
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
  // Half the height of the view where the wall stands. In perspective it grows with distance: 60
  // degrees at distance 99 gives 99 * tan(30) = 57.2, so the wall is about 114.3 high.
  const float half =
      TargetCam->orthographic ? TargetCam->orthographicSize
                              : distance * std::tan(TargetCam->fieldOfView * 0.5f * Engine::Angles::kToRadians);
  wall->SetPosition(eye->Position() + eye->Forward() * distance);
  wall->SetRotation(eye->Rotation());
  const Engine::Vector3 above = wall->Parent() ? wall->Parent()->WorldScale() : Engine::Vector3{1, 1, 1};
  const float height = 2 * half;
  const float width =
      height * static_cast<float>(TargetCam->PixelWidth()) / static_cast<float>(TargetCam->PixelHeight());
  // The parent's scale multiplies the local one, so it is divided out: a height of 10 under a
  // parent scaled by 2 needs 5.
  wall->SetLocalScale({width / above.x, height / above.y, 1 / above.z});
}

}  // namespace LumoraPostProcessing
