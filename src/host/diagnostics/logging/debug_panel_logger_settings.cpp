/*
 * Builds the logging page out of properties, each a pair of callbacks that read and write one
 * setting. The callbacks run after the page has been built, so they own what they need: copies of
 * the region pointer, a shared wrapper, or a weak reference to a logger. Showing and clearing both
 * look up the same saved region, and both give up quietly when there is none.
 */
#include "host/diagnostics/logging/debug_panel_logger_settings.h"

#include "engine/application/preferences.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/diagnostics/logging/logger_factory.h"
#include "host/diagnostics/panel/bound_control.h"
#include "host/diagnostics/panel/debug_panel.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using namespace Lumora::Nimbra::Debugging;

namespace {

// Gives null when there are no regions, so callers must check before they use it.
Save::IRegionPtr SavedSettings() {
  const auto regions = Save::Regions();
  return regions ? (*regions)[DebugPanelLoggerSettings::SAVE_KEY] : nullptr;
}

OptionProperty GlobalSwitch(const Save::IRegionPtr& region) {
  // Both callbacks copy this pointer, which keeps the one wrapper alive after the function has
  // returned.
  const auto wrapper = std::make_shared<GlobalEnableWrapper>(region);
  return {.type = OptionType::Of<bool>(),
          .get = [=]() -> Value { return wrapper->Enabled(); },
          .set = [=](const Value& isOn) { wrapper->SetEnabled(isOn.As<bool>()); }};
}

/// On means that long texts are not cut. The collector reads it with the next start.
OptionProperty TruncatingSwitch() {
  // A constant, so the callbacks can use it without capturing it. The setting is stored as a
  // number: on writes 1, off writes 0, and any value above 0 reads as on.
  constexpr const char* kKey = LogUploader::NO_CONTENT_TRUNCATING_KEY;
  return {.type = OptionType::Of<bool>(),
          .get = []() -> Value { return Preferences::GetInt(kKey) > 0; },
          .set = [](const Value& isOn) { Preferences::SetInt(kKey, isOn.As<bool>()); }};
}

/// The page holds no logger, so that those which nobody uses any more can go.
OptionProperty LevelOf(const Save::IRegionPtr& region, const std::weak_ptr<Log::ILogger>& logger) {
  return {.type = OptionType::Of<Log::LogLevel>(),
          .get = [=]() -> Value {
            // The lock keeps the logger alive while its level is read. One that has gone since the
            // page was built reads as `None`.
            const auto alive = logger.lock();
            return alive ? alive->LogLevel() : Log::LogLevel::None;
          },
          .set =
              [=](const Value& level) {
                // A change for a logger that has gone is dropped, and nothing is saved for it.
                if (const auto alive = logger.lock())
                  LoggerWrapper(region, alive).SetLogLevel(level.As<Log::LogLevel>());
              }};
}

}  // namespace

void DebugPanelLoggerSettings::ShowSettings() {
  const auto panel = DebugPanel::Current();
  const auto region = SavedSettings();
  if (!panel || !region) return;
  const auto layout = panel->NewSubOptions();
  OptionControls::Add(layout, "全局开关", GlobalSwitch(region));
  OptionControls::Add(layout, "裁剪", TruncatingSwitch());
  OptionControls::AddAction(layout, "全部重置", &ClearAllSettings);
  // The default logger gets its row first, under a fixed label. The loop then skips it, or it
  // would be listed twice.
  const auto byDefault = Log::DefaultLogger();
  if (byDefault) OptionControls::Add(layout, "Default", LevelOf(region, byDefault));
  for (const auto& logger : LoggerFactory::GetValidLoggers(true)) {
    if (logger == byDefault) continue;
    const Text name = logger->Name();
    // An unnamed logger still needs a label that can be seen. Several of them share this one, but
    // each row changes its own logger.
    OptionControls::Add(layout, name.IsEmpty() ? "NoName" : name, LevelOf(region, logger));
  }
}

void DebugPanelLoggerSettings::ClearAllSettings() {
  const auto region = SavedSettings();
  if (!region) return;
  LoggerSettings::Clear(*region);
  Log::Info("重置完毕");
}

}  // namespace Pivra::Impl::Log::Default
