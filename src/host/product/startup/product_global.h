#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Product {

class ProductStarter;

/// The product layer as a whole.
class ProductGlobal {
  REFLECT()
 public:
  PROPERTY static std::shared_ptr<ProductStarter> Starter();  ///< Makes a new section that starts the product layer.
  /// The scene object "[ProductGlobal]", which carries the layer's components and outlives every scene.
  PROPERTY static Engine::Ref<Engine::SceneObject> RootObject();

 private:
  HIDDEN inline static Engine::Ref<Engine::SceneObject> _rootGo;
};

}  // namespace Lumora::Nimbra::Product
