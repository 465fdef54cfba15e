/*
 * Reports the end of an interaction by a message, either to the story or to the sub-app.
 */
#include "host/story/common/story_event.h"

#include "engine/scene/scene.h"
#include "host/lifecycle/message_names.h"
#include "host/lifecycle/sub_app_system.h"

namespace Lumora::Nimbra::Story {

using App::Main::MessageNames;
using App::Main::SubAppSystem;

const Pivra::Cast::ICasterPtr& StoryEvent::StoryCaster() {
  // Fetched at the first call and kept for the rest of the run.
  static const Pivra::Cast::ICasterPtr caster = Pivra::Cast::Get("StoryCaster", true);
  return caster;
}

void StoryEvent::LittleInteractiveComplete() { StoryCaster()->Send(LITTLE_INTERACTIVE_COMPLETE); }

void StoryEvent::BigInteractiveBack() {
  // With a second scene loaded, the story is told. With just one, the running sub-app gets an
  // ordinary `Back`, and without a sub-app nothing is sent.
  if (Engine::Scene::Loaded().size() != 1) {
    StoryCaster()->Send(BIG_INTERACTIVE_BACK);
  } else if (const auto subApp = SubAppSystem::Running()) {
    subApp->Caster()->Send(Engine::Enum(MessageNames::Back));
  }
}

}  // namespace Lumora::Nimbra::Story
