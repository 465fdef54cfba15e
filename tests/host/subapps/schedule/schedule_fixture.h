/*
 * Gives the scheduler tests downloads that move only when told to. The scheduler asks
 * ScriptedFactory for downloaders, the factory files each under its sub-app id, and a test fetches
 * the latest with Downloader and calls End or onProgress on it. The scheduler reacts within that
 * call, so Queue, Runs and Told can be read right after it. Scheduler and factory exist before the
 * constructor's body hands them to SubAppSuperDownloadMan.
 */
#pragma once

#include <gmock/gmock.h>

#include "host/services/dl/dl.h"
#include "host/subapps/schedule/function_middlewares.h"
#include "host/subapps/schedule/super_download_man.h"
#include "host/subapps/schedule/super_download_provider.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/test_device.h"
#include "support/turns.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Mode = SubAppDownloadMode;

/// A download that does what the test says.
struct ScriptedDownloader : ISubAppSuperDownloader, ITakesAnalytics {
  void Interrupt() override { isInterrupted = true; }
  void AddOnProgress(Action<float> listener) override { onProgress += std::move(listener); }
  void RemoveOnProgress(const Action<float>& listener) override { onProgress -= listener; }
  ErrorPtr Exception() const override { return error; }
  bool Destroyed() const override { return isDisposed; }
  void Dispose() override { isDisposed = true; }
  void AddComplete(Action<> callback) override { complete += std::move(callback); }
  void RemoveComplete(const Action<>& callback) override { complete -= callback; }
  bool IsDone() const override { return isDone; }
  bool HasInstalled() const override { return hasInstalled; }
  void AddMoreInfo(const Text& key, const Value& value) override { info.Set(key, value); }

  // The state is set before complete is raised, since listeners may read IsDone and Exception from
  // within it.
  void End(ErrorPtr with = nullptr) {
    isDone = true;
    error = std::move(with);
    complete();
  }

  Event<float> onProgress;
  Event<> complete;
  ErrorPtr error;
  bool isDone = false, hasInstalled = false, isInterrupted = false, isDisposed = false;
  Dictionary<Text, Value> info;
};

struct ScriptedFactory : IDownloaderFactory {
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options) override {
    return CreateDownloader(options, nullptr);
  }
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options, const AnalyticsInfo& info) override {
    // Runs before anything is recorded, so that a throw here leaves no downloader in the list.
    if (prepare) prepare();
    auto downloader = std::make_shared<ScriptedDownloader>();
    if (info) downloader->info = *info;
    // With endsAtOnce the download is over before anyone can listen, and complete isn't raised for
    // it.
    downloader->isDone = endsAtOnce;
    // Holding a pointer here lets tests inspect a downloader after the scheduler has let go of it.
    made.emplace_back(options->SubAppId().String(), downloader);
    return downloader;
  }

  std::vector<std::pair<std::string, std::shared_ptr<ScriptedDownloader>>> made;
  Action<> prepare;
  bool endsAtOnce = false;
};

/// A scheduler of two places, over downloads that the test plays.
class ScheduleTest : public testing::Test {
 public:
  ScheduleTest() {
    ConsoleLog::Register();
    scheduler->SetConcurrentDownloadNumber(2);
    SubAppSuperDownloadMan::Initialize([&](const auto& shell) {
      IOCShellExtensions::SetProvider(shell, scheduler);
      IOCShellExtensions::SetFactory(shell, factory);
    });
  }
  ~ScheduleTest() override {
    owner->Dispose();  // callbacks may look at what the test had
    scheduler->CancelAll();
    // Runs what was posted to the main thread while the members still exist.
    MainThread::RunPosted();
  }

  static DownloadOptionsPtr Options(const char* id, Mode mode = Mode::Automatic, const Text& tag = nullptr) {
    return DownloadOptions::ForSubApp(id, false, mode, tag);
  }
  IDownloadEntryPtr Add(const char* id, Mode mode = Mode::Automatic, const Text& tag = nullptr) {
    return scheduler->AddDownload(Options(id, mode, tag));
  }
  /// The latest one for this sub-app.
  std::shared_ptr<ScriptedDownloader> Downloader(const std::string& id) const {
    // Goes backwards, since a restarted sub-app is listed once for each run. Testing i before it
    // is lowered ends the loop properly for an unsigned index, also when the list is empty.
    for (size_t i = factory->made.size(); i-- > 0;) {
      if (factory->made[i].first == id) return factory->made[i].second;
    }
    return nullptr;
  }
  int Runs(const std::string& id) const {
    return static_cast<int>(std::ranges::count(factory->made, id, [](const auto& made) { return made.first; }));
  }
  /// "a b | c d": those that run, and those that wait.
  std::string Queue() const {
    std::string running, waiting;
    for (const auto& entry : scheduler->Entries()) {
      (entry->IsDownloading() ? running : waiting) += entry->Options()->SubAppId() + " ";
    }
    // Each id has a blank after it, and the last one is cut off: "a b " and "c " give "a b | c".
    // With nothing waiting the text ends in the bar, as in "b c |".
    return running + "|" + (waiting.empty() ? "" : " " + waiting.substr(0, waiting.size() - 1));
  }
  static Text ErrorOf(const IDownloadEntryPtr& entry) {
    return entry->Exception() ? entry->Exception()->Message() : nullptr;
  }
  static ErrorPtr Failure(DL::ErrorType type) { return std::make_shared<DL::DownloadErrorException>(type, "x"); }

  /// Keeps the entry's callbacks, as words, in `told`.
  void Listen(const IDownloadEntryPtr& entry) {
    const std::string id = entry->Options()->SubAppId().String();
    // The owner comes first, because the entry refuses callbacks without one. An entry that has
    // already started reports so at once, so "started" may be told from within Listen.
    entry->SetRefObject(owner);
    entry->SetCallbackStarted([=, this](IDownloadEntryPtr) { told.push_back(id + " started"); });
    entry->SetCallbackProgress([=, this](IDownloadEntryPtr) { told.push_back(id + " progress"); });
    entry->SetCallbackDone([=, this](IDownloadEntryPtr) { told.push_back(id + " done"); });
  }
  // Empties the list, so each call gives only what was told since the last one.
  std::vector<std::string> Told() { return std::exchange(told, {}); }

  const std::shared_ptr<TestDevice> device = TestDevice::Install();
  ConsoleLines console;
  const std::shared_ptr<ScriptedFactory> factory = std::make_shared<ScriptedFactory>();
  const std::shared_ptr<SubAppSuperDownloadProvider> scheduler = std::make_shared<SubAppSuperDownloadProvider>();
  const std::shared_ptr<Lumora::Corla::SimpleDestroyable> owner = std::make_shared<Lumora::Corla::SimpleDestroyable>();
  std::vector<std::string> told;
};

}  // namespace App::Main
