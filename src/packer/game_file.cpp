/*
 * Reads an author's game.json into a GameFile, starting from the folder's name and the defaults,
 * which stay wherever the file says nothing usable. Faults go to Mistakes with their line and the
 * reading goes on, so that one run tells many of them. Only a file that can't be parsed or holds
 * no object ends it early, before the id, the versions and the revision are checked. Those checks
 * cover the defaults too, so an unfit folder name is told even without a file.
 */
#include "packer/game_file.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/exception.h"
#include "engine/core/numbers.h"
#include "engine/files/files.h"
#include "host/lifecycle/dotted_version.h"

namespace Packer {
namespace {

int64_t LineAt(std::string_view text, size_t place) {
  return 1 + std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(std::min(place, text.size())), '\n');
}

/// The id becomes the name of a folder, on the devices, too. It stands between two "#" in the catalog, and in settings,
/// where ";" begins a comment.
constexpr std::string_view kNotInIds = ";/\\#?%\" \t\n";
// Neither a leading dot nor ".." may occur, so the id can't stand for the folder itself or the one
// above.
bool IsId(std::string_view id) {
  return !id.empty() && !id.starts_with('.') && id.find_first_of(kNotInIds) == id.npos && id.find("..") == id.npos;
}

bool IsVersion(const std::string& version) {
  try {
    App::Main::DottedVersion::Parse(version);
    return true;
  } catch (const Engine::FormatException&) {
    return false;
  }
}

bool IsEntry(const Json& entry) {
  // The order matters, as the later tests need an object. A missing label passes as an empty text;
  // a label such as 5 doesn't.
  return entry.is_object() && entry.contains("resKey") && entry["resKey"].is_string() &&
         entry.value("label", Json("")).is_string();
}

}  // namespace

// Finds the first such text in quotes, be it a key or a value. Without one, or without a file, it
// gives 0, which stands for the file as a whole.
int64_t GameFile::LineOf(std::string_view quoted) const {
  const size_t place = text.find(fmt::format("\"{}\"", quoted));
  return place == text.npos ? 0 : LineAt(text, place);
}

GameFile GameFile::Read(const std::string& folder, Mistakes& mistakes) {
  GameFile game;
  // The canonical path has a real name at its end even if the folder is given as ".".
  game.id = game.name = std::filesystem::canonical(folder).filename().string();
  // "Treasure Island" gives the id "Treasure-Island", while the name keeps its blank. A leading
  // dot stays and fails the check below.
  std::ranges::replace_if(game.id, [](char letter) { return kNotInIds.find(letter) != kNotInIds.npos; }, '-');
  const std::string path = folder + "/" + kName;
  if (Engine::Files::FileExists(path)) {
    game.text = Engine::ViewOf(Engine::Files::ReadAll(path));
    Json file;
    try {
      // The last argument lets the file have comments.
      file = Json::parse(game.text, nullptr, true, true);
    } catch (const Json::parse_error& error) {
      const std::string_view message = error.what();  // "... parse error at line 2, ... - unexpected '}'; expected ..."
      mistakes.Add(kName, LineAt(game.text, error.byte),
                   fmt::format("This is no JSON: {}.", message.substr(message.find(" - ") + 3)));
      return game;
    }
    if (!file.is_object()) {
      mistakes.Add(kName, 1, "The file holds no object.");
      return game;
    }
    const std::pair<std::string_view, std::string*> texts[] = {
        {"id", &game.id},           {"name", &game.name},
        {"version", &game.version}, {"revision", &game.revision},
        {"cover", &game.cover},     {"lowestMainVersion", &game.lowestMainVersion}};
    for (const auto& [key, value] : file.items()) {
      const auto named = std::ranges::find(texts, key, &std::pair<std::string_view, std::string*>::first);
      std::string_view form;  // which the value lacks
      if (named != std::end(texts)) {
        if (value.is_string()) *named->second = value;
        else form = "a text in quotes";
      } else if (key == "tags") {
        const auto isText = [](const Json& tag) { return tag.is_string(); };
        // An empty list passes, too.
        if (value.is_array() && std::ranges::all_of(value, isText)) game.tags = value;
        else form = "a list of texts";
      } else if (key == "entries") {
        if (value.is_array() && std::ranges::all_of(value, &IsEntry)) game.entries = value;
        else form = R"(a list such as [{"label": "Start", "resKey": "scenes/beach.scene"}])";
      } else if (key == "launchOptions") {
        if (value.is_object()) game.launchOptions = value;
        else form = R"(an object such as {"waves": 3})";
      } else {
        // A misspelt key is told instead of being silently ignored.
        mistakes.Add(kName, game.LineOf(key), fmt::format("A game has no {}.", key));
      }
      if (!form.empty()) mistakes.Add(kName, game.LineOf(key), fmt::format("{} has to be {}.", key, form));
    }
  }
  if (!IsId(game.id)) {
    mistakes.Add(kName, game.LineOf("id"),
                 fmt::format("\"{}\" can't be an id, which names a folder. Write another \"id\".", game.id));
  }
  for (const auto& [key, version] :
       {std::pair("version", &game.version), {"lowestMainVersion", &game.lowestMainVersion}}) {
    if (!IsVersion(*version)) {
      mistakes.Add(kName, game.LineOf(key), fmt::format("\"{}\" is no version, such as 1.0.0.", *version));
    }
  }
  if (!Engine::Numbers::TryInt64(game.revision)) {
    mistakes.Add(kName, game.LineOf("revision"), fmt::format("\"{}\" is no revision, such as 12.", game.revision));
  }
  return game;
}

}  // namespace Packer
