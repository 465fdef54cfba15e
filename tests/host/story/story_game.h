/*
 * Sets up a current sub-app named "story" whose hot code is C# compiled on the spot. The
 * constructor prepares the services, registers the domain and then makes the sub-app current; the
 * destructor takes the last two back in reverse order. Scene names are mapped to C# classes that
 * append to one static text, which Diary() drains by reflection. Complaints() drains the log
 * likewise, so a reading covers just what came after the one before.
 */
#pragma once

#include "engine/hot/guest.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/simple_scene_loader.h"
#include "host/scenes/switch_fixture.h"
#include "host/services/cast/bootstrapper.h"
#include "host/story/common/story_model.h"
#include "support/console_log.h"
#include "support/film.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

/// The sub-app "story", whose hot code has classes for the scenes "Map" and "Shop". Each writes down when it comes and goes.
struct StoryGame : Pivra::SwitchTest {
  StoryGame() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    Pivra::Scene::DefaultSwitchSceneAnimation();
    Pivra::Scene::SetInstance(std::make_shared<PackageLoader>());
    Brannock::HalvStartup::Run(std::make_shared<Brannock::HalvConfig>()).Wait();
    domain = Brannock::HalvDomain::RegisterAppDomain("story", Assembly());

    using namespace ::App::Main;
    subApp = std::make_shared<SubApp>("story", SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(), nullptr);
    subApp->SetDomain(domain);
    SubAppSystem::SetCurrentSubApp(subApp);
    StoryModel::AddTypeMapping("Map", "Pond");
    StoryModel::AddTypeMapping("Shop", "Market");
    // The source in Assembly() declares "Pond" and "Market" but no "Nobody", so this name leads to
    // a class that isn't written there.
    StoryModel::AddTypeMapping("Title", "Nobody");
  }
  // The sub-app stops being the current one before its domain goes, so the current sub-app never
  // points to an unregistered domain.
  ~StoryGame() override {
    ::App::Main::SubAppSystem::SetCurrentSubApp(nullptr);
    Brannock::HalvDomain::UnRegisterAppDomain(domain);
  }

  /// What the interactions have written since the last time.
  std::string Diary() const {
    // Take is static, hence no target. It empties the text as it returns it: "pond;left pond;"
    // comes once, and a second call in a row gives "".
    return Brannock::ILReflectCache::Invoke(domain->ILDomain()->GetType("Diary"), nullptr, "Take").ToText().String();
  }

  /// Puts a clip of so many pictures into the folder of the story's videos.
  static void PutClip(const Text& name, int pictures) {
    const std::string path = StoryModel::GetVideoPath(name).String();
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    // A link spares copying the film. Creating it throws if the path exists, so a name can be put
    // into the folder just once.
    std::filesystem::create_symlink(Film(fmt::format("--pictures {}", pictures)), path);
  }
  /// The warnings and errors of the log since the last time.
  std::vector<std::string> Complaints() {
    auto lines = console.Take();
    // The Info lines are already taken from the console here, so a later Take() won't bring them
    // back.
    std::erase_if(lines, [](const std::string& line) { return line.starts_with("Info: "); });
    return lines;
  }

  /// Takes every scene from the app package.
  struct PackageLoader : Pivra::Impl::Scene::Nimbra::SimpleSceneLoader {
    // The source that the caller asks for is ignored.
    Task<std::shared_ptr<Pivra::Scene::ISceneActivator>> Load(Text name, Pivra::Scene::LoadFrom,
                                                              LoadSceneMode mode) override {
      return SimpleSceneLoader::Load(name, Pivra::Scene::LoadFrom::BuiltIn, mode);
    }
  };

  static const Bytes& Assembly() {
    // A static local compiles the source on the first call, and later fixtures of the same process
    // share the result.
    static const Bytes assembly = BytesOf(CompileSource(
        R"(
using Brannock;
static class Diary {
  static string text = "";
  public static void Note(string line) => text += line + ";";
  static string Take() { string all = text; text = ""; return all; }
}
class Pond : SSubScene {
  protected override void OnAssemble() => Diary.Note("pond");
  protected override void OnDispose() => Diary.Note("left pond");
}
class Market : SSubScene {
  protected override void OnAssemble() => Diary.Note("market");
  protected override void OnDispose() => Diary.Note("left market");
})",
        "-target:library content/hotfix/*.cs content/hotfix/Brannock/*.cs " + ReferenceOption()));
    return assembly;
  }

  Brannock::HalvDomainPtr domain;
  ::App::Main::SubAppPtr subApp;
};

}  // namespace Lumora::Nimbra::Story
