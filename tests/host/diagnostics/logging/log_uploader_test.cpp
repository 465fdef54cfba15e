/*
 * Follows log entries from the call that writes them to a local web server or to files under the
 * data folder. An entry waits in memory and goes out in a JSON batch; if the server refuses it,
 * the network is missing, or the app pauses or quits, it is filed instead, and without disk space
 * it stays in memory up to a limit. Tests that compare exact lines call Start() first to get the
 * log's own opening line out of the way, then set what Upload() sent against what Filed() reads
 * back. The last two tests cover how files are split and pruned.
 */
#include <barrier>
#include <csignal>
#include <filesystem>
#include <thread>

#include <sys/resource.h>

#include "engine/application/preferences.h"
#include "engine/scene/frame.h"
#include "host/diagnostics/logging/log_files.h"
#include "host/diagnostics/logging/logging_app.h"
#include "host/diagnostics/logging/open_protocol.h"
#include "host/services/global_obj.h"

namespace Pivra::Impl::Log::Default {
namespace {

using Network = Sys::NetworkInfoValue;

TEST(LogUploader, SendsABatchEverySecond) {
  InLoggingApp([](LoggingApp& app) {
    Log::GetLogger("Net")->Warning("<b>hello</b>");
    // Neither step reaches a second alone; 0.9 + 0.2 crosses it and sets off the batch.
    Frame::Step(0.9f);
    Frame::Step(0.2f);
    ASSERT_TRUE(RunUntil([&] { return !app.server.Requests("POST").empty(); }));
    const auto request = app.server.Requests().back();
    EXPECT_EQ(request.Header("Content-Type"), "application/json");
    EXPECT_THAT(
        request.body.String(),
        MatchesRegex(
            R"(\{"AppId":"com.lumora.nimbra","Id":"[0-9_]{19}","DeviceName":"[^"]+","LogEntries":\[.*)"
            R"(\{"Level":1,"Tag":"Net","Time":"[0-9-]{10}T[0-9:]{8}","Content":"hello","StackTrace":"[^"]+"\}\]\})"));
  });
}

TEST(LogUploader, CollectsOnlyForDevelopersWithAServer) {
  struct Case {
    bool isDebugBuild, isReleaseDebug;
    const char* server;
    bool collects;
  };
  // The blank server in the last case takes the place of the configured one, so even a debug build
  // collects nothing. Without a server in the environment, the configured one holds and
  // isReleaseDebug alone is enough.
  for (Case build : {Case{false, true, nullptr, true}, {false, false, nullptr, false}, {true, true, " ", false}}) {
    InLoggingApp([&](LoggingApp& app) {
      app.device->isDebugBuild = build.isDebugBuild;
      app.device->isReleaseDebug = build.isReleaseDebug;
      if (build.server) setenv("NIMBRA_LOG_SERVER", build.server, true);
      Log::Info("hello");
      EXPECT_THAT(app.console.Take(), Contains("Info: LogUploader Init Complete"));
      EXPECT_EQ(!app.Upload().empty(), build.collects);
      EXPECT_EQ(static_cast<bool>(Console::MessageReceived()), build.collects);
    });
  }
}

TEST(LogUploader, KeepsLinesApartThatReadAlike) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    // Written on another thread, this is the one entry expected without a stack trace. The console
    // line with the same text must still become an entry of its own.
    std::thread([] { Log::Info("Loading"); }).join();
    Console::Info("Loading");
    Console::Warning("Load");
    Console::Warning("Load");
    Console::Write({Console::Level::Assert, ""});
    LogUploader::AddEntry("HELLO" + std::string(600, '.'), "Net", Level::Info);
    // Taken for the echo of the entry above and dropped, so HELLO is expected once. The two differ
    // in case and, after 500 dots, in "!" against "."; neither is enough to make them separate
    // entries.
    LogUploader::OnEngineLogReceived("Net: hello" + std::string(500, '.') + "!", "Stack", Console::Level::Info);
    Log::GetLogger("Pool<int>")->Info("once");
    Lines told;
    for (const LogEntry& entry : app.Upload())
      told.push_back(
          fmt::format("{} {} {:.7} {}", entry.LevelString(), entry.Tag, entry.Content, entry.StackTrace != nullptr));
    EXPECT_THAT(
        told, ElementsAre("I  Loading false", "I Engine Loading true", "W Engine Load true", "W Engine Load true",
                          "I Engine  true", "I Net HELLO.. true", "I Pool<int> once true"));
  });
}

