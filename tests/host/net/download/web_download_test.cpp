/*
 * Runs downloads against a local web server and checks the requests it gets, the reports, the
 * errors and the files left behind. A download first sends a HEAD request, the probe, which tells
 * length and version, and then a GET for each range still missing. Its state lies beside the
 * destination, in a .head file and numbered section files, so a later download to the same path
 * goes on from there. The fixture remembers where the requests of the latest Start begin, while
 * Traffic() counts on through the whole test and so shows whether bytes were fetched twice.
 */
#include <thread>

#include "engine/files/digest.h"
#include "fixture.h"
#include "host/net/download/files/on_disk.h"
#include "host/net/download/web/web_request_download_detail.h"
#include "support/largest_file.h"
#include "support/new_process.h"
#include "support/small_disk.h"

namespace Pivra::Impl::DL::Default {
namespace {

using namespace testing;
using Answer = WebServer::Answer;
using enum DL::DownloadStatus;

constexpr const char* kDate = "Sat, 26 Dec 2026 10:00:00 GMT";

// Start uses the same address and destination each time, so a second one takes up whatever the
// first left on disk. Stalled and AnswerGets copy `body` into their answers: change it before
// calling them.
class WebDownload : public DownloadTest {
 protected:
  static Text Md5(const Text& content) { return Digest::Hex(Digest::Of(Digest::Kind::Md5, BytesOf(content).Span())); }

  DL::IDownloadDetailPtr Start(int32_t sections = 1, const Text& md5 = nullptr) {
    options = std::make_shared<DL::ComplexDownloadOptions>(md5 == nullptr ? "" : "md5", md5, false, sections);
    // Counted before the download starts, so that Asked() can leave out the requests of earlier
    // ones.
    _earlier = server.Requests("GET").size();
    return DL::DownloadFile(server.Url("/a"), destination, options);
  }
  /// Its error, or none.
  Text Download(int32_t sections = 1, const Text& md5 = nullptr) {
    auto download = Start(sections, md5);
    EXPECT_TRUE(Finishes(download));
    return ErrorOf(download);
  }
  /// Gives one that has got so many bytes of each section, and waits for more.
  DL::IDownloadDetailPtr Stalled(int32_t sections, int64_t each, Answer answer = {.eTag = kTag}) {
    answer.body = body;
    answer.stallAfter = each;
    server.Serve("/a", answer);
    // Compared exactly: 3 sections of 1000 bytes have to raise the traffic by 3000. Each section
    // must be longer than `each`, or nothing stalls.
    const int64_t expected = Traffic() + sections * each;
    auto download = Start(sections, Md5(body));
    EXPECT_TRUE(RunUntil([&] { return Traffic() == expected; }));
    return download;
  }

  /// The probe is told of `body`, whatever the other requests get.
  void AnswerGets(std::function<Answer(const WebServer::Request&)> script) {
    server.Script("/a", [script, body = body](const WebServer::Request& request) {
      return request.method == "HEAD" ? Answer{.body = body, .eTag = kTag} : script(request);
    });
  }
  /// This header of each GET request of the latest download; "-" where it is missing.
  std::vector<std::string> Asked(std::string_view header = "Range") const {
    std::vector<std::string> values;
    const auto requests = server.Requests("GET");
    for (const auto& request : std::span(requests).subspan(_earlier)) {
      values.push_back(request.Header(header) == nullptr ? "-" : request.Header(header).String());
    }
    return values;
  }
  void ExpectArrived(const Text& content) {
    EXPECT_TRUE(Content(destination) == content);
    EXPECT_THAT(Names(), ElementsAre("file"));
  }
  void ExpectFilesClosed() {
    // Relies on Open with write access to throw while a download still holds the file.
    for (const std::string& name : Names()) {
      if (!Files::FileExists(folder / name)) continue;
      EXPECT_NO_THROW(Files::Open(folder / name, Files::Mode::Existing, Files::Access::ReadWrite)) << name;
    }
  }
  /// After a stop or a time-out, which don't wait for a write that is under way.
  void ExpectFilesClosedSoon() {
    // An empty job for the same path is waited for, so that a write already under way there has
    // ended before the files are tried.
    OnDisk(destination, [] {}).Wait();
    ExpectFilesClosed();
  }
  void ClearFolder() {
    for (const auto& entry : Files::List(folder.Path(), false)) std::filesystem::remove_all(entry.path.String());
  }

