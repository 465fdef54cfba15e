#pragma once

#include "engine/core/console.h"
#include "engine/tasks/task.h"
#include "host/diagnostics/logging/log_collector.h"
#include "host/diagnostics/logging/log_files.h"

namespace Pivra::Impl::Log::Default {

/// Brings what was collected to the server or into the files. An entry stays in its outbox until one of them has it,
/// and no longer. It is for the main thread, and must outlive its work.
class LogCourier {
 public:
  LogCourier(LogCollector& collector, Engine::Text server, BatchLogInfo sender, LogFiles files)
      : _collector(collector), _server(std::move(server)), _sender(std::move(sender)), _files(std::move(files)) {}

  /// Tries to deliver all that was collected until now. Does nothing while another attempt runs.
  Engine::Task<> Deliver(bool triesServer);
  /// Writes all that was collected into the files inside this call, even while an attempt runs.
  void Flush();

 private:
  Engine::Task<> OnWorker(void (LogCourier::*step)());

  void Upload();
  void Save();
  void Trim();
  void Clear();
  void Complain(const Engine::Console::Line& line);

  LogCollector& _collector;
  const Engine::Text _server;
  const BatchLogInfo _sender;
  bool _isDelivering = false;
  std::atomic<bool> _isHurried{false};
  Engine::Task<> _work = Engine::Task<>::Completed();

  // Only `_work` may use these until it ends.
  LogBatch _outbox;
  LogFiles _files;
  std::vector<Engine::Text> _complaints;  // those that stand in the outbox
};

}  // namespace Pivra::Impl::Log::Default
