/*
 * Exercises the static DL functions against hand-made providers, so no network is needed. DLTest
 * registers the module and installs the fakes; a DL call then reaches a fake provider, which hands
 * back a Fetch or Queue that stays running until the test calls Finish. That fires the completion
 * event, which ends the tasks and callbacks DL has built on the download. DLWithoutModule does
 * without the fixture, since it covers the state in which nothing is registered.
 */
#include "host/services/dl/dl.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"
#include "support/modules.h"

using namespace Engine;
using namespace Pivra;
using testing::Each;
using testing::ElementsAre;
using testing::Return;

namespace {

/// A download that ends when the test says so.
template <class Contract>
struct Download : Contract {
  void AddComplete(Action<> callback) override { complete += callback; }
  void RemoveComplete(const Action<>& callback) override { complete -= callback; }
  bool IsDone() const override { return isDone; }
  void Dispose() override { Stop(); }
  Text Key() const override { return key; }
  void SetKey(Text value) override { key = value; }
  Text Url() const override { return "http://a"; }
  Text DestinationPath() const override { return nullptr; }
  DL::ComplexDownloadOptionsPtr Options() const override { return nullptr; }
  DL::DownloadStatus Status() const override {
    return isDone ? DL::DownloadStatus::Success : DL::DownloadStatus::Running;
  }
  float Progress() const override { return isDone; }
  ErrorPtr Exception() const override { return error; }
  int32_t HttpCode() const override { return -1; }
  // Stopping is a way of finishing: whoever waits on complete is released and finds a Cancelled
  // error.
  void Stop() override { Finish(DL::DownloadErrorException(DL::ErrorType::Cancelled, "stopped").Share()); }
  void SetCallbacks(const Lumora::Corla::IDestroyablePtr&, Action<float>, Action<bool>) override {}

  // Error and flag are set before the event fires, because handlers read Exception() and IsDone()
  // from inside complete().
  void Finish(ErrorPtr failure = nullptr) {
    error = std::move(failure);
    isDone = true;
    complete();
  }

  Text key;
  bool isDone = false;
  ErrorPtr error;
  Event<> complete;
};

struct Fetch : Download<DL::IDownloadDetailResult> {
  // An error hides the result, so a test can set both and still get null here.
  Value ResultRaw() const override { return error ? nullptr : result; }
  Value result;
};

struct Queue : Download<DL::IDownloadQueue> {
  Array<DL::QueueItemPtr> Items() const override { return items; }
  int32_t CurrentIndex() const override { return -1; }
  DL::IDownloadDetailPtr CurrentDetail() const override { return nullptr; }
  Array<DL::QueueItemPtr> items;
};

struct Simple : DL::IDownloadProviderSimple {
  MOCK_METHOD(int64_t, GetSize, (const Text&), (override));
  MOCK_METHOD(Task<int64_t>, GetSizeAsync, (Text), (override));
  MOCK_METHOD(Bytes, DownloadBytes, (const Text&), (override));
  MOCK_METHOD(Task<DL::IDownloadDetailResultPtr>, DownloadBytesAsync, (Text), (override));
  MOCK_METHOD(DL::IDownloadDetailResultPtr, DownloadBytesDetail, (const Text&), (override));
  MOCK_METHOD(void, DownloadBytesCallback, (const Text&, Action<DL::IDownloadDetailResultPtr>), (override));
  DL::IDownloadDetailResultPtr DownloadAudioClip(const Text&) override { return audio; }
  // Shared with the tests, which finish this very object after DL has subscribed to it.
  std::shared_ptr<Fetch> audio = std::make_shared<Fetch>();
};

struct Complex : DL::IDownloadProviderComplex {
  DL::IDownloadDetailPtr DownloadComplex(const Text&, const Text&,
                                         const DL::ComplexDownloadOptionsPtr& given) override {
    // Kept as the same pointer, so a test can check identity as well as values.
    options = given;
    return std::make_shared<Fetch>();
  }
  DL::ComplexDownloadOptionsPtr options;
};

struct Queues : DL::IDownloadProviderQueue {
  DL::IDownloadQueuePtr Queue(const Array<DL::QueueItemPtr>& items, const Text&,
                              const DL::ComplexDownloadOptionsPtr&) override {
    queue->items = items;
    return queue;
  }
  // The :: is needed because inside this struct plain Queue names the method, which hides the
  // type.
  std::shared_ptr<::Queue> queue = std::make_shared<::Queue>();
};

struct DownloadManager : DL::IDownloadManager {
  DL::DownloadEvent& OnProgress() override { return onProgress; }
  DL::DownloadEvent& OnDone() override { return onDone; }
  const std::vector<DL::IDownloadDetailPtr>& All() const override { return all; }
  DL::IDownloadDetailPtr GetByKey(const Text&) const override { return nullptr; }
  void Clean(DL::CleanMode) override {}
  DL::DownloadEvent onProgress, onDone;
  std::vector<DL::IDownloadDetailPtr> all;
};

struct Statistics : DL::IDownloadStatistics {
  Event<int32_t>& OnDataTraffic() override { return onDataTraffic; }
  Event<int32_t> onDataTraffic;
};

struct DLTest : testing::Test {
  DLTest() {
    RegisterModule("DL");
    ConsoleLines console;
    DL::SetInstance(std::make_shared<Statistics>());
    DL::SetInstance(std::make_shared<DownloadManager>());
    DL::SetInstance(std::shared_ptr<DL::IDownloadProviderSimple>(simple));
    DL::SetInstance(std::shared_ptr<DL::IDownloadProviderComplex>(complex));
    DL::SetInstance(std::shared_ptr<DL::IDownloadProviderQueue>(queues));
  }
  // gMock checks expectations when a mock is destroyed, so DL must not hold on to this one after
  // the test.
  ~DLTest() override { DL::SetInstance(std::shared_ptr<DL::IDownloadProviderSimple>()); }

