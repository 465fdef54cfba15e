/*
 * Works on files and folders by their paths. `WriteAll` and `Copy` write through `AtomicFile`,
 * whose commit ends in `Move`, so a reader of the target finds the old content or the new. `Move`
 * renames, lets two folders change places, or copies to another disk and then calls itself for the
 * last step. `Canonical` resolves links and dots, also for paths that don't exist yet, and
 * `IsInside` compares its results.
 */
#include "engine/files/files.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <optional>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/core/unicode.h"
#include "engine/files/atomic_file.h"
#include "engine/files/file_stream.h"
#include "engine/files/system_path.h"

namespace Engine {
namespace fs = std::filesystem;
namespace {

/// What the path names; a link is what it leads to. None when there is nothing.
std::optional<struct stat> Find(std::string_view path) {
  struct stat found;
  // The system's call would stop at a zero character and look at a shorter path.
  if (path.empty() || path.find('\0') != path.npos || stat(SystemPath(path).c_str(), &found) != 0) return {};
  return found;
}

// Like `Find`, but for callers that need the file: what is missing is an error here.
struct stat Existing(std::string_view path) {
  struct stat found;
  if (stat(SystemPath(path).c_str(), &found) != 0) ThrowIOError(errno, path);
  return found;
}

// A tick is 100 nanoseconds, so what is finer than that is dropped.
DateTime TimeOf(timespec time) {
  return DateTime::UnixEpoch() + TimeSpan{time.tv_sec * TimeSpan::kTicksPerSecond + time.tv_nsec / 100};
}

// The system wants nanoseconds that aren't negative, even before 1970. One tick before the epoch,
// `rest` is 9,999,999, which gives -1 second and 999,999,900 nanoseconds.
timespec SystemTimeOf(const DateTime& time) {
  const int64_t ticks = (time - DateTime::UnixEpoch()).ticks;
  const int64_t rest = (ticks % TimeSpan::kTicksPerSecond + TimeSpan::kTicksPerSecond) % TimeSpan::kTicksPerSecond;
  return {.tv_sec = (ticks - rest) / TimeSpan::kTicksPerSecond, .tv_nsec = rest * 100};
}

/// "folder/" would make a link to a folder the folder itself.
std::string WithoutEndingSlash(std::string_view path) {
  // "a//" becomes "a", while "/" stays as it is.
  std::string bare = SystemPath(path);
  while (bare.size() > 1 && bare.back() == '/') bare.pop_back();
  return bare;
}

/// Follows the links of the part that exists. Another thread may delete that at any moment, so nothing is looked at twice.
fs::path FollowLinks(fs::path existing, std::error_code& error) {
  // Climbs until a part exists and collects the names it leaves behind. If "/a/link" leads to
  // "/b", "/a/link/x/y" becomes "/b/x/y/". The slash at the end comes from joining an empty path,
  // and `Canonical` takes it off. The path must be absolute, so that the climb ends at "/" at the
  // latest.
  for (fs::path missing;; existing = existing.parent_path()) {
    const fs::path real = fs::canonical(existing, error);
    const bool isMissing = error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
    // Other errors, such as links in a circle, end up here as well. `error` is set then, and the
    // caller has to look at it before the path.
    if (!isMissing) return (real / missing).lexically_normal();
    missing = existing.filename() / missing;
  }
}

/// Errors speak of `shownPath`, which the copy is for.
void CopyTree(const fs::path& from, const fs::path& to, const Text& shownPath) {
  // This looks at a link itself, so a link is copied as a link and the walk can't leave the tree
  // through it.
  std::error_code error;
  fs::file_status kind = fs::symlink_status(from, error);
  if (fs::is_regular_file(kind)) {
    FileStream copy(to.native(), Files::Mode::Create, Files::Access::Write, shownPath);
    Files::Open(from.native(), Files::Mode::Existing, Files::Access::Read)->CopyTo(copy);
  } else if (fs::is_directory(kind)) {
    fs::create_directory(to, error);
    if (error) ThrowIOError(error.value(), shownPath);
    for (fs::directory_iterator item(from, error), end; !error && item != end; item.increment(error)) {
      CopyTree(item->path(), to / item->path().filename(), shownPath);
    }
  } else {
    fs::copy_symlink(from, to, error);  // fails for what isn't one either
  }
  // The permissions come last: a folder that is read-only couldn't be filled any more. For a link
  // they would change what it leads to.
  if (!error && !fs::is_symlink(kind)) fs::permissions(to, kind.permissions(), error);
  if (error) ThrowIOError(error.value(), shownPath);
}

void Sync(std::string_view path) {
  // Reading is enough for `fsync`, and a folder can't be opened for writing.
  const int file = open(SystemPath(path).c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC);
  // Taken before `close`, which may set `errno` anew.
  const int error = file < 0 || fsync(file) != 0 ? errno : 0;
  if (file >= 0) close(file);
  // A link has no content, and some file systems know no syncing of folders.
  if (error && error != ELOOP && error != EINVAL) ThrowIOError(error, path);
}

/// Old kernels, and file systems behind FUSE, can't do this in one step. Gives the error, or 0.
int ExchangeInSteps(const std::string& one, const std::string& other) {
  // `other` steps aside, `one` takes its place, and what stood aside goes to where `one` was. If
  // the second step fails, the first is undone, and its error is kept from before that.
  const std::string aside = TemporaryFor(other).String();
  if (rename(other.c_str(), aside.c_str()) != 0) return errno;
  if (rename(one.c_str(), other.c_str()) == 0) return rename(aside.c_str(), one.c_str()) == 0 ? 0 : errno;
  const int error = errno;
  rename(aside.c_str(), other.c_str());
  return error;
}

void MoveToOtherDevice(const std::string& from, const std::string& to, bool overwrite) {
  // The copy is made beside the target, so that a rename can finish the move. Its name is the same
  // at each attempt, unlike that of `TemporaryFor`, so the next one finds what is left over.
  const Text copy = fmt::format("{}.new-{}", FolderOf(to), NameOf(to));
  Files::DeleteTree(copy);  // a killed process may have left some of it
  try {
    // The order guards against a power cut: the copy reaches the disk before it gets its name, and
    // the name reaches it before the source is deleted. So one complete version exists at each
    // moment.
    CopyTree(from, copy.View(), to);
    Files::SyncTree(copy);
    Files::Move(copy, to, overwrite);
    Sync(FolderOf(to).empty() ? "." : FolderOf(to));
  } catch (...) {
    std::error_code ignored;
    fs::remove_all(copy.View(), ignored);
    throw;
  }
  Files::DeleteTree(from);
}

void ListInto(std::vector<Files::Entry>& entries, std::string_view directory, bool deep) {
  std::error_code error;
  fs::directory_iterator items(SystemPath(directory), error);
  // A missing folder gives the same error as a file in its place. The deep listing below counts on
  // that when a folder vanishes.
  if (error) ThrowIOError(error == std::errc::no_such_file_or_directory ? ENOTDIR : error.value(), directory);
  struct Item {
    std::string name;
    bool isDirectory;
    bool isLink;
  };
  std::vector<Item> sorted;
  for (; items != fs::directory_iterator(); items.increment(error)) {
    std::error_code gone;  // a file may vanish while we look
    // `is_directory` follows links, so a link to a folder counts as a folder. What has vanished
    // counts as neither folder nor link.
    sorted.push_back({items->path().filename().string(), items->is_directory(gone), items->is_symlink(gone)});
  }
  if (error) ThrowIOError(error.value(), directory);
  // The system gives names in no particular order. Sorted, the same files give the same list on
  // each device.
  std::ranges::sort(sorted, {}, &Item::name);
  std::string_view separator = directory.ends_with('/') ? "" : "/";
  for (const Item& item : sorted) {
    Text path = fmt::format("{}{}{}", directory, separator, item.name);
    entries.push_back({path, item.isDirectory});
    // A folder comes right before its content: "a", "a/x", "b". Links to folders are listed but
    // not entered, since one could lead back up and the walk would go round in circles.
    if (!deep || !item.isDirectory || item.isLink) continue;
    try {
      ListInto(entries, path, true);
    } catch (const DirectoryNotFoundException&) {
    }
  }
}

}  // namespace

StreamPtr Files::Open(std::string_view path, Mode mode, Access access) {
  return std::make_shared<FileStream>(path, mode, access);
}

// Whatever isn't a folder counts, devices too. A link that leads nowhere doesn't.
bool Files::FileExists(std::string_view path) {
  auto found = Find(path);
  return found && !S_ISDIR(found->st_mode);
}

bool Files::DirectoryExists(std::string_view path) {
  auto found = Find(path);
  return found && S_ISDIR(found->st_mode);
}

int64_t Files::Size(std::string_view path) {
  struct stat found = Existing(path);
  // The system has a size for a folder too, but it says nothing about the content.
  if (S_ISDIR(found.st_mode)) ThrowIOError(EISDIR, path);
  return found.st_size;
}

DateTime Files::LastAccessTime(std::string_view path) { return TimeOf(Existing(path).st_atim); }
DateTime Files::LastWriteTime(std::string_view path) { return TimeOf(Existing(path).st_mtim); }

void Files::SetTimes(std::string_view path, const DateTime& access, const DateTime& write) {
  // The system expects the access time first.
  const timespec accessAndWrite[] = {SystemTimeOf(access), SystemTimeOf(write)};
  if (utimensat(AT_FDCWD, SystemPath(path).c_str(), accessAndWrite, 0) != 0) ThrowIOError(errno, path);
}

// Goes by the owner's permission alone, not by whether this process could write.
bool Files::IsReadOnly(std::string_view path) { return (Existing(path).st_mode & S_IWUSR) == 0; }

void Files::SetReadOnly(std::string_view path, bool isReadOnly) {
  const mode_t mode = Existing(path).st_mode;
  // Read-only takes the permission to write from everybody, but only the owner gets it back: 0666
  // becomes 0444 and then 0644.
  const mode_t wanted = isReadOnly ? mode & ~(S_IWUSR | S_IWGRP | S_IWOTH) : mode | S_IWUSR;
  // Nothing is called when nothing changes. The mask leaves out the bits for the kind of file,
  // which `chmod` doesn't take.
  if (wanted != mode && chmod(SystemPath(path).c_str(), wanted & 07777) != 0) ThrowIOError(errno, path);
}

// The write time stays as it is. A failure is ignored, so a missing file is no error here.
void Files::MarkAccessed(std::string_view path) {
  const timespec accessAndWrite[] = {{.tv_nsec = UTIME_NOW}, {.tv_nsec = UTIME_OMIT}};
  utimensat(AT_FDCWD, SystemPath(path).c_str(), accessAndWrite, 0);
}

// This empties the file in place and doesn't ask `OpenFiles`, so it also works on one that a
// stream holds open.
void Files::WriteEmpty(std::string_view path) {
  const int file = open(SystemPath(path).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
  if (file < 0) ThrowIOError(errno, path);
  close(file);
}

void Files::CreateDirectories(std::string_view path) {
  std::error_code error;
  fs::create_directories(SystemPath(path), error);
  // An error doesn't count when the folder is there after all, for example because another thread
  // has just made it.
  if (error && !DirectoryExists(path)) ThrowIOError(FileExists(path) ? EEXIST : error.value(), path);
}

void Files::CreateParent(std::string_view path) {
  if (!FolderOf(path).empty()) CreateDirectories(FolderOf(path));
}

void Files::SyncTree(std::string_view path) {
  if (DirectoryExists(path)) {
    // `List` leaves out the folder itself, so that one follows at the end.
    for (const Entry& entry : List(path, true)) Sync(entry.path);
  }
  Sync(path);
}

void Files::DeleteFile(std::string_view path) {
  // A file that is already gone is fine, but a folder is an error. A link is removed itself, not
  // what it leads to.
  if (unlink(SystemPath(path).c_str()) != 0 && errno != ENOENT && errno != ENOTDIR) ThrowIOError(errno, path);
}

// Removes the name at once, but the system frees the content only when the last copy of the result
// is gone. So the caller decides when that work is done. The result is null when there was nothing
// to open.
std::shared_ptr<void> Files::Unlink(std::string_view path) {
  std::shared_ptr<void> content;
  // O_PATH needs no permission to read the file, and O_NOFOLLOW holds a link instead of its
  // target.
  if (const int file = open(SystemPath(path).c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC); file >= 0) {
    content.reset(new int(file), [](int* held) { close(*std::unique_ptr<int>(held)); });
  }
  DeleteFile(path);
  return content;
}

void Files::DeleteTree(std::string_view path) {
  std::error_code error;
  for (int attempts = 100; attempts > 0; --attempts) {
    // A slash at the end would lead through a link to the folder behind it. A path with nothing
    // there is no error.
    fs::remove_all(WithoutEndingSlash(path), error);
    if (error != std::errc::directory_not_empty) break;  // else somebody still writes there
  }
  if (error) ThrowIOError(error.value(), path);
}

void Files::Copy(std::string_view from, std::string_view to, bool overwrite) {
  // Opened first, so a missing source is reported before anything happens at the target.
  StreamPtr source = Open(from, Mode::Existing, Access::Read);
  // This saves a copy that would be in vain. `Commit` gets `overwrite` as well, for a file that
  // appears in the meantime.
  if (!overwrite && Find(to)) ThrowIOError(EEXIST, to);
  if (Canonical(from) == Canonical(to)) return;
  AtomicFile target(to);
  source->CopyTo(target.Content());
  target.Commit(overwrite);
}

void Files::Move(std::string_view from, std::string_view to, bool overwrite) {
  std::string source = WithoutEndingSlash(from), target = WithoutEndingSlash(to);
  struct stat moved, replaced;
  // `lstat` looks at links themselves, so a link is moved and not what it leads to.
  if (lstat(source.c_str(), &moved) != 0) ThrowIOError(errno, from);
  bool isFolder = S_ISDIR(moved.st_mode), isReplacing = lstat(target.c_str(), &replaced) == 0;
  if (isReplacing) {
    // These may also be two hard links to one file. Both names stay then, as `rename` would leave
    // them.
    if (moved.st_dev == replaced.st_dev && moved.st_ino == replaced.st_ino) return;
    // A file never takes the place of a folder, nor a folder that of a file.
    if (!overwrite || isFolder != S_ISDIR(replaced.st_mode)) ThrowIOError(EEXIST, to);
  }
  // The system answers such a move with EINVAL, which the code below would take for a file system
  // that doesn't know the flag.
  if (isFolder && (IsInside(target, source) || IsInside(source, target))) {
    throw IOException(fmt::format("A folder can't be moved into itself or over one that holds it. Path {}", to));
  }

  // Two folders change places in one step, so at no moment there is none.
  bool isExchange = isFolder && isReplacing;
  // RENAME_NOREPLACE has the system refuse a target that appeared after the check above. An
  // exchange implies `overwrite`, since without it an existing target has thrown already.
  unsigned how = isExchange ? RENAME_EXCHANGE : overwrite ? 0 : RENAME_NOREPLACE;
  int error = renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), how) == 0 ? 0 : errno;
  if (error == EINVAL && isExchange) error = ExchangeInSteps(source, target);
  if (error == EINVAL && how == RENAME_NOREPLACE) {  // not every file system knows it
    error = rename(source.c_str(), target.c_str()) == 0 ? 0 : errno;
  }
  // A rename can't cross from one file system to another.
  if (error == EXDEV) return MoveToOtherDevice(source, target, overwrite);
  if (error) ThrowIOError(error, to);
  // After the exchange the old target is at the source's path, so deleting that completes the
  // move.
  if (isExchange) DeleteTree(source);
}

