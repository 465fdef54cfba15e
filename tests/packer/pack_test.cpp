/*
 * Packs small games, written by the tests or taken from the samples, and checks what the packer
 * reports, what it writes and whether the result runs. Packing holds one temporary folder for what
 * an author writes and another for what is packed. A test calls Write and then Pack, compares the
 * mistakes and warnings of the outcome, and often goes on to load the game's code into a
 * Hot::Domain and its content through Open, OpenFirstScene or Load. Tests that use pictures of the
 * app call MakePackage before Pack, since Pack hands on the package's path. Input and time advance
 * by Hands and Frame::Step alone.
 */
#include "packer/pack.h"

#include <filesystem>

#include <fmt/ranges.h>
#include <nlohmann/json.hpp>

#include "engine/content/content_system.h"
#include "engine/content/data_asset.h"
#include "engine/drawing/renderer.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/files/zip_reader.h"
#include "engine/gpu/screen.h"
#include "engine/hot/domain.h"
#include "engine/input/touch_input.h"
#include "engine/pictures/picture.h"
#include "engine/scene/world.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer_hits.h"
#include "host/audio/bootstrapper.h"
#include "host/base/json/lm_json.h"
#include "host/gameplay/book/book_mgr.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/save/save.h"
#include "host/subapps/catalog/server/sub_app_response_data.h"
#include "packer/shaders.h"
#include "support/csharp.h"
#include "support/make_archive.h"

namespace Engine {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using testing::UnorderedElementsAre;
using Json = nlohmann::json;

Json ReadJson(const Text& path) { return Json::parse(ViewOf(Files::ReadAll(path))); }

/// An author's folder, what is packed of it, and a game in which that runs.
class Packing : public World {
 protected:
  Packing() { Write("zoo.scene", R"({"objects": []})"); }  // no game is without a scene
  // The name may lead through folders that don't exist yet, and writing a name again puts the new
  // text in place of the old one. Tests use that to pack a game, change it and pack it once more.
  void Write(std::string_view name, std::string_view text) {
    const Text path = folder / name;
    Files::CreateParent(path);
    Files::WriteAll(path, BytesOf(text));
  }
  // The result goes to a folder outside the author's, so a second call doesn't meet the output of
  // the first as input. Calls with the same `into` add to the same output.
  Packer::Outcome Pack(const std::string& from, std::string_view into = "out") {
    return Packer::Pack({.folder = from,
                         .out = (target / into).String(),
                         .reference = ReferencePath(),
                         .package = package,
                         .with = {"content/hotfix"}});
  }
  Packer::Outcome Pack() { return Pack(folder.Path().String()); }

  /// For scenes that use pictures which ship with the app.
  void MakePackage() {
    // The pictures are packed as built-in assets and put into an archive that stands in for the
    // app's package. `package` is set near the end, so a Pack before this call works without one.
    const Text builtin = target / "builtin", assets = target / "assets";
    for (const std::string file : {"Buttons/back.svg", "DefaultLoading/cloud.svg", "DefaultLoading/hills.svg",
                                   "DefaultLoading/tower.svg", "SceneTrans/circle.svg"}) {
      Files::CreateParent(builtin + "/" + file);
      Files::Copy("content/builtin/" + file, builtin + "/" + file, false);
    }
    // A failed ASSERT leaves just this method. The test goes on with an empty `package`, and its
    // own checks may fail as a consequence.
    ASSERT_THAT(Packer::PackBuiltIn(builtin.String(), assets + "/builtin").mistakes, IsEmpty());
    std::vector<std::pair<Text, Text>> files;
    for (const Files::Entry& entry : Files::List(assets, true)) {
      if (entry.isDirectory) continue;
      // The archive's names are relative to the target folder: with the target /tmp/x, the file
      // /tmp/x/assets/builtin/a.png is stored as assets/builtin/a.png.
      files.emplace_back(entry.path.View().substr(target.Path().Length() + 1), ViewOf(Files::ReadAll(entry.path)));
    }
    package = (target / "base.apk").String();
    MakeArchive(package, files);
  }

  // `game` has to end with a slash, because the rest of an id is joined to it directly. The
  // transform stays with the content system after this call, so it holds a copy of the path.
  void Open(const std::string& game) {
    content->SetIdTransform([game](ResourceLocationPtr location) -> Text {
      const std::string id = location->internalId.String();
      // An id such as #res#/a.bundle loses what stands between the two marks and the marks
      // themselves, and the game's folder takes their place. An id without a first # is used as it
      // is.
      return id.starts_with('#') ? game + id.substr(id.find('#', 1) + 1) : id;
    });
    const ContentOperationPtr catalog = content->LoadCatalogAsync(game + "/catalog.json");
    catalog->Wait();
    ASSERT_TRUE(catalog->Succeeded()) << catalog->Error()->Message().View();
  }
  // Opens what the first entry of the game names. The scene is added to those that are open, so
  // the world's own scene stays, and the caller unloads the one that is returned.
  Ref<Scene> OpenFirstScene(const std::string& game) {
    Open(game + "/");
    const std::string entry = ReadJson(game + "/entries.json")[0]["resKey"];
    const ContentOperationPtr loading =
        operations.emplace_back(content->LoadSceneAsync(Text(entry), LoadSceneMode::Additive));
    loading->Wait();
    // ASSERT can't be used in a method that returns a value, so a failure is thrown. That also
    // keeps a caller from working with a scene that isn't there.
    if (!loading->Succeeded()) throw InvalidOperationException(loading->Error()->Message().View());
    return loading->Result().As<Ref<Scene>>();
  }
  // Waits until the asset is there. A failure is recorded with its reason, but the method goes on
  // and returns the operation's result all the same.
  Value Load(const char* key, const TypeInfo& type) {
    operations.push_back(content->LoadAsync(Text(key), type));
    operations.back()->Wait();
    EXPECT_TRUE(operations.back()->Succeeded()) << operations.back()->Error()->Message().View();
    return operations.back()->Result();
  }