  // NiceMock keeps calls without an expectation quiet; they return defaults such as 0 or null.
  std::shared_ptr<testing::NiceMock<Simple>> simple = std::make_shared<testing::NiceMock<Simple>>();
  std::shared_ptr<Complex> complex = std::make_shared<Complex>();
  std::shared_ptr<Queues> queues = std::make_shared<Queues>();
};

const ErrorPtr kTimeout = DL::DownloadErrorException(DL::ErrorType::Timeout, "too slow").Share();

}  // namespace

TEST(DLWithoutModule, GivesNothing) {
  ConsoleLines console;
  EXPECT_EQ(DL::GetSize("http://a"), 0);
  // The task itself tests false here, while the async calls below give tasks whose Result() is
  // null.
  EXPECT_FALSE(DL::GetSizeAsync("http://a"));
  EXPECT_EQ(DL::GetString("http://a"), nullptr);
  EXPECT_FALSE(DL::GetTexture("http://a"));
  EXPECT_EQ(DL::GetAudioAsync("http://a").Result(), nullptr);
  EXPECT_EQ(DL::GetUrlAsync("http://a").Result(), nullptr);
  EXPECT_FALSE(DL::GetUrlDetail("http://a"));
  EXPECT_FALSE(DL::DownloadFile("http://a", "a"));
  const std::vector<DL::QueueItemPtr> list{std::make_shared<DL::QueueItem>("http://a")};
  EXPECT_EQ(DL::QueueFilesAsync(list, "folder").Result(), nullptr);
  int calls = 0;
  // Each callback adds 1 only for a null argument, so the total of 3 shows that callers are told
  // even when there is nothing to download.
  DL::GetAudioCallback("http://a", [&](DL::IDownloadDetailPtr download) { calls += !download; });
  DL::GetUrlCallback("http://a", [&](DL::IDownloadDetailResultPtr download) { calls += !download; });
  DL::QueueFilesCallback(list, "folder", [&](DL::IDownloadQueuePtr queue) { calls += !queue; });
  // A null callback is accepted and adds nothing to the count.
  DL::GetUrlCallback("http://a", nullptr);
  EXPECT_EQ(calls, 3);
  EXPECT_THAT(console.Take(), Each("Error: 无法找到名为DL的bootstrapper!"));
}

TEST(ComplexDownloadOptions, AThreadCountAloneMakesItResumable) {
  using Options = DL::ComplexDownloadOptions;
  // The argument's type picks the constructor: Options(true) sets the resumable flag, Options(1)
  // the thread count. A count given alone turns resuming on, even when it is 1. Beside an explicit
  // false it doesn't: ("md5", "00", false, 3) keeps 3 threads and stays not resumable.
  struct {
    Options options;
    bool isResumable;
    int threadCount;
  } cases[] = {{Options(), false, 1},
               {Options(true), true, 1},
               {Options(false), false, 1},
               {Options(1), true, 1},
               {Options(4), true, 4},
               {Options("md5", "00"), false, 1},
               {Options("md5", "00", false, 3), false, 3}};
  for (auto& [options, isResumable, threadCount] : cases) {
    EXPECT_EQ(options.Resumable(), isResumable);
    EXPECT_EQ(options.ThreadCount(), threadCount);
  }
  Options options;
  // Unlike the constructor, EnableMultiThread(1) doesn't turn resuming on. The call without an
  // argument does, and a later 1 doesn't turn it off again.
  options.EnableMultiThread(1);
  EXPECT_FALSE(options.Resumable());
  options.EnableMultiThread();
  EXPECT_TRUE(options.Resumable());
  options.EnableMultiThread(1);
  EXPECT_TRUE(options.Resumable());
}

TEST(DownloadErrorException, NamesItsKind) { EXPECT_EQ(kTimeout->Message(), "[Timeout] too slow"); }

