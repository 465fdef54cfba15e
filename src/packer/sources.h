#pragma once

#include "engine/content/asset_format.h"
#include "engine/core/type_info.h"
#include "packer/archive.h"
#include "packer/mistakes.h"

namespace Packer {

/// What an author's folder holds, each file as the engine takes it:
///
/// - "ball.svg" gives "ball.png".
/// - "bell.wav.py" is run with the path of a "bell.wav" to write.
/// - "fox.glb" and "fox.gltf" give "fox.mesh", or "fox/Body.mesh" and so on where there are several.
/// - "languages/en/title.svg" gives "en_title.png", which code finds as "$title.png" where English is spoken.
/// - What lies in "files" goes into the game's folder as it is, beside the bundles. Scripts are run there, too:
///   "files/film.mp4.py" writes a "film.mp4".
/// - What lies in "server" is converted in the same way, and stays on the server.
/// - C# lies anywhere; that in "daemon" makes an assembly of its own.
///
/// Hidden files and those that editors and file managers leave behind are left out, and so is what was built or packed in the
/// folder.
struct Sources {
  struct Asset {
    std::string source;     ///< The author's file, as seen from the folder.
    Engine::Bytes content;  ///< None after a mistake in the source.
  };

  static constexpr std::string_view kDaemon = "daemon/";

  static Sources Read(const std::string& folder, const std::string& except, Mistakes& mistakes);
  /// The paths of all files that count, as seen from the folder, without those below `except`.
  static std::vector<std::string> FilesIn(const std::string& folder, const std::string& except);
  static bool IsCode(std::string_view path);  ///< Whether the file is compiled.

  /// What a message about a missing asset ends with. When somebody has named the file that the asset is made of, such as
  /// "ball.svg", or has written capitals in another way, the message tells the asset's own key.
  std::string EndOfMissing(std::string_view key, const Engine::TypeInfo& type) const;

  std::map<std::string, Asset> assets;  ///< By key.
  Files plain;
  Files served;  ///< The files that only the server has.
  std::vector<std::string> code, daemonCode;
};

/// Whether the asset is one of those that authors write, and which may name others.
inline bool IsDocument(std::string_view key) {
  return Engine::AssetFormat::HasEnding(key, ".scene") || Engine::AssetFormat::HasEnding(key, ".template") ||
         Engine::AssetFormat::HasEnding(key, ".asset");
}

}  // namespace Packer
