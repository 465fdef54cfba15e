#pragma once

#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/domains/s_object.h"

namespace Brannock {

class ITimeHandler;
using ITimeHandlerPtr = std::shared_ptr<ITimeHandler>;
class HalvTimeHandlerBase;
class HalvCoroutine;

/// A clock of hot code. Its nodes form a tree, and each runs its children in its own time.
///
///     HalvTime time = SWorld.RootTime.GetTime(this);      // ends with `this`
///     time.AddInterval(this, Blink, 0.5f);
///     time.TimeScale = 2;                                  // blinks four times a second
///
/// Handlers and nodes are bound to an object, and are dropped once that is destroyed. An object that isn't `IDestroyable`
/// counts as destroyed. What is dropped never runs again and lets go of all that it refers to.
///
/// An error of a timeout or an interval is logged. One of a frame loop or a check ends the step of the whole tree, and
/// the next step calls it again.
class HalvTime : public SObjectInternal, public std::enable_shared_from_this<HalvTime> {
  REFLECT()
 public:
  enum class OperateType {
    Update,       ///< Every frame.
    FixedUpdate,  ///< Every step of the physics.
    LateUpdate,   ///< Every frame, after the updates of all objects.
  };
  enum class OperateMode {
    Attached,    ///< Its parent runs it.
    Instructed,  ///< Only `Operate` does. The root is one of these.
  };

  explicit HalvTime(Engine::Value refObj, OperateMode mode = OperateMode::Attached);

  /// A new child that lives as long as `obj`. There may be 1000 levels.
  std::shared_ptr<HalvTime> GetTime(const Engine::Value& obj);
  /// A new manager of routines that are stepped with this node's frames.
  std::shared_ptr<HalvCoroutine> GetCoroutineManager();

  // Times are in seconds of this node. `startNow = false` leaves it to `Start` of the handler.
  ITimeHandlerPtr AddTimeout(const Engine::Value& obj, Engine::Action<> timeoutAction, float timeout,
                             bool startNow = true);
  /// At least 0.01 seconds apart. After a long step the action is called once for each interval that has passed, at most
  /// 100 times a step. `runAtStart` also calls it inside every `Start`.
  ITimeHandlerPtr AddInterval(const Engine::Value& obj, Engine::Action<> intervalAction, float interval,
                              bool startNow = true, bool runAtStart = false);
  /// The action gets the number of its call, from 1 on.
  ITimeHandlerPtr AddInterval(const Engine::Value& obj, Engine::Action<int32_t> intervalAction, float interval,
                              bool startNow = true, bool runAtStart = false);
  /// The action gets the length of the step, which is 0 while the time scale is.
  ITimeHandlerPtr AddFrameLoop(const Engine::Value& obj, Engine::Action<float> frameLoopAction, bool startNow = true);
  ITimeHandlerPtr AddFixedFrameLoop(const Engine::Value& obj, Engine::Action<float> frameLoopAction,
                                    bool startNow = true);
  ITimeHandlerPtr AddLateFrameLoop(const Engine::Value& obj, Engine::Action<float> frameLoopAction,
                                   bool startNow = true);
  /// Asks `checker` about the target once a frame, until it says yes or the time is up.
  void Check(const Engine::Value& obj, const Engine::Value& target, Engine::Delegate<bool(Engine::Value)> checker,
             Engine::Action<> onComplete, Engine::Action<> onTimeout, float timeLimit = 60);

  // These take effect when the node runs next.
  void Remove(const ITimeHandlerPtr& handler);
  void RemoveAll(const Engine::Value& obj);  ///< The node's own handlers bound to this very object.

  /// How fast it runs beside its parent. An instructed node has none.
  PROPERTY float TimeScale() const { return _timeScale; }
  void SetTimeScale(float timeScale);
  PROPERTY float DeltaTime() const { return _deltaTime; }  ///< The length of its latest step, of any type.

  // Whether somebody in the tree below, or this node, waits for such steps.
  PROPERTY bool FixedUpdateEnabled() const { return AnyNode(&HalvTime::_fixedUpdateEnabled); }
  PROPERTY bool LateUpdateEnabled() const { return AnyNode(&HalvTime::_lateUpdateEnabled); }

  void Operate(OperateType type, float t);       ///< Does one step. This is for nodes of the mode `Instructed` only.
  void Run(OperateType type, float t);           ///< Does one step of any node. The node's parent calls this.
  static void CheckObj(const Engine::Value& o);  ///< Logs an error unless something can be bound to that object.

 protected:
  void OnDispose() override;

 private:
  using HandlerPtr = std::shared_ptr<HalvTimeHandlerBase>;

  /// An attached node without its object never runs again, so it keeps nothing more.
  bool MayRun() const { return _mode == OperateMode::Instructed || _refObj; }
  ITimeHandlerPtr Add(HandlerPtr handler, bool startNow);
  ITimeHandlerPtr AddLoop(const Engine::Value& obj, Engine::Action<float> action, OperateType type, bool startNow);
  bool HasHandlerFor(OperateType type) const;
  bool AnyNode(bool HalvTime::* flag) const;
  void RunHandlers(OperateType type, float t);
  void LetGo();  // of all that it refers to, since it never runs again

  Engine::Value _refObj;
  const OperateMode _mode;
  int32_t _level = 1;
  std::vector<std::shared_ptr<HalvTime>> _children, _childrenToRemove;
  std::vector<HandlerPtr> _handlers, _handlersToRemove;
  bool _fixedUpdateEnabled = false;
  bool _lateUpdateEnabled = false;
  float _deltaTime = 0;
  float _timeScale = 1;
};

}  // namespace Brannock