TEST_F(DLTest, FileTakesTheTimeoutOfItsTime) {
  auto before = std::make_shared<DL::ComplexDownloadOptions>("crc32", "00");
  // The default is read when DownloadFile makes options of its own. The first download keeps its
  // 10 although the default then rises to 30.
  DL::defaultRequestTimeout = 10;
  DL::DownloadFile("http://a", "a");
  EXPECT_EQ(complex->options->RequestTimeout(), 10);
  DL::defaultRequestTimeout = 30;
  EXPECT_EQ(complex->options->RequestTimeout(), 10);
  // Options from the caller reach the provider as the same object, with no new one made in their
  // place.
  DL::DownloadFile("http://a", "a", before);
  EXPECT_EQ(complex->options, before);
}

TEST_F(DLTest, BytesBecomeTextAndPictures) {
  // The length is given because the data holds zero bytes, at the first of which a plain literal
  // would end. The literal is split after some hex escapes because a following letter such as c or
  // B would be read as one more hex digit.
  constexpr std::string_view png(  // two grey pixels
      "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\2\0\0\0\1\b\0\0\0\0\xd1I V\0\0\0\vIDATx\x9c"
      "c``\0\0\0\3\0\1\xb8\xad:c"
      "\0\0\0\0IEND\xae"
      "B`\x82",
      68);
  // Strings and textures both come from DownloadBytes. The bytes c3 a9 are UTF-8 for é, so five
  // bytes become four letters.
  EXPECT_CALL(*simple, DownloadBytes(Text("text"))).WillRepeatedly(Return(BytesOf("caf\xc3\xa9")));
  EXPECT_CALL(*simple, DownloadBytes(Text("png"))).WillOnce(Return(BytesOf(png)));
  EXPECT_CALL(*simple, DownloadBytes(Text("none"))).WillRepeatedly(Return(nullptr));
  EXPECT_EQ(DL::GetString("text"), "café");
  EXPECT_EQ(DL::GetString("none"), nullptr);
  auto texture = DL::GetTexture("png");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->Width(), 2);
  EXPECT_FALSE(texture->IsReadable());
  // Bytes that aren't a picture give a null texture, just as missing bytes do, and no exception.
  EXPECT_FALSE(DL::GetTexture("text"));
  EXPECT_FALSE(DL::GetTexture("none"));
}

TEST_F(DLTest, AudioIsAClipOrNothing) {
  auto get = [&](Value result, ErrorPtr error) {
    // Each round needs a new Fetch, since a finished one stays done and the task would no longer
    // have to wait for it.
    simple->audio = std::make_shared<Fetch>();
    simple->audio->result = result;
    auto task = DL::GetAudioAsync("http://a");
    EXPECT_FALSE(task.IsCompleted());
    simple->audio->Finish(error);
    return task.Result();
  };
  auto clip = std::make_shared<AudioClip>(1, 8000, std::vector<float>(8));
  EXPECT_EQ(get(clip, nullptr), clip);
  EXPECT_EQ(get(nullptr, nullptr), nullptr);
  EXPECT_EQ(get(clip, kTimeout), nullptr);
  // A result of another type isn't turned into null like a failure; it comes out as an exception.
  EXPECT_THROW(get("text", nullptr), NotSupportedException);
}

TEST_F(DLTest, CallbackGetsTheFailedDownload) {
  std::vector<DL::IDownloadDetailPtr> seen;
  auto see = [&](DL::IDownloadDetailPtr download) { seen.push_back(download); };
  DL::GetAudioCallback("http://a", see);
  EXPECT_TRUE(seen.empty());
  simple->audio->Finish(kTimeout);
  // The callback gets the download itself even when it failed, so it can read the error, where
  // GetAudioAsync gives only null.
  EXPECT_THAT(seen, ElementsAre(simple->audio));
  // This download is already done and won't fire complete again, so the callback has to run at
  // once.
  DL::GetAudioCallback("http://a", see);
  EXPECT_EQ(seen.size(), 2u);
}

TEST_F(DLTest, QueueTakesTheArrayItself) {
  Array<DL::QueueItemPtr> array{std::make_shared<DL::QueueItem>("http://a")};
  // The provider interface takes an Array, so an Array passes straight through, while a
  // std::vector has to be turned into one first.
  EXPECT_EQ(DL::QueueFiles(array, "folder")->Items(), array);
  std::vector<DL::QueueItemPtr> list{array[0], std::make_shared<DL::QueueItem>("http://b")};
  EXPECT_EQ(DL::QueueFiles(list, "folder")->Items()[1]->Url(), "http://b");

  auto task = DL::QueueFilesAsync(array, "folder");
  EXPECT_FALSE(task.IsCompleted());
  queues->queue->Finish(kTimeout);
  // Even after a failure the task ends with the queue, not with null or an exception; the caller
  // finds the error on the queue.
  EXPECT_EQ(task.Result(), queues->queue);
}
