#pragma once

#include "host/subapps/schedule/super_download.h"

/// Middlewares and stage handlers that call a function, and the middleware that the app always uses.
///
///     scheduler->AddDownloadableMiddleware(std::make_shared<FuncDownloadableMiddleware>(
///         [](const IDownloadEntryPtr&) -> ErrorPtr { return IsAtHome() ? nullptr : notNow; }));
namespace App::Main {

class ActionStageHandler : public IDownloadStageHandler {
  REFLECT()
 public:
  using Func = Engine::Delegate<Engine::ErrorPtr(IDownloadEntryPtr)>;

  ActionStageHandler(SubAppSuperDownloadStage stage, Func func) : _stage(stage), _func(std::move(func)) {}

  SubAppSuperDownloadStage Stage() const override { return _stage; }
  Engine::ErrorPtr OnStage(const IDownloadEntryPtr& entry) override {
    return _func && _func.IsAlive() ? _func(entry) : nullptr;
  }

 private:
  SubAppSuperDownloadStage _stage;
  Func _func;
};

class FuncDownloadableMiddleware : public IDownloadableMiddleware {
  REFLECT()
 public:
  using Func = Engine::Delegate<Engine::ErrorPtr(IDownloadEntryPtr)>;

  explicit FuncDownloadableMiddleware(Func func) : _func(std::move(func)) {}

  bool IsAsyncOperation() const override { return false; }
  Engine::ErrorPtr Downloadable(const IDownloadEntryPtr& entry) override {
    return _func && _func.IsAlive() ? _func(entry) : nullptr;
  }
  Engine::Task<Engine::ErrorPtr> DownloadableAsync(IDownloadEntryPtr entry, Engine::CancelToken token) override;

 private:
  Func _func;
};

class AsyncFuncDownloadableMiddleware : public IDownloadableMiddleware {
  REFLECT()
 public:
  using Func = Engine::Delegate<Engine::Task<Engine::ErrorPtr>(IDownloadEntryPtr, Engine::CancelToken)>;

  explicit AsyncFuncDownloadableMiddleware(Func func) : _func(std::move(func)) {}

  bool IsAsyncOperation() const override { return true; }
  Engine::ErrorPtr Downloadable(const IDownloadEntryPtr& entry) override;
  Engine::Task<Engine::ErrorPtr> DownloadableAsync(IDownloadEntryPtr entry, Engine::CancelToken token) override;

 private:
  Func _func;
};

/// Keeps downloads from starting on a full disk, or without a network.
class BasicDownloadableMiddleware : public IDownloadableMiddleware {
  REFLECT()
 public:
  bool IsAsyncOperation() const override { return false; }
  Engine::ErrorPtr Downloadable(const IDownloadEntryPtr& entry) override;
  Engine::Task<Engine::ErrorPtr> DownloadableAsync(IDownloadEntryPtr entry, Engine::CancelToken token) override;
};

}  // namespace App::Main
