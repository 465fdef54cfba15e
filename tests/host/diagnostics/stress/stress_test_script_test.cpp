/*
 * Runs the stress script against a local web server and checks how it sorts its downloads into
 * complete, failed and bad ones. `Run` sets up a script, lets frames pass until enough downloads
 * have ended, and then tells it to stop. The script stays alive after that, so the tests can read
 * its counters and see whether its download folder goes away with it.
 */
#include "host/diagnostics/stress/stress_test_script.h"

#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/manual_clock.h"
#include "host/services/fidi/bootstrapper.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/web_server.h"

namespace Pivra::Impl::DL::Default::Test {
namespace {

using namespace Engine;

class StressTest : public testing::Test {
 protected:
  StressTest() {
    App::Configure({.data = folder.Path()});
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Impl::FiDi::Bootstrapper>());
    for (int i = 1; i <= 4; ++i) {
      // The files have 20,000, 40,000, 60,000 and 80,000 bytes, so 20,000 is the least that a
      // complete download can have.
      server.Serve(fmt::format("/files/stress-{}.bin", i), {.body = Noise(20'000 * static_cast<size_t>(i))});
    }
  }

  /// A run with twelve downloads at a time, until there have been so many.
  void Run(float failRate, int32_t kind, int32_t count) {
    const Ref<SceneObject> object = SceneObject::Create("Test");
    // The object stays inactive until the fields are set, so that the script does not start with
    // its default values.
    object->SetActive(false);
    script = object->AddComponent<StressTestScript>();
    script->url = server.Url("/files");
    script->concurrentNum = 12;
    script->failRate = failRate;
    script->lockDownloaderIndex = kind;
    object->SetActive(true);
    // Results of all three sorts count here. With twelve downloads at a time, the sum may well be
    // above `count` when the loop notices it.
    Step([&] { return script->numComplete + script->numFailed + script->numBad >= count; });
    bad = script->numBad;  // what is stopped now counts as that, too
    script->end = true;
    for (int i = 0; i < 3; ++i) Frame::Step(0.01f);
  }
  template <class F>
  static void Step(F isDone) {
    // The downloads need real time, so each round waits briefly for posted work before it steps a
    // frame. There is no time limit: the condition must come true at some point.
    while (!isDone()) {
      MainThread::WaitForPost(0.005);
      Frame::Step(0.05f);
    }
  }
  /// How many bytes of files the server has sent.
  int64_t Sent() const {
    // Adds up everything since the server started, so a test that looks at one run has to subtract
    // the value from before.
    int64_t sent = 0;
    for (const auto& request : server.Requests("GET")) sent += request.sent;
    return sent;
  }

  TemporaryFolder folder;
  ConsoleLines console;
  WebServer server;
  // `Run` does not hand this label to the script, though the first test expects the script's count
  // in it.
  Ref<Label> label = SceneObject::Create("NC")->AddComponent<Label>();
  Ref<StressTestScript> script;
  int32_t bad = 0;
};

TEST_F(StressTest, DownloadsOfEachKindSucceed) {
  for (int32_t kind = 0; kind <= 4; ++kind) {
    const int64_t before = Sent();
    Run(0, kind, 20);
    EXPECT_GE(script->numComplete, 20);
    EXPECT_EQ(bad, 0);
    EXPECT_EQ(script->numFailed, 0);
    EXPECT_GE(Sent() - before, 20'000 * script->numComplete) << "kind " << kind;
    EXPECT_EQ(label->GetText(), fmt::format("num complete: {}", script->numComplete));
    EXPECT_TRUE(Files::DirectoryExists(DownloadThread::Folder()));
    // Each round ends by destroying its script, which must remove the folder before the next kind
    // begins.
    DestroyNow(script->Owner());
    EXPECT_FALSE(Files::DirectoryExists(DownloadThread::Folder()));
  }
}

TEST_F(StressTest, PlannedFailuresAreToldFromOthers) {
  // One file of four is missing. If all were asked for equally often, about 15 of 60 results would
  // be bad, so the bounds below leave room for chance.
  server.Serve("/files/stress-1.bin", {.body = "Gone", .status = 404});
  Run(0, 0, 60);
  EXPECT_GT(bad, 5);
  EXPECT_GT(script->numComplete, bad);
  DestroyNow(script->Owner());

  for (int i = 1; i <= 4; ++i) {
    // The server stops after half of each file. No download can complete, which leaves the planned
    // failures as the only expected result.
    server.Serve(fmt::format("/files/stress-{}.bin", i), {.body = Noise(100'000), .stallAfter = 50'000});
  }
  ManualClock clock;
  Run(1, -1, 30);
  EXPECT_GE(script->numFailed, 30);
  EXPECT_EQ(script->numBad, 0);
  // Downloads that were given up must also close their connections.
  Step([&] { return server.OpenRequests() == 0; });
}

TEST_F(StressTest, LeavesNoFilesWhenTheAppQuits) {
  Run(0, 0, 1);
  EXPECT_TRUE(Files::DirectoryExists(DownloadThread::Folder()));
  // The object is not destroyed here; quitting alone has to clean up.
  Frame::Quit();
  EXPECT_FALSE(Files::DirectoryExists(DownloadThread::Folder()));
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default::Test
