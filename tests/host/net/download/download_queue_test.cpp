#include "fixture.h"

namespace Pivra::Impl::DL::Default {
namespace {

using testing::ElementsAre;
using testing::StartsWith;
using Options = DL::ComplexDownloadOptions;
using enum DL::DownloadStatus;

constexpr const char* kDisposed = "[Cancelled] 下载被主动取消";

class QueueOfFiles : public DownloadTest {
 public:
  QueueOfFiles() {
    for (const char* name : {"a", "b", "c"}) server.Serve(fmt::format("/dir/{}", name), {.body = Noise(100)});
  }

  DL::QueueItemPtr Item(std::string_view path) const { return std::make_shared<DL::QueueItem>(server.Url(path)); }
  DL::IDownloadQueuePtr Start() { return DL::QueueFiles(items, folder.Path()); }
  DL::IDownloadQueuePtr Run() {
    const auto queue = Start();
    EXPECT_TRUE(Finishes(queue));
    return queue;
  }
  /// With the second item half done.
  DL::IDownloadQueuePtr StartStalled() {
    server.Serve("/dir/b", {.body = Noise(300), .stallAfter = 150});
    const auto queue = Start();
    EXPECT_TRUE(RunUntil([&] { return queue->CurrentIndex() == 1 && queue->CurrentDetail()->Progress() == 0.5f; }));
    return queue;
  }
  std::vector<std::string> Asked() const {
    std::vector<std::string> asked;
    for (const auto& request : server.Requests()) asked.push_back(request.method + " " + request.target);
    return asked;
  }