  TemporaryFolder folder, target;
  std::string package;  // of the app, or none
  std::shared_ptr<ContentSystem> content = std::make_shared<ContentSystem>("game");
  // Keeps the operations of OpenFirstScene and Load until the test ends. As the last member it is
  // destroyed first, before the content system they came from.
  std::vector<ContentOperationPtr> operations;
};

TEST_F(Packing, TheSampleIsPackedAndRuns) {
  MakePackage();
  const Packer::Outcome outcome = Pack("content/samples/hello");
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  EXPECT_THAT(outcome.warnings, IsEmpty());
  EXPECT_EQ(outcome.game, target / "out/subapp/hello");

  Hot::Domain domain;
  domain.RegisterDelegate<bool()>();  // what the back button hands the host
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  Pivra::Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
  Pivra::Save::Provider();
  // Starting the save service logs complaints about others. Taking them now empties the console,
  // so the check further down sees just what the scene itself logs.
  console.Take();  // other services are missing
  const Ref<Scene> hello = OpenFirstScene(outcome.game);
  EXPECT_TRUE(SceneObject::Find("Sun")->GetComponent<Image>()->GetSprite());
  Frame::Step(0);
  EXPECT_EQ(SceneObject::Find("Laughs")->GetComponent<Label>()->GetText(), "0") << "the C# component writes it";
  EXPECT_THAT(console.Take(), IsEmpty());
  // The scene has a component written in C#. It is unloaded, and a frame passes, before `domain`
  // goes at the end of the test.
  Scene::Unload(hello);
  Frame::Step(0);
}

/// The examples of a page in one language.
std::vector<std::string> ExamplesIn(const char* page, std::string_view language) {
  const std::string text(ViewOf(Files::ReadAll(page))), begin = fmt::format("```{}\n", language);
  std::vector<std::string> examples;
  // `at` stands behind the opening fence while the closing one is looked for. The next search
  // begins at the example's first letter and can't stop at a closing fence, since that has no
  // language behind it.
  for (size_t at = 0; (at = text.find(begin, at)) != text.npos;) {
    at += begin.size();
    examples.push_back(text.substr(at, text.find("```", at) - at));
  }
  return examples;
}

TEST_F(Packing, TheWidgetsOfThePageWorkAsTheyStandThere) {
  constexpr const char* kPage = "docs/widgets.md";
  MakePackage();
  std::vector<std::string> examples = ExamplesIn(kPage, "json");
  // The last JSON example is a scene of its own. The first one is a scene with a list, and those
  // between are objects for that list.
  Write("world.scene", examples.back());
  examples.pop_back();
  // The objects go in front of the brackets that close the list, with commas between them but none
  // before the first. If the page is indented in another way, find returns npos and the last
  // substr throws.
  const size_t list = examples[0].find("   ]}]}");
  Write("page.scene", fmt::format("{}{}{}", examples[0].substr(0, list),
                                  fmt::join(examples.begin() + 1, examples.end(), ","), examples[0].substr(list)));
  Write("Greeting.cs", ExamplesIn(kPage, "csharp")[0]);
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  Hot::Domain domain;
  domain.RegisterAllDelegates();
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  Screen::SetSize(720, 720);
  // The game has page.scene, world.scene and zoo.scene; what follows relies on the page being its
  // first entry.
  const Ref<Scene> page = OpenFirstScene(outcome.game);
  Frame::Step(0.1f);
  // The widget's position is used as a pixel, which works because the user interface is laid out
  // in screen pixels. A frame passes after each touch and lift so that the widget can react before
  // the next check.
  const auto press = [](const char* widget) {
    Hands::Touch(0, SceneObject::Find(widget)->GetTransform()->Position().XY());
    Frame::Step(0.1f);
  };
  const auto lift = [] {
    Hands::Lift(0);
    Frame::Step(0.1f);
  };
  const auto tap = [&](const char* widget) {
    press(widget);
    lift();
  };
  // Lamp is tested with the finger still down: Light has to be there while it is held and be gone
  // once it is lifted. The other widgets react to a whole tap.
  press("Lamp");
  EXPECT_TRUE(SceneObject::Find("Light"));
  lift();
  EXPECT_FALSE(SceneObject::Find("Light"));
  tap("Door");
  EXPECT_FALSE(SceneObject::Find("Hint"));
  tap("Sun");
  EXPECT_FALSE(SceneObject::Find("Cloud"));
  // The tap has to come before the typing, so that the letters have a field to go to. The greeting
  // is read after the door has been tapped once more.
  tap("Name");
  Hands::Type("Ann");
  Frame::Step(0.1f);
  tap("Door");
  EXPECT_EQ(SceneObject::Find("Greeting")->GetComponent<Label>()->GetText(), "Good night, Ann!");
  EXPECT_THAT(console.Take(), IsEmpty());
  Scene::Unload(page);
  Frame::Step(0);
}

TEST_F(Packing, ApplesFallIntoABasketThatAFingerMoves) {
  MakePackage();
  const Packer::Outcome outcome = Pack("content/samples/apples");
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  Hot::Domain domain;
  domain.RegisterDelegate<bool()>();  // what the back button hands the host
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  Pivra::Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  Pivra::Save::Provider();
  console.Take();             // other services are missing
  Screen::SetSize(160, 100);  // ten pixels to a unit
  const Ref<Scene> orchard = OpenFirstScene(outcome.game);
  Frame::Step(0.02f);
  Hands::Touch(0, {80, 15});
  int left = 0;
  // Plays 300 frames of 0.1 s, or 30 s. In each one the finger goes under one falling apple, so
  // the basket catches them one by one.
  for (int i = 0; i < 300; ++i) {
    // The count starts anew in each frame. What is left of it after the loop is the number of
    // apples in the last one.
    left = 0;
    const SceneObject* next = nullptr;         // the first one that still falls
    for (const auto& root : scene->Roots()) {  // copies go to the active one
      if (root->Name() != "Apple") continue;
      ++left;
      // Apples below -4 are past the basket and aren't chased any more. The finger's height, pixel
      // 15, is (15 - 50) / 10 = -3.5 units.
      if (!next && root->GetTransform()->Position().y > -4) next = root.get();
    }
    // The middle of the screen is pixel 80 and a unit has ten pixels, so an apple at x = 3 moves
    // the finger to 110.
    if (next) Hands::Move(0, {80 + 10 * next->GetTransform()->Position().x, 15});
    Frame::Step(0.1f);
  }
  EXPECT_GT(Numbers::ParseInt32(SceneObject::Find("Score")->GetComponent<Label>()->GetText()), 20);
  EXPECT_LT(left, 12) << "those on the grass go after a while";
  EXPECT_THAT(console.Take(), Each(HasSubstr("bootstrapper"))) << "only services are missing";
  Hands::Lift(0);
  Scene::Unload(orchard);
  Frame::Step(0);
}

TEST_F(Packing, ClassesOfCSharpAreComponentsAndAssetsLikeOthers) {
  // OnCreate reads plan.first and next.power, so it works only if the asset's OnLoad has run and
  // the fields of both lamps are filled before the first OnCreate. OnDestroy throws on purpose,
  // which leaves a trace in the console each time a lamp goes.
  Write("Street.cs", R"(
    public class Plan : Engine.DataAsset {
      public string[] names;
      public string first;
      public override void OnLoad() { first = names[0]; }
    }
    public class Lamp : Engine.Component {
      public int power = 1;
      public Lamp next;
      public Plan plan;
      public string seen = "";
      protected override void OnCreate() { seen += Owner.Name + " in " + plan.first + ", then " + next.power; }
      protected override void OnStart() { seen += "; " + (Owner.GetComponent<Lamp>() == this) + (next.Transform.Parent == Transform.Parent); }
      protected override void OnDestroy() { throw new System.Exception("off"); }
    })");
  Write("plans/town.asset", R"({"type": "Plan", "names": ["Elm Street", "Oak Street"]})");
  // The lamps refer to each other by relative paths. In a copy of the template these have to lead
  // to the copied neighbour, not to the one in the template; comparing the parents in OnStart
  // shows that.
  Write("lamps.template", R"({"objects": [{"name": "Lamps", "children": [
    {"name": "A", "components": [{"type": "Lamp", "next": "#../B", "plan": "plans/town"}]},
    {"name": "B", "components": [{"type": "Lamp", "power": 5, "next": "#../A", "plan": "plans/town"}]}]}]})");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  // Held by a pointer so that the code can be taken away in the middle of the test while its
  // objects are still there.
  auto domain = std::make_unique<Hot::Domain>();
  domain->Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  Open(outcome.game + "/");

  const Ref<SceneObject> lamps = Load("lamps.template", TypeOf<SceneObject>()).As<Ref<SceneObject>>()->Copy();
  Frame::Step(0);
  // C++ has no type for Lamp, so its field is read through the type information of the domain.
  // This can't be called any more once `domain` is null.
  auto seen = [&](const char* name) {
    const TypeInfo* lamp = domain->GetType("Lamp");
    return lamp->FindField("seen")->Get(lamps->FindChild(name)->GetComponent(*lamp)).As<Text>().String();
  };
  EXPECT_EQ(seen("A"), "A in Elm Street, then 5; TrueTrue");
  EXPECT_EQ(seen("B"), "B in Elm Street, then 1; TrueTrue");
  EXPECT_THAT(console.Take(), IsEmpty());

  Destroy(lamps->FindChild("A"));
  Frame::Step(0);
  EXPECT_THAT(console.Take(), testing::ElementsAre(HasSubstr("off")));
  // Lamp B is still alive here. Destroying the domain ends it and runs its OnDestroy, which
  // accounts for the second "off". Destroying its object later must not run that again.
  domain = nullptr;
  Frame::Step(0);
  EXPECT_THAT(console.Take(), testing::ElementsAre(HasSubstr("off"))) << "the other lamp goes with its code";
  Destroy(lamps);
  Frame::Step(0);
  EXPECT_THAT(console.Take(), IsEmpty()) << "what is left does nothing any more";
}

