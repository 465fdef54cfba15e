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
#include "engine/core/make_shared.h"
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

class DelegateBase;

/// What a delegate calls, whatever arguments that takes.
class DelegateTarget {
 public:
  virtual ~DelegateTarget() = default;
  virtual bool Equals(const DelegateTarget& other) const;
  /// An address to hash by, which equal targets have in common.
  virtual const void* Identity() const;
  virtual bool IsAlive() const { return true; }
  /// The delegates that were joined; none for a single one.
  virtual std::span<const DelegateBase> Parts() const;
};

/// What delegates of all signatures have in common. They add nothing to it in memory, so the same code can serve them all.
class DelegateBase {
 public:
  using List = std::vector<DelegateBase>;

  DelegateBase() noexcept = default;
  explicit DelegateBase(std::shared_ptr<DelegateTarget> target) noexcept : _target(std::move(target)) {}

  explicit operator bool() const noexcept { return _target != nullptr; }
  /// False when the delegate calls hot code of a disposed domain. Such a call does nothing, or throws when it should give a
  /// result.
  bool IsAlive() const { return !_target || _target->IsAlive(); }
  bool Equals(const DelegateBase& other) const;
  const void* Identity() const { return _target ? _target->Identity() : nullptr; }
  const std::shared_ptr<DelegateTarget>& GetTarget() const noexcept { return _target; }
  std::span<const DelegateBase> Parts() const { return _target ? _target->Parts() : std::span<const DelegateBase>(); }

  /// What `+=` and `-=` of all signatures do. Each has a `ChainOf` of its own.
  using MakeChain = std::shared_ptr<DelegateTarget>(List parts);
  void Add(const DelegateBase& other, MakeChain* chainOf);
  void Remove(const DelegateBase& other, MakeChain* chainOf);

 protected:
  std::shared_ptr<DelegateTarget> _target;
};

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
class Delegate<R(A...)> : public DelegateBase {
 public:
  /// What a delegate of this signature calls. The interpreter derives its own, so that hot delegates compare as hot code
  /// expects.
  class Target : public DelegateTarget {
   public:
    virtual R Call(A... arguments) = 0;
  };

  Delegate() noexcept = default;
  Delegate(std::nullptr_t) noexcept {}
  explicit Delegate(std::shared_ptr<Target> target) noexcept : DelegateBase(std::move(target)) {}

  template <class F>
    requires(!std::is_same_v<std::decay_t<F>, Delegate> && Detail::IsCallable<R, std::decay_t<F>&, A...>)
  Delegate(F&& function) {
    if constexpr (std::is_pointer_v<std::decay_t<F>>) {
      if (function) _target = MakeShared<Function<std::decay_t<F>>>(function);
    } else {
      _target = MakeShared<Closure<std::decay_t<F>>>(std::forward<F>(function));
    }
  }

  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(T* object, M method) : DelegateBase(MakeShared<Method<T*, M>>(object, method)) {}
  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(std::shared_ptr<T> object, M method)
      : DelegateBase(MakeShared<Method<std::shared_ptr<T>, M>>(std::move(object), method)) {}
  template <class T, class M>
    requires(std::is_member_function_pointer_v<M> && Detail::IsCallable<R, M, T&, A...>)
  Delegate(Ref<T> object, M method) : DelegateBase(MakeShared<Method<Ref<T>, M>>(std::move(object), method)) {}

  R operator()(A... arguments) const {
    const DelegateBase held = *this;  // whoever is called may put another delegate in this one's place
    return Call(held, std::forward<A>(arguments)...);
  }
  /// The same for a delegate of this signature that the caller holds meanwhile. None throws, as all empty pointers do.
  template <class... B>
  static R Call(const DelegateBase& held, B&&... arguments) {
    return static_cast<Target&>(*held.GetTarget()).Call(std::forward<B>(arguments)...);
  }

  /// Joins another delegate to the end. A call then runs all of them in turn and gives the result of the last.
  Delegate& operator+=(const Delegate& other) {
    Add(other, &ChainOf);
    return *this;
  }
  /// Removes the last delegate that is equal to `other`.
  Delegate& operator-=(const Delegate& other) {
    Remove(other, &ChainOf);
    return *this;
  }
  /// The delegates that were joined; none for a single one.
  std::vector<Delegate> Parts() const {
    std::vector<Delegate> parts;
    for (const DelegateBase& part : DelegateBase::Parts()) {
      parts.push_back(Delegate(std::static_pointer_cast<Target>(part.GetTarget())));
    }
    return parts;
  }
  /// What calls several delegates of this signature in turn.
  static std::shared_ptr<DelegateTarget> ChainOf(List parts) { return MakeShared<Chain>(std::move(parts)); }

  friend bool operator==(const Delegate& a, const Delegate& b) { return a.Equals(b); }
  friend bool operator==(const Delegate& a, std::nullptr_t) noexcept { return !a; }

 private:
  struct Chain final : Target {
    explicit Chain(List all) : parts(std::move(all)) {}
    R Call(A... arguments) override {
      size_t last = parts.size() - 1;
      while (last > 0 && !parts[last].IsAlive()) --last;
      for (const DelegateBase& part : std::span(parts).first(last)) {
        if (part.IsAlive()) static_cast<void>(Delegate::Call(part, static_cast<A>(arguments)...));
      }
      return Delegate::Call(parts[last], std::forward<A>(arguments)...);
    }
    bool IsAlive() const override { return std::ranges::any_of(parts, &DelegateBase::IsAlive); }
    std::span<const DelegateBase> Parts() const override { return parts; }
    const List parts;
  };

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
    bool Equals(const DelegateTarget& other) const override {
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
    bool Equals(const DelegateTarget& other) const override {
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
};

/// `Action<int>` is a callback taking an int.
template <class... A>
using Action = Delegate<void(A...)>;

}  // namespace Engine
