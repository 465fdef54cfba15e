#pragma once

#include "engine/core/event.h"
#include "engine/scene/routine.h"
#include "engine/tasks/notify_completion.h"
#include "host/hotcode/domains/strategies.h"

namespace Brannock {

/// The loading of one domain. A routine can yield it, and C# can await it.
class HalvDomainLoadInfo
    : public Engine::CustomWait,
      public Engine::INotifyCompletion,
      public std::enable_shared_from_this<HalvDomainLoadInfo> {
  REFLECT()
 public:
  PROPERTY bool Done() const { return _done; }
  PROPERTY bool IsError() const { return _errorMessage != nullptr; }
  PROPERTY const Engine::Text& ErrorMessage() const { return _errorMessage; }
  PROPERTY const HalvDomainPtr& Domain() const {
    return _domain;
  }  ///< None after an error and when there is no assembly.

  bool KeepWaiting() const override { return !_done; }

  std::shared_ptr<HalvDomainLoadInfo> GetAwaiter() { return shared_from_this(); }
  PROPERTY bool IsCompleted() const { return _done; }
  const HalvDomainPtr& GetResult() const { return _domain; }
  void OnCompleted(Engine::Action<> continuation) const override;

  HIDDEN void SetResult(HalvDomainPtr domain) { Finish(std::move(domain), nullptr); }
  HIDDEN void SetFailed(Engine::Text message) { Finish(nullptr, message == nullptr ? "" : std::move(message)); }

 private:
  HIDDEN void Finish(HalvDomainPtr domain, Engine::Text errorMessage);

  bool _done = false;
  Engine::Text _errorMessage;
  HalvDomainPtr _domain;
  mutable Engine::Event<> _onComplete;
};
using HalvDomainLoadInfoPtr = std::shared_ptr<HalvDomainLoadInfo>;

}  // namespace Brannock
