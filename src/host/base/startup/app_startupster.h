#pragma once

#include <vector>

#include "host/base/startup/startup_section.h"

namespace Lumora::Corla {

/// The sections of a start-up, run one after another. The app's own class derives from it and adds them:
///
///     AppStartup::AppStartup() {
///       AddSection([] { Cache::Initialize(); }, "Cache");
///       AddBatchSection([] { return Fonts::Load(); }, "Fonts");       // these two at the same time
///       AddBatchSection([] { return Sounds::Load(); }, "Sounds");
///     }
///
/// A section that fails is logged, and the next one runs. Debug builds log how long each took.
class AppStartupster {
  REFLECT()
 public:
  /// A section that has another name than its class.
  class INamedDelegateStartup {
    REFLECT()
   public:
    virtual ~INamedDelegateStartup() = default;
    PROPERTY virtual Engine::Text Name() const = 0;
  };

  virtual ~AppStartupster() = default;

  /// Adds a section. None is ignored. A section that is added while others run is run after them.
  void AddSection(std::shared_ptr<IAppStartup> section);
  void AddSection(Engine::Action<> section, Engine::Text name);
  void AddSection(std::shared_ptr<IAsyncAppStartup> section);
  void AddSection(Engine::Delegate<Engine::Task<>()> section, Engine::Text name);

  /// Members of a batch run side by side: plain ones on worker threads, those with a task on the main thread. Additions
  /// that follow each other make one batch.
  void AddBatchSection(std::shared_ptr<IAsyncAppStartup> section);
  void AddBatchSection(Engine::Delegate<Engine::Task<>()> section, Engine::Text name);
  void AddBatchSection(std::shared_ptr<IAppStartup> section);
  void AddBatchSection(Engine::Action<> section, Engine::Text name);

  /// The start-up calls this once, and keeps the object until the task ends. The task never fails.
  HIDDEN Engine::Task<> Run();

 protected:
  AppStartupster() = default;

 private:
  class BatchableAsyncAppStartup;
  struct Section {
    Engine::Text name;
    Engine::Delegate<Engine::Task<>()> run;
    std::shared_ptr<IReportableStartup> report;
    std::shared_ptr<BatchableAsyncAppStartup> batch;
  };

  HIDDEN void AddToBatch(Section member);

  HIDDEN std::vector<Section> _sections;
};

}  // namespace Lumora::Corla
