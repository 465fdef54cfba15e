/*
 * Plays SubAppSuperDownloadProvider through its public calls and compares its queue, the number of
 * runs, the callbacks and the errors. The Schedule tests cover order, interruption, retries, gates
 * and stage handlers; SlowGate holds a gate's answer back to see what happens meanwhile; Callbacks
 * calls the scheduler again from within its own notifications. Downloads end when a test says so,
 * and the scheduler acts on it within the same call, so the checks can follow directly.
 */
#include "engine/core/stand_in.h"
#include "schedule_fixture.h"

namespace App::Main {
namespace {

using testing::ElementsAre;
using enum DL::ErrorType;

class Schedule : public ScheduleTest {};

TEST_F(Schedule, RunsAsManyAsMayAndThenTheNext) {
  for (const char* id : {"a", "b", "c"}) Add(id);
  EXPECT_EQ(Queue(), "a b | c");
  Downloader("a")->End();
  EXPECT_EQ(Queue(), "b c |");
  EXPECT_TRUE(Downloader("a")->isDisposed);

  // Zero doesn't stop what runs and still leaves one place: "d" has to wait until both "b" and "c"
  // have ended, and then starts.
  scheduler->SetConcurrentDownloadNumber(0);
  Add("d");
  EXPECT_EQ(Queue(), "b c | d");
  Downloader("b")->End();
  EXPECT_EQ(Queue(), "c | d");
  Downloader("c")->End();
  EXPECT_EQ(Queue(), "d |");
}

TEST_F(Schedule, PutsUsersBeforeTheAppAndInTheirOwnOrder) {
  scheduler->SetConcurrentDownloadNumber(1);
  // This is a user's download as well, so the later ones have to queue and can't push it out.
  Add("running", Mode::Manual);
  for (auto [id, mode] :
       {std::pair{"a1", Mode::Automatic}, {"m1", Mode::Manual}, {"a2", Mode::Automatic}, {"m2", Mode::Manual}}) {
    Add(id, mode);
  }
  EXPECT_EQ(Queue(), "running | m1 m2 a1 a2");
}

TEST_F(Schedule, InterruptsTheAppForAUser) {
  scheduler->SetConcurrentDownloadNumber(1);
  Add("a");
  Add("b");
  Add("m", Mode::Manual);
  // "m" takes the only place. The interrupted "a" goes to the back, behind "b", and later starts
  // afresh with a second downloader.
  EXPECT_EQ(Queue(), "m | b a");
  EXPECT_TRUE(Downloader("a")->isInterrupted);
  EXPECT_TRUE(Downloader("a")->isDisposed);
  Downloader("m")->End();
  Downloader("b")->End();
  EXPECT_EQ(Queue(), "a |");
  EXPECT_EQ(Runs("a"), 2);
}

TEST_F(Schedule, PrefersTheTagOfTheHour) {
  scheduler->SetConcurrentDownloadNumber(1);
  scheduler->SetPriorityTag("p");
  Add("q", Mode::Manual, "q");
  Add("p1", Mode::Manual, "p");
  EXPECT_EQ(Queue(), "p1 | q");
  Add("p2", Mode::Manual, "p");
  // "p2" has no better claim than "p1" and waits behind "q", but the tag counts again when a place
  // falls free: "p2" then passes "q".
  EXPECT_EQ(Queue(), "p1 | q p2");
  Downloader("p1")->End();
  EXPECT_EQ(Queue(), "p2 | q");
}

TEST_F(Schedule, StartsAnUrgentRequestAtOnce) {
  Add("m1", Mode::Manual);
  Add("m2", Mode::Manual);
  const auto urgent = Options("u");
  urgent->DownloadStrategy = SuperDownloadStrategy::DownloadFirst;
  scheduler->AddDownload(urgent);
  EXPECT_EQ(Queue(), "m2 u | m1");
  const auto m1 = scheduler->GetEntry(Options("m1"));
  // With false, "m1" displaces "u", the only automatic one, though "m2" was started before it.
  // With true, the automatic "u" displaces the manual "m2".
  m1->StartDownload(false);
  EXPECT_EQ(Queue(), "m2 m1 | u");
  scheduler->GetEntry(urgent)->StartDownload(true);
  EXPECT_EQ(Queue(), "m1 u | m2");
}

TEST_F(Schedule, HasOneEntryForTheSameFiles) {
  scheduler->SetConcurrentDownloadNumber(1);
  Add("running", Mode::Manual);
  const auto a = Add("a");
  const auto b = Add("b");
  // The files are the same, so there is no second entry: the waiting one takes over the new tag
  // and is raised to Manual, which moves it before "a". The automatic request after it changes the
  // tag but doesn't lower the mode.
  EXPECT_EQ(Add("b", Mode::Manual, "tag"), b);
  EXPECT_EQ(Queue(), "running | b a");
  EXPECT_EQ(b->Options()->Tag, "tag");
  EXPECT_EQ(Add("b", Mode::Automatic, "other"), b);
  EXPECT_EQ(b->Options()->DownloadMode, Mode::Manual);
  EXPECT_EQ(b->Options()->Tag, "other");
  EXPECT_TRUE(scheduler->IsInCharge(a));
  a->CancelDownload();
  EXPECT_FALSE(scheduler->IsInCharge(a));
  EXPECT_EQ(scheduler->GetEntry(Options("a")), nullptr);
  EXPECT_NE(Add("a"), a);
}

TEST_F(Schedule, PausesAndGoesOnInReverseOrder) {
  for (const char* id : {"a", "b", "c"}) Add(id);
  scheduler->SetIsPaused(true);
  // The interrupted ones go before "c", the last started first, and they come back in that
  // reversed order.
  EXPECT_EQ(Queue(), "| b a c");
  const auto d = Add("d");
  EXPECT_EQ(Add("d", Mode::Manual, "tag"), d);
  EXPECT_EQ(d->Options()->DownloadMode, Mode::Automatic);
  EXPECT_EQ(Queue(), "| b a c d");
  scheduler->SetIsPaused(false);
  EXPECT_EQ(Queue(), "b a | c d");
  EXPECT_THAT(console.Take(),
              testing::IsSupersetOf({"Info: SubAppSuperDownloadProvider: 下载暂停,当前队列等待个数：3",
                                     "Info: SubAppSuperDownloadProvider: 下载队列已经被暂停,当前队列等待个数：4",
                                     "Info: SubAppSuperDownloadProvider: 暂停恢复, 正在重启下载"}));
}

TEST_F(Schedule, RetriesWhatMayGetBetter) {
  const struct {
    DL::ErrorType type;
    int runs;
  } cases[] = {{Cancelled, 1},         {Timeout, 4},
               {HttpError, 4},         {NetworkError, 4},
               {StorageIOError, 1},    {ChecksumMismatch, 4},
               {InternalError, 1},     {OptionNotSupported, 1},
               {DataEmpty, 1},         {TrafficLimitReached, 1},
               {ContentIncomplete, 4}, {FileNumberMismatch, 4}};
  for (const auto& [type, runs] : cases) {
    const std::string id = fmt::format("s{}", static_cast<int>(type));
    const auto entry = Add(id.c_str());
    Listen(entry);
    // Each End either makes the scheduler start a new downloader at once or finishes the entry.
    // Four runs are the first and three retries; a type with one run is final.
    while (!entry->IsDone()) {
      ASSERT_EQ(Downloader(id)->complete.Snapshot()->size(), 1u);
      const auto failing = Downloader(id);
      failing->End(Failure(type));
      EXPECT_TRUE(failing->isDisposed);
    }
    EXPECT_EQ(Runs(id), runs);
    EXPECT_EQ(std::ranges::count(Told(), id + " done"), 1);

    entry->StartDownload(false);  // the retries are gone for good
    Downloader(id)->End(Failure(type));
    EXPECT_EQ(Runs(id), runs + 1);
  }

  // NetworkError is otherwise tried again, but not while the device has no network: here one
  // failure ends the entry.
  device->network = Sys::NetworkInfoValue::Disconnected;
  const auto offline = Add("offline");
  Downloader("offline")->End(Failure(NetworkError));
  EXPECT_EQ(ErrorOf(offline), "[NetworkError] x");
}

TEST_F(Schedule, TellsTheRequesterWhileItLives) {
  const auto a = Add("a");
  EXPECT_THROW(a->SetCallbackDone([](IDownloadEntryPtr) {}), InvalidOperationException);
  Listen(a);
  Downloader("a")->onProgress(0.5f);
  EXPECT_EQ(a->Progress(), 0.5f);
  Downloader("a")->End();
  EXPECT_THAT(Told(), ElementsAre("a started", "a progress", "a done"));
  a->SetCallbackDone([this](IDownloadEntryPtr) { told.push_back("late"); });
  EXPECT_THAT(Told(), ElementsAre("late"));

  const auto b = Add("b");
  Listen(b);
  Told();
  // With the owner gone the entry works on to its end but tells nobody.
  owner->Dispose();
  Downloader("b")->onProgress(0.5f);
  Downloader("b")->End();
  EXPECT_THAT(Told(), ElementsAre());
  EXPECT_TRUE(b->IsDone());
}

TEST_F(Schedule, TellsOfItsEndInOrder) {
  Add("a");
  Add("b");
  Add("next");
  const auto a = scheduler->GetEntry(Options("a"));
  Listen(a);
  Told();
  a->AddComplete([this] { told.push_back("complete"); });
  scheduler->AddStageHandler(
      std::make_shared<ActionStageHandler>(SubAppSuperDownloadStage::OnDone, [this](IDownloadEntryPtr) -> ErrorPtr {
        // Zero runs of "next" show that the free place is given away only after the handlers have
        // been told. The handler's own exception must not stop that.
        told.push_back("handler, " + std::to_string(Runs("next")));
        throw Exception("a handler's own");
      }));
  Downloader("a")->End();
  EXPECT_THAT(Told(), ElementsAre("complete", "a done", "handler, 0"));
  EXPECT_EQ(Queue(), "b next |");
}

TEST_F(Schedule, TellsOfInterruptionsAsItIsAsked) {
  // After the pause and the resume, None stays silent and CallEventOnRestart tells the start a
  // second time. CallEventOnInterrupt ends the matter for the callbacks: done is told on the
  // pause, and the restart isn't reported.
  const struct {
    InterruptPolicy policy;
    std::vector<std::string> told;
  } cases[] = {{InterruptPolicy::None, {"a started"}},
               {InterruptPolicy::CallEventOnRestart, {"a started", "a started"}},
               {InterruptPolicy::CallEventOnInterrupt, {"a started", "a done"}}};
  for (const auto& [policy, expected] : cases) {
    const auto a = Add("a");
    a->SetInterruptPolicy(policy);
    Listen(a);
    scheduler->SetIsPaused(true);
    if (policy == InterruptPolicy::CallEventOnInterrupt) {
      EXPECT_THAT(ErrorOf(a).String(), testing::StartsWith("Interrupted\n"));
    }
    scheduler->SetIsPaused(false);
    EXPECT_EQ(Told(), expected);
    EXPECT_EQ(Queue(), "a |");
    EXPECT_EQ(a->Exception(), nullptr);
    a->CancelDownload();
    EXPECT_EQ(ErrorOf(a), "[Cancelled] 下载被取消");
    Told();
  }
}

TEST_F(Schedule, KnowsWhatAnInterruptedRunHasInstalledAfterAll) {
  const auto a = Add("a");
  scheduler->SetIsPaused(true);
  // No new downloader is made during the pause, so this is still the interrupted one. Since it has
  // installed its files, DataEmpty from the next run means that all is there and counts as
  // success. The start after that has no such run before it, and DataEmpty is an error again.
  Downloader("a")->hasInstalled = true;
  scheduler->SetIsPaused(false);
  Downloader("a")->End(Failure(DataEmpty));
  EXPECT_EQ(ErrorOf(a), nullptr);

  a->StartDownload(false);
  Downloader("a")->End(Failure(DataEmpty));
  EXPECT_EQ(ErrorOf(a), "[DataEmpty] x");
}

TEST_F(Schedule, AsksItsGatesBeforeEachStart) {
  int questions = 0;
  ErrorPtr objection;
  const auto gate = std::make_shared<FuncDownloadableMiddleware>([&](IDownloadEntryPtr) {
    ++questions;
    return objection;
  });
  scheduler->AddDownloadableMiddleware(gate);
  // The gate is added twice but asked once per start: two starts, the first and the retry, make
  // two questions.
  scheduler->AddDownloadableMiddleware(gate);
  const auto a = Add("a");
  Downloader("a")->End(Failure(Timeout));
  EXPECT_EQ(questions, 2);

  objection = Failure(Timeout);
  Downloader("a")->End(Failure(Timeout));
  EXPECT_EQ(a->Exception(), objection);  // which is final, whatever its type
  EXPECT_EQ(Runs("a"), 2);
  EXPECT_EQ(Queue(), "|");

  scheduler->RemoveDownloadableMiddleware(gate);
  scheduler->AddDownloadableMiddleware(
      std::make_shared<FuncDownloadableMiddleware>([](IDownloadEntryPtr) -> ErrorPtr { throw Exception("broken"); }));
  EXPECT_EQ(ErrorOf(Add("b")), "broken");
}

TEST_F(Schedule, PassesOverWhatGamesHaveLeft) {
  // It says that it isn't alive, and asking for its kind or its stage throws. The download must
  // start and end as if it weren't there.
  struct Left : IDownloadableMiddleware, IDownloadStageHandler, IStandIn {
    bool IsAsyncOperation() const override { throw ObjectDisposedException("The domain has gone."); }
    ErrorPtr Downloadable(const IDownloadEntryPtr&) override { return nullptr; }
    Task<ErrorPtr> DownloadableAsync(IDownloadEntryPtr, CancelToken) override { return nullptr; }
    SubAppSuperDownloadStage Stage() const override { throw ObjectDisposedException("The domain has gone."); }
    ErrorPtr OnStage(const IDownloadEntryPtr&) override { return nullptr; }
    Value Original() const override { return nullptr; }
    bool IsAlive() const override { return false; }
  };
  const auto left = std::make_shared<Left>();
  scheduler->AddDownloadableMiddleware(left);
  scheduler->AddStageHandler(left);
  const auto a = Add("a");
  Downloader("a")->End();
  EXPECT_EQ(a->Exception(), nullptr);
}

TEST_F(Schedule, LetsStageHandlersEndADownload) {
  SubAppSuperDownloadStage objectsAt{};
  for (auto stage : {SubAppSuperDownloadStage::OnStart, SubAppSuperDownloadStage::OnProgress}) {
    // objectsAt is captured by reference and stage by value, so one assignment later decides which
    // of the two handlers objects. At OnStart this comes before a downloader is made, at
    // OnProgress the running one is disposed of.
    scheduler->AddStageHandler(std::make_shared<ActionStageHandler>(
        stage, [&, stage](IDownloadEntryPtr) { return stage == objectsAt ? Failure(Timeout) : nullptr; }));
  }
  objectsAt = SubAppSuperDownloadStage::OnStart;
  EXPECT_EQ(ErrorOf(Add("a")), "[Timeout] x");
  EXPECT_EQ(Runs("a"), 0);

  objectsAt = SubAppSuperDownloadStage::OnProgress;
  const auto b = Add("b");
  Downloader("b")->onProgress(0.1f);
  EXPECT_EQ(ErrorOf(b), "[Timeout] x");
  EXPECT_TRUE(Downloader("b")->isDisposed);
  EXPECT_EQ(Queue(), "|");
}

TEST_F(Schedule, TakesAnEndThatCameBeforeItListened) {
  // Such a downloader doesn't raise complete, so the scheduler has to look at IsDone itself.
  factory->endsAtOnce = true;
  const auto a = Add("a");
  EXPECT_TRUE(a->IsDone());
  EXPECT_EQ(a->Exception(), nullptr);
  factory->prepare = [] { throw Exception("no modules"); };
  EXPECT_EQ(ErrorOf(Add("b")), "no modules");
  EXPECT_EQ(Queue(), "|");
}

TEST_F(Schedule, GivesAnalyticsToEachRunAndToTheRunningOne) {
  const auto info = std::make_shared<Dictionary<Text, Value>>(Dictionary<Text, Value>{{"from", "shop"}});
  const auto a = scheduler->AddDownload(Options("a"), info);
  EXPECT_EQ(Downloader("a")->info["from"], Value("shop"));
  a->SetAnalyticsInfo(std::make_shared<Dictionary<Text, Value>>(Dictionary<Text, Value>{{"from", "map"}}));
  EXPECT_EQ(Downloader("a")->info["from"], Value("map"));
  Downloader("a")->End(Failure(Timeout));
  // This is the downloader of the retry: it gets the info that was set last, not what the download
  // was added with.
  EXPECT_EQ(Downloader("a")->info["from"], Value("map"));
}

TEST_F(Schedule, CancelsAndRestarts) {
  const auto a = Add("a");
  Add("b");
  const auto c = Add("c");
  c->CancelDownload();
  EXPECT_EQ(ErrorOf(c), "[Cancelled] 下载被取消");
  EXPECT_EQ(Queue(), "a b |");
  c->StartDownload(false);
  EXPECT_EQ(Queue(), "a b | c");
  a->Dispose();
  EXPECT_EQ(Queue(), "b c |");
  EXPECT_EQ(c->Exception(), nullptr);
  // A disposed entry can't be started again, neither by itself nor through the scheduler; both
  // calls change nothing.
  a->StartDownload(true);
  scheduler->StartDownload(a, true);
  EXPECT_EQ(Queue(), "b c |");
  Add("d");
  scheduler->CancelAll();
  EXPECT_EQ(Queue(), "|");
  EXPECT_EQ(Runs("d"), 0);
}

TEST_F(Schedule, RefusesWhatItCannotUse) {
  EXPECT_THROW(scheduler->AddDownload(nullptr), ArgumentNullException);
  EXPECT_THROW(scheduler->StartDownload(nullptr), ArgumentNullException);
  EXPECT_THROW(scheduler->AddStageHandler(nullptr), ArgumentNullException);
  EXPECT_THROW(scheduler->AddDownloadableMiddleware(nullptr), ArgumentNullException);
  scheduler->RemoveStageHandler(nullptr);
  scheduler->CancelDownload(nullptr);
}

/// A gate that answers when the test wants it to.
class SlowGate : public Schedule {
 public:
  SlowGate() {
    scheduler->AddDownloadableMiddleware(std::make_shared<AsyncFuncDownloadableMiddleware>(
        [this](IDownloadEntryPtr, CancelToken token) -> Task<ErrorPtr> {
          const TaskSource<ErrorPtr> answer;
          answers.push_back(answer);
          // Answers without an objection when the token is cancelled. Copies of the source share
          // one state, so a test can answer through the list as well.
          registrations.push_back(token.Register([answer] { answer.SetResult(ErrorPtr()); }));
          return answer.Get();
        }));
  }
  std::vector<TaskSource<ErrorPtr>> answers;
  std::vector<CancelToken::Registration> registrations;
};

TEST_F(SlowGate, HoldsTheStartBack) {
  const auto a = Add("a");
  Listen(a);
  // An entry that waits for its gate counts as downloading, but it has no downloader yet and
  // hasn't told of a start.
  EXPECT_TRUE(a->IsDownloading());
  EXPECT_EQ(Runs("a"), 0);
  EXPECT_THAT(Told(), ElementsAre());
  answers[0].SetResult(ErrorPtr());
  EXPECT_EQ(Runs("a"), 1);
  EXPECT_THAT(Told(), ElementsAre("a started"));
}

TEST_F(SlowGate, IsAskedForOneDownloadAtATime) {
  const auto a = Add("a");
  const auto b = Add("b");
  // Though there are two places, the question about "b" withdraws the open one about "a", which
  // ends as cancelled. The second answer belongs to "b".
  EXPECT_EQ(ErrorOf(a), "[Cancelled] 请求被取消");
  answers[1].SetResult(ErrorPtr());
  EXPECT_EQ(Queue(), "b |");
  EXPECT_EQ(Runs("a"), 0);
}

TEST_F(SlowGate, MayBeAnsweredAfterAPause) {
  const auto a = Add("a");
  Listen(a);
  Told();
  registrations.clear();  // a gate that doesn't listen to its token
  scheduler->SetIsPaused(true);
  EXPECT_EQ(Queue(), "| a");
  scheduler->SetIsPaused(false);
  // The late objection belongs to the question from before the pause and must not end "a". The
  // resume has asked anew, and only the second answer counts.
  answers[0].SetResult(Failure(Timeout));
  EXPECT_EQ(Queue(), "a |");
  EXPECT_EQ(Runs("a"), 0);
  answers[1].SetResult(ErrorPtr());
  EXPECT_EQ(Runs("a"), 1);
  EXPECT_THAT(Told(), ElementsAre("a started"));
}

TEST_F(SlowGate, MayBeAnsweredAfterTheEnd) {
  const auto a = Add("a");
  registrations.clear();
  a->Dispose();
  answers[0].SetResult(ErrorPtr());
  EXPECT_EQ(Runs("a"), 0);
  EXPECT_EQ(ErrorOf(a), "[Cancelled] 下载被取消");
}

class Callbacks : public Schedule {
 public:
  void When(const IDownloadEntryPtr& entry, Action<> reaction) {
    entry->SetRefObject(owner);
    entry->SetCallbackDone([reaction](IDownloadEntryPtr) { reaction(); });
  }
};

TEST_F(Callbacks, MayAddCancelAndDispose) {
  scheduler->SetConcurrentDownloadNumber(1);
  const auto a = Add("a");
  When(a, [&] { Add("urgent", Mode::Manual); });
  Add("b");
  Downloader("a")->End();
  EXPECT_EQ(Queue(), "urgent | b");  // and not "a", which had no place to lose any more

  const auto urgent = scheduler->GetEntry(Options("urgent"));
  When(urgent, [&] { urgent->Dispose(); });
  Downloader("urgent")->End(Failure(StorageIOError));
  EXPECT_EQ(Queue(), "b |");

  const auto b = scheduler->GetEntry(Options("b"));
  b->SetInterruptPolicy(InterruptPolicy::CallEventOnInterrupt);
  When(b, [&] { b->CancelDownload(); });
  // The pause interrupts "b" and calls done, in which "b" is cancelled; the pause must not put it
  // back in the queue.
  scheduler->SetIsPaused(true);
  EXPECT_EQ(Queue(), "|");
}

TEST_F(Callbacks, MayAskForTheSameAgain) {
  scheduler->SetConcurrentDownloadNumber(1);
  using Step = Action<IDownloadEntryPtr>;
  const Step ends[] = {
      [&](auto) { Downloader("a")->End(Failure(StorageIOError)); }, [](auto a) { a->CancelDownload(); }};
  const Step requests[] = {[&](auto) { Add("a"); }, [](auto a) { a->StartDownload(false); }};
  for (const Step& end : ends) {
    for (const Step& ask : requests) {
      const auto a = Add("a");
      const int runs = Runs("a");
      When(a, [&] {
        // Otherwise the end that CancelAll brings could set the reaction off again.
        a->ClearCallbacks();
        ask(a);
      });
      end(a);
      EXPECT_EQ(Runs("a"), runs + 1);
      EXPECT_EQ(Queue(), "a |");
      scheduler->CancelAll();
    }
  }
}

TEST_F(Callbacks, MayPutTheirDownloadBackInLine) {
  scheduler->SetConcurrentDownloadNumber(1);
  const auto a = Add("a");
  When(a, [&] {
    a->CancelDownload();
    a->StartDownload(false);
  });
  Add("b");
  Downloader("a")->End();
  EXPECT_EQ(Queue(), "b | a");
}

TEST_F(Callbacks, MayAskAgainForWhatIsBeingDisposed) {
  scheduler->SetConcurrentDownloadNumber(1);
  const auto a = Add("a");
  IDownloadEntryPtr again;
  // The entry being disposed of no longer counts as the one for these files, so a new one is made.
  When(a, [&] { again = Add("a"); });
  a->Dispose();
  EXPECT_NE(again, a);
  EXPECT_TRUE(again->IsDownloading());
  EXPECT_EQ(Runs("a"), 2);
}

TEST_F(Callbacks, MayEndThePauseThatInterruptsThem) {
  scheduler->SetConcurrentDownloadNumber(1);
  const auto a = Add("a");
  a->SetInterruptPolicy(InterruptPolicy::CallEventOnInterrupt);
  // The pause is lifted while SetIsPaused(true) is still interrupting "a", and this inner call
  // wins: "a" must run again.
  When(a, [&] { scheduler->SetIsPaused(false); });
  scheduler->SetIsPaused(true);
  EXPECT_EQ(Queue(), "a |");
}

TEST_F(Callbacks, MayEndTheDownloadFromItsOwnProgress) {
  const auto a = Add("a");
  a->SetRefObject(owner);
  a->SetCallbackProgress([&](IDownloadEntryPtr entry) { entry->Dispose(); });
  const std::weak_ptr downloader = factory->made[0].second;
  // With the list emptied, the test has no lasting hold on the downloader. The lock below keeps it
  // alive during its own event, and once posted work has run nothing may hold it any more.
  factory->made.clear();
  downloader.lock()->onProgress(0.5f);
  EXPECT_TRUE(a->Destroyed());
  EXPECT_EQ(Queue(), "|");
  MainThread::RunPosted();
  EXPECT_TRUE(downloader.expired());
}

TEST_F(Callbacks, MayRestartWhatWaited) {
  scheduler->SetIsPaused(true);
  const auto a = Add("a");
  // An explicit start runs at once even though the scheduler was paused and isn't resumed here.
  When(a, [&] { a->StartDownload(false); });
  a->CancelDownload();
  EXPECT_EQ(Queue(), "a |");
  EXPECT_TRUE(scheduler->IsInCharge(a));
}

}  // namespace
}  // namespace App::Main
