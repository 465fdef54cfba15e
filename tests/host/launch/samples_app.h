/*
 * Gives tests a whole shelf with real sample games, and a way to measure what the process holds.
 * The constructor of SamplesApp packs the samples, serves them from a local server, starts the app
 * and installs the games, all before it returns. Visit then opens one and comes back to a settled
 * shelf, so that Held::Now before and after can be compared.
 */
#pragma once

#include <filesystem>

#include <epoxy/gl.h>

#include "engine/gpu/device.h"
#include "engine/scene/scene.h"
#include "host/assets/loaders/url_loader.h"
#include "host/launch/starting_app.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "packer/pack.h"
#include "support/web_server.h"

namespace App::Launcher {

/// What the process holds at a moment.
struct Held {
  int64_t graphics = 0;  ///< Objects of the graphics device, of all kinds.
  int64_t files = 0;
  int64_t threads = 0;
  /// In all scenes, and those that survive loads. Idle sound sources don't count: as many stay as have ever played at once.
  int64_t objects = 0;
  // Compares all four counts, so one leaked file or thread is enough to make two moments unequal.
  bool operator==(const Held&) const = default;

  static Held Now() {
    // The glIs calls below need a current context, so the device has to be started first.
    Gpu::Start();
    Held held;
    // OpenGL can't list its objects, so names 1 to 19,999 are tried one by one. Kinds have
    // separate names: a texture 3 and a buffer 3 count as two. A name that was reserved but never
    // bound doesn't count.
    for (GLuint name = 1; name < 20'000; ++name) {
      for (const GLboolean is : {glIsTexture(name), glIsBuffer(name), glIsFramebuffer(name), glIsRenderbuffer(name),
                                 glIsVertexArray(name), glIsProgram(name), glIsShader(name), glIsSampler(name)}) {
        held.graphics += is;
      }
    }
    const auto entries = [](const char* folder) {
      return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
    };
    // Listing this folder opens a descriptor that is listed as well. It is there in each
    // measurement and so cancels out in a comparison.
    held.files = entries("/proc/self/fd");
    held.threads = entries("/proc/self/task");
    // A transform stands for its object. Those directly below the pool of sound sources are left
    // out.
    held.objects = std::ranges::count_if(Engine::Scene::FindComponents<Transform>(true), [](const auto& each) {
      return !each->Parent() || each->Parent()->Name() != "[AudioMasterGlobalPool]";
    });
    return held;
  }
  friend std::ostream& operator<<(std::ostream& out, const Held& held) {
    return out << held.graphics << " graphics objects, " << held.files << " files, " << held.threads << " threads, "
               << held.objects << " scene objects";
  }
};

/// The shelf of `content/samples`, and some of its games in the device's folder. They were downloaded from a server that has
/// gone since.
class SamplesApp {
 public:
  explicit SamplesApp(std::vector<std::string> games) : _games(std::move(games)) {
    const TemporaryFolder work;
    PackageFiles files;
    // The built-in files come first because their archive is the package that the samples are
    // packed against.
    Packer::PackBuiltIn("content/builtin", (work / "builtin").String());
    AddFolder(files, (work / "builtin").String(), "assets/builtin/");
    const std::string package = (work / "base.apk").String();
    MakeArchive(package, files);
    // The app that starts has the others already.
    std::erase_if(files, [](const auto& file) { return !file.first.View().ends_with(".png"); });
    const std::string main = Pack("main", work / "main", package);
    for (const std::string& game : _games) Pack(game, work / "offer", package);
    AddFolder(files, main, "assets/app-launch/");

    // Lives until the end of the constructor, so each download has to be finished in here. Later
    // requests to its address fail, which tests may rely on.
    auto server = std::make_unique<WebServer>();
    // Set before the app is made, so that the app finds the address from its start.
    setenv("NIMBRA_PACKAGE_SERVER", server->Url("").String().c_str(), 1);
    for (const Files::Entry& entry : Files::List(work / "offer", true)) {
      if (entry.isDirectory) continue;
      // Only the folder is cut off and the slash stays: "/tmp/a/offer/x/y" is served as "/x/y".
      server->Serve(entry.path.View().substr((work / "offer").Length()), {.body = ViewOf(Files::ReadAll(entry.path))});
    }

    _app = std::make_unique<StartingApp>("project_code = sample\ncode_name = main", std::move(files));
    _app->Start("__Launch__");
    EXPECT_TRUE(StartingApp::Plays("main")) << testing::PrintToString(_app->console.Take());
    for (const std::string& game : _games) {
      // A download can be asked for only when the catalog knows the game, so its entry is awaited
      // first.
      EXPECT_TRUE(
          StartingApp::FramesUntil([&] { return SubAppDataService::Current()->GetData(Text(game)) != nullptr; }));
      SubAppSystem::Download(game);
      EXPECT_TRUE(StartingApp::FramesUntil([&] { return SubAppSystem::IsInstalled(game); })) << game;
    }
    WaitForCovers();
  }

  /// Opens the game, plays for a moment, and comes back with the device's back key.
  void Visit(const std::string& game) {
    SubAppSystem::Launch(game);
    EXPECT_TRUE(StartingApp::Plays(game)) << testing::PrintToString(_app->console.Take());
    // Three seconds of play, so that the game can load and start what it has.
    for (int i = 0; i < 30; ++i) Frame::Step(0.1f);
    StartingApp::Press(Key::Escape);
    EXPECT_TRUE(StartingApp::Plays("main")) << testing::PrintToString(_app->console.Take());
    WaitForCovers();
  }
  ConsoleLines& Console() { return _app->console; }

 private:
  static std::string Pack(const std::string& sample, const Text& out, const std::string& package) {
    const Packer::Outcome outcome = Packer::Pack(
        {.folder = "content/samples/" + sample,
         .out = out.String(),
         .reference = ReferencePath(),
         .package = package,
         .with = {"content/hotfix"},
         .project = "sample"});
    EXPECT_TRUE(outcome.mistakes.empty()) << testing::PrintToString(outcome.mistakes);
    return outcome.game;
  }
  static void AddFolder(PackageFiles& files, const std::string& folder, const std::string& name) {
    for (const Files::Entry& entry : Files::List(folder, true)) {
      if (entry.isDirectory) continue;
      // The 1 skips the slash after the folder: "icons/a.png" in it becomes
      // "assets/builtin/icons/a.png". The folder must therefore come without a slash at its end.
      files.emplace_back(
          name + std::string(entry.path.View().substr(folder.size() + 1)), ViewOf(Files::ReadAll(entry.path)));
    }
  }
  void WaitForCovers() const {
    EXPECT_TRUE(StartingApp::FramesUntil([&] {
      const auto covers = Engine::Scene::FindComponents<Lumora::Nimbra::Loaders::UrlLoader>();
      // One cover for each game is expected; the count keeps all_of from being true for a shelf
      // that has no covers yet. IsDone is awaited, not success.
      return covers.size() == _games.size() &&
             std::ranges::all_of(covers, [](const auto& cover) { return cover->IsDone; });
    }));
    // One more second lets the shelf come to rest before someone measures or touches it.
    for (int i = 0; i < 10; ++i) Frame::Step(0.1f);
  }

  std::vector<std::string> _games;
  std::unique_ptr<StartingApp> _app;
};

}  // namespace App::Launcher
