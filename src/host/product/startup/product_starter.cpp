#include "host/product/startup/product_starter.h"

#include "host/product/native/native_message_handler_ctrl.h"
#include "host/product/startup/crash_hooks.h"
#include "host/product/startup/product_global.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Corla::CrashReporter;

std::shared_ptr<ProductStarter> ProductGlobal::Starter() { return std::make_shared<ProductStarter>(); }

Task<> ProductStarter::ExecuteAsync() {
  const Ref<SceneObject> root = ProductGlobal::RootObject();
  root->SetActive(true);
  root->AddComponent<CrashReportStarter>();
  CrashReporter::RegisterReportHandler(std::make_shared<TalvaneCrashReporter>());
  CrashReporter::SetInfoSetter(std::make_shared<TalvaneCrashReportInfoSetter>());
  NativeMessageHandlerCtrl::Startup();
  co_return;
}

}  // namespace Lumora::Nimbra::Product
