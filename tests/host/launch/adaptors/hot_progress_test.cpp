#include <csignal>

#include <sys/wait.h>

#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "host/services/save_fixture.h"

namespace Pivra {
namespace {

using namespace Engine;
using Policy = Save::SavingPolicy;

/// Games that keep their progress.
struct HotProgress : SaveTest {
  static const std::string& Assembly() {
    static const std::string assembly = CompileGuestFiles("tests/host/launch/adaptors/Progress.cs");
    return assembly;
  }
  Guest game{Assembly()};
};

TEST_F(HotProgress, KeepsWhatAGetterAddsToTheRegionThatIsWritten) {
  for (const Policy policy : {Policy::Cached, Policy::Immediate}) {
    Save::Provider()->SetSavingPolicy(policy);
    game.Call("Game", "Join");
    Forget(Save::Provider()->Save());
    const Text id = Region("profile")->StringValue()["id"];
    EXPECT_FALSE(id.IsEmpty());
    Restart();
    EXPECT_EQ(Region("profile")->StringValue()["id"], id);
    Save::Provider()->DeleteAll();
    Restart();
  }
}

TEST_F(HotProgress, IsInTheFileWhenThePausedAppIsKilled) {
  const auto killAfter = [this](Action<> last) {
    const pid_t process = fork();
    if (process == 0) {
      game.Call("Game", "Manage");
      Frame::Step(0);
      last();
      raise(SIGKILL);
    }
    waitpid(process, nullptr, 0);
    Restart();
  };
  killAfter([] { Frame::Pause(true); });
  EXPECT_TRUE(Region("moments")->BoolValue()["paused"]);
  killAfter(&Frame::Quit);
  EXPECT_TRUE(Region("moments")->BoolValue()["quit"]);
}

TEST_F(HotProgress, IsSharedByGamesThatRunAtTheSameTime) {
  Guest other(Assembly());
  for (int coins = 10; coins <= 40; coins += 20) {
    EXPECT_EQ(game.Call("Game", "Earn"), Value(coins));
    EXPECT_EQ(other.Call("Game", "Earn"), Value(coins + 10));
  }
}

}  // namespace
}  // namespace Pivra
