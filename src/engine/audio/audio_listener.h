#pragma once

#include "engine/scene/component.h"

namespace Engine {

/// The ears of the game, mostly on the camera: sounds that have a place are heard from here. When several are active, the
/// one that was enabled last listens. Without one, sounds are heard from the middle of the world.
class AudioListener : public Component {
  REFLECT()
 public:
  PROPERTY static Ref<AudioListener> Current();  ///< The one that listens, or none.

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Engine
