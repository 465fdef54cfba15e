/*
 * Ends tasks at fixed points of the frame. A request becomes a TaskUtilData, which Add queues on
 * the main thread. Components on one lasting scene object call UpdateTask once for each phase, and
 * that ends the waits of this phase which are due or cancelled, then takes in the queued ones. All
 * of them share `waits`, which has no lock and so must be touched on the main thread only.
 */
#include "host/services/task_util/task_util.h"

#include <vector>

#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace Pivra {

using namespace Engine;

namespace {

// Phases are only compared for equality. Their order here isn't that of the frame, where Coroutine
// comes before PreLateUpdate.
enum class TaskUtilPhase {
  PreUpdate,
  Update,
  PostUpdate,
  PreLateUpdate,
  LateUpdate,
  PostLateUpdate,
  Coroutine,
  EndOfFrame,
};

struct TaskUtilData {
  TaskUtilPhase phase;
  CancelToken token;
  // Only Delay sets this. At zero or below, the wait ends at the first pass of its phase that
  // meets it.
  float secondsLeft = 0;
  TaskSource<> task = {};

  /// Resumes who waits when the wait is over, and gives whether it is.
  bool Update(float seconds) {
    // Comes before the time check, so a wait that is both cancelled and due in the same pass ends
    // with the error.
    if (token.IsCancellationRequested()) {
      task.SetError(OperationCanceledException(token).Share());
      return true;
    }
    // With 0.5 seconds and frames of 0.2, about 0.3 and 0.1 are left after two passes, and the
    // third goes below zero and ends the wait.
    if (secondsLeft > 0) secondsLeft -= seconds;
    if (secondsLeft > 0) return false;
    task.SetResult();
    return true;
  }
};

struct Waits {
  std::vector<TaskUtilData> active;
  std::vector<TaskUtilData> toAdd;  // since the last pass, so that a pass never meets what it caused
};
/// Never destroyed: code may still wait when the program ends.
Waits& waits = *new Waits();

void UpdateTask(TaskUtilPhase phase, float deltaTime = 0) {
  // The phase is compared first, so a pass takes no time off the waits of other phases. Update may
  // run waiting code in the middle of the erase, and that code may ask for new waits, which must
  // not go into `active` while it is being walked.
  std::erase_if(waits.active, [&](TaskUtilData& data) { return data.phase == phase && data.Update(deltaTime); });
  // Runs after a pass of any phase, so a wait asked for during the Update pass can still end at
  // this frame's LateUpdate, while one for Update itself is first checked in the next frame.
  std::ranges::move(std::exchange(waits.toAdd, {}), std::back_inserter(waits.active));
}

// One component serves two phases with the same order. The lowest and highest orders put the Pre
// and Post passes around the other components' callbacks.
template <TaskUtilPhase AtUpdate, TaskUtilPhase AtLateUpdate, int32_t Order>
class PhaseMan : public Component {
 protected:
  void OnUpdate() override { UpdateTask(AtUpdate, Time::Delta()); }
  void OnLateUpdate() override { UpdateTask(AtLateUpdate, Time::Delta()); }
  int32_t ExecutionOrder() const override { return Order; }
};
using TaskUtilPreMan = PhaseMan<TaskUtilPhase::PreUpdate, TaskUtilPhase::PreLateUpdate, -32768>;
using TaskUtilBasicMan = PhaseMan<TaskUtilPhase::Update, TaskUtilPhase::LateUpdate, 0>;
using TaskUtilPostMan = PhaseMan<TaskUtilPhase::PostUpdate, TaskUtilPhase::PostLateUpdate, 32767>;

class TaskUtilCoroutineMan : public Component {
 protected:
  void OnEnable() override {
    StartRoutine(Run(nullptr, TaskUtilPhase::Coroutine));
    StartRoutine(Run(WaitForEndOfFrame{}, TaskUtilPhase::EndOfFrame));
  }