TEST(LogUploader, FilesWhatTheServerDoesNotTake) {
  struct Case {
    WebServer::Answer answer;
    bool isTaken;
    std::string complaint;
  };
  // With status 200, an answer that is no JSON object counts as taken, while an object needs a
  // code of 0. A failed status, a broken connection or any other code sends the batch to the file,
  // and some of these add a complaint.
  const Case cases[] = {
      {{.body = "[1]"}, true},
      {{.body = "thanks"}, true},
      {{.status = 500}, false},
      {{.body = R"({"code":0})", .cutAfter = 3}, false},
      {{.body = R"({"code":3})"}, false, R"(日志文件上传错误：{"code":3})"},
      {{.body = R"({"code":null})"}, false, R"(日志文件上传错误：{"code":null})"},
      {{.body = "{}"}, false, "The log server's answer has no \"code\": {}"},
      {{.body = "later", .status = 202}, false, "日志服务器返回错误信息，code: 202, message: later"},
      {{.body = R"({"code":0})"}, true},
  };
  InLoggingApp([&](LoggingApp& app) {
    app.Start();
    std::vector<Matcher<std::string>> filed;
    for (const auto& [answer, isTaken, complaint] : cases) {
      app.Serve(answer);
      // The count of requests grows with each case, so no two lines are alike and a line filed
      // twice would show.
      const std::string line = fmt::format("line {}", app.server.Requests().size());
      Log::Info(line);
      EXPECT_THAT(Contents(app.Upload()), ElementsAre(line));
      if (!isTaken) filed.push_back(line);
      if (!complaint.empty()) filed.push_back(EndsWith(complaint));
      if (!complaint.empty()) EXPECT_THAT(app.console.Take(), Contains(EndsWith(complaint)));
      EXPECT_THAT(app.Filed(), ElementsAreArray(filed));
      // Neither the refused line nor the complaint about it may go out with the next attempt. Both
      // are in the file by now, and sending the complaint could cause another.
      EXPECT_THAT(app.Upload(), IsEmpty());
    }
  });
}

TEST(LogUploader, LeavesLaterLinesForTheNextAttemptWhenTheServerStalls) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    app.Serve({.stallsHead = true});
    Log::Info("before");
    const Task<> stalled = LogUploader::UploadEntriesAsync();
    Log::Info("meanwhile");
    // While one attempt is under way, a second completes at once and leaves "meanwhile" in memory.
    EXPECT_TRUE(LogUploader::UploadEntriesAsync().IsCompleted());
    app.Finish(stalled);
    app.Serve({});
    // The new line goes out alone: "before" belonged to the stalled batch, which went to the file
    // when that attempt failed.
    EXPECT_THAT(Contents(app.Upload()), ElementsAre("meanwhile"));
    EXPECT_THAT(app.Filed(), ElementsAre("before"));
  });
}

TEST(LogUploader, FilesAllThatIsInMemoryWhenTheAppPausesOrQuits) {
  struct Talker : Component {
    void OnPause(bool) override { Log::Info("pause"); }
    void OnQuit() override { Log::Info("quit"); }
  };
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    GlobalObj::Ins()->AddComponent<Talker>();
    app.Serve({.stallsHead = true});
    Log::Info("under way");
    const Task<> stalled = LogUploader::UploadEntriesAsync();
    Frame::Pause(true);
    // Pausing files the batch still under way before the line that the component writes during the
    // pause, so the order of writing is kept.
    EXPECT_THAT(app.Filed(), ElementsAre("under way", "pause"));
    app.Finish(stalled);
    Frame::Quit();
    // "under way" is there once, although its attempt ended after the pause had already filed it.
    EXPECT_THAT(app.Filed(), ElementsAre("under way", "pause", "quit"));
  });
}

TEST(LogUploader, KeepsWhatNoDiskTakes) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    app.Serve({.body = R"({"code":3})"});
    app.device->hasFreeDiskSpace = [] { return false; };
    Log::Info("first");
    // Each attempt is refused and finds no disk space, so the entry returns to memory. Three
    // refusals still leave a single complaint, as the final list shows.
    for (int attempt = 0; attempt < 3; ++attempt) app.Upload();
    EXPECT_THAT(app.Filed(), IsEmpty());

    // The device is wrong about its disk, which ends in the middle of an entry.
    app.device->network = Network::Cellular;
    app.device->hasFreeDiskSpace = [] { return true; };
    // Writing past RLIMIT_FSIZE raises SIGXFSZ, which would end the process. Ignored, it lets the
    // write fail with an error that the uploader can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit drops to 50 bytes. The hard one stays unlimited, so the soft one can be
    // raised again below.
    rlimit limit{50, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
    app.Upload();
    limit.rlim_cur = RLIM_INFINITY;
    setrlimit(RLIMIT_FSIZE, &limit);
    // The half-written entry is taken back out of the file. Otherwise "first" would appear twice
    // once the next attempt writes it in full.
    EXPECT_EQ(app.FileText(), "");

    EXPECT_THAT(app.Upload(), IsEmpty());
    EXPECT_THAT(app.Filed(), ElementsAre("first", StartsWith("日志文件上传错误："), StartsWith("IOException: ")));
  });
}

