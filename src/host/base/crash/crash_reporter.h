#pragma once

#include <memory>

#include "engine/core/exception.h"

/// Hands the errors that nobody caught to whoever reports them, one a second.
///
///     CrashReporter::Initialize();
///     CrashReporter::RegisterReportHandler(std::make_shared<MailHandler>());
///     CrashReporter::SetCustomInfo("Scene", "map");
namespace Lumora::Corla {

class ICrashReportHandler {
  REFLECT()
 public:
  virtual ~ICrashReportHandler() = default;
  virtual void Report(const Engine::ErrorPtr& ex) = 0;
};

class ICrashReportInfoSetter {
  REFLECT()
 public:
  virtual ~ICrashReportInfoSetter() = default;
  virtual void SetCustomInfo(const Engine::Text& key, const Engine::Text& value) = 0;
};

/// Errors may come from any thread; everything else is for the main thread. Of a burst, the latest eleven are kept.
class CrashReporter {
 public:
  static void Initialize();  ///< Only errors that come afterwards are reported.

  static void RegisterReportHandler(std::shared_ptr<ICrashReportHandler> handler);  ///< Once each.
  static void UnregisterReportHandler(const std::shared_ptr<ICrashReportHandler>& handler);
  static void SetInfoSetter(std::shared_ptr<ICrashReportInfoSetter> infoSetter);
  /// Adds to what is sent with every report.
  static void SetCustomInfo(const Engine::Text& key, const Engine::Text& value);
};

}  // namespace Lumora::Corla
