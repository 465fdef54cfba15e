/*
 * Runs the application inside a test: App::Run gets its settings and a function that builds the
 * scene, then steps frames until a component quits or the given number of frames is used up.
 * Components write what happens to them into a shared log, whose order is then compared. The other
 * tests look at the return code, the lock on the data folder, the console and the pacing of
 * frames.
 */
#include "engine/application/app.h"

#include <filesystem>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>

#include "engine/files/temporary_folder.h"
#include "engine/scene/scene.h"
#include "engine/tasks/task.h"
#include "support/console_lines.h"

namespace Engine {
namespace {

// The components and the task below act on its size or its last entry, so a test that uses it has
// to begin with an empty one.
std::vector<std::string> log;

class Launcher : public Component {
  void OnCreate() override { log.push_back("create in " + Owner()->GetScene()->Name().String()); }
  void OnUpdate() override {
    log.push_back("update");
    // The start function and OnCreate wrote one entry each, so the fourth entry is the second
    // update.
    if (log.size() == 4) App::Quit();
  }
  void OnPause(bool paused) override { log.push_back(paused ? "pause" : "resume"); }
  void OnQuit() override { log.push_back("quit"); }
};

TEST(App, RunsFramesUntilItQuitsAndSaysSo) {
  TemporaryFolder folder;
  const int code = App::Run({.package = "some/../base.apk", .data = folder / "new"}, [] {
    log.push_back("started");
    SceneObject::Create("launcher")->AddComponent<Launcher>();
  });
  EXPECT_EQ(code, 0);
  EXPECT_THAT(log, testing::ElementsAre("started", "create in __Launch__", "update", "update", "pause", "quit"));

  // The package was given as a relative path with a detour; it comes back absolute and without it.
  const std::string package = (std::filesystem::current_path() / "base.apk").string();
  EXPECT_EQ(App::DataPath(), package);
  EXPECT_EQ(App::StreamingAssetsPath(), "jar:file://" + package + "!/assets");
  EXPECT_EQ(App::PersistentDataPath(), folder / "new");
  EXPECT_EQ(
      std::filesystem::status(App::PersistentDataPath().String()).permissions(), std::filesystem::perms::owner_all);
  EXPECT_TRUE(App::IsPlaying());
}

/// Goes to the background in its second frame.
class Guest : public Component {
  void OnUpdate() override {
    log.push_back("update");
    if (log.size() == 2) App::SetPaused(true);
  }
  void OnPause(bool paused) override { log.push_back(paused ? "pause" : "resume"); }
};

// An update during the three turns after the pause would show up in the log before "resume". The
// check for an empty log comes first because back() needs an element.
Task<> ComeBack() {
  while (log.empty() || log.back() != "pause") co_await Yield();
  for (int i = 0; i < 3; ++i) co_await Yield();
  App::SetPaused(false);
}

TEST(App, RunsNoFramesInTheBackground) {
  TemporaryFolder folder;
  // Turns in the background don't use up the three frames: the log still holds three updates.
  App::Run({.data = folder.Path(), .frames = 3}, [] {
    SceneObject::Create("guest")->AddComponent<Guest>();
    Forget(ComeBack());
  });
  EXPECT_THAT(log, testing::ElementsAre("update", "update", "pause", "resume", "update", "pause"));
}

TEST(App, KnowsHowManyPicturesOfADisplayAFrameLasts) {
  const auto pictures = [](int32_t frameRate, int32_t refreshRate) {
    App::SetFrameRate(frameRate);
    return App::PicturesPerFrame(refreshRate);
  };
  EXPECT_EQ(pictures(60, 60), 1);
  EXPECT_EQ(pictures(60, 59), 1) << "which is 59.94";
  EXPECT_EQ(pictures(60, 120), 2);
  EXPECT_EQ(pictures(15, 60), 4);
  // Each frame would have to last one and a half pictures, and 0 says that no whole number fits.
  EXPECT_EQ(pictures(60, 90), 0);
  EXPECT_EQ(pictures(120, 60), 1) << "no display shows more than it can";
}

TEST(App, LeavesTheDataToWhoeverRunsAlready) {
  ConsoleLines console;
  TemporaryFolder folder;
  const int other = open(folder.Path().CString(), O_RDONLY);
  // A flock belongs to the opened file, not to the process, so this handle keeps App::Run out even
  // from within the same process.
  ASSERT_EQ(flock(other, LOCK_EX), 0);
  EXPECT_EQ(App::Run({.data = folder.Path(), .frames = 0}, [] { ADD_FAILURE(); }), 1);
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("is running already")));

  close(other);  // as the end of a process does
  EXPECT_EQ(App::Run({.data = folder.Path(), .frames = 0}, [] {}), 0);
}

TEST(App, OutlivesWhoeverReadItsOutput) {
  TemporaryFolder folder;
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  close(ends[0]);
  // Writing to a pipe without a reader raises SIGPIPE, which by default ends the process, so a
  // plain -1 shows that this no longer happens once the start function runs.
  App::Run({.data = folder.Path(), .frames = 0}, [&] { EXPECT_EQ(write(ends[1], "x", 1), -1); });
  close(ends[1]);
}

TEST(App, StartsWithoutAPlaceForItsData) {
  ConsoleLines console;
  bool hasStarted = false;
  // /dev/null is no folder, so nothing can be created below it.
  EXPECT_EQ(App::Run({.data = "/dev/null/data", .frames = 0}, [&] { hasStarted = true; }), 0);
  EXPECT_TRUE(hasStarted);
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("/dev/null/data")));
}

}  // namespace
}  // namespace Engine
