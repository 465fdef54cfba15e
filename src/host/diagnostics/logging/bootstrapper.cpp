#include "host/diagnostics/logging/bootstrapper.h"

#include "engine/tasks/main_thread.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/diagnostics/logging/logger_factory.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/diagnostics/printers/nimbra_screen_printer.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log {

using NimbraPrintScreen::NimbraScreenPrinter;

void BootstrapperBase::Execute() {
  OnExecute();
  ::Pivra::Log::SetInstance(std::make_shared<NimbraScreenPrinter>());
  // The first line may come from any thread, but the panel and the settings belong to the main one.
  if (Device::IsDebugBuild()) Engine::MainThread::RunOrPost(&NimbraScreenPrinter::AddCheats);
}

void Bootstrapper::OnExecute() {
  Default::LogUploader::Initialize();
  ::Pivra::Log::SetInstance(std::make_shared<Default::LoggerFactory>());
  Lumora::Nimbra::NimbraLogHandler::AddPrunePrefix("Pivra.Log:");
}

}  // namespace Pivra::Impl::Log
