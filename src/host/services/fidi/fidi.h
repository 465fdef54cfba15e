#pragma once

#include "engine/files/files.h"
#include "engine/tasks/task.h"
#include "host/base/package/kelvane_loader.h"

namespace Pivra {

/// A unit's value is its power of two.
enum class SizeUnit { Bytes = 0, KiloBytes = 10, MegaBytes = 20, GigaBytes = 30, TeraBytes = 40 };

/// Reads and changes files and folders. Each path comes with a `PathType`, the folder that it is relative to. Without
/// one, the path must be absolute.
///
///     using enum FiDi::PathType;
///     FiDi::WriteAllText("shop/state.json", json, PersistantPath);
///     Text json = co_await FiDi::ReadAllTextAsync("shop/state.json", PersistantPath);
///     FiDi::ReadAllTextCallback("shop/state.json", [](const Text& json) { ... }, PersistantPath);
///
/// The app package can be read like any folder, but nothing in it can be changed.
///
/// Plain functions block the calling thread and throw errors. With the asynchronous ones, the task fails. A callback is
/// only called after a success; an error is reported as unhandled. While a file is open for writing, nobody else can
/// open it: that is an `IOException` whose text contains "Sharing violation".
///
/// Text files are UTF-8 without a byte-order mark; one at the start of a file that is read may select UTF-16 or UTF-32.
class FiDi {
  REFLECT()
 public:
  enum class PathType { None, StreamingAssets, PersistantPath, TempPath };
  enum class FileHashType { MD5, SHA1 };

  class ExistsResult;
  class IFileDirectoryProvider;

  using Text = Engine::Text;
  using Texts = Engine::Array<Engine::Text>;
  using SearchOption = Lumora::Corla::SearchOption;

  static void SetInstance(std::shared_ptr<IFileDirectoryProvider> provider);

  static Text GetAbsolutePath(const Text& path, PathType pathType = PathType::None);
  static bool IsStreamingAssetPath(const Text& absPath);  ///< Whether a path leads into the app package.
  static ExistsResult Exists(const Text& path, PathType pathType = PathType::None);

  /// Deletes a file or a folder, if it exists. When that isn't possible, a line is written to the console.
  static void Delete(const Text& path, PathType pathType = PathType::None);
  static Engine::Task<> DeleteAsync(const Text& path, PathType pathType = PathType::None);

  /// Copies or moves a file, or a folder with all its files. When `to` is an existing folder, the copy is put into it
  /// under its own name. An existing file is only replaced when the new one is complete. When a file fails, the others
  /// are still copied, and then the first error is thrown. Only `Copy` writes errors to the console instead, and so
  /// does `CopyAsync` when there is nothing to copy.
  static void Copy(const Text& from, const Text& to, PathType fromPathType = PathType::None,
                   PathType toPathType = PathType::None);
  static Engine::Task<> CopyAsync(const Text& from, const Text& to, PathType fromPathType = PathType::None,
                                  PathType toPathType = PathType::None);
  static void CopyCallback(const Text& from, const Text& to, Engine::Action<> onComplete,
                           PathType fromPathType = PathType::None, PathType toPathType = PathType::None);
  static void Move(const Text& from, const Text& to, PathType fromPathType = PathType::None,
                   PathType toPathType = PathType::None);
  static Engine::Task<> MoveAsync(const Text& from, const Text& to, PathType fromPathType = PathType::None,
                                  PathType toPathType = PathType::None);
  static void MoveCallback(const Text& from, const Text& to, Engine::Action<> onComplete,
                           PathType fromPathType = PathType::None, PathType toPathType = PathType::None);

