#pragma once

#include "engine/core/stand_in.h"
#include "engine/scene/scene.h"

namespace Lumora::Nimbra::StoryPlus {

class TaskState;
class CoroutineManage;
class CoroutineTask;
using CoroutineTaskPtr = std::shared_ptr<CoroutineTask>;

/// A routine that can be made anew, and so begin again.
class ResetableEnumerator : public Engine::IRoutine {
  REFLECT()
 public:
  using Factory = Engine::Delegate<Engine::RoutinePtr()>;
  /// Calls `eFunc` once, which runs none of the routine's code yet.
  static std::shared_ptr<ResetableEnumerator> CreateCorotineTask(const Factory& eFunc);

  bool MoveNext() override { return Engine::IsAlive(Enumerator) && Enumerator->MoveNext(); }
  Engine::Value Current() const override { return Enumerator->Current(); }
  void Reset() { Enumerator = ResetFunc(); }

  Engine::RoutinePtr Enumerator;
  Factory ResetFunc;
};

/// The handle of a routine that can be paused, stopped and started again.
///
///     var rain = CoroutineTask.SetCoroutineTask(Rain);       // begins in the next frame
///     rain.Pause();
///     rain.Unpause();
///     rain.Start(true);                                      // from its beginning
///     rain.AddMonoLife(cloud);                               // ends with the cloud
///
/// A routine runs on one of three hosts. By default that lasts as long as the scene that was active when it was made, also
/// while other scenes come and go beside that one. The `Single…` forms use a host for the active scene alone, and those
/// with `DontDestory…` one that survives all scenes. The forms with arguments hand them to the function whenever the
/// routine begins again.
///
/// All three controls take effect when the wait is over for which the routine has asked last.
class CoroutineTask : public std::enable_shared_from_this<CoroutineTask> {
  REFLECT()
 public:
  using Factory = ResetableEnumerator::Factory;

  // C# has these in coroutine_task.cs, where an empty name stands for that of the function.
  HIDDEN static CoroutineTaskPtr SetCoroutineTask(const Factory& eFunc, const Engine::Text& name = "",
                                                  bool autoStart = true);
  HIDDEN static CoroutineTaskPtr SingleSetCoroutineTask(const Factory& eFunc, const Engine::Text& name = "",
                                                        bool autoStart = true);
  HIDDEN static CoroutineTaskPtr DontDestorySetCoroutineTask(const Factory& eFunc, const Engine::Text& name = "",
                                                             bool autoStart = true);
  /// What all forms come to. `reset` has `routine` begin again. `DontDestory` chooses the host that survives all scenes,
  /// or else `Singe` the one that is shared, or else that of the active scene.
  static CoroutineTaskPtr TSetCoroutineTask(const Engine::RoutinePtr& routine, const Engine::Action<>& reset,
                                            const Engine::Text& name, bool autoStart, bool Singe = true,
                                            bool DontDestory = false);

  /// Does nothing while the task is running. With `isUpdate` the routine begins again in any case, and a stopped one goes
  /// on where it was otherwise.
  void Start(bool isUpdate = false);
  void Stop();
  void Pause();  ///< The routine's present wait goes on meanwhile.
  void Unpause();
  void Reset();  ///< Has the routine begin again, now or at the next start.
  PROPERTY bool Running() const;
  PROPERTY bool Paused() const;

  CoroutineTaskPtr AddMonoLife(Engine::Ref<Engine::SceneObject> SceneObj);  ///< Stops the task with this object.
  /// Pauses the task whenever this object is hidden, until it is shown again.
  CoroutineTaskPtr AddMonoHideAndShowLife(Engine::Ref<Engine::SceneObject> SceneObj);
  CoroutineTaskPtr AddActiveSceneLife();  ///< Stops the task when the scene that is active now ends.
  /// Stops the task when the scene has the name `AddSceneName`.
  void UnloadSceneTask(Engine::Ref<Engine::Scene> scene);

  const std::shared_ptr<TaskState>& GeTaskState() const { return task; }
  std::shared_ptr<TaskState> task;
  PROPERTY Engine::Text taskName;
  Engine::Text AddSceneName = "";  ///< The scene with which the task ends.
};

/// What a task is doing.
class TaskState : public std::enable_shared_from_this<TaskState> {
  REFLECT()
 public:
  HIDDEN TaskState(Engine::RoutinePtr routine, Engine::Ref<CoroutineManage> host)
      : _coro(std::move(routine)), _host(std::move(host)) {}

  PROPERTY const Engine::RoutinePtr& Coro() const { return _coro; }
  PROPERTY CoroutineTaskPtr coTask() const { return _coTask.lock(); }
  /// The component on which the routine runs.
  PROPERTY const Engine::Ref<CoroutineManage>& Singleton() const { return _host; }
  PROPERTY bool Running() const { return _running; }
  PROPERTY bool Paused() const { return _paused; }

  void Start(bool isUpdate = false);
  void Stop() { _running = false; }
  void Pause() { _paused = true; }
  void Unpause() { _paused = false; }
  void Reset();
  void DestoryCorun();  ///< Ends everything that runs on this host.

 private:
  friend class CoroutineTask;
  /// Takes the routine from wait to wait until the task is stopped, or is started again and has a newer driver.
  static Engine::Routine CallWrapper(std::shared_ptr<TaskState> state, CoroutineTaskPtr task, int32_t start);

  Engine::RoutinePtr _coro;
  Engine::Action<> _reset;
  std::weak_ptr<CoroutineTask> _coTask;
  Engine::Ref<CoroutineManage> _host;
  Engine::Ref<CoroutineManage> (*_findHost)() = nullptr;  // for a start after the host has ended
  bool _running = false;
  bool _paused = false;
  int32_t _starts = 0;
};

/// Tells tasks what happens to the object that carries this.
class CorotineTaskLife : public Engine::Component {
  REFLECT()
 public:
  Engine::Action<> DestoryAc, EnableAc, DisableAc;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;
};

/// Only tells that tasks are no longer kept by name.
class CorotineTaskData {
  REFLECT()
 public:
  using Tasks = std::shared_ptr<std::vector<CoroutineTaskPtr>>;
  using Table = std::shared_ptr<Engine::Dictionary<Engine::Text, Tasks>>;
  inline static Table CorotineTaskDic = std::make_shared<Engine::Dictionary<Engine::Text, Tasks>>();
  PROPERTY static const Table& _CorotineTaskDic() { return CorotineTaskDic; }
  static void Set_CorotineTaskDic(Table value) { CorotineTaskDic = std::move(value); }

  static void SetCorotineTask(const Engine::Text& name, const CoroutineTaskPtr& task);
  static CoroutineTaskPtr GetCoroutineTask(Engine::Ref<Engine::Component> component, const Engine::Text& name);
  static Tasks GetCoroutineTaskList(Engine::Ref<Engine::Component> component, const Engine::Text& name);
};

}  // namespace Lumora::Nimbra::StoryPlus
