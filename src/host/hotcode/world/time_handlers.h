#pragma once

#include "host/hotcode/world/halv_time.h"

/// What a `HalvTime` runs.
namespace Brannock {

/// Hot code keeps one to pause it, or to take it off again.
class ITimeHandler {
  REFLECT(interface)
 public:
  virtual ~ITimeHandler() = default;
  PROPERTY virtual Engine::Value RefObj() const = 0;  ///< It ends with this object.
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
  PROPERTY bool Complete() const override { return HalvUtil::CheckObjectDestroyed(_refObj); }
  PROPERTY bool IsRunning() const override { return _isRunning; }
  void SetIsRunning(bool value) { _isRunning = value; }
  void Dispose() override { _refObj = nullptr; }

  bool __hidden__ = false;  ///< Not one of the author's own.

  /// The node that drops it calls this. Otherwise a hot object that keeps its handler would keep itself alive.
  HIDDEN virtual void LetGo() { _refObj = nullptr; }

 protected:
  HIDDEN explicit HalvTimeHandlerBase(Engine::Value refObj) : _refObj(std::move(refObj)) {}
  virtual void Reset() {}

 private:
  Engine::Value _refObj;
  bool _isRunning = false;
};

class TimeoutHandler : public HalvTimeHandlerBase {
 public:
  TimeoutHandler(Engine::Value refObj, Engine::Action<> action, float timeout);

  void Handle(float t) override;
  bool Complete() const override { return _timeLeft <= 0 || HalvTimeHandlerBase::Complete(); }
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
  bool Complete() const override { return _success || TimeoutHandler::Complete(); }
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
  using Call = Engine::Action<int32_t>;  ///< Gets the number of the call.

  IntervalHandler(Engine::Value refObj, Call action, float interval, bool runAtStart);

  void Handle(float t) override;
  void Start() override;
  void LetGo() override;

 protected:
  void Reset() override;

 private:
  void CallOnce();

  Call _action;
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

/// Whether the error says that a callback's hot code has been unloaded, so that it will fail for ever. What hot code
/// throws itself has an origin there.
inline bool IsOfUnloadedCode(const Engine::ObjectDisposedException& error) { return !error.GetOrigin(); }

}  // namespace Brannock
