/*
 * Checks the tags that tell crash reports where the user is: the sub-app, the scene and an id that
 * joins both. The fixture is itself the receiver and keeps the last value of each key. The test
 * changes the active scene, the current sub-app and its stages, and compares the tags after each
 * step.
 */
#include "host/launch/switching/scene_tag_manager.h"

#include "host/base/crash/crash_reporter.h"
#include "host/launch/switching/host_app.h"

namespace App::Main {
namespace {

struct Tags : HostApp, Lumora::Corla::ICrashReportInfoSetter {
  Tags() {
    // A shared pointer with an empty owner deletes nothing, as the fixture belongs to the test.
    Lumora::Corla::CrashReporter::SetInfoSetter({std::shared_ptr<void>(), this});
    SceneTagManager::Initialize();
    SceneTagManager::Initialize();
  }
  void SetCustomInfo(const Text& key, const Text& value) override { tags[key.String()] = value.String(); }
  /// "SubApp Scene UserId"
  std::string After(const char* scene) {
    Engine::Scene::SetActive(Engine::Scene::Create(scene));
    return Now();
  }
  std::string Now() { return tags["SubApp"] + " " + tags["Scene"] + " " + tags["UserId"]; }
  std::map<std::string, std::string> tags;
};

TEST_F(Tags, TellCrashReportsWhereTheUserIs) {
  EXPECT_EQ(After("Nowhere"), "NONE EMPTY>nowhere 11:NONE:EMPTY>nowhere");
  const SubAppPtr main = Enter("main");
  // A loading scene doesn't count as an origin: the next tag reads nowhere>home.
  After("__loading__");
  EXPECT_EQ(After("Home"), "main nowhere>home 11:main:nowhere>home");

  const SubAppPtr story =
      std::make_shared<SubApp>("s12.story", SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(), nullptr);
  story->HandleStage(SubAppStageValue::BeforeStart).Wait();
  const auto session = Switch::GetOrCreateSession("scenes/Entry.SCENE");
  // An open session adds its target without folder and extension, and the id "s12.story" is cut to
  // s12.
  EXPECT_EQ(After("__Loading__"), "main>s12 home>LD>Entry 00:main>s12:home>LD>Entry");
  session->Dispose();
  SubAppSystem::SetCurrentSubApp(story);
  EXPECT_EQ(After("Entry"), "main>s12 home>entry 01:main>s12:home>entry");
  Frame::Step(2);
  EXPECT_EQ(After("Entry"), "main>s12 home>entry 01:main>s12:home>entry");
  story->HandleStage(SubAppStageValue::Started).Wait();
  Frame::Step(2);
  EXPECT_EQ(tags["Scene"], "home>entry") << "the second change of scenes counts";
  // Now 3.1 seconds have passed since Started; after 2 the origins were still shown.
  Frame::Step(1.1f);
  EXPECT_EQ(Now(), "main>s12 entry 20:s12:entry");
  EXPECT_EQ(After("__Loading__"), "s12 entry>LD 10:s12:entry>LD");
}

}  // namespace
}  // namespace App::Main