TEST(LogUploader, SaysHowManyItHadToDrop) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    app.device->network = Network::Disconnected;
    app.device->hasFreeDiskSpace = [] { return false; };
    int number = 0;
    // The first round is three over the limit and the second adds four more, so seven are dropped
    // across two attempts. They are the oldest, 0 to 6, which makes 7 the first number kept.
    for (size_t count : {LogUploader::kMostKept + 3, size_t{4}}) {
      while (count-- > 0) LogUploader::AddEntry(number++, "Net", Level::Info);
      app.Upload();
    }
    app.device->hasFreeDiskSpace = [] { return true; };
    app.Upload();
    const Lines filed = app.Filed();
    // The extra entry is the notice about the dropped ones, placed ahead of those that were kept.
    ASSERT_EQ(filed.size(), LogUploader::kMostKept + 1);
    EXPECT_THAT(filed[0], StartsWith("7 log entries were dropped"));
    EXPECT_EQ(filed[1], "7");
  });
}

TEST(LogUploader, SilencesTheOpenProtocolOnlyWhileItAsksForSpace) {
  InLoggingApp([](LoggingApp& app) {
    app.Start();
    using Lumora::Nimbra::Product::OpenProtocol;
    static const TypeInfo* const types[] = {&TypeOf<OpenProtocol>()};
    static const Assembly product{.name = "Lumora.Nimbra.Product", .types = types};
    // Registers the assembly by name, so that the uploader can find the logger through the type's
    // reflection data.
    Engine::Types::Add(product);
    auto& logger = OpenProtocol::_logger = Log::GetLogger("Protocol", Level::Warning);
    // The question both logs and throws. "asked" must not reach the files, and the exception must
    // not keep the waiting line from being saved.
    app.device->hasFreeDiskSpace = [&]() -> bool {
      logger->Error("asked");
      throw InvalidOperationException("no answer");
    };
    // With logging disabled, LogLevel() reads None. The second round proves that the uploader does
    // not take this for the logger's own level and put None back afterwards.
    for (bool isEnabled : {true, false}) {
      Log::SetGlobalEnabled(isEnabled);
      Console::Info("line");
      app.Finish(LogUploader::SaveLogsToDisk());
      Log::SetGlobalEnabled(true);
      EXPECT_EQ(logger->LogLevel(), Level::Warning);
    }
    EXPECT_THAT(app.Filed(), ElementsAre("line", "line"));
    EXPECT_THAT(app.Upload(), IsEmpty());
  });
}

TEST(LogUploader, WritesFourLinesAnEntry) {
  for (bool truncates : {true, false}) {
    InLoggingApp([&](LoggingApp& app) {
      if (!truncates) Preferences::SetInt("LogUploader_noContentTrucating", 1);
      app.Start();
      const DateTime time(2024, 3, 5, 14, 7, 9, DateTime::Kind::Local);
      // The universal time must come out as local time, and the blank tag as NOTAG.
      const LogEntry entries[] = {{Level::Exception, " ", time.ToUniversal(), "boom", "A:B ()"},
                                  {Level::Warning, "Net", time + TimeSpan::FromSeconds(1), std::string(4001, 'a')}};
      // An entry is a header, the content, the stack trace and a blank line. The second has no
      // stack trace, so its line stays empty and three line breaks follow the content.
      EXPECT_EQ(LogUploader::FormatLogs(entries),
                "| 2024-03-05 14:07:09 | NOTAG | X |\nboom\nA:B ()\n\n| 2024-03-05 14:07:10 | Net | W |\n" +
                    std::string(4000, 'a') + (truncates ? "\n --- Truncated ---" : "a") + "\n\n\n");
    });
  }
}

