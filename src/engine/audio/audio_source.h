#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/scene/component.h"

namespace Engine {

enum class AudioRolloffMode { Logarithmic, Linear, Custom };

/// Describes how a clip sounds from the place of its scene object.
class AudioSource : public Component {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<AudioClip> clip;  ///< The sound to play. The source keeps it in memory.
  /// At 0 the clip is equally loud everywhere, at 1 it comes from the object's place.
  PROPERTY float spatialBlend = 0;
  PROPERTY float dopplerLevel = 1;
  PROPERTY float spread = 0;  ///< The angle over which the sound spreads, in degrees.
  PROPERTY AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
  PROPERTY float minDistance = 1;  ///< Within this distance the clip has its full volume.
  PROPERTY float maxDistance = 500;
};

}  // namespace Engine
