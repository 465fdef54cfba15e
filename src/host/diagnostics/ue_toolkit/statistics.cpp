/*
 * Keeps one item for each name in a region of the save service, and shows those of the current
 * scene as lines on a label. Count and Keyword both go through Note, which stores the item and
 * then has the display rebuild its text from the region. When a scene is unloaded, the items
 * marked for removal and the custom scene name go; once the active scene has changed, a timer
 * brings the text up to date.
 */
#include "host/diagnostics/ue_toolkit/statistics.h"

#include "engine/content/built_in.h"
#include "engine/scene/scene.h"
#include "host/base/global/global_object.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/diagnostics/ue_toolkit/ue.h"

namespace Lumora::Nimbra::UEToolkit {

using namespace Engine;
using Corla::UnsafeGlobalTimer;
using Pivra::Save;

Save::IRegion& Statistics::Region() {
  const auto regions = Save::Regions();
  if (!regions) throw InvalidOperationException("The statistics need the save service.");
  return *(*regions)["__ue__"];
}

Text Statistics::CurrentSceneName() { return _customSceneName.IsEmpty() ? Scene::Active()->Name() : _customSceneName; }
void Statistics::SetCustomSceneName(const Text& sceneName) { _customSceneName = sceneName; }

std::vector<Statistics::DataItemPtr> Statistics::Data() {
  std::vector<DataItemPtr> items;
  for (const Text& key : Region().Keys()) items.push_back(Region().TValue<DataItemPtr>()[key]);
  return items;
}

// An empty name stands for all scenes. The entrance's name is compared with CurrentSceneName()
// like any other, so its lines are seen only while that gives the same name, for example after
// SetCustomSceneName.
Text Statistics::GetSceneName(DisplayType dt) {
  switch (dt) {
    case DisplayType::CurrentScene: return CurrentSceneName();
    case DisplayType::EntranceScene: return ENTRANCE_SCENE_NAME;
    case DisplayType::Any: return "";
  }
}

void Statistics::Count(const Text& name, DisplayType displayType, bool removeAfterSceneChange) {
  Note(name, 1, displayType, removeAfterSceneChange);
}
void Statistics::Keyword(const Text& name, DisplayType displayType, bool removeAfterSceneChange) {
  // Adding 0 leaves a new item at 0, which is shown without a number. A name that was counted
  // before keeps its count.
  Note(name, 0, displayType, removeAfterSceneChange);
}

// The scene and the removal flag are those of the latest call, while the count adds up: three
// calls of Count for "Hits" give "Hits: 3", in the scene of the third.
void Statistics::Note(const Text& name, int32_t more, DisplayType displayType, bool removeAfterSceneChange) {
  if (!UE::Enabled()) return;
  Save::IRegion& region = Region();
  const auto items = region.TValue<DataItemPtr>();
  DataItemPtr item = region.Has(name) ? items[name].Get() : nullptr;
  if (!item) item = std::make_shared<DataItem>(DataItem{.keyword = name});
  item->count += more;
  item->sceneName = GetSceneName(displayType);
  item->removeAfterSceneChange = removeAfterSceneChange;
  // Has to come before UpdateData, which reads the items from the region and not from here.
  items[name] = item;
  StatisticsDisplay::Ins()->UpdateData();
}

void Statistics::AutoRemoveData() {
  Save::IRegion& region = Region();
  for (const Text& key : region.Keys()) {
    const DataItemPtr item = region.TValue<DataItemPtr>()[key];
    if (item && item->removeAfterSceneChange) region.Delete(key);
  }
  // From now on the active scene's own name counts again.
  _customSceneName = nullptr;
}

Ref<StatisticsDisplay> StatisticsDisplay::Ins() {
  if (_instance) return _instance;
  const auto made = BuiltIn::Load<SceneObject>("UEToolkit/Display");
  if (!made) throw InvalidOperationException("The template UEToolkit/Display is missing.");
  return made->Copy(Corla::GlobalObject::Ins())->GetComponent<StatisticsDisplay>();
}

void StatisticsDisplay::OnAwake() {
  Scene::WillUnload() += {Ref<StatisticsDisplay>(this), &StatisticsDisplay::OnSceneUnloaded};
  Scene::ActiveChanged() += {Ref<StatisticsDisplay>(this), &StatisticsDisplay::OnSceneChanged};
}
void StatisticsDisplay::OnDestroying() {
  Scene::WillUnload() -= {Ref<StatisticsDisplay>(this), &StatisticsDisplay::OnSceneUnloaded};
  Scene::ActiveChanged() -= {Ref<StatisticsDisplay>(this), &StatisticsDisplay::OnSceneChanged};
  // The timer's callback holds a plain pointer to this object, so none may be left when it goes.
  UnsafeGlobalTimer::RemoveAll(this);
}

void StatisticsDisplay::OnSceneUnloaded(const Ref<Scene>&) {
  Statistics::AutoRemoveData();
  // An update that is still waiting was meant for the scene that is now going.
  UnsafeGlobalTimer::RemoveAll(this);
}
void StatisticsDisplay::OnSceneChanged(const Ref<Scene>&, const Ref<Scene>&) {
  UnsafeGlobalTimer::AddTimeout(this, {this, &StatisticsDisplay::UpdateData}, 1);
}

void StatisticsDisplay::UpdateData() {
  // This call does the work of any update that is still waiting, so that one is dropped.
  UnsafeGlobalTimer::RemoveAll(this);
  const Text current = Statistics::CurrentSceneName();
  std::string lines;
  for (const auto& item : Statistics::Data()) {
    // With "Lake" as the current scene, items for "Lake" and items without a scene are shown, and
    // those for "Hill" are skipped but stay saved.
    if (!item || (!item->sceneName.IsEmpty() && item->sceneName != current)) continue;
    if (!lines.empty()) lines += "\n";
    lines += item->count >= 1 ? fmt::format("{}: {}", item->keyword, item->count) : item->keyword.String();
  }
  _display->SetText(lines);
}

}  // namespace Lumora::Nimbra::UEToolkit
