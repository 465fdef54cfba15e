/*
 * Drives the debug panel with simulated taps, typing and drags, and checks both the bound
 * variables and the texts on its pages. A list of options stands behind the options page: tests
 * add options bound to local variables, and the panel reads and writes through their getters and
 * setters. Changes to the list or to a value reach an open page through the service's events.
 * Other tests cover the system page, the page that others fill, the event system and the object
 * inspector.
 */
#include "host/diagnostics/panel/debug_panel.h"

#include <gmock/gmock.h>

#include "engine/scene/scene.h"
#include "engine/ui/event_system.h"
#include "host/diagnostics/panel/bound_control.h"
#include "host/diagnostics/panel/object_inspector.h"
#include "host/services/log/log.h"
#include "host/services/sys/debug_info_page.h"
#include "support/console_lines.h"
#include "support/panel_user.h"

namespace Lumora::Nimbra::Debugging {
namespace {

using namespace Engine;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

using Level = Pivra::Log::LogLevel;

struct ListedOptions : IOptionsService {
  Debugging::Options all;
  const Debugging::Options& Options() const override { return all; }
  void AddContainer(const Debugging::Options& options) override {
    // The list changes before the event is raised, so a listener that reads it at once sees the
    // new state.
    all.insert(all.end(), options.begin(), options.end());
    OptionsUpdated();
  }
  void RemoveContainer(const Debugging::Options& options) override {
    // Compares the shared pointers, so only the very same option object is removed, not one with
    // an equal name.
    for (const auto& option : options) std::erase(all, option);
    OptionsUpdated();
  }
};

class Panel : public testing::Test {
 protected:
  Panel() { IOptionsService::Install(options); }

  template <class T>
  static OptionProperty Bound(T& value) {
    return {.type = OptionType::Of<T>(),
            .get = [&value] { return Value(value); },
            .set = [&value](const Value& changed) { value = changed.As<T>(); }};
  }
  template <class T>
  void Add(const char* name, T& value, std::optional<double> increment = {},
           std::optional<OptionProperty::Range> range = {}) {
    OptionProperty property = Bound(value);
    property.increment = increment;
    property.range = range;
    options->AddContainer({std::make_shared<Option>(Option{.name = name, .category = "Water", .property = property})});
  }

