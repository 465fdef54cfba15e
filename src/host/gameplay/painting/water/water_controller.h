#pragma once

#include "host/gameplay/painting/water/image_controller.h"
#include "host/gameplay/painting/water/water.h"

namespace Lumora::Nimbra::Water2D {

/// Pours water from its object, downwards as the object sees it.
///
/// A scene needs a template for the particles, with a soft round sprite, and a layer that only the water camera shows. An
/// `ImageController` makes a liquid of them; without one they are seen as they are.
class WaterController : public Engine::Component {
  REFLECT()
 public:
  int32_t loopTime = 1;  ///< How often all particles are poured; -1 is for ever.
  Engine::Ref<ImageController> imageController;
  std::shared_ptr<Engine::SceneObject> waterPfb;  ///< The template.
  std::shared_ptr<WaterSetting> setting = std::make_shared<WaterSetting>();
  MARK(Unsaved) std::vector<Engine::Ref<Water>> waterList;  ///< The particles in the order of pouring.

  void ResetGame();          ///< Takes all water away and pours anew, with the present settings.
  void StopPourWater();      ///< What was poured flows on.
  void ContinuePourWater();  ///< Goes on with the next particle.
  PROPERTY Engine::Ref<Engine::SceneObject> WaterParent();  ///< The object that holds the particles.
  /// Tells a material how the water looks.
  void SetArraysToShader(const std::shared_ptr<Engine::Material>& mat);

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  HIDDEN void CreatorWater();
  static Engine::Routine Launch(Engine::Ref<WaterController> self, float delay);

  HIDDEN std::shared_ptr<WaterPool> _waterPool;
  HIDDEN Engine::Ref<Engine::SceneObject> _waterParent;
  HIDDEN Engine::RoutinePtr _pourIEnumerator;
};

}  // namespace Lumora::Nimbra::Water2D
