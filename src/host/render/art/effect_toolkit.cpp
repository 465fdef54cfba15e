/*
 * Holds components for effects: turning objects, facing a camera, gliding textures, timed triggers
 * with a camera shake, and an export of frames as pictures. Most do a small step in `OnUpdate`,
 * scaled by the frame's time where something moves. The export works across frames instead:
 * `OnUpdate` starts a routine that stops time, writes one picture at the end of the frame and lets
 * time go on. It changes the global time settings, so disabling and destroying it have to put them
 * back.
 */
#include "host/render/art/effect_toolkit.h"

#include <algorithm>
#include <filesystem>

#include <fmt/format.h>

#include "engine/core/guarded.h"
#include "engine/files/files.h"
#include "engine/gpu/screen.h"
#include "engine/hot/scene_adaptors.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tweens/tween.h"
#include "host/services/log/log.h"

namespace LumoraEffectToolkit {

using Engine::Vector3;
using Engine::Time::Delta;
using Pivra::Log;

void EffectAutoRotating::OnUpdate() {
  const auto place = GetTransform();
  place->Turn({1, 0, 0}, XYZspeed.x * Delta());
  place->Turn({0, 1, 0}, XYZspeed.y * Delta());
  place->Turn({0, 0, 1}, XYZspeed.z * Delta());
}

void ModleLookAtCamera::OnCreate() {
  // A camera that was already set is kept; the main one just fills the gap.
  if (!LookAtCamera) LookAtCamera = Engine::Camera::Main();
}
void ModleLookAtCamera::OnUpdate() {
  if (!LookAtCamera) return;
  Vector3 point = LookAtCamera->GetTransform()->Position();
  const Vector3 place = GetTransform()->Position();
  // Taking over the object's own coordinate keeps the view at right angles to that axis. For Y,
  // with the camera at (3, 5, 4) and the object at (0, 1, 0), the point is (3, 1, 4), and the
  // object turns without tilting.
  switch (IntAxial) {
    case ModleLookAtCameraAxis::X轴: point.x = place.x; break;
    case ModleLookAtCameraAxis::Y轴: point.y = place.y; break;
    case ModleLookAtCameraAxis::Z轴: point.z = place.z; break;
    case ModleLookAtCameraAxis::XYZ轴: break;
  }
  GetTransform()->LookAt(point);
}

void UV_Animation::OnStart() {
  // Remembers the speeds at the start, so that a direction without animation keeps the material's
  // offset until its speed is changed.
  _first.seen = {USpeed, VSpeed};
  _second.seen = {USpeed2, VSpeed2};
  if (!m_Material) {
    const auto renderer = Owner()->GetComponent<Engine::Renderer>();
    m_Material = renderer ? renderer->GetMaterial() : nullptr;
  }
  if (!m_Material) return;
  // `Glide` writes both directions together, so the one that stands still has to begin with the
  // material's present offset, or it would jump.
  const auto begin = [&](Layer& layer, const Engine::Text& name, bool movesU, bool movesV) {
    if (!m_Material->HasProperty(name)) return;
    // Offsets run beyond the picture's edge, which shows no seam only if the picture repeats.
    if (const auto picture = m_Material->GetTexture(name)) picture->SetWrap(Engine::WrapMode::Repeat);
    const Engine::Vector2 now = m_Material->GetTextureOffset(name);
    if (!movesU) layer.offset.x = now.x;
    if (!movesV) layer.offset.y = now.y;
  };
  begin(_first, TexName, UAnimation, VAnimation);
  begin(_second, TexName2, UAnimation2, VAnimation2);
}
void UV_Animation::OnUpdate() {
  if (m_Material && m_Material->IsDestroyed()) m_Material = nullptr;
  if (!m_Material) return;
  Glide(_first, TexName, UAnimation, USpeed, VAnimation, VSpeed);
  Glide(_second, TexName2, UAnimation2, USpeed2, VAnimation2, VSpeed2);
}
void UV_Animation::Glide(Layer& layer, const Engine::Text& name, bool movesU, float u, bool movesV, float v) const {
  // With both speeds at zero the material isn't touched, so an offset set elsewhere stays.
  if (u == 0 && v == 0) return;
  const auto step = [](bool moves, float speed, float& offset, float& seen) {
    if (moves) {
      offset += speed * Delta();
      // In a repeating picture a whole turn can't be seen, so 1.02 goes on as 0.02 and the number
      // stays small.
      if (offset > 1) offset -= 1;
      else if (offset < -1) offset += 1;
    } else if (seen != speed) {
      // Without animation the speed serves as a fixed offset, taken over just when it changes:
      // from 0.25 to 0.5, the offset becomes 0.5.
      offset = seen = speed;
    }
  };
  step(movesU, u, layer.offset.x, layer.seen.x);
  step(movesV, v, layer.offset.y, layer.seen.y);
  if (m_Material->HasProperty(name)) m_Material->SetTextureOffset(name, layer.offset);
}

void SfxToolBase::OnStart() {
  if (triggerDelay <= 0) Trigger();
}
void SfxToolBase::OnUpdate() {
  // Once `_time` has reached the delay, this returns in later frames, so the effect is triggered a
  // single time. With a delay of 0.5 and `_time` at 0.2, 0.4 and 0.6, the third frame does it.
  if (triggerType != TriggerType::Automatic || _time >= triggerDelay) return;
  _time += Delta();
  if (_time >= triggerDelay) Trigger();
}

namespace {

/// Lets games write effects of their own.
class SfxAdaptor : public Engine::Hot::ComponentAdaptor<SfxToolBase> {
 public:
  void Trigger() override { Ask("Trigger"); }
};
const Engine::Hot::CommonAdaptor effects(Engine::Hot::AdaptorKind::Of<SfxAdaptor, SfxToolBase>());

}  // namespace

void SfxShake::Trigger() {
  // Ends a shake that is still running, so that two don't move the same object at once.
  if (_tween && _tween->IsActive()) _tween->Kill();
  const auto camera = useMainCamera ? Engine::Camera::Main() : nullptr;
  // Falls back to `target` when there is no main camera, too.
  const Engine::Ref<Engine::Transform> shaken = camera ? camera->GetTransform() : target;
  if (!shaken) return Log::Info("找不到可震动的对象");
  _tween = Engine::Tweens::ShakePosition(shaken, duration, vibratoVector * strength, vibrato, randomness);
  _tween->SetLink(shaken->Owner());
  // The shaken object may outlive this component, so the callback holds a reference that it can
  // check.
  _tween->OnComplete([self = Engine::Ref<SfxShake>(this)] {
    if (self) self->OnComplete->Invoke();
  });
}

void ParticleExporterFrame::OnStart() {
  Engine::Time::SetCaptureRate(frameRate);
  // The object's name may come from a scene of somebody else's, so it never leads out of the folder.
  std::string name = Owner()->Name().String();
  std::ranges::replace_if(name, [](char c) { return c == '/' || c == '\\' || c == ':'; }, '_');
  // Dots aren't replaced above, so these two names, which mean folders themselves, need their own
  // check.
  if (name.empty() || name == "." || name == "..") name = "_";
  _realFolder = (std::filesystem::path(std::string_view(folder)) / name).string();
  Engine::Files::CreateDirectories(_realFolder);
  _timeScale = Engine::Time::Scale();
  // Exports with a copy, so the background and target can change without disturbing the camera on
  // the screen.
  if (tagerCamera) _exportCamera = tagerCamera->Owner()->Copy()->GetComponent<Engine::Camera>();
}
void ParticleExporterFrame::OnUpdate() {
  // Updates go on while time is stopped, and without this check a second routine could start
  // before the first has finished.
  if (_isCapturing) return;
  if (static_cast<float>(_currentIndex) >= frameCount || !_exportCamera || !tagerCamera) {
    Log::Info("Finish");
    return Engine::Destroy(Owner());
  }
  _isCapturing = true;
  StartRoutine(Capture(this));
}
void ParticleExporterFrame::OnDisable() {
  // A routine broken off in its wait would never start time again, so that is done here. When no
  // capture is running, the scale is left alone.
  if (!std::exchange(_isCapturing, false)) return;
  StopRoutines();
  Engine::Time::SetScale(_timeScale);
}
void ParticleExporterFrame::OnDestroy() {
  Engine::Time::SetCaptureRate(0);
  if (_exportCamera) Engine::Destroy(_exportCamera->Owner());
}

// Time stands still from here until the picture is written, so slow writing doesn't make the
// effect skip ahead. The flag is cleared last, which lets `OnUpdate` begin the next picture.
Engine::Routine ParticleExporterFrame::Capture(Engine::Ref<ParticleExporterFrame> exporter) {
  Engine::Time::SetScale(0);
  co_yield Engine::WaitForEndOfFrame{};
  Engine::Guarded([&] { exporter->Write(); });  // on a full disk, time has to go on, too
  Engine::Time::SetScale(exporter->_timeScale);
  exporter->_isCapturing = false;
}

/// What is opaque looks the same before black and white; what is transparent shows the difference.
void ParticleExporterFrame::Write() {
  // The original camera may have moved or zoomed since the last picture, so the copy follows it
  // anew each time.
  const auto from = tagerCamera->GetTransform(), to = _exportCamera->GetTransform();
  to->SetPosition(from->Position());
  to->SetRotation(from->Rotation());
  to->SetLocalScale(from->LocalScale());
  if (_exportCamera->orthographic) _exportCamera->orthographicSize = tagerCamera->orthographicSize;
  else _exportCamera->fieldOfView = tagerCamera->fieldOfView;
  // Counts before rendering and writing, so a picture that can't be written is passed over and not
  // tried forever. The first one is 0001.png.
  const Engine::Text path = fmt::format("{}/{:04}.png", _realFolder, ++_currentIndex);
  Log::Info(path);

  const int32_t width = screenresolution ? Engine::Screen::Width() : screenWidth;
  const int32_t height = screenresolution ? Engine::Screen::Height() : screenHeight;
  const auto onBlack = Render(width, height, {0, 0, 0, 1}), onWhite = Render(width, height, {1, 1, 1, 1});
  Engine::Texture picture(width, height);
  size_t i = 0;
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x, ++i) {
      // White adds to a pixel just what shines through it. Half transparent red gives 128 on black
      // and 255 on white, so alpha is 128 - 255 + 255 = 128; an opaque pixel is equal on both and
      // gets 255.
      const int32_t alpha = std::clamp(onBlack[i].r - onWhite[i].r + 255, 0, 255);
      const Engine::Color32& color = onBlack[i];
      const auto part = [](int32_t value) { return static_cast<float>(value) / 255; };
      if (alpha != 0) picture.SetPixel(x, y, {part(color.r), part(color.g), part(color.b), part(alpha)});
    }
  }
  const Engine::Bytes file = picture.ToPng();
  Engine::Files::WriteAll(path, {file.Data(), static_cast<size_t>(file.Length())});
}

std::vector<Engine::Color32> ParticleExporterFrame::Render(int32_t width, int32_t height,
                                                           const Engine::Color& background) const {
  const auto target = Engine::RenderTexture::Borrow(width, height, 24);
  _exportCamera->clear = Engine::CameraClear::Color;
  _exportCamera->background = background;
  _exportCamera->target = target;
  _exportCamera->Render();
  const auto active = Engine::RenderTexture::Active();
  Engine::RenderTexture::SetActive(target);
  Engine::Texture copy(width, height);
  copy.ReadTarget({0, 0, static_cast<float>(width), static_cast<float>(height)}, 0, 0);
  Engine::RenderTexture::SetActive(active);
  // The camera lets go of the target before it is returned, as a borrowed texture may be handed to
  // somebody else next.
  _exportCamera->target = nullptr;
  Engine::RenderTexture::Return(target);
  return copy.Pixels();
}

}  // namespace LumoraEffectToolkit
