/*
 * Puts loaders through a queue that limits how many run at once, and checks the states they pass
 * through, a container that hands its queue down, and pools that own what was loaded. A SlowLoader
 * that doesn't fail at once leaves its task open until Deliver settles it, so a test picks the
 * moment and the order in which loads end. Each start is noted in a static list that Started takes
 * and empties, so a check sees just the starts since the previous one. The fixture's loaders share
 * one queue with a single place.
 */
#include <gmock/gmock.h>

#include "engine/content/bundle.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/frame.h"
#include "host/assets/loaders/loader_queue.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/make_archive.h"
#include "support/turns.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Its resource comes when the test says so.
class SlowLoader : public LoaderBase {
 public:
  static inline std::vector<std::string> started;
  // Sources of all loaders, destroyed ones included, so that the fixture can settle them without
  // reaching the loaders.
  static inline std::vector<TaskSource<Ref<SceneObject>>> all;
  // One entry for each start that didn't throw. Reset doesn't clear it, so the second load of a
  // loader is number 1.
  std::vector<TaskSource<Ref<SceneObject>>> loads;
  ErrorPtr error;  ///< With one, loads fail at once.

  // The object gets its name and parent before the result is set, because SetResult may run the
  // rest of the load, and the start of the next loader, before it returns.
  void Deliver(size_t load = 0) {
    Ref<SceneObject> made = SceneObject::Create(fmt::format("{} {}", Name(), load));
    made->SetParent(Owner());
    loads[load].SetResult(made);
  }
  std::string Shown() const {
    std::string names;
    for (const auto& child : Owner()->Children()) {
      // Children can still hold objects that are already marked as destroyed.
      if (!child->IsDestroyed()) names += child->Name().String() + ";";
    }
    return names;
  }

 protected:
  Task<Ref<SceneObject>> LoadResource(CancelToken) override {
    started.push_back(Name().String());
    // The start is noted before the throw, so a loader that fails at once counts as started.
    if (error) error->Throw();
    loads.emplace_back();
    all.push_back(loads.back());
    return loads.back().Get();
  }
};

struct LoaderTest : testing::Test {
  LoaderTest() {
    ConsoleLog::Register();
    queue->MaxConcurrentCount = 1;
  }
  ~LoaderTest() override {
    // Tasks still open get null, so nothing waits for them after the test. Settled sources are in
    // the list as well, so a second SetResult has to be harmless.
    for (const auto& load : SlowLoader::all) load.SetResult(nullptr);
  }
  Ref<SlowLoader> Loader(const Text& name) const {
    const Ref<SlowLoader> loader = SceneObject::Create(name)->AddComponent<SlowLoader>();
    loader->Queue = queue;
    return loader;
  }
  static std::vector<std::string> Started() { return std::exchange(SlowLoader::started, {}); }

  ConsoleLines console;
  ManualClock clock;
  const std::shared_ptr<BasicLoaderQueue> queue = std::make_shared<BasicLoaderQueue>();
};

