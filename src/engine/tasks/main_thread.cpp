/*
 * Queues actions from any thread and runs them on the main thread in batches. A turn takes the
 * whole queue under the lock and runs it unlocked, so actions may post again. Between turns `Idle`
 * picks out only the prompt ones, and the background turn sets aside those that wait for a frame.
 */
#include "engine/tasks/main_thread.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>

#include "engine/core/guarded.h"
#include "engine/core/program_thread.h"
#include "engine/tasks/background.h"

namespace Engine {
namespace {

using std::chrono::steady_clock;

// Decides who may run a posting: a full turn takes every kind, `Idle` only `Prompt`, and the
// background turn all but `Frame`.
enum class Turn { Usual, Prompt, Frame };

struct Posting {
  Action<> action;
  Turn turn;
};

struct Queue {
  std::mutex mutex;
  std::condition_variable filled;
  std::condition_variable hurried;  // only by prompt posts: others don't wake an idle thread
  std::vector<Posting> postings;
  std::vector<Posting> heldBack;  // older ones, which wait for a frame
};
std::atomic<bool> isInBackground{false};

Queue& Posted() {
  static Queue& queue = *new Queue();  // outlives everything: threads post until the very end
  return queue;
}

void Add(Posting posting) {
  {
    std::lock_guard lock(Posted().mutex);
    Posted().postings.push_back(std::move(posting));
  }
  Posted().filled.notify_one();
}

/// Waits for one. None when the time is up.
std::optional<Action<>> TakePromptPost(steady_clock::time_point until) {
  std::unique_lock lock(Posted().mutex);
  auto& postings = Posted().postings;
  while (steady_clock::now() < until) {
    // The search starts at the front, so prompt posts keep their order among themselves while
    // overtaking others.
    if (const auto oldest = std::ranges::find(postings, Turn::Prompt, &Posting::turn); oldest != postings.end()) {
      Action<> action = std::move(oldest->action);
      postings.erase(oldest);
      return action;
    }
    // May wake early or for a post already taken, so the loop looks again and checks the time.
    Posted().hurried.wait_until(lock, until);
  }
  return {};
}

/// Those of hot code whose domain has been disposed are passed over.
void Run(const Action<>& action) {
  if (action.IsAlive()) GuardedWork(action);
}

size_t Run(const std::vector<Posting>& turn) {
  for (const Posting& posting : turn) Run(posting.action);
  return turn.size();
}

}  // namespace

bool MainThread::IsCurrent() { return ProgramThread::IsCurrent(); }

void MainThread::Post(Action<> action) { Add({std::move(action), Turn::Usual}); }
void Background::PostToFrame(Action<> action) { Add({std::move(action), Turn::Frame}); }

void MainThread::PostPromptly(Action<> action) {
  Add({std::move(action), Turn::Prompt});
  Posted().hurried.notify_one();
}

void MainThread::RunOrPost(Action<> action) {
  if (!IsCurrent()) Post(std::move(action));
  else if (action.IsAlive()) action();
}

size_t MainThread::RunPosted() {
  std::vector<Posting> turn;
  {
    std::lock_guard lock(Posted().mutex);
    // Held-back postings are older than the queued ones, so they go first. Whatever the actions
    // post lands in the emptied queue and waits for the next call.
    turn.swap(Posted().heldBack);
    std::ranges::move(std::exchange(Posted().postings, {}), std::back_inserter(turn));
  }
  return Run(turn);
}

void Background::RunPosted() {
  std::vector<Posting> turn;
  {
    std::lock_guard lock(Posted().mutex);
    // With A usual, B for a frame and C usual, A and C run now and B moves to `heldBack`; the next
    // full turn starts with B.
    for (Posting& posting : std::exchange(Posted().postings, {}))
      (posting.turn == Turn::Frame ? Posted().heldBack : turn).push_back(std::move(posting));
  }
  Run(turn);
}

bool Background::IsNow() { return isInBackground; }
void Background::Set(bool isNow) { isInBackground = isNow; }

double MainThread::Idle(steady_clock::time_point until) {
  steady_clock::duration longest{};
  // The time is checked only before an action is taken, so one that began in time may run past
  // `until`. With no prompt post the result is 0.
  while (const auto action = TakePromptPost(until)) {
    const auto begin = steady_clock::now();
    Run(*action);
    longest = std::max(longest, steady_clock::now() - begin);
  }
  return std::chrono::duration<double>(longest).count();
}

void MainThread::WaitForPost(double seconds) {
  std::unique_lock lock(Posted().mutex);
  // Held-back postings don't count, so a loop in the background can sleep although some wait for a
  // frame.
  Posted().filled.wait_for(lock, std::chrono::duration<double>(seconds), [] { return !Posted().postings.empty(); });
}

}  // namespace Engine
