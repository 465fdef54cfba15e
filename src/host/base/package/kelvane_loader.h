#pragma once

#include <sstream>
#include <vector>

#include "engine/files/stream.h"

/// The option of C#'s class library.
namespace System::IO {
enum class SearchOption { TopDirectoryOnly, AllDirectories };
}

/// The files that ship inside the app package, by their path below its asset folder.
///
///     Text data = KelvaneLoader::ReadAllText("app-launch/ue-data.json");
///
/// "/" and "\\" both separate folders, and one at the begin of a path makes no difference. Reading blocks the calling
/// thread. Any thread may call these functions once `Initialize` has ended.
namespace Lumora::Corla {

using System::IO::SearchOption;

struct ReadInfo {
  /// The file's URL for web requests, in the package's own letter case: "jar:file://…/base.apk!/assets/…".
  Engine::Text fullPath;
  int64_t size;
};

class KelvaneLoader {
 public:
  static void Initialize();    ///< Lists the package's files. Only the first call does anything.
  static void ReInitialize();  ///< Lists the files anew. When that fails, the earlier list stays.
  static Engine::Text Root();  ///< The path of the package file.

  static bool FileExists(const Engine::Text& path);   ///< Whether the package has this file. Letter case is ignored.
  static int64_t FileSize(const Engine::Text& path);  ///< The file's size in bytes, or 0 when there is no such file.
  static bool DirectoryExists(const Engine::Text& path);  ///< Whether the package has this folder. Letter case matters.
  static ReadInfo GetInfoOrThrow(const Engine::Text& path);

  static Engine::Bytes ReadAllBytes(const Engine::Text& path);
  static Engine::StreamPtr OpenRead(const Engine::Text& path);
  /// Opens a text file. The stream gives UTF-8, whatever encoding the file's byte-order mark names.
  static std::istringstream OpenText(const Engine::Text& path);
  static Engine::Text ReadAllText(const Engine::Text& path);
  static std::vector<Engine::Text> ReadAllLines(const Engine::Text& path);

  /// The files in a folder; their paths begin as `path` does. The pattern is for the files' names: "*" stands for any
  /// text and "?" for one character.
  static std::vector<Engine::Text> GetFiles(const Engine::Text& path, const Engine::Text& searchPattern = nullptr,
                                            SearchOption searchOption = SearchOption::TopDirectoryOnly);
  /// The folders in a folder that hold files themselves. Each path ends with "/".
  static std::vector<Engine::Text> GetDirectories(const Engine::Text& path, const Engine::Text& searchPattern = nullptr,
                                                  SearchOption searchOption = SearchOption::TopDirectoryOnly);
};

}  // namespace Lumora::Corla