TEST_F(LoaderTest, AQueueStartsTheNextLoaderHoweverOneEnds) {
  // A limit of 0 still lets one loader run: only "a" starts.
  queue->MaxConcurrentCount = 0;
  const Ref<SlowLoader> a = Loader("a"), b = Loader("b"), c = Loader("c"), d = Loader("d"), e = Loader("e");
  b->error = InvalidOperationException("broken").Share();
  for (const auto& loader : {a, b, c, d, e}) loader->Load();
  EXPECT_THAT(Started(), ElementsAre("a"));
  // A loader that already waits keeps its one task.
  EXPECT_EQ(queue->EnqueueAsync(e), queue->EnqueueAsync(e));

  // This one call frees the place, starts b, whose failure frees it again, and starts c.
  a->Deliver();
  EXPECT_THAT(Started(), ElementsAre("b", "c")) << "b has failed at once";
  EXPECT_EQ(a->Shown(), "a 0;");
  EXPECT_FALSE(a->Exception);
  EXPECT_EQ(b->Exception->Message(), "broken");
  std::string ended;
  c->loadComplete().AddListener([&](const Ref<LoaderBase>& loader) { ended = loader->Name().String(); });
  // Destroying a running loader must still raise loadComplete and give up its place, or d would
  // never start.
  Destroy(c->Owner());
  Frame::Step(0.02f);
  EXPECT_EQ(ended, "c");
  EXPECT_FALSE(c);
  EXPECT_THAT(Started(), ElementsAre("d"));
  d->Reset();
  EXPECT_THAT(Started(), ElementsAre("e"));

  b->error = nullptr;
  b->Load();
  EXPECT_TRUE(b->Exception) << "it is done until it is reset";
  b->Reset();
  b->Load();
  e->Deliver();
  EXPECT_THAT(Started(), ElementsAre("b"));
  b->Deliver();
  EXPECT_TRUE(b->IsDone);
  EXPECT_FALSE(b->Exception);
}

TEST_F(LoaderTest, ACellThatIsUsedAgainShowsOnlyItsLastLoad) {
  const Ref<SlowLoader> cell = Loader("cell"), next = Loader("next");
  int completed = 0;
  cell->LoadCallback([&] { ++completed; });
  next->Load();
  for (int again = 0; again < 2; ++again) {
    cell->Reset();
    cell->LoadCallback([&] { ++completed; });
  }
  // The first Reset gave the place to next, and the second took cell out of the waiting line, so
  // cell was started once so far.
  EXPECT_THAT(Started(), ElementsAre("cell", "next"));
  next->Deliver();
  EXPECT_THAT(Started(), ElementsAre("cell"));
  // This is the result of the load that was reset. It must neither be shown nor end the load now
  // running, which is number 1.
  cell->Deliver(0);
  EXPECT_EQ(cell->Shown(), "");
  EXPECT_TRUE(cell->IsLoading);
  cell->Deliver(1);
  EXPECT_EQ(cell->Shown(), "cell 1;");
  // Three callbacks were given, but each Reset dropped the one before it.
  EXPECT_EQ(completed, 1);

  cell->Reset();
  EXPECT_EQ(cell->Shown(), "");
  cell->LoadCallback([&] {  // a callback may begin the next load
    if (++completed > 2) return;
    cell->Reset();
    cell->Load();
  });
  cell->Deliver(2);
  EXPECT_THAT(Started(), ElementsAre("cell", "cell"));
  cell->Deliver(3);
  EXPECT_EQ(cell->Shown(), "cell 3;");
}

TEST_F(LoaderTest, ALoadThatIsCancelledLeavesTheLoaderFree) {
  const Ref<SlowLoader> loader = Loader("loader"), next = Loader("next");
  // One token belongs to the running load, the other to the one still in the queue.
  CancelSource late, waiting;
  const Task<> first = loader->LoadAsync(late.Token()), second = next->LoadAsync(waiting.Token());
  late.Cancel();
  waiting.Cancel();
  loader->Deliver();
  EXPECT_TRUE(first.IsCompleted());
  EXPECT_THAT(console.Take(), ElementsAre("Info: Loaders: 下载超时"));
  EXPECT_EQ(loader->Shown(), "");
  // Neither loading nor done, so the Load below works without a Reset.
  EXPECT_FALSE(loader->IsLoading || loader->IsDone);
  // The failure is kept in the loader's Exception; the task itself ends without an error.
  EXPECT_TRUE(second.IsCompleted() && !second.Error());
  EXPECT_THAT(Started(), ElementsAre("loader"));
  EXPECT_TRUE(dynamic_cast<const OperationCanceledException*>(next->Exception->InnerException().get()));

  loader->Load();
  // Joins the load under way, so resource 1 completes both.
  const Task<> shared = loader->LoadAsync();
  loader->Deliver(1);
  clock.Advance(0.1);
  EXPECT_TRUE(RunUntil([&] { return shared.IsCompleted(); }));
  EXPECT_EQ(loader->Shown(), "loader 1;");
}

