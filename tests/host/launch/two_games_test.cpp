/*
 * Checks that what a game sets in the host holds no longer than the game itself, whichever of two
 * games ends first. A table gives for each shared thing the changes of both games and an
 * expression that reads its state, all as guest code. GameCode turns the rows into numbered
 * methods of one class. The test loads this code as several guests: some play the games, and one
 * onlooker reads the state after each step.
 */
#include "host/launch/starting_app.h"
#include "host/services/aud/aud.h"
#include "host/services/dl/dl.h"

namespace App::Launcher {
namespace {

/// What two games do to the same thing of the host, and how a game sees it.
struct Shared {
  const char* what;
  // An expression that is put behind an empty string, so that a value of another type becomes text
  // too.
  const char* state;
  bool holdsOfMain;  ///< What the main sub-app sets holds for the whole app.
  const char* first;
  // Without a second change both games do the same. The row then shows that the change outlasts
  // the first of them to end, but not whose value it is.
  const char* second = first;
};

// Where the games touch different parts, the state reads both. For the layers it looks up toys and
// then water: the first game alone leaves water as "none", the second alone leaves toys so.
constexpr Shared kShared[] = {
    {"the clock", "Time.Scale", false, "Time.Scale = 2", "Time.Scale = 3"},
    {"the frame rate", "Engine.App.FramesPerSecond", false, "Engine.App.SetFrameRate(20)",
     "Engine.App.SetFrameRate(30)"},
    {"the ads", "InsertADAutoShow.Disable", true, "InsertADAutoShow.Disable = true"},
    {"the next ad", "InsertADAutoShow.Settings.tempDisable", false, "InsertADAutoShow.Settings.tempDisable = true"},
    {"the saving policy", "Save.Provider.SavingPolicy", false, "Save.Provider.SavingPolicy = Save.SavingPolicy.Manual",
     "Save.Provider.SavingPolicy = Save.SavingPolicy.Immediate"},
    {"a channel", "Aud.GetChannel(\"shelf\").Volume", false, "Aud.GetChannel(\"shelf\").Volume = 0.2f",
     "Aud.GetChannel(\"shelf\").Volume = 0.3f"},
    {"the downloads", "SubAppSuperDownloadMan.Current.IsPaused", false,
     "SubAppSuperDownloadMan.Current.IsPaused = true"},
    {"the app's id", "SubAppDataHelper.GetAppId()", true, "SubAppDataHelper.SetCustomAppId(\"toys\")",
     "SubAppDataHelper.SetCustomAppId(\"water\")"},
    {"the welcome screen", "AutoWelcome.CheckDisabled()", true,
     "AutoWelcome.SetEnterMode(AutoWelcome.EnterMode.Disabled)"},
    {"the options of the welcome screen", "HasWelcome()", false,
     "AutoWelcome.ConfigureWelcomeOptions(it => it.noWelcomeUI = true)"},
    {"the names of layers", "Find(\"toys\") + Find(\"water\")", true, "LayerNames.Set(8, \"toys\")",
     "LayerNames.Set(9, \"water\")"},
    {"the texts", "LocalizationManager.GetText(\"id\")", false, "LocalizationManager.Init(new Texts(\"toys\"))",
     "LocalizationManager.Init(new Texts(\"water\"))"},
    {"a list", "LMJson.Serialize(new Color(1, 0, 0, 1))", false, "LMJsonSerializer.CustomSerializers.Clear()"},
    {"the kinds of checksum", "Verifies(\"md5\") + Verifies(\"sum\")", false, "ChecksumVerifyRegistry.Purge()",
     "ChecksumVerifyRegistry.Register(\"sum\", typeof(ChecksumVerifierMD5))"},
    {"a service", "Scene.GoBackManager", false, "Scene.SetInstance((Scene.ISceneGoBackManager)null)"},
    {"a rule that is removed", "SubAppSystem.IOC.Resolve(typeof(ISubAppLoader))", false,
     "SubAppSystem.Configure(it => it.SetSubAppLoader(null))", "SubAppSystem.IOC.Remove(typeof(ISubAppLoader))"},
    {"a rule that is changed", "SubAppSystem.Manager", false,
     "SubAppSystem.IOC.Get(typeof(ISubAppManager)).HardReset().ToSingleInstance(new StandaloneSubAppManager())"},
};

std::string GameCode() {
  std::string code = R"(
using System;
using App.Main;
using Engine;
using Lumora.Corla;
using Lumora.Nimbra.Product;
using Pivra;
using Pivra.Impl.DL.Default;
using Scene = Pivra.Scene;

class Texts : ILocalizable {
  readonly string text;
  public Texts(string text) { this.text = text; }
  public string DebugName => text;
  public string GetText(string id, string language) => text;
  public void Dispose() {}
}

static class Game {
  static string Find(string layer) {
    try { return LayerNames.Find(layer) + " "; } catch (ArgumentException) { return "none "; }
  }
  static string Verifies(string kind) => ChecksumVerifyRegistry.GetVerifier(kind) != null ? "yes " : "no ";
  static bool HasWelcome() {
    bool has = false;
    AutoWelcome.ConfigureWelcomeOptions(it => has = !it.noWelcomeUI);
    return has;
  }
)";
  // Row 0 gives First0, which sets Time.Scale to 2, Second0, which sets it to 3, and State0, which
  // returns it as text.
  for (size_t i = 0; i < std::size(kShared); ++i) {
    code += fmt::format(
        "  static void First{0}() => {1};\n  static void Second{0}() => {2};\n  static string State{0}() => \"\" + "
        "{3};\n",
        i, kShared[i].first, kShared[i].second, kShared[i].state);
  }
  return code + "}\n";
}

TEST(TwoGames, TakeBackWhatEachHasChangedInAnyOrder) {
  StartingApp app("code_name = main", GameIn("app-launch", "main"));
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Plays("main"));
  Pivra::Aud::GetChannel("shelf");
  Pivra::DL::Manager();  // has its kinds of checksum from its first use on
  const std::string code = CompileGuest(GameCode());
  Guest onlooker(code);
  for (size_t i = 0; i < std::size(kShared); ++i) {
    SCOPED_TRACE(kShared[i].what);
    const auto state = [&] {
      // Posted work runs first, so that a change or an end that was put off to the main thread
      // counts in what is read.
      MainThread::RunPosted();
      return onlooker.Call("Game", fmt::format("State{}", i)).ToText().String();
    };
    const auto play = [&](const char* deed) {
      // The game lasts as long as the returned pointer, so letting go of it is how the test ends a
      // game.
      auto game = std::make_unique<Guest>(code);
      game->Call("Game", fmt::format("{}{}", deed, i));
      return game;
    };
    // Read anew for each row, since a change by the main sub-app may stay and is then part of what
    // the later rows start from.
    const std::string before = state();
    std::string alone[2];
    for (const bool isSecond : {false, true}) {
      // The game ends with each round, so the second value is measured without the first. It must
      // differ from the start, or the comparisons below would show nothing.
      const auto game = play(isSecond ? "Second" : "First");
      alone[isSecond] = state();
      EXPECT_NE(alone[isSecond], before);
    }
    for (const auto& [secondEndsFirst, changesAgain] :
         {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
      std::unique_ptr<Guest> games[] = {play("First"), play("Second")};
      // Now the first game is the last to write, though the second began later.
      if (changesAgain) games[0]->Call("Game", fmt::format("First{}", i));
      // The bool is the index. For the clock, true ends games[1] and must leave alone[0], a scale
      // of 2; false ends games[0] and must leave 3.
      games[secondEndsFirst].reset();
      EXPECT_EQ(state(), alone[!secondEndsFirst]) << "what the other one has set doesn't hold any more";
      games[!secondEndsFirst].reset();
      EXPECT_EQ(state(), before);
    }
    Guest shelf(code);
    shelf.SetMain();
    shelf.Call("Game", fmt::format("First{}", i));
    shelf.Dispose();
    EXPECT_EQ(state(), kShared[i].holdsOfMain ? alone[0] : before) << "of the main sub-app";
  }
}

}  // namespace
}  // namespace App::Launcher
