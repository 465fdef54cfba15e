#pragma once

#include "engine/scene/component.h"
#include "host/base/crash/crash_reporter.h"

namespace Lumora::Nimbra::Product {

/// Sends errors that nobody caught to the maker, through the native shell. A failure to do so is only told on the
/// console: as an error of its own it would be sent in its turn.
class TalvaneCrashReporter : public Corla::ICrashReportHandler {
  REFLECT()
 public:
  void Report(const Engine::ErrorPtr& ex) override;
};

/// What is known about the app when it fails. The open protocol's log doesn't show it.
class TalvaneCrashReportInfoSetter : public Corla::ICrashReportInfoSetter {
  REFLECT()
 public:
  static constexpr const char* PROTOCOL = "util/setCrashTag";
  TalvaneCrashReportInfoSetter();
  void SetCustomInfo(const Engine::Text& key, const Engine::Text& value) override;
};

/// Adds to each report in which app it happened, and on what device.
class CrashReportStarter : public Engine::Component {
  REFLECT()
 protected:
  void OnStart() override;
};

}  // namespace Lumora::Nimbra::Product
