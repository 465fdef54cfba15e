/*
 * Checks which lines loggers let through, how they are coloured, and where their levels come from.
 * Loggers are shared by name while someone holds them, and take their level from the saved
 * settings or else from the caller. Tests that need settings or uploads run in a LoggingApp, while
 * plain console loggers come straight from their factory.
 */
#include "host/diagnostics/logging/logger_factory.h"
#include "host/diagnostics/logging/logger_settings.h"
#include "host/diagnostics/logging/logging_app.h"

namespace Pivra::Impl::Log::Default {
namespace {

// Writes one line per level in rising order, so the lines expected from a level on are the tail of
// the full list.
void WriteAllKinds(Log::ILogger& logger) {
  logger.Info("i");
  logger.Warning("w");
  logger.Error(Value("e"));
  logger.Exception(FormatException("x").Share());
}

constexpr const char* kSettings = "appdata/appLoggerSettings.kmsf";

TEST(Logger, WritesFromItsLevelOn) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    const Lines all = {"Info: Net: i", "Warning: Net: w", "Error: Net: e", "Exception: x"};
    const auto logger = Log::GetLogger("Net");
    for (int level = 0; level <= 4; ++level) {
      logger->SetLogLevel(Level(level));
      WriteAllKinds(*logger);
      EXPECT_EQ(app.console.Take(), Lines(all.begin() + level, all.end()));
      // The exception makes two entries but one console line. From Info on that is 1 + 1 + 1 + 2 =
      // 5, and at Exception still 2.
      EXPECT_EQ(app.Upload().size(), level == 4 ? 0u : 5u - level);  // an error's message, and its record

      Log::SetGlobalEnabled(false);
      EXPECT_EQ(logger->LogLevel(), Level::None);
      WriteAllKinds(*logger);
      Log::Error("unheard");
      // A logger made directly by the console factory does not heed the global switch, so its
      // lines are the only ones expected.
      WriteAllKinds(*EngineConsoleLoggerFactory().CreateLogger("Net", Level(level)));
      // At None, 4 % 4 gives 0 and all four lines are expected: this factory's logger writes
      // everything at that level.
      EXPECT_EQ(app.console.Take(), Lines(all.begin() + level % 4, all.end()));
      Log::SetGlobalEnabled(true);
      // Empties the queue, so that the next level's count starts from nothing.
      app.Upload();
    }
  });
}

TEST(Logger, AsksForContentOnlyWhenItGetsThrough) {
  // Being asked and being written are separate. Plain text at level Exception, or anything at
  // None, is asked for and then dropped, while Info stays below the logger's level and is not even
  // asked for.
  const std::tuple<Level, Value, bool, Lines> cases[] = {
      {Level::Info, "a", false, {}},     {Level::Warning, "a", true, {"Warning: Net: a"}},
      {Level::Exception, "a", true, {}}, {Level::Exception, FormatException("x").Share(), true, {"Exception: x"}},
      {Level::None, "a", true, {}},
  };
  ConsoleLines console;
  const auto logger = EngineConsoleLoggerFactory().CreateLogger("Net", Level::Warning);
  for (const auto& [level, content, isAsked, lines] : cases) {
    int asked = 0;
    logger->TryLog(level, [&] { return ++asked ? content : Value(); });
    // An absent content function is passed over at each level, without a crash or a line.
    logger->TryLog(level, nullptr);
    EXPECT_EQ(asked, isAsked);
    EXPECT_EQ(console.Take(), lines);
  }
}

TEST(Logger, ColoursTheFirstLine) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    const auto logger = Log::DefaultLogger();
    logger->SetInfoColor({1, 0, 0, 1});
    logger->Info("a\r\nb");
    logger->Info("a\r\nb", {});
    // Channels are clamped to 0 to 1 and alpha is left out: 2 becomes FF, -1 becomes 00 and 0.5
    // becomes 80. A null content is written as "Null".
    logger->Info(nullptr, {2, -1, 0.5f, 0});
    logger->Warning("w");
    EXPECT_THAT(app.console.Take(), ElementsAre("Info: <color=\"#FF0000\">a</color>\nb", "Info: a\r\nb",
                                                "Info: <color=\"#FF0080\">Null</color>", "Warning: w"));
    // The upload carries neither colour tags nor carriage returns, whatever the console showed.
    EXPECT_THAT(Contents(app.Upload()), ElementsAre("a\nb", "a\nb", "Null", "w"));
  });
}

