#pragma once

#include "engine/scene/component.h"
#include "engine/tasks/task.h"

namespace Pivra::Impl::Log::Default {

/// Drives the `LogUploader`, and puts its entries on the debug panel.
class LogUploaderScript : public Engine::Component {
  REFLECT()
 public:
  static constexpr float INTERVAL = 1;

  /// Makes one attempt, unless one is running. Its errors are written to the console.
  static Engine::Task<> TryUpload();

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  /// Last, for the lines that others write when they pause or quit.
  int32_t ExecutionOrder() const override { return INT32_MAX; }
};

}  // namespace Pivra::Impl::Log::Default
