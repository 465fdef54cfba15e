#pragma once

#include "host/services/aud/aud.h"

namespace Pivra {

/// Where a sound comes from.
struct Aud::SpatialSettings {
  REFLECT(struct)
  PROPERTY Engine::Ref<Engine::SceneObject> Target;  ///< The sound follows it.
  PROPERTY float SpatialBlend = 0;                   ///< At 0 the other settings don't count.
  PROPERTY float DopplerLevel = 0;
  PROPERTY float Spread = 0;
  PROPERTY Engine::AudioRolloffMode RollOffMode = Engine::AudioRolloffMode::Logarithmic;
  PROPERTY float MinDistance = 0;
  PROPERTY float MaxDistance = 0;

  void ApplyTo(const Engine::Ref<Engine::AudioSource>& source) const;  ///< All but the target.
};

/// How a sound comes and goes. An ease is anything that `Aud::EvaluteEase` knows.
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

  PROPERTY float FadeInTime() const { return _fadeInTime; }  ///< In seconds; when it starts and resumes.
  PROPERTY const Engine::Value& FadeInOption() const { return _fadeInOption; }
  PROPERTY float FadeInVolume() const { return _fadeInVolume; }  ///< Where the fade-in ends.
  PROPERTY float FadeOutTime() const { return _fadeOutTime; }    ///< When it pauses, stops or comes to its end.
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
  PROPERTY int32_t Priority = 0;       ///< Under `PlayPolicy::Priority` the smaller one wins.
  PROPERTY float Delay = 0;            ///< In seconds.
  PROPERTY int16_t MaxNumAllowed = 0;  ///< With the same key, under `PlayPolicy::Multiple`. 0: any number.
  PROPERTY Aud::MaxNumPlayStrategy MaxNumPlayStrategy = Aud::MaxNumPlayStrategy::StopOldest;
  PROPERTY FadeOptionsPtr FadeOptions;
  PROPERTY bool CrossScene = false;  ///< Plays on when the scene changes.
  PROPERTY Aud::ReleasePolicy ReleasePolicy = Aud::ReleasePolicy::None;
};

struct Aud::MultiTrackOptions {
  REFLECT()
  float targetVolume = 1;      ///< Of the track that is heard.
  int32_t initTrackIndex = 0;  ///< The first to be heard.
  float fadeDuration = 1;      ///< In seconds, from one track to the next.
  Engine::Value fadeOption;    ///< Its ease.
};

}  // namespace Pivra
