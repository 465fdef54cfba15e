/*
 * Sets up what the host holds for the whole run, in two steps that each take effect once.
 * Initialize fetches the host's save region; Startup then creates the resource manager, tweens,
 * ads and scene tags, and branches into debug tools or release logging. Its last step, the version
 * note, needs the region from Initialize and is skipped without it. The ads get callbacks instead
 * of a sub-app, so they learn which one is running at the moment they ask.
 */
#include "host/launch/switching/app_global.h"

#include "engine/core/console.h"
#include "engine/tweens/tween.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/crash/crash_reporter.h"
#include "host/base/time/stopwatch.h"
#include "host/diagnostics/logging/debug_panel_logger_settings.h"
#include "host/diagnostics/pages/debug_panel_system_info.h"
#include "host/diagnostics/pages/inspector_initializer.h"
#include "host/diagnostics/panel/debug_panel.h"
#include "host/diagnostics/statistics/system_stat.h"
#include "host/launch/switching/escape_handler.h"
#include "host/launch/switching/scene_tag_manager.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/ads/ads.h"
#include "host/product/ads/insert_ad_auto_show.h"
#include "host/product/welcome/welcome.h"
#include "host/services/cheat/cheat.h"
#include "host/services/log/log.h"
#include "host/services/sys/sys.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/install/sub_app_version_modifier.h"
#include "host/subapps/schedule/super_download_man.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Nimbra::Product;
using Lumora::Corla::CorlaCfg;
using Lumora::Corla::CrashReporter;
using Lumora::Corla::Stopwatch;
using Lumora::Nimbra::Debugging::DebugPage;
using Lumora::Nimbra::Debugging::DebugPanel;
using Pivra::Cheat;
using Pivra::Log;
using Pivra::Save;
using Pivra::Sys;

namespace {

// The first entry is looked up only when there are launch arguments. Without them the description
// has just the id, with no options and a null key.
InsertADAutoShow::SubApp Described(const SubApp& subApp) {
  const SubAppLaunchArgsPtr& launch = subApp.LaunchArgs();
  const SubAppEntryDataPtr first = launch ? subApp.GetEntry(nullptr) : nullptr;
  return {subApp.Id(), launch ? launch->Options : nullptr, first ? first->resKey : Text()};
}

/// Tells the ads between scenes which sub-app the next change of scenes is for.
class AdTargetStageHandler : public SyncStageHandler {
 public:
  AdTargetStageHandler() : SyncStageHandler(SubAppStageValue::BeforeStart) {}
  void Handle(const SubAppPtr& subApp) override { InsertADAutoShow::SetTargetSubApp(Described(*subApp)); }
};

// The stopwatch's lifetime is the measurement: it ends when the step returns or throws.
template <class F>
void Timed(const char* label, F step) {
  const Stopwatch stopwatch(label);
  step();
}

}  // namespace

void AppGlobal::Initialize() {
  // The flag is set before the work, so a step that throws isn't repeated by a later call.
  if (std::exchange(_initialized, true)) return;
  const auto regions = Save::Regions();
  // Stays null when there are no save regions; users of DataSave have to expect that.
  _dataSave = regions ? (*regions)[".nimbra"] : nullptr;
  SubAppManageUtil::CheckInit();
  EscapeHandler::__Startup__();
}

