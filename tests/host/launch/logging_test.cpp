/*
 * Runs hot code through the logging app and checks what reaches the two outputs. One test compiles
 * a small guest, logs from it in several ways and reads the uploaded entries in the order they
 * were made. The other starts the app in two steps and checks that the debug panel's log command
 * works only after the second.
 */
#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "engine/web/url.h"
#include "host/base/startup/app_startup_system.h"
#include "host/diagnostics/logging/logging_app.h"

namespace Pivra::Impl::Log::Default {
namespace {

TEST(LogHandler, TellsAnErrorOfHotCodeInOneRecord) {
  const std::string assembly = CompileGuest(R"(
    namespace Farm {
      class Hungry : System.Exception { public Hungry() : base("boom", new System.FormatException("why")) {} }
      class Game {
        static void Feed(int cows) { throw new Hungry(); }
        static void Walk() { Feed(1); }
        static void Work() { Walk(); }
        static void Catch() { try { Work(); } catch (System.Exception error) { Pivra.Log.Exception(error); } }
        static void Say() { Pivra.Log.Info("hello"); Pivra.Log.GetLogger("Farm").Warning("again"); }
        static void Talk() { Say(); }
      }
    })");
  InLoggingApp([&](LoggingApp& app) {
    app.Start();
    NimbraLogHandler::SetCurrentSubApp([] { return NimbraLogHandler::SubAppTag{"farm"}; });
    Guest guest(assembly);
    // Nothing in the guest catches this error, so it leaves through the host's call, and its hot
    // frames end at Work.
    Guarded([&] { guest.Call("Farm.Game", "Work"); });
    guest.Call("Farm.Game", "Catch");
    guest.Call("Farm.Game", "Talk");

    // `more` holds the frames between Work and the end of the hot code's part: none for the call
    // of Work, "Farm.Game.Catch()\n" when Catch is the outermost caller. The inner exception must
    // stand in the same record.
    auto record = [](std::string more) {
      return AllOf(
          StartsWith(
              "farm-0.0.0@Hungry: boom\n--- Begin StackTrace ---\nFarm.Game.Feed(System.Int32)\nFarm.Game.Walk()\n"
              "Farm.Game.Work()\n" +
              more + "--- End of HotCode StackTrace ---\nGuest:Call ("),
          HasSubstr("\n--- End StackTrace ---\n--- Inner Exception ---\nSystem.FormatException: why"));
    };
    const auto entries = app.Upload();
    ASSERT_EQ(entries.size(), 5u);
    EXPECT_THAT(entries[0].Content.String(), record(""));
    // Here the text carries the trace of the error, from where it was thrown, while StackTrace
    // begins where it was logged, in Catch.
    EXPECT_THAT(entries[2].Content.String(), record("Farm.Game.Catch()\n"));
    EXPECT_THAT(entries[2].StackTrace.String(), StartsWith("Farm.Game.Catch()\n"));
    // The last two entries come from the Info and the Warning in Say. Their traces must begin at
    // Say, with no frame of the log call itself above it.
    for (const LogEntry& said : {entries[3], entries[4]})
      EXPECT_THAT(said.StackTrace.String(),
                  StartsWith("Farm.Game.Say()\nFarm.Game.Talk()\n--- End of HotCode StackTrace ---\n"));
  });
}

TEST(LogUploader, JoinsTheDebugPanelOnceTheAppHasStarted) {
  InLoggingApp([](LoggingApp& app) {
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    app.Start();
    Frame::Step(0);
    // Start alone doesn't register the command; StartProcess below has to run first.
    EXPECT_FALSE(Cheat::Invoke("NIMBRA", "在线日志"));
    Lumora::Corla::AppStartupSystem::StartProcess();
    const std::string id = "Nimbra Engine/日志ID: " + LogUploader::LogName().String();
    // The panel gets its line some frames later. The count must be exactly 1, so a second
    // registration would fail too.
    ASSERT_TRUE(RunUntil([&] {
      Frame::Step(0.25f);
      return std::ranges::count(app.device->debugInfo, id) == 1;
    }));
    // Drops what was printed up to now, because ElementsAre below accepts just the two lines of
    // the command: the address with the plain log name, then with the escaped one.
    app.console.Take();
    EXPECT_TRUE(Cheat::Invoke("NIMBRA", "在线日志"));
    const std::string page = app.server.Url("/log/view/com.lumora.nimbra/").String();
    EXPECT_THAT(app.console.Take(), ElementsAre(EndsWith(page + LogUploader::LogName()),
                                                EndsWith(page + Url::Escape(LogUploader::LogName()))));
    LogUploader::Flush();
  });
}

}  // namespace
}  // namespace Pivra::Impl::Log::Default
