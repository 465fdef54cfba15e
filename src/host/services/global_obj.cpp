/*
 * Hands out one shared scene object, created again whenever the kept reference tests empty.
 */
#include "host/services/global_obj.h"

namespace Pivra {

Engine::Ref<Engine::SceneObject> GlobalObj::Ins() {
  static auto& ins = *new Engine::Ref<Engine::SceneObject>();
  if (!ins) ins = Engine::SceneObject::Create("{Pivra}");
  ins->KeepAcrossLoads();
  return ins;
}

}  // namespace Pivra
