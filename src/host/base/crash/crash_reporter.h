#pragma once

#include <memory>

#include "engine/core/exception.h"

/// Passes errors that nobody has caught to the registered handlers, one error a second.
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

/// Errors may come from any thread; call everything else on the main thread. When many errors come at once, the latest
/// eleven are kept.
class CrashReporter {
 public:
  static void Initialize();  ///< Starts the reporter. Earlier errors aren't reported.

  /// Adds a handler. A handler that is added twice is called once.
  static void RegisterReportHandler(std::shared_ptr<ICrashReportHandler> handler);
  static void UnregisterReportHandler(const std::shared_ptr<ICrashReportHandler>& handler);
  static void SetInfoSetter(std::shared_ptr<ICrashReportInfoSetter> infoSetter);
  /// Adds a value that is sent with every report.
  static void SetCustomInfo(const Engine::Text& key, const Engine::Text& value);
};

}  // namespace Lumora::Corla
