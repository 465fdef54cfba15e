/*
 * Sorts a game's assets into bundles by their keys, packs each bundle as a zip archive and
 * describes them all in a JSON catalog. The constructor of Bundler makes every archive first,
 * since a reference may lead into any of them. Make then checks the files, which also gathers what
 * files need of each other and what bundles need of each other. Only after that can it look for
 * circles and write the catalog. Mistakes in assets are collected rather than thrown, so one run
 * can report many.
 */
#include "packer/bundles.h"

#include "engine/content/asset_archive.h"
#include "engine/content/hot_classes.h"
#include "engine/content/stored_document.h"
#include "engine/core/numbers.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/texture.h"
#include "engine/scene/scene.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "packer/game_file.h"

namespace Packer {
namespace {

using namespace Engine;
using App::Main::SubAppPlaces;
using Util = App::Main::SubAppManageUtil;

// A bundle in two forms: `content` is what gets delivered, and `archive` reads a copy of it from
// the temporary folder. `needs` names other bundles and grows during the checks and in
// BringShaders, so it is complete only when the catalog is written.
struct PackedBundle {
  Bytes content;
  AssetArchivePtr archive;
  std::set<std::string> needs;
};

constexpr std::string_view kLanguageFolder = Util::LANGUAGE_FOLDER;

/// The name is a part of paths, on devices, too, and of the key "default[s$NAME]" by which servers know the segment.
bool IsSegmentName(std::string_view name) {
  // A slash needs no test here, because BundleOf cuts the name out from between two of them. The
  // ban on a leading dot also keeps out "..", which would lead to another folder.
  return !name.empty() && name[0] != '.' && name.find_first_of("[]$#%?\\~| ") == name.npos;
}

/// Languages and segments have archives of their own. The game has to open one that it had before its last update, until
/// the new one has come, so its catalog can't tell what is in them.
bool ComesApart(std::string_view bundle) { return bundle.starts_with("res#"); }

uint32_t ChecksumOf(const Bytes& content) {
  // The digest comes as hexadecimal digits, which are read back as a number: "000000ff" gives 255.
  const Text digits = Digest::Hex(Digest::Of(Digest::Kind::Crc32, content.Span()));
  return static_cast<uint32_t>(std::stoul(digits.String(), nullptr, 16));
}

// Chooses the bundle by the first rule that fits. "sounds/hit.wav" goes to "res/sounds.bundle" and
// "ball.png", which has no folder, to "res/game.bundle". For a language, the part of the key
// before the first underscore counts: "en_menu.png" goes to "en.bundle" in the folder of that
// language.
std::string BundleOf(const std::string& key, const Sources::Asset& asset) {
  // "languages/" has 10 characters, so the search begins behind it. A file that lies directly in
  // that folder belongs to no language and goes on to the rules below.
  if (asset.source.starts_with("languages/") && asset.source.find('/', 10) != std::string::npos) {
    const std::string language = key.substr(0, key.find('_'));
    return fmt::format("{}/{}.bundle", Util::LanguageFolders(language).front(), language);
  }
  const size_t folder = key.find('/');
  // In "segments/forest/tree.png" the first slash is at 8 and the second at 15, which leaves
  // "forest". Without a second slash the file is an ordinary one and lands in
  // "res/segments.bundle".
  if (key.starts_with("segments/") && key.find('/', folder + 1) != key.npos) {
    const std::string segment = key.substr(folder + 1, key.find('/', folder + 1) - folder - 1);
    return fmt::format("{}{}/{}.bundle", SubAppPlaces::SEGMENT_FOLDER, segment, segment);
  }
  return fmt::format("res/{}.bundle", folder == key.npos ? "game" : key.substr(0, folder));
}

/// For pictures, which refer to no other assets.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

class Bundler {
 public:
  Bundler(const Sources& sources, const std::set<std::string>& missingClasses, Mistakes& mistakes)
      : _sources(sources), _missingClasses(missingClasses), _mistakes(mistakes) {
    std::map<std::string, Files> contents;
    for (const auto& [key, asset] : sources.assets) {
      const std::string bundle = BundleOf(key, asset);
      if (bundle.starts_with(SubAppPlaces::SEGMENT_FOLDER) && !IsSegmentName(SubAppPlaces::SegmentOf(bundle))) {
        mistakes.Add(
            asset.source, 0, fmt::format("\"{}\" can't be a segment's name.", SubAppPlaces::SegmentOf(bundle)));
      }
      // An asset without content goes in as an empty file, so that its key still gets into the
      // archive and references to it are found. Check doesn't try to decode it.
      contents[bundle][key] = asset.content ? asset.content : Bytes(size_t{0});
    }
    for (const auto& [name, files] : contents) {
      PackedBundle& bundle = _bundles[name];
      bundle.content = MakeArchive(files, false);  // whoever downloads it gets an archive that is compressed as a whole
      // The bundle has just been added to the map, so the files are called "1", "2" and so on.
      // Bundle names contain slashes and would need folders.
      const Engine::Text path = _temporary / fmt::format("{}", _bundles.size());
      Engine::Files::WriteAll(path, bundle.content.Span());
      bundle.archive = std::make_shared<AssetArchive>(std::make_shared<ZipReader>(path));
    }
  }