TEST_F(Packing, OnlyTheMainSubAppHasADaemon) {
  EXPECT_FALSE(Files::FileExists(Pack().game + "/daemon.dll.bytes"));
  // The id "main" makes the packer compile the daemon folder. The code is wrong at first, to show
  // that its mistakes are reported with file and line like those of the game's own code.
  Write("game.json", R"({"id": "main"})");
  Write("daemon/Bell.cs", "static partial class DaemonStartup { static partial void OnStart() => new Missing(); }");
  EXPECT_THAT(Pack().mistakes, testing::ElementsAre(HasSubstr("daemon/Bell.cs:1: CS0246")));
  Write("daemon/Bell.cs", "static partial class DaemonStartup { static partial void OnStart() => new object(); }");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  Hot::Domain domain;
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/daemon.dll.bytes")));
  EXPECT_THAT(domain.Check(), IsEmpty());

  const Value animation = domain.Instantiate("CrossLoading.LoadingAnimation");
  // Starts a phase of the animation without waiting for it. The task gets on only while frames
  // pass, which is left to the caller or to `end`.
  const auto begin = [&](std::string_view phase) {
    return domain.Invoke(*animation.Type()->FindMethod(phase, 0), animation).As<Task<>>();
  };
  const auto end = [](const Task<>& task) {
    // Gives the task at most 100 frames of 0.05 s, or 5 s. The Wait behind it throws what went
    // wrong within the task, and the last check of this test relies on that.
    for (int i = 0; i < 100 && !task.IsCompleted(); ++i) Frame::Step(0.05f);
    task.Wait();
  };
  end(begin("CurrentToLoadingPhase"));
  const Ref<SceneObject> rainbow = SceneObject::Find("Rainbow");
  ASSERT_EQ(rainbow->ChildCount(), 6);
  for (int i = 0; i < 6; ++i) {
    const Ref<UiTransform> stripe = rainbow->GetChild(i)->GetComponent<Image>()->GetRectangle();
    // Six stripes share the width without a gap: the third one reaches from 2/6 to 3/6, and each
    // is as high as the screen.
    EXPECT_EQ(stripe->AnchorMin(), (Vector2{static_cast<float>(i) / 6, 0}));
    EXPECT_EQ(stripe->AnchorMax(), (Vector2{static_cast<float>(i + 1) / 6, 1}));
  }
  const Task<> opening = begin("TargetPhaseComplete");
  const Ref<UiTransform> first = rainbow->GetChild(0)->GetComponent<Image>()->GetRectangle();
  // Steps until the first stripe has moved up out of the screen while the task as a whole still
  // runs. That is the moment in which a touch could slip through to the scene behind.
  for (int i = 0; i < 100 && first->AnchorMin().y < 1; ++i) Frame::Step(0.05f);
  ASSERT_FALSE(opening.IsCompleted());
  // Pixel (1, 1) lies where the first stripe was. The rainbow itself has to catch the touch there,
  // since no stripe does.
  const std::vector<UiHit> touched = PointerHits::At({1, 1});
  ASSERT_FALSE(touched.empty()) << "the scene behind can't do anything with a touch yet";
  EXPECT_EQ(touched.front().object, rainbow);
  end(opening);
  Frame::Step(0);
  EXPECT_FALSE(rainbow);

  end(begin("CurrentToLoadingPhase"));
  // A missing stripe makes the opening fail halfway. The error has to reach the caller, and the
  // rainbow has to go nevertheless.
  DestroyNow(SceneObject::Find("Rainbow")->GetChild(0));
  EXPECT_THROW(end(begin("TargetPhaseComplete")), Exception);
  Frame::Step(0);
  EXPECT_FALSE(SceneObject::Find("Rainbow")) << "it would stay in front of the scene";
}

TEST_F(Packing, UnchangedContentGivesUnchangedBytes) {
  MakePackage();
  // Packs into a folder of its own and maps each file's path below it to the MD5 of its bytes.
  // Comparing two such maps finds missing and extra files as well as changed ones, and also a
  // target path that got into the output.
  auto digests = [&](std::string_view into) {
    Pack("content/samples/hello", into);
    std::map<std::string, std::string> all;
    const std::string top = (target / into).String();
    for (const Files::Entry& entry : Files::List(top, true)) {
      if (entry.isDirectory) continue;
      all[entry.path.String().substr(top.size())] =
          Digest::Hex(Digest::Of(Digest::Kind::Md5, Files::ReadAll(entry.path).Span())).String();
    }
    return all;
  };
  const auto first = digests("first");
  // Two packings that both failed would give two empty maps, and those are equal. This makes sure
  // that there is something to compare.
  EXPECT_GT(first.size(), 8u);
  EXPECT_EQ(digests("second"), first);
}

TEST_F(Packing, TellsAllMistakesAtOnceAndWritesNothing) {
  // Three mistakes on three lines: a version that isn't one, a key that isn't known, and an entry
  // whose scene doesn't exist.
  Write("game.json", "{\"version\": \"one\",\n\"colour\": 1,\n\"entries\": [{\"resKey\": \"scenes/none.scene\"}]}");
  Write("scenes/broken.scene", "{\"objects\": [\n{\"name\": }]}");
  Write("scenes/street.scene", R"({"objects": [{"name": "Lamp", "components": [
    {"type": "Lamp"},
    {"type": "SpriteRenderer",
     "sprte": "pictures/lamp",
     "sprite": "pictures/lamp"},
    {"type": "Street.Light"}, {"type": "Street.Light+Bulb"}]}]})");
  Write("pictures/sun.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\">\n<g>\n</svg>");
  Write("pictures/moon.png", "no picture");
  Write("pictures/star.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"4\" height=\"4\"/>");
  Write("pictures/star.png.Settings", "{\"pixelsPerUnit\": 50,\n\"bordr\": [1, 1, 1, 1]}");
  Write("sounds/bell.wav.py", "import sys\nring()\n");
  Write("models/fox.gltf", "{}");
  // Hen and egg contain each other, which could never be built. The circle is reported in both
  // files, each at the line that refers to the other.
  Write("eggs/hen.template", "{\"objects\": [{\"children\": [\n{\"template\": \"eggs/egg\"}]}]}");
  Write("eggs/egg.template", "{\"objects\": [{\n\n\"template\": \"eggs/hen\"}]}");
  Write("Street.cs", R"(namespace Street {
    class Light : Engine.Component { int a = b; class Bulb : Engine.Component {} }
    class Moth : Engine.StateBehaviour {}
  })");
  Write("lamp.asset", R"({"type": "AnimatorController", "layers": [{"behaviours": [{"type": "Street.Moth"},
    {"type": "Moths"}]}]})");
  Write("languages/zh_CN/title.txt", "");
  Write("looks/glow.shader", R"(shader "Glow"
pass glow
  fragment
    out vec4 pixel;
    void main() {
      pixel = vec4(1.0) / 2;
    })");
  const Packer::Outcome outcome = Pack();
  std::vector<std::string> places;
  for (const std::string& mistake : outcome.mistakes) {
    // Cuts a mistake down to its place: the folder and its slash go from the front, and what
    // follows the first ": " goes from the end. "/tmp/x/game.json:1: text" becomes "game.json:1".
    // Mistakes about a whole file have no line.
    places.push_back(mistake.substr(folder.Path().Length() + 1, mistake.find(": ") - folder.Path().Length() - 1));
  }
  EXPECT_THAT(
      places, UnorderedElementsAre(
                  "game.json:1", "game.json:2", "game.json:3", "scenes/broken.scene:2", "scenes/street.scene:2",
                  "scenes/street.scene:4", "scenes/street.scene:5", "pictures/sun.svg:3", "pictures/moon.png",
                  "pictures/star.png.Settings:2", "sounds/bell.wav.py:2", "models/fox.gltf", "eggs/hen.template:2",
                  "eggs/egg.template:3", "Street.cs:2", "lamp.asset:2", "looks/glow.shader:6", "languages/zh_CN"))
      << testing::PrintToString(outcome.mistakes);
  // One mistake is enough for no output at all, not even an empty folder.
  EXPECT_FALSE(Files::DirectoryExists(target / "out"));
}

