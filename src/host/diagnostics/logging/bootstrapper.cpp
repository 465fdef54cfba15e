#include "host/diagnostics/logging/bootstrapper.h"

#include "host/diagnostics/logging/log_uploader.h"
#include "host/diagnostics/logging/logger_factory.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"

namespace Pivra::Impl::Log {

void Bootstrapper::OnExecute() {
  Default::LogUploader::Initialize();
  ::Pivra::Log::SetInstance(std::make_shared<Default::LoggerFactory>());
  Lumora::Nimbra::NimbraLogHandler::AddPrunePrefix("Pivra.Log:");
}

}  // namespace Pivra::Impl::Log
