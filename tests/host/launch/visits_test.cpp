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
  const Held before = Held::Now();
  for (int i = 0; i < 4; ++i) {
    app.Visit("bubbles");
    app.Visit("apples");
  }
  Held after = Held::Now();
  EXPECT_LE(after.threads, before.threads) << "some come and go";
  after.threads = before.threads;
  EXPECT_EQ(after, before);
}

}  // namespace
}  // namespace App::Launcher