TEST_F(Packing, TellsWhatAFileIsCalledInTheGame) {
  // Pictures drawn as SVG are packed as PNG and go by that name, and upper and lower case count.
  // Each hint gives the name that would have worked.
  Write("game.json", R"({"cover": "star.svg", "entries": [{"label": "Sky", "resKey": "Sky.scene"}]})");
  Write("star.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"4\" height=\"4\"/>");
  Write("sky.scene", R"({"objects": [{"components": [{"type": "SpriteRenderer", "sprite": "star.svg"}]}]})");
  EXPECT_THAT(Pack().mistakes, ElementsAre(EndsWith("There is no picture star.svg; it is called star.png."),
                                           EndsWith("There is no scene Sky.scene; it is called sky.scene."),
                                           EndsWith("There is no Sprite star.svg; it is called star.png.")));
}

TEST_F(Packing, TellsWhatASceneMeansInItsOwnWords) {
  Write("Hero.cs",
        "namespace Bad { class Hero : Engine.Component { public int lives; public byte age; public Hero friend; }}");
  Write("a.scene", R"({"objects": [{"name": "Camera"}, {"name": "Ann", "components": [{"type": "Hero"},
    {"type": "Bad.Hero",
     "lives": 2.5,
     "age": 300,
     "friend": "#Camera"}]}]})");
  Write("b.template", R"({"name": "Bob", "components": []})");
  Write("c.scene", R"({"object": []})");
  EXPECT_THAT(
      Pack().mistakes,
      ElementsAre(EndsWith("a.scene:1: There is no Component \"Hero\"; it is called Bad.Hero."),
                  EndsWith("a.scene:3: lives: 2.5 is no System.Int32."),
                  EndsWith("a.scene:4: age: 300 is no System.Byte."), EndsWith("a.scene:5: #Camera has no Bad.Hero."),
                  HasSubstr("b.template:1: A template's object stands in a list"),
                  EndsWith("c.scene:1: The file needs a list \"objects\" or a \"type\".")));
}

TEST_F(Packing, KnowsTheClassesOfTheHostAlsoWhenCodeIsWrong) {
  // Fish doesn't exist, so the code can't be compiled. The scene must still be checked against the
  // host's classes, and Pond must not be called missing on top of the real mistake.
  Write("Pond.cs", "class Pond : Engine.Component { Fish fish; }");
  Write("pond.scene", R"({"objects": [{"components": [{"type": "PWaterSolver"}, {"type": "Pond"}]}]})");
  EXPECT_THAT(
      Pack().mistakes, ElementsAre(HasSubstr("Pond.cs:1: "), EndsWith("it is called Lumora.GamePlay.PWaterSolver.")));
}

TEST_F(Packing, TakesFilesAsOtherProgramsNameThem) {
  Picture photo;
  photo.Resize(4, 4);
  Write("photos/IMG_0001.JPG", ViewOf(photo.ToJpeg(90)));
  // This is 4100 pixels wide, which brings a warning but doesn't stop the packing.
  photo.Resize(4100, 2);
  Write("photos/coast.png", ViewOf(photo.ToPng()));
  Write("photos/sun.SVG", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"4\" height=\"4\"/>");
  // The file's name spells the last letter as an e and a combining accent. The scene below asks
  // for it as one writes it, and without an ending, and has to find it.
  Write("photos/cafe\u0301.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"4\" height=\"4\"/>");  // by a Mac
  Write("photos/sun.png.SETTINGS", R"({"pixelsPerUnit": 50})");
  Write("photos/Thumbs.db", "");
  // This would be a mistake if it were read, since it isn't JSON. An editor's copy with ~ at its
  // end is passed over.
  Write("sky.scene~", "{");
  Write("sky.scene", R"({"objects": [{"components": [{"type": "SpriteRenderer", "sprite": "photos/IMG_0001.JPG"}]},
                                     {"components": [{"type": "SpriteRenderer", "sprite": "photos/sun.png"}]},
                                     {"components": [{"type": "SpriteRenderer", "sprite": "photos/café"}]}]})");
  Write("Beach.SCENE", R"({"objects": []})");
  Write("memo.M4A", "a voice");
  Write("sea.mp4", "a film");
  const Packer::Outcome outcome = Pack();
  EXPECT_THAT(outcome.mistakes, IsEmpty());
  EXPECT_THAT(outcome.warnings,
              ElementsAre(EndsWith("memo.M4A: This kind of file can't be read. Save it as .ogg, .mp3 or .wav."),
                          HasSubstr("sea.mp4: A film can't be played from here."),
                          HasSubstr("photos/coast.png: It has 4100 by 2 pixels.")));
  const Json assets = ReadJson(outcome.game + "/catalog.json")["assets"];
  EXPECT_EQ(assets["photos/IMG_0001.JPG"]["types"][0], "Engine.Texture");
  EXPECT_FALSE(assets.contains("photos/Thumbs.db") || assets.contains("sky.scene~"));
  EXPECT_EQ(OpenFirstScene(outcome.game)->Name(), "Beach");
  EXPECT_EQ(Load("photos/sun.png", TypeOf<Sprite>()).As<std::shared_ptr<Sprite>>()->PixelsPerUnit(), 50);

  // The two settings files differ in case alone, and the packer refuses to choose between them.
  // This needs a file system that tells such names apart; on another one the second would replace
  // the first.
  Write("photos/sun.png.settings", "{}");
  EXPECT_THAT(Pack().mistakes, ElementsAre(HasSubstr("photos/sun.png.SETTINGS makes the same")));
}

TEST_F(Packing, WaitsForNoPipe) {
  // Opening a pipe that no one writes to would block for ever. The names stand for the ways in
  // which a file gets read: as an asset, as code, as a file that is only copied, and as the game's
  // description.
  for (const char* name : {"talk", "Talk.cs", "files/talk.txt", "game.json"}) {
    const Text path = folder / name;
    Files::CreateParent(path);
    ASSERT_EQ(mkfifo(path.CString(), 0600), 0);
    EXPECT_THAT([&] { Pack(); }, testing::ThrowsMessage<Exception>(EndsWith("is neither a file nor a folder.")))
        << name;
    // Removes the pipe so that the next round has one pipe only, and so that its error belongs to
    // the name being tried.
    Files::DeleteFile(path);
  }
}

TEST_F(Packing, TellsHowAGameIsDescribed) {
  // Each of the three is wrong in its own way: an unknown key, a list of texts where objects
  // belong, and a number where a text belongs. All are told in one go.
  Write("game.json", R"({"title": "Zoo", "version": 1.2, "entries": ["zoo.scene"]})");
  EXPECT_THAT(Pack().mistakes,
              ElementsAre(EndsWith("A game has no title."), HasSubstr("entries has to be a list such as [{"),
                          EndsWith("version has to be a text in quotes.")));
  Write("game.json", "{\"version\": \"1.2\",\n}");
  EXPECT_THAT(Pack().mistakes, ElementsAre(HasSubstr("game.json:2: This is no JSON: unexpected '}'")));
}

TEST_F(Packing, RefusesVersionsThatDevicesCantRead) {
  // The second part of the version, 20241229153000, is far above 2147483647, the most that a
  // signed 32-bit integer can hold.
  Write("game.json", R"({"version": "1.20241229153000", "revision": "beta"})");
  EXPECT_THAT(Pack().mistakes,
              ElementsAre(EndsWith("is no version, such as 1.0.0."), EndsWith("\"beta\" is no revision, such as 12.")));
}

