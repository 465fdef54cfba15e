/*
 * Takes the static Log front end through the stages of its life: no module at all, ConsoleLog
 * registered, a factory put in by hand, and a bootstrapper that logs. Each body runs through
 * InNewProcess, because the checks depend on Log not having been started before. ConsoleLines
 * gathers what is printed, and each Take hands over the lines since the last one, so the order of
 * calls and Takes matters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/modules.h"
#include "support/new_process.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;

namespace {

// Printed once for every call that needs the module while no bootstrapper of that name is
// registered.
const char* const kMissing = "Error: 无法找到名为Log的bootstrapper!";

}  // namespace

TEST(Log, IsSilentUntilItsModuleComes) {
  InNewProcess([] {
    ConsoleLines console;
    // Asking for the printer is silent, unlike the calls below.
    EXPECT_FALSE(Log::ScreenPrinter());
    EXPECT_THAT(console.Take(), ElementsAre());
    Log::Info("lost");
    EXPECT_THAT(console.Take(), ElementsAre(kMissing));
    EXPECT_FALSE(Log::GetLogger("shop"));
    EXPECT_FALSE(Log::DefaultLogger());
    Log::PrintScreen("lost");
    // One line each from GetLogger, DefaultLogger and PrintScreen.
    EXPECT_THAT(console.Take(), ElementsAre(kMissing, kMissing, kMissing));

    // The failed calls above must not be final: a module registered later still starts.
    ConsoleLog::Register();
    Log::Warning("slow");
    Log::Exception(FormatException("bad"));
    Log::PrintScreen(5);
    EXPECT_THAT(console.Take(), ElementsAre("Warning: slow", "Exception: bad", "Info: On screen: 5"));
    EXPECT_THROW(Log::GetLogger(nullptr), ArgumentNullException);
    EXPECT_THROW(Log::PrintScreen(nullptr), ArgumentNullException);
  });
}

TEST(Log, KeepsItsDefaultLogger) {
  InNewProcess([] {
    ConsoleLog::Register();
    auto logger = Log::DefaultLogger();
    ASSERT_TRUE(logger);
    EXPECT_EQ(logger->Name(), nullptr);
    Log::SetInstance(std::shared_ptr<Log::ILoggerFactory>(std::make_shared<ConsoleLog>()));
    // The default logger is made once, so a new factory doesn't replace it.
    EXPECT_EQ(Log::DefaultLogger(), logger);
  });
}

TEST(Log, FactoryMayLogWhileItCreates) {
  InNewProcess([] {
    struct Chatty : ConsoleLog {
      std::shared_ptr<Log::ILogger> CreateLogger(const Text& name, Log::LogLevel logLevel) override {
        ++created;
        // Runs while the default logger is being made. It must be printed without asking the
        // factory for a logger again, or creation would call itself; created staying at 1 shows
        // that.
        Log::Error("settings are damaged");
        Log::SetGlobalEnabled(false);
        Log::Error("unheard");
        Log::SetGlobalEnabled(true);
        return ConsoleLog::CreateLogger(name, logLevel);
      }
      int created = 0;
    };
    ConsoleLines console;
    ConsoleLog::Register();
    auto factory = std::make_shared<Chatty>();
    Log::GetLogger("starts the module");
    Log::SetInstance(std::shared_ptr<Log::ILoggerFactory>(factory));
    Log::Info("hello");
    EXPECT_THAT(console.Take(), ElementsAre("Error: settings are damaged", "Info: hello"));
    EXPECT_EQ(factory->created, 1);
    EXPECT_FALSE(factory->__NullNameEnabled__());
  });
}

TEST(Log, FactoryThatFailsIsAskedAgain) {
  InNewProcess([] {
    struct Moody : ConsoleLog {
      std::shared_ptr<Log::ILogger> CreateLogger(const Text& name, Log::LogLevel logLevel) override {
        // With failures at 2, Info meets the first throw and DefaultLogger the second; the third
        // call finds 0 and creates.
        if (failures-- > 0) throw InvalidOperationException("not now");
        return ConsoleLog::CreateLogger(name, logLevel);
      }
      int failures = 2;
    };
    ConsoleLines console;
    ConsoleLog::Register();
    Log::GetLogger("starts the module");
    auto factory = std::make_shared<Moody>();
    Log::SetInstance(std::shared_ptr<Log::ILoggerFactory>(factory));
    Log::Info("hello");
    // Info reports the failure itself and still gets its line out, while DefaultLogger passes the
    // exception on.
    EXPECT_THAT(console.Take(), ElementsAre("Exception: not now", "Info: hello"));
    EXPECT_THROW(Log::DefaultLogger(), InvalidOperationException);
    EXPECT_FALSE(factory->__NullNameEnabled__());
    EXPECT_TRUE(Log::DefaultLogger());
  });
}

TEST(Log, BootstrapperMayLog) {
  InNewProcess([] {
    ConsoleLines console;
    // Logs but installs nothing, so PrintScreen afterwards reports both fields as empty and its
    // own text is lost.
    RegisterModule("Log", [] { Log::Error("settings are damaged"); });
    Log::PrintScreen("starts the module");
    EXPECT_THAT(console.Take(),
                ElementsAre("Error: settings are damaged",
                            "Error: Log模块虽已经初始化完毕，但是_loggerFactory的值依然是Null，请检查!",
                            "Error: Log模块虽已经初始化完毕，但是ScreenPrinter的值依然是Null，请检查!"));
  });
}
