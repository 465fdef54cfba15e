/*
 * Makes one scene object on first use, and another whenever the stored reference tests empty.
 */
#include "host/base/global/global_object.h"

namespace Lumora::Corla {

Engine::Ref<Engine::SceneObject> GlobalObject::Ins() {
  static auto& ins = *new Engine::Ref<Engine::SceneObject>();
  if (!ins) {
    ins = Engine::SceneObject::Create("{Lumora.Corla}");
    ins->KeepAcrossLoads();
  }
  return ins;
}

}  // namespace Lumora::Corla
