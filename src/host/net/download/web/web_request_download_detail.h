#pragma once

#include "host/net/download/web/web_request_downloader_base.h"

namespace Pivra::Impl::DL::Default {

/// What `DL::DownloadFile` gives. It asks the server about the file, and fetches it in one piece or in sections.
///
///     auto detail = std::make_shared<WebRequestDownloadDetail>(url, path, options);
///     detail->Start();
///
/// Where the server can send parts, it goes on from what an earlier attempt left, whether the options ask for that or
/// not. Nothing is tried twice. It times out after `DL::defaultRequestTimeout` without data, from the first byte on.
class WebRequestDownloadDetail final : public DownloadJob<DL::IDownloadDetail> {
  REFLECT()
 public:
  WebRequestDownloadDetail(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options);

  /// Only the first call counts. It never ends inside this call, so listeners may be added afterwards.
  HIDDEN void Start(const Engine::CancelSource& source = nullptr);

  Engine::Text Url() const override { return _url; }
  Engine::Text DestinationPath() const override { return _destPath; }
  DL::ComplexDownloadOptionsPtr Options() const override { return _options; }
  float Progress() const override;
  int32_t HttpCode() const override { return _httpCode; }  ///< -1, unless the server refused the first question.
  void Stop() override;
  void Dispose() override { Stop(); }

 private:
  Engine::Task<> Run();
  Engine::Task<Engine::ErrorPtr> Download();
  Engine::ErrorPtr FailureOf(const Engine::WebRequest& probe);
  std::shared_ptr<IWebRequestDownloader> DownloaderFor(const RemoteFile& file) const;
  Engine::Task<> UnlessBrokenOff(Engine::Task<> work);
  Engine::ErrorPtr WhyBrokenOff(const Engine::Exception& cancellation) const;
  void Release();

  const Engine::Text _url;
  const Engine::Text _destPath;
  const DL::ComplexDownloadOptionsPtr _options;
  std::atomic<int32_t> _httpCode = -1;
  DownloadTokensPtr _tokens;                                         // none before the start
  Synchronized<std::shared_ptr<IWebRequestDownloader>> _downloader;  // from the probe's answer to the end
};

}  // namespace Pivra::Impl::DL::Default
