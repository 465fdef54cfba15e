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
  /// Whether the wait's time is up. Then it ends now, even without time left in the frame.
  virtual bool CheckForceComplete() const = 0;
  virtual void SetComplete() = 0;  ///< Ends the wait. Like `SetFailed`, this does nothing when it has ended already.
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
  /// Starts the system. No wait ends before this call.
  static void Initialize(int32_t desireFPS);
  /// Sets the time of a frame to 1 / `fps` seconds. 0 sets no limit.
  static void UpdateTargetFPS(int32_t fps);
  /// Waits for a frame that has time left. After `timeout` seconds the wait ends in any case; 0 sets no limit. A wait
  /// that is cancelled fails at the end of the frame.
  static std::shared_ptr<IBackgroundJobWaiter> Wait(float timeout = 0, int32_t priority = 0,
                                                    Engine::CancelToken token = {});
};

}  // namespace Lumora::Corla
