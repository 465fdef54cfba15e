/*
 * Packs a game's folder into what the host app installs and what a web server offers. Pack reads
 * the sources and settings, compiles the code, checks scenes, classes and shaders, and builds the
 * bundles, while problems gather in one Mistakes object rather than ending the work at the first.
 * Only when there are none does Write touch the output folder, under a lock that lets several runs
 * share it. PackBuiltIn is the short way for assets without a game: it checks them in the same
 * manner but writes them as they are.
 */
#include "packer/pack.h"

#include <filesystem>
#include <regex>
#include <set>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/content/asset_archive.h"
#include "engine/content/stored_scene.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/gpu/texture.h"
#include "engine/hot/domain.h"
#include "host/launch/bundle/bundle_domain_loaders.h"
#include "host/launch/switching/vesko_kit.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "packer/assembly.h"
#include "packer/bundles.h"
#include "packer/hints.h"
#include "packer/offer.h"
#include "packer/shaders.h"
#include "packer/sources.h"

namespace Packer {
namespace {

namespace Disk = Engine::Files;
using App::Main::MainSubAppFolder;
using App::Main::VeskoKit;
using Engine::AssetFormat;
using Util = App::Main::SubAppManageUtil;

/// The folder's C# for one of the two assemblies, and what the folders given with it have for that.
Code CodeOf(const Order& order, std::vector<std::string> files, bool isDaemon) {
  for (const std::string& folder : order.with) {
    const std::string root = Disk::Canonical(folder).String();
    for (const std::string& path : Sources::FilesIn(root, order.out)) {
      // A file under the daemon's folder goes only to the daemon's assembly and any other only to
      // the game's, so the two calls never share one.
      if (Sources::IsCode(path) && path.starts_with(Sources::kDaemon) == isDaemon) files.push_back(root + "/" + path);
    }
  }
  return {.files = std::move(files), .reference = Disk::Canonical(order.reference).String()};
}

/// Tells the game's start-up code which scenes there are, so that it can stand in for missing classes.
std::string ListScenes(const Sources& sources) {
  // The class and its method are partial, so this is compiled together with the half that declares
  // AddScenes and calls it.
  std::string code =
      "static partial class HotfixStartup {"
      "static partial void AddScenes(System.Collections.Generic.ICollection<string> scenes) {";
  for (const auto& [key, asset] : sources.assets) {
    // Written as JSON, the key gets its quotes and escapes, which C# reads in the same way for
    // ordinary keys.
    if (AssetFormat::HasEnding(key, ".scene")) code += fmt::format("scenes.Add({});", Json(key).dump());
  }
  return code + "}}";
}

std::vector<std::string> TextsOf(const Code& code, const std::string& folder) {
  std::vector<std::string> texts;
  // Where a path is absolute, the / operator drops the folder in front of it. So files from other
  // folders can stand in the same list as the game's own.
  for (const std::string& file : code.files)
    texts.emplace_back(Engine::ViewOf(Disk::ReadAll((std::filesystem::path(folder) / file).string())));
  return texts;
}

/// Warns of a class that should drive the scene with its name, while there is none. One that the game's code hands on, as
/// in `typeof(Oven)`, `Drive<Oven>()` or `"Bakery.Oven"`, may have been given another scene.
void CheckSceneClasses(Engine::Hot::Domain& domain, const std::vector<std::string>& code, const Sources& sources,
                       std::vector<std::string>& warnings) {
  const Engine::TypeInfo* base = domain.GetType("Brannock.SScene");
  const std::vector<const Engine::TypeInfo*> types = domain.LoadedTypes();
  for (const Engine::TypeInfo* type : types) {
    // Without the base class in the domain there is nothing to compare with, and no type is
    // checked. Abstract classes can't drive a scene themselves.
    if (!base || !base->Accepts(*type) || type->isAbstract) continue;
    const std::string scene = fmt::format("{}.scene", type->Name());
    // The name must follow a dot, a colon or an opening sign and be followed by a closing one.
    // Therefore neither the declaration "class Oven : SScene" nor a constructor "Oven()" counts as
    // a use of Oven.
    const std::regex use(fmt::format(R"-(([.:]|[<(,="]\s*){}\s*[>),;"])-", type->Name()));
    const auto isScene = [&](const auto& asset) {
      // Only the last part of the key counts, in any case of letters: "rooms/oven.scene" belongs
      // to the class Oven.
      return Engine::Unicode::EqualsIgnoreCase(asset.first.substr(asset.first.rfind('/') + 1), scene);
    };
    const bool isUsed =
        std::ranges::any_of(sources.assets, isScene) ||
        std::ranges::any_of(types, [&](const Engine::TypeInfo* other) { return other->Base() == type; }) ||
        std::ranges::any_of(code, [&](const std::string& text) { return std::regex_search(text, use); });
    if (!isUsed) warnings.push_back(fmt::format("{} drives no scene: there is no {}.", type->FullName(), scene));
  }
}