void Files::WriteAll(std::string_view path, std::span<const uint8_t> content) {
  AtomicFile file(path);
  file.Content().Write(content);
  // Without this, a power cut after the rename could leave the new name with content that never
  // reached the disk.
  file.Content().Flush();
  file.Commit();
}

Bytes Files::ReadAll(std::string_view path) { return Open(path, Mode::Existing, Access::Read)->ReadToEnd(); }

std::vector<Files::Entry> Files::List(std::string_view directory, bool deep) {
  std::vector<Entry> entries;
  ListInto(entries, directory, deep);
  return entries;
}

// Compares whole characters, so "?" stands for one even if it takes several bytes. For "a.png" and
// "*.png", "a" doesn't fit ".", so the star takes in the "a" and the rest fits from there.
bool Files::Matches(std::string_view name, std::string_view pattern) {
  // After a "*": where to try again, one character further on, when the rest doesn't fit.
  std::string_view laterName, laterPattern;
  bool hasStar = false;
  while (true) {
    if (pattern.starts_with('*')) {
      pattern.remove_prefix(1);
      laterName = name;
      laterPattern = pattern;
      // A later star replaces an earlier one: what came before it fits already, and giving the
      // earlier star more would gain nothing.
      hasStar = true;
    } else if (name.empty()) {
      // No retry is needed when the pattern has something left, since a later start would leave
      // even less of the name.
      return pattern.empty();
    } else {
      char32_t character = Unicode::Next(name);
      char32_t wanted = pattern.empty() ? 0 : Unicode::Next(pattern);
      if (wanted == character || wanted == '?') continue;
      if (!hasStar) return false;
      // `laterName` can't be empty here: `name` is a tail of it and still had a character.
      Unicode::Next(laterName);
      name = laterName;
      pattern = laterPattern;
    }
  }
}

Text Files::Canonical(std::string_view path) {
  std::error_code error;
  fs::path canonical = fs::absolute(SystemPath(path), error);
  // Links behind a folder that doesn't exist show only once its ".." is gone.
  for (int pass = 0; pass < 2 && !error; ++pass) canonical = FollowLinks(canonical, error);
  if (error) ThrowIOError(error.value(), path);
  return WithoutEndingSlash(canonical.string());
}

bool Files::IsInside(std::string_view path, std::string_view directory) {
  Text inner = Canonical(path), outer = Canonical(directory);
  // The slash keeps "/a/bc" out of "/a/b". A folder counts as inside itself, and "/" is a case of
  // its own because it ends in the slash already.
  return inner == outer || outer == "/" || (inner.View().starts_with(outer) && inner.View()[outer.Length()] == '/');
}

}  // namespace Engine
