#pragma once

#include "engine/tasks/cancellation.h"

namespace App::Main {

/// One step of a modular download.
class ISubAppDownloadModule {
  REFLECT()
 public:
  virtual ~ISubAppDownloadModule() = default;
  PROPERTY virtual Engine::Text Name() const = 0;
  PROPERTY virtual float TotalProgressShare() const = 0;  ///< Its weight in the progress of the whole.
  PROPERTY virtual int32_t FileDownloaded() const = 0;    ///< Archives, by the last run.
  PROPERTY virtual int64_t SizeTotal() const = 0;         ///< Of these, in bytes.
  /// Fails with what went wrong. `progress` gets its own progress, from 0 to 1.
  virtual Engine::Task<> StartDownload(Engine::CancelToken token, Engine::Action<float> progress) = 0;
  virtual Engine::Text GetStage() const = 0;  ///< For analytics.
};
using ISubAppDownloadModulePtr = std::shared_ptr<ISubAppDownloadModule>;

}  // namespace App::Main
