#pragma once

#include <optional>

#include "host/services/sys/sys.h"

/// Tells how fast the device is. All five levels are the same, and `Poor` until `Evaluate` is called.
namespace Pivra::Impl::Sys::Perf {

/// Goes by the shell when that calls the device poor, and otherwise by the hardware.
class AndroidPerf : public ::Pivra::Sys::IPerf {
  REFLECT()
 public:
  using PerfLevel = ::Pivra::Sys::PerfLevel;
  PerfLevel Computing() const override { return Overall(); }
  PerfLevel Graphics() const override { return Overall(); }
  PerfLevel IO() const override { return Overall(); }
  PerfLevel Memory() const override { return Overall(); }
  PerfLevel Overall() const override { return _perfLevel.value_or(PerfLevel::Poor); }
  void Evaluate() override;

 protected:
  HIDDEN std::optional<PerfLevel> _perfLevel;
};

/// Goes by the device's model. For an unknown model the level doesn't change.
class IOSPerf : public AndroidPerf {
  REFLECT()
 public:
  void Evaluate() override;
  /// The level of a model such as "iPhone12,1".
  HIDDEN static std::optional<PerfLevel> LevelOf(std::string_view model);
};

/// Always average.
class EmptyPerf : public AndroidPerf {
  REFLECT()
 public:
  void Evaluate() override { _perfLevel = PerfLevel::Average; }
};

/// What `AndroidPerf` looks at.
struct DeviceFigures {
  static DeviceFigures Read();
  ::Pivra::Sys::PerfLevel Level() const;  ///< The level, which is average when any of these figures is below its limit.

  float batteryLevel = 0;
  int32_t processorCount = 0;
  int32_t processorFrequency = 0;  ///< In MHz.
  int32_t memory = 0;              ///< In megabytes.
};

}  // namespace Pivra::Impl::Sys::Perf
