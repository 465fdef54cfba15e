/*
 * Makes a new `SceneSwitchSession` for every request and hands a new target to an existing
 * session.
 */
#include "host/scenes/session_factory.h"

#include "host/scenes/scene_switch_session.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using ::Pivra::Scene;

Scene::ISwitchSessionPtr SessionFactory::Create(const Text& targetSceneName, Scene::LoadFrom loadFrom, Scene::Tag tag) {
  return std::make_shared<SceneSwitchSession>(targetSceneName, loadFrom, tag);
}
void SessionFactory::Redirect(const Scene::ISwitchSessionPtr& session, const Text& targetSceneName,
                              Scene::LoadFrom loadFrom, Scene::Tag tag) {
  // Null for an empty pointer or a session of another kind; the redirect is then dropped without
  // an error.
  auto* known = dynamic_cast<SceneSwitchSessionBase*>(session.get());
  if (known) known->Redirect(targetSceneName, loadFrom, tag);
}

}  // namespace Pivra::Impl::Scene::Nimbra
