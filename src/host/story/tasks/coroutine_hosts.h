#pragma once

#include "host/story/tasks/coroutine_task.h"

namespace Lumora::Nimbra::StoryPlus {

/// Runs the routines of tasks. `CoroutineTask` makes the hosts when it needs them.
class CoroutineManage : public Engine::Component {
  REFLECT()
 public:
  using Tasks = std::shared_ptr<std::vector<CoroutineTaskPtr>>;

  std::shared_ptr<TaskState> CreateTask(const Engine::RoutinePtr& routine);  ///< Doesn't start it.
  virtual void RemoveCo(const CoroutineTaskPtr& task);                       ///< Removes it once from `RunningCo`.

  Tasks RunningCo = std::make_shared<std::vector<CoroutineTaskPtr>>();  ///< In the order in which they were started.
  /// The running tasks. The list is made when there is none.
  HIDDEN const Tasks& Running();
};

/// The host of one scene.
class SingleSceneCorotineManage : public CoroutineManage {
  REFLECT()
 public:
  HIDDEN static constexpr const char* Name = "--协程管理器";
  PROPERTY static Engine::Ref<SingleSceneCorotineManage> Ins();  ///< The one of the active scene.
  inline static Engine::Text NameInstance;                       ///< The name of the newest one's object.
  Engine::Ref<Engine::Scene> bindingScene;

 protected:
  void OnDestroy() override;
};

class SingleSceneCorotineData {
  REFLECT()
 public:
  using Hosts = std::shared_ptr<std::vector<Engine::Ref<SingleSceneCorotineManage>>>;
  inline static Hosts _ins;
  static void Release();
};

/// The host that scenes share which are loaded beside the one that was active when it was made. It ends with that one.
class CrossSceneCorotineManage : public CoroutineManage {
  REFLECT()
 public:
  HIDDEN static constexpr const char* Name = "--跨场景协程管理器";
  PROPERTY static Engine::Ref<CrossSceneCorotineManage> Ins();
  static void DestoryThis();

 protected:
  void OnDestroy() override;

 private:
  inline static Engine::Ref<CrossSceneCorotineManage> _ins;
};

/// The host that survives all scenes. It ends with its last task.
class DontDestorySceneCorotineManage : public CoroutineManage {
  REFLECT()
 public:
  HIDDEN static constexpr const char* Name = "不销毁协程管理器";
  PROPERTY static Engine::Ref<DontDestorySceneCorotineManage> Ins();
  void RemoveCo(const CoroutineTaskPtr& task) override;
  static void DestoryThis();

 protected:
  void OnDestroy() override;

 private:
  inline static Engine::Ref<DontDestorySceneCorotineManage> _ins;
};

}  // namespace Lumora::Nimbra::StoryPlus
