/*
 * Measures the milliseconds from construction to `Dispose`, which the destructor calls if nobody
 * has done so. A figure goes to the optional reporter, which groups figures by description until a
 * report is asked for, and to the console unless it is too short or silenced.
 */
#include "host/base/time/stopwatch.h"

#include <numeric>

#include "engine/core/clock.h"
#include "engine/core/console.h"
#include "engine/core/numbers.h"

namespace Lumora::Corla {

using namespace Engine;

Stopwatch::Stopwatch(Text desc, StopwatchReporterPtr reporter, int32_t minTimeThreshold)
    : Stopwatch(std::move(desc), std::move(reporter), false, minTimeThreshold) {}

Stopwatch::Stopwatch(Text desc, StopwatchReporterPtr reporter, bool dontPrintAfterFinish, int32_t minTimeThreshold)
    : _desc(std::move(desc)),
      _reporter(std::move(reporter)),
      _dontPrint(dontPrintAfterFinish),
      _minTimeThreshold(minTimeThreshold),
      _start(Clock::Milliseconds()) {}

Stopwatch::~Stopwatch() {
  if (!_disposed) Dispose();
}

void Stopwatch::Dispose() {
  double elapsed = Clock::Milliseconds() - _start;
  _disposed = true;
  if (_reporter && !_desc.IsEmpty()) _reporter->AddInfo(_desc, static_cast<float>(elapsed));
  // The fraction is cut before the comparison: with a threshold of 1, 0.9 ms counts as 0 and isn't
  // logged, while 1.2 ms is. `_dontPrint` has an effect only together with a reporter.
  if (static_cast<int64_t>(elapsed) < _minTimeThreshold || (_reporter && _dontPrint)) return;
  Console::Info(fmt::format("{}{}({}) ms", _desc, _desc.IsEmpty() ? "" : ": ", Numbers::General(elapsed)));
}

void StopwatchReporter::AddInfo(const Text& desc, float t) { _dict[desc].push_back(t); }

void StopwatchReporter::Report() { Console::Info(ReportString()); }

Text StopwatchReporter::ReportString() {
  // Taking the figures out leaves an empty dictionary, so a report covers what came since the last
  // one. No list in it is empty, because `AddInfo` makes a list only to put a figure in, so the
  // division below has a count of at least 1.
  auto figures = std::exchange(_dict, {});
  std::string report = fmt::format("{} Stopwatch Report:\n", Name);
  for (const auto& [desc, times] : figures) {
    double total = std::accumulate(times.begin(), times.end(), 0.0);
    report +=
        fmt::format("{} | total: {} | avg: {} | count: {}\n", desc, Numbers::General(static_cast<float>(total)),
                    Numbers::General(static_cast<float>(total / static_cast<double>(times.size()))), times.size());
  }
  return report;
}

}  // namespace Lumora::Corla
