/*
 * Asks the current source for the catalog again and again from a frame timer until it succeeds or
 * the retries run out. StartService starts the one Polling object, whose Pass sends a request,
 * watches it and hands the finished task to Judge. Judge either stops the polling and raises
 * OnServiceStopped, or lengthens the wait before the next attempt. The source sits in a layered
 * holder and is looked up anew for each attempt, so a replaced source is used from the next
 * attempt on.
 */
#include "host/subapps/catalog/sub_app_data_service.h"

#include "engine/core/clock.h"
#include "engine/scene/layered.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_data_helper.h"

namespace App::Main {

using namespace Engine;
using Lumora::Corla::UnsafeGlobalTimer;

namespace {

/// How often a request under way is looked at, in seconds.
constexpr double kWatchInterval = 0.1;

void LogInfo(const Value& line) {
  if (const auto logger = SubAppDataHelper::Logger()) logger->Info(line);
}

class Polling {
 public:
  bool IsRunning() const { return _timer != nullptr; }

  void Start(const ISubAppDataServicePtr& source) {
    _retriesLeft = SubAppDataService::RETRY_TIMES;
    // With no wait, the first pass already sends a request.
    _interval = 0;
    _lastPass = Clock::Seconds();
    _timer = UnsafeGlobalTimer::AddFrameLoop(source.get(), [this] { Pass(); });
  }

 private:
  // Called each frame, but it returns early until _interval has passed since the last full pass.
  // That interval is the wait between attempts, or 0.1 seconds while a request is under way.
  void Pass() {
    const double now = Clock::Seconds();
    if (now - _lastPass < _interval) return;
    _lastPass = now;
    // While offline, the network is looked at again every 5 seconds and all 5 retries are
    // restored. A request already under way is kept, but isn't judged before the network is back.
    if (Pivra::Device::NetworkInfo() == Pivra::Sys::NetworkInfoValue::Disconnected) {
      _retriesLeft = SubAppDataService::RETRY_TIMES;
      _interval = SubAppDataService::RETRY_INTERVAL;
      return;
    }
    if (!_request) {
      LogInfo("Trying Get Data");
      _request = Ask();
      _intervalBefore = std::exchange(_interval, kWatchInterval);
    }
    if (!_request.IsCompleted()) return;
    // The retry wait must be back before Judge adds to it, or it would grow from the 0.1 seconds
    // of watching. The waits run 0, 5, 10, 15, 20, 25.
    _interval = _intervalBefore;
    Judge(std::exchange(_request, nullptr));
  }

  // A source that is missing, throws or gives no task becomes a failed task, so Judge counts it
  // like any other failed attempt instead of the exception leaving the timer callback.
  static Task<bool> Ask() {
    try {
      Task<bool> request = SubAppDataService::Require()->RequestAsync();
      if (request) return request;
      throw NullReferenceException("The source of the catalog gives no task.");
    } catch (...) {
      return Task<bool>::Failed(CurrentError());
    }
  }

  void Judge(const Task<bool>& request) {
    // A request that succeeds with false isn't an answer. It uses up a retry, but no error is
    // logged.
    if (request.Status() == TaskStatus::Succeeded && request.Result()) {
      LogInfo("Got Data, Stopping Daemon.");
      return Stop(true);
    }
    // A cancelled request counts as a failed attempt, but it isn't logged as an error.
    if (request.Status() == TaskStatus::Failed) {
      if (const auto logger = SubAppDataHelper::Logger()) logger->Exception(request.Error());
    }
    // The first attempt isn't a retry: five failures count down from 5 to 0, and the sixth one
    // stops here.
    if (_retriesLeft < 1) {
      LogInfo("请求次数达到上限，停止请求。");
      return Stop(false);
    }
    LogInfo(fmt::format("剩余重试请求次数：{}", --_retriesLeft));
    _interval += SubAppDataService::RETRY_INTERVAL;
  }

  void Stop(bool hasAnswered) {
    // Listeners run while the timer is still set, so StartService returns at once when a listener
    // calls it.
    SubAppDataService::OnServiceStopped().Trigger(hasAnswered);
    UnsafeGlobalTimer::Remove(std::exchange(_timer, nullptr));
  }

  UnsafeGlobalTimer::IDPtr _timer;  ///< While it runs.
  Task<bool> _request;              ///< Under way.
  int32_t _retriesLeft = 0;
  double _lastPass = 0;
  double _interval = 0;        ///< Until the next pass, in seconds.
  double _intervalBefore = 0;  ///< What it was before the request that is under way.
};

Layered<ISubAppDataServicePtr>& Source() {
  static auto& source = *new Layered<ISubAppDataServicePtr>();
  return source;
}

}  // namespace

void SubAppDataService::SetInstance(const ISubAppDataServicePtr& source) {
  SubAppDataHelper::Init();
  SetCurrent(source);
}

ISubAppDataServicePtr SubAppDataService::Current() { return Source().Get(); }
void SubAppDataService::SetCurrent(const ISubAppDataServicePtr& value) { Source().Set(value); }

ISubAppDataServicePtr SubAppDataService::Require() {
  if (ISubAppDataServicePtr source = Current()) return source;
  throw NullReferenceException("please call \"SetInstance\" first!");
}

ServiceStoppedEvent& SubAppDataService::OnServiceStopped() {
  static auto& event = *new ServiceStoppedEvent();
  return event;
}

// A second call while polling returns before any check. When no sub-app is running, or the running
// one isn't the root, this is logged and nothing starts. Without a source, Require throws.
void SubAppDataService::StartService() {
  static auto& polling = *new Polling();
  if (polling.IsRunning()) return;
  if (const auto running = SubAppSystem::Running(); !running || !running->IsRoot()) {
    return LogInfo("非Root子包，不允许StartService");
  }
  polling.Start(Require());
}

}  // namespace App::Main
