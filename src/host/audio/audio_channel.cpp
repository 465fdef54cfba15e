/*
 * Plays the sounds of one channel and decides which may sound together. The ways to play a single
 * sound load a clip if needed and meet in `PlayFor`, which applies the play policy, prepares a
 * source and starts the sound. `_audios` holds the channel's sounds, `_currentAudio` the one that
 * exclusive policies compete for, and `_replaced` those that were dismissed and may still be
 * fading out. `DisposeAudio` takes a sound out of all three and gives its source back. Sounds also
 * remember the hot code that asked for them, and end with it.
 */
#include "host/audio/audio_channel.h"

#include "engine/core/invalid_enum_argument.h"
#include "engine/scene/get_or_add.h"
#include "host/audio/multi_track_audio.h"
#include "host/audio/sequence_audio.h"
#include "host/audio/tempo_audio.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;
using Sound = Aud::IAudioPlaybackInfoPtr;
using ClipPtr = std::shared_ptr<AudioClip>;

namespace {

/// Sounds with these policies play beside the channel's current one.
bool PlaysBeside(Aud::PlayPolicy policy) {
  return policy == Aud::PlayPolicy::Multiple || policy == Aud::PlayPolicy::MultipleIgnoreSameKey;
}

// Failures are returned as a sound that carries the error, not thrown, so callers have to look at
// its `Exception()`.
Sound Failed(const Text& key, const Exception& error) {
  return std::make_shared<AudioPlaybackInfo>(key, error.Share());
}

Aud::PlayOptionsPtr Looping(bool loop) {
  auto options = std::make_shared<Aud::PlayOptions>();
  options->Loop = loop;
  return options;
}

/// A component on an object of its own, which hot code holds like any other sound.
template <class T, class... Data>
std::shared_ptr<T> Compose(const char* name, Data&&... data) {
  const Ref<T> made = SceneObject::Create(name)->AddComponent<T>();
  made->SetData(std::forward<Data>(data)...);
  return std::static_pointer_cast<T>(made->shared_from_this());
}

// Gives null for a sound of another implementation, which `DisposeAudio` then ignores.
std::shared_ptr<AudioPlaybackInfo> Own(const Sound& sound) {
  return std::dynamic_pointer_cast<AudioPlaybackInfo>(sound);
}

}  // namespace

AudioChannel::AudioChannel(Text name, Aud::IAudioLoaderPtr loader, Aud::PlayPolicy defaultPlayPolicy,
                           std::shared_ptr<Aud::IAudioObjectPool> pool)
    : _name(std::move(name)),
      _loader(std::move(loader)),
      _defaultPlayPolicy(defaultPlayPolicy),
      _pool(std::move(pool)) {
  // `PlayFor` puts this value in place of `Default`, and `IsAbleToPlay` refuses `Default`, so a
  // channel with it could play nothing that leaves the policy open.
  if (defaultPlayPolicy == Aud::PlayPolicy::Default) {
    throw InvalidEnumArgumentException("defaultPlayPolicy", 0, "PlayPolicy");
  }
}

Array<Sound> AudioChannel::AudioList() const { return Array<Sound>(_audios); }

/// A callee may add and remove sounds.
template <class F>
void AudioChannel::ForEach(F&& call) {
  // Goes by index, because an added sound may move the vector's storage. The copied pointer keeps
  // the sound alive if the callee removes it from the list.
  for (size_t i = 0; i < _audios.size(); ++i) call(SoundPtr(_audios[i]));
}

void AudioChannel::SetMute(bool value) {
  if (std::exchange(_mute, value) == value) return;
  ForEach([&](const SoundPtr& sound) { sound->SetMute(value); });
  // Dismissed sounds aren't in `_audios`, so the loop above doesn't mute them. They are ended
  // instead.
  if (value) EndReplaced();
}

void AudioChannel::SetVolume(float value) {
  // 1.7 becomes 1 and -0.2 becomes 0. NaN fails the comparison and becomes 0 as well.
  value = value > 0 ? std::min(value, 1.0f) : 0;
  if (std::exchange(_volume, value) == value) return;
  ForEach([&](const SoundPtr& sound) { sound->SetVolume(value); });
}

Sound AudioChannel::Play(const Text& key, bool loop) { return Play(key, Looping(loop)); }

