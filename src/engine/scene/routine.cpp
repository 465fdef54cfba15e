/*
 * Adapts a C++ coroutine to `IRoutine`: each `MoveNext` resumes it up to its next `co_yield`,
 * whose value the promise keeps for `Current`. The adapter owns the coroutine's frame and destroys
 * it when the last shared pointer goes.
 */
#include "engine/scene/routine.h"

namespace Engine {
namespace {

class CoroutineRoutine final : public IRoutine {
 public:
  using Handle = std::coroutine_handle<Routine::promise_type>;

  explicit CoroutineRoutine(Handle handle) : _handle(handle) {}
  CoroutineRoutine(const CoroutineRoutine&) = delete;
  ~CoroutineRoutine() override { _handle.destroy(); }

  bool MoveNext() override {
    // Resuming a coroutine that is done is undefined behaviour, hence the first test. A step that
    // throws leaves `_moving` set, so no other step follows.
    if (_handle.done() || std::exchange(_moving, true)) return false;  // started anew from inside itself: it ends
    _handle.resume();
    _moving = false;
    return !_handle.done();
  }
  Value Current() const override { return _handle.promise().current; }

 private:
  Handle _handle;
  bool _moving = false;
};

}  // namespace

Routine Routine::promise_type::get_return_object() {
  return Routine(std::make_shared<CoroutineRoutine>(CoroutineRoutine::Handle::from_promise(*this)));
}

}  // namespace Engine
