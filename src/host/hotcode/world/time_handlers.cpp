#include "host/hotcode/world/time_handlers.h"

#include "engine/core/console.h"
#include "host/services/log/log.h"

// A callback may end its own handler, so each is called through a copy that keeps it.
namespace Brannock {

using Engine::Action;
using Engine::Value;

void HalvTimeHandlerBase::Stop() {
  _isRunning = false;
  Reset();
}

TimeoutHandler::TimeoutHandler(Value refObj, Action<> action, float timeout)
    : HalvTimeHandlerBase(std::move(refObj)), _action(std::move(action)), _timeLeft(timeout) {}

void TimeoutHandler::Handle(float t) {
  _timeLeft -= t;
  if (!(_timeLeft <= 0)) return;
  const Action<> action = _action;
  try {
    if (action) action();
  } catch (...) {
    Pivra::Log::Exception();
  }
}

void TimeoutHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
}

CheckTimeHandler::CheckTimeHandler(Value refObj, Value target, Checker checker, Action<> onComplete, Action<> onTimeout,
                                   float timeLimit)
    : TimeoutHandler(std::move(refObj), std::move(onTimeout), timeLimit),
      _target(std::move(target)),
      _checker(std::move(checker)),
      _onComplete(std::move(onComplete)),
      _success(!_checker) {}

void CheckTimeHandler::Handle(float t) {
  if (const Checker checker = _checker) _success = checker(_target);
  if (const Action<> onComplete = _onComplete; _success && onComplete) onComplete();
  TimeoutHandler::Handle(t);
}

void CheckTimeHandler::LetGo() {
  TimeoutHandler::LetGo();
  _target = nullptr;
  _checker = nullptr;
  _onComplete = nullptr;
}

IntervalHandler::IntervalHandler(Value refObj, Call action, float interval, bool runAtStart)
    : HalvTimeHandlerBase(std::move(refObj)),
      _action(std::move(action)),
      _interval(interval),
      _timeLeft(interval),
      _runAtStart(runAtStart) {
  if (interval < 0.01f) throw Engine::ArgumentOutOfRangeException("interval");
}

void IntervalHandler::Handle(float t) {
  _timeLeft -= t;
  for (int32_t calls = 0; _timeLeft <= 0 && calls < MAX_CALLS_PER_FRAME; ++calls) {
    try {
      CallOnce();
      _timeLeft += _interval;
    } catch (const Engine::ObjectDisposedException& error) {
      if (IsOfUnloadedCode(error)) throw;
      Engine::Console::Exception(error);
    } catch (...) {
      Engine::Console::Exception();
    }
  }
}

void IntervalHandler::Start() {
  HalvTimeHandlerBase::Start();
  if (_runAtStart) CallOnce();
}

void IntervalHandler::CallOnce() {
  ++_callTimes;
  if (const Call action = _action) action(_callTimes);
}

void IntervalHandler::Reset() {
  _callTimes = 0;
  _timeLeft = _interval;
}

void IntervalHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
}

FrameLoopHandler::FrameLoopHandler(Value refObj, Action<float> action, HalvTime::OperateType mode)
    : HalvTimeHandlerBase(std::move(refObj)), _action(std::move(action)), _mode(mode) {}

void FrameLoopHandler::Handle(float t) {
  if (const Action<float> action = _action) action(t);
}

void FrameLoopHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
}

}  // namespace Brannock
