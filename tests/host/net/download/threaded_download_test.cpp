/*
 * Runs whole downloads to a file with ComplexDownloadDetail and looks at both ends: the ranges
 * that the server was asked for, and the files, errors, states and callbacks on this side. A
 * download probes the server first and then gets the body in one piece or in sections, which lie
 * beside the destination with a head file until they are joined. Many tests depend on what an
 * earlier download left in the folder: one is stopped, cut or failed, and the next one for the
 * same destination has to go on from there or start over.
 */
#include <thread>

#include "fixture.h"
#include "host/net/download/simple/http_downloader.h"
#include "host/net/download/threaded/complex_download_detail.h"
#include "support/largest_file.h"

namespace Pivra::Impl::DL::Default {
namespace {

using testing::AnyOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using testing::UnorderedElementsAre;
using Options = DL::ComplexDownloadOptions;
using enum DL::DownloadStatus;

constexpr const char* kDigits = "0123456789";
constexpr const char* kDigitsMd5 = "781E5E245D69B566979B86E28D23F2C7";
constexpr const char* kIncomplete = "[InternalError] 下载的文件不完整";

class ThreadedDownload : public DownloadTest {
 public:
  using Detail = std::shared_ptr<ComplexDownloadDetail>;

  Detail Make(Options options = {}) {
    return std::make_shared<ComplexDownloadDetail>(server.Url("/a"), destination, std::make_shared<Options>(options));
  }
  // Waits for the task and not for IsDone, so it also returns when a detail that is over already
  // is started again.
  static Detail Run(Detail detail) {
    const Task<> run = detail->Start();
    EXPECT_TRUE(RunUntil([&] { return run.IsCompleted(); }));
    return detail;
  }
  Detail Download(Options options = {}) { return Run(Make(std::move(options))); }

  /// Leaves two of the digits in each section.
  Detail StartStalled(int32_t threads) {
    server.Serve("/a", {.body = kDigits, .eTag = kTag, .stallAfter = 2});
    const Detail detail = Make(Options(threads));
    Forget(detail->Start());
    // Both sections must have got their two digits before a test goes on. With two threads that is
    // four of ten, a progress of 0.4, which rounds to 4 after the multiplication; comparing the
    // float itself would be fragile.
    EXPECT_TRUE(RunUntil([&] { return std::lround(detail->Progress() * 10) == 2 * threads; }));
    return detail;
  }
  /// The probe is answered as ever.
  void AnswerGetsWith(WebServer::Answer answer) {
    server.Script("/a", [answer](const WebServer::Request& request) {
      return request.method == "GET" ? answer : WebServer::Answer{.body = kDigits, .eTag = kTag};
    });
  }
  /// Of the GETs since the last call.
  std::vector<std::string> TakeRanges() {
    std::vector<std::string> ranges;
    // The server's list keeps growing, so the index remembers how far it has been read.
    for (const auto gets = server.Requests("GET"); _taken < gets.size(); ++_taken) {
      ranges.push_back(gets[_taken].Header("Range").String());
    }
    return ranges;
  }
  // Forgets the files as well as the requests, so that the next round has nothing to resume.
  void Clear() {
    for (const std::string& name : Names()) Files::DeleteFile(folder / name);
    TakeRanges();
  }

