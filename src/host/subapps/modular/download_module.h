#pragma once

#include "engine/tasks/cancellation.h"

namespace App::Main {

/// One step of a modular download.
class ISubAppDownloadModule {
  REFLECT()
 public:
  virtual ~ISubAppDownloadModule() = default;
  PROPERTY virtual Engine::Text Name() const = 0;
  /// The weight of this step in the progress of the whole download.
  PROPERTY virtual float TotalProgressShare() const = 0;
  PROPERTY virtual int32_t FileDownloaded() const = 0;  ///< How many archives the last run has downloaded.
  PROPERTY virtual int64_t SizeTotal() const = 0;       ///< The size of these archives in bytes.
  /// Runs the step. `progress` is called with the step's own progress, from 0 to 1. After an error the task fails with
  /// it.
  virtual Engine::Task<> StartDownload(Engine::CancelToken token, Engine::Action<float> progress) = 0;
  virtual Engine::Text GetStage() const = 0;  ///< The step's name for analytics.
};
using ISubAppDownloadModulePtr = std::shared_ptr<ISubAppDownloadModule>;

}  // namespace App::Main