Sound AudioChannel::Play(const Text& key, Aud::PlayPolicy playPolicy, bool loop) {
  const Aud::PlayOptionsPtr options = Looping(loop);
  options->PlayPolicy = playPolicy;
  return Play(key, options);
}

Sound AudioChannel::Play(const Text& key, Aud::ReleasePolicy releasePolicy, bool loop) {
  const Aud::PlayOptionsPtr options = Looping(loop);
  options->ReleasePolicy = releasePolicy;
  const Sound sound = Play(key, options);
  ReleaseOnComplete(sound, releasePolicy);
  return sound;
}

Sound AudioChannel::Play(const Text& key, const Aud::PlayOptionsPtr& options) {
  const Aud::IAudioLoaderPtr loader = UsedLoader();
  if (!loader) return Failed(key, Aud::AudioException("无法获取IAudioLoader"));
  const ClipPtr clip = loader->Load(key, Device::Language(), options && options->CrossScene);
  return clip ? Play(key, clip, options) : Failed(key, Aud::AudioNotFoundException(key));
}

Sound AudioChannel::Play(const Text& key, const ClipPtr& clip, const Aud::PlayOptionsPtr& options) {
  // Without a clip the result is null here, and not a failed sound as with a key that isn't found.
  return clip ? Play(key, clip, nullptr, options) : nullptr;
}

Sound AudioChannel::Play(const Aud::IPreloadAudioInfoPtr& pai, const Aud::PlayOptionsPtr& options) {
  return Play(pai->Key(), pai->Clip(), pai->Source(), options);
}

Sound AudioChannel::Play(const Text& key, const ClipPtr& clip, const Ref<AudioSource>& src,
                         const Aud::PlayOptionsPtr& options) {
  return PlayFor(HotCode::Calling(), key, clip, src, options);
}

// Takes the user as an argument because `PlayAsync` gets here after a wait, when
// `HotCode::Calling()` no longer tells who asked.
Sound AudioChannel::PlayFor(std::shared_ptr<HotCode> user, const Text& key, const ClipPtr& clip,
                            const Ref<AudioSource>& src, const Aud::PlayOptionsPtr& given) {
  const Aud::PlayOptionsPtr options = given ? given : std::make_shared<Aud::PlayOptions>();
  if (options->PlayPolicy == Aud::PlayPolicy::Default) options->PlayPolicy = _defaultPlayPolicy;
  const bool playsBeside = PlaysBeside(options->PlayPolicy);
  // More than a test: it may stop or dispose sounds of the same key to make room, so it is called
  // once, and before a source is taken.
  if (!IsAbleToPlay(key, *options)) {
    return Failed(key, Aud::AudioNotAbleToPlayException("根据传参的播放策略，无法播放当前音频。"));
  }
  // Comes after the policy check, so a refused sound leaves the current one playing.
  if (!playsBeside && IsCurrentAudioValid()) Dismiss(_currentAudio);

  if (const Ref<AudioMonitor> monitor = src ? src->Owner()->GetComponent<AudioMonitor>() : nullptr) {
    // The given source may still belong to an earlier sound. That one has to end before the clip
    // is replaced, or two sounds would control one source.
    if (const SoundPtr holder = monitor->PlaybackInfo()) holder->Dispose();
  }
  const Ref<AudioSource> source = src ? src : TakeSource(options->SpacialSettings.Target);
  source->SetClip(clip);
  source->SetLoop(options->Loop);
  if (options->SpacialSettings.SpatialBlend > 0) options->SpacialSettings.ApplyTo(source);
  source->SetVolume(_volume);
  source->SetMute(_mute);

  // The last argument says whether the channel took the source itself. `DisposeAudio` goes by it
  // when it chooses between giving the object back and merely stopping a caller's source.
  const SoundPtr sound = AudioPlaybackInfo::Start(key, shared_from_this(), source, options->Priority, !src);
  sound->SetReleasePolicy(options->ReleasePolicy);
  sound->User = user;
  AddUser(user);
  const Ref<AudioMonitor> monitor = source->Owner()->GetComponent<AudioMonitor>();
  monitor->SetFadeOptions(options->FadeOptions);
  monitor->ReStart(options->Delay);
  monitor->UpdateImmediately();
  // Leaves before the sound is listed; otherwise `_audios` would keep a disposed sound, and
  // `CountOf` would count it.
  if (sound->Disposed()) return sound;  // it had nothing to play, and has ended already

  if (options->CrossScene) monitor->MarkAsCrossSceneAudio();
  if (!playsBeside) _currentAudio = sound;
  _audios.push_back(sound);
  // Raised last, so listeners find the sound already in the channel's list.
  Aud::GlobalEvents::OnAudioPlays(sound);
  return sound;
}