void AppGlobal::Startup() {
  if (std::exchange(_started, true)) return;
  const auto info = Sys::Info();
  // Without system info the app counts as a release build, and further down not as a release debug
  // one, so global logging ends up off.
  const bool isDebugBuild = info && info->IsDebugBuild();
  Timed("Res", [] { _res = Pivra::Res::GetManager("App"); });
  Timed("Tweens", [=] { Tweens::Initialize(!isDebugBuild); });
  Timed("InsertADAutoShow", &StartAds);
  SceneTagManager::Initialize();
  if (isDebugBuild) {
    Timed("InspectorInitializer", &InspectorInitializer::Initialize);
    Timed("DebugPanelSystemInfo", [] { DebugPanelSystemInfo::Initialize(fmt::format("{} ({})", VERSION, REVISION)); });
    if (const auto panel = DebugPanel::Current()) {
      // The lambda adapts the event's component argument to the Value that the handler takes.
      panel->VisibilityChanged +=
          [](const Ref<Component>& changed, bool visible) { OnDebugPanelVisibilityChange(changed, visible); };
    }
    Log::SetGlobalEnabled(true);
    Timed("AddCheats", &AddCheats);
    SubAppVersionModifier::Init();
  } else {
    const bool isReleaseDebug = info && info->IsReleaseDebug();
    Log::SetGlobalEnabled(isReleaseDebug);
    Console::Info(isReleaseDebug ? "release debug:True" : "release debug:False");
    if (isReleaseDebug) SystemStat::Show();
  }
  if (info) CrashReporter::SetCustomInfo("Lang", info->Language());
  if (_dataSave) NoteVersion();
}

void AppGlobal::StartAds() {
  // Filled in before Init below, so that Init can already use the callbacks.
  InsertADAutoShow::surroundings = {
      .currentSubApp = []() -> std::optional<InsertADAutoShow::SubApp> {
        const SubAppPtr running = SubAppSystem::Running();
        return running ? std::optional(Described(*running)) : std::nullopt;
      },
      .pauseDownloads =
          [](bool isPaused) {
            const auto downloads = SubAppSuperDownloadMan::Current();
            // Read before the new state is set, since the caller gets the earlier one and can
            // restore it. If downloads are paused already and a pause is asked for, the answer is
            // true; without a download manager it is false and nothing changes.
            const bool wasPaused = downloads && downloads->IsPaused();
            if (downloads) downloads->SetIsPaused(isPaused);
            return wasPaused;
          },
      .addStageHandler = [] { SubAppSystem::AddGlobalStageHandler(std::make_shared<AdTargetStageHandler>()); }};
  InsertADAutoShow::Init();
}

/// Crash reports name the version that ran before this one.
void AppGlobal::NoteVersion() {
  const Text version = CorlaCfg::App().GetString("version");
  // A missing version counts as an empty one, so a null is never stored or compared.
  const Text current = version == nullptr ? "" : version;
  const auto saved = _dataSave->StringValue();
  // Both stand for the stored entries rather than copies: assigning writes to the save region, and
  // Get reads from it.
  const auto last = saved["lastVersion"], before = saved["lastVersionData"];
  // On the first run there is no earlier version, so nothing is reported. If "1.2" is stored and
  // "1.3" starts, "1.2" moves to lastVersionData and "1.3" becomes lastVersion. Further starts of
  // "1.3" change neither entry and still report "1.2".
  if (!_dataSave->Has("lastVersion")) {
    last = current;
    before = Text("");
  } else if (last.Get() != current) {
    // Must come before the next line, which overwrites the value that is saved here.
    before = last.Get();
    last = current;
  }
  if (!before.Get().IsEmpty()) CrashReporter::SetCustomInfo("LastVer", before.Get());
}

bool AppGlobal::IsRootSubApp() {
  const SubAppPtr running = SubAppSystem::Running();
  return running && running->IsRoot();
}

void AppGlobal::Configure(const Action<IOCShellPtr>& configureAction) {
  // Each call gets the same shell, so what several callers register adds up in one container.
  if (configureAction) configureAction(_iocShell);
}

void AppGlobal::AddCheats() {
  const auto group = Cheat::GetGroup("NIMBRA");
  if (!group) return;
  group->AddCheat(Cheat::Entry::Button("LogLevel管理", [] {
    Pivra::Impl::Log::Default::DebugPanelLoggerSettings::ShowSettings();
    if (const auto panel = DebugPanel::Current()) panel->Open(DebugPage::SubOptions);
  }));
}

void AppGlobal::OnDebugPanelVisibilityChange(const Value&, bool visible) {
  // Only opening has an effect: closing the panel brings back neither the welcome screen nor the
  // banner.
  if (!visible) return;
  if (Welcome::IsShown()) Welcome::Leave();
  Ads::BannerAD()->Hide();
}

}  // namespace App::Main