  ConsoleLines console;
  std::shared_ptr<ListedOptions> options = std::make_shared<ListedOptions>();
  PanelUser user;
};

TEST_F(Panel, ATapOnItsTabOpensIt) {
  std::string heard;
  user.panel->VisibilityChanged +=
      [&](const Ref<DebugPanel>&, bool visible) { heard += visible ? "open;" : "closed;"; };
  EXPECT_FALSE(user.panel->IsVisible());
  user.Tap("DebugTab");
  EXPECT_TRUE(user.panel->IsVisible());
  user.Tap("Close");
  EXPECT_FALSE(user.panel->IsVisible());
  EXPECT_EQ(heard, "open;closed;");
  // Starting again returns the existing panel instead of building another.
  EXPECT_EQ(DebugPanel::Start(), user.panel) << "there is only one";
}

TEST_F(Panel, ItsOptionsAreChangedByTaps) {
  bool warm = false;
  int32_t fish = 9, pressed = 0;
  float speed = 1.5f;
  Text name = "pond";
  Level level = Level::None;
  Add("warm", warm);
  Add("fish", fish, 2, OptionProperty::Range{0, 10});
  Add("speed", speed, 0.10000000149011612);
  Add("name", name);
  Add("level", level);
  options->AddContainer(
      {std::make_shared<Option>(Option{.name = "drain", .category = "Water", .action = [&] { ++pressed; }})});
  user.Tap("DebugTab");

  user.Tap("warm");
  EXPECT_TRUE(warm);
  // 9 + 2 would be 11, so the upper end of the range stops it at 10. From there one step down
  // gives 8, not 9.
  user.Tap("fish/Value/More");
  EXPECT_EQ(fish, 10) << "no more than that";
  user.Tap("fish/Value/Less");
  EXPECT_EQ(fish, 8);
  // The increment is the float 0.1 widened to a double. The sum must still read 1.6, without the
  // stray digits.
  user.Tap("speed/Value/More");
  EXPECT_THAT(user.Texts("speed/Value"), ElementsAre("−", "1.6", "+"));
  // None is the last level, so Next wraps round to Info and Previous goes back again.
  user.Tap("level/Value/Next");
  EXPECT_EQ(level, Level::Info);
  user.Tap("level/Value/Previous");
  EXPECT_EQ(level, Level::None);
  user.Tap("drain");
  EXPECT_EQ(pressed, 1);

  // Typed text stays in the field until it is complete. Moving to another field completes it, and
  // so does closing the panel, as the fish value shows.
  user.Type("name/Value/Field", "lake");
  EXPECT_EQ(name, "pond") << "not before it is complete";
  user.Type("fish/Value/Field", "3");
  EXPECT_EQ(name, "lake");
  user.Tap("Close");
  EXPECT_EQ(fish, 3) << "nothing typed is lost";
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(Panel, AListLeadsOnFromAValueThatItLacks) {
  // 99 is no member of either enum, so there is no current position to step from. Previous must
  // still land on a real member, for a list of five as well as for one of two.
  auto level = static_cast<Level>(99);
  auto space = static_cast<Space>(99);
  Add("level", level);
  Add("space", space);
  user.Tap("DebugTab");
  user.Tap("level/Value/Previous");
  EXPECT_EQ(level, Level::Exception) << "the last but one";
  user.Tap("space/Value/Previous");
  EXPECT_EQ(space, Space::Self) << "the last of two";
}

TEST_F(Panel, ItShowsWhatIsTrueNow) {
  int32_t fish = 1;
  Add("fish", fish);
  user.Tap("DebugTab");
  EXPECT_THAT(user.Texts("fish/Value"), Contains("1"));
  user.Tap("Close");
  // Changed behind the panel's back. Opening the page reads the value again; while it stays open,
  // the event for that name is needed.
  fish = 2;
  user.Tap("DebugTab");
  EXPECT_THAT(user.Texts("fish/Value"), Contains("2"));
  fish = 3;
  options->OptionsValueUpdated("fish");
  EXPECT_THAT(user.Texts("fish/Value"), Contains("3"));

  bool warm = false;
  Add("warm", warm);
  user.Frames();
  user.Tap("warm");
  EXPECT_TRUE(warm) << "came while the page was open";
  // The first option is fish, so the heading and warm are what remains.
  options->RemoveContainer({options->all.front()});
  user.Frames();
  EXPECT_THAT(user.Texts("OptionsPage"), ElementsAre("Water", "warm"));
}

TEST_F(Panel, LongPagesAreDragged) {
  std::vector<int32_t> values(60);
  // Sixty rows are more than the page can show, which puts "last" out of reach until it has been
  // dragged into view.
  for (size_t i = 0; i < values.size(); ++i) Add(fmt::format("option{}", i).c_str(), values[i]);
  bool last = false;
  Add("last", last);
  user.Tap("DebugTab");
  for (int i = 0; i < 5; ++i) {
    // Each drag begins on the rows themselves. The frames in between let the movement be seen
    // before the finger lifts, otherwise it could pass for a tap.
    Hands::Touch(0, {150, 50});
    user.Frames(1);
    Hands::Move(0, {150, 300});
    user.Frames(1);
    Hands::Lift(0);
    user.Frames();
  }
  EXPECT_EQ(values, std::vector<int32_t>(60)) << "a drag presses nothing";
  user.Tap("last");
  EXPECT_TRUE(last);
}

TEST_F(Panel, ItsSystemPageAsksForItsTexts) {
  const auto page = Pivra::IDebugInfoPage::Current();
  ASSERT_TRUE(page);
  int asked = 0;
  page->Add("id", [] { return "com.lumora"; }, "App");
  page->Add("level", [] { return "Good"; }, "Device");
  page->Add("count", [&] { return fmt::format("{}", ++asked); }, "App");
  page->Add("long", [] { return std::string(300, 'w') + " end"; }, "App");
  // Its target is no longer alive, so the row is left out entirely. The broken one below keeps its
  // row with an empty value, and its exception does not stop the others.
  struct Ended : Delegate<Text()>::Target {
    Text Call() override { return "a game that has ended"; }
    bool IsAlive() const override { return false; }
  };
  page->Add("ended", Delegate<Text()>(std::make_shared<Ended>()), "App");
  page->Add("broken", []() -> Text { throw InvalidOperationException("no answer"); }, "App");
  user.Tap("DebugTab");
  // Opening the panel asks for nothing; texts are fetched once their page is shown.
  EXPECT_EQ(asked, 0);
  user.Tap("System");
  page->Remove("App", "long");
  user.Frames();
  // Rows are grouped by category in order of first appearance, so count follows id although level
  // was added between them. The count of 2 shows that it was asked again after the removal.
  EXPECT_THAT(user.Texts("SystemPage"),
              ElementsAre("App", "id", "com.lumora", "count", "2", "broken", "", "Device", "level", "Good"));
  page->Remove("App");
  user.Frames();
  EXPECT_THAT(user.Texts("SystemPage"), ElementsAre("Device", "level", "Good"));
}

TEST_F(Panel, OthersFillItsPageOfDetails) {
  bool isOn = true;
  Level level = Level::Info;
  const auto flow = user.panel->NewSubOptions();
  OptionControls::Add(flow, "all", Bound(isOn));
  // Without a setter the value is only displayed, which is why no arrows appear beside it in the
  // texts.
  OptionControls::Add(
      flow, "Net", {.type = OptionType::Of<Level>(), .get = [&] { return Value(isOn ? level : Level::None); }});
  user.panel->Open(DebugPage::SubOptions);
  user.Frames();
  EXPECT_THAT(user.Texts("SubOptionsPage"), ElementsAre("all", "Net", "Info"));
  user.Tap("all");
  // A tap on one control refreshes the others too; the getter of Net depends on isOn.
  EXPECT_THAT(user.Texts("SubOptionsPage"), ElementsAre("all", "Net", "None")) << "one may depend on the other";
  // Asking for a new page clears what the previous owner had put there.
  user.panel->NewSubOptions();
  EXPECT_THAT(user.Texts("SubOptionsPage"), IsEmpty());
}

TEST_F(Panel, TheSceneKeepsItsEventSystem) {
  const auto of = SceneObject::Create("Scene's")->AddComponent<EventSystem>();
  // Announces a loaded scene that brings its own event system. The panel must give way to it, and
  // after that system is destroyed below, taps must work again.
  Scene::WasLoaded()(Scene::Active(), LoadSceneMode::Single);
  user.Frames();
  EXPECT_EQ(EventSystem::Current(), of);
  user.Tap("DebugTab");
  EXPECT_TRUE(user.panel->IsVisible());
  DestroyNow(of->Owner());
  user.Frames();
  user.Tap("Close");
  EXPECT_FALSE(user.panel->IsVisible());
}

TEST_F(Panel, TheInspectorShowsEveryObject) {
  const auto house = SceneObject::Create("House"), door = SceneObject::Create("Door");
  door->SetParent(house);
  door->AddComponent<Canvas>()->sortingOrder = 7;
  const auto root = SceneObject::Create("Inspector");
  Widgets::MakeCanvas(root, 100);
  const auto inspector = root->AddComponent<ObjectInspector>();
  user.Frames();
  // Finds a row by its label and taps a part of it: the text selects the object, the arrow unfolds
  // its children.
  const auto tapOn = [&](const char* text, const char* part = "") {
    for (const auto& label : root->GetComponentsInChildren<Label>()) {
      if (label->GetText() == text) return user.Tap(label->Owner()->Parent()->FindChild(*part ? part : "Text"));
    }
    FAIL() << text;
  };
  // Children stay hidden until their parent is unfolded, so Door is not listed yet.
  EXPECT_THAT(user.Texts("Inspector/Window/Tree"), Not(Contains("Door")));
  tapOn("House", "Arrow");
  tapOn("Door");
  EXPECT_THAT(user.Texts("Inspector/Window/Details"), Contains("sortingOrder"));
  user.Tap("Active");
  EXPECT_FALSE(door->ActiveSelf());
  Destroy(door);
  // Destroy takes effect later than the call. The step lets it happen and gives the inspector time
  // to notice, after which both the row and the details of the selected object must be gone.
  Frame::Step(1);
  user.Frames();
  EXPECT_THAT(user.Texts("Inspector/Window/Tree"), Not(Contains("Door")));
  EXPECT_THAT(user.Texts("Inspector/Window/Details"), IsEmpty());
  user.Tap("Inspector/Window/Close");
  // Closing only deactivates the object here, so the same inspector can be shown again.
  EXPECT_FALSE(root->ActiveSelf());
  inspector->Show();
  EXPECT_TRUE(root->ActiveSelf());
  EXPECT_THAT(console.Take(), IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::Debugging