void AudioChannel::AddUser(const std::shared_ptr<HotCode>& user) {
  // One callback per user is enough, since `EndSoundsOf` handles all of its sounds. Sounds without
  // hot code share a null entry, which gets no callback.
  if (std::ranges::count(_users, user)) return;
  _users.push_back(user);
  // The callback holds the channel, but the user only as a raw pointer: a shared one would let the
  // user keep itself alive. The pointer is merely compared, not followed.
  if (user) user->AtEnd([self = shared_from_this(), user = user.get()] { self->EndSoundsOf(user); });
}

void AudioChannel::EndSoundsOf(const HotCode* user) {
  static constexpr float kFade = 0.5f;
  // Works on a copy, because `Dismiss` changes both lists. Sounds that are already fading are
  // included, so that a long fade of theirs is replaced too.
  std::vector<SoundPtr> sounds = _audios;
  std::ranges::copy(_replaced, std::back_inserter(sounds));
  for (const SoundPtr& sound : sounds) {
    if (sound->User.get() != user || !sound->IsLoaded()) continue;
    // Has to come before `Dismiss`, whose `Stop` is what the new fade is meant for.
    sound->Source()->Owner()->GetComponent<AudioMonitor>()->SetFadeOptions(
        std::make_shared<Aud::FadeOptions>(0, kFade));
    Dismiss(sound);
  }
  // Forgets the user, so that no ended hot code stays in the list.
  std::erase_if(_users, [user](const auto& each) { return each.get() == user; });
}

/// Ends a sound before its time, so it isn't reported as complete. It may fade out first, but belongs to the channel's
/// sounds no longer: nothing brings it back.
void AudioChannel::Dismiss(const SoundPtr& dismissed) {
  const SoundPtr sound = dismissed;  // which may be a member that changes here
  if (_currentAudio == sound) _currentAudio = nullptr;
  std::erase(_audios, sound);
  // Removed before it is added, so a sound that is dismissed twice is still listed once.
  std::erase(_replaced, sound);
  _replaced.push_back(sound);
  // Set before `Stop`, so that a sound left to its fade is disposed at the end without further
  // help from the channel.
  sound->SetAutoDispose(true);
  sound->Stop(false, false);
  // A sound that is still at time 0, for instance because of its delay, has nothing to fade out,
  // so it is disposed at once.
  const bool isHeard = sound->IsPlaying() && sound->Source()->Time() > 0;
  if (!isHeard) DisposeAudio(sound);
}

/// Leaves no sound to its fade when the channel has to be silent now.
void AudioChannel::EndReplaced() {
  while (!_replaced.empty()) DisposeAudio(_replaced.back());
}

Ref<AudioSource> AudioChannel::TakeSource(const Ref<Transform>& target) {
  const Ref<SceneObject> object = _pool ? _pool->Get() : SceneObject::Create("Audio");
  if (target) object->SetParent(target->Owner(), false);
  // An object from the pool may have its source from an earlier use; a new one gets it here.
  return GetOrAdd<AudioSource>(object);
}

bool AudioChannel::IsCurrentAudioValid() const { return _currentAudio && _currentAudio->IsLoaded(); }

// Dismissed sounds that are fading out are in `_replaced`, so they don't count towards a limit.
int64_t AudioChannel::CountOf(const Text& key) const {
  return std::ranges::count_if(_audios, [&](const SoundPtr& sound) { return sound->Key() == key; });
}

