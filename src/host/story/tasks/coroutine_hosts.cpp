/*
 * Finds or makes the components on which tasks run, and keeps each one's list of running tasks.
 * The kinds differ in how long they last: one belongs to a single scene and is looked up by it,
 * one is shared, and one is kept across loads. A host is made when it is first asked for, and a
 * destroyed one reads as none, so the next request makes another.
 */
#include "host/story/tasks/coroutine_hosts.h"

#include <algorithm>

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

const CoroutineManage::Tasks& CoroutineManage::Running() {
  if (!RunningCo) RunningCo = std::make_shared<std::vector<CoroutineTaskPtr>>();
  return RunningCo;
}

std::shared_ptr<TaskState> CoroutineManage::CreateTask(const RoutinePtr& routine) {
  Running();
  return std::make_shared<TaskState>(routine, this);
}

void CoroutineManage::RemoveCo(const CoroutineTaskPtr& task) {
  if (!RunningCo) return;
  // A task can be listed twice: `Start(true)` on a running task adds a second entry while the
  // older driver still waits. That driver takes out one entry on leaving, so 2 become 1 and the
  // newer start stays listed.
  const auto found = std::ranges::find(*RunningCo, task);
  if (found != RunningCo->end()) RunningCo->erase(found);
}

Ref<SingleSceneCorotineManage> SingleSceneCorotineManage::Ins() {
  auto& hosts = SingleSceneCorotineData::_ins;
  if (!hosts) hosts = std::make_shared<std::vector<Ref<SingleSceneCorotineManage>>>();
  const Ref<Scene> active = Scene::Active();
  for (const auto& host : *hosts) {
    if (host && host->bindingScene == active) return host;
  }
  NameInstance = active->Name() + Name;
  const auto made = SceneObject::Create(NameInstance)->AddComponent<SingleSceneCorotineManage>();
  made->bindingScene = active;
  hosts->push_back(made);
  return made;
}

void SingleSceneCorotineManage::OnDestroy() {
  RunningCo = nullptr;
  NameInstance = nullptr;
  const auto hosts = SingleSceneCorotineData::_ins;
  if (!hosts) return;
  std::erase_if(*hosts, [](const auto& host) { return !host; });  // this one reads as none already
  if (hosts->empty()) SingleSceneCorotineData::Release();
}

void SingleSceneCorotineData::Release() {
  // Emptied first, so that whoever still holds the shared list finds no hosts in it either.
  if (_ins) _ins->clear();
  _ins = nullptr;
}

Ref<CrossSceneCorotineManage> CrossSceneCorotineManage::Ins() {
  if (!_ins) _ins = SceneObject::Create(Scene::Active()->Name() + Name)->AddComponent<CrossSceneCorotineManage>();
  return _ins;
}
void CrossSceneCorotineManage::DestoryThis() {
  if (_ins) Destroy(_ins->Owner());
}
// A destroyed host reads as none, so the place is free for the next one, and this leaves that one alone.
void CrossSceneCorotineManage::OnDestroy() { RunningCo = nullptr; }

Ref<DontDestorySceneCorotineManage> DontDestorySceneCorotineManage::Ins() {
  if (!_ins) {
    _ins = SceneObject::Create(Name)->AddComponent<DontDestorySceneCorotineManage>();
    _ins->Owner()->KeepAcrossLoads();
  }
  return _ins;
}
void DontDestorySceneCorotineManage::DestoryThis() {
  if (_ins) Destroy(_ins->Owner());
}
void DontDestorySceneCorotineManage::RemoveCo(const CoroutineTaskPtr& task) {
  CoroutineManage::RemoveCo(task);
  // A task that was made but not started isn't listed and doesn't hold the host.
  if (RunningCo && RunningCo->empty()) Destroy(Owner());
}
void DontDestorySceneCorotineManage::OnDestroy() { RunningCo = nullptr; }

}  // namespace Lumora::Nimbra::StoryPlus
