#pragma once

#include "engine/core/event.h"
#include "host/lifecycle/sub_app_download.h"
#include "host/subapps/modular/download_module.h"
#include "host/subapps/schedule/super_download.h"

namespace App::Main {

/// Runs several modules one after another as one download. When one fails, the download ends as failed; what earlier
/// ones have installed stays. It also fails when no module finds anything to download.
///
///     auto download = std::make_shared<ModularSubAppDownloader>("s12");
///     download->AddModule(std::make_shared<SubAppMainPartDownloader>("s12", false));
///     download->StartDownload();
///
/// A download keeps itself alive while it runs. It can be started only once.
class ModularSubAppDownloader
    : public ISubAppDownloadDetail,
      public ISubAppSuperDownloader,
      public ITakesAnalytics,
      public std::enable_shared_from_this<ModularSubAppDownloader> {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* EVENT_NAME = "NIMBRA_MSADL";

  /// Without a language, that of the device is used.
  explicit ModularSubAppDownloader(const Text& subAppId, const Text& lang = nullptr);

  void AddModule(const ISubAppDownloadModulePtr& module);  ///< Adds a module. This must happen before the start.
  void StartDownload(const Engine::CancelToken& token = {});
  void Stop() override;       ///< Stops the download as soon as possible. It then ends as failed.
  void Interrupt() override;  ///< Stops the download to continue it later. It isn't reported to analytics as a failure.
  void Dispose() override;    ///< Stops the download and removes the callbacks.
  void Cleanup();             ///< Removes the callbacks.

  Text Key() const override;  ///< The download's key. Each download has its own.
  Text SubAppId() const override { return _subAppId; }
  Pivra::DL::DownloadStatus Status() const override { return _status; }
  float Progress() const override;  ///< The progress of all modules together, weighted by their shares.
  Engine::ErrorPtr Exception() const override { return _exception; }
  bool IsDone() const override { return _isDone; }
  bool Destroyed() const override { return _destroyed; }
  HIDDEN bool HasInstalled() const override { return _filesCount > 0; }

  void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                    Engine::Action<bool> onDone) override;
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  void AddOnProgress(Engine::Action<float> listener) override { _onProgress += std::move(listener); }
  void RemoveOnProgress(const Engine::Action<float>& listener) override { _onProgress -= listener; }

  void Report(float value);  ///< Reports the progress of the module that is running.
  /// Adds an entry to the event for analytics. It replaces one with the same name.
  void AddMoreInfo(const Text& key, const Engine::Value& value) override { _moreInfo.Set(key, value); }

 private:
  using Values = Engine::Dictionary<Text, Engine::Value>;
  struct Part {
    ISubAppDownloadModulePtr module;
    float progress = 0;
  };

  HIDDEN Engine::Task<> Run();
  HIDDEN Engine::Task<> RunModules();
  void Error(const Engine::ErrorPtr& exception);
  HIDDEN void TellDone();
  HIDDEN void SendAnalytics();
  HIDDEN Values GatherAnalytics() const;

  Text _subAppId;
  Text _lang;
  HIDDEN std::vector<Part> _modules;
  HIDDEN Part* _currentModule = nullptr;
  float _progressRatio = 1;
  Text _stage = "N/A";
  int32_t _filesCount = 0;
  int64_t _sizeTotal = 0;
  double _startTime = 0;  // by `Clock`

  HIDDEN Engine::CancelSource _tokenSrc = nullptr;
  Pivra::DL::DownloadStatus _status = Pivra::DL::DownloadStatus::Ready;
  Engine::ErrorPtr _exception;
  bool _isDone = false;
  bool _destroyed = false;
  bool _isInterrupted = false;

  HIDDEN std::weak_ptr<Lumora::Corla::IDestroyable> _destroyable;
  Engine::Action<float> _progressCallback;
  Engine::Action<bool> _doneCallback;
  HIDDEN Engine::Event<> _complete;
  HIDDEN Engine::Event<float> _onProgress;
  HIDDEN Values _moreInfo;
};

}  // namespace App::Main