TEST_F(Packing, TakesTheProjectOfACSharpEditor) {
  Write("Level.cs", R"(using System.Runtime.Serialization;
    [DataContract] class Level { [DataMember(Name = "n")] public int number; })");
  Write("level.csproj", "<Project/>");
  // What lies in obj and bin at the top of the game comes from the editor and is passed over in
  // silence: no mistake, no warning and no key in the catalog. A folder called bin further down,
  // as in toys, belongs to the game.
  Write("obj/GlobalUsings.g.cs", "global using System;");
  Write("bin/Debug/level.dll", "");
  Write("libraries/json.dll", "");
  Write("toys/bin/label.txt", "The editor hasn't made this.");
  const Packer::Outcome outcome = Pack();
  EXPECT_THAT(outcome.mistakes, IsEmpty());
  EXPECT_THAT(outcome.warnings, ElementsAre(EndsWith("json.dll: No code in it can be used. Libraries come as C#.")));
  std::vector<std::string> keys;
  const Json assets = ReadJson(outcome.game + "/catalog.json")["assets"];
  for (const auto& [key, asset] : assets.items()) keys.push_back(key);
  // Level.cs is missing here because code isn't an asset. The library is packed like any other
  // file in spite of the warning.
  EXPECT_THAT(keys, UnorderedElementsAre("libraries/json.dll", "toys/bin/label.txt", "zoo.scene"));
}

TEST_F(Packing, TakesTheCodeOfAFolderGivenWithItAsThatOfTheGame) {
  Write("shared/Tool.CS", "class Tool {}");
  Write("shared/shared.csproj", "<Project/>");
  // None of these would compile, so packing without mistakes shows that they were left out: the
  // editor's obj, a hidden folder, and files, whose content is no code even if its name says so.
  for (const char* other : {"shared/obj/Info.cs", "shared/.old/Tool.cs", "shared/files/Tool.cs"})
    Write(other, "no code");
  Write("game/a.scene", R"({"objects": []})");
  Write("game/Level.cs", "class Level { Tool tool = new Tool(); }");
  const Packer::Order order{
      .folder = (folder / "game").String(),
      .out = (target / "out").String(),
      .reference = ReferencePath(),
      .with = {"content/hotfix", (folder / "shared").String()}};
  EXPECT_THAT(Packer::Pack(order).mistakes, IsEmpty());
  Write("shared/Tool.CS", "clas Tool {}");
  // The class Tool is now missing for Level.cs too, but each message has to point at the file
  // where the mistake is, and by its full path, since it lies outside the game.
  EXPECT_THAT(Packer::Pack(order).mistakes, Each(StartsWith((folder / "shared/Tool.CS:1: ").String())));
}

TEST_F(Packing, NeedsAFolderThatDoesntHoldTheGame) {
  // The game would lie in the folder that packing writes to, first as that very folder and then
  // inside it. Both are refused with an exception, not with a list of mistakes.
  EXPECT_THROW(Pack((target / "out").String()), ArgumentException);
  EXPECT_THROW(Pack((target / "out/toys").String()), ArgumentException);
}

TEST_F(Packing, NeedsAScene) {
  // Only the folder letters is packed, so the zoo.scene that the constructor wrote beside it
  // doesn't count.
  Write("letters/photo.txt", "");
  EXPECT_THAT(Pack((folder / "letters").String()).mistakes, ElementsAre(HasSubstr("There is no scene")));
}

TEST_F(Packing, LeavesOutWhatWasPackedIntoTheGamesFolder) {
  const std::string game = folder.Path().String();
  Packer::Order order{.folder = game, .out = game + "/out", .reference = ReferencePath()};
  EXPECT_THAT(Packer::Pack(order).mistakes, IsEmpty());
  // The game has zoo.scene and nothing else, so a catalog with more than one asset would have
  // picked up earlier output.
  const auto packsTheSceneAlone = [&] {
    return ReadJson(Packer::Pack(order).game + "/catalog.json")["assets"].size() == 1;
  };
  order.out = game + "/other";
  EXPECT_TRUE(packsTheSceneAlone());
  Files::DeleteTree(game + "/out");
  Files::DeleteTree(game + "/other/QuarvelPackage");  // as the packer advises when the list in it is broken
  // Both output folders have to be recognised by themselves: the first after another target has
  // been chosen, the second even when the list in it has been deleted.
  EXPECT_TRUE(packsTheSceneAlone());
}

TEST_F(Packing, LeavesOutTheFilesOfAModelThatNothingReads) {
  Picture picture;
  picture.Resize(2, 2);
  // The first name has a quote, a backslash and a combining accent. The model writes it
  // percent-encoded, and a name that isn't decoded and brought into the same form wouldn't match
  // the file.
  for (const char* name : {"\"fu\u0308r\\", "bumps", "shine", "höhe", "glow", "face"})  // as a Mac writes it
    Write(fmt::format("toys/looks/{}.png", name), ViewOf(picture.ToPng()));
  Write("toys/fox.bin", std::string(36, '\0'));
  // The base colour shows the first picture. Bumps and shine are used for normals and for metal,
  // which the engine's material doesn't take, and the other three have no texture, so the model
  // alone keeps none of these.
  Write("toys/fox.gltf", R"({"asset": {"version": "2.0"}, "buffers": [{"uri": "fox.bin", "byteLength": 36}],
    "bufferViews": [{"buffer": 0, "byteLength": 36}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
    "images": [{"uri": "looks/%22fu%CC%88r%5C.png"}, {"uri": "looks/bumps.png"}, {"uri": "looks/shine.png"},
               {"uri": "looks/glow.png"}, {"uri": "looks/face.png"}, {"uri": "looks/höhe.png"}],
    "textures": [{"source": 0}, {"source": 1}, {"source": 2}],
    "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}, "metallicRoughnessTexture": {"index": 2}},
                   "normalTexture": {"index": 1}}],
    "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}]})");
  // Shine, glow, höhe and face are each named elsewhere: in a scene without an ending, twice in
  // the game's own JSON, once with an escaped letter, and as the cover. A single mention is enough
  // to keep a file.
  Write("den.scene", R"({"objects": [{"components": [{"type": "SpriteRenderer", "sprite": "toys/looks/shine"}]}]})");
  Write("levels/first.json", R"({"lamp": "toys/looks/glow.png", "hill": "toys/looks/h\u00f6he.png"})");
  Write("game.json", R"({"cover": "toys/looks/face.png"})");
  const Packer::Outcome outcome = Pack();
  EXPECT_THAT(outcome.mistakes, IsEmpty());
  const Json assets = ReadJson(outcome.game + "/catalog.json")["assets"];
  for (const char* named : {"\"für\\", "shine", "höhe", "glow", "face"})
    EXPECT_TRUE(assets.contains(fmt::format("toys/looks/{}.png", named))) << named;
  // Nothing but the model names these two. Its packed form doesn't need them, so they would only
  // take up room.
  EXPECT_FALSE(assets.contains("toys/looks/bumps.png") || assets.contains("toys/fox.bin"));
}

