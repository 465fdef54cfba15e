/*
 * Drives the logger settings page by taps and checks each change in three places: the running
 * logger, the saved region and the texts on the page.
 */
#include "engine/application/preferences.h"
#include "host/diagnostics/logging/debug_panel_logger_settings.h"
#include "host/diagnostics/logging/logging_app.h"
#include "support/panel_user.h"

namespace Pivra::Impl::Log::Default {
namespace {

TEST(LoggerSettingsPage, KeepsWhatIsChosen) {
  InLoggingApp([](LoggingApp& app) {
    PanelUser user;
    app.Start();
    auto net = Log::GetLogger("Net"), audio = Log::GetLogger("audio"), gone = Log::GetLogger("gone");
    // Dropping the last holder ends this logger, so the page must not list it.
    gone = nullptr;
    const auto region = (*::Pivra::Save::Regions())[DebugPanelLoggerSettings::SAVE_KEY];
    DebugPanelLoggerSettings::ShowSettings();
    user.panel->Open(Lumora::Nimbra::Debugging::DebugPage::SubOptions);
    user.Frames();
    EXPECT_THAT(user.Texts("SubOptionsPage"), ElementsAre("全局开关", "裁剪", "全部重置", "Default", "‹", "Info", "›",
                                                          "audio", "‹", "Info", "›", "Net", "‹", "Info", "›"));
    user.Tap("Net/Value/Next");
    EXPECT_EQ(net->LogLevel(), Level::Warning);
    EXPECT_EQ(region->IntValue()["Net"].Get(), 1);
    user.Tap("裁剪");
    EXPECT_EQ(Preferences::GetInt(LogUploader::NO_CONTENT_TRUNCATING_KEY), 1);

    user.Tap("全局开关");
    EXPECT_FALSE(Log::GlobalEnabled());
    // The switch makes each logger show None without touching its own level, which is why Net
    // returns to Warning below.
    EXPECT_THAT(user.Texts("audio"), ElementsAre("audio", "‹", "None", "›"));
    user.Tap("全局开关");
    EXPECT_THAT(user.Texts("Net"), ElementsAre("Net", "‹", "Warning", "›"));

    user.Tap("全部重置");
    EXPECT_THAT(region->Keys(), IsEmpty());
    EXPECT_EQ(net->LogLevel(), Level::Warning) << "what runs goes on as it is";
    // The running logger kept Warning after the reset. Only once it is released does a new one
    // read the emptied region and start at Info.
    net = nullptr;
    EXPECT_EQ(Log::GetLogger("Net")->LogLevel(), Level::Info);
    LogUploader::Flush();
  });
}

}  // namespace
}  // namespace Pivra::Impl::Log::Default
