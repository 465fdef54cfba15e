#pragma once

#include "engine/core/stand_in.h"
#include "engine/core/type_of.h"

/// What the entries of the type table are made of. Only the code that `tools/typegen` writes includes this.
namespace Engine::Describing {

using namespace Detail;

template <class T>
constexpr const Storage* Slot = &StorageFor<T>::value;

template <class T>
T& As(void* memory) {
  return *static_cast<T*>(memory);
}
template <class T>
void* Address(T& data) {
  return const_cast<void*>(static_cast<const volatile void*>(std::addressof(data)));
}
template <class T, class Base>
void* Upcast(void* instance) {
  return static_cast<Base*>(static_cast<T*>(instance));
}

/// Gives a parameter that takes the object itself what the pointer leads to.
template <class T>
T& Target(const std::shared_ptr<T>& object) {
  return *object;
}
inline const TypeInfo& Target(const TypeInfo* type) {
  if (!type) ThrowEmptyPointer();
  return *type;
}
/// For results. A temporary moves into shared memory, and a constant record is copied. Anything else is lent: the
/// pointer shares the object with its owner where the object knows one, and otherwise owns nothing.
template <class T>
std::shared_ptr<T> Share(T&& object) {
  return MakeShared<T>(std::move(object));
}
template <class T>
std::shared_ptr<T> Share(T& object) {
  if constexpr (requires { object.weak_from_this(); }) {
    if (auto owner = object.weak_from_this().lock()) return std::shared_ptr<T>(owner, &object);
  }
  return std::shared_ptr<T>(std::shared_ptr<void>(), &object);
}
template <class T>
std::shared_ptr<T> Share(const T& object) {
  if constexpr (std::is_copy_constructible_v<T> && !std::is_polymorphic_v<T>) return MakeShared<T>(object);
  else return Share<T>(const_cast<T&>(object));
}

/// An argument of an interface's method as a value, which passes through a slot of type `S`.
template <class S, class T>
Value Pass(T& argument) {
  auto slot = [&] {
    if constexpr (Unwrap<S>::isShared && !Unwrap<std::remove_const_t<T>>::isShared)
      return S(Share<std::remove_const_t<typename S::element_type>>(argument));
    else if constexpr (std::is_constructible_v<S, T&>) return S(argument);
    else return S(&argument);
  };
  const S passed = slot();
  Value value;
  Slot<S>->load(&passed, value);
  return value;
}
/// The result, or the default when there is none.
template <class S>
S Given(const Value& result) {
  return result ? result.As<S>() : S();
}
template <class Implementation>
constexpr auto Implement() -> std::shared_ptr<IStandIn> (*)(const IImplementation&) {
  constexpr bool isWhole = !std::is_abstract_v<Implementation> && std::is_destructible_v<Implementation>;
  if constexpr (!isWhole) return nullptr;
  else return [](const IImplementation& by) -> std::shared_ptr<IStandIn> { return MakeShared<Implementation>(by); };
}

template <class T>
constexpr const Storage* ValueOf() {
  if constexpr (std::is_copy_constructible_v<T>) return Slot<T>;
  else return nullptr;
}
template <class T>
constexpr const Storage* PointerTo() {
  if constexpr (std::is_base_of_v<Object, T>) return Slot<Ref<T>>;
  else return Slot<std::shared_ptr<T>>;
}

/// A method that nothing overrides: both calls are one.
constexpr MethodInfo Direct(MethodInfo method) {
  method.directThunk = method.thunk;
  return method;
}

template <class T>
constexpr MethodInfo DefaultConstructor(const TypeInfo* type, const Storage* result) {
  MethodInfo constructor{{".ctor", type, {}, true, false}, result, {}, nullptr, nullptr};
  if constexpr (std::is_default_constructible_v<T> && std::is_destructible_v<T>) {
    constructor.thunk = [](const MethodInfo& method, void*, void* const*, void* out) {
      if (method.declaringType->IsValueType()) new (out) T();
      else new (out) std::shared_ptr<T>(MakeShared<T>());
    };
  }
  return Direct(constructor);
}

}  // namespace Engine::Describing
