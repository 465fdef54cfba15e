/*
 * Passes steps of time down a tree of nodes. `Operate` lets a step in at an instructed node, and
 * `Run` calls the node's own handlers before it hands the step to the children. Additions go into
 * the lists at once, so a handler or child added during a step can still take part in it. Removals
 * are only queued, by `Remove` and `RemoveAll` as well as by the walks, and a later `Run` takes
 * them out and calls `LetGo` on them.
 */
#include "host/hotcode/world/halv_time.h"

#include <algorithm>
#include <cmath>

#include "engine/core/console.h"
#include "host/hotcode/world/halv_coroutine.h"
#include "host/hotcode/world/take_out.h"
#include "host/hotcode/world/time_handlers.h"

namespace Brannock {

using Engine::Action;
using Engine::ArgumentNullException;
using Engine::Value;

HalvTime::HalvTime(Value refObj, OperateMode mode) : _refObj(std::move(refObj)), _mode(mode) {
  // An instructed node needs no object, so its null isn't reported. For an attached node the error
  // is logged and the node is built all the same.
  if (mode == OperateMode::Attached) CheckObj(_refObj);
}

std::shared_ptr<HalvTime> HalvTime::GetTime(const Value& obj) {
  // Each level runs inside the one above, on the stack.
  if (_level >= 1000) throw Engine::InvalidOperationException("The clock has too many levels.");
  auto child = std::make_shared<HalvTime>(obj);
  child->_level = _level + 1;
  // A node that was let go still gives out a child but doesn't keep it, so it won't run that
  // child.
  if (MayRun()) _children.push_back(child);
  return child;
}

std::shared_ptr<HalvCoroutine> HalvTime::GetCoroutineManager() {
  // `shared_from_this` needs a node that a `shared_ptr` owns; with any other it throws
  // `std::bad_weak_ptr`.
  return std::make_shared<HalvCoroutine>(shared_from_this());
}

ITimeHandlerPtr HalvTime::AddTimeout(const Value& obj, Action<> timeoutAction, float timeout, bool startNow) {
  if (!timeoutAction) throw ArgumentNullException("timeoutAction");
  // A missing action throws, but an unsuitable object is only logged: the handler is still made,
  // and the walk drops it later.
  CheckObj(obj);
  return Add(std::make_shared<TimeoutHandler>(obj, std::move(timeoutAction), timeout), startNow);
}

ITimeHandlerPtr HalvTime::AddInterval(const Value& obj, Action<> intervalAction, float interval, bool startNow,
                                      bool runAtStart) {
  if (!intervalAction) throw ArgumentNullException("intervalAction");
  CheckObj(obj);
  return Add(
      std::make_shared<IntervalHandler>(obj, std::move(intervalAction), nullptr, interval, runAtStart), startNow);
}

ITimeHandlerPtr HalvTime::AddInterval(const Value& obj, Action<int32_t> intervalAction, float interval, bool startNow,
                                      bool runAtStart) {
  if (!intervalAction) throw ArgumentNullException("intervalAction");
  CheckObj(obj);
  return Add(
      std::make_shared<IntervalHandler>(obj, nullptr, std::move(intervalAction), interval, runAtStart), startNow);
}

ITimeHandlerPtr HalvTime::AddLoop(const Value& obj, Action<float> action, OperateType type, bool startNow) {
  if (!action) throw ArgumentNullException("frameLoopAction");
  CheckObj(obj);
  ITimeHandlerPtr handler = Add(std::make_shared<FrameLoopHandler>(obj, std::move(action), type), startNow);
  // `HalvTimeInstruct` asks for these flags before it passes such steps on; without them the loop
  // would never be called. Plain updates need no flag, as they are passed on every frame.
  if (type == OperateType::FixedUpdate) _fixedUpdateEnabled = true;
  if (type == OperateType::LateUpdate) _lateUpdateEnabled = true;
  return handler;
}

ITimeHandlerPtr HalvTime::AddFrameLoop(const Value& obj, Action<float> frameLoopAction, bool startNow) {
  return AddLoop(obj, std::move(frameLoopAction), OperateType::Update, startNow);
}
ITimeHandlerPtr HalvTime::AddFixedFrameLoop(const Value& obj, Action<float> frameLoopAction, bool startNow) {
  return AddLoop(obj, std::move(frameLoopAction), OperateType::FixedUpdate, startNow);
}
ITimeHandlerPtr HalvTime::AddLateFrameLoop(const Value& obj, Action<float> frameLoopAction, bool startNow) {
  return AddLoop(obj, std::move(frameLoopAction), OperateType::LateUpdate, startNow);
}

// The caller gets no handler back, so a running check can be called off only by `RemoveAll` with
// the same `obj`. `onTimeout` is the one callback that may be missing here.
void HalvTime::Check(const Value& obj, const Value& target, Engine::Delegate<bool(Value)> checker, Action<> onComplete,
                     Action<> onTimeout, float timeLimit) {
  if (target.IsNone()) throw ArgumentNullException("target");
  if (!checker) throw ArgumentNullException("checker");
  if (!onComplete) throw ArgumentNullException("onComplete");
  CheckObj(obj);
  Add(std::make_shared<CheckTimeHandler>(
          obj, target, std::move(checker), std::move(onComplete), std::move(onTimeout), timeLimit),
      true);
}

ITimeHandlerPtr HalvTime::Add(HandlerPtr handler, bool startNow) {
  // Listed before `Start`, because `Start` may already call the action, and a `RemoveAll` in there
  // must find this handler.
  if (MayRun()) _handlers.push_back(handler);
  if (startNow) handler->Start();
  return handler;
}

void HalvTime::Remove(const ITimeHandlerPtr& handler) {
  // Null, or a handler of a foreign class, fails the cast and is ignored. A handler removed in the
  // middle of a walk stays listed and may still be called in that step.
  if (auto own = std::dynamic_pointer_cast<HalvTimeHandlerBase>(handler)) _handlersToRemove.push_back(std::move(own));
}

void HalvTime::RemoveAll(const Value& obj) {
  if (obj.IsNone()) return;
  for (const HandlerPtr& handler : _handlers) {
    if (handler->RefObj() == obj) _handlersToRemove.push_back(handler);
  }
}

// The parent reads the scale when it runs this node; the node's own `Run` doesn't apply it. A
// refused value leaves the old scale in force.
void HalvTime::SetTimeScale(float timeScale) {
  if (_mode == OperateMode::Instructed) Engine::Console::Error("指令模式的HalvTime不允许设置TimeScale。");
  else if (!std::isfinite(timeScale)) Engine::Console::Error("TimeScale不允许被设置为NaN或Infinity");
  else _timeScale = timeScale;
}

bool HalvTime::AnyNode(bool HalvTime::* flag) const {
  return this->*flag || std::ranges::any_of(_children, [flag](const auto& child) { return child->AnyNode(flag); });
}

void HalvTime::CheckObj(const Value& o) {
  if (!HalvUtil::CheckSObject(o))
    Engine::Console::Error("传入不支持的refObj,当前针对HalvTime的操作将不会运行，且会在下一帧被移除释放");
}

void HalvTime::Operate(OperateType type, float t) {
  if (_mode == OperateMode::Instructed) Run(type, t);
  else Engine::Console::Error("非指令模式的HalvTime不允许执行Operate方法。");
}

// Handlers may do anything to the tree meanwhile, so both walks go by index and hold what they call.
void HalvTime::Run(OperateType type, float t) {
  _deltaTime = t;
  // The queue is swapped for an empty one first, so removals that `LetGo` sets off wait for the
  // next step.
  for (const HandlerPtr& dropped : TakeOut(_handlers, std::exchange(_handlersToRemove, {}))) dropped->LetGo();
  RunHandlers(type, t);
  if (!_childrenToRemove.empty()) {
    for (const auto& dropped : TakeOut(_children, std::exchange(_childrenToRemove, {}))) dropped->LetGo();
    _fixedUpdateEnabled = HasHandlerFor(OperateType::FixedUpdate);
    _lateUpdateEnabled = HasHandlerFor(OperateType::LateUpdate);
  }
  for (size_t i = 0; i < _children.size(); ++i) {
    const std::shared_ptr<HalvTime> child = _children[i];
    // A child whose object is gone isn't run any more, but stays listed until this node's next
    // step.
    if (HalvUtil::CheckObjectDestroyed(child->_refObj)) _childrenToRemove.push_back(child);
    else child->Run(type, child->_timeScale * t);
  }
}

void HalvTime::RunHandlers(OperateType type, float t) {
  for (size_t i = 0; i < _handlers.size(); ++i) {
    const HandlerPtr handler = _handlers[i];
    if (handler->Mode() != type) continue;
    // Asked right before the call, since an earlier handler of this walk may have destroyed the
    // object. Handlers that aren't running are asked too, so they don't outlive it.
    const bool isOver = HalvUtil::CheckObjectDestroyed(handler->RefObj());
    if (!isOver && handler->IsRunning()) handler->Handle(t);
    if (isOver || handler->IsDone()) _handlersToRemove.push_back(handler);
  }
}

bool HalvTime::HasHandlerFor(OperateType type) const {
  return std::ranges::any_of(_handlers, [type](const HandlerPtr& handler) { return handler->Mode() == type; });
}

void HalvTime::OnDispose() {
  // Walks a copy, because disposing a child may change the list.
  for (const auto& child : std::vector(_children)) child->Dispose();
  LetGo();
}

void HalvTime::LetGo() {
  // Goes first: from here on `MayRun` is false for an attached node, so whatever is added during
  // the clean-up isn't kept. The lists below are emptied before their members let go, for the same
  // reason.
  _refObj = nullptr;
  _childrenToRemove.clear();
  _handlersToRemove.clear();
  for (const auto& child : std::exchange(_children, {})) child->LetGo();
  for (const HandlerPtr& handler : std::exchange(_handlers, {})) handler->LetGo();
}

}  // namespace Brannock
