/*
 * Queue and drop count change together, so that a loss can still be reported when the batch is
 * delivered. With five entries, keeping three removes the two oldest and adds 2 to `dropped`; the
 * array then has four entries, the notice first.
 */
#include "host/diagnostics/logging/log_batch.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

void LogBatch::Append(LogBatch later) {
  dropped += later.dropped;
  if (entries.empty()) entries.swap(later.entries);
  else std::ranges::move(later.entries, std::back_inserter(entries));
}

void LogBatch::KeepNewest(size_t count) {
  for (; entries.size() > count; ++dropped) entries.pop_front();
}

Array<LogEntry> LogBatch::ToArray() const {
  // Works on a copy: the notice never enters the queue, and a failed delivery can build the array
  // again.
  std::deque<LogEntry> all = entries;
  if (dropped > 0) {
    all.push_front({Log::LogLevel::Warning, LogEntry::kEngineTag, DateTime::Now(),
                    fmt::format("{} log entries were dropped: there was no place for them.", dropped)});
  }
  return Array<LogEntry>(all);
}

}  // namespace Pivra::Impl::Log::Default
