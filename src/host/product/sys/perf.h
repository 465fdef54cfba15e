#pragma once

#include <optional>

#include "host/services/sys/sys.h"

/// How capable the device is. All five levels are one, and `Poor` until `Evaluate`.
namespace Pivra::Impl::Sys::Perf {

/// By the shell's word where that calls the device poor, else by its hardware.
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

/// By the model. One that it doesn't know changes nothing.
class IOSPerf : public AndroidPerf {
  REFLECT()
 public:
  void Evaluate() override;
  /// Of "iPhone12,1".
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
  ::Pivra::Sys::PerfLevel Level() const;  ///< Average when any of them is below its mark.

  float batteryLevel = 0;
  int32_t processorCount = 0;
  int32_t processorFrequency = 0;  ///< In MHz.
  int32_t memory = 0;              ///< In megabytes.
};

}  // namespace Pivra::Impl::Sys::Perf
