/*
 * Registers the default scene services, namely the switch animation, session factory, way back and
 * loader, each as a fresh shared object.
 */
#include "host/scenes/bootstrapper.h"

#include "host/scenes/go_back_manager.h"
#include "host/scenes/session_factory.h"
#include "host/scenes/simple_scene_loader.h"
#include "host/scenes/simple_scene_switch_animation.h"

namespace Pivra::Impl::Scene {

void Bootstrapper::Execute() {
  using ::Pivra::Scene;
  Scene::SetDefaultSwitchSceneAnimation(std::make_shared<Nimbra::SimpleSceneSwitchAnimation>());
  // The calls look alike; the argument's type decides which service is set.
  Scene::SetInstance(std::make_shared<Nimbra::SessionFactory>());
  Scene::SetInstance(std::make_shared<Nimbra::GoBackManager>());
  Scene::SetInstance(std::make_shared<Nimbra::SimpleSceneLoader>());
}

}  // namespace Pivra::Impl::Scene
