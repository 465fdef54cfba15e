/*
 * Looks a logger up by name for every line and hands it the text as a callback, so formatting is
 * left to the logger's decision. The levelled methods all go through `Write`, while `Exception`
 * passes the error on directly. Without a logger, both do nothing.
 */
#pragma once

#include <fmt/format.h>

#include "host/services/log/log.h"

namespace Lumora::Nimbra::Assets {

/// A named logger that writes errors only, until somebody lowers its level. What it doesn't write isn't put together.
///
///     kLog.Info("RemoveCatalog: {}", id);
class QuietLog {
 public:
  // Keeps only the pointer, so the name must outlive the logger, as a literal does.
  explicit constexpr QuietLog(const char* name) : _name(name) {}

  template <class... A>
  void Info(fmt::format_string<A...> line, const A&... arguments) const {
    Write(Pivra::Log::LogLevel::Info, line, arguments...);
  }
  template <class... A>
  void Warning(fmt::format_string<A...> line, const A&... arguments) const {
    Write(Pivra::Log::LogLevel::Warning, line, arguments...);
  }
  template <class... A>
  void Error(fmt::format_string<A...> line, const A&... arguments) const {
    Write(Pivra::Log::LogLevel::Error, line, arguments...);
  }
  void Exception(const Engine::ErrorPtr& error) const {
    if (const auto logger = Logger()) logger->Exception(error);
  }

 private:
  std::shared_ptr<Pivra::Log::ILogger> Logger() const {
    return Pivra::Log::GetLogger(_name, Pivra::Log::LogLevel::Error);
  }
  template <class... A>
  void Write(Pivra::Log::LogLevel level, fmt::format_string<A...> line, const A&... arguments) const {
    const auto logger = Logger();
    if (!logger) return;
    // The callback refers to the arguments by reference, so it is valid only during this call.
    logger->TryLog(level, [&]() -> Engine::Value {
      return Engine::Text(fmt::vformat(line, fmt::make_format_args(arguments...)));
    });
  }

  const char* _name;
};

}  // namespace Lumora::Nimbra::Assets