  std::vector<DL::QueueItemPtr> items{Item("/dir/a"), Item("/dir/b"), Item("/dir/c")};
};

TEST_F(QueueOfFiles, ProbesAllAndThenDownloadsOneAfterAnother) {
  items = {Item("/dir/a?v=2"), Item("/dir/b")};
  items[1]->FileName = "sub/named";
  items[1]->DestDirectory = folder / "elsewhere";
  items[1]->Options = std::make_shared<Options>(true);
  const auto defaults = std::make_shared<Options>();
  const auto queue = DL::QueueFiles(items, folder / "new", defaults);
  EXPECT_EQ(queue->CurrentIndex(), -1);
  EXPECT_EQ(queue->Key(), items[0]->Url());

  std::vector<std::string> told;
  queue->AddComplete([&] { told.push_back("complete"); });
  queue->SetCallbacks(owner, nullptr, [&](bool success) { told.push_back(success ? "success" : "failure"); });
  DL::Manager()->OnDone().AddListener([&](DL::IDownloadDetailPtr done) {
    told.push_back(done == queue ? "manager" : "item");
  });
  ASSERT_TRUE(Finishes(queue));

  EXPECT_THAT(told, ElementsAre("item", "item", "complete", "manager", "success"));
  EXPECT_THAT(Asked(), ElementsAre("HEAD /dir/a?v=2", "HEAD /dir/b", "HEAD /dir/a?v=2", "GET /dir/a?v=2", "HEAD /dir/b",
                                   "GET /dir/b"));
  EXPECT_THAT(Names(), ElementsAre("new", "new/a?v=2", "new/sub", "new/sub/named"));
  EXPECT_EQ(Content(folder / "new/sub/named"), Noise(100));
  EXPECT_EQ(queue->CurrentIndex(), 2);
  EXPECT_EQ(queue->Status(), Success);
  EXPECT_EQ(ErrorOf(queue->CurrentDetail()), kDisposed);
  EXPECT_EQ(defaults->OutputInfo()->ContentLength, 100);
  EXPECT_EQ(items[1]->Options->OutputInfo()->ContentLength, 0);
}

TEST_F(QueueOfFiles, WeighsItsFilesByTheirSizesWhenItKnowsThemAll) {
  auto reports = [&](float expected) {
    const auto queue = StartStalled();
    float reported = 0;
    queue->SetCallbacks(owner, [&](float progress) { reported = progress; }, nullptr);
    const bool hasCome = RunUntil([&] { return std::abs(reported - expected) < 1e-6f; });
    queue->Stop();
    return hasCome;
  };
  server.Serve("/dir/a", {.body = ""});
  EXPECT_TRUE(reports(0.5f));
  EXPECT_THAT(Asked(), testing::Not(testing::Contains("HEAD /dir/c")));

  Files::DeleteFile(folder / "b");
  server.Serve("/dir/a", {.body = Noise(100)});
  items.pop_back();
  EXPECT_TRUE(reports(0.625f));
}

TEST_F(QueueOfFiles, EndsWithTheOwnErrorOfTheFirstItemThatFails) {
  const struct {
    WebServer::Answer answer;
    Options options;
    const char* error;
    int32_t code;
  } cases[] = {
      {{.body = "b"}, {"md5", "0"}, "[ChecksumMismatch] 校验码验证失败", 0},
      {{.status = 404}, {}, "[HttpError] 无法从服务器获取到正确的资源", 404},
      {{.body = "b", .ranges = WebServer::Ranges::None}, Options(true), "[OptionNotSupported] ", 0},
      {{.body = "b", .stallAfter = 0}, {}, "[Timeout] ", 0},
  };
  for (const auto& [answer, options, error, code] : cases) {
    if (answer.stallAfter == 0) DL::defaultRequestTimeout = 1;
    server.Serve("/dir/b", answer);
    items[1]->Options = std::make_shared<Options>(options);
    const auto queue = Start();
    ErrorPtr ofTheItem;
    queue->AddComplete([&] { ofTheItem = queue->CurrentDetail()->Exception(); });
    ASSERT_TRUE(Finishes(queue));
    EXPECT_THAT(ErrorOf(queue).String(), StartsWith(error));
    EXPECT_EQ(queue->Exception(), ofTheItem);
    EXPECT_EQ(ErrorOf(queue->CurrentDetail()), kDisposed);
    EXPECT_EQ(queue->Status(), Failed);
    EXPECT_EQ(queue->CurrentIndex(), 1);
    EXPECT_EQ(queue->HttpCode(), code);
  }
  EXPECT_THAT(Asked(), testing::Not(testing::Contains("GET /dir/c")));
}

TEST_F(QueueOfFiles, IsNotTurnedByListenersThatThrowOrDisposeFinishedItems) {
  DL::Manager()->OnDone().AddListener([&](DL::IDownloadDetailPtr done) {
    if (!std::dynamic_pointer_cast<DL::IDownloadQueue>(done)) done->Dispose();
  });
  DL::Manager()->OnProgress().AddListener([](DL::IDownloadDetailPtr) { throw Exception("manager"); });
  const auto queue = Start();
  queue->SetCallbacks(owner, [](float) { throw Exception("owner"); }, nullptr);
  ASSERT_TRUE(Finishes(queue));
  EXPECT_EQ(queue->Status(), Success);
  EXPECT_THAT(Names(), ElementsAre("a", "b", "c"));
  EXPECT_THAT(console.Take(), testing::Contains(testing::HasSubstr("owner")));

  items[1]->Options = std::make_shared<Options>("md5", "0");
  EXPECT_EQ(ErrorOf(Run()), "[ChecksumMismatch] 校验码验证失败");
}

TEST_F(QueueOfFiles, StopsInsideTheCall) {
  const auto queue = StartStalled();
  std::vector<bool> told;
  queue->SetCallbacks(owner, nullptr, [&](bool success) { told.push_back(success); });
  queue->Stop();
  EXPECT_EQ(ErrorOf(queue), "[Cancelled] 下载被主动取消");
  EXPECT_TRUE(RunUntil([&] { return ErrorOf(queue) == "[Cancelled] 下载被取消" && server.OpenRequests() == 0; }));
  EXPECT_THAT(told, ElementsAre(false));
  EXPECT_EQ(queue->Status(), Stopped);
  EXPECT_EQ(queue->CurrentIndex(), -1);
  EXPECT_THAT(Names(), ElementsAre("a", "b", "b.head"));
}

TEST_F(QueueOfFiles, CanBeStoppedBeforeAnyReportAndFromEach) {
  for (int reports = 0; reports < 6; ++reports) {
    const auto queue = Start();
    int left = reports;
    DL::Manager()->OnProgress().AddListener([&](DL::IDownloadDetailPtr) {
      if (--left == 0) queue->Stop();
    });
    if (reports == 0) queue->Stop();
    ASSERT_TRUE(RunUntil([&] { return ErrorOf(queue) == "[Cancelled] 下载被取消"; })) << reports;
    EXPECT_EQ(queue->CurrentIndex(), -1);
    DL::Manager()->OnProgress().RemoveAllListeners();
  }
  EXPECT_EQ(Content(folder / "c"), nullptr);
  EXPECT_THAT(console.Take(), testing::Not(testing::Contains(testing::HasSubstr("canceled"))));
}

TEST_F(QueueOfFiles, KeepsOtherDownloadsOffTheFileThatItIsWriting) {
  const struct {
    WebServer::Answer answer;
    int32_t threads;
  } rivals[] = {
      {{.body = Noise(300)}, 2},
      {{.body = "other"}, 1},
      {{.body = "other"}, 2},
      {{.body = Noise(300), .ranges = WebServer::Ranges::None}, 1},
  };
  const auto queue = StartStalled();
  for (const auto& [answer, threads] : rivals) {
    server.Serve("/rival/b", answer);
    const auto options = std::make_shared<Options>(nullptr, nullptr, false, threads);
    for (const auto& rival : std::vector<DL::IDownloadDetailPtr>{
             DL::QueueFiles(std::vector{Item("/rival/b")}, folder.Path(), options),
             DL::DownloadFile(server.Url("/rival/b"), folder / "./b", options)}) {
      ASSERT_TRUE(Finishes(rival));
      EXPECT_THAT(ErrorOf(rival).String(), StartsWith("[StorageIOError] Sharing violation on path "));
    }
  }
  server.Release();
  ASSERT_TRUE(Finishes(queue));
  EXPECT_EQ(queue->Status(), Success);
  EXPECT_TRUE(Content(folder / "b") == Noise(300));
  EXPECT_THAT(Names(), ElementsAre("a", "b", "c"));
}

TEST_F(QueueOfFiles, WritesNothingOutsideItsFolder) {
  const Text inner = folder / "inner";
  auto refuses = [&](DL::QueueItemPtr item) {
    const auto queue = DL::QueueFiles(std::vector{item}, inner);
    return Finishes(queue) && ErrorOf(queue).View().starts_with("[InternalError] \"");
  };
  for (const Text& name : std::vector<Text>{"..", ".", "../x", "sub/", "../other/../inner/x", inner, folder / "x"}) {
    items[0]->FileName = name;
    EXPECT_TRUE(refuses(items[0])) << name.View();
  }
  EXPECT_TRUE(refuses(Item("/dir/")));
  EXPECT_TRUE(refuses(Item("/dir/..")));
  EXPECT_THAT(Names(), ElementsAre("inner"));
}

TEST_F(QueueOfFiles, EndsClearlyOnWhatItCannotWorkWith) {
  EXPECT_THROW(DL::QueueFiles(Array<DL::QueueItemPtr>(), folder.Path()), ArgumentNullException);
  EXPECT_EQ(ErrorOf(DL::QueueFiles(items, nullptr)), "[InternalError] The queue has no folder.");
  Files::WriteAll(destination, {});
  EXPECT_THAT(ErrorOf(DL::QueueFiles(items, destination)).String(), StartsWith("[InternalError] "));
  items[1] = {};
  EXPECT_EQ(ErrorOf(Run()), "[InternalError] Item 1 of the queue has no URL.");
  items.clear();
  EXPECT_EQ(ErrorOf(Start()), "[DataEmpty] 下载队列为空");
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