/// The classes that this code would make if it compiled, with and without their namespaces. Each may lie in any that
/// begins before it.
std::set<std::string> ClassesIn(const std::vector<std::string>& code) {
  // This searches plain text and doesn't parse it, so a word after "class" in a comment is found
  // as well. The result may hold too many names.
  static const std::regex kNames(R"(\b(namespace|class)\s+([\w.]+))");
  std::set<std::string> classes;
  for (const std::string& text : code) {
    std::string space;
    std::vector<std::string> before;
    for (std::sregex_iterator found(text.begin(), text.end(), kNames), end; found != end; ++found) {
      if ((*found)[1] == "namespace") space = (*found)[2].str() + ".";
      else {
        const std::string name = (*found)[2];
        // Without counting braces nobody knows which class encloses which, so each earlier one in
        // the same file is tried. In namespace Bakery, Oven and then Door give, among others,
        // "Door", "Bakery.Door", "Oven+Door" and "Bakery.Oven+Door".
        for (const std::string& outer : before) classes.insert(outer + "+" + name);
        for (const std::string& own : {name, space + name}) {
          classes.insert(own);
          before.push_back(own);
        }
      }
    }
  }
  return classes;
}

/// Scenes that aren't named otherwise, and their keys as far as they are.
void CompleteEntries(GameFile& game, const Sources& sources, Mistakes& mistakes) {
  // Entries that the author has named are only checked, and a wrong one is reported with its line
  // in the game file.
  for (const Json& entry : game.entries) {
    const std::string key = entry["resKey"];
    if (!AssetFormat::HasEnding(key, ".scene") || !sources.assets.contains(key)) {
      mistakes.Add(
          GameFile::kName, game.LineOf(key),
          fmt::format("There is no scene {}{}", key, sources.EndOfMissing(key, Engine::TypeOf<Engine::StoredScene>())));
    }
  }
  if (!game.cover.empty() && !sources.assets.contains(game.cover)) {
    mistakes.Add(GameFile::kName, game.LineOf(game.cover),
                 fmt::format("There is no picture {}{}", game.cover,
                             sources.EndOfMissing(game.cover, Engine::TypeOf<Engine::Texture>())));
  }
  // The author's own list is left as it is. Scenes are collected only where there is none.
  if (!game.entries.empty()) return;
  // The game begins with the first one. Some tablets lack those of languages and segments.
  for (const bool isEverywhere : {true, false}) {
    for (const auto& [key, asset] : sources.assets) {
      // The first round takes the scenes that don't come apart from the main bundle, and the
      // second takes the rest. Each scene is therefore added exactly once.
      if (!AssetFormat::HasEnding(key, ".scene") || ComesApart(key, asset) == isEverywhere) continue;
      const size_t name = key.rfind('/') + 1;
      // The label is the bare file name: "rooms/Kitchen.scene" becomes "Kitchen".
      game.entries.push_back({{"label", key.substr(name, key.rfind('.') - name)}, {"resKey", key}});
    }
  }
  if (game.entries.empty()) mistakes.Add("", 0, "There is no scene with which the game could begin.");
}

