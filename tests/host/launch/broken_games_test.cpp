/*
 * Launches a row of mostly faulty games from one running shelf, and checks that the shelf plays
 * again after each and that the log holds just the expected errors. The games share one compiled
 * guest assembly; the package builder spoils the files of three, and the others differ by their
 * id. Reading the errors empties the console, so a round sees only its own lines.
 */
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/launch/starting_app.h"
#include "host/product/native/legacy_native_event_handler.h"

namespace App::Launcher {
namespace {

using testing::ElementsAreArray;
using testing::HasSubstr;

struct BrokenGame {
  // Also names the folder below subapp/ and decides which files are spoiled.
  const char* id;
  bool isShown;                      ///< Otherwise the shelf comes back by itself.
  // They are substrings, matched one to one and in order, so an empty list means that no error may
  // be logged.
  std::vector<const char*> records;  ///< What the log tells, from the start of the game to its end.
};

constexpr const char* kNoCode = "无法通过SubAppSystem加载名为：";
const BrokenGame kGames[] = {
    {"nocode", false, {"hotfix.dll.bytes\"上找不到子包程序集!", kNoCode, "BackButton is no component"}},
    {"damaged",
     false,
     {"Exception: The file is cut off.", "The file is cut off.", kNoCode, "BackButton is no component"}},
    {"run", false, {"Exception: run is broken"}},
    {"redirect", false, {"Exception: redirect is broken"}},
    {"constructor", false, {"Exception: constructor is broken"}},
    {"ready", false, {"Exception: ready is broken"}},
    {"truncated", false, {"Not a zip archive", "加载scenes/meadow.scene失败", "加载错误", "wasn't loaded"}},
    {"door", false, {"无效的Key： scenes/nowhere.scene", "加载错误： scenes/nowhere.scene", "wasn't loaded"}},
    {"assemble", true, {"Exception: assemble is broken"}},
    {"recursion", true, {"Exception: Operation caused a stack overflow."}},
    {"dispose", true, {"Exception: dispose is broken"}},
    {"cleanup", true, {"Exception: cleanup is broken"}},
    {"middleware", true, {}},
    {"unknown", true, {"程序集中没有对应场景的可执行代码: scenePath: \"scenes/meadow.scene\""}},
    {"listeners", true, {}},
    {"good", true, {}},
};

/// The shelf, and all games above as parts of the app package.
PackageFiles ShelfWithGames() {
  PackageFiles files = GameIn("app-launch", "main");
  const std::string code = CompileGuestFiles("tests/host/launch/Broken.cs content/hotfix/Buttons/*.cs");
  // Keeps the beginning of a file: of 1001 bytes the first 500 remain.
  const auto halfOf = [](std::string_view content) { return Text(content.substr(0, content.size() / 2)); };
  for (const BrokenGame& game : kGames) {
    const std::string_view id = game.id;
    for (auto& [name, content] : GameIn(fmt::format("subapp/{}", id), id, code)) {
      const bool isCode = name.View().ends_with(".dll.bytes"), isBundle = name.View().ends_with(".bundle");
      // Here the file is missing altogether, while the next line keeps it under its name with half
      // its content.
      if (isCode && id == "nocode") continue;
      if ((isCode && id == "damaged") || (isBundle && id == "truncated")) content = halfOf(content);
      files.emplace_back(name, content);
    }
  }
  return files;
}

/// Errors since the last call. The pictures of the loading view are missing in this package.
Lines Records(ConsoleLines& console) {
  Lines lines = console.Take();
  std::erase_if(lines, [](const std::string& line) {
    return line.starts_with("Info: ") || line.starts_with("Warning: ") || line.find("DefaultLoading/") != line.npos ||
           line == "Exception: test";  // the crash reporter tries itself five seconds after the start
  });
  return lines;
}

/// The native shell may ask for memory.
void ExpectCollection() {
  // Asks the cache in the domain of the current sub-app, so this must run while the game is still
  // open.
  const auto hasWaste = [] {
    const auto code = SubAppSystem::CurrentSubApp()->Domain()->ILDomain();
    return Brannock::ILReflectCache::Invoke(code->GetType("Game"), nullptr, "HasWaste").As<bool>();
  };
  // Without waste beforehand, its absence after the call would prove nothing.
  EXPECT_TRUE(hasWaste());
  Engine::App::MemoryIsShort()();
  EXPECT_FALSE(hasWaste());
}

TEST(BrokenGames, LeadBackToTheShelfAndLeaveARecord) {
  StartingApp app("code_name = main", ShelfWithGames());
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Plays("main"));
  // Drops what the start of the shelf logged, which would otherwise count against the first game.
  app.console.Take();
  for (const BrokenGame& game : kGames) {
    SubAppSystem::Launch(game.id);
    if (game.isShown) {
      ASSERT_TRUE(StartingApp::Plays(game.id)) << game.id << testing::PrintToString(app.console.Take());
      if (game.id == std::string_view("good")) ExpectCollection();
      StartingApp::Press(Key::Escape);
    }
    // A failure ends the whole test here, because the next game can only be launched from a shelf
    // that plays.
    ASSERT_TRUE(StartingApp::Plays("main")) << game.id << testing::PrintToString(app.console.Take());
    std::vector<testing::Matcher<std::string>> expected;
    for (const char* record : game.records) expected.emplace_back(HasSubstr(record));
    EXPECT_THAT(Records(app.console), ElementsAreArray(expected)) << game.id;
  }
}

}  // namespace
}  // namespace App::Launcher
