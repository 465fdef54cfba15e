#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/exception.h"
#include "engine/core/ref.h"

namespace Engine {

template <class T = void>
class Task;

namespace Detail {
template <class T>
constexpr bool IsTask = false;
template <class T>
constexpr bool IsTask<Task<T>> = true;

template <class R, class F, class... A>
concept IsCallable =
    std::is_invocable_r_v<R, F, A...> && !(std::is_void_v<R> && IsTask<std::decay_t<std::invoke_result_t<F, A...>>>);
}  // namespace Detail

template <class Signature>
class Delegate;

/// A callback that knows what it calls, so that it can be found again and removed.
///
///     Delegate<void(int)> a(this, &Panel::OnScore), b(this, &Panel::OnScore);   // a == b
///     Delegate<void(int)> c = [](int score) { ... };                            // equal only to its own copies
///
/// A delegate without result refuses a callable that returns a task: it would start and nobody would await it. Such
/// callables go into `Delegate<Task<>()>`. A `shared_ptr` target is kept alive, a raw one is not, and a call into a
/// destroyed engine object throws. A call holds what it calls, so a callback may replace or end its own delegate.
template <class R, class... A>
class Delegate<R(A...)> {
 public:
  /// What a delegate calls. The interpreter derives its own, so that hot delegates compare as hot code expects.
  class Target {
   public:
    virtual ~Target() = default;
    virtual R Call(A... arguments) = 0;
    virtual bool Equals(const Target& other) const { return this == &other; }
    /// An address to hash by, which equal targets have in common.
    virtual const void* Identity() const { return this; }
    virtual bool IsAlive() const { return true; }
  };

  Delegate() noexcept = default;
  Delegate(std::nullptr_t) noexcept {}
  explicit Delegate(std::shared_ptr<Target> target) noexcept : _target(std::move(target)) {}

  template <class F>
    requires(!std::is_same_v<std::decay_t<F>, Delegate> && Detail::IsCallable<R, std::decay_t<F>&, A...>)
  Delegate(F&& function) {
    if constexpr (std::is_pointer_v<std::decay_t<F>>) {
      if (function) _target = std::make_shared<Function<std::decay_t<F>>>(function);
    } else {
      _target = std::make_shared<Closure<std::decay_t<F>>>(std::forward<F>(function));
    }
  }

  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(T* object, M method) : _target(std::make_shared<Method<T*, M>>(object, method)) {}
  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(std::shared_ptr<T> object, M method)
      : _target(std::make_shared<Method<std::shared_ptr<T>, M>>(std::move(object), method)) {}
  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(Ref<T> object, M method) : _target(std::make_shared<Method<Ref<T>, M>>(std::move(object), method)) {}

  explicit operator bool() const noexcept { return _target != nullptr; }
  R operator()(A... arguments) const {
    const std::shared_ptr<Target> target = _target;  // whoever is called may put another delegate in this one's place
    if (!target) throw NullReferenceException();
    return target->Call(std::forward<A>(arguments)...);
  }

  /// False when the delegate calls hot code of a disposed domain. Such a call does nothing, or throws when it should give a
  /// result.
  bool IsAlive() const { return !_target || _target->IsAlive(); }

  /// Joins another delegate to the end. A call then runs all of them in turn and gives the result of the last.
  Delegate& operator+=(const Delegate& other) {
    if (!_target) return *this = other;
    if (!other) return *this;
    std::vector<Delegate> all = Singles();
    for (Delegate& single : other.Singles()) all.push_back(std::move(single));
    _target = std::make_shared<Chain>(std::move(all));
    return *this;
  }
  /// Removes the last delegate that is equal to `other`.
  Delegate& operator-=(const Delegate& other) {
    if (*this == other) return *this = nullptr;
    std::vector<Delegate> all = Singles();
    const auto found = std::find(all.rbegin(), all.rend(), other);
    if (found == all.rend()) return *this;
    all.erase(std::next(found).base());
    return *this = all.size() == 1 ? all[0] : Delegate(std::make_shared<Chain>(std::move(all)));
  }
  /// The delegates that were joined. It is empty for a single one.
  std::span<const Delegate> Parts() const {
    auto* chain = dynamic_cast<const Chain*>(_target.get());
    return chain ? std::span<const Delegate>(chain->parts) : std::span<const Delegate>();
  }

  friend bool operator==(const Delegate& a, const Delegate& b) {
    return a._target == b._target || (a._target && b._target && a._target->Equals(*b._target));
  }
  friend bool operator==(const Delegate& a, std::nullptr_t) noexcept { return !a._target; }

  const std::shared_ptr<Target>& GetTarget() const noexcept { return _target; }
  const void* Identity() const { return _target ? _target->Identity() : nullptr; }

 private:
  struct Chain final : Target {
    explicit Chain(std::vector<Delegate> all) : parts(std::move(all)) {}
    R Call(A... arguments) override {
      size_t last = parts.size() - 1;
      while (last > 0 && !parts[last].IsAlive()) --last;
      for (const Delegate& part : std::span(parts).first(last)) {
        if (part.IsAlive()) static_cast<void>(part._target->Call(static_cast<A>(arguments)...));
      }
      return parts[last]._target->Call(std::forward<A>(arguments)...);
    }
    bool Equals(const Target& other) const override {
      auto* same = dynamic_cast<const Chain*>(&other);
      return same && same->parts == parts;
    }
    const void* Identity() const override { return parts.back().Identity(); }
    bool IsAlive() const override { return std::ranges::any_of(parts, &Delegate::IsAlive); }
    const std::vector<Delegate> parts;
  };

  std::vector<Delegate> Singles() const {
    if (const auto parts = Parts(); !parts.empty()) return {parts.begin(), parts.end()};
    return _target ? std::vector{*this} : std::vector<Delegate>();
  }

  template <class F>
  struct Closure final : Target {
    template <class G>
    explicit Closure(G&& g) : function(std::forward<G>(g)) {}
    R Call(A... arguments) override { return static_cast<R>(function(std::forward<A>(arguments)...)); }
    F function;
  };

  template <class F>
  struct Function final : Target {
    explicit Function(F f) : function(f) {}
    R Call(A... arguments) override { return static_cast<R>(function(std::forward<A>(arguments)...)); }
    bool Equals(const Target& other) const override {
      auto* same = dynamic_cast<const Function*>(&other);
      return same && same->function == function;
    }
    const void* Identity() const override { return reinterpret_cast<const void*>(function); }
    F function;
  };

  template <class P, class M>
  struct Method final : Target {
    Method(P o, M m) : object(std::move(o)), method(m) {}
    R Call(A... arguments) override { return static_cast<R>(((*object).*method)(std::forward<A>(arguments)...)); }
    bool Equals(const Target& other) const override {
      auto* same = dynamic_cast<const Method*>(&other);
      return same && same->object == object && same->method == method;
    }
    const void* Identity() const override {
      if constexpr (std::is_pointer_v<P>) return object;
      else return &typeid(Method);  // equal references may know different objects, once those are gone
    }
    P object;
    M method;
  };

  std::shared_ptr<Target> _target;
};

/// `Action<int>` is a callback taking an int.
template <class... A>
using Action = Delegate<void(A...)>;

}  // namespace Engine