  // The tests count on these 1000 bytes: four sections of them have 250 each.
  Text body = Noise(1000);
  DL::ComplexDownloadOptionsPtr options;  ///< Of the latest download.

 private:
  size_t _earlier = 0;
};

/// For what holds in one piece and in sections alike.
class WebDownloadIn : public WebDownload, public WithParamInterface<int32_t> {
 protected:
  // One piece is written straight to the destination, while four sections have files of their own
  // that are joined at the end.
  const int32_t sections = GetParam();
  const Text incomplete = Text(sections == 1 ? "[ContentIncomplete]" : "[InternalError]") + " 下载的文件不完整";
};
INSTANTIATE_TEST_SUITE_P(Sections, WebDownloadIn, Values(1, 4), PrintToStringParamName());

TEST_F(WebDownload, GoesOnWhereItWasCutWithWhateverNamesTheVersion) {
  // The version is the ETag, else the date, else the length as text, here 1000. A strong tag or a
  // date is also sent as If-Range; a weak tag or a length is not, hence the "-".
  const struct {
    Answer answer;
    const char *version, *condition;
  } cases[] = {
      {{.eTag = kTag, .lastModified = kDate}, kTag, kTag},
      {{.eTag = "W/\"v1\""}, "W/\"v1\"", "-"},
      {{.eTag = "", .lastModified = kDate}, kDate, kDate},
      {{}, "1000", "-"},
  };
  for (auto [answer, version, condition] : cases) {
    SCOPED_TRACE(version);
    answer.body = body;
    answer.cutAfter = 400;
    server.Serve("/a", answer);
    EXPECT_THAT(Download().String(), StartsWith("[NetworkError] "));
    EXPECT_THAT(Asked(), ElementsAre("bytes=0-999"));
    EXPECT_EQ(options->OutputInfo()->ETag, version);
    EXPECT_EQ(options->OutputInfo()->ContentLength, 1000);
    ExpectFilesClosed();

    // The same files are gone on with: 400 of 1000 bytes are there, so 400-999 is asked for, and
    // the checksum shows that both parts fit together.
    answer.cutAfter = WebServer::kNever;
    server.Serve("/a", answer);
    EXPECT_EQ(Download(1, Md5(body)), nullptr);
    EXPECT_THAT(Asked(), ElementsAre("bytes=400-999"));
    EXPECT_THAT(Asked("If-Range"), ElementsAre(condition));
    ExpectArrived(body);
  }
}

TEST_F(WebDownload, AsksForNothingThatIsThere) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  Files::WriteAll(destination, BytesOf(body).Span());
  // One section, 1000 bytes and the version, as the probe will tell them. With 1000 bytes in the
  // file the missing range is empty, and no GET may be sent for it.
  Files::WriteAll(destination + ".head", BytesOf("1\n1000\n\"v1\"\n").Span());
  EXPECT_EQ(Download(1, Md5(body)), nullptr);
  EXPECT_THAT(Asked(), IsEmpty());
  ExpectArrived(body);
}

TEST_F(WebDownload, StartsOverInOnePieceWhereThereAreNoRanges) {
  const std::string warning = "服务端不支持断点续传和多线程下载功能 for: " + server.Url("/a").String();
  // One piece gives no cause for a warning, even without ranges. The 400 bytes it leaves can't be
  // gone on with, so the next request has to be for the whole file.
  Stalled(1, 400, {.eTag = kTag, .ranges = WebServer::Ranges::None})->Stop();
  EXPECT_THAT(console.Take(), IsEmpty());

  for (const Answer& answer : {Answer{.body = body, .eTag = kTag, .ranges = WebServer::Ranges::None}, {.body = ""}}) {
    server.Serve("/a", answer);
    EXPECT_EQ(Download(3, Md5(answer.body)), nullptr);
    // One GET without a Range header instead of three, and none for the empty file, which still
    // gets the warning.
    EXPECT_THAT(Asked(), ElementsAreArray(std::vector<std::string>(answer.body.IsEmpty() ? 0 : 1, "-")));
    EXPECT_THAT(console.Take(), ElementsAre(AllOf(StartsWith("Warning: "), HasSubstr(warning))));
    ExpectArrived(answer.body);
  }
}

TEST_F(WebDownload, NeedsALength) {
  // Without a length there are no ranges to ask for, so it ends after the probe. The length of -1
  // then serves as the version, and an empty file is left.
  server.Serve("/a", {.body = body, .length = -1});
  EXPECT_EQ(Download(), "[ContentIncomplete] 下载的文件不完整");
  EXPECT_EQ(options->OutputInfo()->ETag, "-1");
  EXPECT_THAT(Asked(), IsEmpty());
  EXPECT_EQ(Content(destination), "");
}

TEST_F(WebDownload, FetchesSectionsSideBySideAndKeepsTheirNumber) {
  body = Noise(1'000'000);
  auto first = Stalled(3, 1000);
  // A section has 1,000,000 / 3 bytes rounded up, which is 333,334, so the last one gets only
  // 333,332.
  EXPECT_THAT(Asked(), UnorderedElementsAre("bytes=0-333333", "bytes=333334-666667", "bytes=666668-999999"));
  EXPECT_THAT(Asked("If-Range"), Each(kTag));
  EXPECT_EQ(server.OpenRequests(), 3);
  // The section file holds 24 bytes beside the 1000 that were downloaded, so its size is not its
  // progress.
  EXPECT_EQ(Files::Size(destination + ".1"), 20 + 4 + 1000);
  first->Stop();
  ExpectFilesClosed();

  AnswerGets([body = body](const WebServer::Request& request) {
    // Lets only the first section finish, from byte 1000 on; the other two are answered but get no
    // bytes.
    const bool isFirst = request.Header("Range") == "bytes=1000-333333";
    return Answer{.body = body, .eTag = kTag, .stallAfter = isFirst ? WebServer::kNever : 0};
  });
  auto second = Start(5);
  // All of the first section and the 1000 bytes that each of the others had before. Asking for 5
  // sections here and 2 below changes nothing: the 3 on disk hold.
  ASSERT_TRUE(RunUntil([&] { return Traffic() == 333'334 + 2000 && Asked().size() == 3; }));
  second->Stop();

  auto third = Start(2, Md5(body));
  ASSERT_TRUE(RunUntil([&] { return Asked().size() == 2; }));
  EXPECT_THAT(Asked(), UnorderedElementsAre("bytes=334334-666667", "bytes=667668-999999"));
  // The mean over the sections, each measured by its own size: the first is whole, the others have
  // 1000 of about 333,333 bytes, or 0.003.
  EXPECT_NEAR(third->Progress(), (1 + 0.003 + 0.003) / 3, 1e-5);
  server.Release();
  ASSERT_TRUE(Finishes(third));
  EXPECT_EQ(third->Status(), Success);
  ExpectArrived(body);
  // Three downloads together, and no byte was fetched twice.
  EXPECT_EQ(Traffic(), 1'000'000);
}

TEST_F(WebDownload, TakesAnyNumberOfSections) {
  // Zero and negative numbers count as one. Five bytes in 4 sections give 5 / 4 rounded up, 2
  // bytes each, and so 3 requests: 0-1, 2-3 and 4-4. INT32_MAX ends in 256 requests for 1024
  // bytes, not in one for each byte.
  const struct {
    size_t size;
    int32_t sections;
    size_t requests;
  } cases[] = {{1000, 0, 1}, {1000, -7, 1}, {5, 4, 3}, {1, 2, 1}, {1024, INT32_MAX, 256}};
  for (auto [size, sections, requests] : cases) {
    body = Noise(size);
    server.Serve("/a", {.body = body, .eTag = kTag});
    EXPECT_EQ(Download(sections, Md5(body)), nullptr) << sections;
    EXPECT_EQ(Asked().size(), requests);
    ExpectArrived(body);
  }
}

TEST_F(WebDownload, SectionsThatWaitForAConnectionDoNotTimeOut) {
  // Each section has 60 bytes, sent singly 0.02 seconds apart, and takes 1.2 seconds. One that has
  // to wait for two others before it gets a connection waits 2.4 seconds, more than the limit of
  // 2, so the limit may not run meanwhile.
  DL::defaultRequestTimeout = 2;
  body = Noise(100 * 60);
  server.Serve("/a", {.body = body, .eTag = kTag, .piece = 1, .pause = 0.02});
  EXPECT_EQ(Download(100, Md5(body)), nullptr);
}

TEST_F(WebDownload, AnUnreadableHeadFailsSectionsOnlyOnce) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  // Breaks off before the version. The failure has to take this head away, or the second download
  // would stumble over it too.
  Files::WriteAll(destination + ".head", BytesOf("4\n10").Span());
  EXPECT_EQ(Download(4), "[InternalError] 目标文件无法读取");
  EXPECT_EQ(Download(4), nullptr);
  ExpectArrived(body);
}

TEST_F(WebDownload, WhatIsWrongWithTheCallIsItsOwnError) {
  server.Serve("/a", {.body = body});
  const Text url = server.Url("/a");
  const struct {
    Text url, path, error;
    int32_t code = -1;
  } cases[] = {
      {server.Url("/missing"), destination, "[HttpError] ", 404},
      {"http://127.0.0.1:1/", destination, "[NetworkError] "},
      {"file:///dev/zero", destination, "[NetworkError] "},
      {"", destination, "[NetworkError] "},
      {nullptr, destination, "[NetworkError] "},
      {url, "", "[InternalError] "},
      {url, nullptr, "[InternalError] "},
  };
  for (const auto& [address, path, error, code] : cases) {
    auto download = DL::DownloadFile(address, path);
    // Even a call that can't succeed begins as Running and fails later, which leaves the caller
    // time to attach callbacks.
    EXPECT_EQ(download->Status(), Running);
    ASSERT_TRUE(Finishes(download));
    EXPECT_EQ(download->Status(), Failed);
    EXPECT_THAT(ErrorOf(download).String(), StartsWith(error.String())) << address.View();
    EXPECT_EQ(download->HttpCode(), code);
  }
  EXPECT_THAT(server.Requests("GET"), IsEmpty());
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(WebDownload, ReportsInOrderAndOnTheMainThread) {
  std::vector<std::string> heard;
  auto hear = [&](std::string what) {
    EXPECT_TRUE(MainThread::IsCurrent());
    heard.push_back(std::move(what));
  };
  DL::Manager()->OnProgress().AddListener([&](DL::IDownloadDetailPtr) { hear("manager"); });
  DL::Manager()->OnDone().AddListener([&](DL::IDownloadDetailPtr) { hear("manager done"); });
  server.Serve("/a", {.body = body, .stallAfter = 250});
  auto download = Start();
  download->AddComplete([&] { hear("complete"); });
  download->SetCallbacks(
      owner, [&](float progress) { hear(fmt::format("{}", progress)); },
      [&](bool success) { hear(success ? "succeeded" : "failed"); });
  // Starting it a second time must do nothing: the 2 requests counted below are one HEAD and one
  // GET.
  std::static_pointer_cast<WebRequestDownloadDetail>(download)->Start();

  ASSERT_TRUE(RunUntil([&] { return !heard.empty() && heard.back() == "0.25"; }));
  EXPECT_THAT(std::span(heard).first(2), Each("manager"));  // the first one for the probe
  server.Release();
  ASSERT_TRUE(Finishes(download));
  // Gives late reports time to come, so that the last three are really the last.
  RunFor(0.15);
  EXPECT_THAT(std::span(heard).last(3), ElementsAre("complete", "succeeded", "manager done"));
  EXPECT_EQ(server.Requests().size(), 2);
  EXPECT_EQ(download->Progress(), 1);
  EXPECT_EQ(download->HttpCode(), -1);
  EXPECT_THAT(DL::Manager()->All(), IsEmpty());

  // Stopping a finished download changes its status, progress and error, but reports nothing and
  // leaves the file.
  download->Stop();
  EXPECT_EQ(download->Status(), Stopped);
  EXPECT_EQ(download->Progress(), 0);
  EXPECT_EQ(ErrorOf(download), "[Cancelled] 下载被取消");
  EXPECT_EQ(heard.back(), "manager done");
  ExpectArrived(body);
}

TEST_F(WebDownload, ReportsFullProgressHoweverFastItIs) {
  server.Serve("/a", {.body = body});
  float last = 0;
  auto download = Start();
  download->SetCallbacks(owner, [&](float progress) { last = progress; }, nullptr);
  ASSERT_TRUE(Finishes(download));
  // However few reports a fast download makes, the last has to be 1.
  EXPECT_EQ(last, 1);
}

TEST_F(WebDownload, CallbacksWithoutOwnerLastUntilTheFirstReport) {
  int calls = 0, reports = 0;
  // Nothing is served yet, so it fails without a progress report that would drop the callback
  // first.
  auto refused = Start();
  refused->SetCallbacks(nullptr, nullptr, [&](bool) { ++calls; });
  ASSERT_TRUE(Finishes(refused));
  EXPECT_EQ(calls, 1);

  auto slow = Stalled(1, 400);
  // With a null owner the next progress report drops both callbacks without calling them, so
  // `calls` is still 1 after the end.
  slow->SetCallbacks(nullptr, [&](float) { ++calls; }, [&](bool) { ++calls; });
  DL::Manager()->OnProgress().AddListener([&](DL::IDownloadDetailPtr) { ++reports; });
  ASSERT_TRUE(RunUntil([&] { return reports > 0; }));
  server.Release();
  ASSERT_TRUE(Finishes(slow));
  EXPECT_EQ(calls, 1);
}

TEST_F(WebDownload, TheCallersSourceEndsItAtAnyStage) {
  for (const Answer& answer : {Answer{.stallsHead = true}, {.body = body, .stallAfter = 400}}) {
    server.Serve("/a", answer);
    // A stalled probe is the only request; otherwise the GET follows it.
    const size_t requests = server.Requests().size() + (answer.stallsHead ? 1 : 2);
    const CancelSource source;
    auto download = std::make_shared<WebRequestDownloadDetail>(
        server.Url("/a"), destination, std::make_shared<DL::ComplexDownloadOptions>());
    download->Start(source);
    ASSERT_TRUE(RunUntil([&] { return server.Requests().size() == requests; }));
    // Cancelled on a worker, through a copy of the source that shares its state. This ends as
    // Failed, whereas Stop() gives Stopped.
    Workers::Run([source] { source.Cancel(); }).Wait();
    ASSERT_TRUE(Finishes(download));
    EXPECT_EQ(download->Status(), Failed);
    EXPECT_THAT(
        ErrorOf(download).String(), StartsWith("[Cancelled] 下载任务被主动或被动取消： The operation was canceled.\n"));
    ExpectFilesClosedSoon();
  }
}

TEST_F(WebDownload, OnlySilenceAfterTheFirstByteTimesOut) {
  DL::defaultRequestTimeout = 0.05f;
  server.Serve("/a", {.body = body, .stallAfter = 0});
  auto download = Start();
  ASSERT_TRUE(RunUntil([&] { return Asked().size() == 1; }));
  // Three times the limit passes without a byte of the content, and the download must still be
  // running.
  RunFor(0.15);
  EXPECT_EQ(download->Status(), Running);
  download->Stop();

  DL::defaultRequestTimeout = 1;
  // 100 pieces of 10 bytes, 0.013 seconds apart, take 1.3 seconds: more than the limit in all, but
  // no gap comes near it.
  server.Serve("/a", {.body = body, .piece = 10, .pause = 0.013});
  EXPECT_EQ(Download(), nullptr);
}

TEST_P(WebDownloadIn, WhatHasComeDoesNotTimeOutWhileTheMainThreadIsAway) {
  DL::defaultRequestTimeout = 1;
  server.Serve("/a", {.body = body, .stallAfter = 0});
  auto download = Start(sections);
  ASSERT_TRUE(RunUntil([&] { return std::ssize(Asked()) == sections; }));
  server.Release();
  // The bytes arrive while the main thread sleeps beyond the limit of 1 second. Once it runs
  // again, they have to count before the silence is judged.
  std::this_thread::sleep_for(std::chrono::milliseconds(1300));
  ASSERT_TRUE(Finishes(download));
  EXPECT_EQ(ErrorOf(download), nullptr);
}

TEST_P(WebDownloadIn, ATimeOutEndsTheRequestsAndClosesTheFiles) {
  DL::defaultRequestTimeout = 0.05f;
  server.Serve("/a", {.body = body, .eTag = kTag, .stallAfter = 100});
  EXPECT_EQ(Download(sections), "[Timeout] 下载超时");
  ExpectFilesClosedSoon();
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));

  DL::defaultRequestTimeout = 30;
  server.Serve("/a", {.body = body, .eTag = kTag});
  EXPECT_EQ(Download(sections, Md5(body)), nullptr);
  // 100 bytes of each section came before the time-out and the rest after it; 1000 in all means
  // that none were thrown away.
  EXPECT_EQ(Traffic(), 1000);
}

TEST_P(WebDownloadIn, EveryChunkIsToldOnceBeforeTheEnd) {
  body = Noise(3'000'000);
  DL::downloadBufferSize = 8196;
  server.Serve("/a", {.body = body});
  // Kept in a variable because -= below needs the same action to take it off again.
  const Engine::Action<int32_t> check = [](int32_t bytes) {
    EXPECT_TRUE(MainThread::IsCurrent() && bytes <= 8196) << bytes;
  };
  DL::Statistics()->OnDataTraffic() += check;
  auto download = Start(sections, Md5(body));
  // All the traffic has to be told by the time of completion, none of it later.
  download->AddComplete([&] { EXPECT_EQ(Traffic(), 3'000'000); });
  EXPECT_TRUE(Finishes(download));
  DL::Statistics()->OnDataTraffic() -= check;
  ExpectArrived(body);
}

TEST_P(WebDownloadIn, AnErrorPageLeavesWhatHasCome) {
  Stalled(sections, 100)->Stop();
  const auto names = Names();
  AnswerGets([body = body](const WebServer::Request& request) {
    // Matches the one piece, or the last of four sections. The other sections wait for bytes that
    // don't come, so only this failure can end their requests.
    if (request.Header("Range").View().ends_with("-999")) return Answer{.body = "Come back later.", .status = 503};
    return Answer{.body = body, .eTag = kTag, .stallAfter = 0};
  });
  auto download = Start(sections);
  ASSERT_TRUE(Finishes(download));
  EXPECT_EQ(ErrorOf(download), "[HttpError] The server answered with status 503");
  // The status of a failed GET appears in the message alone; that of a failed probe is also given
  // as HttpCode.
  EXPECT_EQ(download->HttpCode(), -1);
  EXPECT_EQ(Names(), names);
  ExpectFilesClosed();
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));

