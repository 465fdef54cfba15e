/*
 * Sets up a world with a canvas and a scroll panel, and lets tests move it, touch it and read
 * which items it shows. Open makes a data source and passes it to OpenWith, which writes a scene
 * as JSON, loads it and steps one frame so that the panel starts. While the scene loads, its
 * references come back to Load, so the source has to be in place by then. The helpers that move or
 * touch something step their frames themselves. Ask reaches the C# half, which is compiled at its
 * first use.
 */
#pragma once

#include "engine/application/app.h"
#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "host/interaction/scrolling/item_selectors.h"
#include "host/interaction/scrolling/scroll_adapter.h"
#include "host/interaction/scrolling/scroll_controllers.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

/// Songs in C#, which write down what they are asked to show, and what else a game brings for its lists.
constexpr std::string_view kGame = R"(
using Engine;
using Lumora.Nimbra.Interaction;

class Songs : ScrollDataSourceBase {
  public int count = 10;
  public static string shown = "";
  public override int DataLength => count;
  public override void SetData(SceneObject scrollItem, int index) => shown += index + " ";
}
class LongPress : ScrollPanelItemSelectorCustom, IPointerClickReceiver {
  public void OnPointerClick(PointerEventData data) {
    foreach (UiHit hit in UniversalRaycaster.Cast(-5)) {
      var item = hit.@object.GetComponentInParents<ScrollPanelItem>();
      if (item != null) { FireSelectEvent(item); return; }
    }
  }
}
static class Game {
  static ScrollDataSourceBase Make(int count, float itemSize) => new Songs { count = count, itemSize = itemSize };
  static void Resize(ScrollDataSourceBase songs, int count) => ((Songs)songs).count = count;
  static string Shown() {
    string shown = Songs.shown;
    Songs.shown = "";
    return shown.Trim();
  }
  static string selected = "";
  static void Listen(ScrollPanel panel) => panel.OnItemSelect += item => selected += item.DataIndex + " ";
  static string Selected() => selected.Trim();
  static void UseOwnSelector(ScrollPanel panel) => panel.ChangeItemSelectionMode<LongPress>();
  static void Adapt(ScrollPanel panel) =>
    panel.Owner.GetComponent<ScrollAdapter>().SetScrollData(() => 3, (item, index) => Songs.shown += "item " + index + " ");
  static void PushOn(ScrollPanel panel) {
    var pusher = panel.Owner.GetComponent<CustomControllerBase>();
    pusher.priority = 10;
    pusher.customUpdate = () => {
      if (panel.ScrollManager.TryTakeControll(pusher)) panel.MoveScrollValue(pusher, 5);
    };
  }
}
)";

