/*
 * Sorts the device into a level, which the getters then hand out until the next `Evaluate`. On
 * Android the shell is asked first, and the hardware is read just when the shell doesn't call the
 * device poor. On iOS the model's name alone decides.
 */
#include "host/product/sys/perf.h"

#include <regex>

#include "engine/application/hardware.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "host/services/request/request.h"

namespace Pivra::Impl::Sys::Perf {

using namespace Engine;
using PerfLevel = ::Pivra::Sys::PerfLevel;

DeviceFigures DeviceFigures::Read() {
  return {Hardware::BatteryLevel(), Hardware::ProcessorCount(), Hardware::ProcessorFrequency(), Hardware::Memory()};
}

PerfLevel DeviceFigures::Level() const {
  // One figure below its limit is enough: 8 cores at 2800 MHz with 8000 MB still give Average when
  // the battery level is 0.1.
  const bool isWeak = batteryLevel < 0.15f || processorCount < 8 || processorFrequency < 2600 || memory < 6000;
  return isWeak ? PerfLevel::Average : PerfLevel::Good;
}

void AndroidPerf::Evaluate() {
  const auto [success, data] = ::Pivra::Request::OpenProtocol("util/needLimitMemoryUsage");
  // An answer without data counts as poor, while a failed call leaves the decision to the
  // hardware.
  const bool isPoor = success && (!data || data->To<bool>());
  _perfLevel = isPoor ? PerfLevel::Poor : DeviceFigures::Read().Level();
}

std::optional<PerfLevel> IOSPerf::LevelOf(std::string_view model) {
  static const std::regex pattern(R"((i[a-zA-Z]+)\s*(\d+),(\d+))");
  std::match_results<std::string_view::const_iterator> match;
  if (!std::regex_search(model.begin(), model.end(), match, pattern)) return std::nullopt;
  const std::string family = Unicode::ToLower(match.str(1));
  // A number that can't be read counts as 1, which is Poor in both families.
  const int64_t major = Numbers::TryInt64(match.str(2)).value_or(1);
  if (family == "ipad") return major < 8 ? PerfLevel::Poor : major > 10 ? PerfLevel::Good : PerfLevel::Average;
  if (family == "iphone") return major < 10 ? PerfLevel::Poor : major < 12 ? PerfLevel::Average : PerfLevel::Good;
  return std::nullopt;
}

void IOSPerf::Evaluate() {
  if (const auto level = LevelOf(Hardware::Model())) _perfLevel = level;
}

}  // namespace Pivra::Impl::Sys::Perf
