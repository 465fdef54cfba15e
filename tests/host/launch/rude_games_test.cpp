/*
 * Lets badly behaved games run one after another in one app and checks that the shelf and the host
 * are the same after each. Reflection lists the host's static settings, from which Changes writes
 * C# that alters them; this is compiled together with Rude.cs into all the games. Settings and
 * Objects take snapshots, and Difference compares them with those taken after the first visit. The
 * last two tests open a second game beside a running one and unload one of the two.
 */
#include "engine/core/types.h"
#include "engine/tweens/tween.h"
#include "host/base/global/global_object.h"
#include "host/hotcode/relays/mono_events.h"
#include "host/interaction/timers/timer_system.h"
#include "host/launch/starting_app.h"
#include "host/lifecycle/message_names.h"
#include "host/services/aud/aud.h"

namespace App::Launcher {
namespace {

/// Calls `each` with the C# name and the type of all static members that a game can set.
template <class Each>
void ForEachSetting(Each each) {
  const auto isSetting = [](const MemberInfo& member) { return member.isStatic && member.isPublic; };
  for (const Assembly* assembly : Types::Assemblies()) {
    // An assembly with a `load` gives an empty span here and is passed over. Private types and
    // those that aren't native are left out in the next line.
    for (const TypeInfo* type : assembly->load ? std::span<const TypeInfo* const>() : assembly->types) {
      if (!type->native || type->isPrivate) continue;
      for (const FieldInfo& field : type->fields) {
        if (isSetting(field) && !field.isReadOnly && !field.isConstant) each(field, *type);
      }
      for (const PropertyInfo& property : type->properties) {
        // A property counts only with both accessors, since Settings reads it and Changes writes
        // it.
        if (isSetting(property) && property.getter && property.setter) each(property, *type);
      }
    }
  }
}

std::string NameOf(const MemberInfo& member, const TypeInfo& type) {
  std::string name = fmt::format("{}.{}", type.FullName(), member.name);
  // A nested type is written with a plus sign in its full name, which C# source doesn't allow:
  // "A.B+C.Size" becomes "A.B.C.Size".
  std::ranges::replace(name, '+', '.');
  return name;
}

bool CanBeCleared(const TypeInfo& type) { return type.kind == TypeKind::List || type.kind == TypeKind::Dictionary; }

/// A class that gives every setting of the host another value, or empties it where it lies.
std::string Changes() {
  std::string changes, clearings;
  ForEachSetting([&](const auto& member, const TypeInfo& type) {
    const std::string name = NameOf(member, type);
    const TypeInfo& kind = *member.storage->type;
    // The new value must differ from the old one whatever that is. A bool is turned round, a
    // number goes up by one, and an enum goes from 0 to 1 and from anything else to 0. The rest
    // get their default, which is null for a class.
    const char* value =
        kind.kind == TypeKind::Bool ? "!{0}"
        : kind.IsNumber()           ? "{0} + 1"
        : kind.IsEnum()             ? "({0} == 0 ? {0} + 1 : 0)"
                                    : "default";
    // The name is put into the pattern first, then the result into the line. A bool A.On gives
    // "Try(() => A.On = !A.On);". Each change has its own Try, so one setter that throws doesn't
    // keep the others from being changed.
    changes += fmt::format("    Try(() => {} = {});\n", name, fmt::format(fmt::runtime(value), name));
    // Clearing is kept apart from setting: it leaves the same list in place and only takes its
    // items, which a check of the reference alone wouldn't notice.
    if (CanBeCleared(kind)) clearings += fmt::format("    Try(() => {}.Clear());\n", name);
  });
  // Doubled braces come out as single ones; the two plain pairs take the changes and the
  // clearings.
  return fmt::format(
      "static class Changes {{\n"
      "  static void Try(System.Action change) {{ try {{ change(); }} catch (System.Exception) {{}} }}\n"
      "  public static void All() {{\n{}  }}\n"
      "  public static void Empty() {{\n{}  }}\n}}\n",
      changes, clearings);
}

/// What the next game finds.
std::map<std::string, std::string> Settings() {
  std::map<std::string, std::string> settings;
  ForEachSetting([&](const auto& member, const TypeInfo& type) {
    try {
      const Value value = member.Get({});
      const ContainerInfo* items = value ? value.Type()->container : nullptr;
      // Of a container only the number of items is kept, so a list with other items but the same
      // count looks unchanged.
      settings[NameOf(member, type)] =
          items ? fmt::format("{} items", items->count(value.Instance())) : value.ToText().String();
    } catch (const Exception& error) {
      // A getter that throws gives its message as the value. It is then compared like any other,
      // and the loop goes on.
      settings[NameOf(member, type)] = error.Message().String();
    }
  });
  return settings;
}

/// All objects and components, those that survive loads included.
std::multiset<std::string> Objects() {
  // A multiset, because several objects may share a name and a type, and one more of them has to
  // show up as a difference.
  std::multiset<std::string> objects;
  for (const Ref<Component>& component : Engine::Scene::FindComponents<Component>(true)) {
    objects.insert(fmt::format("{}: {}", component->Name(), Types::Of(*component).FullName()));
  }
  return objects;
}

/// What is only in one of them.
template <class All>
std::vector<typename All::value_type> Difference(const All& before, const All& now) {
  std::vector<typename All::value_type> difference;
  // Both ranges must be sorted, as maps and multisets are. A setting that changed from 1 to 2
  // appears twice, once with each value, so the size isn't the number of settings changed.
  std::ranges::set_symmetric_difference(before, now, std::back_inserter(difference));
  return difference;
}

/// A game may say that it isn't the current one.
bool IsPlayed(const char* game) {
  const SubAppPtr subApp = SubAppSystem::GetSubApp(game);
  return subApp && subApp->State() == SubApp::StateValue::Running && !Switch::HasSession();
}

constexpr const char* kGames[] = {
    "good",    "breaks",  "keeps",   "replaces", "removes",  "covers",  "listens", "registers", "changes", "empties",
    "hurries", "lingers", "freezes", "destroys", "disables", "reports", "waits",   "ends",      "flees"};

/// These never get ready, or end at once.
constexpr std::string_view kNeverPlayed[] = {"waits", "ends", "flees"};

PackageFiles ShelfWithGames() {
  const TemporaryFolder made;
  Files::WriteAll(made / "Changes.cs", BytesOf(Changes()).Span());
  // Compiled once; the same code goes into the package of each game.
  const std::string code =
      CompileGuestFiles(fmt::format("{} tests/host/launch/Rude.cs {}", kContract, made / "Changes.cs"));
  PackageFiles files = GameIn("app-launch", "main");
  for (const char* game : kGames) {
    for (auto& file : GameIn(fmt::format("subapp/{}", game), game, code)) files.push_back(std::move(file));
  }
  return files;
}

TEST(RudeGames, LeaveTheHouseAsTheyFoundIt) {
  StartingApp app("code_name = main", ShelfWithGames());
  app.Start("__Launch__");
  // The shelf must be up before the host's own objects are made below, and those before the first
  // snapshot, or they would count as left behind by a game.
  ASSERT_TRUE(StartingApp::Plays("main"));
  // What the host makes for itself at the first use stays.
  Pivra::Aud::GetChannel("shelf");
  Lumora::Nimbra::Interaction::TimerSystem::Ins();
  Lumora::Corla::GlobalObject::Ins()->AddComponent<Brannock::MonoEventUpdate>();
  std::map<std::string, std::string> settings;
  std::multiset<std::string> objects;
  for (const char* game : kGames) {
    // The first visit ends with the back key, the second with the game's own Quit message, as the
    // two ways out may clean up differently.
    for (int visit = 1; visit <= 2; ++visit) {
      const testing::Message what = testing::Message() << game << ", visit " << visit;
      SubAppSystem::Launch(game);
      if (std::ranges::count(kNeverPlayed, std::string_view(game))) {
        // There is no state to wait for with these games, so they get 150 frames of 0.1, which is
        // 15 seconds.
        for (int i = 0; i < 150; ++i) Frame::Step(0.1f);
      } else {
        ASSERT_TRUE(StartingApp::FramesUntil([&] { return IsPlayed(game); }))
            << what << testing::PrintToString(app.console.Take());
        // Makes sure that the game really did its damage; otherwise the checks after the visit
        // would pass without proving anything. The snapshot is there by now, since other games
        // come earlier in kGames.
        if (std::string_view(game) == "changes") EXPECT_GT(Difference(settings, Settings()).size(), 50) << what;
        if (std::string_view(game) == "empties") EXPECT_GT(Difference(settings, Settings()).size(), 3) << what;
      }
      const SubAppPtr left = SubAppSystem::GetSubApp(game);
      // Quit needs a loaded game to send it to. If there is none, or a switch is still going on,
      // the back key is used on the second visit too.
      if (visit == 1 || !left || Switch::HasSession()) StartingApp::Press(Key::Escape);
      else left->Caster()->Send(Enum(MessageNames::Quit));
      ASSERT_TRUE(StartingApp::Plays("main")) << what << testing::PrintToString(app.console.Take());
      // Two seconds for what is cleaned up late, before anything is compared.
      for (int i = 0; i < 20; ++i) Frame::Step(0.1f);
      // The snapshot is taken once, after the first visit to "good", and never renewed. A later
      // game is thus measured against that state, and small leaks can't add up unseen.
      if (settings.empty()) {
        settings = Settings();
        objects = Objects();
      }
      EXPECT_THAT(Difference(settings, Settings()), testing::IsEmpty()) << what;
      EXPECT_THAT(Difference(objects, Objects()), testing::IsEmpty()) << what;
      // Take also empties the console. What the game printed up to here may hold other errors;
      // after two more seconds the next check allows nothing but Info lines.
      EXPECT_THAT(app.console.Take(), testing::Not(testing::Contains(testing::StartsWith("Error: Rude")))) << what;
      for (int i = 0; i < 20; ++i) Frame::Step(0.1f);
      EXPECT_THAT(app.console.Take(), testing::Each(testing::StartsWith("Info: "))) << what << " is still heard of";
    }
  }
}

TEST(Games, OpenAStoryBesideThemAgainAndAgain) {
  StartingApp app("code_name = main", ShelfWithGames());
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Plays("main"));
  ASSERT_TRUE(StartingApp::Opens("good"));
  // A tween that belongs to no story. It repeats, so it would stop playing only if unloading the
  // story took it along.
  const TweenPtr clouds = Tweens::Float(0, 1, 1, [](float) {})->SetLoops(-1);
  for (int visit = 0; visit < 2; ++visit) {
    ASSERT_TRUE(StartingApp::Opens("keeps", SubAppLaunchMode::Multiple)) << testing::PrintToString(app.console.Take());
  }
  // "keeps" was opened twice but must be loaded once, next to "good".
  EXPECT_EQ(SubAppSystem::LoadedSubApps().size(), 2u);
  SubAppSystem::Unload("keeps");
  EXPECT_TRUE(clouds->IsPlaying()) << "the game goes on";
  // The game must still be able to load a scene from its own bundle after the story has been
  // unloaded.
  Switch::DirectSwitch("scenes/pond.scene", Switch::LoadFrom::AssetBundle);
  ASSERT_TRUE(StartingApp::Shows("pond")) << testing::PrintToString(app.console.Take());
  SubAppSystem::Running()->Caster()->Send(Enum(MessageNames::Quit));
  ASSERT_TRUE(StartingApp::FramesUntil([] { return !SubAppSystem::GetSubApp("good"); }));
  EXPECT_TRUE(StartingApp::Plays("main")) << "and leads back to the shelf, not to the story";
}

TEST(Games, LeaveAStoryBesideThemItsScenes) {
  StartingApp app("code_name = main", ShelfWithGames());
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Plays("main"));
  ASSERT_TRUE(StartingApp::Opens("good"));
  ASSERT_TRUE(StartingApp::Opens("keeps", SubAppLaunchMode::Multiple));
  // The other way round: the game that was there first goes, and the story opened beside it must
  // keep its bundles, which the switch to "pond" proves.
  SubAppSystem::Unload("good");
  ASSERT_TRUE(StartingApp::FramesUntil([] { return SubAppSystem::LoadedSubApps().size() == 1; }));
  Switch::DirectSwitch("scenes/pond.scene", Switch::LoadFrom::AssetBundle);
  EXPECT_TRUE(StartingApp::FramesUntil([] { return Engine::Scene::Active()->Name() == "pond"; }))
      << testing::PrintToString(app.console.Take());
}

}  // namespace
}  // namespace App::Launcher