  Files Make(const std::string& id) {
    Json assets = Json::object();
    for (auto& [name, bundle] : _bundles) {
      for (const Text& key : bundle.archive->Files()) {
        // `types` is the asset's whole record in the catalog, of which the next line fills the
        // list.
        Json& types = assets[key.String()] = {{"bundle", name}, {"types", Json::array()}};
        for (const TypeInfo* type : Check(key, bundle)) types["types"].push_back(type->FullName());
      }
    }
    // Has to come before the loop that writes each bundle's needs into the catalog.
    BringShaders();
    for (const auto& [key, needs] : _needs) {
      // Takes the first reference that leads back to the file. If a.template refers to b.template
      // and that one to a.template, both are reported, each at its own line.
      const auto circle = std::ranges::find_if(needs, [&](const Need& need) { return Leads(need.file, key); });
      if (circle == needs.end()) continue;
      _mistakes.Add(_sources.assets.at(key).source, circle->line, fmt::format("{} needs itself.", key));
    }
    Files files;
    Json bundles = Json::object();
    for (const auto& [name, bundle] : _bundles) {
      bundles[name] = {{"path", fmt::format("#{}#/{}", id, name)},
                       {"crc", ComesApart(name) ? 0 : ChecksumOf(bundle.content)},
                       {"size", bundle.content.Length()},
                       {"needs", bundle.needs}};
      files[name] = bundle.content;
    }
    // Readers stop at the first key that names no bundle.
    const Json catalog = {{"id", id}, {"bundles", bundles}, {"assets", assets}};
    files[Util::FILE_NAME_CATALOG] = BytesOf(catalog.dump(1));
    return files;
  }

 private:
  /// Gives what it can be loaded as.
  std::vector<const TypeInfo*> Check(const Text& key, PackedBundle& bundle) {
    const auto& [source, content] = _sources.assets.at(key.String());
    std::vector<const TypeInfo*> types = AssetFormat::TypesOfFile(key);
    if (!content) return types;
    // Whatever is thrown from here on becomes a mistake of this one asset, and the other assets
    // still get their check.
    try {
      const AssetFormat::File file = bundle.archive->Read(key);
      if (IsDocument(key)) {
        const StoredDocument document(ViewOf(file.content), "");
        CheckDocument(document, key, bundle);
        if (AssetFormat::HasEnding(key, ".scene")) return {&TypeOf<Scene>()};
        const TypeInfo* record = document.RecordType();
        if (!record) return {types.front()};
        const TypeInfo& type = HotClasses::HostTypeOf(*record);
        if (&type == &TypeOf<Object>())
          _mistakes.Add(source, 0, fmt::format("{} must derive from DataAsset.", record->Name()));
        return {&type};
      }
      const AssetFormat::Decoded asset = AssetFormat::Find(key, *types.front())->decode(file);
      // Only a texture is finished, because its size is known then. For other assets it is enough
      // that decoding succeeds.
      if (types.front() == &TypeOf<Texture>())
        CheckSides(source, *asset.finish(NoAssets()).As<std::shared_ptr<Texture>>());
      if (file.settings) CheckSettings(key.String(), file.settings, types);
    } catch (...) {
      ErrorPtr cause = CurrentError();  // that of a constructor comes wrapped
      while (const ErrorPtr inner = cause->InnerException()) cause = inner;
      // Errors of documents begin with their line: ":12: Missing a comma."
      const std::string message = cause->Message().String();
      const size_t text = message.starts_with(':') ? message.find(": ") : message.npos;
      if (text == message.npos) _mistakes.Add(source, 0, message);
      else _mistakes.Add(source, Numbers::TryInt64(message.substr(1, text - 1)).value_or(0), message.substr(text + 2));
    }
    // Documents that passed have returned above, so this is for other assets and for those that
    // failed. The last of several types is left out, but a single one stays.
    if (types.size() > 1) types.pop_back();
    return types;
  }

