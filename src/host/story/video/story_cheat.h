#pragma once

#include "engine/scene/component.h"

namespace Lumora::Nimbra::Story {

/// Buttons for testers: one skips the rest of a clip, the other unlocks all big interactions.
class StoryCheat : public Engine::Component {
  REFLECT()
 protected:
  void OnGui() override;
};

}  // namespace Lumora::Nimbra::Story