bool AudioChannel::IsAbleToPlay(const Text& key, const Aud::PlayOptions& options) {
  switch (options.PlayPolicy) {
    case Aud::PlayPolicy::IgnoreFromAny: return !IsCurrentAudioValid();
    case Aud::PlayPolicy::IgnoreFromSameKey: return !IsCurrentAudioValid() || _currentAudio->Key() != key;
    case Aud::PlayPolicy::Interrupt: return true;
    // The smaller number wins, and a tie keeps the current sound: 1 replaces 2, but 2 doesn't
    // replace 2.
    case Aud::PlayPolicy::Priority: return !IsCurrentAudioValid() || options.Priority < _currentAudio->Priority();
    case Aud::PlayPolicy::Multiple:
      // Zero or less means no limit. With a limit of 3, a key that has two sounds may start
      // another; with three, `MaxNumPlayStrategy` decides.
      if (options.MaxNumAllowed <= 0 || CountOf(key) < options.MaxNumAllowed) return true;
      if (options.MaxNumPlayStrategy != Aud::MaxNumPlayStrategy::StopOldest) return false;
      // Sounds are appended as they start, so the first match is the oldest. There is one, since
      // the count has reached a limit above zero.
      GetInfo(key)->Dispose();
      return true;
    case Aud::PlayPolicy::MultipleIgnoreSameKey: return CountOf(key) == 0;
    case Aud::PlayPolicy::MultipleInterruptFromSameKey:
      ForEach([&](const SoundPtr& sound) {
        if (sound->Key() == key) sound->Stop(false, true);
      });
      return true;
    default: return false;
  }
}

// The common end of a sound. `Purge` and `EndReplaced` call it until their lists are empty, so it
// must take the sound out of the lists each time, or they would not finish.
void AudioChannel::DisposeAudio(const Sound& info) {
  const SoundPtr sound = Own(info);
  if (!sound) return;
  std::erase(_audios, sound);
  std::erase(_replaced, sound);
  if (_currentAudio == sound) _currentAudio = nullptr;
  // Read before `SetAsDisposed`, so the clean-up below doesn't depend on what the sound keeps
  // after that.
  const Ref<AudioSource> source = sound->Source();
  sound->SetAsDisposed();
  // The source can be gone already, for instance with its object; then there is nothing to give
  // back.
  if (!source) return;
  const Ref<SceneObject> object = source->Owner();
  // A source that the caller brought is only stopped, since its object isn't the channel's to pool
  // or destroy.
  if (!sound->OwnsSource()) source->Stop();
  else if (_pool && object->ActiveInHierarchy()) _pool->Set(object);
  else Destroy(object);  // a pool takes no inactive objects
}

void AudioChannel::ReleaseOnComplete(const Sound& sound, Aud::ReleasePolicy policy) {
  if (policy == Aud::ReleasePolicy::None || sound->Exception()) return;
  // Holds the channel until the sound completes, and asks for the loader only then, so a loader
  // that was changed meanwhile is respected.
  const auto release = [self = shared_from_this(), policy](const Sound& completed) {
    if (const Aud::IAudioLoaderPtr loader = self->UsedLoader()) loader->HandleReleasePolicy(completed->Key(), policy);
  };
  // The sound may have ended inside `Play`, before anyone could subscribe, so the release is made
  // directly.
  if (sound->Disposed()) release(sound);
  else sound->PlaybackComplete() += release;
}

void AudioChannel::Pause(bool immediate) {
  ForEach([&](const SoundPtr& sound) { sound->Pause(immediate); });
  // Dismissed sounds aren't reached by the loop and would be heard on during the pause.
  if (immediate) EndReplaced();
  _isPaused = true;
}

void AudioChannel::UnPause() {
  ForEach([](const SoundPtr& sound) { sound->UnPause(); });
  _isPaused = false;
}

void AudioChannel::StopAll(bool force, bool invokeCompleteEvent) {
  ForEach([&](const SoundPtr& sound) {
    sound->Stop(force, invokeCompleteEvent);
    // Cleared even if the sound is still fading out, so policies such as `IgnoreFromAny` don't
    // refuse the next one because of it.
    if (sound == _currentAudio) _currentAudio = nullptr;
  });
  if (force) EndReplaced();
}

Sound AudioChannel::GetInfo(const Text& key) const {
  const auto found = std::ranges::find_if(_audios, [&](const SoundPtr& sound) { return sound->Key() == key; });
  return found == _audios.end() ? nullptr : *found;
}

void AudioChannel::Purge() {
  while (!_audios.empty()) DisposeAudio(_audios.back());
  EndReplaced();
}

Task<Sound> AudioChannel::PlayAsync(Text key, bool loop) { return PlayAsync(std::move(key), Looping(loop)); }

