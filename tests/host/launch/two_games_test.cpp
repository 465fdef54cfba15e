#include "host/launch/starting_app.h"
#include "host/services/aud/aud.h"
#include "host/services/dl/dl.h"

namespace App::Launcher {
namespace {

/// What two games do to the same thing of the host, and how a game sees it.
struct Shared {
  const char* what;
  const char* first;
  const char* second;
  const char* state;
};

constexpr Shared kShared[] = {
    {"a static member", "Time.Scale = 2", "Time.Scale = 3", "Time.Scale"},
    {"the frame rate", "Engine.App.SetFrameRate(20)", "Engine.App.SetFrameRate(30)", "Engine.App.FramesPerSecond"},
    {"the saving policy", "Save.Provider.SavingPolicy = Save.SavingPolicy.Manual",
     "Save.Provider.SavingPolicy = Save.SavingPolicy.Immediate", "Save.Provider.SavingPolicy"},
    {"the sound of a channel", "Aud.GetChannel(\"shelf\").Volume = 0.2f", "Aud.GetChannel(\"shelf\").Volume = 0.3f",
     "Aud.GetChannel(\"shelf\").Volume"},
    {"the downloads", "SubAppSuperDownloadMan.Current.ConcurrentDownloadNumber = 7",
     "SubAppSuperDownloadMan.Current.ConcurrentDownloadNumber = 8",
     "SubAppSuperDownloadMan.Current.ConcurrentDownloadNumber"},
    {"the app's id", "SubAppDataHelper.SetCustomAppId(\"toys\")", "SubAppDataHelper.SetCustomAppId(\"water\")",
     "SubAppDataHelper.GetAppId()"},
    {"the welcome screen", "AutoWelcome.SetEnterMode(AutoWelcome.EnterMode.Disabled)",
     "AutoWelcome.SetEnterMode(AutoWelcome.EnterMode.Disabled)", "AutoWelcome.CheckDisabled()"},
    {"the options of the welcome screen", "AutoWelcome.ConfigureWelcomeOptions(it => it.noWelcomeUI = true)",
     "AutoWelcome.ConfigureWelcomeOptions(it => it.noWelcomeUI = true)", "HasWelcome()"},
    {"the texts", "LocalizationManager.Init(new Texts(\"toys\"))", "LocalizationManager.Init(new Texts(\"water\"))",
     "LocalizationManager.GetText(\"id\")"},
    {"a list", "LMJsonSerializer.CustomSerializers.Clear()", "LMJsonSerializer.CustomSerializers.RemoveAll(_ => true)",
     "LMJson.Serialize(new Color(1, 0, 0, 1))"},
    {"the names of layers", "LayerNames.Set(8, \"toys\")", "LayerNames.Set(9, \"water\")",
     "Find(\"toys\") + Find(\"water\")"},
    {"the kinds of checksum", "ChecksumVerifyRegistry.Purge()",
     "ChecksumVerifyRegistry.Register(\"sum\", typeof(ChecksumVerifierMD5))",
     "(ChecksumVerifyRegistry.GetVerifier(\"md5\") != null) + \" \" + (ChecksumVerifyRegistry.GetVerifier(\"sum\") != "
     "null)"},
    {"a service", "Scene.SetInstance((Scene.ISceneGoBackManager)null)",
     "Scene.SetInstance((Scene.ISceneGoBackManager)null)", "Scene.GoBackManager"},
    {"a rule that is removed", "SubAppSystem.Configure(it => it.SetSubAppLoader(null))",
     "SubAppSystem.IOC.Remove(typeof(ISubAppLoader))", "SubAppSystem.IOC.Resolve(typeof(ISubAppLoader))"},
    {"a rule that is changed",
     "SubAppSystem.IOC.Get(typeof(ISubAppManager)).HardReset().ToSingleInstance(new StandaloneSubAppManager())",
     "SubAppSystem.IOC.Get(typeof(ISubAppManager)).HardReset().ToSingleInstance(new StandaloneSubAppManager())",
     "SubAppSystem.Manager"},
};

std::string GameCode() {
  std::string code = R"(
using System;
using App.Main;
using Engine;
using Lumora.Corla;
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
  static bool HasWelcome() {
    bool has = false;
    AutoWelcome.ConfigureWelcomeOptions(it => has = !it.noWelcomeUI);
    return has;
  }
)";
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
      MainThread::RunPosted();
      return onlooker.Call("Game", fmt::format("State{}", i)).ToText().String();
    };
    const auto play = [&](const char* deed) {
      auto game = std::make_unique<Guest>(code);
      game->Call("Game", fmt::format("{}{}", deed, i));
      return game;
    };
    const std::string before = state();
    std::string alone[2];
    for (const bool isSecond : {false, true}) {
      const auto game = play(isSecond ? "Second" : "First");
      alone[isSecond] = state();
      EXPECT_NE(alone[isSecond], before);
    }
    for (const bool secondEndsFirst : {false, true}) {
      std::unique_ptr<Guest> games[] = {play("First"), play("Second")};
      games[secondEndsFirst].reset();
      EXPECT_EQ(state(), alone[!secondEndsFirst]) << "what the other one has set doesn't hold any more";
      games[!secondEndsFirst].reset();
      EXPECT_EQ(state(), before);
    }
  }
}

}  // namespace
}  // namespace App::Launcher
