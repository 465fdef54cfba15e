/*
 * Checks that what C# games keep reaches the file and comes back, even if the app is killed or the
 * classes have changed. The cases change something through static C# methods, save it and compare
 * what the regions, the games or the file itself hold. Restart stands between writing and reading,
 * so that the answer can't come from objects still in memory. HotProgress plays with a class that
 * stays the same, HotGarden with one that is also compiled in a later form.
 */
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
    // The id has to be the same after the restart, so the one in memory must also have gone into
    // the file.
    Restart();
    EXPECT_EQ(Region("profile")->StringValue()["id"], id);
    // Removes the id, so that the next policy doesn't find that of the one before.
    Save::Provider()->DeleteAll();
    Restart();
  }
}

TEST_F(HotProgress, IsInTheFileWhenThePausedAppIsKilled) {
  const auto killAfter = [this](Action<> last) {
    // The child plays in its own copy of the memory and is killed without destructors or a last
    // flush. The parent can learn of its progress only from the file.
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
  // Both games add 10 to the same coins in turn: 10, 20, 30, 40.
  for (int coins = 10; coins <= 40; coins += 20) {
    EXPECT_EQ(game.Call("Game", "Earn"), Value(coins));
    EXPECT_EQ(other.Call("Game", "Earn"), Value(coins + 10));
  }
}

/// What a game keeps while its classes change.
struct HotGarden : SaveTest {
  static std::string Compile(const char* version = "") {
    // `version` goes behind the path and can carry compiler options: " -d:LATER" defines a symbol
    // for the changed class.
    return CompileGuestFiles(std::string("tests/host/launch/adaptors/Garden.cs") + version);
  }
  std::string File() { return Read("garden.kmsf"); }
};

TEST_F(HotGarden, OutlivesEveryChangeOfItsClass) {
  Guest first(Compile());
  first.Call("Game", "Plant");
  SaveAndRestart();
  EXPECT_EQ(first.Call("Game", "Look").ToText(), "5|three|Cap=1,Crown=2|True|9|keep out|worm|0f8fad5b|1965|frog|2");
  EXPECT_THAT(console.Take(), testing::IsEmpty());

  Guest later(Compile(" -d:LATER"));
  // Drops what is in memory, so that the later class has to read what the earlier one has written.
  Restart();
  EXPECT_EQ(later.Call("Game", "Look").ToText(), "5|7|Crown=2|True|9|keep out|worm|0f8fad5b|1965|frog|2");
  // Six members can't take their saved values as they are. Each is named once, and the rest of the
  // garden is read as before.
  EXPECT_THAT(console.Take(),
              testing::ElementsAre(testing::HasSubstr("Garden.level: "), testing::HasSubstr("Garden.stars: "),
                                   testing::HasSubstr("Garden.tools: "), testing::HasSubstr("Garden.hats: "),
                                   testing::HasSubstr("Garden.colour: "), testing::HasSubstr("Garden.sizes: ")));
  EXPECT_EQ(later.Call("Game", "LookAtChanges").ToText(), "8|9|new|red|6|robin,wren|plum");
}

TEST_F(HotGarden, RefusesWhatCantBeKept) {
  Guest game(Compile());
  EXPECT_EQ(game.Call("Game", "Refusals").ToText(),
            "Way.next: The values are nested too deeply, or one contains itself.|"
            "Roses.colours: Keys of the type Engine.Vector2Int can't be read back.|"
            "Pot.size: Size isn't a 32-bit enumeration.|"
            "Maze.height: Another member has the same name.|"
            "Shed.Length: Exception has been thrown by the target of an invocation.");
  // A refused value leaves no entry behind, not even an empty one.
  EXPECT_FALSE(Region("garden")->Has("refused"));
}

TEST_F(HotGarden, KeepsInTheFileWhatCantBeWrittenAnyMore) {
  Guest game(Compile());
  game.Call("Game", "Walk");
  Forget(Save::Provider()->Save());
  // `way` can't be written from now on. The file keeps its last good text, and `steps` beside it
  // is still saved.
  game.Call("Game", "CloseTheCircle");
  Forget(Save::Provider()->Save());
  EXPECT_EQ(File(), R"({"way":{"length":3,"next":null},"steps":1})");
  EXPECT_THAT(console.Take(), testing::ElementsAre("Exception: 无法json序列化当前文档: garden.way"));
  game.Call("Game", "OpenTheCircle");
  Forget(Save::Provider()->Save());
  EXPECT_THAT(console.Take(), testing::IsEmpty());

  game.Call("Game", "CloseTheCircle");
  // With the objects released, Save still has to keep the last good text of `way`, while `steps`
  // has moved on to 2.
  Save::Provider()->Release([](const Value&) { return true; });  // as at the end of the game
  Forget(Save::Provider()->Save());
  EXPECT_EQ(File(), R"({"way":{"length":3,"next":null},"steps":2})");
}

}  // namespace
}  // namespace Pivra
