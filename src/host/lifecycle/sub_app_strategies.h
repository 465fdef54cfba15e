#pragma once

#include "engine/tasks/task.h"
#include "host/lifecycle/sub_app_launch_mode.h"
#include "host/lifecycle/sub_app_stage_value.h"
#include "host/services/cast/cast.h"

/// The parts that the launch procedure chooses for the sub-app system.
namespace App::Main {

class SubApp;
using SubAppPtr = std::shared_ptr<SubApp>;

/// Makes a sub-app from its folder. A loader never downloads anything: without a folder it gives none.
class ISubAppLoader {
 public:
  virtual ~ISubAppLoader() = default;
  virtual bool IsAsyncLoader() const = 0;  ///< Whether the asynchronous function is called, and not the plain one.
  virtual SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) = 0;
  virtual Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) = 0;
};

/// Loads a sub-app's resources before its code is loaded, and releases them when it ends.
class ISubAppResPreloader {
 public:
  virtual ~ISubAppResPreloader() = default;
  virtual Engine::Task<> Preload(SubAppPtr subApp) = 0;
  virtual Engine::Task<> UnloadAll(SubAppPtr subApp) = 0;
};

/// Adds the host's listeners for going back and for quitting to the caster of a sub-app that starts.
class ISubAppCastingHandler {
 public:
  virtual ~ISubAppCastingHandler() = default;
  virtual void AddListeners(const std::shared_ptr<Pivra::Cast::ICaster>& caster) = 0;
};

/// Does something at one point of every sub-app's life.
class ISubAppStageHandler {
 public:
  virtual ~ISubAppStageHandler() = default;
  virtual SubAppStageValue Stage() const = 0;
  virtual bool IsAsync() const = 0;  ///< Whether the asynchronous function is called, and not the plain one.
  virtual void Handle(const SubAppPtr& subApp) = 0;
  virtual Engine::Task<> HandleAsync(SubAppPtr subApp) = 0;
};

}  // namespace App::Main