/// A game that asks for the stock pipeline has settings for good, average and poor devices. The author's own come first.
void AddPipelines(const GameFile& game, Sources& sources) {
  static constexpr std::pair<const char*, std::string_view> kSettings[] = {
      {VeskoKit::HIGHT_PATH, R"("shadowResolution": 2048, "shadowDistance": 60, "samples": 4)"},
      {VeskoKit::MEDIUM_PATH, R"("shadowResolution": 1024, "shadowDistance": 40, "mostLamps": 4)"},
      {VeskoKit::LOW_PATH, R"("sunCastsShadows": false, "mostLamps": 2, "renderScale": 0.75)"}};
  // The option may be the text "1" or the number 1. With anything else, or without it, no settings
  // are added.
  const auto option = game.launchOptions.find("use_urp");
  if (option == game.launchOptions.end() || (*option != "1" && *option != 1)) return;
  for (const auto& [key, settings] : kSettings) {
    const std::string text = fmt::format(
        R"({{"type": "Engine.ForwardPipelineSettings", "renderer": "Pipeline/Forward.asset", {}}})", settings);
    // An asset that already has this key stays untouched, because try_emplace adds only what is
    // missing.
    sources.assets.try_emplace(key, Sources::Asset{GameFile::kName, Engine::BytesOf(text)});
  }
}

void WriteAll(const std::string& folder, const Files& files) {
  for (const auto& [name, content] : files) {
    const std::string path = folder + "/" + name;
    Disk::CreateParent(path);
    Disk::WriteAll(path, content.Span());
  }
}

/// Several games may be packed into one folder at a time. Each is written there while no other is.
class Turn {
 public:
  explicit Turn(const std::string& folder) {
    Disk::CreateDirectories(folder);
    _folder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // This waits until any other process has let go of the folder. The lock belongs to the open
    // descriptor, so closing that in the destructor releases it.
    flock(_folder, LOCK_EX);
  }
  // A copy would close the same descriptor a second time.
  Turn(const Turn&) = delete;
  ~Turn() { close(_folder); }

 private:
  int _folder;
};

/// The offer's list of games with this one in it. The others would be lost with a list that somebody has broken.
std::string ListGame(const std::string& reply, const Json& entry) {
  // With no list on the disk yet, the empty content makes Reply begin a new one.
  const Engine::Bytes earlier = Disk::FileExists(reply) ? Disk::ReadAll(reply) : Engine::Bytes(size_t{0});
  try {
    return Offer::Reply(Engine::ViewOf(earlier), entry);
  } catch (const Json::exception&) {
    throw Engine::InvalidOperationException(
        fmt::format("{} is no list of games. Mend it, or delete it and pack all games again.", reply));
  }
}

// The archives need nothing from the output folder, so they are made before the lock is taken.
// Everything that reads or changes the folder comes after it.
std::string Write(const Order& order, const GameFile& game, const Sources& sources, const Files& folder) {
  Files covers;
  if (!game.cover.empty()) covers[game.cover] = sources.assets.at(game.cover).content;
  Json entry;
  const Offer offer{order.url, order.project};
  const Files archives = offer.Make(game, folder, covers, entry);

  const Turn turn(order.out);
  // The list is read under the lock, or a game that another run adds meanwhile would be lost. It
  // is also made before any game files are replaced, so a broken list stops the work while the
  // earlier game is still intact.
  const std::string list = ListGame(fmt::format("{}/{}", order.out, Offer::kReply), entry);
  const std::string target =
      game.id == MainSubAppFolder::SUBAPP_ID
          ? fmt::format("{}/{}", order.out, MainSubAppFolder::FOLDER_NAME)
          : fmt::format("{}/{}/{}", order.out, Util::SUB_APP_FOLDER_NAME, game.id);
  const std::string fresh = order.out + "/.new";
  // An interrupted run may have left files here, which would otherwise end up in this game.
  Disk::DeleteTree(fresh);
  WriteAll(fresh, folder);
  Disk::CreateParent(target);
  // The new files are written completely beside the old ones and only then take their place. A
  // failure while writing leaves the earlier game as it was.
  Disk::Move(fresh, target, true);

  WriteAll(order.out, archives);
  WriteAll(order.out + "/archives/" + game.id, sources.served);
  // The list comes last, so that it never names an archive that hasn't been written yet.
  WriteAll(order.out, {{Offer::kReply, Engine::BytesOf(list)}});
  return target;
}

}  // namespace

