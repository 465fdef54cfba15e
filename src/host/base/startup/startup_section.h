#pragma once

#include "engine/tasks/task.h"

/// What a section of the start-up can be.
namespace Lumora::Corla {

class IAppStartup {
  REFLECT()
 public:
  virtual ~IAppStartup() = default;
  virtual void Execute() = 0;
};

class IAsyncAppStartup {
  REFLECT()
 public:
  virtual ~IAsyncAppStartup() = default;
  virtual Engine::Task<> ExecuteAsync() = 0;
};

/// A section that has more to tell than how long it took.
class IReportableStartup {
  REFLECT()
 public:
  virtual ~IReportableStartup() = default;
  virtual Engine::Text GetReport() = 0;
};

}  // namespace Lumora::Corla
