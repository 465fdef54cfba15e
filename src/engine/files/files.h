#pragma once

#include <vector>

#include "engine/core/date_time.h"
#include "engine/files/io_exception.h"
#include "engine/files/stream.h"

/// Reads and changes the device's files. Relative paths start at the working folder. All functions throw the errors of
/// io_exception.h, and any thread may call them.
///
///     Files::CreateParent(path);
///     Files::WriteAll(path, BytesOf("hello"));
namespace Engine::Files {

enum class Mode { Existing, OpenOrCreate, Create };  ///< `Create` empties an existing file.
enum class Access { Read, Write, ReadWrite };

/// Opens a file. Until the stream is closed, nobody else in this process can open the file; only readers can share it.
StreamPtr Open(std::string_view path, Mode mode, Access access);

bool FileExists(std::string_view path);
bool DirectoryExists(std::string_view path);
int64_t Size(std::string_view path);
DateTime LastAccessTime(std::string_view path);                                       ///< Universal.
DateTime LastWriteTime(std::string_view path);                                        ///< Universal.
void SetTimes(std::string_view path, const DateTime& access, const DateTime& write);  ///< Both universal.
/// Sets the access time to now, because most systems don't do that when a file is read. Does nothing where it isn't
/// possible.
void MarkAccessed(std::string_view path);
/// Makes an empty file, or empties an existing one, and sets its write time to now. This is for marker files.
void WriteEmpty(std::string_view path);
bool IsReadOnly(std::string_view path);  ///< Whether its owner may not write to it.
void SetReadOnly(std::string_view path, bool isReadOnly);
void CreateDirectories(std::string_view path);  ///< Makes a folder with all its parents, unless it exists.
void CreateParent(std::string_view path);

/// Waits until a file, or a folder with all its content, is safe from a power cut.
void SyncTree(std::string_view path);

void DeleteFile(std::string_view path);  ///< Deletes a file, if it exists.
/// Deletes a file at once, but frees its space only when the result is dropped, because that takes long for a large
/// file.
[[nodiscard]] std::shared_ptr<void> Unlink(std::string_view path);
void DeleteTree(std::string_view path);  ///< Deletes a folder with all its content. Links aren't followed.

/// Afterwards the target is complete or untouched, even when the process is killed or the disk is full. The target's
/// folder must exist. Copying or moving a file onto itself does nothing.
void Copy(std::string_view from, std::string_view to, bool overwrite);  ///< One file.
/// Moves a file or a folder, even to another disk. A folder replaces an existing folder as a whole. A file can't
/// replace a folder, nor a folder a file.
void Move(std::string_view from, std::string_view to, bool overwrite);
/// Writes a whole file, and returns when it is safe from a power cut.
void WriteAll(std::string_view path, std::span<const uint8_t> content);
Bytes ReadAll(std::string_view path);

struct Entry {
  Text path;  ///< The listed folder's path as given, "/", and the place below it.
  bool isDirectory;
};
/// Lists a folder, sorted by name. With `deep`, the content of each sub-folder follows right after it.
std::vector<Entry> List(std::string_view directory, bool deep);
/// Whether a name fits a pattern of "*" and "?", where "?" stands for one character.
bool Matches(std::string_view name, std::string_view pattern);

/// The absolute path, without ".", ".." and links. Two paths to the same file give the same result.
Text Canonical(std::string_view path);
/// Whether a path lies below a folder or is that folder.
bool IsInside(std::string_view path, std::string_view directory);

}  // namespace Engine::Files
