/*
 * Subscribes to a caster's Back and Quit messages and passes each one, with its data, to the
 * subclass's OnBack or OnQuit on the main thread. The posted closure holds a shared pointer, so
 * the handler lives until its answer has run.
 */
#include "host/launch/switching/casting_handler.h"

#include "engine/tasks/main_thread.h"
#include "host/lifecycle/message_names.h"

namespace App::Main {

using namespace Engine;

// The handler must already belong to a shared_ptr here, or shared_from_this throws.
void CastingHandler::AddListeners(const Pivra::Cast::ICasterPtr& caster) {
  caster->Add(Enum(MessageNames::Back), {shared_from_this(), &CastingHandler::HearBack});
  caster->Add(Enum(MessageNames::Quit), {shared_from_this(), &CastingHandler::HearQuit});
}
void CastingHandler::HearBack(const Value& data) {
  MainThread::RunOrPost([self = shared_from_this(), data] { self->OnBack(data); });
}
void CastingHandler::HearQuit(const Value& data) {
  MainThread::RunOrPost([self = shared_from_this(), data] { self->OnQuit(data); });
}

Pivra::Scene::ISwitchSceneAnimationPtr CastingHandler::AnimationIn(const Value& data) {
  return data.Or(Pivra::Scene::ISwitchSceneAnimationPtr());
}

}  // namespace App::Main