/// A window of 200 units below the left upper corner of the screen. Its items are 100 units wide and high.
class ScrollFixture : public World, public IAssetSource {
 protected:
  // The canvas has to stand before a list is opened, because OpenWith looks it up by name. The
  // template hangs at the left upper corner of its parent, so items of a vertical list have a
  // negative y: item 1 of 100 units has its centre at -150.
  ScrollFixture() {
    App::Configure({});
    Screen::SetSize(1366, 768);
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    SceneObject::Create("Canvas")->AddComponent<Canvas>();
    _item = StoredDocument(R"({"objects": [{"name": "Item",
      "transform": {"type": "UiTransform", "anchorMin": [0, 1], "anchorMax": [0, 1], "sizeDelta": [100, 100]},
      "components": [{"type": "Image"}],
      "children": [{"name": "Title", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}]})",
                           "item.template")
                .MakeTemplate(*this);
  }

  // The count is captured by value and can't change later; a test that resizes its list needs a
  // source from an override.
  virtual std::shared_ptr<ScrollDataSourceBase> MakeSongs(int32_t count, float itemSize) {
    auto source = std::make_shared<ScrollDataSource>();
    source->itemSize = itemSize;
    source->SetScrollData([count] { return count; }, nullptr);
    return source;
  }
  // Compiled by the first call, so a test that asks nothing of C# does without the compiler.
  Guest& Game() {
    if (!_game) _game.emplace(CompileGuest(kGame));
    return *_game;
  }
  // Calls a static method of the C# class Game. Shown empties its record with every call, so a
  // test may call it just to drop what was shown before; Selected keeps growing.
  Value Ask(std::string_view method, std::vector<Value> arguments = {}) {
    return Game().Call("Game", method, std::move(arguments));
  }

  /// Makes the panel and lets it start. `settings` are further fields, and `components` stand beside it.
  Ref<ScrollPanel> Open(float size, std::string settings, std::string components = "", int count = 10,
                        float itemSize = 100) {
    songs = MakeSongs(count, itemSize);
    songs->templatePrefab = _item;
    return OpenWith(songs, size, settings, components);
  }
  Ref<ScrollPanel> OpenWith(const std::shared_ptr<ScrollDataSourceBase>& source, float size, std::string settings,
                            std::string components) {
    // Has to come before the scene is loaded, since Load answers the key "songs" with it.
    _source = source;
    // The direction is read from the text of the settings. With the word Vertical the window is
    // 100 wide and `size` high, without it `size` wide and 100 high.
    const bool isVertical = settings.find("Vertical") != std::string::npos;
    if (!settings.empty()) settings = ", " + settings;
    if (!components.empty()) components = ", " + components;
    const std::string text = fmt::format(R"({{"objects": [{{"name": "List",
        "transform": {{"type": "UiTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0],
                       "anchoredPosition": [100, 100], "sizeDelta": [{}, {}]}},
        "components": [{{"type": "Image"}},
          {{"type": "Lumora.Nimbra.Interaction.ScrollPanel", "container": "#List/Content", "scrollDataSourceObject": "songs"{}}}{}],
        "children": [{{"name": "Content", "transform": {{"type": "UiTransform", "sizeDelta": [0, 0]}},
                       "children": [{{"name": "Designer's example"}}]}}]}}]}})",
                                         isVertical ? 100 : size, isVertical ? size : 100, settings, components);
    StoredDocument(text, "list.scene").AddTo(scene, *this);
    const Ref<SceneObject> list = SceneObject::Find("List");
    list->SetParent(SceneObject::Find("Canvas"), false);
    // Set before the first frame, for a source may call back into the panel while that frame fills
    // the items.
    panel = list->GetComponent<ScrollPanel>();
    Frame::Step(0.02f);
    return panel;
  }
  // The type asked for is ignored, and any key but "item" gives the current source.
  Value Load(std::string_view key, const TypeInfo&, std::string_view) const override {
    return key == "item" ? Value(_item) : Value(_source);
  }

  // Counts active items only, in the order of their objects. An object without data is left out
  // though it still exists: at -30 a window of 250 shows three of its four.
  std::vector<int32_t> Indexes() const {
    std::vector<int32_t> indexes;
    for (const auto& item : panel->Container()->Owner()->GetComponentsInChildren<ScrollPanelItem>())
      indexes.push_back(item->DataIndex);
    return indexes;
  }
  // Hidden items count here, so `slot` is a place among all the objects and no data index. After
  // MoveTo(130) slot 0 holds item 1.
  Ref<UiTransform> ItemAt(size_t slot) const {
    return panel->Container()
        ->Owner()
        ->GetComponentsInChildren<ScrollPanelItem>(true)[slot]
        ->GetTransform()
        .As<UiTransform>();
  }
  // Moves the container itself, with no controller involved. The panel lays out its items in the
  // frame that follows.
  void MoveTo(float value) {
    const bool isVertical = panel->ScrollModeValue() == ScrollPanel::ScrollMode::Vertical;
    panel->Container()->SetAnchoredPosition(isVertical ? Vector2{0, value} : Vector2{value, 0});
    Frame::Step(0.02f);
  }

  /// Puts a finger down, moves it through these points, one a frame, and leaves it there.
  static void Drag(std::initializer_list<Vector2> points, int32_t finger = 0) {
    bool isDown = false;
    for (const Vector2& point : points) {
      // exchange returns the old value: false for the first point, which becomes a touch, and true
      // for the later ones, which become moves.
      if (std::exchange(isDown, true)) Hands::Move(finger, point);
      else Hands::Touch(finger, point);
      Frame::Step(0.02f);
    }
  }
  static void Lift(int32_t finger = 0) {
    Hands::Lift(finger);
    Frame::Step(0.02f);
  }
  static void Wait(float seconds) {
    // Steps whole frames until the time is reached: 0.05 seconds take three frames, 0.06 in all.
    for (float time = 0; time < seconds; time += 0.02f) Frame::Step(0.02f);
  }

  std::shared_ptr<ScrollDataSourceBase> songs;
  Ref<ScrollPanel> panel;

 private:
  std::optional<Guest> _game;
  std::shared_ptr<SceneObject> _item;
  std::shared_ptr<ScrollDataSourceBase> _source;
};

}  // namespace Lumora::Nimbra::Interaction