  /// Materials and code know shaders by their names, wherever these lie. So they come with every scene.
  void BringShaders() {
    const auto has = [](const PackedBundle& bundle, std::string_view ending) {
      return std::ranges::any_of(
          bundle.archive->Files(), [&](const Text& file) { return AssetFormat::HasEnding(file, ending); });
    };
    // If "res/game.bundle" has a scene and "res/effects.bundle" a shader, the first comes to need
    // the second. Bundles of languages and segments are passed over as sources of shaders, since a
    // tablet may lack them, but their own scenes get the shared ones.
    for (auto& [name, bundle] : _bundles) {
      if (!has(bundle, ".scene")) continue;
      for (const auto& [other, shaders] : _bundles) {
        const bool hasShaders = has(shaders, ".shader") || has(shaders, ".compute");
        if (other != name && !ComesApart(other) && hasShaders) bundle.needs.insert(other);
      }
    }
  }

  void CheckSides(const std::string& source, const Texture& picture) {
    // The limit itself still passes: 4096 by 4096 gives no warning, 4097 by 10 does.
    constexpr int32_t kMostOfTablets = 4096;
    if (std::max(picture.Width(), picture.Height()) <= kMostOfTablets) return;
    _mistakes.Warn(
        source, fmt::format("It has {} by {} pixels. Many tablets show at most {} a side, and this one coarser.",
                            picture.Width(), picture.Height(), kMostOfTablets));
  }

  void CheckSettings(const std::string& key, const Bytes& content, const std::vector<const TypeInfo*>& types) {
    for (const TypeInfo* type : types) {
      const TypeInfo* settings = AssetFormat::Find(key, *type)->settings;
      if (!settings) continue;
      // Settings are an asset of their own, with ".settings" behind the key of the one they belong
      // to. Their mistakes are reported for that file, so that the line numbers fit.
      for (const auto& mistake : StoredDocument(ViewOf(content), "").Check(settings)) {
        _mistakes.Add(_sources.assets.at(key + ".settings").source, mistake.line, mistake.message.View());
      }
    }
  }

  void CheckDocument(const StoredDocument& document, const Text& key, PackedBundle& bundle) {
    const std::string& source = _sources.assets.at(key.String()).source;
    for (const auto& mistake :
         document.Check(AssetFormat::HasEnding(key, ".template") ? &TypeOf<SceneObject>() : nullptr)) {
      // The C# of these classes doesn't compile, so their absence says nothing about the document.
      if (!_missingClasses.contains(mistake.missingClass.String()))
        _mistakes.Add(source, mistake.line, mistake.message.View());
    }
    for (const StoredDocument::Reference& reference : document.References()) {
      // Besides finding the file, this notes the bundle it is in among the needs of `bundle`.
      const auto found = Find(reference, bundle);
      if (!found) {
        _mistakes.Add(source, reference.line,
                      fmt::format("There is no {} {}{}", reference.type->Name(), reference.key,
                                  _sources.EndOfMissing(reference.key, *reference.type)));
        continue;
      }
      // Kept even when one of the mistakes below follows. A built-in asset has an empty file name
      // here, which has no needs of its own and so ends every search for circles.
      _needs[key.String()].push_back({found->file, reference.line});
      // Find leaves the bundle empty for a file of the same bundle, so assets of one segment or
      // language can refer to each other.
      if (const auto segment = SubAppPlaces::SegmentOf(found->bundle); !segment.empty()) {
        _mistakes.Add(source, reference.line,
                      fmt::format("{} is in the segment {}, which may not be installed.", reference.key, segment));
      }
      const std::string language = LanguageOf(found->bundle);
      if (!language.empty() && HasOtherLanguageThan(found->bundle)) {
        // Cuts off the language and the underscore: for "en_menu" the advice is to load $menu.
        _mistakes.Add(source, reference.line,
                      fmt::format("{} is only on tablets that speak {}. Let code load ${}.", reference.key, language,
                                  reference.key.View().substr(language.size() + 1)));
      }
    }
  }

