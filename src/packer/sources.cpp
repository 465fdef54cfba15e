#include "packer/sources.h"

#include <execution>
#include <regex>

#include "engine/content/asset_format.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "packer/edges.h"
#include "packer/game_file.h"
#include "packer/models.h"
#include "packer/process.h"

namespace Packer {
namespace {

using Engine::AssetFormat;
using Engine::Bytes;

struct Source {
  std::string path;  // as seen from the folder
  Files made;        // by their paths there
};

std::string WithoutEnding(const std::string& path) { return path.substr(0, path.rfind('.')); }
std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

/// Runs a tool that writes one file. `line` finds where in the source it stopped, in what it says then.
Bytes Make(const std::string& folder, const Source& source, const std::string& name, std::vector<std::string> command,
           const char* line, Mistakes& mistakes) {
  const Engine::TemporaryFolder temporary;
  const std::string target = (temporary / name).String();
  std::ranges::replace(command, std::string("OUT"), target);
  const std::string path = folder + "/" + source.path;
  const ProcessResult result = RunProcess(command, path.substr(0, path.rfind('/')));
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

/// "languages/en/title.png" is "en_title.png" to code.
std::string KeyOf(const std::string& path) {
  constexpr std::string_view kLanguages = "languages/";
  const size_t end = path.find('/', kLanguages.size());
  if (!path.starts_with(kLanguages) || end == path.npos) return path;
  return path.substr(kLanguages.size(), end - kLanguages.size()) + "_" + path.substr(end + 1);
}

/// "bell.wav.py" makes a "bell.wav"; "tool.py" makes nothing.
bool IsScript(const std::string& path) {
  return AssetFormat::HasEnding(path, ".py") && NameOf(WithoutEnding(path)).find('.') != path.npos;
}

void Convert(const std::string& folder, Source& source, Mistakes& mistakes) {
  const std::string& path = source.path;
  const std::string stem = WithoutEnding(path), name = NameOf(stem);
  auto is = [&](const char* ending) { return AssetFormat::HasEnding(path, ending); };
  const std::string argument = "./" + NameOf(path);  // a name such as "-x.svg" alone would be an option
  if (is(".svg")) {
    const Engine::Bytes png = Make(folder, source, name + ".png", {"rsvg-convert", "--output", "OUT", argument},
                                   R"(on line (\d+) column)", mistakes);
    source.made[stem + ".png"] = png ? SpreadColors(png) : nullptr;
  } else if (IsScript(path)) {
    source.made[stem] = Make(folder, source, name, {"python3", "-B", argument, "OUT"}, R"(, line (\d+))", mistakes);
  } else if (is(".py")) {
    // What the scripts share isn't packed.
  } else if (is(".glb") || is(".gltf")) {
    source.made[stem + ".mesh"] = nullptr;  // unless an error comes first
    source.made[stem + ".template"] = nullptr;
    source.made = ReadModel(folder + "/" + path, KeyOf(stem));
  } else {
    source.made[path] = Engine::Files::ReadAll(folder + "/" + path);
  }
}

/// For a file that nothing can show or play, the endings of those that can be; empty for all others.
std::string_view ReadableInsteadOf(const std::string& path) {
  static const std::pair<std::vector<std::string_view>, std::string_view> kUnreadable[] = {
      {{".webp", ".gif", ".bmp", ".tga", ".tif", ".tiff", ".heic", ".avif", ".psd", ".jfif"}, ".png or .jpg"},
      {{".m4a", ".aac", ".opus", ".wma", ".amr"}, ".ogg, .mp3 or .wav"},
      {{".fbx", ".obj", ".dae", ".blend"}, ".glb"}};
  for (const auto& [endings, readable] : kUnreadable) {
    for (const std::string_view ending : endings) {
      if (AssetFormat::HasEnding(path, ending)) return readable;
    }
  }
  return {};
}

/// Whether the file is hidden, or left behind by an editor or a file manager.
bool IsLeftOut(const std::string& path) {
  return path.starts_with('.') || path.find("/.") != path.npos || path.ends_with('~') || NameOf(path) == "Thumbs.db" ||
         NameOf(path) == "desktop.ini";
}

}  // namespace

Sources Sources::Read(const std::string& folder, const std::string& except, Mistakes& mistakes) {
  constexpr std::string_view kPlain = "files/", kServed = "server/";
  Sources sources;
  std::vector<Source> found;
  for (const Engine::Files::Entry& entry : Engine::Files::List(folder, true)) {
    const std::string path = entry.path.String().substr(folder.size() + 1);
    if (entry.isDirectory || IsLeftOut(path) || path == GameFile::kName) continue;
    if (Engine::Files::IsInside(entry.path, except)) continue;
    const bool isPlain = path.starts_with(kPlain) && !AssetFormat::HasEnding(path, ".py");
    if (isPlain) sources.plain[path.substr(kPlain.size())] = Engine::Files::ReadAll(entry.path);
    else if (AssetFormat::HasEnding(path, ".cs"))
      (path.starts_with(kDaemon) ? sources.daemonCode : sources.code).push_back(path);
    else found.push_back({path, {}});
  }

  std::for_each(std::execution::par, found.begin(), found.end(), [&](Source& source) {
    try {
      Convert(folder, source, mistakes);
    } catch (...) {
      mistakes.Add(source.path, 0, Engine::CurrentError()->Message().View());
    }
  });
  std::map<std::string, Sources::Asset> settings;  // what models say of their pictures; the author's own come first
  for (Source& source : found) {
    if (const std::string_view readable = ReadableInsteadOf(source.path); !readable.empty()) {
      mistakes.Warn(source.path, fmt::format("This kind of file can't be read. Save it as {}.", readable));
    }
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
      const auto [place, isNew] = sources.assets.try_emplace(KeyOf(path), Asset{source.path, std::move(content)});
      if (!isNew) mistakes.Add(source.path, 0, fmt::format("{} makes the same {}.", place->second.source, path));
    }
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
