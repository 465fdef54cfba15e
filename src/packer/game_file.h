#pragma once

#include <nlohmann/json.hpp>

#include "packer/mistakes.h"

namespace Packer {

using Json = nlohmann::ordered_json;

/// What an author says of a game in its "game.json". All of it may be left out, and so may the file:
///
///     {"id": "island", "name": "Treasure Island", "version": "1.2.0", "revision": "7", "lowestMainVersion": "1.0.0",
///      "cover": "pictures/cover.png", "tags": ["new"],
///      "entries": [{"label": "Start", "resKey": "scenes/beach.scene", "options": {}}],
///      "launchOptions": {"use_urp": "1"}}
///
/// With "use_urp" the game is drawn by the forward pipeline, as well as the device can.
struct GameFile {
  static constexpr const char* kName = "game.json";
  static GameFile Read(const std::string& folder, Mistakes& mistakes);

  std::string id;  ///< The folder's name, with "-" for blanks and the like.
  std::string name;
  std::string version = "1.0.0";
  std::string revision = "0";
  std::string lowestMainVersion = "0.0.0";
  std::string cover;  ///< The key of a picture.
  std::vector<std::string> tags;
  /// The game's entries. Without any, every scene is an entry, in the order of their keys.
  Json entries = Json::array();
  Json launchOptions = Json::object();
  std::string text;

  int64_t LineOf(std::string_view quoted) const;  ///< The line of the first text like this in the file.
};

}  // namespace Packer