TEST_F(Packing, LetsAModelOfOneLanguageShowAPictureOfAll) {
  Picture picture;
  picture.Resize(2, 2);
  Write("toys/red skin.png", ViewOf(picture.ToPng()));
  Write("languages/en/fox.bin", std::string(36, '\0'));
  Write("languages/en/fox.gltf", R"({"asset": {"version": "2.0"}, "buffers": [{"uri": "fox.bin", "byteLength": 36}],
    "bufferViews": [{"buffer": 0, "byteLength": 36}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
    "images": [{"uri": "../../toys/red%20skin.png"}], "textures": [{"source": 0}],
    "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
    "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}]})");
  Write("den.scene", R"({"objects": []})");
  const Packer::Outcome outcome = Pack();
  EXPECT_THAT(outcome.mistakes, IsEmpty());
  const Json catalog = ReadJson(outcome.game + "/catalog.json");
  std::vector<std::string> bundles;
  for (const auto& [name, bundle] : catalog["bundles"].items()) bundles.push_back(name);
  // The names come in sorted order, as this JSON type keeps them, and # sorts before /. The
  // picture stays in the bundle of toys and isn't copied into that of the language.
  EXPECT_THAT(bundles, ElementsAre("res#lang_en/en.bundle", "res/game.bundle", "res/toys.bundle"));
}

TEST_F(Packing, TellsWhichClassDrivesNoScene) {
  Write("scenes/shop.scene", R"({"objects": []})");
  // A text of 100,000 letters stands in the code that is searched for scene names. It must change
  // nothing about the result.
  Write("Data.cs", fmt::format(R"(static class Data {{ const string kPicture = "{}"; }})", std::string(100'000, 'a')));
  // Each class but one has an excuse. Room is a base of another, and Shop fits shop.scene by its
  // name. Oven, Cellar and Ofen are named as types, one directly and two through a generic method,
  // and Attic is named in a text. ShopScene is left over, although a shop.scene exists.
  Write("Shops.cs", R"(using Brannock;
    static partial class HotfixStartup {
      static partial void OnStart(System.Collections.Generic.Dictionary<string, Lumora.Corla.LMJsonObject> options) {
        SceneCode.Add(typeof(Bakery.Oven), "scenes/shop.scene");
        Drive<Bakery.Cellar>("scenes/shop.scene");
        Drive<Bäckerei.Ofen>("scenes/shop.scene");
        SceneCode.Add(System.Type.GetType("Bakery.Attic"), "scenes/shop.scene");
      }
      static void Drive<T>(string scene) where T : SScene => SceneCode.Add(typeof(T), scene);
    }
    namespace Bakery {
      class Room : SScene {}
      class Shop : Room {}
      class Oven : SScene {}
      class Cellar : SScene {}
      class Attic : SScene {}
      class ShopScene : SScene {}
    }
    namespace Bäckerei {
      class Ofen : SScene {}
    })");
  EXPECT_THAT(Pack().warnings, ElementsAre("Bakery.ShopScene drives no scene: there is no ShopScene.scene."));
}

TEST_F(Packing, RefusesANameThatWouldMeanAPartOfAPicture) {
  // The content is no picture either, but the name is reported alone.
  Write("photos/sun [1].png", "a second download");
  EXPECT_THAT(Pack().mistakes, ElementsAre(HasSubstr("photos/sun [1].png: Its name can't contain \"[\"")));
}

TEST_F(Packing, SaysWhereTheCompilerBreaksDown) {
  Write("Bag.cs", R"(class Bag {
    System.Collections.Generic.Dictionary<int, int> all;
    System.Collections.Generic.IEnumerable<int> Take() {
      if (all.TryGetValue(1, out var apples)) yield return apples;
    }
  })");
  EXPECT_THAT(Pack().mistakes, ElementsAre(testing::AllOf(HasSubstr("Bag.cs:3: "), HasSubstr("`out var apples'"))));
}

TEST_F(Packing, SaysWhichLambdaTheCompilerGetsWrong) {
  // In Open and Steps an async lambda uses both n of the lambda around it and the field width. In
  // Close the inner lambda just calls a method, as the advice says, and brings no warning. A
  // property's iterator is reported by its class alone.
  Write("Door.cs", R"(using System; using System.Collections.Generic; using System.Threading.Tasks;
    class Door {
      int width;
      void Do(Action<int> action) {}
      void Start(Func<Task> action) {}
      async Task Open() { Do(n => { Start(async () => await Task.Delay(n + width)); }); }
      async Task Close() { Do(n => { Start(() => Wait(n)); }); }
      async Task Wait(int n) => await Task.Delay(n + width);
      IEnumerable<int> Steps { get { yield return 1; Do(n => { Start(async () => await Task.Delay(n + width)); }); } }
    })");
  const std::string advice =
      ": The C# compiler makes wrong code of a lambda that stands within another one. "
      "Put what the inner one does into a method.";
  EXPECT_THAT(Pack().warnings, UnorderedElementsAre("Door.Open" + advice, "Door" + advice));

  // With a generic method the same pattern isn't a warning but a mistake, and it is given with
  // file and line.
  Write("Gate.cs", R"(using System; using System.Threading.Tasks;
    class Gate {
      int width;
      void Do(Action<int> action) {}
      void Start(Func<Task> action) {}
      async Task Open<T>() { Do(n => { Start(async () => await Task.Delay(n + width)); }); }
    })");
  EXPECT_THAT(Pack().mistakes, ElementsAre(EndsWith("Gate.cs:6" + advice)));
}

TEST_F(Packing, HelpsTheCompilerWithTheNamesOfTheHost) {
  // The first three names are wrong in case alone, and the right one is offered. Nothing resembles
  // GetName, so its message stays as it is. Aud exists in a namespace that isn't imported, and
  // Nobody doesn't exist.
  Write("Eye.cs", R"(using Engine;
    class Eye : Component {
      void Look(Camera c, Label l) {
        c.FieldOfView = 30;
        l.text = "";
        c.worldToScreen(default(Vector3));
        c.Owner.GetName();
        Aud.GetChannel("a");
        Nobody.Sings();
      }
    })");
  EXPECT_THAT(Pack().mistakes,
              ElementsAre(EndsWith("`FieldOfView'; it is called fieldOfView."), EndsWith("`text'; it is called Text."),
                          EndsWith("`worldToScreen'; it is called WorldToScreen."), HasSubstr("for `GetName' and no"),
                          EndsWith("Are you missing `Pivra' using directive?"), EndsWith("in the current context")));
}

TEST_F(Packing, RefusesCodeThatWouldNeverRun) {
  // OnUpdate without override merely hides the engine's method and wouldn't be called. OnDestroy
  // says `new`, which declares that hiding is meant, so it passes.
  Write("Bee.cs", "class Bee : Engine.Component {\n  void OnUpdate() {}\n  new void OnDestroy() {}\n}");
  EXPECT_THAT(
      Pack().mistakes, ElementsAre(testing::AllOf(HasSubstr("Bee.cs:2: "), HasSubstr("add the override keyword"))));
  Write("Bee.cs", "unsafe class Bee {}");
  EXPECT_THAT(Pack().mistakes, ElementsAre(EndsWith("Games can't have unsafe code.")));
}

TEST_F(Packing, FilesMayBeNamedLikeOptionsOfTheTools) {
  // Put on a command line as they are, these names would be options: -out: would make the compiler
  // write over other.cs, @ would make it read arguments from a file, and -c would make Python take
  // the next word as code. The last check shows that other.cs is untouched.
  Write("other.cs", "class Other {}");
  Write("-out:other.cs", "class Strange {}");
  Write("@more.cs", "class More {}");
  Write("-x.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"4\" height=\"4\"/>");
  Write("-c.txt.py", "import sys\nopen(sys.argv[1], 'w').write('words')\n");
  EXPECT_THAT(Pack().mistakes, IsEmpty());
  EXPECT_EQ(ViewOf(Files::ReadAll(folder / "other.cs")), "class Other {}");
}

TEST_F(Packing, AFolderGivesTheIdWhateverItsName) {
  Write("act 1; scene #2/a.scene", R"({"objects": []})");
  // Each character that doesn't fit an id becomes one dash, and none are merged: "; " turns into
  // two, and so does " #".
  EXPECT_EQ(Pack((folder / "act 1; scene #2").String()).game, target / "out/subapp/act-1--scene--2");
}

TEST_F(Packing, BundlesNeedEachOtherAndLanguagesComeApart) {
  Write("scenes/street.SCENE", R"({"objects": [{"template": "things/lamp"}]})");  // as some programs write endings
  Write("things/lamp.template", R"({"objects": [{"name": "Lamp"}]})");
  Write("looks/glow.shader",
        "shader \"Street/Glow\"\npass glow\n  fragment\n    void main() {}\n");  // code finds it by this name
  Write("languages/en/hello.txt", "Hello");
  Write("languages/zh/hello.txt", "你好");
  Write("files/video/default/clip.mp4", "a clip");
  Write("files/video/film.mp4.py", "import sys\nopen(sys.argv[1], 'w').write('a film')\n");
  Write("sounds/bell.txt.py", "import sys\nopen(sys.argv[1], 'w').write('ding')\n");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  EXPECT_TRUE(Files::FileExists(outcome.game + "/video/default/clip.mp4"));
  EXPECT_EQ(ViewOf(Files::ReadAll(outcome.game + "/video/film.mp4")), "a film");
  // The scene refers to a template in things, but to nothing in looks. That bundle is needed
  // nevertheless, because code may look for the shader by its name at any time.
  EXPECT_EQ(ReadJson(outcome.game + "/catalog.json")["bundles"]["res/scenes.bundle"]["needs"],
            Json::array({"res/looks.bundle", "res/things.bundle"}));
  Open(outcome.game + "/");
  auto text = [&](const char* key) {
    return Load(key, TypeOf<TextAsset>()).As<std::shared_ptr<TextAsset>>()->GetText().String();
  };
  EXPECT_EQ(text("zh_hello.txt"), "你好");
  EXPECT_EQ(text("sounds/bell.txt"), "ding");

  // What a device unpacks where Chinese is spoken.
  const Json game = ReadJson(target / "out/QuarvelPackage/GetQuarvelSubPackageData")["data"]["subPackageData"][0];
  std::vector<std::string> unpacked;
  // `file` describes one download. The archive that its address leads to must have the MD5 that is
  // promised, which a device would check, and its entries are collected in `unpacked`.
  auto unpack = [&](const Json& file, const std::string& md5, const std::string& url) {
    const std::string path = file[url][0]["fileUrl"];
    const Text archive = target / ("out/QuarvelPackage/" + path);
    EXPECT_EQ(Digest::Hex(Digest::Of(Digest::Kind::Md5, Files::ReadAll(archive).Span())), file[md5].get<std::string>());
    const ZipReader reader(archive);
    for (const ZipReader::Entry& entry : reader.Entries()) unpacked.push_back(entry.name.String());
  };
  unpack(game["subPackageFileInfo"], "fileMD5", "fileUrlData");
  unpack(game["subPackageFileInfo"], "codeFileMD5", "codeFileUrlData");
  std::map<std::string, Json> languages;
  for (const Json& file : game["subPackageLangFileData"]) languages[file["lang"]] = file;
  EXPECT_EQ(languages["fr"]["fileUrlData"], languages["en"]["fileUrlData"]);  // code falls back on English
  unpack(languages["zh"], "fileMD5", "fileUrlData");
  // The bundle for English must not be among them: a tablet gets the game, its code and its own
  // language.
  EXPECT_THAT(
      unpacked,
      UnorderedElementsAre("app.version.json", "catalog.json", "entries.json", "launchOptions.json", "hotfix.dll.bytes",
                           "res/scenes.bundle", "res/looks.bundle", "res/things.bundle", "res/sounds.bundle",
                           "res/game.bundle", "video/default/clip.mp4", "video/film.mp4", "res#lang_zh/zh.bundle"));
}

TEST_F(Packing, OnlyCodeFindsWhatSomeTabletsLack) {
  Write("languages/en/scenes/street.scene", R"({"objects": [{"template": "en_lamp"}]})");
  Write("languages/en/lamp.template", R"({"objects": [{"name": "Lamp"}]})");
  Write("world/street.scene", R"({"objects": [{"template": "en_lamp"}]})");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty()) << "all tablets have the only language";
  // The street of the English folder comes first by name, but a scene that depends on the language
  // can't be an entry.
  EXPECT_EQ(ReadJson(outcome.game + "/entries.json")[0]["resKey"], "world/street.scene");
  Write("segments/a.scene", R"({"objects": []})");  // which lies in no segment's folder
  EXPECT_EQ(ReadJson(Pack().game + "/entries.json")[0]["resKey"], "segments/a.scene");
  // With a second language, en_lamp is no longer on each tablet. The scene in world may not refer
  // to it any more, while the one in languages/en still may, since it comes and goes with the
  // lamp.
  Write("languages/zh/lamp.template", R"({"objects": [{"name": "灯"}]})");
  EXPECT_THAT(
      Pack().mistakes,
      ElementsAre(EndsWith("world/street.scene:1: en_lamp is only on tablets that speak en. Let code load $lamp.")));
}

TEST_F(Packing, SegmentsComeApartAndNothingElseNeedsThem) {
  Write("things/lamp.template", R"({"objects": [{"name": "Lamp"}]})");
  // The segment may refer to the game, which is there before it. The other direction is refused,
  // as the last check of this test shows.
  Write("segments/bonus/street.scene", R"({"objects": [{"template": "things/lamp"}]})");
  Write("segments/bonus/hint.txt", "Look behind the lamp");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  // The next version has to work with the segment that is there.
  const Text bundle = outcome.game + "/res#segment_bonus/bonus.bundle";
  const Bytes old = Files::ReadAll(bundle);
  Write("segments/bonus/hint.txt", "Look under the lamp");
  ASSERT_THAT(Pack().mistakes, IsEmpty());
  // Puts the bundle of the first version under the catalog of the second. It has to load and give
  // the old text, so the catalog can't insist on the bundle's new content.
  Files::WriteAll(bundle, old.Span());
  Open(outcome.game + "/");
  EXPECT_EQ(Load("segments/bonus/hint.txt", TypeOf<TextAsset>()).As<std::shared_ptr<TextAsset>>()->GetText(),
            "Look behind the lamp");

  const auto reply = Lumora::Corla::LMJson::Deserialize(
      ViewOf(Files::ReadAll(target / "out/QuarvelPackage/GetQuarvelSubPackageData")));
  // The answer is read with the host's own classes, so this also checks that the packer writes it
  // in the form the app expects.
  const auto catalog = (*reply->AsDictionary()->Find("data"))->To<App::Launcher::BundleSubAppResponseData>();
  const auto game = catalog.ToDataModel()->SubApps[0];
  const auto files =
      game->GetSegmentFiles("bonus", std::make_shared<App::Main::BundleSubAppDataModel::SubAppModel>(), "en");
  ASSERT_EQ(files.size(), 1u);
  const auto contents = [&](const Text& url) {
    std::vector<std::string> names;
    const ZipReader reader(target / ("out/QuarvelPackage/" + url));
    for (const ZipReader::Entry& entry : reader.Entries()) names.push_back(entry.name.String());
    return names;
  };
  // The segment is a download that holds its bundle alone, and the main download has no trace of
  // it. Otherwise a device would fetch the segment twice or without being asked.
  EXPECT_THAT(contents(files[0]->DownloadUrls[0]), testing::ElementsAre("res#segment_bonus/bonus.bundle"));
  EXPECT_THAT(contents(game->DefaultResource->DownloadUrls[0]), testing::Not(testing::Contains(HasSubstr("bonus"))));

  Write("scenes/town.scene", R"({"objects": [{"template": "segments/bonus/tree"}]})");
  Write("segments/bonus/tree.template", R"({"objects": [{"name": "Tree"}]})");
  Write("segments/a$b/hint.txt", "");
  EXPECT_THAT(Pack().mistakes,
              UnorderedElementsAre(HasSubstr("town.scene:1: segments/bonus/tree is in the segment bonus"),
                                   HasSubstr("\"a$b\" can't be a segment's name.")));
}

TEST_F(Packing, BuiltInAssetsStayFilesOfTheirOwn) {
  Write("Guide/Mask.template", R"({"objects": [{"name": "Mask", "components": [
    {"type": "SpriteRenderer", "sprite": "Guide/hole"}]}]})");
  // Mistakes are found in built-in assets too, with file and line, before the missing picture is
  // added.
  EXPECT_THAT(Packer::PackBuiltIn(folder.Path().String(), (target / "out").String()).mistakes,
              testing::ElementsAre(HasSubstr("Mask.template:2: There is no Sprite Guide/hole.")));
  Write("Guide/hole.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8">
    <rect width="2" height="8" fill="#F80"/></svg>)");
  EXPECT_THAT(Packer::PackBuiltIn(folder.Path().String(), (target / "out").String()).mistakes, IsEmpty());
  Picture hole;
  ASSERT_TRUE(hole.Decode(Files::ReadAll(target / "out/Guide/hole.png").Span()));
  // The rectangle covers 2 of 8 columns, so the last pixel is outside and transparent. It still
  // has the colour #F80, which is (255, 136, 0). With black there, a scaled picture would get a
  // dark rim.
  EXPECT_EQ(hole.pixels.back(), (Color32{255, 136, 0, 0})) << "scaled edges mix with it";
  EXPECT_TRUE(Files::FileExists(target / "out/Guide/Mask.template"));
}

