#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::StoryPlus {

/// Covers the screen while the scene of a big interaction comes or goes. `MaskQipaoTrans` does it with bubbles.
class TransictionBase : public Engine::Component {
  REFLECT()
 public:
  /// Shows the transition. `CreatMask` gets the object that covers the screen, and `Component` is called when the
  /// transition has been shown.
  virtual void CreatTransiction(Engine::Action<Engine::Ref<Engine::SceneObject>> CreatMask = nullptr,
                                Engine::Action<> Component = nullptr) = 0;
  /// Ends the transition. This is called on the component of the object that covers the screen.
  virtual void DestoryTransiction(Engine::Action<> complete = nullptr) = 0;
  virtual void StartShow(Engine::Action<> complete = nullptr) = 0;
};

}  // namespace Lumora::Nimbra::StoryPlus
