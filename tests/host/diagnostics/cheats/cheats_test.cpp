#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/application/app.h"
#include "engine/core/decimal.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/scene_object.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/diagnostics/cheats/custom_options_service.h"
#include "host/diagnostics/cheats/debug_panel_cheat_provider.h"
#include "host/diagnostics/cheats/init_cheats.h"
#include "support/as_game.h"
#include "support/console_lines.h"
#include "support/test_device.h"

namespace Pivra {
namespace {

using namespace Engine;
using Lumora::Nimbra::Debugging::IOptionsService;
using Lumora::Nimbra::Debugging::Option;
using Lumora::Nimbra::Debugging::OptionPtr;
using testing::ElementsAre;
using testing::IsEmpty;
using Entry = Cheat::Entry;
using Lines = std::vector<std::string>;

class Cheats : public testing::Test {
 protected:
  explicit Cheats(bool isDebugBuild = true) {
    App::Configure({.data = folder.Path()});
    device->isDebugBuild = isDebugBuild;
    Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Impl::Cheat::Bootstrapper>());
  }

  /// What the panel shows, each option with its category.
  static Lines Shown() {
    Lines names;
    for (const OptionPtr& option : IOptionsService::Current()->Options()) {
      names.push_back(fmt::format("{}/{}", option->category, option->name));
    }
    return names;
  }
  static OptionPtr Find(std::string_view name) {
    for (const OptionPtr& option : IOptionsService::Current()->Options()) {
      if (option->name == name) return option;
    }
    throw std::out_of_range(std::string(name));
  }

