#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::StoryPlus {

/// Sends the analytics events of mask stories to both services.
class StoryPlusEventCollect {
  REFLECT()
 public:
  static void Sends(const Engine::Text& id, const Engine::Text& desc);
  static void Sends(const Engine::Text& id, const Engine::Text& desc1, const Engine::Text& desc2);
  // What the author wants to be told of the present segment's clip.
  static void VideoBeginPlay();
  static void VideoEndPlay();
};

}  // namespace Lumora::Nimbra::StoryPlus
