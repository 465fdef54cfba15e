/*
 * Checks the fetches that keep their result in memory: sizes, plain bytes, and downloads whose
 * detail ends in bytes, text, a picture or a sound. A test puts an answer on the fixture's server,
 * starts a fetch and takes turns with RunUntil until it is over. Listen gathers the callbacks in
 * one list, so that their order and number can be compared as well as the final status, progress,
 * code and error.
 */
#include "host/base/installation.h"
#include "host/net/download/fixture.h"
#include "host/net/download/simple/http_downloader.h"
#include "host/net/download/simple/web_request_downloader.h"
#include "host/services/dl/download_detail_extensions.h"

namespace Pivra::Impl::DL::Default {
namespace {

using namespace std::string_view_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using Status = DL::DownloadStatus;
using As = DownloadDetailExtensions;

// The literal is split after \x9c and \xae because a hex escape swallows all hex digits that
// follow it, here the c and the B. The sv suffix keeps the zero bytes, at the first of which a
// plain C string would end.
constexpr auto kTwoPixels =
    "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\2\0\0\0\1\b\0\0\0\0\xd1I V\0\0\0\vIDATx\x9c"
    "c``\0\0\0\3\0\1\xb8\xad:c\0\0\0\0IEND\xae"
    "B`\x82"sv;
constexpr auto kTwoSamples =
    "RIFF\x28\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\4\0\0\0\0\x40\0\xc0"sv;
constexpr const char* kCancelled = "[Cancelled] 用户主动取消了本次下载操作。";

struct SimpleFetch : DownloadTest {
  // The address is the same for each call, and a later answer replaces the earlier one, so a fetch
  // can be started again and meet a different server.
  Text Serve(WebServer::Answer answer) {
    server.Serve("/a", std::move(answer));
    return server.Url("/a");
  }
  template <class T>
  static T Outcome(Task<T> task) {
    EXPECT_TRUE(RunUntil([&] { return task.IsCompleted(); }));
    return task.Result();
  }
  DL::IDownloadDetailResultPtr Fetched(Text body, DLType type) {
    return Outcome(std::make_shared<WebRequestDownloader>(Serve({.body = body}), type)->StartAsync());
  }
  // Progress is written down too, so a list without it shows that the progress callback was not
  // called.
  void Listen(const DL::IDownloadDetailPtr& fetch) {
    DL::Manager()->OnDone().AddListener([this](DL::IDownloadDetailPtr) { heard.push_back("manager"); });
    fetch->SetCallbacks(
        owner, [this](float) { heard.push_back("progress"); },
        [this](bool success) { heard.push_back(success ? "success" : "failure"); });
    fetch->AddComplete([this] { heard.push_back("complete"); });
  }

