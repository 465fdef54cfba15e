/*
 * Counts keywords, reads the label that displays them, and checks how the toolkit is configured.
 * Everything depends on the project code in the packaged config: with "UE" the toolkit works, and
 * with another code its calls do nothing. Counters belong to the current scene, the entrance scene
 * or any scene, and the display shows those that fit the scene's name. Some of them are saved and
 * must come back after a restart.
 */
#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/base/package/kelvane_loader.h"
#include "host/diagnostics/ue_toolkit/statistics.h"
#include "host/diagnostics/ue_toolkit/ue.h"
#include "host/services/save/bootstrapper.h"
#include "support/built_in_package.h"
#include "support/console_lines.h"

namespace Lumora::Nimbra::UEToolkit {
namespace {

using namespace Engine;
using testing::IsEmpty;
using Type = Statistics::DisplayType;

class Toolkit : public testing::Test {
 protected:
  explicit Toolkit(const char* projectCode = "UE")
      : package({{"assets/corla.cfg", fmt::format("[app]\nproject_code = {}", projectCode)}}) {
    // The app is configured first because this names the package that holds the project code.
    Engine::App::Configure({.package = package.Path(), .data = folder.Path()});
    Corla::KelvaneLoader::ReInitialize();
    Pivra::Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
    Scene::SetActive(Scene::Create("Farm"));
  }
  // An empty text may mean that there is no display at all; the tests ask `HasIns` where that
  // matters.
  static std::string Shown() {
    return StatisticsDisplay::HasIns()
               ? StatisticsDisplay::Ins()->Owner()->GetComponentInChildren<Label>()->GetText().String()
               : "";
  }

  BuiltInPackage package;
  TemporaryFolder folder;
  ConsoleLines console;
};

TEST_F(Toolkit, LinesAreSeenWhereTheyBelong) {
  // Without a type a counter belongs to the current scene, so the cows vanish in the pond. A
  // repeated keyword raises its number, while `Keyword` shows the text without one.
  Statistics::Count("cows");
  Statistics::Count("cows");
  Statistics::Count("all", Type::Any);
  Statistics::Keyword("hint", Type::CurrentScene);
  Statistics::Count("entrance", Type::EntranceScene);
  EXPECT_EQ(Shown(), "cows: 2\nall: 1\nhint");
  const auto farm = Scene::Active();
  Scene::SetActive(Scene::Create("Pond"));
  // The display does not follow a scene change at once: after 0.5 seconds it still has the old
  // lines, and after 1.1 seconds the new ones.
  Frame::Step(0.5f);
  EXPECT_EQ(Shown(), "cows: 2\nall: 1\nhint") << "a second later";
  Frame::Step(0.6f);
  EXPECT_EQ(Shown(), "all: 1");
  // A custom name takes the place of the active scene's, which brings out the entrance line.
  // `UpdateData` saves waiting for the next refresh.
  Statistics::SetCustomSceneName(Statistics::ENTRANCE_SCENE_NAME);
  StatisticsDisplay::Ins()->UpdateData();
  EXPECT_EQ(Shown(), "all: 1\nentrance: 1");
  // Unloading a scene, even one that is not active, drops the custom name.
  Scene::Unload(farm);
  EXPECT_EQ(Statistics::CurrentSceneName(), "Pond");
}

TEST_F(Toolkit, CountersSurviveARestart) {
  Statistics::Count("stays", Type::Any);
  Statistics::Count("stays", Type::Any);
  // The last argument keeps a counter out of the save, so it is missing after the restart.
  Statistics::Count("goes", Type::Any, true);
  Scene::Unload(Scene::Create("Other"));
  // Saving runs in the background and has to be done before the data is read again.
  Pivra::Save::Provider()->Save(true).Wait();
  Pivra::Impl::Save::Bootstrapper().Execute();  // reads everything anew
  const auto data = Statistics::Data();
  // Stops the test here if the number is wrong, since the next lines use the first element.
  ASSERT_EQ(data.size(), 1u);
  EXPECT_EQ(data[0]->keyword, "stays");
  EXPECT_EQ(data[0]->count, 2);
  // Counting goes on from the loaded value: 2 becomes 3.
  Statistics::Count("stays", Type::Any);
  EXPECT_EQ(Shown(), "stays: 3");
}

TEST_F(Toolkit, TheFirstQuestionsCount) {
  // Before `Startup` there is a default config with one question.
  EXPECT_EQ(UE::Config()->questions.Length(), 1);
  EXPECT_EQ(UE::Config()->title, "资源加载失败");
  EXPECT_FALSE(Config::LoadFromJson("no json"));
  const auto config = Config::LoadFromJson(R"({"title": "Farm", "questions": ["Fun?", "Easy?"]})");
  ASSERT_TRUE(config);
  EXPECT_EQ(config->questions[1], "Easy?");
  UE::Startup(config);
  EXPECT_TRUE(StatisticsDisplay::HasIns());
  // A second start is ignored, and the config of the first stays.
  UE::Startup(std::make_shared<Config>());
  EXPECT_EQ(UE::Config(), config);
}

TEST_F(Toolkit, FindsTheEntryOfTheGameItself) {
  const auto entry = [](const char* key) {
    auto data = std::make_shared<::App::Main::SubAppEntryData>();
    data->resKey = key;
    return data;
  };
  // Picks the entry without "_ue" in its key even if it comes second, and gives null if there is
  // no such entry.
  EXPECT_EQ(UEUtil::GetNormalSceneResKey({entry("farm_ue.scene"), entry("farm.scene")}), "farm.scene");
  EXPECT_EQ(UEUtil::GetNormalSceneResKey({entry("farm_ue.scene")}), nullptr);
}

struct OrdinaryBuild : Toolkit {
  OrdinaryBuild() : Toolkit("x") {}
};

// With another project code nothing is recorded, no config is kept and no display is created.
TEST_F(OrdinaryBuild, CountsNothing) {
  Statistics::Count("cows");
  UE::Startup(std::make_shared<Config>());
  EXPECT_FALSE(UE::Config());
  EXPECT_THAT(Statistics::Data(), IsEmpty());
  EXPECT_FALSE(StatisticsDisplay::HasIns());
}

}  // namespace
}  // namespace Lumora::Nimbra::UEToolkit
