/*
 * Passes the static audio calls on to the installed channel manager and works out the values of
 * fades. The manager and the default loader live in one module, and each `SetInstance` overload
 * replaces one of them. When there is no manager, lookups give none or false and removals do
 * nothing, so callers must check what they get. Easing doesn't use the manager: it asks the
 * registered evaluators in turn and falls back to a straight line.
 */
#include "host/services/aud/aud.h"

#include "engine/core/call_each.h"
#include "engine/core/stand_in.h"
#include "host/services/aud/ease_evaluator.h"
#include "host/services/log/log.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct AudModule : Module {
  AudModule() : Module("Aud") {}
  Replaceable<Aud::IAudioChannelManager> channelManager;
  Replaceable<Aud::IAudioLoader> defaultAudioLoader;
  // Only the manager is required. A missing default loader doesn't fail this check.
  void CheckFields() const override { CheckNull(channelManager, "_channelMan"); }
};

auto Manager() { return Use(&AudModule::channelManager); }

// An evaluator that throws counts as one that doesn't know the ease: the error is logged and the
// caller goes on to the next.
std::optional<float> Evaluate(IEaseEvaluator* evaluator, const Value& ease, float from, float to, float t) {
  try {
    if (!evaluator) throw NullReferenceException();
    if (evaluator->CanEvaluate(ease)) return evaluator->Evaluate(ease, from, to, t);
  } catch (...) {
    Log::Exception();
  }
  return std::nullopt;
}

}  // namespace

void Aud::SetInstance(std::shared_ptr<IAudioChannelManager> channelMan) {
  Install(&AudModule::channelManager, std::move(channelMan));
}
void Aud::SetInstance(IAudioLoaderPtr defaultAudioLoader) {
  Install(&AudModule::defaultAudioLoader, std::move(defaultAudioLoader));
}
Aud::IAudioLoaderPtr Aud::DefaultAudioLoader() { return Touched<AudModule>().defaultAudioLoader.Get(); }

Aud::IAudioChannelPtr Aud::GetChannel(const Text& channelName, bool createIfNull, const IAudioLoaderPtr& audioLoader,
                                      PlayPolicy playPolicy) {
  auto manager = Manager();
  return manager ? manager->Get(channelName, createIfNull, audioLoader, playPolicy) : nullptr;
}
Array<Aud::IAudioChannelPtr> Aud::Channels() {
  auto manager = Manager();
  return manager ? manager->Channels() : nullptr;
}
bool Aud::HasChannel(const Text& channelName) {
  auto manager = Manager();
  return manager && manager->Has(channelName);
}
void Aud::RemoveChannel(const Text& channelName) {
  // Passes false so that removing an unknown name doesn't create the channel first.
  if (auto channel = GetChannel(channelName, false)) RemoveChannel(channel);
}
void Aud::RemoveChannel(const IAudioChannelPtr& channel) {
  if (auto manager = Manager()) manager->Remove(channel);
}

Aud::IPreloadAudioInfoPtr Aud::PreloadAudio(const Text& key, bool requireAudioSource, const IAudioLoaderPtr& loader) {
  auto manager = Manager();
  return manager ? manager->PreloadAudio(key, requireAudioSource, loader) : nullptr;
}

float Aud::EvaluteEase(const Value& ease, float from, float to, float t) {
  if (ModuleOf<AudModule>().CheckInit()) {
    t = std::clamp(t, 0.0f, 1.0f);
    const auto& evaluators = EaseEvaluatorManager::EaseEvaluators();
    // The size is read again on each pass and the pointer is copied, because an evaluator that
    // adds to the list may move its storage.
    for (size_t i = 0; ease && i < evaluators.size(); ++i) {
      auto evaluator = evaluators[i];     // it may add others
      if (!IsAlive(evaluator)) continue;  // a game's that has ended
      if (auto value = Evaluate(evaluator.get(), ease, from, to, t)) return *value;
    }
  }
  // Without an ease the loop is skipped and this applies: from 0.2 to 1 at 0.25 gives 0.2 + 0.8 *
  // 0.25 = 0.4.
  return from + (to - from) * t;
}

Event<Aud::IAudioPlaybackInfoPtr>& Aud::GlobalEvents::AudioPlays() {
  // Never freed, so it can still be used while other statics are destroyed at exit.
  static auto& audioPlays = *new Event<IAudioPlaybackInfoPtr>();
  return audioPlays;
}
void Aud::GlobalEvents::OnAudioPlays(const IAudioPlaybackInfoPtr& data) { CallEach(AudioPlays().Snapshot(), data); }

void Aud::SpatialSettings::ApplyTo(const Ref<AudioSource>& source) const {
  source->spatialBlend = SpatialBlend;
  source->dopplerLevel = DopplerLevel;
  source->spread = Spread;
  source->rolloffMode = RollOffMode;
  source->minDistance = MinDistance;
  source->maxDistance = MaxDistance;
}

}  // namespace Pivra