  server.Serve("/a", {.body = body, .eTag = kTag});
  EXPECT_EQ(Download(sections, Md5(body)), nullptr);
  EXPECT_EQ(Traffic(), 1000);
}

// There is no checksum here to save it.
TEST_P(WebDownloadIn, OtherBytesThanThoseAskedForNeverMakeAFile) {
  // With 100 bytes there, the first section lacks 900 of 1000 in one piece, or 150 of 250 in four.
  // `count` is what is really sent, while the header promises `missing` bytes.
  const size_t length = 1000 / sections, missing = length - 100;
  auto partial = [&](size_t first, size_t total, size_t count) {
    // Without a Content-Length the body ends where the connection closes, so only Content-Range
    // tells how much to expect.
    return Answer{.raw = fmt::format("HTTP/1.1 206 Here\r\nContent-Range: bytes {}-{}/{}\r\n\r\n{}", first,
                                     first + missing - 1, total, Noise(count, 2))};
  };
  const std::pair<const char*, Answer> cases[] = {
      {"a whole file that just fits", {.body = Noise(missing, 2), .ranges = WebServer::Ranges::Ignored}},
      {"replaced since the probe", {.body = Noise(1000, 2), .eTag = "\"v2\""}},
      {"from elsewhere", partial(0, 1000, missing)},
      {"of another file", partial(100, 2000, missing)},
      {"too many", partial(100, 1000, missing + 1)},
      {"too few", partial(100, 1000, missing - 1)},
  };
  for (const auto& [name, answer] : cases) {
    SCOPED_TRACE(name);
    Stalled(sections, 100)->Stop();
    AnswerGets([answer, body = body](const WebServer::Request& request) {
      // Only the rest of the first section is answered wrongly; the others get their true bytes.
      return request.Header("Range").View().starts_with("bytes=100-") ? answer : Answer{.body = body, .eTag = kTag};
    });
    EXPECT_EQ(Download(sections), incomplete);
    // The 100 good bytes of each section are given up too, so the next download starts from
    // nothing.
    if (sections == 1) EXPECT_EQ(Content(destination), "");
    else EXPECT_THAT(Names(), IsEmpty());

    server.Serve("/a", {.body = body, .eTag = kTag});
    EXPECT_EQ(Download(sections), nullptr);
    ExpectArrived(body);
  }
}

