#include "host/base/jobs/background_jobs.h"

#include <algorithm>
#include <vector>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "host/base/global/global_object.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

/// Code that waits again as soon as it goes on must not hold up the frame for ever.
constexpr size_t kMostAddedInAFrame = 10'000;

using Waiters = std::vector<std::shared_ptr<IBackgroundJobWaiter>>;

struct Jobs {
  float desireFrameTime = 0;
  bool cycleBegan = false;  // from the frame's first callback until its waits are through
  double beginTime = 0;
  Waiters waiters;       // highest priority first
  Waiters waitersToAdd;  // asked for during a cycle
};
/// Never destroyed: code may still wait when the program ends.
Jobs& jobs = *new Jobs();

void AddWaiter(std::shared_ptr<IBackgroundJobWaiter> waiter) {
  auto lower =
      std::ranges::find_if(jobs.waiters, [&](const auto& other) { return other->Priority() < waiter->Priority(); });
  jobs.waiters.insert(lower, std::move(waiter));
}

void Sweep() {
  for (size_t i = jobs.waiters.size(); i-- > 0;) {
    const CancelToken token = jobs.waiters[i]->Token();
    if (token.IsCancellationRequested()) jobs.waiters[i]->SetFailed(OperationCanceledException(token).Share());
  }
  std::erase_if(jobs.waiters, [](const auto& waiter) { return waiter->Task().IsCompleted(); });
}

/// Completing a wait resumes the code behind it inside the call. It takes its time, and the waits that it asks for get
/// their turn in another pass.
void CompleteWaits() {
  float elapsed = static_cast<float>(Clock::Seconds() - jobs.beginTime);
  size_t added = 0;
  do {
    Sweep();
    for (auto& waiter : std::exchange(jobs.waitersToAdd, {})) AddWaiter(std::move(waiter));
    for (const auto& waiter : jobs.waiters) {
      if (elapsed >= jobs.desireFrameTime && !waiter->CheckForceComplete()) continue;
      waiter->SetComplete();
      elapsed = static_cast<float>(Clock::Seconds() - jobs.beginTime);
    }
    added += jobs.waitersToAdd.size();
    if (added > kMostAddedInAFrame) {
      Console::Error("BackgroundJobs: too many waits in one frame, the rest goes on in the next one.");
      return;
    }
  } while (!jobs.waitersToAdd.empty());
}

/// Stamps the start of the frame.
class BGJScript0 : public Component {
 protected:
  void OnUpdate() override {
    if (std::exchange(jobs.cycleBegan, true)) return;
    jobs.beginTime = Clock::Seconds();
  }
  /// Before the earliest frame-phase wait, at -32768: what that resumes is part of the frame.
  int32_t ExecutionOrder() const override { return -32769; }
};

class BGJScript1 : public Component {
 protected:
  void OnEnable() override { StartRoutine(EndCycles()); }
  int32_t ExecutionOrder() const override { return 32768; }

 private:
  static Routine EndCycles() {
    while (true) {
      co_yield WaitForEndOfFrame{};
      if (!jobs.cycleBegan) continue;
      Guarded(CompleteWaits);
      jobs.cycleBegan = false;
    }
  }
};

}  // namespace

BackgroundJobWaiter::BackgroundJobWaiter(Options options, CancelToken token)
    : OptionsData(options), _token(std::move(token)) {
  static int64_t guid = 0;
  _id = fmt::to_string(guid++);
}

bool BackgroundJobWaiter::CheckForceComplete() const {
  return OptionsData.expireTime != 0 && Clock::Seconds() > OptionsData.expireTime;
}

void BackgroundJobWaiter::SetFailed(const ErrorPtr& ex) {
  if (!ex) throw ArgumentNullException("ex");
  _tcs.SetError(ex);
}

void BackgroundJobs::Initialize(int32_t desireFPS) {
  UpdateTargetFPS(desireFPS);
  GlobalObject::Ins()->AddComponent<BGJScript0>();
  GlobalObject::Ins()->AddComponent<BGJScript1>();
}

void BackgroundJobs::UpdateTargetFPS(int32_t fps) { jobs.desireFrameTime = 1 / static_cast<float>(fps); }

std::shared_ptr<IBackgroundJobWaiter> BackgroundJobs::Wait(float timeout, int32_t priority, CancelToken token) {
  const double expireTime = timeout > 0 ? Clock::Seconds() + timeout : 0;
  auto waiter =
      std::make_shared<BackgroundJobWaiter>(BackgroundJobWaiter::Options{expireTime, priority}, std::move(token));
  if (jobs.cycleBegan) jobs.waitersToAdd.push_back(waiter);
  else AddWaiter(waiter);
  return waiter;
}

}  // namespace Lumora::Corla
