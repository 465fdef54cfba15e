#pragma once

#include <atomic>

#include "engine/core/console.h"
#include "host/diagnostics/logging/log_entry.h"

/// The talk with the maker's log server.
namespace Pivra::Impl::Log::Default::LogServer {

struct Answer {
  bool isAccepted = false;
  /// What the log should say about it. No text when all went well, and when the server is merely down.
  Engine::Console::Line complaint{};
};

/// Blocks for at most five seconds once the batch is on its way; for one more from when `isHurried` turns true.
Answer Send(const Engine::Text& server, std::shared_ptr<BatchLogInfo> batch, const std::atomic<bool>& isHurried);

}  // namespace Pivra::Impl::Log::Default::LogServer