TEST_P(WebDownloadIn, ALoginPageNeverBeginsTheFileOrPassesForItsChecksum) {
  const Text page = "<html>Welcome to our hotel.</html>";
  // The probe still tells of `body`, and only the GET meets the page. Had any of its 10 bytes been
  // kept, the next download, which has no checksum, would build the file on them.
  AnswerGets([page](const WebServer::Request&) {
    return Answer{.body = page, .ranges = WebServer::Ranges::None, .cutAfter = 10};
  });
  EXPECT_EQ(Download(sections), incomplete);
  server.Serve("/a", {.body = body, .eTag = kTag});
  EXPECT_EQ(Download(sections), nullptr);
  ExpectArrived(body);

  Stalled(sections, 100)->Stop();
  server.Serve("/a", {.body = page, .ranges = WebServer::Ranges::None});  // also to the probe
  // The probe now tells the length and version of the page, which therefore arrives as a complete
  // file; only the checksum gives it away.
  EXPECT_EQ(Download(sections, Md5(body)), "[ChecksumMismatch] 校验码验证失败");
  server.Serve("/a", {.body = body, .eTag = kTag});
  EXPECT_EQ(Download(sections), nullptr);
  ExpectArrived(body);
}

TEST_P(WebDownloadIn, AWeakTagStillTellsOfAReplacement) {
  Stalled(sections, 100, {.eTag = "W/\"v1\""})->Stop();
  // A weak tag isn't sent as If-Range, so the server hands out the new bytes as if nothing had
  // changed. The lengths are equal too, which leaves the tag in the answer to the GET as the only
  // hint.
  server.Script("/a", [](const WebServer::Request& request) {
    return Answer{.body = Noise(1000, 2), .eTag = request.method == "HEAD" ? "W/\"v1\"" : "W/\"v2\""};
  });
  EXPECT_EQ(Download(sections), incomplete);
}

