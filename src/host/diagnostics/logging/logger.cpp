#include "host/diagnostics/logging/logger.h"

#include "host/diagnostics/logging/log_uploader.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

void Logger::Write(Log::LogLevel level, const Value& content, const Color& color) {
  // The entry comes first: it gets its stack when the console tells of the line.
  if (level == Log::LogLevel::Exception) LogUploader::AddEntry(content.As<ErrorPtr>()->Message(), _name, level);
  else LogUploader::AddEntry(content, _name, level);
  _consoleLogger->Write(level, content, color);
}

}  // namespace Pivra::Impl::Log::Default