  TemporaryFolder folder;
  ConsoleLines console;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
  std::string heard;
};

TEST_F(Cheats, GroupsStandOnThePanelUntilTheyGo) {
  int updates = 0;
  IOptionsService::Current()->OptionsUpdated += [&] { ++updates; };
  const auto water = Cheat::GetGroup("Water", false);
  ASSERT_TRUE(water) << "made, whatever autoCreate says";
  EXPECT_NE(Cheat::GetGroup("water"), water);
  const auto drain = Entry::Button("Drain", [] {}), fill = Entry::Button("Fill", [] {});
  water->AddCheats({drain, fill, fill});
  Cheat::GetGroup("NIMBRA")->AddCheat(Entry::Button("Reset", [] {}));
  Cheat::AddCheatGroup("Fire", {fill});
  EXPECT_THAT(Shown(), ElementsAre("Water/Drain", "Water/Fill", "Water/Fill", "NIMBRA/Reset", "Fire/Fill"));
  EXPECT_EQ(updates, 3);

  water->RemoveCheat(fill);
  EXPECT_THAT(Shown(), ElementsAre("Water/Drain", "Water/Fill", "NIMBRA/Reset", "Fire/Fill"));
  EXPECT_TRUE(Cheat::Invoke("Fire", "Fill"));
  Cheat::RemoveCheats({fill, drain});
  EXPECT_THAT(Shown(), ElementsAre("NIMBRA/Reset"));
  EXPECT_FALSE(Cheat::Invoke("Fire", "Fill"));

  water->AddCheat(drain);
  Cheat::Clear();
  EXPECT_THAT(Shown(), ElementsAre("NIMBRA/Reset"));
  EXPECT_TRUE(Cheat::Invoke("NIMBRA", "Reset"));
  EXPECT_NE(Cheat::GetGroup("Water"), water);
}

TEST_F(Cheats, AButtonIsPressedByItsName) {
  const auto group = Cheat::GetGroup("Water");
  group->AddCheats(
      {Entry::Button("Drain", [&] { heard += "first;"; }), Entry::Button("drain", [&] { heard += "second;"; }),
       Entry::BoolField("Warm", true), Entry::Button("WARM", [&] { heard += "warm;"; }),
       Entry::Button("Break", [] { throw InvalidOperationException("broken"); })});
  EXPECT_TRUE(Cheat::Invoke("Water", "DRAIN"));
  EXPECT_FALSE(Cheat::Invoke("water", "Drain"));
  EXPECT_FALSE(Cheat::Invoke("Water", "Warm")) << "only the first one of that name counts";
  EXPECT_FALSE(Cheat::Invoke("Water", "Break"));
  EXPECT_EQ(heard, "first;");
}

TEST_F(Cheats, GoWithTheirGame) {
  const auto group = Cheat::GetGroup("Water");
  group->AddCheat(Entry::IntField("Level", 1));
  for (int visit = 0; visit < 2; ++visit) {
    const AsGame game;
    group->AddCheat(Entry::Button("Drain", [&] { heard += "drained;"; }));
    EXPECT_TRUE(Cheat::Invoke("Water", "Drain"));
    EXPECT_THAT(Shown(), ElementsAre("Water/Level", "Water/Drain"));
  }
  EXPECT_EQ(heard, "drained;drained;");
  EXPECT_THAT(Shown(), ElementsAre("Water/Level"));
}

TEST_F(Cheats, ValuesAreSetByTheirNames) {
  const auto note = [&](const auto& value) { heard = Value(value).ToText().String(); };
  const auto flag = Entry::BoolField("flag", false, note), quiet = Entry::IntField("quiet", 1);
  const auto count = Entry::IntField("count", 1, note, true), speed = Entry::FloatField("speed", 1, note);
  const auto text = Entry::StringField("text", "a", note),
             choice = Entry::ListOptionsField("choice", "a", {"a", "b"}, note);
  Cheat::AddCheatGroup("all", {flag, quiet, count, speed, text, choice});
  const struct {
    Cheat::EntryPtr entry;
    Value given, kept;
    const char* heard;
  } cases[] = {
      {flag, true, true, "True"},  {flag, "False", true, ""}, {flag, 0, true, ""},
      {count, int64_t{7}, 7, "7"}, {count, 2.5, 2, "2"},      {count, Decimal(int64_t{9}), 9, "9"},
      {count, 1e10, 9, ""},        {count, "5", 9, ""},       {count, nullptr, 9, ""},
      {quiet, 3, 3, ""},           {speed, 2.f, 1.f, ""},     {text, "b", "b", "b"},
      {text, "b", "b", "b"},       {choice, "b", "a", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} = {}", c.entry->Name(), c.given.ToText()));
    heard = "";
    EXPECT_FALSE(Cheat::SetValue("all", c.entry->Name(), c.given));
    EXPECT_EQ(c.entry->Value(), c.kept);
    EXPECT_EQ(heard, c.heard);
  }
  EXPECT_THROW(Cheat::SetValue("all", "text", 5), InvalidCastException);
  Cheat::SetValue("all", "text", nullptr);
  EXPECT_EQ(text->Value(), Value());
}

TEST_F(Cheats, AChangeOnThePanelReachesTheEntry) {
  const auto speed =
      Entry::FloatField("speed", 1.5f, [&](float value) { heard += fmt::format("{};", value); }, false, 0.1f);
  speed->SetRangeLimit(0, 4);
  const auto colour =
      Entry::ListOptionsField("colour", "red", {"red", "blue"}, [&](const Text& value) { heard += value; });
  Cheat::AddCheatGroup(
      "Water", {speed, colour, Entry::IntField("plain", 1), Entry::StringField("fixed", "x", nullptr, true)});

  const auto& bound = Find("speed")->property;
  EXPECT_EQ(bound.increment, 0.10000000149011612);
  EXPECT_EQ(bound.range->max, 4);
  bound.set(2.f);
  bound.set(2.f);
  EXPECT_EQ(speed->Value(), Value(2.f));
  speed->SetValue(3.f);
  EXPECT_EQ(bound.get(), Value(3.f)) << "asked for each time";
  Find("colour")->property.set("blue");
  EXPECT_EQ(heard, "2;blue");
  EXPECT_FALSE(Find("plain")->property.increment);
  EXPECT_FALSE(Find("fixed")->property.set);
}

TEST_F(Cheats, ALaterBootstrapperTakesNothingAway) {
  Cheat::AddCheatGroup("Water", {Entry::Button("Drain", [] {})});
  Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Impl::Cheat::Bootstrapper>());
  EXPECT_THAT(Shown(), ElementsAre("Water/Drain"));
  struct Other : IOptionsService {
    Lumora::Nimbra::Debugging::Options options;
    const Lumora::Nimbra::Debugging::Options& Options() const override { return options; }
    void AddContainer(const Lumora::Nimbra::Debugging::Options&) override {}
    void RemoveContainer(const Lumora::Nimbra::Debugging::Options&) override {}
  };
  IOptionsService::Install(std::make_shared<Other>());
  EXPECT_THROW(Cheat::GetGroup("Water")->AddCheat(Entry::Button("Fill", [] {})), NotSupportedException);
  EXPECT_FALSE(Cheat::Invoke("Water", "Fill"));
}

TEST_F(Cheats, TheDemonstrationShowsEveryKind) {
  SceneObject::Create("Demo")->AddComponent<Impl::Cheat::InitCheats>();
  EXPECT_THAT(Shown(), ElementsAre("Default/btn", "Default/bool0", "Default/int1", "Default/float2", "Default/str",
                                   "Default/options4", "Default/int2", "Default/str2"));
  console.Take();
  Cheat::Invoke("Default", "btn");
  Find("options4")->property.set("b");
  EXPECT_THAT(console.Take(), ElementsAre("Info: hello cheaters!", "Info: options4 change to: b"));
}

struct ReleasedCheats : Cheats {
  ReleasedCheats() : Cheats(false) {}
};

TEST_F(ReleasedCheats, AreOnlyReachedByTheirNames) {
  for (const char* group : {"NIMBRA", "Water", "AirTest"}) {
    Cheat::AddCheatGroup(group, {Entry::Button("Drain", [&, group] { heard += group; })});
  }
  EXPECT_THAT(Shown(), IsEmpty());
  EXPECT_TRUE(Cheat::Invoke("NIMBRA", "drain"));
  Cheat::Clear();
  EXPECT_FALSE(Cheat::Invoke("NIMBRA", "drain"));
  EXPECT_TRUE(Cheat::Invoke("AirTest", "drain"));
  EXPECT_EQ(heard, "NIMBRAAirTest");
}

}  // namespace
}  // namespace Pivra
