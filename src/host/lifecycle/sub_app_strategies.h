#pragma once

#include "engine/tasks/task.h"
#include "host/lifecycle/sub_app_launch_mode.h"
#include "host/lifecycle/sub_app_stage_value.h"
#include "host/services/cast/cast.h"

/// What the launch procedure chooses for the sub-app system.
namespace App::Main {

class SubApp;
using SubAppPtr = std::shared_ptr<SubApp>;

/// Makes a sub-app from its folder. It never downloads anything; without a folder it gives none.
class ISubAppLoader {
 public:
  virtual ~ISubAppLoader() = default;
  virtual bool IsAsyncLoader() const = 0;  ///< Which of the two is called.
  virtual SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) = 0;
  virtual Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) = 0;
};

/// Makes a sub-app's resources ready before its code is loaded, and lets go of them at its end.
class ISubAppResPreloader {
 public:
  virtual ~ISubAppResPreloader() = default;
  virtual Engine::Task<> Preload(SubAppPtr subApp) = 0;
  virtual Engine::Task<> UnloadAll(SubAppPtr subApp) = 0;
};

/// Puts the host's listeners, for going back and for quitting, on a starting sub-app's caster.
class ISubAppCastingHandler {
 public:
  virtual ~ISubAppCastingHandler() = default;
  virtual void AddListeners(const std::shared_ptr<Pivra::Cast::ICaster>& caster) = 0;
};

/// Acts at one point of every sub-app's life.
class ISubAppStageHandler {
 public:
  virtual ~ISubAppStageHandler() = default;
  virtual SubAppStageValue Stage() const = 0;
  virtual bool IsAsync() const = 0;  ///< Which of the two is called.
  virtual void Handle(const SubAppPtr& subApp) = 0;
  virtual Engine::Task<> HandleAsync(SubAppPtr subApp) = 0;
};

}  // namespace App::Main
