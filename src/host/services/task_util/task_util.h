#pragma once

#include "engine/tasks/cancellation.h"
#include "host/services/task_util/simple_task.h"

namespace Pivra {

/// Waits for a point of the frame, or for a while of game time. For the main thread.
///
///     co_await TaskUtil::PostLateUpdate();      // when all per-frame callbacks have run
///     co_await TaskUtil::Delay(0.5f, token);    // throws when the token is cancelled meanwhile
///
/// In the order of a frame; a point that has passed comes again in the next one. The forms with a token notice its
/// cancellation when their point comes.
class TaskUtil {
  REFLECT()
 public:
  static SimpleTaskPtr PreUpdate();  ///< Before every other per-frame callback.
  static Engine::Task<> PreUpdate(Engine::CancelToken token);
  static SimpleTaskPtr Update();
  static Engine::Task<> Update(Engine::CancelToken token);
  static SimpleTaskPtr PostUpdate();
  static Engine::Task<> PostUpdate(Engine::CancelToken token);
  static SimpleTaskPtr CoroutineStage();  ///< Where routines go on that wait for the next frame.
  static Engine::Task<> CoroutineStage(Engine::CancelToken token);
  static SimpleTaskPtr PreLateUpdate();
  static Engine::Task<> PreLateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr LateUpdate();
  static Engine::Task<> LateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr PostLateUpdate();
  static Engine::Task<> PostLateUpdate(Engine::CancelToken token);
  static SimpleTaskPtr EndOfFrame();  ///< After drawing.
  static Engine::Task<> EndOfFrame(Engine::CancelToken token);

  /// Counted at `Update`; at least until the next one. Stands still with the game clock.
  static SimpleTaskPtr Delay(float seconds);
  static Engine::Task<> Delay(float seconds, Engine::CancelToken token);
};

}  // namespace Pivra
