#pragma once

#include "host/services/aud/aud.h"

namespace Pivra {

/// The place that a sound comes from.
struct Aud::SpatialSettings {
  REFLECT(struct)
  PROPERTY Engine::Ref<Engine::Transform> Target;  ///< Whose object the sound comes from and follows.
  /// At 0 the sound is the same everywhere and the other settings are ignored, at 1 it comes from its place.
  PROPERTY float SpatialBlend = 0;
  PROPERTY float DopplerLevel = 0;
  PROPERTY float Spread = 0;
  PROPERTY Engine::AudioRolloffMode RollOffMode = Engine::AudioRolloffMode::Logarithmic;
  PROPERTY float MinDistance = 0;
  PROPERTY float MaxDistance = 0;

  /// Copies all settings except the target to an audio source.
  void ApplyTo(const Engine::Ref<Engine::AudioSource>& source) const;
};

/// How a sound fades in and out. An ease is any value that `Aud::EvaluteEase` takes.
class Aud::FadeOptions {
  REFLECT()
 public:
  FadeOptions() = default;
  explicit FadeOptions(float inTime, float outTime = 0, float fadeInVolume = 1)
      : _fadeInTime(inTime), _fadeInVolume(fadeInVolume), _fadeOutTime(outTime) {}
  FadeOptions(float inTime, Engine::Value inEase, float fadeInVolume, float outTime = 0, Engine::Value outEase = {})
      : _fadeInTime(inTime),
        _fadeInOption(std::move(inEase)),
        _fadeInVolume(fadeInVolume),
        _fadeOutTime(outTime),
        _fadeOutOption(std::move(outEase)) {}

  /// The seconds that a sound takes to fade in when it starts or resumes.
  PROPERTY float FadeInTime() const { return _fadeInTime; }
  PROPERTY const Engine::Value& FadeInOption() const { return _fadeInOption; }
  PROPERTY float FadeInVolume() const { return _fadeInVolume; }  ///< The volume at the end of the fade-in.
  /// The seconds that a sound takes to fade out when it is paused, is stopped or ends.
  PROPERTY float FadeOutTime() const { return _fadeOutTime; }
  PROPERTY const Engine::Value& FadeOutOption() const { return _fadeOutOption; }

 private:
  float _fadeInTime = 0;
  Engine::Value _fadeInOption;
  float _fadeInVolume = 1;
  float _fadeOutTime = 0;
  Engine::Value _fadeOutOption;
};

struct Aud::PlayOptions {
  REFLECT()
  PROPERTY bool Loop = false;
  PROPERTY Aud::PlayPolicy PlayPolicy = Aud::PlayPolicy::Default;
  PROPERTY SpatialSettings SpacialSettings;
  PROPERTY int32_t Priority = 0;  ///< With `PlayPolicy::Priority`, a smaller number is more important.
  PROPERTY float Delay = 0;       ///< The time before the sound starts, in seconds.
  /// With `PlayPolicy::Multiple`, how many sounds with the same key may play at once. 0 sets no limit.
  PROPERTY int16_t MaxNumAllowed = 0;
  PROPERTY Aud::MaxNumPlayStrategy MaxNumPlayStrategy = Aud::MaxNumPlayStrategy::StopOldest;
  PROPERTY FadeOptionsPtr FadeOptions;
  PROPERTY bool CrossScene = false;  ///< Whether the sound plays on when the scene changes.
  PROPERTY Aud::ReleasePolicy ReleasePolicy = Aud::ReleasePolicy::None;
};

struct Aud::MultiTrackOptions {
  REFLECT()
  float targetVolume = 1;      ///< The volume of the track that is heard.
  int32_t initTrackIndex = 0;  ///< The index of the track that is heard first.
  float fadeDuration = 1;      ///< The seconds that a change from one track to another takes.
  Engine::Value fadeOption;    ///< The ease of that change.
};

}  // namespace Pivra
