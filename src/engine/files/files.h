#pragma once

#include <vector>

#include "engine/core/date_time.h"
#include "engine/files/io_exception.h"
#include "engine/files/stream.h"

/// The device's files. Paths are used as given; relative ones start at the working folder. Everything throws the errors
/// of io_exception.h, and works from any thread.
///
///     Files::CreateParent(path);
///     Files::WriteAll(path, BytesOf("hello"));
namespace Engine::Files {

enum class Mode { Existing, OpenOrCreate, Create };  ///< `Create` empties an existing file.
enum class Access { Read, Write, ReadWrite };

/// Until the stream is closed, nobody else in this process can open the file, except to read beside other readers.
StreamPtr Open(std::string_view path, Mode mode, Access access);

bool FileExists(std::string_view path);
bool DirectoryExists(std::string_view path);
int64_t Size(std::string_view path);
DateTime LastAccessTime(std::string_view path);  ///< Universal.
DateTime LastWriteTime(std::string_view path);   ///< Universal.
/// Sets the access time to now: most mounts don't when a file is read. Harmless where that can't be done.
void MarkAccessed(std::string_view path);
/// Makes an empty file, or empties one; its write time is now. For markers, which nobody holds open.
void WriteEmpty(std::string_view path);
void CreateDirectories(std::string_view path);  ///< With all parents. Harmless when it exists.
void CreateParent(std::string_view path);

/// Waits until all that was written to the path's device outlasts a power cut. One call serves many files.
void SyncDevice(std::string_view path);

void DeleteFile(std::string_view path);  ///< Harmless when there is none.
/// The same, but the room is given back only with the result: for a large file that is what takes the time.
[[nodiscard]] std::shared_ptr<void> Unlink(std::string_view path);
void DeleteTree(std::string_view path);  ///< The folder with all its content; links aren't followed.

/// The target is complete or untouched, whatever happens meanwhile: a kill, a full disk. Its folder must exist. What is
/// copied or moved onto itself stays as it is.
void Copy(std::string_view from, std::string_view to, bool overwrite);  ///< One file.
/// A file or a folder, across devices too. A folder replaces a folder as a whole; neither replaces the other.
void Move(std::string_view from, std::string_view to, bool overwrite);
void WriteAll(std::string_view path, std::span<const uint8_t> content);  ///< Outlasts a power cut, too.
Bytes ReadAll(std::string_view path);

struct Entry {
  Text path;  ///< The listed folder's path as given, "/", and the place below it.
  bool isDirectory;
};
/// In the order of their names. `deep` lists what is below sub-folders right after them.
std::vector<Entry> List(std::string_view directory, bool deep);
/// Whether a name fits a pattern of "*" and "?", where "?" stands for one character.
bool Matches(std::string_view name, std::string_view pattern);

/// Absolute, without "." and "..", with links resolved as far as the path exists: equal for one and the same file.
Text Canonical(std::string_view path);
bool IsInside(std::string_view path, std::string_view directory);  ///< Below it or the same, by canonical paths.

}  // namespace Engine::Files
