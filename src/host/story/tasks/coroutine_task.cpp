/*
 * Makes routines that can begin again, chooses a host for each and drives them there from wait to
 * wait. The handle passes its controls on to its state, where stopping and pausing only set flags
 * that the driver reads between waits. A start lists the task with the host and launches a driver,
 * which takes the task off the list when it leaves. The handle owns the state, the state points
 * back weakly, and a driver holds both while it runs.
 */
#include "host/story/tasks/coroutine_task.h"

#include "engine/core/console.h"
#include "engine/scene/get_or_add.h"
#include "host/story/tasks/coroutine_hosts.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

namespace {

// `AddMonoLife` fills only `DestoryAc`, so the other two events can come with nothing to call.
void Call(const Action<>& action) {
  if (action && action.IsAlive()) action();
}

template <class Host>
Ref<CoroutineManage> HostOf() {
  return Host::Ins();
}

CoroutineTaskPtr Set(const ResetableEnumerator::Factory& make, const Text& name, bool autoStart, bool shared,
                     bool kept) {
  // The same object is the routine and the target of the reset. A reset exchanges the enumerator
  // inside it, so the state can keep its `_coro`.
  const auto routine = ResetableEnumerator::CreateCorotineTask(make);
  return CoroutineTask::TSetCoroutineTask(
      routine, {routine, &ResetableEnumerator::Reset}, name, autoStart, shared, kept);
}

}  // namespace

std::shared_ptr<ResetableEnumerator> ResetableEnumerator::CreateCorotineTask(const Factory& eFunc) {
  auto made = std::make_shared<ResetableEnumerator>();
  made->ResetFunc = eFunc;
  made->Reset();
  return made;
}

CoroutineTaskPtr CoroutineTask::SetCoroutineTask(const Factory& eFunc, const Text& name, bool autoStart) {
  return Set(eFunc, name, autoStart, true, false);
}
CoroutineTaskPtr CoroutineTask::SingleSetCoroutineTask(const Factory& eFunc, const Text& name, bool autoStart) {
  return Set(eFunc, name, autoStart, false, false);
}
CoroutineTaskPtr CoroutineTask::DontDestorySetCoroutineTask(const Factory& eFunc, const Text& name, bool autoStart) {
  return Set(eFunc, name, autoStart, false, true);
}

CoroutineTaskPtr CoroutineTask::TSetCoroutineTask(const RoutinePtr& routine, const Action<>& reset, const Text& name,
                                                  bool autoStart, bool Singe, bool DontDestory) {
  Ref<CoroutineManage> (*const host)() =
      DontDestory ? &HostOf<DontDestorySceneCorotineManage>
      : Singe     ? &HostOf<CrossSceneCorotineManage>
                  : &HostOf<SingleSceneCorotineManage>;
  auto made = std::make_shared<CoroutineTask>();
  made->task = host()->CreateTask(routine);
  made->task->_findHost = host;
  made->task->_reset = reset;
  // This has to be set before the automatic start, which puts the task on the host's list through
  // it.
  made->task->_coTask = made;
  made->taskName = name;
  if (autoStart) made->Start();
  return made;
}

void CoroutineTask::Start(bool isUpdate) { task->Start(isUpdate); }
void CoroutineTask::Stop() { task->Stop(); }
void CoroutineTask::Pause() { task->Pause(); }
void CoroutineTask::Unpause() { task->Unpause(); }
void CoroutineTask::Reset() { task->Reset(); }
bool CoroutineTask::Running() const { return task->Running(); }
bool CoroutineTask::Paused() const { return task->Paused(); }

