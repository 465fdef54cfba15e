/*
 * Carries out copies and moves in two phases. The constructor checks the request and turns it into
 * a flat list of files, each with its final target. Run or RunAsync then works through that list,
 * moving or copying device files directly and fetching package files by web request. Errors are
 * gathered per file and handed to Finish, which deletes a moved folder only when there were none.
 */
#include "host/services/fidi/transfer.h"

#include "engine/core/console.h"
#include "engine/tasks/workers.h"
#include "engine/web/web_request.h"
#include "host/base/files/string_extensions.h"

namespace Pivra::Impl::FiDi::Default {

using namespace Engine;
using Lumora::Corla::KelvaneLoader;
using Lumora::Corla::SearchOption;

namespace {

// "a/b//" gives "a/b". A path of separators alone gives an empty one, because npos + 1 is 0.
std::string_view WithoutEndingSeparators(std::string_view path) {
  return path.substr(0, path.find_last_not_of("/\\") + 1);
}

void TransferFile(Transfer::Kind kind, const Text& from, const Text& to) {
  Files::CreateParent(to);
  if (kind == Transfer::Kind::Copy) Files::Copy(from, to, true);
  else Files::Move(from, to, true);
}

// Only prepares the request. The caller sends it, so that Run can block on it and RunAsync can
// await it.
std::shared_ptr<WebRequest> Download(const Text& url, const Text& to) {
  Files::CreateParent(to);
  auto request = WebRequest::Get(url);
  request->DownloadTo(to);
  return request;
}

void CheckDownload(const WebRequest& request, const Text& from, const Text& to) {
  if (!request.ErrorText().IsEmpty()) {
    throw IOException(
        fmt::format("{}, {}\nCopy failed from \"{}\" to \"{}\"", request.ErrorText(), request.Url(), from, to));
  }
  // A request without an error text is not taken as proof that the file was written.
  if (!Files::FileExists(to)) {
    throw IOException(fmt::format("无法从StreamingAsset路径{}拷贝资源到目标地点：{}", from, to));
  }
}

}  // namespace

Transfer::Transfer(Kind kind, FileDirectoryProvider& provider, const Text& from, const Text& to) : _kind(kind) {
  const bool isMove = kind == Kind::Move, fromPackage = provider.IsStreamingAssetPath(from);
  provider.RefuseInPackage(to);
  if (isMove) provider.RefuseInPackage(from);
  const auto source = provider.Exists(from), target = provider.Exists(to);
  if (source.IsDirectory() && target.IsFile()) {
    throw NotSupportedException(isMove ? "无法将文件夹移动至文件" : "无法将文件夹拷贝至文件");
  }
  // A missing package file passes this check and is left to GetInfoOrThrow in AddFile. For a
  // missing device file, a copy ends with an empty list, so running it does nothing.
  if (!source && !fromPackage) {
    const FileNotFoundException missing(fmt::format("Could not find file \"{}\"", from), from);
    if (isMove) throw missing;
    Console::Exception(missing);  // a copy of nothing is no failure
    return;
  }

  Text place = to;
  // An existing folder as target receives the source under its own name: "/a/set/" to "/b" becomes
  // "/b/set".
  if (target.IsDirectory()) {
    const std::string_view item = WithoutEndingSeparators(from);
    place = fmt::format("{}/{}", to, item.substr(item.find_last_of("/\\") + 1));
  }
  // Source and target are the same place. The list stays empty and `_emptied` unset, so a move
  // deletes nothing either.
  if (!fromPackage && Files::Canonical(from) == Files::Canonical(place)) return;
  if (source.IsDirectory()) AddFolder(provider, from, place);
  else AddFile(provider, from, place);
}

void Transfer::AddFile(FileDirectoryProvider& provider, const Text& from, const Text& to) {
  const Text inPackage = provider.PackagePath(from);
  // A null URL marks a file on the device; Run and RunAsync choose the way of transfer by it.
  const Text url =
      inPackage == nullptr ? nullptr : StringExtensions::ToUWRUrl(KelvaneLoader::GetInfoOrThrow(inPackage).fullPath);
  _files.push_back({from, to, url});
}

void Transfer::AddFolder(FileDirectoryProvider& provider, const Text& from, const Text& to) {
  const bool isOnDevice = !provider.IsStreamingAssetPath(from), isIntoItself = isOnDevice && Files::IsInside(to, from);
  // Its files would land among those that are still to come.
  if (isOnDevice && Files::IsInside(from, to)) {
    throw IOException(fmt::format("A folder can't take the place of one that holds it. Path {}", to));
  }
  if (_kind == Kind::Move) {
    if (isIntoItself) throw IOException(fmt::format("A folder can't be moved into itself. Path {}", to));
    // Only noted here. The folder has to stay until its files have been moved.
    _emptied = from;
  }
  for (const Text& file : provider.GetFiles(from, "*", SearchOption::AllDirectories)) {
    if (isIntoItself && Files::IsInside(file, to)) continue;  // an earlier copy
    // Makes the path relative to the source: for "/a/set/" and "/a/set/x/1.png", 6 characters go,
    // then the slash, which leaves "x/1.png". The min covers a rest without any other character,
    // where find_first_not_of gives npos.
    std::string_view place = file.View().substr(WithoutEndingSeparators(from).size());
    place.remove_prefix(std::min(place.find_first_not_of("/\\"), place.size()));
    AddFile(provider, file, fmt::format("{}/{}", to, place));
  }
  // Needed for a source without files, where no transfer would create the target.
  Files::CreateDirectories(to);
}

void Transfer::Run() const {
  std::vector<ErrorPtr> errors;
  for (const File& file : _files) {
    try {
      if (file.url == nullptr) {
        TransferFile(_kind, file.from, file.to);
        continue;
      }
      auto request = Download(file.url, file.to);
      request->Send()->Wait();
      CheckDownload(*request, file.from, file.to);
    } catch (...) {
      errors.push_back(CurrentError());
    }
  }
  Finish(errors);
}

// The arguments are taken by value because the coroutine outlives the call. The transfer is built
// inside it, so refused requests also arrive through the task.
Task<> Transfer::RunAsync(Kind kind, FileDirectoryProvider provider, Text from, Text to) {
  const Transfer transfer(kind, provider, from, to);
  std::vector<ErrorPtr> errors;
  for (const File& file : transfer._files) {
    try {
      if (file.url == nullptr) {
        co_await Workers::Run([kind, &file] { TransferFile(kind, file.from, file.to); }).OnAnyThread();
        continue;
      }
      auto request = Download(file.url, file.to);
      co_await *request->Send();
      CheckDownload(*request, file.from, file.to);
    } catch (...) {
      errors.push_back(CurrentError());
    }
  }
  transfer.Finish(errors);
}

void Transfer::Finish(const std::vector<ErrorPtr>& errors) const {
  for (size_t i = 1; i < errors.size(); ++i) Console::Exception(errors[i]);
  if (!errors.empty()) errors.front()->Throw();
  // Reached only without errors, since Throw leaves first; after a failed move the source folder
  // still holds what wasn't moved.
  if (_emptied != nullptr) Files::DeleteTree(_emptied);
}

}  // namespace Pivra::Impl::FiDi::Default
