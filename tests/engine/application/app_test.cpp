#include "engine/application/app.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "engine/scene/scene.h"

namespace Engine {
namespace {

std::vector<std::string> log;

class Launcher : public Component {
  void OnCreate() override { log.push_back("create in " + Owner()->GetScene()->Name().String()); }
  void OnUpdate() override {
    log.push_back("update");
    if (log.size() == 4) App::Quit();
  }
  void OnPause(bool paused) override { log.push_back(paused ? "pause" : "resume"); }
  void OnQuit() override { log.push_back("quit"); }
};

TEST(App, RunsFramesUntilItQuitsAndSaysSo) {
  const auto folder = std::filesystem::temp_directory_path() / ("nimbra_app_test_" + std::to_string(getpid()));
  const int code = App::Run({.package = "some/../base.apk", .data = folder.string()}, [] {
    log.push_back("started");
    SceneObject::Create("launcher")->AddComponent<Launcher>();
  });
  EXPECT_EQ(code, 0);
  EXPECT_THAT(log, testing::ElementsAre("started", "create in __Launch__", "update", "update", "pause", "quit"));

  const std::string package = (std::filesystem::current_path() / "base.apk").string();
  EXPECT_EQ(App::DataPath(), package);
  EXPECT_EQ(App::StreamingAssetsPath(), "jar:file://" + package + "!/assets");
  EXPECT_TRUE(std::filesystem::is_directory(App::PersistentDataPath().String()));
  EXPECT_TRUE(App::IsPlaying());
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Engine