// Four workers, the main thread and a message handler write at once while attempts to upload go
// on. With no network everything ends up in the files, where each writer's numbers are checked for
// gaps. Under the thread sanitizer the workers write a twentieth as much, 12,500 lines each
// instead of 250,000.
TEST(LogUploader, LosesNoLineOfManyThreads) {
  static constexpr int kWorkers = 4, kWorkersLines = 1'000'000 / kWorkers / (__has_feature(thread_sanitizer) ? 20 : 1),
                       kOwnLines = 2000;
  InLoggingApp([](LoggingApp& app) {
    app.device->network = Network::Disconnected;
    std::atomic<int> printed = 0, running = kWorkers;
    // The semicolon marks the test's own lines, so the log's opening line is not counted.
    Console::SetOutput([&](const Console::Line& line) { printed += line.text.View().ends_with(";"); });
    int heard = 0;
    // Answers a line from inside the handler. That heard equals own in the end means that workers'
    // lines do not arrive here and that an answer does not call the handler again.
    Console::MessageReceived() +=
        [&](Text, Text, Console::Level) { Log::Info(fmt::format("{} {};", kWorkers + 1, heard++)); };

    // Any of them may be the one that starts the log.
    std::barrier start(kWorkers);
    std::vector<std::jthread> workers;
    for (int worker = 0; worker < kWorkers; ++worker) {
      workers.emplace_back([&, worker] {
        start.arrive_and_wait();
        Log::Info(fmt::format("{} 0;", worker));
        const auto logger = Log::GetLogger("Workers");
        for (int line = 1; line < kWorkersLines; ++line) logger->Info(fmt::format("{} {};", worker, line));
        --running;
      });
    }
    while (printed == 0) std::this_thread::yield();
    Task<> attempt = Task<>::Completed();
    int own = 0;
    // Goes on until the workers are done too, so that uploads overlap with their writing. Running
    // the posted work on each turn lets an attempt finish and the next one begin.
    for (; own < kOwnLines || running > 0; ++own) {
      Log::Info(fmt::format("{} {};", kWorkers, own));
      if (attempt.IsCompleted()) attempt = LogUploader::UploadEntriesAsync();
      MainThread::WaitForPost(own < kOwnLines ? 0 : 0.001);
      MainThread::RunPosted();
    }
    // Quitting files what is still in memory; without it the last lines would be absent from the
    // count.
    Frame::Quit();
    app.Finish(attempt);

    // Each writer's lines count up without a gap.
    std::vector<int> next(kWorkers + 2);
    for (const std::string& line : app.Filed()) {
      if (line == "LogUploader Init Complete") continue;
      // The first character is the writer: 0 to 3 for the workers, 4 for the main thread and 5 for
      // the handler. It has to stay a single digit.
      int& expected = next.at(line[0] - '0');
      ASSERT_EQ(line.substr(1), " " + std::to_string(expected++) + ";");
    }
    EXPECT_THAT(next, ElementsAre(kWorkersLines, kWorkersLines, kWorkersLines, kWorkersLines, own, heard));
    EXPECT_EQ(heard, own);
    EXPECT_EQ(printed, kWorkers * kWorkersLines + own + heard);
    Console::MessageReceived() = nullptr;
  });
}

Lines NamesIn(const TemporaryFolder& folder) {
  Lines names;
  for (const auto& [path, isDirectory] : Files::List(folder.Path(), true)) {
    if (!isDirectory) names.emplace_back(path.View().substr(folder.Path().Length() + 1));
  }
  return names;
}

TEST(LogFiles, KeepTheCurrentPartAndTheOneBefore) {
  TemporaryFolder folder;
  // Slashes, the backslash and the line break become underscores, so the name cannot lead out of
  // the folder. The limit of 4 is checked between entries: "one" leaves room for "two", "three"
  // opens part 1, and "four" opens part 2 and removes part 0.
  LogFiles files(folder / "logs", LogFiles::SafeName("../a\\b\n"), 4);
  for (const char* text : {"one", "two", "three"}) files.Append(text);
  EXPECT_EQ(ViewOf(Files::ReadAll(folder / "logs/.._a_b_[part-0]")), "one\ntwo\n");
  files.Append("four");
  EXPECT_THAT(NamesIn(folder), ElementsAre("logs/.._a_b_[part-1]", "logs/.._a_b_[part-2]"));
}

TEST(LogFiles, TheOldestGoWhenTheLogStartsWithTooMany) {
  InLoggingApp([](LoggingApp& app) {
    app.device->isDebugBuild = false;
    auto time = std::filesystem::file_time_type::clock::now();
    for (const char* name : {"logs/b", "logs/z", "logs/in/a", "logs/c"}) {
      Files::CreateParent(app.Data(name));
      // Setting the length makes files of 500 MB, 2 GB together, without writing their content.
      Files::Open(app.Data(name), Files::Mode::Create, Files::Access::Write)->SetLength(500'000'000);
      // Each file is an hour older than the one before, so c is the oldest and a comes next. Age
      // and name disagree on purpose: z is newer than c and must stay.
      std::filesystem::last_write_time(app.Data(name).String(), time -= std::chrono::hours(1));
    }
    Log::Info("starts");
    EXPECT_TRUE(RunUntil([&] { return !Files::FileExists(app.Data("logs/in/a")); }));
    // Leaves time for a deletion too many to show up before the remaining files are counted.
    RunFor(0.05);
    EXPECT_EQ(Files::List(app.Data("logs"), true).size(), 3u);
    EXPECT_TRUE(Files::FileExists(app.Data("logs/b")) && Files::FileExists(app.Data("logs/z")));
  });
}

}  // namespace
}  // namespace Pivra::Impl::Log::Default
