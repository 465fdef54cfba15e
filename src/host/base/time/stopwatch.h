#pragma once

#include "engine/core/dictionary.h"
#include "engine/core/disposable.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

class StopwatchReporter;
using StopwatchReporterPtr = std::shared_ptr<StopwatchReporter>;

/// Times the scope it stands in and logs its milliseconds:
///
///     Stopwatch stopwatch("Copy sub-app");        // "Copy sub-app: (12.5) ms"
class Stopwatch : public Engine::IDisposable {
  REFLECT()
 public:
  /// Starts measuring. A time below `minTimeThreshold` whole milliseconds isn't logged, but is always given to
  /// `reporter`.
  explicit Stopwatch(Engine::Text desc, StopwatchReporterPtr reporter = nullptr, int32_t minTimeThreshold = 1);
  Stopwatch(Engine::Text desc, StopwatchReporterPtr reporter, bool dontPrintAfterFinish, int32_t minTimeThreshold = 1);
  ~Stopwatch() override;
  Stopwatch(const Stopwatch&) = delete;

  /// Ends the measurement before the end of the scope. A second call measures again from the same start.
  void Dispose() override;

 private:
  Engine::Text _desc;
  StopwatchReporterPtr _reporter;
  bool _dontPrint;
  int32_t _minTimeThreshold;
  double _start;
  bool _disposed = false;
};

/// Collects the figures of many stopwatches: total, average and count for each description.
class StopwatchReporter {
  REFLECT()
 public:
  explicit StopwatchReporter(Engine::Text name) : Name(std::move(name)) {}

  void AddInfo(const Engine::Text& desc, float t);
  void Report();  ///< Logs the report. This and `ReportString` forget all figures afterwards.
  Engine::Text ReportString();

  const Engine::Text Name;

 private:
  Engine::Dictionary<Engine::Text, std::vector<float>> _dict;
};

}  // namespace Lumora::Corla
