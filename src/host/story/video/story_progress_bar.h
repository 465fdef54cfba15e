#pragma once

#include "engine/core/event.h"
#include "engine/gpu/sprite.h"
#include "engine/scene/component.h"

namespace Lumora::Nimbra::Story {

/// One big interaction on the progress bar. It has three looks; each is an object below it.
class StoryInteractiveNode : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::SceneObject> Grey;    ///< The child hasn't got there yet.
  Engine::Ref<Engine::SceneObject> Light;   ///< It can be chosen.
  Engine::Ref<Engine::SceneObject> Chosed;  ///< It was chosen. Its child "Scale" swells then.

  /// Sets the picture of the images named "Icon" in the last two.
  void SetSprite(std::shared_ptr<Engine::Sprite> sprite);
  void SetState(int32_t state);  ///< 0, 1 or 2, in the order above.

 protected:
  void OnStart() override;
};

/// Shows a video story's big interactions, those that the child has reached in colour. They stand below its child
/// "InteractiveNodes", in the order of the story. The story remembers how far the child has come.
class StoryProgressBar : public Engine::Component {
  REFLECT()
 public:
  std::vector<std::shared_ptr<Engine::Sprite>> InteractiveLightSprites;      ///< One for each interaction.
  Engine::Event<Engine::Ref<Engine::SceneObject>> DownInteractiveNodeEvent;  ///< Raised with the object of a node.

  void Unlock();                     ///< Lets the child choose all interactions.
  HIDDEN static int32_t Progress();  ///< The last clip that has ever started.

 protected:
  void OnStart() override;

 private:
  void SetProgress(int32_t value);
  std::vector<Engine::Ref<StoryInteractiveNode>> _nodes;
};

}  // namespace Lumora::Nimbra::Story
