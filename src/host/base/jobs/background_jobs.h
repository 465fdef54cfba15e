#pragma once

#include <memory>

#include "engine/tasks/cancellation.h"
#include "engine/tasks/task.h"

/// Work of the main thread that can wait until a frame has time to spare.
///
///     co_await BackgroundJobs::Wait(1.5f)->Task();    // at most one and a half seconds
///     ShowAdvertisement();
///
/// At the end of each frame the waits are completed, those of higher priority first, for as long as the frame stays
/// within its budget. What the awaiting code then does counts, too.
namespace Lumora::Corla {

class IBackgroundJobWaiter {
  REFLECT()
 public:
  virtual ~IBackgroundJobWaiter() = default;
  PROPERTY virtual Engine::Text Id() const = 0;
  PROPERTY virtual int32_t Priority() const = 0;
  PROPERTY virtual Engine::CancelToken Token() const = 0;
  PROPERTY virtual Engine::Task<> Task() const = 0;
  virtual bool CheckForceComplete() const = 0;  ///< Its time is up: it ends now, budget or not.
  virtual void SetComplete() = 0;               ///< Like `SetFailed`, does nothing on a finished wait.
  virtual void SetFailed(const Engine::ErrorPtr& ex) = 0;
};

class BackgroundJobWaiter : public IBackgroundJobWaiter {
  REFLECT()
 public:
  struct Options {
    REFLECT(struct)
    double expireTime = 0;  ///< In seconds of `Engine::Clock`; 0 means never.
    int32_t priority = 0;
  };

  explicit BackgroundJobWaiter(Options options, Engine::CancelToken token = {});

  PROPERTY Options OptionsData;

  Engine::Text Id() const override { return _id; }
  int32_t Priority() const override { return OptionsData.priority; }
  Engine::CancelToken Token() const override { return _token; }
  Engine::Task<> Task() const override { return _tcs.Get(); }
  bool CheckForceComplete() const override;
  void SetComplete() override { _tcs.SetResult(); }
  void SetFailed(const Engine::ErrorPtr& ex) override;

 private:
  Engine::Text _id;
  Engine::CancelToken _token;
  Engine::TaskSource<> _tcs;
};

class BackgroundJobs {
  REFLECT()
 public:
  /// Nothing completes before this.
  static void Initialize(int32_t desireFPS);
  /// The budget of a frame is 1 / `fps` seconds. Zero sets no limit.
  static void UpdateTargetFPS(int32_t fps);
  /// After `timeout` seconds the wait ends whatever the budget says; without one, only in a frame that has time left. A
  /// cancelled one fails at the next end of a frame.
  static std::shared_ptr<IBackgroundJobWaiter> Wait(float timeout = 0, int32_t priority = 0,
                                                    Engine::CancelToken token = {});
};

}  // namespace Lumora::Corla
