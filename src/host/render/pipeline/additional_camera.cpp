/*
 * Decides how a camera is drawn: getters cut the stored wishes down to what the render type, the
 * path or the pipeline's supports allow. `GetStackInfo` tidies the overlay list and sums up what
 * its active cameras need. Cached textures live by a mark that `SetCacheTexture` sets;
 * `OnEndRendering` releases the unmarked ones and clears the mark of the rest.
 */
#include "host/render/pipeline/additional_camera.h"

#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

Engine::Ref<Engine::Camera> VeskoAdditionalCamera::RenderCamera() const {
  return Owner()->GetComponent<Engine::Camera>();
}

void VeskoAdditionalCamera::SetRenderType(Vesko::RenderType type) {
  const Engine::Ref<Engine::Camera> camera = RenderCamera();
  if (_renderType == Vesko::RenderType::Base && type == Vesko::RenderType::Overlay) {
    // Empties the shared list in place, so whoever holds it from `Stacks` sees the change.
    _stacks->clear();
    if (camera) camera->clear = Engine::CameraClear::Depth;
  } else if (_renderType == Vesko::RenderType::Overlay && type == Vesko::RenderType::Base) {
    if (camera) camera->clear = Engine::CameraClear::Skybox;
  }
  _renderType = type;
}

AntiAliasing VeskoAdditionalCamera::AAMode() const {
  const RenderingSupports& supports = VeskoRenderPipeline::Supports();
  if (Path == RenderPath::UI) return AntiAliasing::None;
  // SMAA without support falls to `None`, not to FXAA.
  if (_aaMode == AntiAliasing::SMAA && supports.smaa) return _aaMode;
  return _aaMode == AntiAliasing::FXAA && supports.fxaa ? _aaMode : AntiAliasing::None;
}
void VeskoAdditionalCamera::SetAAMode(AntiAliasing mode) {
  // Under the `UI` path the call is dropped and the earlier mode stays, so set `Path` first.
  if (Path == RenderPath::Forward) _aaMode = mode;
}
AMDFSR VeskoAdditionalCamera::FSR() const { return VeskoRenderPipeline::Supports().fsr ? _fsr : AMDFSR::Disabled; }
GenerateCameraTexture VeskoAdditionalCamera::RequireCameraTextures() const {
  return Path == RenderPath::UI ? GenerateCameraTexture::None : _requireCameraTextures;
}
GenerateCameraTexture VeskoAdditionalCamera::PreviousTextures() const {
  return _renderType == Vesko::RenderType::Base ? _previousTextures : GenerateCameraTexture::None;
}

VeskoAdditionalCamera::StackInfo VeskoAdditionalCamera::GetStackInfo() {
  StackInfo info{
      .anyPostProcessing = _supportedPostProcessing,
      .anyAttachment = _requireCameraTextures != GenerateCameraTexture::None || AAMode() != AntiAliasing::None};
  Cameras& cameras = *_stacks;
  // Entries are erased only before the loop. Later removals put null in their place, which keeps
  // `lastActiveIndex` a valid index into the list.
  std::erase_if(cameras, [](const Engine::Ref<Engine::Camera>& camera) { return !camera; });
  for (size_t i = 0; i < cameras.size(); ++i) {
    if (!cameras[i]->IsActiveAndEnabled()) continue;
    // A component added here starts as `Base`, so a camera that had none is taken out of the stack
    // too.
    const auto overlay = GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(cameras[i]->Owner());
    if (overlay->_renderType != Vesko::RenderType::Overlay) {
      cameras[i] = nullptr;  // the next call takes it out
      continue;
    }
    info.lastActiveIndex = static_cast<int32_t>(i);
    // An overlay's anti-aliasing counts as post-processing, while this camera's own counts as an
    // attachment.
    info.anyPostProcessing |= overlay->_supportedPostProcessing || overlay->AAMode() != AntiAliasing::None;
    info.anyAttachment |= overlay->_requireCameraTextures != GenerateCameraTexture::None;
  }
  return info;
}

std::shared_ptr<Engine::RenderTexture> VeskoAdditionalCamera::GetCacheTexture(int32_t id) const {
  const auto found = _rtCaches.find(id);
  return found == _rtCaches.end() ? nullptr : found->second.rt;
}
void VeskoAdditionalCamera::SetCacheTexture(int32_t id, std::shared_ptr<Engine::RenderTexture> texture) {
  CacheRTInfo& entry = _rtCaches[id];
  // Setting the same texture again must not release it; that only renews the mark.
  if (entry.rt && entry.rt != texture) entry.rt->Release();
  entry = {std::move(texture), true};
}
void VeskoAdditionalCamera::ReleaseUnusePrevious() {
  for (auto entry = _rtCaches.begin(); entry != _rtCaches.end();) {
    CacheRTInfo& cached = entry->second;
    // Reads the mark and clears it at once. A texture set in picture 1 survives its end, and goes
    // at the end of picture 2 unless set again.
    if (std::exchange(cached.used, false)) {
      ++entry;
      continue;
    }
    if (cached.rt) cached.rt->Release();
    entry = _rtCaches.erase(entry);
  }
}
void VeskoAdditionalCamera::ReleasePrevious() {
  for (auto& [id, entry] : _rtCaches) {
    if (entry.rt) entry.rt->Release();
  }
  _rtCaches.clear();
}

void VeskoAdditionalCamera::UpdateVolumeStack() {
  const Engine::Ref<Engine::Camera> camera = RenderCamera();
  // Without a camera, -1 has all bits set and so selects every layer.
  Engine::VolumeStack::Current().Update(GetTransform(), camera ? camera->layers : -1);
}
void VeskoAdditionalCamera::OnEndRendering(const CameraBuffer& buffer) {
  previousGData = buffer.current;
  previousIsValid = true;
  ReleaseUnusePrevious();
}

}  // namespace Vesko
