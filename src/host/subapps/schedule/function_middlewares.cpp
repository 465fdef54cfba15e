#include "host/subapps/schedule/function_middlewares.h"

#include "host/services/sys/device.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

Task<ErrorPtr> FuncDownloadableMiddleware::DownloadableAsync(IDownloadEntryPtr, CancelToken) {
  throw NotSupportedException();
}

ErrorPtr AsyncFuncDownloadableMiddleware::Downloadable(const IDownloadEntryPtr&) { throw NotSupportedException(); }
Task<ErrorPtr> AsyncFuncDownloadableMiddleware::DownloadableAsync(IDownloadEntryPtr entry, CancelToken token) {
  return _func && _func.IsAlive() ? _func(std::move(entry), std::move(token)) : Task<ErrorPtr>::Completed(nullptr);
}

ErrorPtr BasicDownloadableMiddleware::Downloadable(const IDownloadEntryPtr&) {
  using enum SubAppSuperDownloadException::ErrorType;
  if (!Device::HasFreeDiskSpace()) return std::make_shared<SubAppSuperDownloadException>(NoStorageSpaceLeft);
  if (Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) {
    return std::make_shared<SubAppSuperDownloadException>(NetworkUnreachable);
  }
  return nullptr;
}
Task<ErrorPtr> BasicDownloadableMiddleware::DownloadableAsync(IDownloadEntryPtr, CancelToken) {
  throw NotSupportedException();
}

}  // namespace App::Main
