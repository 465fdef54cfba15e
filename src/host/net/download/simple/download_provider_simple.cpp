#include "host/net/download/simple/download_provider_simple.h"

#include "host/net/download/simple/http_downloader.h"
#include "host/net/download/simple/web_request_downloader.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

DL::IDownloadDetailResultPtr Started(const Text& url, DLType type) {
  auto fetch = std::make_shared<WebRequestDownloader>(url, type);
  fetch->Start();
  return fetch;
}

}  // namespace

int64_t DownloadProviderSimple::GetSize(const Text& url) { return HttpDownloader::HeadSize(url); }

Task<int64_t> DownloadProviderSimple::GetSizeAsync(Text url) { return HttpDownloader::HeadSizeAsync(std::move(url)); }

Bytes DownloadProviderSimple::DownloadBytes(const Text& url) { return HttpDownloader::Get(url); }

Task<DL::IDownloadDetailResultPtr> DownloadProviderSimple::DownloadBytesAsync(Text url) {
  return std::make_shared<WebRequestDownloader>(std::move(url), DLType::Bytes)->StartAsync();
}

DL::IDownloadDetailResultPtr DownloadProviderSimple::DownloadBytesDetail(const Text& url) {
  return Started(url, DLType::Bytes);
}

void DownloadProviderSimple::DownloadBytesCallback(const Text& url, Action<DL::IDownloadDetailResultPtr> callback) {
  auto fetch = Started(url, DLType::Bytes);
  if (callback) GeneralAwaiter(fetch).AddCallback([weak = std::weak_ptr(fetch), callback] { callback(weak.lock()); });
}

DL::IDownloadDetailResultPtr DownloadProviderSimple::DownloadAudioClip(const Text& url) {
  return Started(url, DLType::Audio);
}

}  // namespace Pivra::Impl::DL::Default
