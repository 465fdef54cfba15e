#pragma once

#include "host/lifecycle/sub_app_strategies.h"

/// What the host does at the stages of every sub-app's life.
namespace App::Main {

/// Base of handlers that nobody has to wait for.
class SyncStageHandler : public ISubAppStageHandler {
 public:
  explicit SyncStageHandler(SubAppStageValue stage) : _stage(stage) {}
  SubAppStageValue Stage() const override { return _stage; }
  bool IsAsync() const override { return false; }
  Engine::Task<> HandleAsync(SubAppPtr) override { throw Engine::NotSupportedException(); }

 private:
  SubAppStageValue _stage;
};

/// Gives the sub-app a content system of its own, and has errors in the log name it.
class SubAppStartingStageHandler : public SyncStageHandler {
  REFLECT()
 public:
  SubAppStartingStageHandler() : SyncStageHandler(SubAppStageValue::Starting) {}
  void Handle(const SubAppPtr& subApp) override;
};

/// Chooses how it is drawn.
class SubAppStartDomainLoadingHandler : public SyncStageHandler {
  REFLECT()
 public:
  SubAppStartDomainLoadingHandler() : SyncStageHandler(SubAppStageValue::StartDomainLoading) {}
  void Handle(const SubAppPtr& subApp) override;
};

/// Ends its tweens, and the way it was drawn.
class SubAppDestroyingStageHandler : public SyncStageHandler {
  REFLECT()
 public:
  SubAppDestroyingStageHandler() : SyncStageHandler(SubAppStageValue::Destroying) {}
  void Handle(const SubAppPtr& subApp) override;
};

/// Ends its catalogs, and what its scenes have set for drawing and the frame rate.
class SubAppDestroyedStageHandler : public SyncStageHandler {
  REFLECT()
 public:
  SubAppDestroyedStageHandler() : SyncStageHandler(SubAppStageValue::Destroyed) {}
  void Handle(const SubAppPtr& subApp) override;
};

}  // namespace App::Main
