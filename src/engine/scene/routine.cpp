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
    if (_handle.done()) return false;
    _handle.resume();
    return !_handle.done();
  }
  Value Current() const override { return _handle.promise().current; }

 private:
  Handle _handle;
};

}  // namespace

Routine Routine::promise_type::get_return_object() {
  return Routine(std::make_shared<CoroutineRoutine>(CoroutineRoutine::Handle::from_promise(*this)));
}

}  // namespace Engine
