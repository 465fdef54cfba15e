/*
 * Declares the factory through which scene switches are created and redirected.
 */
#pragma once

#include "host/services/scene/scene.h"

namespace Pivra::Impl::Scene::Nimbra {

using ::Pivra::Scene;

class SessionFactory : public Scene::ISwitchSessionFactory {
  REFLECT()
 public:
  // The session is only prepared; nothing loads until its `Begin` or `BeginAdditive`.
  Scene::ISwitchSessionPtr Create(const Engine::Text& targetSceneName, Scene::LoadFrom loadFrom,
                                  Scene::Tag tag) override;
  void Redirect(const Scene::ISwitchSessionPtr& session, const Engine::Text& targetSceneName, Scene::LoadFrom loadFrom,
                Scene::Tag tag) override;
};

}  // namespace Pivra::Impl::Scene::Nimbra
