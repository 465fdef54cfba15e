/*
 * Exercises TextResponse by itself, with outcomes set by hand instead of by a transfer. Listeners
 * hear of every completion, while a coroutine that awaits the response resumes once.
 * CountResumptions makes the latter countable.
 */
#include <thread>

#include "host/net/request/request_fixture.h"

namespace Pivra::Impl::Request::Default {
namespace {

using testing::ElementsAre;

constexpr char kCancelled[] = "999 OperationCanceledException: The operation was canceled.";

// The response is taken by value, so the coroutine keeps it alive while it waits. The counter is a
// reference and must outlive it.
Task<> CountResumptions(Request::ITextResponsePtr response, int& count) {
  co_await response;
  ++count;
}

using Responses = RequestTest;

TEST_F(Responses, TellListenersOfEachCompletionAndResumeAWaiterOnce) {
  auto response = std::make_shared<TextResponse>();
  std::vector<std::string> heard;
  int resumed = 0;
  const Action<> removed = [] { ADD_FAILURE(); };
  response->AddComplete(removed);
  response->AddComplete([&] { heard.push_back(Told(response)); });
  response->RemoveComplete(removed);
  Forget(CountResumptions(response, resumed));
  EXPECT_EQ(Told(response), "pending");
  EXPECT_EQ(response->Code(), 0);

  response->Cancel();
  EXPECT_EQ(resumed, 1);
  // A later result replaces a cancellation and Cancel replaces a result. Listeners hear each
  // change, but the waiter was used up by the first.
  response->SetResult("late", 200);
  response->Cancel();
  EXPECT_THAT(heard, ElementsAre(kCancelled, "200 late", kCancelled));
  EXPECT_EQ(resumed, 1);
  // Awaiting a finished response does not suspend, so the task is complete on return.
  EXPECT_TRUE(CountResumptions(response, resumed).IsCompleted());
}

TEST_F(Responses, AreCancelledByTheirTokenUntilTheyAreFinishedOrGone) {
  CancelSource source;
  auto pending = std::make_shared<TextResponse>(source.Token());
  auto finished = std::make_shared<TextResponse>(source.Token());
  // No one else holds this response, so it is gone at once: being tied to a token does not keep it
  // alive.
  const std::weak_ptr dropped = std::make_shared<TextResponse>(source.Token());
  finished->Finish({200, "fine"});
  EXPECT_TRUE(dropped.expired());

  source.Cancel();
  EXPECT_EQ(Told(pending), kCancelled);
  // Unlike Cancel on the response, a token leaves an outcome that is already there alone.
  EXPECT_EQ(Told(finished), "200 fine");
  EXPECT_EQ(Told(std::make_shared<TextResponse>(source.Token())), kCancelled);
}

TEST_F(Responses, LogAListenersErrorAndGoOn) {
  auto response = std::make_shared<TextResponse>();
  int resumed = 0;
  response->AddComplete([] { throw FormatException("Deaf"); });
  Forget(CountResumptions(response, resumed));
  response->Finish({200, "fine"});
  EXPECT_EQ(resumed, 1);
  EXPECT_EQ(Told(response), "200 fine");
  // Take also empties the console, which the fixture checks at the end.
  EXPECT_THAT(console.Take(), ElementsAre(testing::HasSubstr("Deaf")));
}

TEST_F(Responses, EndWithTheirOwnOutcomeWhenATokenAndAWaiterRaceWithIt) {
  // Whichever thread comes first, the outcome must be 200: Finish overwrites a cancellation, and a
  // late cancellation changes nothing. Many rounds give the different orders a chance to occur.
  for (int round = 0; round < 200; ++round) {
    CancelSource source;
    auto response = std::make_shared<TextResponse>(source.Token());
    int resumed = 0;
    {
      std::jthread timer([&] { source.Cancel(); });
      std::jthread worker([&] { response->Finish({200, "fine"}); });
      Forget(CountResumptions(response, resumed));
      while (!response->IsDone()) std::this_thread::yield();
      // Once IsDone is true the code must be readable too, even while the other thread is still at
      // work.
      EXPECT_NE(response->Code(), 0);
    }
    // Both threads have been joined by the end of the block, so a resumption that was left to the
    // main thread is already posted and runs here.
    MainThread::RunPosted();
    ASSERT_EQ(resumed, 1);
    ASSERT_EQ(Told(response), "200 fine");
  }
}

}  // namespace
}  // namespace Pivra::Impl::Request::Default