Outcome Pack(const Order& order) {
  const std::string& folder = order.folder;
  // Write replaces whole folders below the output folder, so the sources must not lie in there.
  if (Disk::IsInside(folder, order.out)) {
    throw Engine::ArgumentException(fmt::format("{} holds the game itself. Pack it into another folder.", order.out));
  }
  if (!order.package.empty()) Engine::AssetArchives::SetPackage(order.package);
  Outcome outcome;
  Mistakes mistakes(folder);
  Sources sources = Sources::Read(folder, order.out, mistakes);
  GameFile game = GameFile::Read(folder, mistakes);
  // The settings have to be among the assets before the bundles are made, or they would be missing
  // from them.
  AddPipelines(game, sources);

  Files made = sources.plain;
  Code code = CodeOf(order, sources.code, false);
  if (!order.with.empty()) code.more = ListScenes(sources);
  const std::vector<std::string> written = TextsOf(code, folder);
  const Engine::Bytes assembly = Compile(code, folder, "hotfix", mistakes);
  Engine::Hot::Domain domain;
  // Without an assembly only the checks that need loaded types are left out. The rest still runs,
  // so that the author sees the other mistakes in the same go.
  if (assembly) {
    domain.Load(Engine::ViewOf(assembly));
    for (const Engine::Text& gap : domain.Check()) {
      const std::string warning = WithRemedy(gap.String());
      // Several gaps may lead to the same text, which is then shown once.
      if (std::ranges::find(outcome.warnings, warning) == outcome.warnings.end()) outcome.warnings.push_back(warning);
    }
    CheckSceneClasses(domain, written, sources, outcome.warnings);
  }
  made[Util::FILE_NAME_DLL] = assembly;
  const Code daemon = CodeOf(order, sources.daemonCode, true);
  // The main sub-app gets a daemon as soon as there is code for one, even if that comes only from
  // the additional folders. Any other game needs daemon code of its own.
  if (game.id == MainSubAppFolder::SUBAPP_ID ? !daemon.files.empty() : !sources.daemonCode.empty()) {
    made[App::Main::BundleDaemonAppDomainLoader::kFileName] = Compile(daemon, folder, "daemon", mistakes);
  }

  CompleteEntries(game, sources, mistakes);
  try {
    CheckShaders(sources, mistakes);
  } catch (const Engine::InvalidOperationException& error) {
    // Being unable to try the shaders is no mistake of the game, so it becomes a warning and
    // packing goes on.
    outcome.warnings.push_back(fmt::format("The shaders can't be tried here. {}", error.Message()));
  }
  // If the code didn't compile, no loaded types can tell which classes there are, and the names
  // found in its text are passed instead.
  made.merge(MakeBundles(game.id, sources, assembly ? std::set<std::string>() : ClassesIn(written), mistakes));
  outcome.warnings.insert(outcome.warnings.end(), mistakes.Warnings().begin(), mistakes.Warnings().end());
  // This has to follow CompleteEntries, which fills the list when the author gave none.
  made[Util::FILE_NAME_ENTRIES] = Engine::BytesOf(game.entries.dump(1));
  made[Util::FILE_NAME_LAUNCH_OPTIONS] = Engine::BytesOf(game.launchOptions.dump(1));
  made[Util::FILE_NAME_VERSION] = Engine::BytesOf(Json{{"version", game.version}, {"revision", game.revision}}.dump());
  // These point to types of the domain above, which lives until the function ends.
  const auto classes = assembly ? domain.LoadedTypes() : std::vector<const Engine::TypeInfo*>();
  for (const std::string& mistake : mistakes.Lines()) outcome.mistakes.push_back(WithNamespace(mistake, classes));
  // A single mistake means that nothing is written, and the outcome then names no game. Warnings
  // don't prevent it.
  if (outcome.mistakes.empty()) outcome.game = Write(order, game, sources, made);
  return outcome;
}

Outcome PackBuiltIn(const std::string& folder, const std::string& out) {
  Mistakes mistakes(folder);
  const Sources sources = Sources::Read(folder, out, mistakes);
  // The bundles themselves are dropped. They are made only for the mistakes that come to light on
  // the way.
  MakeBundles("builtin", sources, {}, mistakes);
  Outcome outcome{.mistakes = mistakes.Lines(), .game = out};
  if (!outcome.mistakes.empty()) return outcome;
  Files files;
  // Each asset is written under its own key with its content unchanged, and not as part of a
  // bundle.
  for (const auto& [key, asset] : sources.assets) files[key] = asset.content;
  WriteAll(out, files);
  return outcome;
}

}  // namespace Packer
