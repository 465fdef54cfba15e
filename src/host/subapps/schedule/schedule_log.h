#pragma once

#include "host/subapps/schedule/super_download_provider.h"

/// The lines of the scheduler and its entries.
namespace App::Main {

template <class... A>
void LogInfo(fmt::format_string<A...> format, A&&... arguments) {
  if (const auto logger = SubAppSuperDownloadProvider::Logger()) {
    logger->Info(Engine::Value(fmt::format(format, std::forward<A>(arguments)...)));
  }
}

/// Inside a `catch (...)`.
inline void LogException() {
  if (const auto logger = SubAppSuperDownloadProvider::Logger()) logger->Exception(Engine::CurrentError());
}

}  // namespace App::Main
