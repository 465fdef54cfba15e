/*
 * Splits a packed game into archives for a web server and describes them in JSON. Offer::Make
 * sorts the files into common ones, code, languages and segments, zips each group and fills the
 * entry with checksums, sizes and addresses. Offer::Reply then puts that entry into the list of
 * all games. Neither touches the disk: the caller gets the files and the text and has to write
 * them.
 */
#include "packer/offer.h"

#include <fmt/ranges.h>

#include "engine/files/digest.h"
#include "engine/web/url.h"
#include "host/assets/language_candidates.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "packer/bundles.h"

namespace Packer {
namespace {

using namespace Engine;

constexpr std::string_view kCode = App::Main::SubAppManageUtil::FILE_NAME_DLL;

/// Where a language is spoken that a game lacks, its code falls back on English, or else on the game's first language. So
/// that is what devices have to fetch there.
void AddSpareLanguage(Json& files) {
  // This searches the list anew each time, so it also finds the languages that were added a moment
  // ago. A language that occurs with several regions is thus added only once.
  const auto place = [&](std::string_view language) {
    return std::ranges::find_if(files, [&](const Json& file) { return file["lang"] == language; });
  };
  const auto english = place("en");
  // This has to be a copy, because push_back may move the elements that a reference would point
  // to. The list must not be empty, as its first element is the last resort.
  Json spare = english == files.end() ? files[0] : *english;
  for (const Text& prefix : Lumora::Nimbra::Assets::LanguageCandidates::Languages()) {
    // Only what precedes the underscore counts, so "pt_BR" becomes "pt". A prefix without one is
    // taken whole.
    const std::string_view language = prefix.View().substr(0, prefix.View().find('_'));
    if (place(language) != files.end()) continue;
    spare["lang"] = language;
    files.push_back(spare);
  }
}

Text Md5(const Bytes& content) { return Digest::Hex(Digest::Of(Digest::Kind::Md5, content.Span())); }

}  // namespace

Files Offer::Make(const GameFile& game, const Files& folder, const Files& covers, Json& entry) const {
  Files made;
  auto add = [&](std::string_view kind, const Bytes& content, std::string_view ending) {
    // Twelve digits of the checksum go into the name, so changed content gets a new address.
    const std::string name = fmt::format("{}.{}.{}{}", game.id, kind, Md5(content).View().substr(0, 12), ending);
    made["archives/" + name] = content;
    // The file keeps its plain name, and only the address is escaped.
    return fmt::format("{}/archives/{}", url, Url::Escape(name));
  };
  /// The part's name as the server has it, which begins in one of two ways.
  auto offer = [&](Json& into, const Files& files, std::string_view kind, const std::string& prefix) {
    const Bytes archive = MakeArchive(files, true);
    auto named = [&](std::string name) {
      // The first letter is raised only behind a prefix: "fileMD5" stays as it is for the main
      // part and becomes "codeFileMD5" for the code.
      if (!prefix.empty()) name[0] = static_cast<char>(std::toupper(name[0]));
      return prefix + name;
    };
    // Checksum and size are those of the zip archive, not of the files within.
    into[named("fileMD5")] = Md5(archive);
    into[named("fileSize")] = archive.Length();
    into[named("fileUrlData")] = Json::array({{{"fileUrl", add(kind, archive, ".zip")}}});
  };

  Files common, code;
  std::map<std::string, Files> languages, segments;
  for (const auto& [path, content] : folder) {
    const std::string language = LanguageOf(path), segment(App::Main::SubAppPlaces::SegmentOf(path));
    // The segment is asked first, so a file that has both a segment and a language goes only into
    // the segment's archive.
    if (!segment.empty()) segments[segment][path] = content;
    else (path == kCode ? code : language.empty() ? common : languages[language])[path] = content;
  }
  Json file = {{"subPackageVerCode", game.version}, {"minGEVerCode", game.lowestMainVersion}};
  offer(file, common, "main", "");
  offer(file, code, "code", "code");
  Json languageFiles = Json::array();
  for (const auto& [language, files] : languages) {
    Json& item = languageFiles.emplace_back(Json{{"lang", language}});
    offer(item, files, language, "");
  }
  // Without this check the list could be empty, and AddSpareLanguage would have no element to
  // copy.
  if (!languages.empty()) AddSpareLanguage(languageFiles);
  Json segmentFiles = Json::array();
  for (const auto& [segment, files] : segments) {
    Json& item = segmentFiles.emplace_back(Json{{"ancillaryCode", fmt::format("default[s${}]", segment)}});
    offer(item, files, "segment-" + segment, "");
  }
  std::string cover;
  // Every cover is stored, but the entry names only the last. Its key needs a dot, since substr
  // throws without one.
  for (const auto& [key, content] : covers) cover = add("cover", content, key.substr(key.rfind('.')));

  // Reply recognises a game by this name, so a change to it would add a second entry instead of
  // replacing the first.
  const std::string ident = game.id == App::Main::MainSubAppFolder::SUBAPP_ID ? project + ".main" : game.id;
  entry = {{"subPackageID", ident},
           {"packageIdent", ident},
           {"packageScence", game.entries.empty() ? "" : game.entries[0]["resKey"]},
           {"name", game.name},
           {"coverUrl", cover},
           {"clientTag", fmt::to_string(fmt::join(game.tags, ","))},
           {"subPackageFileInfo", file},
           {"subPackageLangFileData", languageFiles},
           {"subPackageAncillaryFileData", segmentFiles}};
  return made;
}

// An empty text stands for no list yet and starts a new one. Any other must hold an array at the
// given path, or at() throws.
std::string Offer::Reply(std::string_view earlier, const Json& entry) {
  Json games = Json::array();
  if (!earlier.empty()) games = Json::parse(earlier).at(Json::json_pointer("/data/subPackageData"));
  const auto same =
      std::ranges::find_if(games, [&](const Json& game) { return game.at("packageIdent") == entry["packageIdent"]; });
  // A known game is replaced where it stands, which keeps the order of the list. A new one goes to
  // its end.
  if (same != games.end()) *same = entry;
  else games.push_back(entry);
  const Json data = {{"packageID", ""}, {"packageName", ""}, {"subPackageData", games}};
  return Json{{"resultCode", 0}, {"resultMessage", ""}, {"data", data}}.dump(1);
}

}  // namespace Packer
