#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Story {

/// What a video story does with one of its clips.
struct InteractiveParameter {
  REFLECT(class)
  /// Whether the clip runs in a loop until the small game over it is finished. Its file then ends in "_idle.mp4".
  bool IsIdle = true;
  /// The small game, an inactive object of the scene. The story shows a copy of it beside it.
  Engine::Ref<Engine::SceneObject> LittleInteractive;
  Engine::Text BigInteractiveName = "";  ///< The scene of the game that follows the clip. Empty when none does.
};

}  // namespace Lumora::Nimbra::Story
