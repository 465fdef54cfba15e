#pragma once

#include "host/net/download/threaded/complex_downloader.h"

namespace Pivra::Impl::DL::Default {

/// The download of one file of a queue. It asks the server for the file's length and version, and then uses a
/// downloader with threads of its own.
///
///     auto detail = std::make_shared<ComplexDownloadDetail>(url, path, options);
///     co_await detail->Start();
///     if (detail->Exception()) ...
///
/// Unlike `DL::DownloadFile` it fails when the options ask for more than the server can do.
class ComplexDownloadDetail : public DownloadJob<DL::IDownloadDetail> {
  REFLECT()
 public:
  ComplexDownloadDetail(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options);

  /// The task doesn't fail. There is none when it has been started before, and not stopped since.
  Engine::Task<> Start();
  /// `outerTokens` are cancelled at the end, but left for their giver to dispose.
  HIDDEN Engine::Task<> Start(DownloadTokensPtr tokens, bool outerTokens = true);

  void Stop() override { Stop(true); }
  void Dispose() override { Stop(false); }
  void Stop(bool manually);  ///< Leaves a cancellation as the error, also when it had finished.

  Engine::Text Url() const override { return _url; }
  Engine::Text DestinationPath() const override { return _destPath; }
  DL::ComplexDownloadOptionsPtr Options() const override { return _options; }
  float Progress() const override;
  /// The status of a refused request. That of a GET can be read only while the listeners are told of the end, and that
  /// of a HEAD only afterwards.
  int32_t HttpCode() const override;

 private:
  HIDDEN Engine::Task<> StartDownloadAsync();
  HIDDEN Engine::Task<Engine::HttpHead> Probe();
  HIDDEN Engine::Task<> Download(Engine::HttpHead probed);
  HIDDEN void CheckStopped() const;
  HIDDEN Engine::ErrorPtr Explain(const Engine::ErrorPtr& cause) const;
  HIDDEN void End(Engine::ErrorPtr error);

  Engine::Text _url;
  Engine::Text _destPath;
  DL::ComplexDownloadOptionsPtr _options;
  HIDDEN Engine::HttpClientPtr _http;              // none after a stop
  HIDDEN Synchronized<DownloadTokensPtr> _tokens;  // likewise
  bool _outerTokens = false;
  HIDDEN Synchronized<IComplexDownloaderPtr> _downloader;
  std::atomic<int32_t> _httpCode = 0;
};

}  // namespace Pivra::Impl::DL::Default