  /// All tablets have the only language of a game.
  bool HasOtherLanguageThan(const std::string& bundle) const {
    return std::ranges::any_of(
        _bundles, [&](const auto& each) { return each.first != bundle && each.first.starts_with(kLanguageFolder); });
  }

  struct Place {
    std::string file;    // none for built-in assets
    std::string bundle;  // another one, where that is needed
  };
  /// Looks where loading does: in the same bundle first, then among the built-in assets, then in all others.
  std::optional<Place> Find(const StoredDocument::Reference& reference, PackedBundle& from) {
    if (const Text file = from.archive->FindFile(reference.key, *reference.type); file != nullptr)
      return Place{file.String(), ""};
    // There may be no built-in archive, in which case the search goes on with the bundles.
    const AssetArchivePtr builtIn = AssetArchives::BuiltIn();
    if (builtIn && builtIn->FindFile(reference.key, *reference.type) != nullptr) return Place{};
    // Goes through the bundles in the order of their names, and the first that has the file wins.
    // It comes by `from` as well, but that has been searched in vain, so no bundle gets to need
    // itself here.
    for (const auto& [name, bundle] : _bundles) {
      const Text file = bundle.archive->FindFile(reference.key, *reference.type);
      if (file == nullptr) continue;
      from.needs.insert(name);
      return Place{file.String(), name};
    }
    return std::nullopt;
  }

  /// What a document refers to, and on which line.
  struct Need {
    std::string file;
    int32_t line;
  };
  /// Whether `file` is `wanted`, or can't be loaded without it.
  bool Leads(const std::string& file, const std::string& wanted) const {
    // Keeps the search from running forever in a circle that `wanted` is no part of: if a needs b,
    // and b and c need each other, the search from b for a visits each once and gives false.
    std::set<std::string> seen;
    std::vector<std::string> due{file};
    while (!due.empty()) {
      const std::string next = std::move(due.back());
      due.pop_back();
      if (next == wanted) return true;
      const auto found = _needs.find(next);
      if (found == _needs.end() || !seen.insert(next).second) continue;
      for (const Need& need : found->second) due.push_back(need.file);
    }
    return false;
  }

  // These refer to objects of the caller, which have to outlive the Bundler.
  const Sources& _sources;
  const std::set<std::string>& _missingClasses;
  Mistakes& _mistakes;
  // Declared before `_bundles`, and so destroyed after it: the archives that read from this folder
  // are gone before the folder is.
  const Engine::TemporaryFolder _temporary;
  std::map<std::string, PackedBundle> _bundles;
  // From the key of a document to what it refers to. Files without references have no record, and
  // Leads stops at them.
  std::map<std::string, std::vector<Need>> _needs;
};

}  // namespace

// The language stands between the prefix and the first slash, which counts on a prefix without a
// slash. The folder of zh also holds what belongs to zht: there "zht.bundle" gives "zht" and
// "zh.bundle" gives "zh".
std::string LanguageOf(const std::string& path) {
  if (!path.starts_with(kLanguageFolder)) return "";
  const size_t end = path.find('/');
  const std::string language = path.substr(kLanguageFolder.size(), end - kLanguageFolder.size());
  const std::string_view rest = std::string_view(path).substr(end + 1);
  return language == "zh" && (rest.starts_with("zht.") || rest.starts_with("video/zht/")) ? "zht" : language;
}

bool ComesApart(const std::string& key, const Sources::Asset& asset) { return ComesApart(BundleOf(key, asset)); }

Files MakeBundles(const std::string& id, const Sources& sources, const std::set<std::string>& missingClasses,
                  Mistakes& mistakes) {
  // The Bundler and its temporary folder last until Make has returned, and the result holds
  // contents, not paths into that folder.
  return Bundler(sources, missingClasses, mistakes).Make(id);
}

}  // namespace Packer
