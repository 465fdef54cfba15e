/*
 * Finds the app's message component by name and attaches it to the scene object that the shell
 * addresses, creating that object if needed. Once this has worked, a flag makes later calls do
 * nothing.
 */
#include "host/product/native/native_message_handler_ctrl.h"

#include "engine/scene/scene_object.h"
#include "host/base/reflection/reflection_util.h"
#include "host/base/startup/app_startup_system.h"
#include "host/product/analytics/analytics.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;

void NativeMessageHandlerCtrl::Startup() {
  if (_started) return;
  const TypeInfo* type = Corla::ReflectionUtil::FindType(
      Corla::AppStartupSystem::MAIN_SCRIPT_ASSEMBLY, "Lumora.Nimbra.Product.NativeMessageHandler");
  if (!type) return Log::Error("NativeMessageHandler NotFound");
  Ref<SceneObject> object = SceneObject::Find(NativeMessageHandlerConsts::GAME_OBJECT_NAME);
  // Only an object made here is told to outlive scene loads; an existing one is used as it is.
  if (!object) {
    object = SceneObject::Create(NativeMessageHandlerConsts::GAME_OBJECT_NAME);
    object->KeepAcrossLoads();
  }
  Log::Info("NativeMessageHandler Initialized");
  object->AddComponent(*type);
  Analytics::Talvane()->Event("NIMBRA_STARTUP", "25");
  _started = true;
}

}  // namespace Lumora::Nimbra::Product
