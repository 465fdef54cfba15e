/*
 * Chains a camera's effects by swapping two targets. `EnqueueEffects` collects the effects,
 * `Configure` picks the targets by the length of that queue, and `Execute` takes the queue and
 * records the draws, so each camera needs the calls in this order. `_previous` is the picture to
 * read and `_current` the one to write.
 */
#include "host/render/pipeline/post/post_processing.h"

#include "engine/core/types.h"
#include "host/render/pipeline/post/anti_aliasing.h"
#include "host/render/pipeline/post/upscaling.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

/// The classes of the volume effects, in the order in which they run.
constexpr std::string_view kVolumeEffects[] = {
    "Vesko.EdgeEffectVolume", "Vesko.BloomVolume",      "Vesko.ToneMappingVolume", "Vesko.FogVolume",
    "Vesko.ScannerVolume",    "Vesko.MotionBlurVolume", "Vesko.GlitchVolume",      "Vesko.FlimGrainVolume",
    "Vesko.TheWorldVolume",   "Vesko.BlurVolume",       "Vesko.UberDebugVolume"};

const RenderTarget& First() {
  static const RenderTarget target("_PPTemp0");
  return target;
}
const RenderTarget& Second() {
  static const RenderTarget target("_PPTemp1");
  return target;
}

}  // namespace

PostProcessingPass::PostProcessingPass()
    : VeskoRenderPass(RenderPassEvent::BeforeRenderingPostProcessing),
      _antiAliasing{std::make_shared<FXAA>(), std::make_shared<SMAA>()} {}

bool PostProcessingPass::EnqueueEffects(CameraData& cameraData) {
  // Effects can be left from a camera whose `Execute` wasn't reached.
  _queue.clear();
  for (const auto& effect : _antiAliasing) {
    if (effect->Setup(cameraData)) _queue.push_back(effect);
  }
  if (cameraData.postProcessing) {
    for (std::string_view name : kVolumeEffects) {
      const Engine::TypeInfo* type = Engine::Types::Find(name);
      if (!type) continue;
      const Engine::VolumeEffectPtr effect = Engine::VolumeStack::Current().Find(*type);
      // Null for an effect that the stack lacks or that doesn't implement the interface; both are
      // passed over.
      auto runs = std::dynamic_pointer_cast<IPostProcessing>(effect);
      if (runs && runs->Setup(cameraData)) _queue.push_back(std::move(runs));
    }
  }
  return !_queue.empty();
}

void PostProcessingPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                                   RenderingData& renderingData) {
  Engine::RenderTextureSettings settings = renderingData.cameraData.targetDescriptor;
  settings.samples = 1;
  settings.depthBits = 0;
  commands.GetTemporary(First().ID(), settings, Engine::FilterMode::Bilinear);
  _previous = source;
  _current = _ping = First();
  if (destination == RenderTarget::Unknown()) destination = source;
  // The screen can't serve as a target to read from later, so a longer chain needs another one.
  // With two effects and upscaling, the path is source, first, second, screen.
  _hasSecond = _queue.size() >= 2 && destination == RenderTarget::CameraTarget();
  if (_hasSecond) commands.GetTemporary(Second().ID(), settings, Engine::FilterMode::Bilinear);
  _pong = _hasSecond ? Second() : destination;
  boundColor = boundDepth = destination;
}

void PostProcessingPass::Swap() {
  _previous = _current;
  _current = _current == _ping ? _pong : _ping;
}

void PostProcessingPass::Execute(const Engine::RenderContext& context, RenderingData& renderingData) {
  CameraData& camera = renderingData.cameraData;
  Engine::CommandBuffer commands;
  // Leaves the queue empty for the next camera, while this list keeps the effects alive.
  const std::vector<std::shared_ptr<IPostProcessing>> effects = std::exchange(_queue, {});
  // A picture that is scaled up reaches the screen by that step, so no effect writes there.
  const bool scales = camera.fsr != AMDFSR::Disabled && destination == RenderTarget::CameraTarget();
  // Without upscaling the loop stops before the last effect, which is drawn below.
  for (size_t i = 0; i + (scales ? 0 : 1) < effects.size(); ++i) {
    effects[i]->Execute(commands, _previous, _current, camera, false);
    Swap();
  }
  if (scales) {
    FSRUtils::Execute(commands, camera, _previous, destination);
    return context.Run(commands);
  }
  // With three effects and the result going back to the source, the loop goes from source to first
  // and back. The copy then fills the first again, and the last effect writes the source.
  if (_previous == destination) {  // an effect can't read what it writes
    commands.SetTarget(_current, Engine::LoadAction::DontCare);
    RenderingUtils::DrawFullScreen(commands, _previous, RenderingUtils::BlitMaterial(), 0);
    Swap();
  }
  // Needs at least one effect, which `EnqueueEffects` tells by giving true.
  effects.back()->Execute(commands, _previous, destination, camera, destination == RenderTarget::CameraTarget());
  context.Run(commands);
}

void PostProcessingPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(First().ID());
  // The queue is empty by now, so only the flag still tells whether `Configure` took this target.
  if (_hasSecond) commands.ReleaseTemporary(Second().ID());
}

}  // namespace Vesko