TEST_F(LoaderTest, ADisposedQueueLeavesNobodyWaiting) {
  const Ref<SlowLoader> running = Loader("running"), waiting = Loader("waiting"), dead = Loader("dead");
  dead->Owner()->SetActive(false);
  for (const auto& loader : {running, waiting, dead}) loader->Load();
  Destroy(dead->Owner());
  queue->Dispose();
  EXPECT_TRUE(waiting->IsDone);
  EXPECT_TRUE(waiting->Exception);
  EXPECT_FALSE(running->IsLoading || running->IsDone);
  EXPECT_THAT(Started(), ElementsAre("running"));
}

TEST_F(LoaderTest, ManyLoadersMayEndAtOnce) {
  std::vector<Ref<SlowLoader>> loaders{Loader("first")};
  // One delivery lets a thousand loaders fail in a row. If each end started the next in a nested
  // call, the stack would grow with the queue.
  for (int i = 0; i < 1000; ++i) {
    loaders.push_back(Loader("bad"));
    loaders.back()->error = InvalidOperationException("bad").Share();
  }
  for (const auto& loader : loaders) loader->Load();
  loaders[0]->Deliver();
  EXPECT_TRUE(loaders.back()->IsDone);
}

TEST_F(LoaderTest, AContainerGivesItsQueueToTheLoadersBelow) {
  const Ref<SceneObject> list = SceneObject::Create("list");
  // The list stays inactive until its container is set up and its children are in place.
  list->SetActive(false);
  const auto container = list->AddComponent<BasicLoaderQueueContainer>();
  container->operateChildrenLoaders = true;
  const Ref<SlowLoader> cell = Loader("cell"), hidden = Loader("hidden");
  for (const auto& loader : {cell, hidden}) loader->Owner()->SetParent(list);
  hidden->Owner()->SetActive(false);
  list->SetActive(true);
  EXPECT_EQ(cell->Queue, container->QueueInstance());
  EXPECT_EQ(hidden->Queue, cell->Queue);
  EXPECT_EQ(std::dynamic_pointer_cast<BasicLoaderQueue>(cell->Queue)->MaxConcurrentCount, 5);
}

TEST_F(LoaderTest, APoolOwnsItsObjects) {
  const auto pool = LoaderLiveCache::GetPool("toys");
  EXPECT_EQ(LoaderLiveCache::GetPool("toys"), pool);
  const auto first = std::make_shared<Texture>(1, 1), second = std::make_shared<Texture>(1, 1);
  pool->Add("ball", first);
  // Adding the same object again must not destroy it; another object under the same key does
  // replace and destroy it.
  pool->Add("ball", first);
  EXPECT_EQ(pool->Get("ball"), first);
  pool->Add("ball", second);
  EXPECT_TRUE(first->IsDestroyed());

  TemporaryFolder folder;
  MakeArchive(folder / "a.bundle", {{"note.txt", "Hello"}});
  pool->Add("notes", Bundle::Open(folder / "a.bundle"));
  pool->Destroy("unknown");
  pool->Destroy("notes");
  // Opening the archive once more shows that the pool has let go of it.
  EXPECT_TRUE(Bundle::Open(folder / "a.bundle"));

  LoaderLiveCache::DisposePool(pool);
  EXPECT_TRUE(second->IsDestroyed());
  EXPECT_FALSE(pool->Get("ball"));
  EXPECT_THROW(pool->Add("ball", first), ObjectDisposedException);
  EXPECT_NE(LoaderLiveCache::GetPool("toys"), pool);
  for (const char* blank : {"", " "}) {
    EXPECT_THROW(LoaderLiveCache::GetPool(blank), ArgumentNullException);
    EXPECT_FALSE(pool->Get(blank) || pool->Has(blank));
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Loaders
