#pragma once

#include <optional>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/delegate.h"

namespace Lumora::Corla {

/// Whole files and folders of the device. When a file is missing, the result is empty or a line is written to the
/// console. Other errors are thrown, unless a function's comment says otherwise.
///
///     LMFileUtil::WriteAllText(root + "/notes/today.txt", "...");     // makes the folder
///     LMFileUtil::CopyDirectory(root, backup, LMFileUtil::HasExtension({".txt", ".png"}));
class LMFileUtil {
 public:
  /// Decides by its path whether a file or folder is taken. None takes all.
  using Filter = Engine::Delegate<bool(Engine::Text)>;
  /// File extensions with their dots, such as ".png". Letter case matters.
  using Extensions = std::vector<Engine::Text>;
  static Filter HasExtension(Extensions extensions);
  static Filter LacksExtension(Extensions extensions);

  /// The file's text, or an empty text when there is no such file.
  static Engine::Text LoadTextFile(std::string_view path);
  static Engine::Text ReadAllText(std::string_view path);
  static Engine::Bytes ReadAllBytes(std::string_view path);
  static Engine::Bytes GetBytes(std::string_view text) { return Engine::BytesOf(text); }
  static void CreateParentDirectory(std::string_view path);
  /// These two make the file's folder when it is missing. They never throw: errors are written to the console.
  static void WriteAllText(std::string_view path, std::string_view content);
  static void WriteAllBytes(std::string_view path, const Engine::Bytes& bytes);
  /// Keeps a file out of the device's backups. This device makes none, so nothing happens.
  static void SetNoBackupFlag(std::string_view) {}
  /// The size in bytes, or 0 when there is no such file. A size too large for the type is cut to the largest value.
  static int32_t GetFileSize(std::string_view path);
  static Engine::Text GetFullPathWithoutExtension(std::string_view path);

  /// The MD5 checksum in upper-case hexadecimal digits.
  static Engine::Text GetMD5Hash(const Engine::Bytes& bytes);
  static Engine::Text GetMD5Hash(std::string_view text);
  /// The MD5 checksum of a file, or none when there is no such file.
  static Engine::Text GetMD5HashFromFile(std::string_view path);

  /// Moves a file or folder and replaces what is at `dest`. The old one stays until the new one is in place.
  static void Move(std::string_view src, std::string_view dest);
  /// Copies a file or a folder. The ".meta" files in a folder are left out.
  static void Copy(std::string_view src, std::string_view dest, bool overwrite);
  static void CopyFile(std::string_view sourceFileName, std::string_view destFileName, bool overwrite);

  /// Copies the files and folders that the filters take into another folder. Folders named ".svn" and folders that
  /// would be empty are left out.
  static void CopyDirectory(std::string_view srcPath, std::string_view dstPath, const Filter& filterFile,
                            const Filter& filterDirectory = nullptr, bool overwrite = true);
  static void CopyDirectory(std::string_view srcPath, std::string_view dstPath, bool overwrite = true,
                            const Engine::Text& excludeExtension = ".meta");

  /// These two merge a folder into another one, file by file. Without `overwrite`, a file that exists in both folders
  /// is left alone in both. Moving leaves the emptied folders behind.
  static void RecursiveCopy(std::string_view from, std::string_view to, bool overwrite);
  static void RecursiveMove(std::string_view from, std::string_view to, bool overwrite);

  static void DeleteFile(std::string_view path);
  /// Deletes a folder. Without `recursive` it must be empty.
  static void DeleteDirectory(std::string_view path, bool recursive = false);
  /// Returns false when there is neither a file nor a folder.
  static bool DeleteFileOrDirectory(std::string_view path);
  static void CreateOrCleanDirectory(std::string_view directoryName);

  /// The paths of what lies directly in a folder, or none when there is no such folder.
  using Paths = std::optional<std::vector<Engine::Text>>;
  static Paths GetFiles(std::string_view path, const Filter& filter = nullptr);
  static Paths GetFilesName(std::string_view path, const Filter& filter = nullptr);
  static Paths GetFilesNameWithoutExtension(std::string_view path, const Filter& filter = nullptr);
  static Paths GetDirectories(std::string_view path, const Filter& filter = nullptr);
  static Paths GetDirectoriesName(std::string_view path, const Filter& filter = nullptr);
};

}  // namespace Lumora::Corla
