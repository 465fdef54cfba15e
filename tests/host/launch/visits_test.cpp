/*
 * Visits sample games from the shelf, compares what is held before and after repeated visits, and
 * checks that a game's wish for a pipeline ends with it.
 */
#include "engine/drawing/pipeline_settings.h"
#include "engine/gpu/screen.h"
#include "host/launch/samples_app.h"

namespace App::Launcher {
namespace {

/// `./nimbra bench visits` pays more of them, and measures the memory.
TEST(Visits, LeaveNothingBehind) {
  Screen::SetSize(320, 180);
  SamplesApp app({"bubbles", "apples"});
  app.Visit("bubbles");
  app.Visit("apples");
  // Each game has been visited once by now, so what a first visit sets up for good isn't taken for
  // a leak.
  const Held before = Held::Now();
  for (int i = 0; i < 4; ++i) {
    app.Visit("bubbles");
    app.Visit("apples");
  }
  Held after = Held::Now();
  EXPECT_LT(after.threads, before.threads + 4) << "workers come and go; a leak leaves one in each round";
  // Threads had their looser check above; made equal, they leave the exact comparison to the other
  // fields.
  after.threads = before.threads;
  EXPECT_EQ(after, before);
}

TEST(Visits, AGameIsDrawnAsWellAsItsDeviceCan) {
  Screen::SetSize(320, 180);
  SamplesApp app({"pond"});
  app.Visit("pond");
  EXPECT_THAT(app.Console().Take(), testing::Contains(testing::StartsWith("Info: 加载渲染管线OK：_com/pipeline/")));
  EXPECT_FALSE(PipelineSettings::Active()) << "the shelf has no such wish";
}

}  // namespace
}  // namespace App::Launcher