CoroutineTaskPtr CoroutineTask::AddMonoLife(Ref<SceneObject> SceneObj) {
  GetOrAdd<CorotineTaskLife>(SceneObj)->DestoryAc += {shared_from_this(), &CoroutineTask::Stop};
  return shared_from_this();
}
CoroutineTaskPtr CoroutineTask::AddMonoHideAndShowLife(Ref<SceneObject> SceneObj) {
  const auto life = GetOrAdd<CorotineTaskLife>(SceneObj);
  life->DisableAc += {shared_from_this(), &CoroutineTask::Pause};
  // Both ways of pausing share one flag, so showing the object also lifts a pause that was made by
  // hand.
  life->EnableAc += {shared_from_this(), &CoroutineTask::Unpause};
  return shared_from_this();
}

CoroutineTaskPtr CoroutineTask::AddActiveSceneLife() {
  AddSceneName = Scene::Active()->Name();
  Scene::WillUnload() += {shared_from_this(), &CoroutineTask::UnloadSceneTask};
  return shared_from_this();
}
void CoroutineTask::UnloadSceneTask(Ref<Scene> scene) {
  // Names are compared, not scenes, so another scene of the same name ends the task as well.
  if (scene->Name() != AddSceneName) return;
  Stop();
  Scene::WillUnload() -= {shared_from_this(), &CoroutineTask::UnloadSceneTask};
}

void TaskState::Start(bool isUpdate) {
  if (isUpdate) {
    _running = false;
    Reset();
    _paused = false;
  } else if (_running) {
    return;
  }
  // A start without `isUpdate` leaves the pause as it was: a task that was stopped while paused
  // waits for `Unpause`.
  _running = true;
  if (!_host && _findHost) _host = _findHost();
  const CoroutineTaskPtr task = coTask();
  _host->Running()->push_back(task);
  // The number tells drivers apart. After a stop and a quick new start, driver 1 wakes to find
  // `_running` true again, but `_starts` is 2, so it leaves. Without the number, both would step
  // the same routine.
  _host->StartRoutine(CallWrapper(shared_from_this(), task, ++_starts));
}

void TaskState::Reset() { _reset(); }

void TaskState::DestoryCorun() {
  Console::Error("协程为空，终止运行");
  _host->StopRoutines();
}

Routine TaskState::CallWrapper(std::shared_ptr<TaskState> state, CoroutineTaskPtr task, int32_t start) {
  co_yield nullptr;
  if (!state->_host->RunningCo || state->_host->RunningCo->empty()) {
    state->DestoryCorun();
    co_return;
  }
  while (state->_running && state->_starts == start) {
    Value wait;
    // While paused, the driver yields an empty wait and looks at the flags again afterwards; the
    // routine isn't moved.
    if (!state->_paused) {
      try {
        if (!state->_coro || !IsAlive(state->_coro) || !state->_coro->MoveNext()) {  // done, or of an ended game
          state->_running = false;
          break;
        }
        wait = state->_coro->Current();
      } catch (...) {
        // An exception ends this task alone. It is logged here, and the driver still goes on to
        // take the task off the list.
        state->_running = false;
        Console::Exception();
        break;
      }
    }
    co_yield wait;
  }
  if (state->_host) state->_host->RemoveCo(task);  // the routine may have ended the scene of its host
}

void CorotineTaskLife::OnEnable() { Call(EnableAc); }
void CorotineTaskLife::OnDisable() { Call(DisableAc); }
void CorotineTaskLife::OnDestroy() { Call(DestoryAc); }

namespace {
void TellRetired() { Console::Error("该方法已弃用"); }
}  // namespace

// These leave `CorotineTaskDic` untouched, and both getters return null, whatever the name.
void CorotineTaskData::SetCorotineTask(const Text&, const CoroutineTaskPtr&) { TellRetired(); }
CoroutineTaskPtr CorotineTaskData::GetCoroutineTask(Ref<Component>, const Text&) {
  TellRetired();
  return nullptr;
}
CorotineTaskData::Tasks CorotineTaskData::GetCoroutineTaskList(Ref<Component>, const Text&) {
  TellRetired();
  return nullptr;
}

}  // namespace Lumora::Nimbra::StoryPlus