Task<Sound> AudioChannel::PlayAsync(Text key, Aud::PlayOptionsPtr options) {
  // The coroutine itself holds only `this`, so this pointer keeps the channel alive while the clip
  // loads.
  const auto self = shared_from_this();
  const Aud::IAudioLoaderPtr loader = UsedLoader();
  if (!loader) co_return Failed(key, Aud::AudioException("无法获取IAudioLoader"));
  // Asked before the wait, while the caller is still the one running.
  const auto user = HotCode::Calling();
  const ClipPtr clip = co_await loader->LoadAsync(key, Device::Language(), options && options->CrossScene);
  if (!clip) co_return Failed(key, Aud::AudioNotFoundException(key));
  // The user may have ended during the load. Its end callback would then come too late to stop a
  // sound started now.
  if (HotCode::HasLeft(user)) co_return Failed(key, Aud::AudioNotAbleToPlayException("The game has ended."));
  co_return self->PlayFor(user, key, clip, nullptr, options);
}

Task<Sound> AudioChannel::PlayAsync(Text key, Aud::ReleasePolicy releasePolicy, bool loop) {
  const auto self = shared_from_this();
  const Aud::PlayOptionsPtr options = Looping(loop);
  options->ReleasePolicy = releasePolicy;
  const Sound sound = co_await PlayAsync(std::move(key), options);
  self->ReleaseOnComplete(sound, releasePolicy);
  co_return sound;
}

Aud::IAudioMultiTrackPtr AudioChannel::PlayMultiTrack(const std::vector<Aud::KeySound>& options,
                                                      const Aud::MultiTrackOptionsPtr& multiTrackOptions) {
  // The component gets the channel but isn't entered in `_audios`, so `StopAll` and `Purge` don't
  // address it directly.
  return Compose<MultiTrackAudio>("MultiTrackAudio", shared_from_this(), options, multiTrackOptions);
}
Aud::IAudioMultiTrackPtr AudioChannel::PlayMultiTrack(const std::vector<Aud::PreloadedSound>& options,
                                                      const Aud::MultiTrackOptionsPtr& multiTrackOptions) {
  return Compose<MultiTrackAudio>("MultiTrackAudio", shared_from_this(), options, multiTrackOptions);
}
Aud::IAudioMultiTrackPtr AudioChannel::PlayMultiTrack(const std::vector<Aud::ClipSound>& options,
                                                      const Aud::MultiTrackOptionsPtr& multiTrackOptions) {
  return Compose<MultiTrackAudio>("MultiTrackAudio", shared_from_this(), options, multiTrackOptions);
}

Aud::ISequencePlaybackInfoPtr AudioChannel::PlaySequence(const std::vector<Aud::KeySound>& options) {
  return Compose<SequenceAudio>("SequenceAudio", shared_from_this(), options);
}
Aud::ISequencePlaybackInfoPtr AudioChannel::PlaySequence(const std::vector<Aud::PreloadedSound>& options) {
  return Compose<SequenceAudio>("SequenceAudio", shared_from_this(), options);
}
Aud::ISequencePlaybackInfoPtr AudioChannel::PlaySequence(const std::vector<Aud::ClipSound>& options) {
  return Compose<SequenceAudio>("SequenceAudio", shared_from_this(), options);
}

Aud::ITempoAudioPlaybackInfoPtr AudioChannel::PlayWithTempo(const Text& key, const Aud::PlayOptionsPtr& options,
                                                            float bpm, int32_t meterType, Aud::TempoType tempoType) {
  // `Play` runs first, so the sound has started or failed by the time the component gets it. A
  // failed one is passed on with its error.
  return Compose<TempoAudio>("TempoAudio", Own(Play(key, options)), bpm, meterType, tempoType);
}
Aud::ITempoAudioPlaybackInfoPtr AudioChannel::PlayWithTempo(const Aud::IPreloadAudioInfoPtr& preloadAudio,
                                                            const Aud::PlayOptionsPtr& options, float bpm,
                                                            int32_t meterType, Aud::TempoType tempoType) {
  return Compose<TempoAudio>("TempoAudio", Own(Play(preloadAudio, options)), bpm, meterType, tempoType);
}
Aud::ITempoAudioPlaybackInfoPtr AudioChannel::PlayWithTempo(const Text& key, const ClipPtr& clip,
                                                            const Aud::PlayOptionsPtr& options, float bpm,
                                                            int32_t meterType, Aud::TempoType tempoType) {
  // Without a clip `Play` gives null, so here the component gets null instead of a failed sound.
  return Compose<TempoAudio>("TempoAudio", Own(Play(key, clip, options)), bpm, meterType, tempoType);
}

}  // namespace Pivra::Impl::Aud::Master