  /// Reads a text file as lines, which end at LF, CR LF or CR. Lines are written with LF.
  static Texts ReadAllLines(const Text& path, PathType pathType = PathType::None);
  static Engine::Task<Texts> ReadAllLinesAsync(const Text& path, PathType pathType = PathType::None);
  static void ReadAllLinesCallback(const Text& path, Engine::Action<Texts> onComplete,
                                   PathType pathType = PathType::None);
  static void WriteAllLines(const Text& path, const std::vector<Text>& lines, PathType pathType = PathType::None);
  static Engine::Task<> WriteAllLinesAsync(const Text& path, const std::vector<Text>& lines,
                                           PathType pathType = PathType::None);
  static void WriteAllLinesCallback(const Text& path, const std::vector<Text>& lines, Engine::Action<> onComplete,
                                    PathType pathType = PathType::None);
  static void AppendAllLines(const Text& path, const std::vector<Text>& lines, PathType pathType = PathType::None);
  static Engine::Task<> AppendAllLinesAsync(const Text& path, const std::vector<Text>& lines,
                                            PathType pathType = PathType::None);
  static void AppendAllLinesCallback(const Text& path, const std::vector<Text>& lines, Engine::Action<> onComplete,
                                     PathType pathType = PathType::None);

  static Engine::Bytes ReadAllBytes(const Text& path, PathType pathType = PathType::None);
  static Engine::Task<Engine::Bytes> ReadAllBytesAsync(const Text& path, PathType pathType = PathType::None);
  static void ReadAllBytesCallback(const Text& path, Engine::Action<Engine::Bytes> onComplete,
                                   PathType pathType = PathType::None);
  static void WriteAllBytes(const Text& path, const Engine::Bytes& bytes, PathType pathType = PathType::None);
  static Engine::Task<> WriteAllBytesAsync(const Text& path, const Engine::Bytes& bytes,
                                           PathType pathType = PathType::None);
  static void WriteAllBytesCallback(const Text& path, const Engine::Bytes& bytes, Engine::Action<> onComplete,
                                    PathType pathType = PathType::None);

  /// Reads a whole text file. `WriteAllText` adds a line feed at the end, which is read back, too.
  static Text ReadAllText(const Text& path, PathType pathType = PathType::None);
  static Engine::Task<Text> ReadAllTextAsync(const Text& path, PathType pathType = PathType::None);
  static void ReadAllTextCallback(const Text& path, Engine::Action<Text> onComplete,
                                  PathType pathType = PathType::None);
  static void WriteAllText(const Text& path, const Text& text, PathType pathType = PathType::None);
  static Engine::Task<> WriteAllTextAsync(const Text& path, const Text& text, PathType pathType = PathType::None);
  static void WriteAllTextCallback(const Text& path, const Text& text, Engine::Action<> onComplete,
                                   PathType pathType = PathType::None);
  static void AppendAllText(const Text& path, const Text& text, PathType pathType = PathType::None);
  static Engine::Task<> AppendAllTextAsync(const Text& path, const Text& text, PathType pathType = PathType::None);
  static void AppendAllTextCallback(const Text& path, const Text& text, Engine::Action<> onComplete,
                                    PathType pathType = PathType::None);

  /// Opens a file for reading and writing. Inside the app package it is opened for reading only.
  static Engine::StreamPtr Open(const Text& path, bool createIfNotExists = true, PathType pathType = PathType::None);
  /// Makes an empty file, unless there is a file already.
  static void Create(const Text& path, PathType pathType = PathType::None);

  static void CreateDirectory(const Text& path, PathType pathType = PathType::None);
  static void CreateParentDirectory(const Text& path, PathType pathType = PathType::None);
  /// Deletes all that is in a folder, and makes the folder when it is missing.
  static void ClearDirectory(const Text& path, PathType pathType = PathType::None);

  /// The full paths of the folders in a folder; they begin with `path` as it was given. A pattern is compared with the
  /// names: "*" stands for any text and "?" for one character.
  static Texts GetDirectories(const Text& path, PathType pathType = PathType::None);
  static Texts GetDirectories(const Text& path, const Text& searchPattern, PathType pathType = PathType::None);
  static Texts GetDirectories(const Text& path, const Text& searchPattern, SearchOption option,
                              PathType pathType = PathType::None);
  static Texts GetFiles(const Text& path, PathType pathType = PathType::None);
  static Texts GetFiles(const Text& path, const Text& searchPattern, PathType pathType = PathType::None);
  static Texts GetFiles(const Text& path, const Text& searchPattern, SearchOption option,
                        PathType pathType = PathType::None);