TEST(LoggerFactory, SharesALoggerWhileSomebodyHoldsIt) {
  InLoggingApp([](LoggingApp&) {
    const auto beta = Log::GetLogger("Beta", Level::Warning), alpha = Log::GetLogger("alpha");
    // The level in a later call is ignored while the logger lives; beta keeps Warning.
    EXPECT_EQ(Log::GetLogger("Beta", Level::Error), beta);
    EXPECT_EQ(beta->LogLevel(), Level::Warning);
    // Nobody holds this one, so it ends at once and the next call creates it afresh with Error.
    Log::GetLogger("gone", Level::Warning);
    EXPECT_EQ(Log::GetLogger("gone", Level::Error)->LogLevel(), Level::Error);

    EXPECT_THROW(Log::GetLogger(""), ArgumentNullException);
    LoggerFactory factory;
    factory.Set__NullNameEnabled__(true);
    EXPECT_EQ(Log::DefaultLogger(), factory.CreateLogger("", Level::Info));
    // The default logger comes first, then the names without regard to case. By character codes
    // "Beta" would come before "alpha".
    EXPECT_THAT(LoggerFactory::GetValidLoggers(true), ElementsAre(Log::DefaultLogger(), alpha, beta));
  });
}

TEST(LoggerFactory, TakesWhatAnEarlierRunHasSaved) {
  for (bool isDebugBuild : {true, false}) {
    InLoggingApp([&](LoggingApp& app) {
      app.device->isDebugBuild = isDebugBuild;
      Files::CreateParent(app.Data(kSettings));
      // The file has to be there before the first logger is asked for, since that starts the log
      // and reads the settings. "loud" is no level, so "Odd" falls back to the one the caller
      // gives.
      Files::WriteAll(
          app.Data(kSettings), BytesOf(R"({"Net":2,"__default__":1,"Odd":"loud","__GLOBAL_ENABLED__":false})").Span());
      const auto logger = Log::GetLogger("Net");
      // The saved switch counts in a debug build alone; a release build stays enabled despite it.
      EXPECT_EQ(Log::GlobalEnabled(), !isDebugBuild);
      Log::SetGlobalEnabled(true);
      EXPECT_EQ(logger->LogLevel(), Level::Error);
      EXPECT_EQ(Log::DefaultLogger()->LogLevel(), Level::Warning);
      EXPECT_EQ(Log::GetLogger("Odd", Level::Warning)->LogLevel(), Level::Warning);
    });
  }
}

TEST(LoggerFactory, GivesEarlyLoggersTheirLevelOnceItCanBeRead) {
  InLoggingApp([](LoggingApp& app) {
    bool isBroken = true;
    RegisterModule("Save", [&] {
      // Writes a line while the log is itself waiting for this module, which must neither hang nor
      // lose the line.
      Log::Info("Save starts");
      if (isBroken) throw InvalidOperationException("not now");
      Impl::Save::Bootstrapper().Execute();
      (*Save::Regions())["appLoggerSettings"]->IntValue()["Early"] = 2;
    });
    const auto early = Log::GetLogger("Early", Level::Warning);
    EXPECT_EQ(early->LogLevel(), Level::Warning);
    EXPECT_THAT(app.console.Take(), IsSupersetOf<Matcher<std::string>>({"Info: Save starts", StartsWith("Error: ")}));
    isBroken = false;
    // Asking for any logger tries the settings again, and this time "Early", already in use,
    // receives its saved level 2.
    Log::GetLogger("Late");
    EXPECT_EQ(early->LogLevel(), Level::Error);
  });
}

TEST(LoggerSettings, AreOnTheDiskAtOnce) {
  InLoggingApp([](LoggingApp& app) {
    const auto region = (*Save::Regions())["appLoggerSettings"];
    LoggerWrapper(region, Log::DefaultLogger()).SetLogLevel(Level::Error);
    EXPECT_EQ(Log::DefaultLogger()->LogLevel(), Level::Error);
    GlobalEnableWrapper(region).SetEnabled(false);
    EXPECT_EQ(LoggerWrapper(region, Log::DefaultLogger()).LogLevel(), Level::None);
    // Read straight from the disk with no flush in between. The switch is saved beside the level
    // and does not overwrite it, although the wrapper reports None.
    EXPECT_EQ(ViewOf(Files::ReadAll(app.Data(kSettings))), R"({"__default__":2,"__GLOBAL_ENABLED__":false})");
  });
}

}  // namespace
}  // namespace Pivra::Impl::Log::Default
