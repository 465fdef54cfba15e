#pragma once

#include "host/lifecycle/sub_app.h"

/// What the launch procedure chooses for the sub-app system.
namespace App::Main {

/// Makes a sub-app from its folder. A loader never downloads anything, and gives none when there is no folder.
class ISubAppLoader {
  REFLECT()
 public:
  virtual ~ISubAppLoader() = default;
  PROPERTY virtual bool IsAsyncLoader() const = 0;  ///< Whether `LoadAsync` is called, or `Load`.
  virtual SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) = 0;
  virtual Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) = 0;
};
using ISubAppLoaderPtr = std::shared_ptr<ISubAppLoader>;

/// Prepares a sub-app's resources before its code is loaded, and releases them at its end.
class ISubAppResPreloader {
  REFLECT()
 public:
  virtual ~ISubAppResPreloader() = default;
  virtual Engine::Task<> Preload(SubAppPtr subApp) = 0;
  virtual Engine::Task<> UnloadAll(SubAppPtr subApp) = 0;
};
using ISubAppResPreloaderPtr = std::shared_ptr<ISubAppResPreloader>;

/// Adds the host's listeners for "Back" and "Quit" to a starting sub-app's caster.
class ISubAppCastingHandler {
  REFLECT()
 public:
  virtual ~ISubAppCastingHandler() = default;
  virtual void AddListeners(const Pivra::Cast::ICasterPtr& caster) = 0;
};
using ISubAppCastingHandlerPtr = std::shared_ptr<ISubAppCastingHandler>;

/// Acts at one stage of every sub-app's life.
class ISubAppStageHandler {
  REFLECT()
 public:
  virtual ~ISubAppStageHandler() = default;
  PROPERTY virtual SubAppStageValue Stage() const = 0;
  PROPERTY virtual bool IsAsync() const = 0;  ///< Whether `HandleAsync` is called, or `Handle`.
  virtual void Handle(const SubAppPtr& subApp) = 0;
  virtual Engine::Task<> HandleAsync(SubAppPtr subApp) = 0;
};

}  // namespace App::Main
