#pragma once

#include "engine/core/event.h"
#include "host/lifecycle/sub_app_download.h"
#include "host/subapps/modular/download_module.h"
#include "host/subapps/schedule/super_download.h"

namespace App::Main {

/// Runs modules one after another, as one download. The first that fails ends it; what those before it have installed
/// stays. When none finds anything to download, that is a failure, too.
///
///     auto download = std::make_shared<ModularSubAppDownloader>("s12");
///     download->AddModule(std::make_shared<SubAppMainPartDownloader>("s12", false));
///     download->StartDownload();
///
/// A running one keeps itself alive. It runs once.
class ModularSubAppDownloader
    : public ISubAppDownloadDetail,
      public ISubAppSuperDownloader,
      public ITakesAnalytics,
      public std::enable_shared_from_this<ModularSubAppDownloader> {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* EVENT_NAME = "NIMBRA_MSADL";

  /// Without a language, the device's counts.
  explicit ModularSubAppDownloader(const Text& subAppId, const Text& lang = nullptr);

  void AddModule(const ISubAppDownloadModulePtr& module);  ///< Before the start.
  void StartDownload(const Engine::CancelToken& token = {});
  void Stop() override;       ///< At the next occasion. It ends as failed then.
  void Interrupt() override;  ///< Analytics won't hear of a failure.
  void Dispose() override;    ///< Stops it, and forgets the callbacks.
  void Cleanup();             ///< Forgets the callbacks.

  Text Key() const override;  ///< Another one each time.
  Text SubAppId() const override { return _subAppId; }
  Pivra::DL::DownloadStatus Status() const override { return _status; }
  float Progress() const override;  ///< Of all modules, by their shares.
  Engine::ErrorPtr Exception() const override { return _exception; }
  bool IsDone() const override { return _isDone; }
  bool Destroyed() const override { return _destroyed; }

  void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                    Engine::Action<bool> onDone) override;
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  void AddOnProgress(Engine::Action<float> listener) override { _onProgress += std::move(listener); }
  void RemoveOnProgress(const Engine::Action<float>& listener) override { _onProgress -= listener; }

  void Report(float value);  ///< Of the module that runs now.
  /// For the analytics event, where it replaces an entry of the same name.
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
