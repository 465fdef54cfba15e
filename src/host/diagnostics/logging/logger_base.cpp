#include "host/diagnostics/logging/logger_base.h"

#include "engine/core/console.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using Level = Log::LogLevel;

Color LoggerBase::InfoColor() const {
  std::lock_guard lock(_colorMutex);
  return _infoColor;
}

void LoggerBase::SetInfoColor(Color value) {
  std::lock_guard lock(_colorMutex);
  _infoColor = value;
}

void LoggerBase::Info(const Value& content) {
  if (Accepts(Level::Info)) WriteFor(__builtin_return_address(0), Level::Info, content, InfoColor());
}
void LoggerBase::Info(const Value& content, const Color& color) {
  if (Accepts(Level::Info)) WriteFor(__builtin_return_address(0), Level::Info, content, color);
}
void LoggerBase::Warning(const Value& content) {
  if (Accepts(Level::Warning)) WriteFor(__builtin_return_address(0), Level::Warning, content);
}
void LoggerBase::Error(const Value& content) {
  if (Accepts(Level::Error)) WriteFor(__builtin_return_address(0), Level::Error, content);
}
void LoggerBase::Exception(const ErrorPtr& content) {
  if (content && Accepts(Level::Exception)) WriteFor(__builtin_return_address(0), Level::Exception, content);
}

void LoggerBase::TryLog(Level logLevel, const Delegate<Value()>& onLogGranted) {
  if (!onLogGranted || LogLevel() > logLevel) return;
  const Value content = onLogGranted();
  const bool fits = logLevel == Level::Exception ? content && content.Is<ErrorPtr>()
                                                 : logLevel >= Level::Info && logLevel <= Level::Error;
  if (fits && Accepts(logLevel))
    WriteFor(__builtin_return_address(0), logLevel, content, logLevel == Level::Info ? InfoColor() : Color());
}

void LoggerBase::WriteFor(const void* returnAddress, Level level, const Value& content, const Color& color) {
  const Console::Caller caller(returnAddress);
  Write(level, content, color);
}

}  // namespace Pivra::Impl::Log::Default
