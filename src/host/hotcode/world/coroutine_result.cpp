#include "host/hotcode/world/coroutine_result.h"

#include <algorithm>

#include "engine/core/stand_in.h"
#include "engine/scene/frame.h"
#include "engine/scene/routine_runner.h"
#include "engine/tasks/async_operation.h"

namespace Brannock {

using Engine::AsyncOperation;
using Engine::CustomWait;
using Engine::RoutinePtr;
using Engine::Value;

namespace {

/// The engine's wait counts the engine's time, which isn't that of a clock here.
class WaitForSecondsConverter : public ICoroutineResultConverter {
  IYielderPtr Convert(const Value& value) override {
    if (value.Is<Engine::WaitForSeconds>()) throw Engine::NotSupportedException("");
    return nullptr;
  }
};

class AsyncOperationConverter : public ICoroutineResultConverter {
  struct Yielder : IYielder {
    explicit Yielder(std::shared_ptr<AsyncOperation> aop) : _aop(std::move(aop)) {}
    void Process(float) override {}
    bool KeepWaiting() override { return !_aop->IsDone(); }
    std::shared_ptr<AsyncOperation> _aop;
  };

  IYielderPtr Convert(const Value& value) override {
    using Operation = std::shared_ptr<AsyncOperation>;
    return value.Is<Operation>() ? std::make_shared<Yielder>(value.As<Operation>()) : nullptr;
  }
};

/// By far the most frequent wait, so its objects are used again.
class CoroWaiterConverter : public ICoroutineResultConverter {
  using Waiter = Coro::CoroWaiter;

  class Yielder : public IYielder, public std::enable_shared_from_this<Yielder> {
   public:
    void SetWaiter(const Waiter& waiter) {
      _waiter = waiter;
      _timeLeft = waiter.WaitTime;
      _isPooled = false;
    }
    void Process(float t) override {
      if (_waiter.UseEngineTime) t = _waiter.EngineUnscaledTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta();
      _timeLeft = std::max(0.f, _timeLeft - t);
    }
    bool KeepWaiting() override {
      if (_timeLeft > 0) return true;
      if (std::exchange(_isPooled, true) || _pool.size() >= kMostPooled) return false;
      _waiter = Waiter::Empty();
      _timeLeft = 0;
      _pool.push_back(shared_from_this());
      return false;
    }

   private:
    Waiter _waiter;
    float _timeLeft = 0;
    bool _isPooled = false;
  };

  IYielderPtr Convert(const Value& value) override {
    if (!value.Is<Waiter>()) return nullptr;
    std::shared_ptr<Yielder> yielder;
    if (_pool.empty()) {
      yielder = std::make_shared<Yielder>();
    } else {
      yielder = std::move(_pool.back());
      _pool.pop_back();
    }
    yielder->SetWaiter(value.As<Waiter>());
    return yielder;
  }

  static constexpr size_t kMostPooled = 15;
  static inline std::vector<std::shared_ptr<Yielder>> _pool;
};

/// A nested routine, stepped inside its parent's step.
class EnumeratorResultConverter : public ICoroutineResultConverter {
  struct Yielder : IYielder {
    explicit Yielder(RoutinePtr enumerator) : _enumerator(std::move(enumerator)) {}
    void Process(float t) override {
      // Routines that begin themselves again without end would use up the stack.
      if (_depth >= 1000) throw Engine::StackOverflowException("The routines are nested too deeply.");
      ++_depth;
      const std::unique_ptr<int, void (*)(int*)> leave(&_depth, [](int* depth) { --*depth; });
      if (!_isDone) Step(t);
    }
    bool KeepWaiting() override { return !_isDone; }

    void Step(float t) {
      if (_yielder && _yielder->KeepWaiting()) return _yielder->Process(t);
      _yielder = nullptr;  // another routine may have it by now
      if (_enumerator->MoveNext()) _yielder = CoroutineResultConverter::ConvertResult(_enumerator->Current());
      else _isDone = true;
    }

    static inline int _depth = 0;
    RoutinePtr _enumerator;
    IYielderPtr _yielder;
    bool _isDone = false;
  };

  IYielderPtr Convert(const Value& value) override {
    if (!value.Is<RoutinePtr>() || value.Is<std::shared_ptr<CustomWait>>()) return nullptr;
    return std::make_shared<Yielder>(value.As<RoutinePtr>());
  }
};

/// A component's routine, which the engine runs, waits for the same. Its clock is that of the game.
[[maybe_unused]] const bool joined = [] {
  Engine::RoutineRunner::AddWaits([](const Value& yielded) -> Value {
    if (!yielded.Is<Coro::CoroWaiter>()) return nullptr;
    const auto waiter = yielded.As<Coro::CoroWaiter>();
    if (waiter.EngineUnscaledTime) return Engine::WaitForRealSeconds{waiter.WaitTime};
    return Engine::WaitForSeconds{waiter.WaitTime};
  });
  return true;
}();

const CoroutineResultConverter::Converters kOwn{
    std::make_shared<WaitForSecondsConverter>(), std::make_shared<AsyncOperationConverter>(),
    std::make_shared<CoroWaiterConverter>(), std::make_shared<EnumeratorResultConverter>()};

}  // namespace

const std::shared_ptr<CoroutineResultConverter::Converters> CoroutineResultConverter::converters =
    std::make_shared<Converters>(kOwn);

IYielderPtr CoroutineResultConverter::ConvertResult(const Value& value) {
  if (value.IsNone()) return nullptr;
  if (*converters != kOwn) {  // those of a game go with its code
    std::erase_if(*converters, [](const auto& converter) { return !converter || !Engine::IsAlive(converter); });
  }
  for (size_t i = 0; i < converters->size(); ++i) {
    const auto converter = (*converters)[i];
    if (IYielderPtr yielder = converter->Convert(value)) return yielder;
  }
  return nullptr;
}

IYielderPtr CustomYieldInstructionConverter::Convert(const Value& value) {
  struct Yielder : IYielder {
    explicit Yielder(std::shared_ptr<CustomWait> cyi) : _cyi(std::move(cyi)) {}
    void Process(float) override {}
    bool KeepWaiting() override { return _cyi->KeepWaiting(); }
    std::shared_ptr<CustomWait> _cyi;
  };
  using Wait = std::shared_ptr<CustomWait>;
  return value.Is<Wait>() ? std::make_shared<Yielder>(value.As<Wait>()) : nullptr;
}

}  // namespace Brannock
