#include "engine/core/stand_in.h"
#include "host/net/cache/cache_fixture.h"

namespace Lumora::Nimbra::Caching {
namespace {

using QueueTest = CacheTest;

TEST_F(QueueTest, AdmitsFiveAndThenOneForEachThatEnds) {
  server.Serve("/a", {.body = "body", .stallsHead = true});
  std::vector<NimbraCacheItemPtr> items;
  for (int i = 0; i < 7; ++i) items.push_back(pool->CacheFile(server.Url(fmt::format("/a?{}", i))));
  AwaitRequests(5);
  RunFor(0.05);
  EXPECT_EQ(server.Requests().size(), 5u);

  items[2]->Dispose();
  AwaitRequests(6);
  EXPECT_EQ(server.Requests().back().target, "/a?5");
  EXPECT_TRUE(RunUntil([&] { return server.Release(), items[6]->IsCached(); }));
  for (const auto& item : items) item->Dispose();
  EXPECT_THROW(queue->SetMaxConcurrentCount(0), IndexOutOfRangeException);
  EXPECT_EQ(queue->MaxConcurrentCount(), 5);
}

TEST_F(QueueTest, PlacesChangeHandsBetweenFrames) {
  server.Serve("/a", {.body = "body"});
  queue->SetMaxConcurrentCount(1);
  NimbraCacheItemPtr last;
  for (int i = 0; i < 20; ++i) last = pool->CacheFile(server.Url(fmt::format("/a?{}", i)));
  for (int i = 0; i < 3000 && !last->IsCached(); ++i)
    MainThread::Idle(std::chrono::steady_clock::now() + std::chrono::milliseconds(10));
  EXPECT_TRUE(last->IsCached());
}

TEST_F(QueueTest, TheLateAndTheCancelledLoseTheirPlaces) {
  queue->SetMaxConcurrentCount(1);
  queue->Timeout = 0;
  CancelSource source;
  EXPECT_TRUE(queue->Wait(Item("/cancelled"), source.Token()).IsCompleted());
  const Task<> late = queue->Wait(Item("/late"), {});
  source.Cancel();
  EXPECT_FALSE(late.IsCompleted());
  const Task<> last = queue->Wait(Item("/last"), {});
  EXPECT_TRUE(late.IsCompleted());

  queue->Timeout = 0.001f;
  RunFor(0.002);
  EXPECT_FALSE(last.IsCompleted());
  queue->Complete(nullptr);
  EXPECT_TRUE(last.IsCompleted());
  EXPECT_THAT(console.Take(), ElementsAre(AllOf(StartsWith("Error"), EndsWith("下载超时或取消：/cancelled")),
                                          EndsWith("下载超时或取消：/late")));
}

TEST_F(QueueTest, AGamesQueueHoldsNobodyOnceTheGameHasEnded) {
  struct GamesQueue : INimbraCacheQueue, IStandIn {
    bool isAlive = true;
    void Use() const {
      if (!isAlive) throw ObjectDisposedException("The domain has gone.");
    }
    Task<> Wait(const NimbraCacheItemPtr&, CancelToken) override { return Use(), Task<>::Completed(); }
    void Complete(const NimbraCacheItemPtr&) override { Use(); }
    Value Original() const override { return nullptr; }
    bool IsAlive() const override { return isAlive; }
  };
  const auto left = std::make_shared<GamesQueue>();
  pool->SetDefaultQueue(left);
  server.Serve("/a", {.body = "body"});
  const auto during = pool->CacheFile(server.Url("/a?1"));
  left->isAlive = false;
  EXPECT_FALSE(ErrorOf(during->StartCache()));
  EXPECT_FALSE(ErrorOf(Item(server.Url("/a?2"))->StartCache()));
  EXPECT_THAT(console.Take(), testing::Not(Contains(HasSubstr("The domain has gone."))));
}

TEST_F(QueueTest, ThousandsThatEndAtOnceDoNotNest) {
  queue->SetMaxConcurrentCount(1);
  const auto holder = Item("/holder");
  Forget(queue->Wait(holder, {}));
  CancelSource source;
  std::vector<const void*> depths;
  for (int i = 0; i < 2000; ++i) {
    const auto item = pool->CacheFile(server.Url(fmt::format("/{}", i)), nullptr, true, source.Token());
    item->StartCache()->AddComplete([&] { depths.push_back(__builtin_frame_address(0)); });
  }
  source.Cancel();
  queue->Complete(holder);
  ASSERT_EQ(depths.size(), 2000u);
  EXPECT_EQ(depths[1], depths[1998]);
  EXPECT_THAT(server.Requests(), IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::Caching
