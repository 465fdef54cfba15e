#pragma once

#include "host/hotcode/world/halv_time.h"

/// What a `HalvTime` runs.
namespace Brannock {

/// Hot code keeps one to pause it, or to take it off again.
class ITimeHandler {
  REFLECT(interface)
 public:
  virtual ~ITimeHandler() = default;
  /// The object to which the handler belongs, and with which it ends.
  PROPERTY virtual Engine::Value RefObj() const = 0;
  PROPERTY virtual HalvTime::OperateType Mode() const = 0;
  virtual void Handle(float t) = 0;
  virtual void Start() = 0;  ///< Begins, or goes on after `Pause`.
  virtual void Stop() = 0;   ///< Ends a timeout without a call. An interval begins anew at its next `Start`.
  virtual void Pause() = 0;
  PROPERTY virtual bool Complete() const = 0;
  PROPERTY virtual bool IsRunning() const = 0;
  virtual void Dispose() = 0;  ///< Ends it.
};

class HalvTimeHandlerBase : public ITimeHandler {
  REFLECT()
 public:
  PROPERTY Engine::Value RefObj() const override { return _refObj; }
  void SetRefObj(Engine::Value value) { _refObj = std::move(value); }
  PROPERTY HalvTime::OperateType Mode() const override { return HalvTime::OperateType::Update; }
  void Start() override { _isRunning = true; }
  void Stop() override;
  void Pause() override { _isRunning = false; }
  PROPERTY bool Complete() const override { return IsDone() || HalvUtil::CheckObjectDestroyed(_refObj); }
  PROPERTY bool IsRunning() const override { return _isRunning; }
  void SetIsRunning(bool value) { _isRunning = value; }
  void Dispose() override { _refObj = nullptr; }

  bool __hidden__ = false;  ///< True for handlers that no author has added.

  HIDDEN virtual bool IsDone() const { return !_refObj; }  ///< Whether or not its object is destroyed.
  /// The node that drops it calls this. Otherwise a hot object that keeps its handler would keep itself alive.
  HIDDEN virtual void LetGo() { _refObj = nullptr; }

 protected:
  HIDDEN explicit HalvTimeHandlerBase(Engine::Value refObj) : _refObj(std::move(refObj)) {}
  virtual void Reset() {}
  /// What hot code leaves behind when it is unloaded can only fail: its handler ends instead.
  template <class R, class... A>
  R Call(const Engine::Delegate<R(A...)>& callback, std::type_identity_t<A>... arguments) {
    const auto kept = callback;  // the call may be the end of the handler
    if (kept && kept.IsAlive()) return kept(std::forward<A>(arguments)...);
    Dispose();
    return R();
  }

 private:
  Engine::Value _refObj;
  bool _isRunning = false;
};

class TimeoutHandler : public HalvTimeHandlerBase {
 public:
  TimeoutHandler(Engine::Value refObj, Engine::Action<> action, float timeout);

  void Handle(float t) override;
  bool IsDone() const override { return _timeLeft <= 0 || HalvTimeHandlerBase::IsDone(); }
  void LetGo() override;

 protected:
  void Reset() override { _timeLeft = 0; }

 private:
  Engine::Action<> _action;
  float _timeLeft;
};

/// Asks until it hears yes or the time is up.
class CheckTimeHandler : public TimeoutHandler {
 public:
  using Checker = Engine::Delegate<bool(Engine::Value)>;
  CheckTimeHandler(Engine::Value refObj, Engine::Value target, Checker checker, Engine::Action<> onComplete,
                   Engine::Action<> onTimeout, float timeLimit);

  void Handle(float t) override;
  bool IsDone() const override { return _success || TimeoutHandler::IsDone(); }
  void LetGo() override;

 private:
  Engine::Value _target;
  Checker _checker;
  Engine::Action<> _onComplete;
  bool _success;
};

class IntervalHandler : public HalvTimeHandlerBase {
 public:
  static constexpr int32_t MAX_CALLS_PER_FRAME = 100;

  /// One of the actions; the second gets the number of its call.
  IntervalHandler(Engine::Value refObj, Engine::Action<> action, Engine::Action<int32_t> countingAction, float interval,
                  bool runAtStart);

  void Handle(float t) override;
  void Start() override;
  void LetGo() override;

 protected:
  void Reset() override;

 private:
  void CallOnce();

  Engine::Action<> _action;
  Engine::Action<int32_t> _countingAction;
  const float _interval;
  float _timeLeft;
  const bool _runAtStart;
  int32_t _callTimes = 0;
};

class FrameLoopHandler : public HalvTimeHandlerBase {
 public:
  FrameLoopHandler(Engine::Value refObj, Engine::Action<float> action, HalvTime::OperateType mode);

  HalvTime::OperateType Mode() const override { return _mode; }
  void Handle(float t) override;
  void LetGo() override;

 private:
  Engine::Action<float> _action;
  const HalvTime::OperateType _mode;
};

}  // namespace Brannock
