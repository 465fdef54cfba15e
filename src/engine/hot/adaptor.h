#pragma once

#include <array>
#include <memory>
#include <optional>

#include "engine/core/value.h"

/// How hot classes implement interfaces of the host, and derive from its classes. C++ can't call an interpreted method,
/// so each such type has a class that forwards its members; the host gets one object of it for every hot one.
///
///     class GreeterAdaptor : public Hot::Adaptor, public IGreeter {
///       Text Greet(Text name) override { return _greet(name); }
///       Hot::Bound<Text(Text)> _greet{*this, "Greet"};
///     };
///     domain.RegisterAdaptor<GreeterAdaptor, IGreeter>();
///
/// A class with several adapted interfaces has an adaptor object for each that no other one extends. They lead back to
/// the same hot object.
namespace Engine::Hot {

class Guests;
struct Instance;
struct Method;

class Adaptor {
  REFLECT(interface)
 public:
  Adaptor();
  Adaptor(const Adaptor&) = delete;
  virtual ~Adaptor();

  /// Neither is for constructors: the object is joined to its instance afterwards.
  HIDDEN Value InterpretedInstance() const;
  HIDDEN bool IsAlive() const;  ///< False once the domain is disposed.

 private:
  friend Guests;
  friend class Forward;
  HIDDEN Instance* _instance = nullptr;
  HIDDEN std::unique_ptr<Instance> _owned;
};

/// What a domain knows of an adaptor.
struct AdaptorKind {
  std::vector<const TypeInfo*> adapted;
  std::shared_ptr<Adaptor> (*make)();
};

/// One forwarded member, whatever its types. Accessors are named "get_Name" and "set_Name".
class Forward {
 protected:
  Forward(const Adaptor& owner, std::string_view name) : _owner(owner), _name(name) {}

  /// Empty when the hot class has no such method. `types` is the result's, null for none, and then the parameters'.
  std::optional<Value> CallBound(std::span<const Storage* const> types, std::span<Value> arguments) const;
  Value CallByCount(std::span<Value> arguments) const;

 private:
  const Adaptor& _owner;
  std::string_view _name;
  mutable Method* _method = nullptr;  // under the domain's lock
  mutable bool _isMissing = false;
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
    const Storage* types[] = {Result(), &StorageOf<A>()...};
    std::array<Value, sizeof...(A)> values{Value(arguments)...};
    [[maybe_unused]] const std::optional<Value> result = CallBound(types, values);
    if constexpr (!std::is_void_v<R>) return result ? result->As<R>() : R();
  }

 private:
  static const Storage* Result() {
    if constexpr (std::is_void_v<R>) return nullptr;
    else return &StorageOf<R>();
  }
};

/// Forwards to the first hot method of this name with so many parameters. Gives none without one, and with a warning
/// when the domain has gone.
class ByCount : Forward {
 public:
  ByCount(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}

  template <class... A>
  Value operator()(const A&... arguments) const {
    std::array<Value, sizeof...(A)> values{Value(arguments)...};
    return CallByCount(values);
  }
};

}  // namespace Engine::Hot
