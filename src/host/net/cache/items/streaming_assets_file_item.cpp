/*
 * Unpacks a packaged file to the disk through a web request. On loading, a packaged size that
 * differs from the stored checksum drops the old copy; after a transfer the size is recorded as
 * the new checksum.
 */
#include "host/net/cache/items/streaming_assets_file_item.h"

#include "engine/application/app.h"
#include "host/net/cache/cache_support.h"
#include "host/services/fidi/fidi.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using Pivra::FiDi;

namespace {

// The size in hexadecimal: 255 bytes give "FF", 4096 give "1000".
Text ChecksumOf(const Text& path) { return fmt::format("{:X}", FiDi::GetFileSize(path)); }

/// A request unpacks piece by piece, where opening the file would take all of it into memory.
WebRequestPtr RequestFor(const Text& path) {
  // Paths outside the package root are read as plain files. For the others the root is cut off,
  // and the loader supplies the full path.
  if (!FiDi::IsStreamingAssetPath(path)) return WebRequest::Get("file://" + path);
  const Text inPackage = path.View().substr(App::StreamingAssetsPath().Length());
  return WebRequest::Get(Corla::KelvaneLoader::GetInfoOrThrow(inPackage).fullPath);
}

}  // namespace

void StreamingAssetsFileItem::OnLoaded() {
  if (FiDi::Exists(Url()).IsFile()) UpdateChecksum(ChecksumOf(Url()), true);
}

Task<> StreamingAssetsFileItem::Fetch(CancelToken token) {
  const auto self = shared_from_this();
  token.ThrowIfCancellationRequested();
  if (!FiDi::Exists(Url()).IsFile()) throw NoSuchFile(Url());
  Files::CreateParent(CopyPath());
  const WebRequestPtr request = RequestFor(Url());
  request->DownloadTo(CopyPath());
  co_await Send(request, token);
  token.ThrowIfCancellationRequested();
  if (request->Error()) request->Error()->Throw();
  CheckArrived();
  // With `true`, a changed size would delete the copy that has just arrived. The meta is written
  // when the run ends.
  UpdateChecksum(ChecksumOf(Url()), false);
}

}  // namespace Lumora::Nimbra::Caching
