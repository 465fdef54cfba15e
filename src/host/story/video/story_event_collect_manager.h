#pragma once

#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

/// What is reported about a big interaction.
struct BigInteractiveEvent {
  REFLECT(class)
  Engine::Text Name;   ///< The interaction's scene.
  Engine::Text Event;  ///< The label to send.
};

/// Reports how far children get in a video story, with the labels that the scene gives.
class StoryEventCollectManager : public MonoSingleton<StoryEventCollectManager> {
  REFLECT()
 public:
  using BigInteractiveEvents_ = std::vector<std::shared_ptr<BigInteractiveEvent>>;

  Engine::Text ID;
  Engine::Text Desc;                                ///< For authors.
  std::vector<Engine::Text> VideoEvents;            ///< Sent when a clip starts: a label for each.
  BigInteractiveEvents_ BigInteractiveEvents;       ///< Sent when a clip leads into an interaction.
  Engine::Text ClickID;                             ///< The event of those that follow.
  Engine::Text ClickDesc;                           ///< For authors.
  BigInteractiveEvents_ ClickBigInteractiveEvents;  ///< Sent when the child chooses an interaction on the progress bar.

  void VideoEnterBigInteractive(const Engine::Text& name) const;
  void ClickEnterBigInteractive(const Engine::Text& name) const;

 protected:
  void OnAwake() override;

 private:
  void OnClipStart(int32_t index);
};

}  // namespace Lumora::Nimbra::Story
