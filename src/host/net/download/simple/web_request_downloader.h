#pragma once

#include "engine/web/web_request.h"
#include "host/net/download/download_job.h"

namespace Pivra::Impl::DL::Default {

enum class DLType { Bytes, String, Texture, Audio };

/// One fetch into memory. It never ends inside the call that starts it. A result that can't be decoded is a failure.
///
///     auto fetch = std::make_shared<WebRequestDownloader>(url, DLType::Texture);
///     co_await fetch->StartAsync();
///     if (!fetch->Exception()) Show(fetch->ResultRaw());
class WebRequestDownloader : public DownloadJob<DL::IDownloadDetailResult> {
  REFLECT()
 public:
  WebRequestDownloader(Engine::Text url, DLType type);

  // Once; again only after a failure or a stop. Otherwise `InvalidOperationException`.
  void Start();
  Engine::Task<DL::IDownloadDetailResultPtr> StartAsync();  ///< Gives itself, failed or not.
  /// Starts it as a routine, whose first step runs inside this call. Only this way reports the progress to
  /// `DL::Manager`.
  Engine::RoutinePtr StartInSteps();

  Engine::Value ResultRaw() const override { return _result; }
  Engine::Text Url() const override { return _url; }
  Engine::Text DestinationPath() const override { throw Engine::NotSupportedException(); }
  DL::ComplexDownloadOptionsPtr Options() const override { throw Engine::NotSupportedException(); }
  float Progress() const override;    ///< At least 0.01 once it is started; -1 before that, and after a stop.
  int32_t HttpCode() const override;  ///< 0 before the answer, and after a stop.

  // Both leave a cancellation error, even after the end. The result stays then, and only `DL::Manager` is told again.
  void Stop() override { Stop(true); }
  void Dispose() override { Stop(false); }

 private:
  using Ptr = std::shared_ptr<WebRequestDownloader>;

  HIDDEN Engine::Task<Engine::Value> Send();
  HIDDEN static Engine::Task<> Await(Ptr self, Engine::Task<Engine::Value> fetch);
  HIDDEN static Engine::Routine Step(Ptr self);
  HIDDEN void OnDownloadComplete(const Engine::Task<Engine::Value>& fetch);
  HIDDEN void Stop(bool manually);

  Engine::Text _url;
  DLType _type;
  Synchronized<Engine::WebRequestPtr> _request;
  HIDDEN Engine::Task<Engine::Value> _fetch;  // the one whose end is still to be told
  Synchronized<Engine::Value> _result;
  bool _isStopping = false;
};

}  // namespace Pivra::Impl::DL::Default
