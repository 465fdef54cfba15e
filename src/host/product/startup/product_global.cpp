#include "host/product/startup/product_global.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

Ref<SceneObject> ProductGlobal::RootObject() {
  if (!_rootGo) {
    _rootGo = SceneObject::Create("[ProductGlobal]");
    _rootGo->KeepAcrossLoads();
  }
  return _rootGo;
}

}  // namespace Lumora::Nimbra::Product
