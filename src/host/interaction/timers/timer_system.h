#pragma once

#include <vector>

#include "engine/core/by_hash.h"
#include "host/base/global/mono_singleton.h"
#include "host/interaction/timers/simple_timer.h"

namespace Lumora::Nimbra::Interaction {

/// Timers on the game clock, each tied to an object: once that is destroyed, the timer is gone without firing.
///
///     TimerSystem::Timeout(2, [] { door->Open(); }, door);
///     auto blinking = TimerSystem::Interval(0.5f, [](int32_t count) { ... });
///     TimerSystem::RemoveTimer(blinking);
///
/// Newer timers fire before older ones, and an error in a callback stops none of them. A timer without an object lives
/// until it is removed.
class TimerSystem : public Corla::LazyMonoSingleton<TimerSystem> {
  REFLECT()
 public:
  /// Calls `onComplete` once, after `timeout` seconds.
  static SimpleTimerPtr Timeout(float timeout, Engine::Action<> onComplete,
                                Engine::Ref<Engine::Object> refObj = nullptr);
  /// Calls `onTrigger` every `interval` seconds, with the number of calls so far.
  static SimpleTimerPtr Interval(float interval, Engine::Action<int32_t> onTrigger,
                                 Engine::Ref<Engine::Object> refObj = nullptr);
  /// Calls `onFrameLoop` once a frame, even while the game clock stands still.
  static SimpleTimerPtr FrameLoop(Engine::Action<> onFrameLoop, Engine::Ref<Engine::Object> refObj = nullptr);
  /// Calls `onFrameLoop` once for each step of the physics.
  static SimpleTimerPtr FixedFrameLoop(Engine::Action<> onFrameLoop, Engine::Ref<Engine::Object> refObj = nullptr);

  // The older forms, which take any object.
  MARK(Obsolete)
  static SimpleTimerPtr Timeout(const Engine::Value& refObj, float timeout, Engine::Action<> onComplete);
  MARK(Obsolete)
  static SimpleTimerPtr Interval(const Engine::Value& refObj, float interval, Engine::Action<int32_t> onTrigger);
  MARK(Obsolete) static SimpleTimerPtr FrameLoop(const Engine::Value& refObj, Engine::Action<> onFrameLoop);
  MARK(Obsolete) static SimpleTimerPtr FixedFrameLoop(const Engine::Value& refObj, Engine::Action<> onFrameLoop);

  static void RemoveTimer(const Engine::Value& refObj);  ///< Removes all timers that are tied to this object.
  static void RemoveTimer(const SimpleTimerPtr& timer);

 protected:
  void OnAwake() override;
  void OnUpdate() override;
  void OnFixedUpdate() override;

 private:
  struct Item {
    SimpleTimerPtr timer;
    Engine::Value refObject;
    bool isRemoved = false;
    Engine::ByHash<Item>::Entry ofTimer{*this}, ofObject{*this};

    bool IsOver() const;
  };
  using Items = std::vector<std::shared_ptr<Item>>;

  HIDDEN static SimpleTimerPtr Add(SimpleTimerMode mode, Engine::Value refObj, float time,
                                   Engine::Action<int32_t> onTrigger);
  HIDDEN void Pass(void (SimpleTimer::*step)());
  HIDDEN const Engine::Ref<Engine::SceneObject>& GeneralRefObj();

  HIDDEN Items items;
  HIDDEN Engine::ByHash<Item> _found;  // by their timers and by their objects
  HIDDEN Engine::Ref<Engine::SceneObject> _generalRefObj;
};

}  // namespace Lumora::Nimbra::Interaction
