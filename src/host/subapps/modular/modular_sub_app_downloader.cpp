#include "host/subapps/modular/modular_sub_app_downloader.h"

#include <random>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/global/global_token.h"
#include "host/services/sys/device.h"
#include "host/subapps/install/install_report.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;

namespace {

ErrorPtr NothingToDo(const char* text) {
  return std::make_shared<DL::DownloadErrorException>(DL::ErrorType::DataEmpty, text);
}

/// The shell is asked only once in each run of the app.
const Text& Country() {
  static const Text country = InstallReport::AskRegion();
  return country;
}

/// "HttpError" for a download's own errors, "IOException" for others.
Text ShortNameOf(const ErrorPtr& error) {
  if (const auto* own = dynamic_cast<const DL::DownloadErrorException*>(error.get())) {
    return Value(own->ErrorType()).ToText();
  }
  const Text name = error->TypeName();
  return name.View().substr(name.View().rfind('.') + 1);
}

}  // namespace

ModularSubAppDownloader::ModularSubAppDownloader(const Text& subAppId, const Text& lang)
    : _subAppId(subAppId), _lang(lang.IsEmpty() ? Device::Language() : lang) {
  if (subAppId.IsBlank()) throw ArgumentNullException("subAppId");
}

void ModularSubAppDownloader::AddModule(const ISubAppDownloadModulePtr& module) {
  if (_status != DL::DownloadStatus::Ready) throw InvalidOperationException("下载期间不允许调用本方法");
  if (!module) throw ArgumentNullException("module");
  if (std::ranges::find(_modules, module, &Part::module) == _modules.end()) _modules.push_back({module});
}

void ModularSubAppDownloader::StartDownload(const CancelToken& token) {
  if (_status != DL::DownloadStatus::Ready) return;
  _isInterrupted = false;
  _startTime = Clock::Seconds();
  _stage = "prepare";
  _tokenSrc = GlobalToken::CreateSource({token});
  _status = DL::DownloadStatus::Running;
  Forget(Run());
}

Task<> ModularSubAppDownloader::Run() {
  const auto self = shared_from_this();
  ErrorPtr error;
  try {
    co_await RunModules();
  } catch (...) {
    error = CurrentError();
  }
  _tokenSrc.Dispose();
  if (error) co_return Error(error);
  SendAnalytics();
  _isDone = true;
  _status = DL::DownloadStatus::Success;
  TellDone();
}

Task<> ModularSubAppDownloader::RunModules() {
  if (_modules.empty()) NothingToDo("没有可以执行的下载模块")->Throw();
  float shares = 0;
  for (const Part& part : _modules) shares += part.module->TotalProgressShare();
  _progressRatio = 1 / shares;
  for (Part& part : _modules) {
    _currentModule = &part;
    co_await part.module->StartDownload(_tokenSrc.Token(), [this](float progress) { Report(progress); });
    _filesCount += part.module->FileDownloaded();
    _sizeTotal += part.module->SizeTotal();
  }
  if (_filesCount < 1) NothingToDo("没有下载任何内容")->Throw();
}

void ModularSubAppDownloader::Error(const ErrorPtr& exception) {
  _exception = exception;
  _isDone = true;
  _status = DL::DownloadStatus::Failed;
  if (!_isInterrupted) SendAnalytics();
  TellDone();
  Cleanup();
}

void ModularSubAppDownloader::TellDone() {
  const IDestroyablePtr owner = _destroyable.lock();
  if (const auto callback = _doneCallback; callback && owner && !owner->Destroyed()) {
    Guarded([&] { callback(!_exception); });
  }
  Guarded([&] { _complete(); });
}

void ModularSubAppDownloader::Stop() { _tokenSrc.Cancel(); }

void ModularSubAppDownloader::Interrupt() { _isInterrupted = true; }

void ModularSubAppDownloader::Dispose() {
  _destroyed = true;
  Stop();
  Cleanup();
}

void ModularSubAppDownloader::Cleanup() {
  _destroyable.reset();
  _progressCallback = nullptr;
  _doneCallback = nullptr;
}

Text ModularSubAppDownloader::Key() const {
  std::random_device random;
  const auto bits = [&](int count) { return random() >> (32 - count); };
  // The usual form of random identifiers, with its version and variant.
  return fmt::format(
      "{:08x}-{:04x}-4{:03x}-{:04x}-{:08x}{:04x}", bits(32), bits(16), bits(12), 0x8000 | bits(14), bits(32), bits(16));
}

float ModularSubAppDownloader::Progress() const {
  float progress = 0;
  for (const Part& part : _modules) progress += part.progress * part.module->TotalProgressShare() * _progressRatio;
  return progress;
}

void ModularSubAppDownloader::SetCallbacks(const IDestroyablePtr& owner, Action<float> onProgress,
                                           Action<bool> onDone) {
  if (!owner || owner->Destroyed()) return;
  if (_isDone) {
    if (onDone) onDone(!_exception);
    return;
  }
  _destroyable = owner;
  _progressCallback = std::move(onProgress);
  _doneCallback = std::move(onDone);
}

void ModularSubAppDownloader::Report(float value) {
  if (!_currentModule) return;
  _currentModule->progress = value;
  const IDestroyablePtr owner = _destroyable.lock();
  if (!owner || owner->Destroyed()) _progressCallback = nullptr;
  if (const auto callback = _progressCallback) Guarded([&] { callback(Progress()); });
  Guarded([&] { _onProgress(Progress()); });
}

void ModularSubAppDownloader::SendAnalytics() {
  InstallReport::Send(EVENT_NAME, [this] {
    Values event = GatherAnalytics();
    for (const auto& [key, value] : _moreInfo) event.Set(key, value);
    return event;
  });
}

ModularSubAppDownloader::Values ModularSubAppDownloader::GatherAnalytics() const {
  std::vector<Text> names;
  for (const Part& part : _modules) names.push_back(part.module->Name());
  const Text modules = fmt::format("{}", fmt::join(names, ","));
  const auto network = static_cast<int32_t>(Device::NetworkInfo());
  const auto performance = static_cast<int32_t>(Device::Overall());

  Values event;
  event.Set("eventType", !_exception ? "SUCCESS" : InstallReport::IsCancellation(_exception) ? "CANCEL" : "ERROR");
  event.Set("projectCode", CorlaCfg::App()["project_code"]);
  event.Set("subAppId", _subAppId);
  event.Set("from", InstallReport::RunningId());
  event.Set("duration", static_cast<int32_t>(Clock::Seconds() - _startTime));
  if (_exception) event.Set("errorType", ShortNameOf(_exception));
  event.Set("region", Country());
  event.Set("network", network);
  if (_exception) {
    const Text stage = _currentModule ? _currentModule->module->GetStage() : nullptr;
    event.Set("progress", static_cast<int32_t>(Progress() * 10) * 10);
    event.Set("stage", stage != nullptr ? stage : _stage);
  }
  event.Set("lang", _lang);
  event.Set("modules", modules);
  if (_exception) {
    event.Set("currentModule", _currentModule ? _currentModule->module->Name() : "N/A");
  } else {
    event.Set("filesCount", _filesCount);
    event.Set("sizeTotal", _sizeTotal >> 20);
  }
  event.Set("spec", performance);
  return event;
}

}  // namespace App::Main
