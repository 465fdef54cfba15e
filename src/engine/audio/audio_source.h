#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/scene/component.h"

namespace Engine {

enum class AudioRolloffMode { Logarithmic, Linear, Custom };

/// How a clip sounds from where its scene object is.
class AudioSource : public Component {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<AudioClip> clip;  ///< Stays as long as it is set here.
  PROPERTY float spatialBlend = 0;           ///< 0 plays it everywhere alike, 1 at its place.
  PROPERTY float dopplerLevel = 1;
  PROPERTY float spread = 0;  ///< In degrees.
  PROPERTY AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
  PROPERTY float minDistance = 1;  ///< Up to here it is as loud as can be.
  PROPERTY float maxDistance = 500;
};

}  // namespace Engine
