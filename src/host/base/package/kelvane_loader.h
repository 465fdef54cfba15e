#pragma once

#include <sstream>
#include <vector>

#include "engine/files/stream.h"

/// The files that ship inside the app package, by their path below its asset folder.
///
///     Text data = KelvaneLoader::ReadAllText("app-launch/ue-data.json");
///
/// "/" and "\\" both separate folders, and a leading one makes no difference. Reading blocks its thread. Everything is
/// safe from any thread once the index stands.
namespace Lumora::Corla {

enum class SearchOption { TopDirectoryOnly, AllDirectories };

struct ReadInfo {
  Engine::Text fullPath;  ///< For web requests: "jar:file://…/base.apk!/assets/…", in the package's own letter case.
  int64_t size;
};

class KelvaneLoader {
 public:
  static void Initialize();    ///< Builds the index, once.
  static void ReInitialize();  ///< Builds it anew. When that fails, the one before stays.
  static Engine::Text Root();  ///< The base package file.

  static bool FileExists(const Engine::Text& path);       ///< In any letter case.
  static int64_t FileSize(const Engine::Text& path);      ///< 0 when there is none.
  static bool DirectoryExists(const Engine::Text& path);  ///< In its own letter case.
  static ReadInfo GetInfoOrThrow(const Engine::Text& path);

  static Engine::Bytes ReadAllBytes(const Engine::Text& path);
  static Engine::StreamPtr OpenRead(const Engine::Text& path);
  /// As UTF-8, whatever the file's byte-order mark says.
  static std::istringstream OpenText(const Engine::Text& path);
  static Engine::Text ReadAllText(const Engine::Text& path);
  static std::vector<Engine::Text> ReadAllLines(const Engine::Text& path);

  /// Paths that begin as `path` does. The pattern is for the last name: "*" is any text, "?" one character.
  static std::vector<Engine::Text> GetFiles(const Engine::Text& path, const Engine::Text& searchPattern = nullptr,
                                            SearchOption searchOption = SearchOption::TopDirectoryOnly);
  /// Only folders that hold files themselves, each with "/" at its end.
  static std::vector<Engine::Text> GetDirectories(const Engine::Text& path, const Engine::Text& searchPattern = nullptr,
                                                  SearchOption searchOption = SearchOption::TopDirectoryOnly);
};

}  // namespace Lumora::Corla