TEST_P(WebDownloadIn, AWrongChecksumLeavesNothingToGoOnWith) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  EXPECT_EQ(Download(sections, Md5("other")), "[ChecksumMismatch] 校验码验证失败");
  // The file stays in place, but nothing is left to go on with: the second download fetches all
  // 1000 bytes again, hence the 2000.
  ExpectArrived(body);
  EXPECT_EQ(Download(sections, Digest::Hex(Digest::Of(Digest::Kind::Md5, BytesOf(body).Span()), true)), nullptr);
  EXPECT_EQ(Traffic(), 2000);
}

TEST_P(WebDownloadIn, MayBeStoppedAndStartedAgainAtAnyMoment) {
  body = Noise(4'000'000);
  server.Serve("/a", {.body = body, .eTag = kTag, .piece = 20'000, .pause = 0.0005});
  const Text md5 = Md5(body);
  auto download = Start(sections, md5);
  // Stops after 0, 1, 2 and so on up to 8 checks, then 10, 12, 14, 16, 19. The growing steps let
  // the download reach its end, since each new one goes on from what is on disk.
  for (int turns = 0; !download->IsDone(); turns += 1 + turns / 8) {
    int left = turns;
    RunUntil([&] { return download->IsDone() || left-- == 0; });
    if (download->IsDone()) break;
    // Stop() calls the listener, which puts a new download into `download`; this copy keeps the
    // old one for the check of its status.
    auto stopped = download;
    stopped->AddComplete([&] { download = Start(sections, md5); });
    stopped->Stop();
    EXPECT_EQ(stopped->Status(), Stopped);
  }
  EXPECT_EQ(ErrorOf(download), nullptr);
  ExpectArrived(body);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_P(WebDownloadIn, MayBeStoppedByItsListeners) {
  server.Serve("/a", {.body = body, .stallAfter = 100});
  DL::IDownloadDetailPtr download;
  int ends = 0;
  DL::Manager()->OnDone().AddListener([&](DL::IDownloadDetailPtr) { ++ends; });
  const Engine::Action<int32_t> stop = [&](int32_t) {
    // Emptied before the call, so that a further report doesn't stop it again. It is also null
    // until Start has returned.
    if (download) std::exchange(download, nullptr)->Stop();
  };
  DL::Statistics()->OnDataTraffic() += stop;
  download = Start(sections);
  EXPECT_TRUE(RunUntil([&] { return ends == 1; }));
  DL::Statistics()->OnDataTraffic() -= stop;
  ExpectFilesClosedSoon();

  // Otherwise what the first download left would spoil the check of names below.
  ClearFolder();
  DL::Manager()->OnProgress().AddListener([&](DL::IDownloadDetailPtr running) { running->Dispose(); });
  EXPECT_EQ(Download(sections), "[Cancelled] 下载被取消");
  RunFor(0.05);
  EXPECT_EQ(ends, 2);
  EXPECT_THAT(Names(), IsEmpty());
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_P(WebDownloadIn, APlaceThatTakesNoFileIsAStorageError) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  Files::WriteAll(folder / "plain", BytesOf("mine").Span());
  Files::CreateDirectories(folder / "folder/inside");
  // A file where a folder is needed, a folder where the file should go, and a name of 300
  // characters, beyond the usual limit of 255.
  for (const Text& path : {folder / "plain/file", folder / "folder", folder / std::string(300, 'x')}) {
    auto download = DL::DownloadFile(server.Url("/a"), path, std::make_shared<DL::ComplexDownloadOptions>(sections));
    ASSERT_TRUE(Finishes(download));
    EXPECT_THAT(ErrorOf(download).String(), StartsWith("[StorageIOError] ")) << path.View();
  }
  EXPECT_THAT(Names(), ElementsAre("folder", "folder/inside", "plain"));
}

TEST_P(WebDownloadIn, AFullDiskIsCalledSo) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  // With this head in place the link counts as a file begun earlier and is written to. /dev/full
  // then refuses each write as a full disk would.
  Files::WriteAll(destination + ".head", BytesOf(fmt::format("{}\n1000\n{}\n", sections, kTag)).Span());
  const Text full = sections == 1 ? destination : Text(destination + ".2");
  std::filesystem::create_symlink("/dev/full", full.String());
  EXPECT_EQ(Download(sections), "[StorageIOError] Disk full. Path " + full);
}

TEST_P(WebDownloadIn, GoesOnWhenAFullOrReadOnlyDiskIsMended) {
  if (!WithSmallDisk(folder.Path(), [] {})) GTEST_SKIP() << "No right to mount a disk.";
  body = Noise(200'000);
  server.Serve("/a", {.body = body, .eTag = kTag});
  // Changes the mounted disk in place, so what was downloaded stays on it.
  auto remount = [&](unsigned long flags, const char* size) {
    ASSERT_EQ(mount(nullptr, folder.Path().CString(), nullptr, MS_REMOUNT | flags, size), 0);
  };
  InNewProcess([&] {  // which has no workers yet that would see the old disk
    ASSERT_TRUE(MountSmallDisk(folder.Path()));
    EXPECT_THAT(Download(sections).String(), StartsWith("[StorageIOError] Disk full. Path " + destination.String()));
    remount(MS_RDONLY, "size=1m");
    EXPECT_THAT(Download(sections).String(), AllOf(StartsWith("[StorageIOError] "), HasSubstr(destination.String())));
    remount(0, "size=1m");
    EXPECT_EQ(Download(sections, Md5(body)), nullptr);
    // In one piece this would be the range of a fresh start. Four sections have shorter ranges, so
    // for them it holds anyway.
    EXPECT_THAT(Asked(), Not(Contains("bytes=0-199999")));
    ExpectArrived(body);
  });
}

TEST_P(WebDownloadIn, AStopDoesNotWaitForTheDiskButTheNextDownloadDoes) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  std::optional<LargestFile> limit(std::in_place, 100, LargestFile::Stick);
  auto stuck = Start(sections);
  ASSERT_TRUE(RunUntil([] { return LargestFile::isStuck.load(); }));
  // Were this to wait for the stuck write, the test would hang, since isStuck is cleared only
  // further down.
  stuck->Stop();
  limit.reset();

  int reports = 0;
  auto next = Start(sections, Md5(body));
  next->SetCallbacks(owner, [&](float) { ++reports; }, nullptr);
  // Something has to be heard of the next download while the old write is still stuck; only then
  // is that write let go, so the two really overlap.
  EXPECT_TRUE(RunUntil([&] { return reports > 0 || next->IsDone(); }));
  LargestFile::isStuck = false;
  ASSERT_TRUE(Finishes(next));
  EXPECT_EQ(ErrorOf(next), nullptr);
  ExpectArrived(body);
}

// With 100 bytes it fails while writing; with 500 the sections fit, and their joining fails.
TEST_P(WebDownloadIn, AFailedWriteIsAStorageErrorAndLosesNothing) {
  server.Serve("/a", {.body = body, .eTag = kTag});
  for (rlim_t largest : {100, 500}) {
    std::optional<LargestFile> limit(largest);
    const Text error = Download(sections, Md5(body));
    limit.reset();
    EXPECT_THAT(error.String(), StartsWith("[StorageIOError] File too large. Path " + destination.String()));
    ExpectFilesClosed();
  }
  EXPECT_EQ(Download(sections, Md5(body)), nullptr);
  // One piece kept the 500 bytes that the limit allowed and asks for the rest. The four sections
  // of 250 bytes were whole by then, so only their joining is left and no GET is sent.
  EXPECT_THAT(Asked(), ElementsAreArray(std::vector<std::string>(sections == 1 ? 1 : 0, "bytes=500-999")));
  ExpectArrived(body);
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
