/*
 * Calls back into hot code after a delay, at an interval, on every `Handle`, or once a check says
 * yes. `Handle` takes the time that has passed; whether the handler is running or complete is for
 * its caller to ask. Callbacks go through `Call`, which ends the handler when their code is gone.
 */
#include "host/hotcode/world/time_handlers.h"

#include "engine/core/console.h"
#include "host/services/log/log.h"

namespace Brannock {

using Engine::Action;
using Engine::Value;

// The virtual `Reset` decides what stopping means: it uses up a timeout's time, so that `IsDone`
// holds, and rewinds an interval.
void HalvTimeHandlerBase::Stop() {
  _isRunning = false;
  Reset();
}

TimeoutHandler::TimeoutHandler(Value refObj, Action<> action, float timeout)
    : HalvTimeHandlerBase(std::move(refObj)), _action(std::move(action)), _timeLeft(timeout) {}

void TimeoutHandler::Handle(float t) {
  _timeLeft -= t;
  if (!(_timeLeft <= 0)) return;
  try {
    Call(_action);
  } catch (...) {
    Pivra::Log::Exception();
  }
}

void TimeoutHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
}

// Without a checker the answer is yes from the start. `_success` reads the member, since the
// parameter has been moved from by then.
CheckTimeHandler::CheckTimeHandler(Value refObj, Value target, Checker checker, Action<> onComplete, Action<> onTimeout,
                                   float timeLimit)
    : TimeoutHandler(std::move(refObj), std::move(onTimeout), timeLimit),
      _target(std::move(target)),
      _checker(std::move(checker)),
      _onComplete(std::move(onComplete)),
      _success(!_checker) {}

void CheckTimeHandler::Handle(float t) {
  if (_checker) _success = Call(_checker, _target);
  if (_success) Call(_onComplete);
  TimeoutHandler::Handle(t);
}

void CheckTimeHandler::LetGo() {
  TimeoutHandler::LetGo();
  _target = nullptr;
  _checker = nullptr;
  _onComplete = nullptr;
}

IntervalHandler::IntervalHandler(Value refObj, Action<> action, Action<int32_t> countingAction, float interval,
                                 bool runAtStart)
    : HalvTimeHandlerBase(std::move(refObj)),
      _action(std::move(action)),
      _countingAction(std::move(countingAction)),
      _interval(interval),
      _timeLeft(interval),
      _runAtStart(runAtStart) {
  if (interval < 0.01f) throw Engine::ArgumentOutOfRangeException("interval");
}

// Catches up after a long frame: with an interval of 0.5 and t = 1.2, `_timeLeft` falls to -0.7,
// and two calls bring it to 0.3. What the cap leaves over waits for the next frame.
void IntervalHandler::Handle(float t) {
  _timeLeft -= t;
  for (int32_t calls = 0; _timeLeft <= 0 && calls < MAX_CALLS_PER_FRAME; ++calls) {
    if (calls > 0 && HalvUtil::CheckObjectDestroyed(RefObj())) return;  // the action was the end of it
    try {
      CallOnce();
      _timeLeft += _interval;
    } catch (...) {
      Engine::Console::Exception();
    }
  }
}

void IntervalHandler::Start() {
  // Running is set first, so that an action that calls `Stop` or `Pause` has the last word.
  HalvTimeHandlerBase::Start();
  if (_runAtStart) CallOnce();
}

void IntervalHandler::CallOnce() {
  // Counted before the call, so the first one gets 1.
  ++_callTimes;
  if (_action) Call(_action);
  else Call(_countingAction, _callTimes);
}

void IntervalHandler::Reset() {
  _callTimes = 0;
  _timeLeft = _interval;
}

void IntervalHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
  _countingAction = nullptr;
}

FrameLoopHandler::FrameLoopHandler(Value refObj, Action<float> action, HalvTime::OperateType mode)
    : HalvTimeHandlerBase(std::move(refObj)), _action(std::move(action)), _mode(mode) {}

void FrameLoopHandler::Handle(float t) { Call(_action, t); }

void FrameLoopHandler::LetGo() {
  HalvTimeHandlerBase::LetGo();
  _action = nullptr;
}

}  // namespace Brannock
