#pragma once

#include <mutex>
#include <vector>

#include "host/diagnostics/logging/log_batch.h"

namespace Pivra::Impl::Log::Default {

/// Makes one entry of each line, although a logger's line on the main thread comes twice: from the logger, with its
/// tag, and then from the console, with its stack. It never logs itself.
class LogCollector {
 public:
  /// Any thread may call this.
  void Add(LogEntry entry);
  /// Adds a line of the console. When a logger has added the same line already, that entry only gets the line's stack.
  /// This and `Take` are for the main thread.
  void AddFromConsole(LogEntry line);
  LogBatch Take();

 private:
  void Push(LogEntry entry);
  LogEntry* Find(size_t number);

  std::mutex _mutex;
  LogBatch _batch;
  /// The numbers of the entries whose console line may still come. Only these are compared: any other one that reads
  /// alike is another line.
  std::vector<size_t> _awaited;
};

}  // namespace Pivra::Impl::Log::Default
