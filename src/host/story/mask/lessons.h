#pragma once

#include "engine/scene/scene_object.h"

/// What a mask story needs of its lessons, which `host/story/lessons` has.
namespace Lumora::Nimbra::StoryPlus {

/// The panel that leads to the lessons.
class ILessonsPanel {
 public:
  virtual ~ILessonsPanel() = default;
  virtual Engine::Ref<Engine::SceneObject> Root() const = 0;
  virtual void EnterLearnSlide() = 0;
  virtual void EnterPactiveSlide() = 0;
  virtual void EnterOtherSlide() = 0;
};

/// The animation that opens a lesson.
class ILessonsIntro {
 public:
  virtual ~ILessonsIntro() = default;
  /// Begins. The event is sent if `send` is true. `exit` is called when the story can go on.
  virtual void Enter(const Engine::Text& key, const Engine::Text& value, bool send, Engine::Action<> exit) = 0;
};

}  // namespace Lumora::Nimbra::StoryPlus
