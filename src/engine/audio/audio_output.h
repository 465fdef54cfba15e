#pragma once

#include <span>

#include "engine/core/event.h"
#include "engine/core/reflect.h"

namespace Engine {

/// Where all sounds are mixed and heard. The app opens the sound card. Without one sounds take the same time, which then
/// passes with the frames, but nobody hears them; tests take the samples from `Mixed`.
///
/// The card rests while the app is in the background, and after some seconds without a sound.
class AudioOutput {
 public:
  static constexpr int32_t kFrequency = 48000;

  /// Opens the sound card on another thread; the first sound waits for it. Call it before anything plays. While there is
  /// none, or when it is gone, the output goes on looking for one.
  static void OpenSoundCard();

  /// Sets the output up anew. That interrupts all sources: they stand at their beginning and don't play. Then `WasReset`
  /// is raised. It happens by itself when the sound card is gone, and when one is found.
  static void Reset(bool deviceWasChanged = false);
  /// Raised with whether another device is in use now.
  static Event<bool>& WasReset();

  /// Raised in each frame without a sound card, with what was mixed for it: a left and a right sample in turns.
  static Event<std::span<const float>>& Mixed();

 private:
  friend class AudioSource;
  friend class SoundStream;
  static void Prepare();  // for the first sound
  static void JoinFrames();
  static void Step();
  static void StartSounds();
  static void Pause(bool paused);
};

}  // namespace Engine