 private:
  static Routine Run(Value wait, TaskUtilPhase phase) {
    while (true) {
      // Yields before the first pass, so that even this one runs at the phase's point and not
      // inside OnEnable. No time is passed on, as delays are only counted in the Update phase.
      co_yield wait;
      UpdateTask(phase);
    }
  }
};

// Must run on the main thread. The first wait creates the object that drives all the passes.
void Add(TaskUtilData wait) {
  static auto& ctrlObj = *new Ref<SceneObject>();
  if (!ctrlObj) {
    ctrlObj = SceneObject::Create("{TaskUtilMan}");
    // Waits only advance while these components run, so the object has to outlive a change of
    // scene.
    ctrlObj->KeepAcrossLoads();
    ctrlObj->AddComponent<TaskUtilCoroutineMan>();
    ctrlObj->AddComponent<TaskUtilPreMan>();
    ctrlObj->AddComponent<TaskUtilBasicMan>();
    ctrlObj->AddComponent<TaskUtilPostMan>();
  }
  waits.toAdd.push_back(std::move(wait));
}

Task<> AddTask(TaskUtilPhase phase, CancelToken token, float seconds = 0) {
  const TaskUtilData wait{phase, std::move(token), seconds};
  // Another thread gets a frame's time to await the task. After one that has ended, it would go on where it is.
  if (MainThread::IsCurrent()) Add(wait);
  else MainThread::Post([wait] { MainThread::Post([wait] { Add(wait); }); });
  // The queue holds a copy of `wait`, so this relies on copies of a TaskSource sharing one task.
  return wait.task.Get();
}

// Takes no token, because a SimpleTask gives its awaiter no way to see a cancellation. It must be
// made as a shared_ptr, since GetAwaiter calls shared_from_this.
SimpleTaskPtr AddSimpleTask(TaskUtilPhase phase, float seconds = 0) {
  return std::make_shared<SimpleTask>(AddTask(phase, {}, seconds));
}

}  // namespace

SimpleTaskPtr TaskUtil::PreUpdate() { return AddSimpleTask(TaskUtilPhase::PreUpdate); }
SimpleTaskPtr TaskUtil::Update() { return AddSimpleTask(TaskUtilPhase::Update); }
SimpleTaskPtr TaskUtil::PostUpdate() { return AddSimpleTask(TaskUtilPhase::PostUpdate); }
SimpleTaskPtr TaskUtil::CoroutineStage() { return AddSimpleTask(TaskUtilPhase::Coroutine); }
SimpleTaskPtr TaskUtil::PreLateUpdate() { return AddSimpleTask(TaskUtilPhase::PreLateUpdate); }
SimpleTaskPtr TaskUtil::LateUpdate() { return AddSimpleTask(TaskUtilPhase::LateUpdate); }
SimpleTaskPtr TaskUtil::PostLateUpdate() { return AddSimpleTask(TaskUtilPhase::PostLateUpdate); }
SimpleTaskPtr TaskUtil::EndOfFrame() { return AddSimpleTask(TaskUtilPhase::EndOfFrame); }
SimpleTaskPtr TaskUtil::Delay(float seconds) { return AddSimpleTask(TaskUtilPhase::Update, seconds); }

Task<> TaskUtil::PreUpdate(CancelToken token) { return AddTask(TaskUtilPhase::PreUpdate, std::move(token)); }
Task<> TaskUtil::Update(CancelToken token) { return AddTask(TaskUtilPhase::Update, std::move(token)); }
Task<> TaskUtil::PostUpdate(CancelToken token) { return AddTask(TaskUtilPhase::PostUpdate, std::move(token)); }
Task<> TaskUtil::CoroutineStage(CancelToken token) { return AddTask(TaskUtilPhase::Coroutine, std::move(token)); }
Task<> TaskUtil::PreLateUpdate(CancelToken token) { return AddTask(TaskUtilPhase::PreLateUpdate, std::move(token)); }
Task<> TaskUtil::LateUpdate(CancelToken token) { return AddTask(TaskUtilPhase::LateUpdate, std::move(token)); }
Task<> TaskUtil::PostLateUpdate(CancelToken token) { return AddTask(TaskUtilPhase::PostLateUpdate, std::move(token)); }
Task<> TaskUtil::EndOfFrame(CancelToken token) { return AddTask(TaskUtilPhase::EndOfFrame, std::move(token)); }
Task<> TaskUtil::Delay(float seconds, CancelToken token) {
  return AddTask(TaskUtilPhase::Update, std::move(token), seconds);
}

}  // namespace Pivra
