#pragma once

#include <deque>

#include "host/diagnostics/logging/log_entry.h"

namespace Pivra::Impl::Log::Default {

/// Entries that wait to be delivered, oldest first, and how many before them had to be given up.
struct LogBatch {
  bool IsEmpty() const { return entries.empty() && dropped == 0; }
  void Append(LogBatch later);
  void KeepNewest(size_t count);
  /// What is delivered: where entries were dropped, one that says so comes first.
  Engine::Array<LogEntry> ToArray() const;

  std::deque<LogEntry> entries;
  size_t dropped = 0;
};

}  // namespace Pivra::Impl::Log::Default
