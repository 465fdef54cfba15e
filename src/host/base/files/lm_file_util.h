#pragma once

#include <optional>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/delegate.h"

namespace Lumora::Corla {

/// Whole files and folders of the device. What is missing gives an empty result or a line on the console; other trouble
/// throws, unless a function says that it doesn't.
///
///     LMFileUtil::WriteAllText(root + "/notes/today.txt", "...");     // makes the folder
///     LMFileUtil::CopyDirectory(root, backup, LMFileUtil::HasExtension({".txt", ".png"}));
class LMFileUtil {
 public:
  /// Tells by its path whether to take a file or folder; none takes all.
  using Filter = Engine::Delegate<bool(Engine::Text)>;
  /// With their dots, in their own letter case.
  using Extensions = std::vector<Engine::Text>;
  static Filter HasExtension(Extensions extensions);
  static Filter LacksExtension(Extensions extensions);

  static Engine::Text LoadTextFile(std::string_view path);  ///< Empty when there is none.
  static Engine::Text ReadAllText(std::string_view path);
  static Engine::Bytes ReadAllBytes(std::string_view path);
  static Engine::Bytes GetBytes(std::string_view text) { return Engine::BytesOf(text); }
  static void CreateParentDirectory(std::string_view path);
  /// These two make the folder, and never throw: errors go to the console.
  static void WriteAllText(std::string_view path, std::string_view content);
  static void WriteAllBytes(std::string_view path, const Engine::Bytes& bytes);
  static void SetNoBackupFlag(std::string_view) {}    ///< For devices that would copy the file to a server.
  static int32_t GetFileSize(std::string_view path);  ///< 0 when there is none; never more than the type holds.
  static Engine::Text GetFullPathWithoutExtension(std::string_view path);

  /// In upper-case hexadecimal digits.
  static Engine::Text GetMD5Hash(const Engine::Bytes& bytes);
  static Engine::Text GetMD5Hash(std::string_view text);
  static Engine::Text GetMD5HashFromFile(std::string_view path);  ///< Absent when there is none.

  /// Replaces what is at `dest`, which stays until the new one is in place.
  static void Move(std::string_view src, std::string_view dest);
  /// Folders are copied without their ".meta" files.
  static void Copy(std::string_view src, std::string_view dest, bool overwrite);
  static void CopyFile(std::string_view sourceFileName, std::string_view destFileName, bool overwrite);

  /// Copies what the filters take into another folder. ".svn" is left behind, and so are folders that would be empty.
  static void CopyDirectory(std::string_view srcPath, std::string_view dstPath, const Filter& filterFile,
                            const Filter& filterDirectory = nullptr, bool overwrite = true);
  static void CopyDirectory(std::string_view srcPath, std::string_view dstPath, bool overwrite = true,
                            const Engine::Text& excludeExtension = ".meta");

  /// These merge a folder into another one, file by file. Without `overwrite`, a file that is there already stays, and
  /// so does its new version. Moving leaves the emptied folders.
  static void RecursiveCopy(std::string_view from, std::string_view to, bool overwrite);
  static void RecursiveMove(std::string_view from, std::string_view to, bool overwrite);

  static void DeleteFile(std::string_view path);
  static void DeleteDirectory(std::string_view path, bool recursive = false);  ///< Otherwise only an empty one.
  static bool DeleteFileOrDirectory(std::string_view path);                    ///< False when there is neither.
  static void CreateOrCleanDirectory(std::string_view directoryName);

  /// What lies directly in a folder; none when there is no such folder.
  using Paths = std::optional<std::vector<Engine::Text>>;
  static Paths GetFiles(std::string_view path, const Filter& filter = nullptr);
  static Paths GetFilesName(std::string_view path, const Filter& filter = nullptr);
  static Paths GetFilesNameWithoutExtension(std::string_view path, const Filter& filter = nullptr);
  static Paths GetDirectories(std::string_view path, const Filter& filter = nullptr);
  static Paths GetDirectoriesName(std::string_view path, const Filter& filter = nullptr);
};

}  // namespace Lumora::Corla