  std::vector<std::string> heard;
};

TEST_F(SimpleFetch, SizesDifferInWhatTheyMakeOfTrouble) {
  // The numbers are what the blocking and the awaited call give. The blocking one turns trouble
  // into -1, the awaited one into 0, except that it takes a 400 at its word and returns the 5
  // bytes of the error body. The size of 5'000'000'000 does not fit into 32 bits.
  const std::tuple<WebServer::Answer, int64_t, int64_t> cases[] = {
      {{.body = "hello"}, 5, 5},
      {{.body = "hello", .length = 5'000'000'000}, 5'000'000'000, 5'000'000'000},
      {{.body = "hello", .length = -1}, -1, 0},
      {{.body = "hello", .status = 400}, -1, 5},
      {{.body = "hello", .status = 401}, -1, 0},
      {{.raw = "nonsense\r\n"}, -1, 0},
  };
  for (auto& [answer, blocking, awaited] : cases) {
    EXPECT_EQ(DL::GetSize(Serve(answer)), blocking);
    EXPECT_EQ(Outcome(DL::GetSizeAsync(Serve(answer))), awaited);
  }
  DL::defaultRequestTimeout = 0.05f;
  EXPECT_EQ(Outcome(DL::GetSizeAsync(Serve({.body = "hello", .stallsHead = true}))), 0);
  // None of the sizes above may cost a transfer of the body.
  EXPECT_THAT(server.Requests("GET"), IsEmpty());
  EXPECT_EQ(Traffic(), 0);
}

TEST_F(SimpleFetch, BytesAreWholeOrNone) {
  const Installation playing;
  const Text body = Noise(300'000);
  // A 404 is logged by the awaited call alone, a body that ends too early by both. Either way the
  // result is null and not the part that came.
  const struct {
    WebServer::Answer answer;
    bool arrives;
    int blockingLogs, awaitedLogs;
  } cases[] = {
      {{.body = body}, true, 0, 0},
      {{.body = body, .length = -1}, true, 0, 0},
      {{.body = body, .status = 404}, false, 0, 1},
      {{.body = body, .status = 404, .stallAfter = 10}, false, 0, 1},  // only the head is under a time limit
      {{.body = body, .cutAfter = 1000}, false, 1, 1},
      {{.body = body, .length = 5'000'000'000}, false, 1, 1},
  };
  for (auto& [answer, arrives, blockingLogs, awaitedLogs] : cases) {
    auto check = [&](const Bytes& got, int logs) {
      EXPECT_TRUE(arrives ? body == ViewOf(got) : !got);
      EXPECT_THAT(console.Take(), testing::Contains(testing::StartsWith("Exception: ")).Times(logs));
    };
    check(DL::GetBytes(Serve(answer)), blockingLogs);
    check(Outcome(HttpDownloader::GetAsync(Serve(answer))), awaitedLogs);
  }
  // The first two cases arrive, each once blocking and once awaited. The bytes of the broken
  // transfers are not counted.
  EXPECT_EQ(Traffic(), 4 * 300'000);
}

TEST_F(SimpleFetch, RunsUntilTheBodyIsThereAndThenTellsInOrder) {
  auto fetch = DL::GetUrlDetail(Serve({.body = Noise(1000), .stallAfter = 500}));
  Listen(fetch);
  EXPECT_GE(fetch->Progress(), 0.01f);
  EXPECT_EQ(fetch->Key(), server.Url("/a"));
  EXPECT_THROW(fetch->DestinationPath(), NotSupportedException);
  ASSERT_TRUE(RunUntil([&] { return fetch->Progress() > 0.5f; }));
  // Half of the 1000 bytes add 0.5 to the 0.01 that a running fetch starts from.
  EXPECT_FLOAT_EQ(fetch->Progress(), 0.51f);
  EXPECT_EQ(fetch->Status(), Status::Running);
  // The 500 bytes that are here already are not told yet; traffic is told when the body is whole.
  EXPECT_EQ(Traffic(), 0);

  server.Release();
  ASSERT_TRUE(Finishes(fetch));
  EXPECT_THAT(heard, ElementsAre("manager", "success", "complete"));
  EXPECT_EQ(std::tuple(fetch->Status(), fetch->Progress(), fetch->HttpCode()), std::tuple(Status::Success, 1, 200));
  EXPECT_EQ(Noise(1000), ViewOf(As::ResultBytes(*fetch)));
  EXPECT_EQ(Traffic(), 1000);
  EXPECT_THAT(DL::Manager()->All(), IsEmpty());

  heard.clear();
  // A stop after the end tells the manager once more and leaves an error, but the fetch's own
  // callbacks stay silent and the bytes can still be read.
  fetch->Stop();
  EXPECT_THAT(heard, ElementsAre("manager"));
  EXPECT_EQ(ErrorOf(fetch), kCancelled);
  EXPECT_EQ(As::ResultBytes(*fetch).Length(), 1000u);
}

TEST_F(SimpleFetch, AFailureReachesTheCallbackOfAFetchThatNobodyHolds) {
  // The code is that of the head, if one came: a body cut short still has 200, a null address has
  // 0. Progress is 1 even for these failures.
  const std::tuple<Text, const char*, int32_t> cases[] = {
      {server.Url("/missing"), "[HttpError] http请求错误", 404},
      {Serve({.body = "hello", .cutAfter = 2}), "[NetworkError] 网络不通畅", 200},
      {nullptr, "[NetworkError] 网络不通畅", 0},
  };
  for (auto& [url, error, code] : cases) {
    DL::IDownloadDetailResultPtr fetch;
    DL::GetUrlCallback(url, [&](DL::IDownloadDetailResultPtr done) { fetch = done; });
    ASSERT_TRUE(RunUntil([&] { return fetch != nullptr; }));
    EXPECT_EQ(ErrorOf(fetch), error);
    EXPECT_EQ(std::tuple(fetch->Status(), fetch->Progress(), fetch->HttpCode()), std::tuple(Status::Failed, 1, code));
    EXPECT_EQ(fetch->ResultRaw(), nullptr);
  }
  EXPECT_EQ(Traffic(), 0);
}

TEST_F(SimpleFetch, AStopHangsUpAndReleasesEverybodyOnce) {
  auto fetch = std::make_shared<WebRequestDownloader>(Serve({.body = "hello", .stallAfter = 2}), DLType::Bytes);
  auto task = fetch->StartAsync();
  Listen(fetch);
  // Waits for the head, so that the stop hits a fetch in the middle of its body and has a code to
  // reset to 0.
  ASSERT_TRUE(RunUntil([&] { return fetch->HttpCode() == 200; }));
  fetch->Stop();
  EXPECT_EQ(Outcome(task), fetch);
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
  EXPECT_THAT(heard, ElementsAre("manager", "failure", "complete"));
  EXPECT_EQ(ErrorOf(fetch), kCancelled);
  EXPECT_EQ(std::tuple(fetch->Status(), fetch->Progress(), fetch->HttpCode()), std::tuple(Status::Stopped, -1, 0));

  heard.clear();
  // This listener disposes the fetch again while it is being disposed. The manager is heard once,
  // so the nested call must not tell anybody again.
  DL::Manager()->OnDone().AddListener([](DL::IDownloadDetailPtr done) { done->Dispose(); });
  fetch->Dispose();
  EXPECT_THAT(heard, ElementsAre("manager"));
  EXPECT_EQ(fetch->Status(), Status::Failed);
}

TEST_F(SimpleFetch, CallsBackOnlyALivingOwnerUnlessItIsDoneAlready) {
  owner->Dispose();
  // First a disposed owner, then none. Neither is called back at the end, but a callback that is
  // set on a finished fetch runs at once, without regard to the owner.
  for (const auto& given : {owner, {}}) {
    auto fetch = DL::GetUrlDetail(Serve({.body = "hello"}));
    fetch->SetCallbacks(given, nullptr, [&](bool) { heard.push_back("early"); });
    ASSERT_TRUE(Finishes(fetch));
    fetch->SetCallbacks(given, nullptr, [&](bool) { heard.push_back("late"); });
  }
  EXPECT_THAT(heard, ElementsAre("late", "late"));
}

TEST_F(SimpleFetch, StartsAgainOnlyAfterAFailure) {
  auto fetch = std::make_shared<WebRequestDownloader>(Serve({.status = 500}), DLType::String);
  EXPECT_EQ(Outcome(fetch->StartAsync())->Status(), Status::Failed);
  Serve({.body = "hello"});
  fetch->Start();
  // The second start is refused while the first is still running; further down a start after a
  // success is refused too.
  EXPECT_THROW(fetch->Start(), InvalidOperationException);
  ASSERT_TRUE(Finishes(fetch));
  EXPECT_EQ(fetch->Status(), Status::Success);
  EXPECT_THROW(fetch->StartAsync().Result(), InvalidOperationException);
  EXPECT_EQ(As::ResultString(*fetch), "hello");
}

TEST_F(SimpleFetch, InStepsItTellsTheManagerOfItsProgress) {
  int reports = 0;
  DL::Manager()->OnProgress().AddListener([&](DL::IDownloadDetailPtr) { ++reports; });
  auto fetch = std::make_shared<WebRequestDownloader>(Serve({.body = "hello"}), DLType::String);
  Listen(fetch);
  RoutinePtr steps = fetch->StartInSteps();
  EXPECT_EQ(fetch->Progress(), -1);
  int waits = 0;
  // The count never becomes 0, so the condition holds only when MoveNext returns false. Each step
  // that asks for another turn must have told the manager exactly once.
  ASSERT_TRUE(RunUntil([&] { return !steps->MoveNext() || ++waits == 0; }));
  EXPECT_GT(reports, 0);
  EXPECT_EQ(reports, waits);
  EXPECT_THAT(heard, ElementsAre("manager", "success", "complete"));
}

TEST_F(SimpleFetch, DecodesPicturesAndSoundsOrFails) {
  EXPECT_EQ(As::ResultTexture(*Fetched(kTwoPixels, DLType::Texture))->Pixels().size(), 2u);
  EXPECT_THAT(Outcome(DL::GetAudioAsync(Serve({.body = kTwoSamples})))->Samples(), ElementsAre(1 << 14, -(1 << 14)));
  // The transfer itself succeeds here; it is the decoding that makes the fetch fail.
  for (DLType type : {DLType::Texture, DLType::Audio}) {
    EXPECT_EQ(
        ErrorOf(Fetched("<html>Log in first</html>", type)), "[InternalError] The downloaded file can't be decoded.");
  }
}

TEST_F(SimpleFetch, ResultsBecomeWhatTheyCan) {
  // Writes one word per conversion, in the order bytes, string, texture, audio: yes, none for a
  // null result, or the message of the exception.
  auto kinds = [](const DL::IDownloadDetailResultPtr& fetch) {
    std::string outcomes;
    auto attempt = [&](auto convert) {
      if (Text error = Thrown([&] { outcomes += convert() == nullptr ? "none " : "yes "; }); error != nullptr) {
        outcomes += error + " ";
      }
    };
    attempt([&] { return As::ResultBytes(*fetch); });
    attempt([&] { return As::ResultString(*fetch); });
    attempt([&] { return As::ResultTexture(*fetch); });
    attempt([&] { return As::ResultAudio(*fetch); });
    return outcomes;
  };
  EXPECT_EQ(kinds(Fetched(kTwoPixels, DLType::Bytes)), "yes yes yes ResultRaw ");
  // An empty body is still a result, so bytes and string are not null; only the picture is.
  EXPECT_EQ(kinds(Fetched("", DLType::Bytes)), "yes yes none ResultRaw ");
  EXPECT_EQ(kinds(Fetched("text", DLType::String)), "yes yes ResultRaw ResultRaw ");
  EXPECT_EQ(kinds(Fetched(kTwoPixels, DLType::Texture)), "ResultRaw ResultRaw yes ResultRaw ");
  EXPECT_EQ(kinds(Fetched(kTwoSamples, DLType::Audio)), "ResultRaw ResultRaw ResultRaw yes ");
  // After a failed fetch the conversions give null instead of throwing.
  EXPECT_EQ(kinds(Fetched("text", DLType::Audio)), "none none none none ");

  EXPECT_EQ(As::ResultString(*Fetched("\xff\xfeno", DLType::Bytes)), "\uFFFD\uFFFDno");
  EXPECT_EQ(DL::GetString(Serve({.body = "\xff\xfeno"})), "\uFFFD\uFFFDno");
  EXPECT_EQ(ViewOf(As::ResultBytes(*Fetched("café", DLType::String))), "café");
  EXPECT_FALSE(As::ResultTexture(*Fetched(kTwoPixels, DLType::Bytes), true)->IsReadable());
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
