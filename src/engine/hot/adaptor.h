#pragma once

#include <array>
#include <memory>
#include <optional>

#include "engine/core/stand_in.h"

/// How hot classes derive from classes of the host. C++ can't call an interpreted method, so each such class has an
/// adaptor that forwards its virtual members; the host gets one object of it for every hot one.
///
///     class GreeterAdaptor : public Hot::Adaptor, public Greeter {
///       Text Greet(Text name) override { return Ask<Text>("Greet", name); }
///     };
///     domain.RegisterAdaptor<GreeterAdaptor, Greeter>();
///
/// An interface needs one only where its calls are to do more than reach the hot method: the type table implements it
/// otherwise (`Forwarder`). A hot object that is several of these has an object in C++ for each that no other one extends.
/// They lead back to the same hot object.
namespace Engine::Hot {

class Guests;
struct Instance;
struct Method;

class Adaptor : public IStandIn {
  REFLECT(interface)
 public:
  Adaptor();
  Adaptor(const Adaptor&) = delete;
  ~Adaptor() override;

  /// Constructors can't call these two, because the object gets its instance only after its construction.
  HIDDEN Value InterpretedInstance() const;
  HIDDEN bool IsAlive() const final;

 protected:
  /// These forward one call as `Bound` and `ByCount` do. Accessors are named "get_Name" and "set_Name".
  template <class R = void, class... A>
  R Ask(std::string_view name, const A&... arguments) const;
  template <class R = void, class... A>
  R AskByCount(std::string_view name, const A&... arguments) const;

 private:
  Value Original() const override { return InterpretedInstance(); }

  friend Guests;
  friend class Forward;
  Instance* _instance = nullptr;
  std::unique_ptr<Instance> _owned;
};

/// What a domain knows of an adaptor.
struct AdaptorKind {
  template <class A, class... Adapted>
  static AdaptorKind Of() {
    static_assert((std::is_base_of_v<Adapted, A> && ...));
    return {{&TypeOf<Adapted>()...}, []() -> std::shared_ptr<Adaptor> { return std::make_shared<A>(); }};
  }

  std::vector<const TypeInfo*> adapted;
  std::shared_ptr<Adaptor> (*make)();
  bool isStopgap = false;  ///< The next adaptor for its type replaces this one.
};

/// What all forwarded members have in common, whatever their types are. Accessors are named "get_Name" and "set_Name".
class Forward {
 protected:
  Forward(const Adaptor& owner, std::string_view name) : _owner(owner), _name(name) {}

  /// Empty when the hot class has no such method. `types` is the result's, null for none, and then the parameters'.
  std::optional<Value> CallBound(std::span<const Storage* const> types, std::span<Value> arguments) const;
  Value CallByCount(std::span<Value> arguments, const Storage* result) const;
  bool HasMethod(size_t parameterCount) const;
  void AddHandler(const Value& handler) const;
  void RemoveHandler(const Value& handler) const;

  template <class R>
  static const Storage* ResultOf() {
    if constexpr (std::is_void_v<R>) return nullptr;
    else return &StorageOf<R>();
  }

 private:
  const Adaptor& _owner;
  std::string_view _name;
};

/// Forwards to the hot method that overrides or implements the host's member of this name and these types, or else has
/// them itself. Without one a call gives the default of its result. `ObjectDisposedException` when the domain has gone.
template <class Signature>
class Bound;
template <class R, class... A>
class Bound<R(A...)> : Forward {
 public:
  Bound(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}

  R operator()(const A&... arguments) const {
    static const Storage* const types[] = {ResultOf<R>(), &StorageOf<A>()...};
    std::array<Value, sizeof...(A)> values{Lent(arguments)...};
    [[maybe_unused]] const std::optional<Value> result = CallBound(types, values);
    if constexpr (!std::is_void_v<R>) return result ? result->As<R>() : R();
  }

 private:
  /// Hot code always gets a copy of a struct. So a struct that is too large for a `Value` is passed to it by reference,
  /// without another copy.
  template <class T>
  static Value Lent(const T& argument) {
    if (TypeOf<T>().kind != TypeKind::Struct || &StorageOf<T>() != TypeOf<T>().value) return argument;
    Value lent;
    lent.SetShared(TypeOf<T>(), {std::shared_ptr<void>(), const_cast<T*>(&argument)});
    return lent;
  }
};

/// Forwards to the first hot method of this name with so many parameters, whatever their types. Without one, and with a
/// warning when the domain has gone, the result is none: a `NullReferenceException` where it is of a value type.
template <class Signature>
class ByCount;
template <class R, class... A>
class ByCount<R(A...)> : Forward {
 public:
  ByCount(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}

  bool Exists() const { return HasMethod(sizeof...(A)); }
  R operator()(const A&... arguments) const {
    std::array<Value, sizeof...(A)> values{Value(arguments)...};
    [[maybe_unused]] const Value result = CallByCount(values, ResultOf<R>());
    if constexpr (!std::is_void_v<R>) return result.As<R>();
  }
};

template <class R, class... A>
R Adaptor::Ask(std::string_view name, const A&... arguments) const {
  return Bound<R(Stored<A>...)>(*this, name)(arguments...);
}
template <class R, class... A>
R Adaptor::AskByCount(std::string_view name, const A&... arguments) const {
  return ByCount<R(Stored<A>...)>(*this, name)(arguments...);
}

/// Forwards an event to the field of this name that the hot class declares itself: the host's handlers lie there among
/// those of hot code. `NullReferenceException` without such a field, `InvalidCastException` when it is of another type.
template <class... A>
class BridgedEvent : Forward {
 public:
  BridgedEvent(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}

  void operator+=(const Action<A...>& handler) const { AddHandler(handler); }
  /// Removes the last equal handler. Does nothing when the domain has been disposed.
  void operator-=(const Action<A...>& handler) const { RemoveHandler(handler); }
};

}  // namespace Engine::Hot
