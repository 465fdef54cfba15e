#include "packer/sources.h"

#include <execution>
#include <filesystem>
#include <regex>

#include <fmt/ranges.h>

#include "engine/content/asset_format.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "host/assets/language_candidates.h"
#include "packer/edges.h"
#include "packer/game_file.h"
#include "packer/models.h"
#include "packer/offer.h"
#include "packer/paths.h"
#include "packer/process.h"

namespace Packer {
namespace {

using Engine::AssetFormat;
using Engine::Bytes;

constexpr std::string_view kPlain = "files/";

struct Source {
  std::string file;             // on the disk
  std::string path;             // as seen from the folder
  Files made;                   // by their paths there
  std::set<std::string> parts;  // the paths of other files that it reads
};

std::string WithoutEnding(const std::string& path) { return path.substr(0, path.rfind('.')); }
std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

/// Runs a tool that writes one file. `line` finds where in the source it stopped, in what it says then.
Bytes Make(const Source& source, const std::string& name, std::vector<std::string> command, const char* line,
           Mistakes& mistakes) {
  const Engine::TemporaryFolder temporary;
  const std::string target = (temporary / name).String();
  std::ranges::replace(command, std::string("OUT"), target);
  const ProcessResult result = RunProcess(command, source.file.substr(0, source.file.rfind('/')));
  if (result.exitCode == 0 && Engine::Files::FileExists(target)) return Engine::Files::ReadAll(target);

  std::string said = result.output.substr(0, result.output.find_last_not_of('\n') + 1);
  const std::regex pattern(line);
  int64_t place = 0;
  for (std::sregex_iterator found(said.begin(), said.end(), pattern), end; found != end; ++found)
    place = std::stoll((*found)[1]);
  said = said.substr(said.rfind('\n') + 1);
  mistakes.Add(source.path, place, said.empty() ? fmt::format("It made no {}.", name) : said);
  return nullptr;
}

/// "bell.wav.py" makes a "bell.wav"; "tool.py" makes nothing.
bool IsScript(const std::string& path) {
  return AssetFormat::HasEnding(path, ".py") && NameOf(WithoutEnding(path)).find('.') != path.npos;
}

void Convert(Source& source, Mistakes& mistakes) {
  const std::string& path = source.path;
  const std::string stem = WithoutEnding(path), name = NameOf(stem);
  auto is = [&](const char* ending) { return AssetFormat::HasEnding(path, ending); };
  const std::string argument = "./" + NameOf(source.file);  // a name such as "-x.svg" alone would be an option
  if (is(".svg")) {
    const Engine::Bytes png =
        Make(source, name + ".png", {"rsvg-convert", "--output", "OUT", argument}, R"(on line (\d+) column)", mistakes);
    source.made[stem + ".png"] = png ? SpreadColors(png) : nullptr;
  } else if (IsScript(path)) {
    source.made[stem] = Make(source, name, {"python3", "-B", argument, "OUT"}, R"(, line (\d+))", mistakes);
  } else if (is(".py")) {
    // What the scripts share isn't packed.
  } else if (is(".glb") || is(".gltf")) {
    source.made[stem + ".mesh"] = nullptr;  // unless an error comes first
    source.made[stem + ".template"] = nullptr;
    source.made = ReadModel(source.file, stem);
    source.parts = PartsOfModel(source.file, path);
  } else {
    source.made[path] = Engine::Files::ReadAll(source.file);
  }
}

/// For a file that no game can use where it lies, what its author can do; empty for all others.
std::string_view AdviceOn(const std::string& path) {
  static const std::pair<std::vector<std::string_view>, std::string_view> kUseless[] = {
      {{".webp", ".gif", ".bmp", ".tga", ".tif", ".tiff", ".heic", ".avif", ".psd", ".jfif"},
       "This kind of file can't be read. Save it as .png or .jpg."},
      {{".m4a", ".aac", ".opus", ".wma", ".amr"}, "This kind of file can't be read. Save it as .ogg, .mp3 or .wav."},
      {{".fbx", ".obj", ".dae", ".blend"}, "This kind of file can't be read. Save it as .glb."},
      {{".mp4", ".webm", ".mov", ".m4v"}, "A film can't be played from here. Put it into files/video/default."},
      {{".dll"}, "No code in it can be used. Libraries come as C#."}};
  for (const auto& [endings, advice] : kUseless) {
    for (const std::string_view ending : endings) {
      if (AssetFormat::HasEnding(path, ending)) return advice;
    }
  }
  return {};
}

/// Whether the file is hidden, or left behind by an editor or a file manager.
bool IsLeftOut(const std::string& path) {
  constexpr std::string_view kNames[] = {"Thumbs.db", "desktop.ini"};
  constexpr std::string_view kEndings[] = {"~", ".csproj", ".csproj.user", ".sln", ".slnx"};
  return path.starts_with('.') || path.find("/.") != path.npos ||
         std::ranges::find(kNames, NameOf(path)) != std::end(kNames) ||
         std::ranges::any_of(kEndings, [&](std::string_view ending) { return path.ends_with(ending); });
}

/// The folders with what C# editors have built, which lie beside a project, and those into which games were packed.
std::vector<std::string> BuildFolders(const std::string& folder, const std::vector<Engine::Files::Entry>& entries) {
  std::vector<std::string> folders;
  for (const Engine::Files::Entry& entry : entries) {
    const std::string_view path = entry.path;
    const size_t offer = path.rfind(Offer::kReply);
    if (offer != path.npos && offer > folder.size() + 1) folders.emplace_back(path.substr(0, offer));
    if (!path.ends_with(".csproj")) continue;
    for (const char* name : {"bin/", "obj/"})
      folders.push_back(fmt::format("{}{}", path.substr(0, path.rfind('/') + 1), name));
  }
  return folders;
}

/// "languages/zh_CN" would never be used.
void CheckLanguage(const std::string& path, Mistakes& mistakes) {
  const size_t begin = kLanguages.size(), end = path.find('/', begin);
  if (!path.starts_with(kLanguages) || end == path.npos) return;
  std::vector<std::string_view> known;
  for (const std::string_view prefix : Lumora::Nimbra::Assets::LanguageCandidates::Languages())
    known.push_back(prefix.substr(0, prefix.size() - 1));  // without its "_"
  if (std::ranges::find(known, path.substr(begin, end - begin)) == known.end())
    mistakes.Add(path.substr(0, end), 0, fmt::format("Devices speak none but {}.", fmt::join(known, ", ")));
}

/// Leaves out the files of which models were made, but for those that a text of the game names, such as the pictures of
/// materials.
void LeaveOut(const std::set<std::string>& parts, Sources& sources, const std::string& folder) {
  if (parts.empty()) return;
  std::vector<std::string> texts;
  const auto add = [&](const Bytes& file) {
    const std::string_view text = Engine::ViewOf(file);
    if (text.find('\0') != text.npos) return;  // pictures, sounds and films have zeros
    const Json document = Json::parse(text, nullptr, false);
    texts.emplace_back(document.is_discarded() ? text : document.dump());  // which writes "\u00fc" as "ü"
  };
  const std::string game = fmt::format("{}/{}", folder, GameFile::kName);
  if (Engine::Files::FileExists(game)) add(Engine::Files::ReadAll(game));
  for (const std::string& file : sources.code) add(Engine::Files::ReadAll(folder + "/" + file));
  for (const auto& [key, asset] : sources.assets) add(asset.content);
  for (const auto& [path, content] : sources.plain) add(content);
  std::erase_if(sources.assets, [&](const auto& asset) {
    const std::string& key = asset.first;
    if (!parts.contains(asset.second.source)) return false;
    const std::string name = AssetFormat::HasEnding(key, ".bin") ? key : WithoutEnding(key);  // as scenes name pictures
    const std::string quoted = Json(name).dump();  // JSON and C# write '"' as '\"'
    const std::string_view written = std::string_view(quoted).substr(1, quoted.length() - 2);
    return std::ranges::none_of(texts, [&](const std::string& text) { return text.find(written) != text.npos; });
  });
}

}  // namespace

std::vector<std::string> Sources::FilesIn(const std::string& folder, const std::string& except) {
  std::vector<std::string> files;
  const std::vector<Engine::Files::Entry> entries = Engine::Files::List(folder, true);
  const std::vector<std::string> built = BuildFolders(folder, entries);
  for (const Engine::Files::Entry& entry : entries) {
    const std::string file = entry.path.String(), name = file.substr(folder.size() + 1);
    if (entry.isDirectory || IsLeftOut(name) || Engine::Files::IsInside(entry.path, except)) continue;
    const auto holdsIt = [&](const std::string& other) { return file.starts_with(other); };
    if (std::ranges::any_of(built, holdsIt)) continue;
    std::error_code gone;
    if (std::filesystem::is_other(file, gone))  // to read a pipe would mean to wait for its writer
      throw Engine::IOException(fmt::format("{} is neither a file nor a folder.", file));
    files.push_back(name);
  }
  return files;
}

bool Sources::IsCode(std::string_view path) { return AssetFormat::HasEnding(path, ".cs") && !path.starts_with(kPlain); }

Sources Sources::Read(const std::string& folder, const std::string& except, Mistakes& mistakes) {
  constexpr std::string_view kServed = "server/";
  Sources sources;
  std::vector<Source> found;
  for (const std::string& name : FilesIn(folder, except)) {
    const std::string file = fmt::format("{}/{}", folder, name), path = Composed(name);
    if (path == GameFile::kName) continue;
    const bool isPlain = path.starts_with(kPlain) && !AssetFormat::HasEnding(path, ".py");
    if (isPlain) sources.plain[path.substr(kPlain.size())] = Engine::Files::ReadAll(file);
    else if (IsCode(path)) (path.starts_with(kDaemon) ? sources.daemonCode : sources.code).push_back(name);
    else found.push_back({file, path, {}, {}});
  }

  std::for_each(std::execution::par, found.begin(), found.end(), [&](Source& source) {
    try {
      CheckLanguage(source.path, mistakes);
      Convert(source, mistakes);
    } catch (...) {
      mistakes.Add(source.path, 0, Engine::CurrentError()->Message().View());
    }
  });
  std::map<std::string, Sources::Asset> settings;  // what models say of their pictures; the author's own come first
  std::set<std::string> parts;
  for (Source& source : found) {
    parts.merge(source.parts);
    if (const std::string_view advice = AdviceOn(source.path); !advice.empty() && !source.path.starts_with(kServed))
      mistakes.Warn(source.path, advice);
    for (auto& [path, content] : source.made) {
      if (path.starts_with(kPlain)) {
        sources.plain[path.substr(kPlain.size())] = std::move(content);
        continue;
      }
      if (path.starts_with(kServed)) {
        sources.served[path.substr(kServed.size())] = std::move(content);
        continue;
      }
      if (path.ends_with(".settings") && path != source.path) {
        settings.try_emplace(KeyOf(path), Asset{source.path, std::move(content)});
        continue;
      }
      if (path.find('[') != path.npos) {
        mistakes.Add(source.path, 0, "Its name can't contain \"[\", which stands before the name of a picture's part.");
        continue;
      }
      std::string key = KeyOf(path);
      if (AssetFormat::HasEnding(key, ".settings")) key = WithoutEnding(key) + ".settings";  // as pictures look for it
      const auto [place, isNew] = sources.assets.try_emplace(key, Asset{source.path, std::move(content)});
      if (!isNew) mistakes.Add(source.path, 0, fmt::format("{} makes the same {}.", place->second.source, path));
    }
  }
  LeaveOut(parts, sources, folder);
  for (auto& [key, asset] : settings) {  // A model of one language may show a picture that all of them share.
    const auto picture = sources.assets.find(WithoutEnding(key));
    if (picture != sources.assets.end()) asset.source = picture->second.source;
  }
  sources.assets.merge(settings);
  return sources;
}

std::string Sources::EndOfMissing(std::string_view key, const Engine::TypeInfo& type) const {
  for (const auto& [name, asset] : assets) {
    const bool isMeant = asset.source == key || Engine::Unicode::EqualsIgnoreCase(name, key);
    if (isMeant && AssetFormat::Find(name, type)) return fmt::format("; it is called {}.", name);
  }
  return ".";
}

}  // namespace Packer
