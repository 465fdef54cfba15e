#include "host/diagnostics/logging/logging_app.h"

// Outside of the log's namespaces, and not exported.
namespace Zoo {
namespace {

using namespace Engine;
using Pivra::Log;

volatile int returns = 0;  // keeps a call from becoming a jump

struct Keeper {
  [[gnu::noinline]] static void Feed(int lions) {
    if (lions > returns) throw InvalidOperationException("boom");
  }
  [[gnu::noinline]] static void Walk() {
    Feed(1000);
    returns = 1;
  }
  [[gnu::noinline]] static void Work() {
    try {
      Walk();
    } catch (...) {
      Log::Exception();
    }
  }

  [[gnu::noinline]] static void Talk(Log::ILogger& logger) {
    Log::Info("literal");
    Log::Warning(fmt::format("value {}", 1));
    Log::Info("colour", {1, 0, 0, 1});
    logger.Error("named literal");
    logger.Info(2);
    logger.TryLog(Log::LogLevel::Warning, [] { return Value("granted"); });
    Console::Info("plain");
  }
  [[gnu::noinline]] static void Listen(Text, Text, Console::Level) { Log::Info("heard"); }
};

}  // namespace
}  // namespace Zoo

namespace Pivra::Impl::Log::Default {
namespace {

void EnterSubApp(Text id, Text version) {
  NimbraLogHandler::SetCurrentSubApp([=] { return NimbraLogHandler::SubAppTag{id, version}; });
}

TEST(LogHandler, TellsAnErrorOfTheHostInOneRecord) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    EnterSubApp("s12", "1.2.0");
    Zoo::Keeper::Work();
    const auto entries = app.Upload();
    ASSERT_THAT(
        Contents(entries),
        ElementsAre("boom", AllOf(StartsWith("s12-1.2.0@InvalidOperationException: boom\n--- Begin StackTrace ---\n"
                                             "Zoo.Keeper:Feed (int)\nZoo.Keeper:Walk ()\nZoo.Keeper:Work ()\n"),
                                  EndsWith("\n--- End StackTrace ---"))));
    EXPECT_EQ(entries[1].Level, Level::Exception);
    EXPECT_THAT(entries[1].StackTrace.String(), StartsWith("Zoo.Keeper:Work ()\n"));
  });
}

TEST(LogHandler, EveryStackBeginsWithTheCaller) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    Bootstrapper().Execute();  // a second run changes nothing
    Zoo::Keeper::Talk(*Log::GetLogger("Zoo"));
    const auto entries = app.Upload();
    EXPECT_THAT(
        Contents(entries), ElementsAre("literal", "value 1", "colour", "named literal", "2", "granted", "plain"));
    for (const LogEntry& entry : entries)
      EXPECT_THAT(entry.StackTrace.String(), StartsWith("Zoo.Keeper:Talk (Pivra.Log.ILogger&)\n"))
          << entry.Content.View();

    Console::MessageReceived() = &Zoo::Keeper::Listen;
    Console::MessageReceived() += &LogUploader::OnEngineLogReceived;
    Log::Info("said");
    const auto nested = app.Upload();
    ASSERT_THAT(Contents(nested), ElementsAre("said", "heard"));
    EXPECT_THAT(nested[0].StackTrace.String(), AllOf(HasSubstr("TestBody"), Not(HasSubstr("Listen"))));
    EXPECT_THAT(nested[1].StackTrace.String(), StartsWith("Zoo.Keeper:Listen ("));
  });
}

TEST(LogHandler, LeavesOutOfARecordWhatIsMissing) {
  auto told = [](Text stack, ErrorPtr inner) { return Exception().With({"Zoo.Cage+Open", "boom", stack, inner}); };
  EnterSubApp("", "1.0");
  EXPECT_EQ(NimbraLogHandler::GetFormatedExceptionString(nullptr), nullptr);
  EXPECT_EQ(NimbraLogHandler::GetFormatedExceptionString(told(nullptr, nullptr)), "Open: boom");
  EXPECT_EQ(
      NimbraLogHandler::GetFormatedExceptionString(told(nullptr, told("  at A.B (int) [0x01] in a.cs:7", nullptr))),
      "Open: boom\n--- Inner Exception ---\nZoo.Cage+Open: boom\nat A.B (at a.cs:7)");
}

TEST(LogHandler, PrunesUpToTheSecondFrameOfItsOwn) {
  NimbraLogHandler::AddPrunePrefix("Pivra.Log:");
  NimbraLogHandler::AddPrunePrefix("Pivra.Log:");
  const std::pair<std::string, std::string> cases[] = {
      {"Lumora.Nimbra.NimbraLogHandler:A\nOther\nPivra.Log:Info\nCaller\n", "Caller\n"},
      {"Pivra.Log:A\r\nPivra.Log:B\r\nCaller\r\nPivra.Log:C\r\nRest", "Caller\r\nPivra.Log:C\r\nRest"},
      {"Other\nPivra.Log:Info\nCaller", "Caller"},
      {"Caller\nPivra.Log:Info", "Caller\nPivra.Log:Info"},
      {std::string(4000, 'a'), std::string(4000, 'a')},
      {std::string(4001, 'a'), std::string(4000, 'a') + "\n--- Truncated ---"},
  };
  for (const auto& [stack, pruned] : cases) EXPECT_EQ(NimbraLogHandler::PruneStrackTrace(stack, true), pruned);
  EXPECT_EQ(NimbraLogHandler::PruneStrackTrace(std::string(4001, 'a'), false).Length(), 4001u);
}

}  // namespace
}  // namespace Pivra::Impl::Log::Default
