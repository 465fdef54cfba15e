#pragma once

#include "engine/tasks/task.h"

/// The kinds of sections that a start-up can have.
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

/// A section that reports more than the time that it took.
class IReportableStartup {
  REFLECT()
 public:
  virtual ~IReportableStartup() = default;
  virtual Engine::Text GetReport() = 0;
};

}  // namespace Lumora::Corla
