#pragma once

#include "engine/scene/component.h"

namespace Lumora::Nimbra::StoryPlus {

/// In debug builds, a button by which all pictures of a mask story lead to their interactions, until the story ends.
class MaskStoryCheat : public Engine::Component {
  REFLECT()
 protected:
  void OnGui() override;
};

}  // namespace Lumora::Nimbra::StoryPlus
