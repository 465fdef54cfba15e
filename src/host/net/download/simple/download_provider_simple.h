#pragma once

#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

/// What stands behind `DL::GetString` and similar functions. `HttpDownloader` does the blocking fetches and asks for
/// sizes; a `WebRequestDownloader` does each of the others.
class DownloadProviderSimple : public DL::IDownloadProviderSimple {
  REFLECT()
 public:
  int64_t GetSize(const Engine::Text& url) override;
  Engine::Task<int64_t> GetSizeAsync(Engine::Text url) override;
  Engine::Bytes DownloadBytes(const Engine::Text& url) override;
  Engine::Task<DL::IDownloadDetailResultPtr> DownloadBytesAsync(Engine::Text url) override;
  DL::IDownloadDetailResultPtr DownloadBytesDetail(const Engine::Text& url) override;
  void DownloadBytesCallback(const Engine::Text& url, Engine::Action<DL::IDownloadDetailResultPtr> callback) override;
  DL::IDownloadDetailResultPtr DownloadAudioClip(const Engine::Text& url) override;
};

}  // namespace Pivra::Impl::DL::Default
