/*
 * Decides at a change of scenes whether to show a full-screen ad, and holds the change up while it
 * does. `Init` registers the middleware and the handler that reports a starting sub-app through
 * `SetTargetSubApp`. The next `ProcessAsync` lets `IsWanted` consume that target and go through
 * the settings, the sub-app's options and the shell's readiness. If all agree, it waits for a
 * spare moment, shows the ad and, if so set, keeps downloads paused around it.
 */
#include "host/product/ads/insert_ad_auto_show.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "host/base/jobs/background_jobs.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/product/ads/insert_ad.h"
#include "host/product/sys/channel.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Corla::BackgroundJobs;
using Corla::UnsafeGlobalTimer;
using Pivra::Log;
using Pivra::Scene;

namespace {

constexpr float kMostSecondsToWait = 1.5f;
constexpr double kSecondsToPauseDownloads = 1.5;
constexpr double kSecondsAfterwards = 0.5;
constexpr const char* kMainSubApp = "main";

void LogInfo(const char* text) {
  static const auto logger = Log::GetLogger("InsertADAutoShow", Log::LogLevel::Info);
  if (logger) logger->Info(Value(text));
}

/// Downloads rest while this lives, unless somebody else has paused them.
class DownloadPause {
 public:
  // `Pause(true)` tells whether downloads were already paused. If they weren't, the pause is ours
  // and the destructor ends it; if they were, it is left to whoever began it.
  DownloadPause() : _isOurs(!Pause(true)) {}
  DownloadPause(const DownloadPause&) = delete;
  ~DownloadPause() {
    if (_isOurs) Pause(false);
  }

 private:
  static bool Pause(bool isPaused) {
    const auto& pause = InsertADAutoShow::surroundings.pauseDownloads;
    // Without a handler the argument comes back, so `Pause(true)` gives true, the pause doesn't
    // count as ours, and the destructor does nothing.
    return pause ? pause(isPaused) : isPaused;
  }
  bool _isOurs;
};

bool IsExcluded(const InsertADAutoShow::SubApp& subApp, const Text& scene) {
  const auto scenes = subApp.options->Get("insertAdAutoExcludeScenes");
  const auto list = scenes ? scenes->AsList() : nullptr;
  return list && std::ranges::any_of(*list, [&](const Corla::LMJsonObjectPtr& item) {
           // Entries that are null or not text match nothing.
           return item && item->Raw().Is<Text>() && Unicode::EqualsIgnoreCase(item->AsString(), scene);
         });
}

}  // namespace

const std::shared_ptr<InsertADAutoShow::MoreSettings>& InsertADAutoShow::Settings() {
  static const auto settings = std::make_shared<MoreSettings>();
  return settings;
}

void InsertADAutoShow::Init() {
  if (!IsOnChannel(&Pivra::Sys::IChannelInfo::IsForeignChannel)) return;
  Scene::AddDefaultMiddleware(std::make_shared<InsertADAutoShow>());
  if (surroundings.addStageHandler) surroundings.addStageHandler();
}

void InsertADAutoShow::Process(const Scene::ISwitchSessionPtr&) {
  throw NotSupportedException("The ad takes its time: call ProcessAsync.");
}

bool InsertADAutoShow::IsWanted(const Text& targetScene) {
  // Whatever is decided, this change of scenes uses it up.
  std::optional<SubApp> subApp = std::exchange(_target, std::nullopt);
  const MoreSettings& settings = *Settings();
  if (settings.Disabled()) {
    LogInfo("自动插屏功能被(临时)禁用");
    return false;
  }
  // A target is present only when a sub-app's start was reported before this change. The two
  // switch settings apply just then; a change within a sub-app goes by the current one and skips
  // them.
  if (subApp) {
    const bool isMain = subApp->id == kMainSubApp;
    if (isMain ? settings.dontShowWhenSwitchBackSubApp : settings.dontShowWhenSwitchToSubApp) {
      LogInfo(isMain ? "回到主体子包不展示插屏广告" : "切换至子包不展示插屏广告");
      return false;
    }
  } else {
    if (surroundings.currentSubApp) subApp = surroundings.currentSubApp();
    if (!subApp) {
      LogInfo("当前子包为空,不满足检测条件");
      return false;
    }
  }
  // Without options, both the excluded scenes and the first-entry rule are skipped.
  if (subApp->options) {
    if (IsExcluded(*subApp, targetScene)) {
      LogInfo("排除场景不展示插屏广告");
      return false;
    }
    if (settings.dontShowAtFirstEntry && subApp->firstEntry != nullptr &&
        Unicode::EqualsIgnoreCase(subApp->firstEntry, targetScene)) {
      LogInfo("首场景不展示插屏广告");
      return false;
    }
  }
  // The shell is asked last, once no setting or scene rule has ruled the ad out.
  return InsertAD::Instance()->IsAbleToShow();
}

Task<> InsertADAutoShow::ProcessAsync(Scene::ISwitchSessionPtr session) {
  if (!IsWanted(session->TargetScene())) co_return;
  {
    // Constructing a `DownloadPause` already pauses, hence the optional. Leaving this scope
    // resumes the downloads, also when one of the waits throws.
    std::optional<DownloadPause> pause;
    if (Settings()->interruptSubAppDownloads) pause.emplace();
    co_await BackgroundJobs::Wait(kMostSecondsToWait)->Task();
    InsertAD::Instance()->Show();
    // The pause outlasts the call to show by 1.5 seconds and then by the wait for a spare moment,
    // at most 1.5 more: about 3 seconds in all.
    if (pause) {
      co_await Delay(kSecondsToPauseDownloads);
      co_await BackgroundJobs::Wait(kMostSecondsToWait)->Task();
    }
  }
  co_await Delay(kSecondsAfterwards);
}

// The timer's callback points to this object, so it has to be removed before the object goes.
InsertADAutoShow::MoreSettings::~MoreSettings() { UnsafeGlobalTimer::RemoveAll(this); }

bool InsertADAutoShow::MoreSettings::Disabled() const {
  const auto name = [](bool value) { return value ? "True" : "False"; };
  Log::Info(Value(fmt::format("InsertADAutoShow:Disable:{}, tempDisable:{}, _disableForSeconds:{}", name(_disable),
                              name(tempDisable), name(_disableForSeconds))));
  // `_disable` is the static flag of the enclosing class, set by `SetDisable`; the other two
  // belong to these settings.
  return _disable || tempDisable || _disableForSeconds;
}

void InsertADAutoShow::MoreSettings::DisableForSeconds(float seconds) {
  Log::Info(Value(fmt::format("InsertADAutoShow:倒计时禁用插屏功能开始,计时:{}s", Numbers::General(seconds))));
  _disableForSeconds = true;
  // An earlier timer would end the new time too soon. After `DisableForSeconds(30)` and, 10
  // seconds later, `DisableForSeconds(60)`, ads would return at second 30 instead of 70.
  UnsafeGlobalTimer::RemoveAll(this);
  UnsafeGlobalTimer::AddTimeout(this, {this, &MoreSettings::ResumeDisableForSeconds}, std::max(0.f, seconds));
}
void InsertADAutoShow::MoreSettings::RemoveDisableForSeconds() {
  Log::Info("InsertADAutoShow:倒计时禁用插屏功能提前恢复");
  UnsafeGlobalTimer::RemoveAll(this);
  _disableForSeconds = false;
}
void InsertADAutoShow::MoreSettings::ResumeDisableForSeconds() {
  _disableForSeconds = false;
  Log::Info("InsertADAutoShow:倒计时禁用插屏功能恢复");
}

}  // namespace Lumora::Nimbra::Product
