#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::StoryPlus {

/// A picture by which the child comes back to a completed interaction. It has three looks, each made of its own objects.
class MaskSlideUIShowImage : public Engine::Component {
  REFLECT()
 public:
  using Objects = std::vector<Engine::Ref<Engine::SceneObject>>;

  Engine::Ref<Engine::SceneObject> ListenseOnClick;  ///< What the child presses.
  Engine::Ref<Engine::AudioSource> audioSource;      ///< The sound of a press.
  Objects ShowObj;                                   ///< Seen once the interaction has been completed.
  Objects HideObj;                                   ///< Seen before that.
  Objects Ongoing;                                   ///< Seen while the picture leads the story back.

  virtual void OnclickSound();
  virtual void Init(bool Complete);
  virtual void UpdateShow();
  virtual void ShowActive();
  virtual void ShowHide();
  virtual void ShowOngoing();

 private:
  static void SetAll(const Objects& objects, bool active);
};

}  // namespace Lumora::Nimbra::StoryPlus
