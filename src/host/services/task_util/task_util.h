#pragma once

#include "engine/tasks/cancellation.h"
#include "host/services/task_util/simple_task.h"

namespace Pivra {

/// Waits for a point of the frame, or for a while of game time. Any thread may ask for a wait, and what follows the
/// `await` runs on the main thread.
///
///     co_await TaskUtil::PostLateUpdate();      // when all per-frame callbacks have run
///     co_await TaskUtil::Delay(0.5f, token);    // throws when the token is cancelled meanwhile
///
/// The functions are listed in the order of a frame. When a point has passed in this frame, the wait ends in the next
/// one. A cancelled token is noticed when the point comes. Another thread has to await the task of a wait with a token at
/// once: after one that has ended, the code goes on where it is.
class TaskUtil {
  REFLECT()
 public:
  static SimpleTaskPtr PreUpdate();  ///< Waits for the point before all other per-frame callbacks.
  static Engine::Task<> PreUpdate(Engine::CancelToken token);
  static SimpleTaskPtr Update();
  static Engine::Task<> Update(Engine::CancelToken token);
  static SimpleTaskPtr PostUpdate();
  static Engine::Task<> PostUpdate(Engine::CancelToken token);
  static SimpleTaskPtr CoroutineStage();  ///< Waits for the point at which routines go on that wait for the next frame.
  static Engine::Task<> CoroutineStage(Engine::CancelToken token);
  static SimpleTaskPtr PreLateUpdate();
  static Engine::Task<> PreLateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr LateUpdate();
  static Engine::Task<> LateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr PostLateUpdate();
  static Engine::Task<> PostLateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr EndOfFrame();  ///< Waits until the frame has been drawn.
  static Engine::Task<> EndOfFrame(Engine::CancelToken token);

  /// Waits for this time on the game clock, and at least until the next frame. The time is checked at the point of
  /// `Update`.
  static SimpleTaskPtr Delay(float seconds);
  static Engine::Task<> Delay(float seconds, Engine::CancelToken token);
};

}  // namespace Pivra