 private:
  size_t _taken = 0;
};

TEST_F(ThreadedDownload, AsksForWhatTheServerAndTheOptionsAllow) {
  // Zero threads count as one. Six threads for ten bytes would need sections of 10/6 bytes; that
  // is rounded up to 2, which leaves five sections. Without ranges on the server the header is
  // missing altogether.
  const struct {
    WebServer::Ranges ranges;
    int32_t threads;
    std::vector<std::string> asked;
  } cases[] = {
      {WebServer::Ranges::None, 1, {""}},
      {WebServer::Ranges::Honoured, 0, {"bytes=0-9"}},
      {WebServer::Ranges::Honoured, 2, {"bytes=0-4", "bytes=5-9"}},
      {WebServer::Ranges::Honoured, 6, {"bytes=0-1", "bytes=2-3", "bytes=4-5", "bytes=6-7", "bytes=8-9"}},
  };
  // Three divides none of the section lengths 10, 5 and 2, so the last read of a section never
  // fills the buffer.
  DL::downloadBufferSize = 3;
  for (const auto& [ranges, threads, asked] : cases) {
    server.Serve("/a", {.body = kDigits, .eTag = kTag, .ranges = ranges});
    const int64_t trafficBefore = Traffic();
    const Detail detail = Download({"md5", kDigitsMd5, false, threads});
    EXPECT_EQ(ErrorOf(detail), nullptr) << threads;
    EXPECT_EQ(detail->Progress(), 1);
    // Sections ask at the same time, so their order is not fixed.
    EXPECT_THAT(TakeRanges(), testing::UnorderedElementsAreArray(asked));
    EXPECT_EQ(Content(destination), kDigits);
    EXPECT_THAT(Names(), ElementsAre("file"));
    EXPECT_EQ(Traffic() - trafficBefore, 10);
  }
}

TEST_F(ThreadedDownload, NamesTheVersionByWhatTheProbeOffers) {
  // The ETag wins over the time, the time over the length. A weak tag loses its W/ and still names
  // the version, but is not sent as If-Range, which HTTP allows for strong tags only. The time
  // becomes Unix seconds, and 10 is the length of the body.
  const struct {
    Text eTag, lastModified, version, ifRange;
  } cases[] = {
      {kTag, "Tue, 14 Nov 2023 22:13:20 GMT", kTag, kTag},
      {"W/\"v1\"", nullptr, kTag, nullptr},
      {nullptr, "Tue, 14 Nov 2023 22:13:20 GMT", "1700000000", nullptr},
      {nullptr, nullptr, "10", nullptr},
  };
  for (const auto& [eTag, lastModified, version, ifRange] : cases) {
    server.Serve("/a", {.body = kDigits, .eTag = eTag, .lastModified = lastModified});
    const Detail detail = Download(Options(2));
    EXPECT_EQ(ErrorOf(detail), nullptr);
    EXPECT_EQ(detail->Options()->OutputInfo()->ETag, version);
    EXPECT_EQ(detail->Options()->OutputInfo()->ContentLength, 10);
    EXPECT_EQ(server.Requests("GET").back().Header("If-Range"), ifRange);
  }
}

TEST_F(ThreadedDownload, JoinsNoTwoVersionsOfOneLength) {
  // Equal length and no ETag: the time is all that tells the two versions apart.
  const WebServer::Answer old{.body = kDigits, .lastModified = "Tue, 14 Nov 2023 22:13:20 GMT"};
  const WebServer::Answer replaced{.body = "abcdefghij", .lastModified = "Tue, 14 Nov 2023 23:00:00 GMT"};
  for (int32_t threads : {1, 2}) {
    WebServer::Answer half = old;
    half.cutAfter = 3;
    server.Serve("/a", half);
    EXPECT_NE(ErrorOf(Download({nullptr, nullptr, true, threads})), nullptr);
    // The probe still describes the old version while the GET delivers the new one, as when a file
    // is replaced between the two requests. The three old bytes must not be joined with new ones,
    // and the next download has to start from nothing.
    server.Script("/a", [&](const WebServer::Request& request) { return request.method == "GET" ? replaced : old; });
    EXPECT_EQ(ErrorOf(Download({nullptr, nullptr, true, threads})), kIncomplete);
    EXPECT_TRUE(Content(destination).IsEmpty());
    server.Serve("/a", replaced);
    EXPECT_EQ(ErrorOf(Download({nullptr, nullptr, true, threads})), nullptr);
    EXPECT_EQ(Content(destination), "abcdefghij");
    Clear();
  }
}

TEST_F(ThreadedDownload, SendsNoGetAfterAProbeThatForbidsIt) {
  server.Serve("/a", {.body = kDigits, .ranges = WebServer::Ranges::None});
  // Resuming and a second thread both need ranges, so either option alone is enough for the
  // refusal.
  for (const Options& options : {Options(true), Options(nullptr, nullptr, false, 2)}) {
    EXPECT_EQ(ErrorOf(Download(options)), "[OptionNotSupported] 服务端不支持断点续传和多线程下载功能");
  }
  server.Serve("/a", {.raw = "nonsense"});
  EXPECT_THAT(ErrorOf(Download()).String(), StartsWith("[NetworkError] "));

  server.Serve("/a", {.status = 404});
  const Detail detail = Make();
  // A value that no code here has, so that a callback that never ran would be noticed.
  int32_t codeAtTheEnd = -2;
  detail->SetCallbacks(owner, nullptr, [&](bool) { codeAtTheEnd = detail->HttpCode(); });
  EXPECT_EQ(ErrorOf(Run(detail)), "[HttpError] 无法从服务器获取到正确的资源");
  // The callback comes before the code of a failed probe is stored: it reads 0, and 404 can be
  // seen afterwards.
  EXPECT_EQ(codeAtTheEnd, 0);
  EXPECT_EQ(detail->HttpCode(), 404);
  EXPECT_THAT(TakeRanges(), IsEmpty());
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(ThreadedDownload, TellsOfItsEndOnceAndInOrder) {
  server.Serve("/a", {.body = kDigits});
  const Detail detail = Make();
  // It counts as running before it has been started.
  EXPECT_EQ(detail->Status(), Running);
  std::vector<std::string> told;
  detail->AddComplete([&] { told.push_back("complete"); });
  detail->SetCallbacks(owner, nullptr, [&](bool success) { told.push_back(success ? "success" : "failure"); });
  DL::Manager()->OnDone().AddListener([&](DL::IDownloadDetailPtr) { told.push_back("manager"); });
  Forget(detail->Start());
  // A second start while the first is under way gives an empty task and does not disturb the
  // first.
  EXPECT_FALSE(detail->Start());
  ASSERT_TRUE(Finishes(detail));
  EXPECT_EQ(detail->Status(), Success);
  // Disposing a finished download changes its status but calls nobody again, so the list below has
  // one entry from each listener.
  detail->Dispose();
  EXPECT_EQ(detail->Status(), Failed);
  EXPECT_THAT(told, ElementsAre("complete", "success", "manager"));
}

TEST_F(ThreadedDownload, TellsTheMainThreadWhoeverStartsAndStopsIt) {
  server.Serve("/a", {.body = kDigits, .eTag = kTag});
  for (bool stops : {false, true}) {
    const Detail detail = Make();
    std::atomic<bool> isOnMain = false;
    detail->AddComplete([&] { isOnMain = MainThread::IsCurrent(); });
    // The main thread is blocked in join meanwhile, so neither Start nor Stop may need a turn of
    // it to return. The callback has to wait for the turns that follow.
    std::thread([&] {
      Forget(detail->Start());
      if (stops) detail->Stop();
    }).join();
    EXPECT_TRUE(RunUntil([&] { return detail->IsDone(); }));
    EXPECT_TRUE(isOnMain);
    EXPECT_EQ(detail->Status(), stops ? Stopped : Success);
  }
}

TEST_F(ThreadedDownload, KeepsTheErrorOfItsDownloader) {
  // The code is the one that a callback sees at the end. It is -1 without a readable answer and
  // also after a checksum failure. A server that ignores the range of a section fails with its
  // 200, since the whole body is no section.
  const struct {
    WebServer::Answer answer;
    int32_t threads;
    const char* error;
    int32_t code;
  } cases[] = {
      {{.body = "gone", .status = 404}, 1, "[HttpError] 无法获取到目标资源", 404},
      {{.body = "gone", .status = 404}, 2, "[HttpError] 无法获取到目标资源", 404},
      {{.body = kDigits, .ranges = WebServer::Ranges::Ignored}, 2, "[HttpError] 无法获取到目标资源", 200},
      {{.raw = "nonsense"}, 1, "[NetworkError] 网络不稳定: ", -1},
      {{.body = "9876543210", .eTag = kTag}, 1, "[ChecksumMismatch] 校验码验证失败", -1},
      {{.body = "9876543210", .eTag = kTag}, 2, "[ChecksumMismatch] 校验码验证失败", -1},
  };
  for (const auto& [answer, threads, error, code] : cases) {
    AnswerGetsWith(answer);
    const Detail detail = Make({"md5", kDigitsMd5, true, threads});
    int32_t codeAtTheEnd = 0;
    detail->AddComplete([&] { codeAtTheEnd = detail->HttpCode(); });
    EXPECT_THAT(ErrorOf(Run(detail)).String(), StartsWith(error));
    EXPECT_EQ(codeAtTheEnd, code);
    // Unlike after a failed probe, the code is gone once the callbacks are through, and the
    // progress with it.
    EXPECT_EQ(detail->HttpCode(), 0);
    EXPECT_EQ(detail->Progress(), 0);
    Clear();
  }
}

TEST_F(ThreadedDownload, OneSectionsErrorEndsTheOthers) {
  server.Script("/a", [](const WebServer::Request& request) {
    return WebServer::Answer{
        .body = kDigits, .status = request.Header("Range") == "bytes=5-9" ? 503 : 200, .stallAfter = 1};
  });
  EXPECT_EQ(ErrorOf(Download(Options(2))), "[HttpError] 无法获取到目标资源");
  // The first section hangs after one byte, so its request ends only if the 503 of the second one
  // cancels it.
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
}

TEST_F(ThreadedDownload, AnyNumberOfSectionsLeavesConnectionsToTheHostForOthers) {
  const Text body = Noise(1024);
  server.Serve("/a", {.body = body, .eTag = kTag, .stallAfter = 1});
  const Detail detail = Make(Options(INT32_MAX));
  Forget(detail->Start());
  // One byte per section gets through, so 32 bytes mean that at least 32 requests are being held
  // open.
  ASSERT_TRUE(RunUntil([&] { return Traffic() >= 32; }));

  // This request goes to the same host and would wait behind the stalled ones if they had taken
  // all its connections.
  const Task<int64_t> size = HttpDownloader::HeadSizeAsync(server.Url("/a"));
  ASSERT_TRUE(RunUntil([&] { return size.IsCompleted(); }));
  EXPECT_EQ(size.Result(), 1024);

  server.Serve("/a", {.body = body, .eTag = kTag});
  // The comma operator releases the server in each turn and leaves the decision to IsDone.
  ASSERT_TRUE(RunUntil([&] { return server.Release(), detail->IsDone(); }));
  EXPECT_EQ(ErrorOf(detail), nullptr);
  // However many threads are wanted, 256 sections are made, here of 4 bytes each.
  EXPECT_EQ(TakeRanges().size(), 256);
  EXPECT_TRUE(Content(destination) == body);
}

TEST_F(ThreadedDownload, AStopDoesNotWaitForTheDiskButTheNextDownloadDoes) {
  server.Serve("/a", {.body = Noise(1000), .eTag = kTag});
  // Sections of 500 bytes run into the limit of 100, where the writing thread gets stuck instead
  // of getting an error.
  std::optional<LargestFile> limit(std::in_place, 100, LargestFile::Stick);
  const Detail stuck = Make(Options(2)), next = Make(Options(2));
  Forget(stuck->Start());
  ASSERT_TRUE(RunUntil([] { return LargestFile::isStuck.load(); }));
  stuck->Stop();
  // Lifted before the next download begins, which must be able to write its sections in full.
  limit.reset();

  Forget(next->Start());
  // Time for the next download to do damage if it did not wait for the writer that is still stuck
  // on the same files.
  RunFor(0.1);
  LargestFile::isStuck = false;
  ASSERT_TRUE(Finishes(next));
  EXPECT_EQ(ErrorOf(next), nullptr);
}

TEST_F(ThreadedDownload, GoesOnRightAfterAStop) {
  for (const int32_t threads : {1, 2}) {
    const Detail stopped = StartStalled(threads);
    EXPECT_EQ(server.OpenRequests(), threads);
    TakeRanges();
    // Set before the stop, so that the next download meets a server that does not stall.
    server.Serve("/a", {.body = kDigits, .eTag = kTag});
    stopped->Stop();
    EXPECT_EQ(ErrorOf(stopped), "[Cancelled] 下载被主动取消");

    // Five threads are asked for, but the two sections on the disk decide: each has two of its
    // five digits, so 2-4 and 7-9 are left. The checksum covers old and new bytes together.
    EXPECT_EQ(ErrorOf(Download({"md5", kDigitsMd5, true, threads == 1 ? 1 : 5})), nullptr);
    if (threads == 1) EXPECT_THAT(TakeRanges(), ElementsAre("bytes=2-9"));
    else EXPECT_THAT(TakeRanges(), UnorderedElementsAre("bytes=2-4", "bytes=7-9"));
    EXPECT_EQ(Content(destination), kDigits);
    EXPECT_EQ(stopped->Status(), Stopped);
    // The stop sets its message at once; some turns later another one takes its place, while the
    // status stays the same.
    EXPECT_TRUE(
        RunUntil([&] { return ErrorOf(stopped).View().starts_with("[Cancelled] 下载任务被主动或被动取消: "); }));
    EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
  }
}

TEST_F(ThreadedDownload, SurvivesAStopInAnyTurn) {
  const Text body = Noise(300'000);
  server.Serve("/a", {.body = body, .eTag = kTag});
  for (const int32_t threads : {1, 3}) {
    for (int turns = 0; turns < 12; ++turns) {
      const Detail stopped = Make({"crc32", "0", true, threads});
      Forget(stopped->Start());
      // Counts down its own copy of the turns, so the stop falls into a later turn in each round,
      // or comes after the end if the download was faster.
      RunUntil([&, left = turns]() mutable { return left-- == 0 || stopped->IsDone(); });
      stopped->Stop();
      // No turn lies between the stop and this start, so the remains of the stopped download may
      // still be at work on the same files.
      ASSERT_EQ(ErrorOf(Download(Options(threads))), nullptr) << threads << " " << turns;
      ASSERT_TRUE(Content(destination) == body);
    }
  }
}

TEST_F(ThreadedDownload, AStopDuringTheProbeIsToldAsOneAndIsFinal) {
  server.Serve("/a", {.body = kDigits, .stallsHead = true});
  const Detail detail = Make();
  Text told;
  detail->AddComplete([&] { told = ErrorOf(detail); });
  const Task<> run = detail->Start();
  detail->Stop();
  // Told within Stop itself, as no turn has been taken since.
  EXPECT_EQ(told, "[Cancelled] 下载被主动取消");
  ASSERT_TRUE(RunUntil([&] { return run.IsCompleted(); }));
  // A stopped detail cannot be used again: the new start gives an error and the status remains.
  EXPECT_THAT(ErrorOf(Run(detail)).String(), StartsWith("[InternalError] "));
  EXPECT_EQ(detail->Status(), Stopped);
}

TEST_F(ThreadedDownload, AsksForNothingThatItHas) {
  Files::WriteAll(destination, BytesOf(kDigits).Span());
  // The head file holds the number of sections, the length and the version, one to a line. They
  // fit the server's answer and the file is full, so only the check and the removal of the head
  // file are left to do.
  Files::WriteAll(destination + ".head", BytesOf("1\n10\n\"v1\"\n").Span());
  server.Serve("/a", {.body = kDigits, .eTag = kTag});
  EXPECT_EQ(ErrorOf(Download({"md5", kDigitsMd5})), nullptr);
  EXPECT_THAT(TakeRanges(), IsEmpty());
  EXPECT_THAT(Names(), ElementsAre("file"));
}

TEST_F(ThreadedDownload, StartsOverWhereTheServerCannotResume) {
  StartStalled(1)->Stop();
  // The tag is unchanged, so the version would allow resuming. Appending the answer to the two
  // digits on the disk would be wrong, because it starts at byte 0.
  server.Serve("/a", {.body = "abcdefghij", .eTag = kTag, .ranges = WebServer::Ranges::None});
  EXPECT_EQ(ErrorOf(Download()), nullptr);
  EXPECT_EQ(Content(destination), "abcdefghij");
}

TEST_F(ThreadedDownload, EmptiesASingleFileThatTheAnswerDoesNotComplete) {
  auto partial = [](const char* headers, const char* body) {
    return WebServer::Answer{.raw = fmt::format("HTTP/1.1 206 Partial\r\n{}\r\n\r\n{}", headers, body)};
  };
  // The request is for bytes 2-9, as two digits are there already. The answers are in turn too
  // short, without a range, for the wrong range, of another version and too long.
  const WebServer::Answer answers[] = {
      {.body = kDigits, .eTag = kTag, .cutAfter = 3},
      {.body = "abcdefgh", .ranges = WebServer::Ranges::Ignored},  // would just fill the file
      partial("Content-Range: bytes 0-7/10", "01234567"),
      partial("Content-Range: bytes 2-9/10\r\nETag: \"v2\"", "cdefghij"),
      partial("Content-Range: bytes 2-9/10", "23456789 and more"),
  };
  for (const WebServer::Answer& answer : answers) {
    StartStalled(1)->Stop();
    AnswerGetsWith(answer);
    EXPECT_EQ(ErrorOf(Download()), kIncomplete);
    // A single file has no record of which bytes are good, so it is emptied and the next download
    // begins at 0.
    EXPECT_EQ(Content(destination), "");
  }
  // Without a length the end of the body cannot be checked, whereas an empty body of known length
  // is a success.
  server.Serve("/a", {.body = kDigits, .length = -1});
  EXPECT_EQ(ErrorOf(Download()), kIncomplete);
  server.Serve("/a", {.body = ""});
  EXPECT_EQ(ErrorOf(Download()), nullptr);
}

TEST_F(ThreadedDownload, KeepsShortSectionsAndDiscardsOverlongOnes) {
  server.Script("/a", [](const WebServer::Request& request) {
    // The second section gets four of its five bytes, so byte 9 alone is missing. The 100 lies
    // beyond the end and cuts nothing.
    return WebServer::Answer{.body = kDigits, .cutAfter = request.Header("Range") == "bytes=5-9" ? 4 : 100};
  });
  EXPECT_EQ(ErrorOf(Download(Options(2))), kIncomplete);
  EXPECT_THAT(Names(), ElementsAre("file.0", "file.1", "file.head"));
  TakeRanges();
  EXPECT_EQ(ErrorOf(Download(Options(2))), nullptr);
  EXPECT_THAT(TakeRanges(), ElementsAre("bytes=9-9"));
  EXPECT_EQ(Content(destination), kDigits);

  Clear();
  // The range suits the first section, but ten bytes follow where five belong. What has been
  // written can't be relied on, so even the head file goes.
  AnswerGetsWith({.raw = "HTTP/1.1 206 Partial\r\nContent-Range: bytes 0-4/10\r\n\r\n01234xxxxx"});
  EXPECT_EQ(ErrorOf(Download(Options(2))), kIncomplete);
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(ThreadedDownload, ReadsWhileTheMainThreadIsBlockedAndDoesNotTimeOutForIt) {
  server.Serve("/a", {.body = kDigits, .stallAfter = 2});
  const Detail detail = Make();
  const auto tokens = std::make_shared<DownloadTokens>(1000);
  Forget(detail->Start(tokens));
  ASSERT_TRUE(RunUntil([&] { return Traffic() == 2; }));
  server.Release();
  auto sleep = [](int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); };
  // Sleeps without taking turns, for up to 30 seconds: the bytes must reach the disk while the
  // main thread does nothing for them.
  for (int waits = 0; waits < 3000 && Files::Size(destination) < 10; ++waits) sleep(10);
  ASSERT_EQ(Files::Size(destination), 10);
  // Longer than the timeout of 1000, so a countdown still running after the last byte would fire
  // before the main thread gets to finish the download.
  sleep(1200);
  ASSERT_TRUE(Finishes(detail));
  EXPECT_EQ(ErrorOf(detail), nullptr);
}

TEST_F(ThreadedDownload, TimesOutOnlyWhenNothingComes) {
  DL::defaultRequestTimeout = 1;
  // Sixty pieces with pauses of 0.025 take about 1.5 seconds, more than the timeout of 1, but each
  // piece comes well in time.
  server.Serve("/a", {.body = Noise(60), .piece = 1, .pause = 0.025});
  EXPECT_EQ(ErrorOf(Download()), nullptr);

  DL::defaultRequestTimeout = 0.1f;
  server.Serve("/a", {.body = kDigits, .stallAfter = 0});
  for (const int32_t threads : {1, 2}) {
    EXPECT_THAT(ErrorOf(Download(Options(threads))), AnyOf("[Timeout] 请求超时", "[Timeout] 下载超时"));
  }
}

TEST_F(ThreadedDownload, IsCancelledWithItsParentAndKeepsItsBytes) {
  server.Serve("/a", {.body = kDigits, .stallAfter = 2});
  const CancelSource parent;
  const Detail detail = Make();
  Forget(detail->Start(std::make_shared<DownloadTokens>(parent.Token())));
  ASSERT_TRUE(RunUntil([&] { return Traffic() == 2; }));
  // Comes through the tokens and not through Stop, and must be reported as a cancellation all the
  // same.
  parent.Cancel();
  ASSERT_TRUE(Finishes(detail));
  EXPECT_THAT(ErrorOf(detail).String(), StartsWith("[Cancelled] "));
  EXPECT_EQ(Content(destination), "01");
}

TEST_F(ThreadedDownload, NamesWhatStandsInTheWayOfItsFile) {
  server.Serve("/a", {.body = kDigits});
  // One path is a directory itself, the other leads through a plain file. Both have to fail with
  // an error that names the path.
  Files::WriteAll(folder / "plain", {});
  Files::CreateDirectories(destination);
  for (const int32_t threads : {1, 2}) {
    for (const Text& path : {destination, folder / "plain/file"}) {
      const auto options = std::make_shared<Options>(threads);
      const Text error = ErrorOf(Run(std::make_shared<ComplexDownloadDetail>(server.Url("/a"), path, options)));
      EXPECT_THAT(error.String(), testing::AllOf(StartsWith("[StorageIOError] "), testing::HasSubstr(folder.Path())));
    }
  }
}

TEST_F(ThreadedDownload, KeepsWhatItHasWhenAWriteFails) {
  const Text body = Noise(40'000);
  server.Serve("/a", {.body = body, .eTag = kTag});
  for (const int32_t threads : {1, 2}) {
    std::optional<LargestFile> limit(10'000);
    const Text error = ErrorOf(Download(Options(threads)));
    // The limit must be gone before the second download, which would fail at the same place
    // otherwise.
    limit.reset();
    EXPECT_THAT(error.String(), StartsWith("[StorageIOError] File too large"));

    const int64_t trafficBefore = Traffic();
    EXPECT_EQ(ErrorOf(Download(Options(threads))), nullptr);
    // Up to 10'000 bytes per file were saved, so at most about 30'000 of the 40'000 are missing,
    // or 20'000 with two sections. Starting over would cost all 40'000.
    EXPECT_LT(Traffic() - trafficBefore, 31'000);
    EXPECT_TRUE(Content(destination) == body);
  }
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
