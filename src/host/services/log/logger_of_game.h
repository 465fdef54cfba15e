#pragma once

#include "host/services/log/log.h"

namespace Pivra {

/// What `Log.GetLogger` gives hot code: a game may have installed a factory of its own. The host's `Log::GetLogger` asks
/// only the host's, since the host keeps its loggers for the whole run.
std::shared_ptr<Log::ILogger> LoggerOfGame(const Engine::Text& tagName, Log::LogLevel defaultLogLevel);

}  // namespace Pivra