TEST_F(Packing, TabletsCanCompileTheBuiltInShaders) {
  for (const char* part : {"Paint", "SceneTrans", "ScreenEffects", "Packages/com.dunmere.vesko/Shaders"}) {
    const std::string shaders = fmt::format("content/builtin/{}", part);
    // The list is made anew for each folder, because its places are given relative to that folder.
    Packer::Mistakes mistakes(shaders);
    Packer::CheckShaders(Packer::Sources::Read(shaders, (target / "out").String(), mistakes), mistakes);
    EXPECT_THAT(mistakes.Lines(), IsEmpty());
  }
}

TEST_F(Packing, WhatTheServerKeepsIsNoPartOfTheGame) {
  Write("game.json", R"({"id": "zoo"})");
  Write("server/cat.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)");
  const Packer::Outcome outcome = Pack();
  ASSERT_THAT(outcome.mistakes, IsEmpty());
  // Files of the server folder are converted like others, so the SVG arrives as a PNG, but they go
  // to the archives under the game's id.
  EXPECT_TRUE(Files::FileExists(target / "out/archives/zoo/cat.png"));
  EXPECT_FALSE(Files::FileExists(outcome.game + "/res/server.bundle"));
}

TEST_F(Packing, AServerOffersEachGameOnceInItsLatestVersion) {
  // The three packings share one output folder. The second adds a game to the list, and the third
  // replaces the first entry and leaves it in its place, so two games remain with "a" in front.
  for (const char* game :
       {R"({"id": "a", "version": "1.0.0"})", R"({"id": "b"})", R"({"id": "a", "version": "1.1.0"})"}) {
    Write("game.json", game);
    ASSERT_THAT(Pack().mistakes, IsEmpty());
  }
  const auto reply = Lumora::Corla::LMJson::Deserialize(
      ViewOf(Files::ReadAll(target / "out/QuarvelPackage/GetQuarvelSubPackageData")));
  const auto catalog = (*reply->AsDictionary()->Find("data"))->To<App::Launcher::BundleSubAppResponseData>();
  const auto games = catalog.ToDataModel()->SubApps;
  ASSERT_EQ(games.Length(), 2u);
  EXPECT_EQ(games[0]->Id, "a");
  EXPECT_EQ(games[0]->VersionCode, "1.1.0");
  EXPECT_TRUE(games[0]->IsValidResource(games[0]->DefaultResource));
  EXPECT_TRUE(games[0]->IsValidResource(games[0]->CodeResource));

  const Text list = target / "out/QuarvelPackage/GetQuarvelSubPackageData";
  // No JSON, JSON without the data, and an entry without its fields. Writing a new list would lose
  // the other games in it, so packing stops and leaves the file as it was.
  for (const char* broken : {"{", "{}", R"({"data": {"subPackageData": [{}]}})"}) {
    Files::WriteAll(list, BytesOf(broken));
    EXPECT_THROW(Pack(), InvalidOperationException) << broken;
    EXPECT_EQ(ViewOf(Files::ReadAll(list)), broken);
  }
}