  /// The file's size in whole units, or 0 when there is no such file.
  static int64_t GetFileSize(const Text& path, PathType pathType = PathType::None, SizeUnit sizeUnit = SizeUnit::Bytes);

  /// The checksum of a file or a stream in upper-case hexadecimal digits. A stream is read from its present position,
  /// and closed. When the asynchronous functions fail, they log the error and give an empty text.
  static Text GetHash(const Text& path, FileHashType hashType = FileHashType::MD5, PathType pathType = PathType::None);
  static Text GetHash(const Engine::StreamPtr& stream, FileHashType hashType = FileHashType::MD5);
  static Engine::Task<Text> GetHashAsync(const Text& path, FileHashType hashType = FileHashType::MD5,
                                         PathType pathType = PathType::None);
  static Engine::Task<Text> GetHashAsync(const Engine::StreamPtr& stream, FileHashType hashType = FileHashType::MD5);
  static void GetHashCallback(const Text& path, Engine::Action<Text> onComplete,
                              FileHashType hashType = FileHashType::MD5, PathType pathType = PathType::None);
  static void GetHashCallback(const Engine::StreamPtr& stream, Engine::Action<Text> onComplete,
                              FileHashType hashType = FileHashType::MD5);
};

/// What a path names: a file, a folder, or nothing.
class FiDi::ExistsResult {
  REFLECT(struct)
 public:
  ExistsResult() = default;
  ExistsResult(bool isFile, bool isDir) : _isFile(isFile), _isDirectory(isDir) {}

  PROPERTY bool IsFile() const { return _isFile; }
  PROPERTY bool IsDirectory() const { return _isDirectory; }
  explicit operator bool() const { return _isFile || _isDirectory; }
  Text ToText() const;  ///< The result as text: "Overall: True, IsFile: True, IsDirectory: False".

 private:
  bool _isFile = false;
  bool _isDirectory = false;
};

/// Knows the folder for each `PathType`, and does the work on absolute paths. It may be called from any thread.
class FiDi::IFileDirectoryProvider {
  REFLECT()
 public:
  virtual ~IFileDirectoryProvider() = default;
  virtual Text GetPathByPathMode(const Text& path, PathType pathType) = 0;
  virtual bool IsStreamingAssetPath(const Text& path) = 0;
  virtual ExistsResult Exists(const Text& path) = 0;
  virtual void Delete(const Text& path) = 0;
  virtual Engine::Task<> DeleteAsync(const Text& path) = 0;
  virtual void Copy(const Text& from, const Text& to) = 0;
  virtual Engine::Task<> CopyAsync(const Text& from, const Text& to) = 0;
  virtual void Move(const Text& from, const Text& to) = 0;
  virtual Engine::Task<> MoveAsync(const Text& from, const Text& to) = 0;
  virtual void CreateFile(const Text& path) = 0;
  virtual void CreateDirectory(const Text& path) = 0;
  virtual Engine::StreamPtr SmartOpen(const Text& path, bool createIfNotExists) = 0;
  virtual Engine::StreamPtr Open(const Text& path, Engine::Files::Mode mode, Engine::Files::Access access) = 0;
  virtual Texts GetFiles(const Text& path, const Text& searchPattern, SearchOption option) = 0;
  virtual Texts GetDirectories(const Text& path, const Text& searchPattern, SearchOption option) = 0;
  virtual int64_t GetFileSize(const Text& path) = 0;
  virtual Text GetHash(const Engine::StreamPtr& stream, FileHashType hashType) = 0;
  virtual Engine::Task<Text> GetHashAsync(const Engine::StreamPtr& stream, FileHashType hashType) = 0;
};

}  // namespace Pivra
