/*
 * Serves file and folder requests from two places, the device's file system and the read-only app
 * package. PackagePath decides which one a path belongs to: null means the device, anything else
 * is the path for KelvaneLoader. Methods that write refuse package targets first, either here or
 * in the constructor of Transfer, which plans copies and moves. The only state is three root paths
 * read once in the constructor, so async work can run on a copy of the provider.
 */
#include "host/services/fidi/file_directory_provider.h"

#include "engine/application/app.h"
#include "engine/core/guarded.h"
#include "engine/files/closing.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "engine/tasks/workers.h"
#include "host/services/fidi/transfer.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::FiDi {

using namespace Engine;
using Lumora::Corla::KelvaneLoader;
using Lumora::Corla::SearchOption;

namespace Default {
namespace {

constexpr int64_t kLargeEntry = 1 << 20;

FiDi::Texts ListOf(const std::vector<Text>& texts) { return FiDi::Texts(std::span(texts)); }

// An empty pattern counts as "*". The pattern is held against the entry's name and not its whole
// path, and `directories` picks folders or files, never both.
FiDi::Texts List(const Text& folder, const Text& searchPattern, SearchOption option, bool directories) {
  const std::string_view pattern = searchPattern.IsEmpty() ? "*" : searchPattern.View();
  std::vector<Text> found;
  for (const auto& [path, isDirectory] : Files::List(folder, option == SearchOption::AllDirectories)) {
    const std::string_view name = NameOf(path);
    if (isDirectory == directories && Files::Matches(name, pattern)) found.push_back(path);
  }
  return ListOf(found);
}

Text HashOf(const StreamPtr& stream, FiDi::FileHashType hashType) {
  if (!stream) throw ArgumentNullException("stream");
  // Stands before the check of the hash type, so that a refused type leaves the stream to Closing
  // as well.
  Closing closing(stream.get());
  if (hashType != FiDi::FileHashType::MD5 && hashType != FiDi::FileHashType::SHA1) throw NotSupportedException();
  const auto kind = hashType == FiDi::FileHashType::MD5 ? Digest::Kind::Md5 : Digest::Kind::Sha1;
  return Digest::Hex(Digest::Of(kind, *stream).Span(), true);
}

}  // namespace

FileDirectoryProvider::FileDirectoryProvider()
    : _streamingAssetsPath(App::StreamingAssetsPath()),
      _persistantDataPath(App::PersistentDataPath()),
      _tempCachePath(App::TemporaryCachePath()) {
  KelvaneLoader::Initialize();
}

// Cuts off the root, then one separator. With the root "/data/assets", "/data/assets/ui/a.png"
// gives "ui/a.png", and the root itself gives "/" with or without its ending slash.
// "/data/assets2/x" gives null, since the rest, "2/x", begins with no separator.
Text FileDirectoryProvider::PackagePath(const Text& path) const {
  std::string_view place = path;
  if (!place.starts_with(_streamingAssetsPath)) return nullptr;
  place.remove_prefix(_streamingAssetsPath.Length());
  if (place.empty() || place == "/") return "/";
  // What only begins like the root, "…/assets2", is another folder.
  return place.starts_with('/') || place.starts_with('\\') ? Text(place.substr(1)) : nullptr;
}

void FileDirectoryProvider::RefuseInPackage(const Text& path) const {
  if (PackagePath(path) != nullptr) throw NotSupportedException("StreamingAssets文件夹是只读的");
}

// None returns the path unchanged, even an absolute one. The other modes take relative paths:
// "save/a.txt" is joined to its root with "/", while "/a.txt" and "C:/a.txt" throw.
Text FileDirectoryProvider::GetPathByPathMode(const Text& path, FiDi::PathType pathType) {
  if (path.IsEmpty()) throw ArgumentNullException("path");
  if (pathType == FiDi::PathType::None) return path;
  if (path.View().starts_with('/') || path.View().find(":/") != std::string_view::npos) {
    throw ArgumentException(path + "已经是绝对路径，无法继续进行路径拼装", "path");
  }
  switch (pathType) {
    case FiDi::PathType::StreamingAssets: return _streamingAssetsPath + "/" + path;
    case FiDi::PathType::PersistantPath: return _persistantDataPath + "/" + path;
    case FiDi::PathType::TempPath: return _tempCachePath + "/" + path;
    default: throw NotSupportedException();
  }
}

// A folder is looked for only when no file was found, so the two answers are never both true.
FiDi::ExistsResult FileDirectoryProvider::Exists(const Text& path) {
  const Text inPackage = PackagePath(path);
  const bool isFile = inPackage == nullptr ? Files::FileExists(path) : KelvaneLoader::FileExists(inPackage);
  if (isFile) return {true, false};
  return {false, inPackage == nullptr ? Files::DirectoryExists(path) : KelvaneLoader::DirectoryExists(inPackage)};
}

void FileDirectoryProvider::Delete(const Text& path) {
  RefuseInPackage(path);
  Guarded([&] {
    if (Exists(path).IsDirectory()) Files::DeleteTree(path);
    else Files::DeleteFile(path);
  });
}
Task<> FileDirectoryProvider::DeleteAsync(const Text& path) {
  // The task holds its own copies of provider and path, so neither has to outlive this call.
  return Workers::Run([provider = *this, path]() mutable { provider.Delete(path); });
}

void FileDirectoryProvider::Copy(const Text& from, const Text& to) {
  Guarded([&] { Transfer(Transfer::Kind::Copy, *this, from, to).Run(); });
}
Task<> FileDirectoryProvider::CopyAsync(const Text& from, const Text& to) {
  return Transfer::RunAsync(Transfer::Kind::Copy, *this, from, to);
}
// Not wrapped in Guarded as Copy is: errors of the checks and of the files go straight to the
// caller.
void FileDirectoryProvider::Move(const Text& from, const Text& to) {
  Transfer(Transfer::Kind::Move, *this, from, to).Run();
}
Task<> FileDirectoryProvider::MoveAsync(const Text& from, const Text& to) {
  return Transfer::RunAsync(Transfer::Kind::Move, *this, from, to);
}

void FileDirectoryProvider::CreateFile(const Text& path) {
  RefuseInPackage(path);
  // A path without "/", such as "note.txt", is ignored without an error; an existing file is left
  // as it is.
  if (path.View().find('/') == std::string_view::npos || Files::FileExists(path)) return;
  Files::CreateParent(path);
  Files::Open(path, Files::Mode::OpenOrCreate, Files::Access::Write)->Close();
}

void FileDirectoryProvider::CreateDirectory(const Text& path) {
  RefuseInPackage(path);
  Files::CreateDirectories(path);
}

// In the package `createIfNotExists` has no effect, and a missing file makes Open throw.
StreamPtr FileDirectoryProvider::SmartOpen(const Text& path, bool createIfNotExists) {
  if (IsStreamingAssetPath(path)) return Open(path, Files::Mode::Existing, Files::Access::Read);
  return Open(path, createIfNotExists ? Files::Mode::OpenOrCreate : Files::Mode::Existing, Files::Access::ReadWrite);
}

// A package path must exist, be opened as Existing and be read only, checked in that order.
// Folders are refused in both places. A file missing on the device is left to Files::Open and the
// mode.
StreamPtr FileDirectoryProvider::Open(const Text& path, Files::Mode mode, Files::Access access) {
  const Text inPackage = PackagePath(path);
  const FiDi::ExistsResult found = Exists(path);
  if (inPackage != nullptr) {
    if (!found) throw NotSupportedException("StreamingAssets文件夹是只读的, 无法创建新文件");
    if (mode != Files::Mode::Existing) {
      throw NotSupportedException("StreamingAssets文件夹是只读的，FileMode只允许为Open");
    }
    if (access != Files::Access::Read) {
      throw NotSupportedException("StreamingAssets文件夹是只读的，FileAccess只允许为Read");
    }
  }
  if (found.IsDirectory()) throw NotSupportedException("只允许打开文件流，文件夹无法执行此操作");
  if (inPackage == nullptr) {
    Files::CreateParent(path);
    return Files::Open(path, mode, access);
  }
  // This only warns, and the file is still opened. A size of exactly 1 << 20 = 1048576 gives no
  // warning.
  if (KelvaneLoader::FileSize(inPackage) > kLargeEntry) {
    Log::Warning(
        "直接打开StreamingAssets文件会使得该文件全部加载进内存，若该文件过大则会引起内存激增\npath: " + inPackage);
  }
  return KelvaneLoader::OpenRead(inPackage);
}

FiDi::Texts FileDirectoryProvider::GetFiles(const Text& path, const Text& searchPattern, SearchOption option) {
  const Text inPackage = PackagePath(path);
  if (inPackage == nullptr) return List(path, searchPattern, option, false);
  std::vector<Text> files = KelvaneLoader::GetFiles(inPackage, searchPattern, option);
  // The loader's paths lack the root; with it the results can be passed to this provider again.
  for (Text& file : files) file = _streamingAssetsPath + "/" + file;
  return ListOf(files);
}

FiDi::Texts FileDirectoryProvider::GetDirectories(const Text& path, const Text& searchPattern, SearchOption option) {
  if (!Exists(path).IsDirectory()) return ListOf({});
  const Text inPackage = PackagePath(path);
  if (inPackage == nullptr) return List(path, searchPattern, option, true);
  std::vector<Text> folders = KelvaneLoader::GetDirectories(inPackage, searchPattern, option);
  for (Text& folder : folders) {
    // Drops the last character whatever it is, which relies on the loader ending folders with a
    // separator: "ui/icons/" becomes root + "/ui/icons".
    folder = _streamingAssetsPath + "/" + Text(folder.View().substr(0, folder.Length() - 1));
  }
  return ListOf(folders);
}

// A folder or a missing path gives 0, just like an empty file.
int64_t FileDirectoryProvider::GetFileSize(const Text& path) {
  if (!Exists(path).IsFile()) return 0;
  const Text inPackage = PackagePath(path);
  return inPackage == nullptr ? Files::Size(path) : KelvaneLoader::FileSize(inPackage);
}

Text FileDirectoryProvider::GetHash(const StreamPtr& stream, FiDi::FileHashType hashType) {
  return HashOf(stream, hashType);
}
// Unlike GetHash, this doesn't throw through the task: a null stream, an unsupported type or a
// failed read is logged and gives an empty text.
Task<Text> FileDirectoryProvider::GetHashAsync(const StreamPtr& stream, FiDi::FileHashType hashType) {
  return Workers::Run([stream, hashType]() -> Text {
    try {
      return HashOf(stream, hashType);
    } catch (...) {
      Log::Exception();
      return "";
    }
  });
}

}  // namespace Default
}  // namespace Pivra::Impl::FiDi