TEST_F(Packing, AnOwlWatchesHowABookIsRead) {
  MakePackage();
  const Packer::Outcome outcome = Pack("content/samples/storybook");
  for (const auto& mistake : outcome.mistakes) ADD_FAILURE() << mistake;
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  Hot::Domain domain({.allowsAllDelegates = true});
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  const Ref<Scene> desk = OpenFirstScene(outcome.game);
  const auto steps = [](int count) {
    while (count-- > 0) Frame::Step(0.02f);
  };
  steps(3);

  const auto book = SceneObject::Find("Book")->GetComponent<Lumora::GamePlay::BookMgr>();
  const Ref<SceneObject> eye = SceneObject::Find("LeftEye");
  const auto pupil = [&] {
    // Takes a point on the eye's own z axis and measures how far it lies to the side of the eye's
    // middle in the world. A result above 0 means that the eye is turned to the right.
    return eye->GetTransform()->PointToWorld({0, 0, -34}).x - eye->GetTransform()->Position().x;
  };
  // Two touches on the right half turn two leaves, and one on the left half turns one back. The
  // screen is 1280 pixels wide, so 640 parts the halves, and the eye has to follow the finger to
  // the same side.
  for (const auto& [finger, leaves] : {std::pair(Vector2{900, 240}, 1), {{900, 240}, 2}, {{400, 240}, 1}}) {
    Hands::Touch(0, finger);
    steps(1);
    Hands::Lift(0);
    // 80 frames of 0.02 s make 1.6 s, in which the leaf comes to rest before the index is read.
    steps(80);
    EXPECT_EQ(book->Index(), leaves);
    EXPECT_EQ(pupil() > 0, finger.x > 640);
  }
  EXPECT_THAT(console.Take(), Each(HasSubstr("bootstrapper"))) << "only services are missing";
  Scene::Unload(desk);
  Frame::Step(0);
}

TEST_F(Packing, TheNurseryIsTidiedByFingers) {
  MakePackage();
  const Packer::Outcome outcome = Pack("content/samples/nursery");
  for (const auto& mistake : outcome.mistakes) ADD_FAILURE() << mistake;
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  Hot::Domain domain({.allowsAllDelegates = true});
  domain.Load(ViewOf(Files::ReadAll(outcome.game + "/hotfix.dll.bytes")));
  Open(outcome.game + "/");
  // Opens the scene by its key and not as the game's first entry, so this test doesn't depend on
  // the order of entries.
  const ContentOperationPtr loading = content->LoadSceneAsync("scenes/nursery.scene", LoadSceneMode::Additive);
  loading->Wait();
  ASSERT_TRUE(loading->Succeeded()) << loading->Error()->Message().View();
  for (int i = 0; i < 3; ++i) Frame::Step(0.02f);

  // Puts a finger down at the first point, leads it through the others with a frame for each, and
  // lifts it. `way` needs at least one point. The two frames at the end let things react to being
  // let go.
  const auto stroke = [](std::initializer_list<Vector2> way) {
    Hands::Touch(0, *way.begin());
    Frame::Step(0.02f);
    for (const Vector2& point : way) {
      Hands::Move(0, point);
      Frame::Step(0.02f);
    }
    Hands::Lift(0);
    for (int i = 0; i < 2; ++i) Frame::Step(0.02f);
  };
  // The screen has 1280 × 720 pixels, and a unit of the room 100 of them.
  stroke({{440, 120}, {700, 300}, {1030, 130}});                         // the ball
  stroke({{740, 140}, {1040, 560}});                                     // the picture
  stroke({{640, 500}, {600, 510}, {570, 530}, {560, 560}, {570, 590}});  // the clock
  // Each call lets 5 s pass before it reads the height, so it gives the moon the time to move and
  // isn't a mere question. The order of the calls and strokes matters for that reason.
  const auto moonHeight = [] {
    for (int i = 0; i < 50; ++i) Frame::Step(0.1f);
    return SceneObject::Find("Moon")->GetTransform()->Position().y;
  };
  EXPECT_LT(moonHeight(), 0) << "it hides behind the wall";
  // A pull of 190 pixels to the right, or 1.9 units. The moon is below 0 before it and has to be
  // above 1.5 within the next 5 s.
  stroke({{180, 520}, {270, 520}, {370, 520}});  // the curtain
  EXPECT_GT(moonHeight(), 1.5f);
  EXPECT_THAT(console.Take(), Each(HasSubstr("bootstrapper"))) << "only services are missing";
  Scene::Unload(loading->Result().As<Ref<Scene>>());
  Frame::Step(0);
}

}  // namespace
}  // namespace Engine
