#pragma once

#include "engine/scene/component.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

/// Stands on the object of a small interaction, and is told when its clip has started and when the child has finished. A
/// game derives from it, or sets the actions.
class MaskStoryInteractiveBase : public Engine::Component {
  REFLECT()
 public:
  Engine::Action<> OnEnableAc;
  Engine::Action<> OnDisableAc;
  virtual void OnEnableInteractive() { Raise(OnEnableAc); }
  virtual void OnDisableInteractive() { Raise(OnDisableAc); }
};

}  // namespace Lumora::Nimbra::StoryPlus
