/*
 * Builds the debug panel in code: a small tab that opens it, and a window with a bar of tabs over
 * three scrolling pages. Start creates one object that outlives scene loads, and OnCreate makes
 * the widgets, fills the pages and installs the shared system lines, to which other code adds.
 * Showing the window hides the tab and the other way round. The panel brings its own event system,
 * which stays off as long as another one is current.
 */
#include "host/diagnostics/panel/debug_panel.h"

#include "engine/scene/scene.h"
#include "engine/ui/event_system.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

Ref<DebugPanel> DebugPanel::Start() {
  if (_current) return _current;
  const Widget root = SceneObject::Create("[DebugPanel]");
  root->KeepAcrossLoads();
  return root->AddComponent<DebugPanel>();
}

void DebugPanel::OnCreate() {
  constexpr int32_t kOverEverything = 32000;
  constexpr float kBarHeight = 68;
  _current = this;
  Widgets::MakeCanvas(Owner(), kOverEverything);
  _events = Owner()->AddComponent<EventSystem>();
  // Off at first; OnUpdate turns it on when no event system is current, so the panel can still be
  // used in a scene without one.
  LeaveEventsToTheScene();
  // After a load the panel's event system steps back, so that one in the new scene can become
  // current. The handler outlives the panel, hence the check of the captured reference.
  Scene::WasLoaded() += [panel = Ref<DebugPanel>(this)](const Ref<Scene>&, LoadSceneMode) {
    if (panel) panel->LeaveEventsToTheScene();
  };

  _handle = Widgets::AddButton(Owner(), "DebugTab", "DEBUG", [this] { SetVisible(true); })->Owner();
  // Anchored to the middle of the upper edge, 104 wide and 40 high, with the top 6 units beyond
  // the edge.
  Widgets::Place(_handle, {0.5f, 1}, {0.5f, 1}, {-52, -34}, {52, 6});
  _handle->GetComponentInChildren<Label>()->SetFontSize(16);
  _handle->AddComponent<OpacityGroup>()->SetAlpha(0.6f);

  _window = Widgets::AddBox(Owner(), "Window", Widgets::Colors::kWindow, false)->Owner();
  _window->SetActive(false);
  const Widget bar = Widgets::AddBox(_window, "Bar", Widgets::Colors::kBar, false)->Owner();
  Widgets::Place(bar, {0, 1}, {1, 1}, {0, -kBarHeight});
  _tabs = Widgets::Add(bar, "Tabs");
  Widgets::Place(_tabs, {0, 0}, {1, 1}, {12, 6}, {-80, -6});
  const Ref<HorizontalLayout> layout = _tabs->AddComponent<HorizontalLayout>();
  layout->spacing = 8;
  layout->expandsChildren = false;
  const Widget close = Widgets::AddButton(bar, "Close", "×", [this] { SetVisible(false); })->Owner();
  Widgets::Place(close, {1, 0}, {1, 1}, {-68, 6}, {-12, -6});

  const auto addArea = [&](const Text& name) {
    const Widget page = ScrollArea::AddTo(_window, name)->Owner();
    Widgets::Place(page, {0, 0}, {1, 1}, {16, 8}, {-16, -kBarHeight - 4});
    return page;
  };
  // The pages must be added in the order of DebugPage, because its values serve as indexes into
  // _pages: Options is 0, SubOptions 1 and System 2.
  AddPage("Options", addArea("OptionsPage"));
  AddPage("Details", addArea("SubOptionsPage"));
  AddPage("System", addArea("SystemPage"));
  _pages[static_cast<size_t>(DebugPage::Options)].content->AddComponent<OptionsPage>();
  _pages[static_cast<size_t>(DebugPage::System)].content->AddComponent<SystemPage>()->SetLines(_lines);
  Turn(0);
  Pivra::IDebugInfoPage::Install(_lines);
}

void DebugPanel::AddPage(const Text& caption, const Widget& content) {
  // Taken before the push, so it is the index that the new page will get.
  const size_t index = _pages.size();
  const Widget tab = Widgets::AddButton(_tabs, caption, caption, [this, index] { Turn(index); })->Owner();
  Widgets::Size(tab, 150);
  _pages.push_back({tab, content});
}

void DebugPanel::Turn(size_t page) {
  for (size_t i = 0; i < _pages.size(); ++i) {
    _pages[i].content->SetActive(i == page);
    _pages[i].tab->GetComponent<Image>()->SetColor(i == page ? Widgets::Colors::kPress : Widgets::Colors::kBar);
  }
}

void DebugPanel::OnUpdate() {
  if (!EventSystem::Current()) _events->SetEnabled(true);
}
void DebugPanel::OnDestroy() {
  _current = nullptr;
  Pivra::IDebugInfoPage::Install(nullptr);
}

void DebugPanel::SetVisible(bool visible) {
  // Without a change the event isn't raised, so listeners hear of real changes alone.
  if (visible == IsVisible()) return;
  _window->SetActive(visible);
  _handle->SetActive(!visible);
  VisibilityChanged(Ref<DebugPanel>(this), visible);
}

void DebugPanel::Open(DebugPage page) {
  Turn(static_cast<size_t>(page));
  SetVisible(true);
}

// The earlier layout is destroyed with its controls, so callers shouldn't hold on to it after the
// next call.
Widget DebugPanel::NewSubOptions() {
  const Ref<ScrollArea> area = _pages[static_cast<size_t>(DebugPage::SubOptions)].content->GetComponent<ScrollArea>();
  Widgets::DestroyChildren(area->Content());
  return Widgets::AddFlow(area->Content(), "FlowLayoutGroup");
}

}  // namespace Lumora::Nimbra::Debugging
