/*
 * Gives C++ types their table entries and describes how their values lie in memory. `Entry` takes
 * off a shared pointer or `Ref` and picks the entry by category: scalar, container, delegate,
 * task, optional, or else `Described`. `MakeStorage` collects size, alignment and slot functions;
 * among these, `Load` and `Store` carry a value between a typed slot and a `Value`. Entries and
 * storages point to each other by address, so types that contain lists of themselves can still be
 * constant data. Other code comes in through `TypeOf` and `StorageOf`.
 */
#pragma once

#include <array>
#include <concepts>
#include <memory>
#include <new>
#include <optional>
#include <tuple>
#include <type_traits>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/date_time.h"
#include "engine/core/decimal.h"
#include "engine/core/delegate.h"
#include "engine/core/dictionary.h"
#include "engine/core/types.h"
#include "engine/core/value.h"

/// From C++ types to their entries in the type table: `TypeOf<T>()` and `StorageOf<T>()`. Everything here is constant
/// data that the compiler lays out.
namespace Engine {

// Only declared here, so that entries can take its address. The definition stands near the end,
// after `MakeStorage`, which needs `Entry`, `Load` and `Store`.
template <class T>
struct StorageFor {
  static const Storage value;
};

namespace Detail {

template <class T>
struct Unwrap {
  using Target = T;
  static constexpr bool isShared = false, isRef = false;
};
// Drops `const`, so `std::shared_ptr<const Foo>` and `std::shared_ptr<Foo>` lead to one entry.
// `Load` casts the `const` away to match.
template <class T>
struct Unwrap<std::shared_ptr<T>> {
  using Target = std::remove_const_t<T>;
  static constexpr bool isShared = true, isRef = false;
};
template <class T>
struct Unwrap<Ref<T>> {
  using Target = T;
  static constexpr bool isShared = false, isRef = true;
};

template <class T>
constexpr bool IsArray = false;
template <class T>
constexpr bool IsArray<Array<T>> = true;
// Matches vectors with the standard allocator; one with another allocator isn't a container to the
// table.
template <class T>
constexpr bool IsVector = false;
template <class T>
constexpr bool IsVector<std::vector<T>> = true;
template <class T>
constexpr bool IsDictionary = false;
template <class K, class V>
constexpr bool IsDictionary<Dictionary<K, V>> = true;
template <class T>
constexpr bool IsDelegate = false;
template <class S>
constexpr bool IsDelegate<Delegate<S>> = true;
template <class T>
constexpr bool IsOptional = false;
template <class T>
constexpr bool IsOptional<std::optional<T>> = true;

// `Void` marks a type that isn't a scalar. `HasEntry` and `Entry` both test for it, so a new
// scalar needs just one more line below.
template <class T>
struct Scalar {
  static constexpr TypeKind kind = TypeKind::Void;
};
#define ENGINE_SCALAR(Type, Kind, Name)              \
  template <>                                        \
  struct Scalar<Type> {                              \
    static constexpr TypeKind kind = TypeKind::Kind; \
    static constexpr std::string_view name = Name;   \
  };
// The two `long long` lines need a platform where `int64_t` is another type, such as `long`;
// otherwise they would specialize `Scalar` twice. `Entry` leads both spellings to the same entry.
ENGINE_SCALAR(bool, Bool, "System.Boolean")
ENGINE_SCALAR(char16_t, Char, "System.Char")
ENGINE_SCALAR(int8_t, Int8, "System.SByte")
ENGINE_SCALAR(uint8_t, UInt8, "System.Byte")
ENGINE_SCALAR(int16_t, Int16, "System.Int16")
ENGINE_SCALAR(uint16_t, UInt16, "System.UInt16")
ENGINE_SCALAR(int32_t, Int32, "System.Int32")
ENGINE_SCALAR(uint32_t, UInt32, "System.UInt32")
ENGINE_SCALAR(int64_t, Int64, "System.Int64")
ENGINE_SCALAR(uint64_t, UInt64, "System.UInt64")
ENGINE_SCALAR(long long, Int64, "System.Int64")
ENGINE_SCALAR(unsigned long long, UInt64, "System.UInt64")
ENGINE_SCALAR(float, Float, "System.Single")
ENGINE_SCALAR(double, Double, "System.Double")
ENGINE_SCALAR(Decimal, Decimal, "System.Decimal")
ENGINE_SCALAR(DateTime, DateTime, "System.DateTime")
ENGINE_SCALAR(TimeSpan, TimeSpan, "System.TimeSpan")
ENGINE_SCALAR(Text, Text, "System.String")
ENGINE_SCALAR(Value, Object, "System.Object")
ENGINE_SCALAR(const TypeInfo*, Type, "System.Type")
#undef ENGINE_SCALAR

}  // namespace Detail

/// Whether values of a C++ type can stand in the table: false for closures and other foreign classes.
template <class T>
struct HasEntry {
  // Looks at the outermost form alone: a `std::vector` or a shared pointer counts whatever it
  // holds.
  static constexpr bool value =
      Detail::Scalar<T>::kind != TypeKind::Void || std::is_enum_v<T> || Detail::Unwrap<T>::isShared ||
      Detail::Unwrap<T>::isRef || Detail::IsArray<T> || Detail::IsVector<T> || Detail::IsDictionary<T> ||
      Detail::IsDelegate<T> || Detail::IsTask<T> || Detail::IsOptional<T> || IsMarked<T>::value;
};

namespace Detail {

template <class T>
struct ScalarType {
  static const TypeInfo info;
};
// Declared ahead of `Entry`, which names these templates; their specializations follow once
// `Load`, `Store` and the storages are in place.
template <class T>
struct ContainerType;
template <class T>
struct DelegateType;
template <class T>
struct OptionalType;
template <class T>
struct TaskType;  // engine/tasks/task.h

template <class T>
constexpr const TypeInfo* Entry() {
  using U = typename Unwrap<T>::Target;
  // Types are told apart by the address of their entry, so a second entry for the same 64-bit
  // integer would make equal types look different.
  if constexpr (std::is_same_v<U, long long>) {
    return &ScalarType<int64_t>::info;
  } else if constexpr (std::is_same_v<U, unsigned long long>) {
    return &ScalarType<uint64_t>::info;
  } else if constexpr (Scalar<U>::kind != TypeKind::Void) {
    return &ScalarType<U>::info;
  } else if constexpr (IsArray<U> || IsVector<U> || IsDictionary<U>) {
    return &ContainerType<U>::info;
  } else if constexpr (IsDelegate<U>) {
    return &DelegateType<U>::info;
  } else if constexpr (IsTask<U>) {
    return &TaskType<U>::info;
  } else if constexpr (IsOptional<U>) {
    return &OptionalType<U>::info;
  } else {
    // What no category above claims must have a description of its own, or this line doesn't
    // compile. Just one layer of pointer was taken off, so `Foo`, `Ref<Foo>` and
    // `std::shared_ptr<Foo>` all arrive here as `Foo`.
    return &Described<U>::info;
  }
}

[[noreturn, gnu::cold]] void ThrowWrongCount();
[[noreturn, gnu::cold]] void ThrowInvalidCast(const Value& from, const TypeInfo& to);
void ThrowUnlessFits(const Value& from, const TypeInfo& to);
/// The part of the value's object that is a `type`. Throws when it isn't one.
void* PartOf(const Value& value, const TypeInfo& type);
/// The shared object seen as `type`, or none when it isn't one.
std::shared_ptr<void> SharedAs(const Value& value, const TypeInfo& type);

/// Shared pointers to all types lie in memory alike, so these serve every one of them. The compiler would otherwise
/// write the same code for each class of the table.
void ConstructShared(void* slot);
void DestroyShared(void* slot);
void LoadShared(const void* slot, const TypeInfo& type, void* object, Value& into);
/// The same for an object whose class may be derived from `type`.
void LoadObject(const void* slot, const TypeInfo& type, const std::type_info& actual, void* whole, Value& into);
void StoreShared(void* slot, const Value& from, const TypeInfo& type);

void LoadHandle(const std::shared_ptr<ObjectHandle>& handle, Value& into);
/// A value holds a delegate of any signature as a `DelegateBase`.
void LoadDelegate(const DelegateBase& source, const TypeInfo& type, Value& into);
void StoreDelegate(DelegateBase& target, const Value& from, const TypeInfo& type);
bool AreEqualDelegates(const void* a, const void* b);

// Decides whether `Load` may put the bytes into the `Value` itself. A struct of four floats, 16
// bytes with alignment 4, fits; one of five floats, 20 bytes, goes into a shared copy instead.
template <class T>
constexpr bool FitsInside = std::is_trivially_copyable_v<T> && sizeof(T) <= 16 && alignof(T) <= 8;

template <class T>
void Load(const void* slot, Value& into) {
  const T& source = *static_cast<const T*>(slot);
  using U = typename Unwrap<T>::Target;
  if constexpr (std::is_same_v<T, Value>) {
    into = source;
  } else if constexpr (std::is_same_v<T, Text>) {
    // A null text becomes none, whereas an empty text stays a text. `Store` turns none back into a
    // null text.
    if (source == nullptr) into = Value();
    else into.SetText(source);
  } else if constexpr (std::is_same_v<T, const TypeInfo*>) {
    if (!source) into = Value();
    else into.SetBits(*Entry<T>(), &source, sizeof source);
  } else if constexpr (Unwrap<T>::isShared) {
    U* object = const_cast<U*>(source.get());
    if (!object) {
      into = Value();
    } else if constexpr (std::is_polymorphic_v<U>) {
      // The object may be of a class derived from `U`. `typeid` names that class, and
      // `dynamic_cast<void*>` gives the start of the whole object, so the two belong together;
      // `object` itself may point to a base part in the middle.
      LoadObject(slot, *Entry<T>(), typeid(*object), dynamic_cast<void*>(object), into);
    } else {
      LoadShared(slot, *Entry<T>(), object, into);
    }
  } else if constexpr (Unwrap<T>::isRef) {
    LoadHandle(source.Handle(), into);
  } else if constexpr (IsArray<T>) {
    if (!source) into = Value();
    else into.SetShared(*Entry<T>(), source.Share());
  } else if constexpr (IsDelegate<T>) {
    LoadDelegate(source, *Entry<T>(), into);
  } else if constexpr (IsTask<T>) {
    // The task handle is copied into a shared object of its own, so the `Value` doesn't depend on
    // the slot.
    if (!source) into = Value();
    else into.SetShared(*Entry<T>(), MakeShared<T>(source));
  } else if constexpr (IsOptional<T>) {
    // Loads the inner value with the inner type's own rules, so the `Value` gets the entry of that
    // type and not of the optional.
    if (!source) into = Value();
    else Load<typename T::value_type>(&*source, into);
  } else {
    if constexpr (FitsInside<T>) {
      // The kind is asked as well as the size, because a small class that can be copied by bytes
      // still has to be a shared object.
      if (Entry<T>()->IsValueType()) return into.SetBits(*Entry<T>(), &source, sizeof source);
    }
    // The `Value` gets a copy: later changes to it don't reach the slot. `ReadInPlace` goes around
    // this for records and containers inside a shared object.
    into.SetShared(*Entry<T>(), MakeShared<T>(source));
  }
}

template <class T>
void Store(void* slot, const Value& from) {
  T& target = *static_cast<T*>(slot);
  if constexpr (std::is_same_v<T, Value>) {
    target = from;
  } else if constexpr (std::is_same_v<T, Text>) {
    // Takes a text or none and nothing else; numbers and other values aren't turned into text
    // here.
    if (from.IsNone()) target = nullptr;
    else if (from.Type() == Entry<T>()) target = from.HeldText();
    else ThrowInvalidCast(from, *Entry<T>());
  } else if constexpr (Unwrap<T>::isShared) {
    StoreShared(slot, from, *Entry<T>());
  } else if constexpr (Unwrap<T>::isRef) {
    // `PartOf` moves the address to the part that is a `Target`, which matters when the value
    // holds a derived object whose base lies at an offset.
    target = from.IsNone() ? nullptr : static_cast<typename Unwrap<T>::Target*>(PartOf(from, *Entry<T>()));
  } else if constexpr (IsArray<T>) {
    target = T::From(std::static_pointer_cast<typename T::Body>(SharedAs(from, *Entry<T>())));
  } else if constexpr (IsDelegate<T>) {
    StoreDelegate(target, from, *Entry<T>());
  } else if constexpr (IsTask<T> || std::is_pointer_v<T>) {
    // The value's object is itself a `T`, a task handle or a type pointer, so it is copied out of
    // there. None has no object to copy from and is handled first.
    if (from.IsNone()) target = nullptr;
    else target = *static_cast<const T*>(PartOf(from, *Entry<T>()));
  } else if constexpr (IsOptional<T>) {
    if (from.IsNone()) target = std::nullopt;
    else target = from.template As<typename T::value_type>();
  } else {
    // Copied as `Load` copies it, so the compiler writes that code once. An assignment would be more code.
    target = T(*static_cast<const T*>(PartOf(from, *Entry<T>())));
  }
}

// The lambda captures nothing and so becomes a plain function pointer, which constant data can
// hold. Null tells that the type has no `==`.
template <class T>
constexpr auto Equality() -> bool (*)(const void*, const void*) {
  if constexpr (std::equality_comparable<T>) {
    return [](const void* a, const void* b) { return *static_cast<const T*>(a) == *static_cast<const T*>(b); };
  } else {
    return nullptr;
  }
}

template <class T>
constexpr Storage MakeStorage() {
  // Shared pointers take the common construct and destroy functions. `isTrivial` stays false,
  // since copying the bytes wouldn't raise the use count.
  if constexpr (Unwrap<T>::isShared) {
    return {Entry<T>(), sizeof(T), alignof(T), &ConstructShared, &DestroyShared, &Load<T>, &Store<T>, true};
  } else {
    // Functions not named here start as null and are filled in below when the type allows them. A
    // type that can't be copied thus keeps a null `load`, which `ReadInPlace` reports as
    // `NotSupportedException`; `Write` does the same for `store`.
    Storage storage{.type = Entry<T>(),
                    .size = sizeof(T),
                    .alignment = alignof(T),
                    .destroy = [](void* slot) { static_cast<T*>(slot)->~T(); },
                    .isPointer = Unwrap<T>::isRef,
                    .isTrivial = std::is_trivially_copyable_v<T>};
    if constexpr (std::is_default_constructible_v<T>) storage.construct = [](void* slot) { new (slot) T(); };
    if constexpr (std::is_copy_constructible_v<T>) storage.load = &Load<T>;
    if constexpr (std::is_copy_assignable_v<T>) storage.store = &Store<T>;
    return storage;
  }
}

// `constinit` makes the build fail if an entry ever needed start-up code, so other static data can
// rely on the entries at any time.
template <class T>
constinit const TypeInfo ScalarType<T>::info{
    .fullName = Scalar<T>::name,
    .kind = Scalar<T>::kind,
    .value = &StorageFor<T>::value,
    .native = &typeid(T),
    .equals = Equality<T>()};

template <class T>
struct ContainerType<std::vector<T>> {
  static_assert(!std::is_same_v<T, bool>, "std::vector<bool> has no items to point to; take Array<bool>");
  using List = std::vector<T>;
  // Growing adds default items and may move the old ones, so item addresses obtained before no
  // longer hold.
  static void Resize(void* list, size_t count) { static_cast<List*>(list)->resize(count); }
  static constexpr const TypeInfo* arguments[] = {Entry<T>()};
  // The functions stand in the order of the fields of `ContainerInfo`; a new field in the middle
  // there would shift them. `at` doesn't check its index, so the caller has to stay below `count`.
  static constexpr ContainerInfo container{
      &StorageFor<T>::value,
      nullptr,
      [](const void* list) { return static_cast<const List*>(list)->size(); },
      [](void* list, size_t& cursor, const void*&) -> void* {
        // The cursor is the index of the next item. For two items it goes from 0 to 1 to 2, and
        // the third call gives null.
        return cursor < static_cast<List*>(list)->size() ? &(*static_cast<List*>(list))[cursor++] : nullptr;
      },
      [](void* list, const void*) -> void* {
        // The new item is a default value in its final place, ready to be stored to. Its address
        // holds until the list grows again.
        Resize(list, static_cast<List*>(list)->size() + 1);
        return &static_cast<List*>(list)->back();
      },
      [](void* list, size_t index) -> void* { return &(*static_cast<List*>(list))[index]; },
      &Resize,
      [](size_t count) -> std::shared_ptr<void> {
        const auto list = MakeShared<List>();
        Resize(list.get(), count);
        return list;
      }};
  static const TypeInfo info;
};
template <class T>
constinit const TypeInfo ContainerType<std::vector<T>>::info{
    .fullName = {},
    .kind = TypeKind::List,
    .value = &StorageFor<List>::value,
    .pointer = &StorageFor<std::shared_ptr<List>>::value,
    .container = &container,
    .genericArguments = arguments,
    .native = &typeid(List)};

template <class T>
struct ContainerType<Array<T>> {
  using Body = typename Array<T>::Body;  // what a Value's instance points to
  // One argument, the item type, which is what tells `Array<int32_t>` from `Array<float>` to a
  // reader of the table.
  static constexpr const TypeInfo* arguments[] = {Entry<T>()};
  // Works on the `Body` that the array refers to. `add` is null, and `resize` assigns a new
  // `Body`, so the old items are gone even when the count grows; whoever wants to keep them must
  // copy them first.
  static constexpr ContainerInfo container{
      &StorageFor<T>::value,
      nullptr,
      [](const void* array) { return static_cast<const Body*>(array)->length; },
      [](void* array, size_t& cursor, const void*&) -> void* {
        return cursor < static_cast<Body*>(array)->length ? &static_cast<Body*>(array)->Items()[cursor++] : nullptr;
      },
      nullptr,
      [](void* array, size_t index) -> void* { return &static_cast<Body*>(array)->Items()[index]; },
      [](void* array, size_t count) { *static_cast<Body*>(array) = Body(count); },
      [](size_t count) -> std::shared_ptr<void> { return MakeShared<Body>(count); }};
  static const TypeInfo info;
};
// `value` and `pointer` are the same storage, because an `Array` already is a reference to its
// shared body.
template <class T>
constinit const TypeInfo ContainerType<Array<T>>::info{
    .fullName = {},
    .kind = TypeKind::Array,
    .value = &StorageFor<Array<T>>::value,
    .pointer = &StorageFor<Array<T>>::value,
    .container = &container,
    .genericArguments = arguments,
    .native = &typeid(Array<T>)};

template <class K, class V>
struct ContainerType<Dictionary<K, V>> {
  using Table = Dictionary<K, V>;
  static constexpr const TypeInfo* arguments[] = {Entry<K>(), Entry<V>()};
  static constexpr ContainerInfo container{
      &StorageFor<V>::value,
      &StorageFor<K>::value,
      [](const void* table) { return static_cast<const Table*>(table)->Count(); },
      [](void* table, size_t& cursor, const void*& key) -> void* {
        // `Next` moves the cursor on. At the end `key` is left as it was, so it may be read only
        // after a result that isn't null.
        auto* entry = static_cast<Table*>(table)->Next(cursor);
        if (!entry) return nullptr;
        key = &entry->key;
        return &entry->value;
      },
      [](void* table, const void* key) -> void* {
        // `[]` makes the entry if the key is new. The assignment after it clears what an existing
        // key had, so the caller gets a default value in both cases.
        V& value = (*static_cast<Table*>(table))[*static_cast<const K*>(key)];
        value = V();
        return &value;
      },
      nullptr,
      nullptr,
      [](size_t) -> std::shared_ptr<void> { return MakeShared<Table>(); },
      [](void* table, const void* key) -> void* {
        return static_cast<Table*>(table)->Find(*static_cast<const K*>(key));
      },
      [](void* table, const void* key) { return static_cast<Table*>(table)->Remove(*static_cast<const K*>(key)); }};
  static const TypeInfo info;
};
template <class K, class V>
constinit const TypeInfo ContainerType<Dictionary<K, V>>::info{
    .fullName = {},
    .kind = TypeKind::Dictionary,
    .value = &StorageFor<Table>::value,
    .pointer = &StorageFor<std::shared_ptr<Table>>::value,
    .container = &container,
    .genericArguments = arguments,
    .native = &typeid(Table)};

/// As in C#, a value in a `Value` is no longer a nullable one, so these only say what a slot can hold.
template <class T>
struct OptionalType<std::optional<T>> {
  static constexpr const TypeInfo* arguments[] = {Entry<T>()};
  static const TypeInfo info;
};
// Kind `Object` lets `Accepts` say yes to any type. The real check happens in `Store`, which asks
// the value for the inner type; that type stands in `genericArguments`.
template <class T>
constinit const TypeInfo OptionalType<std::optional<T>>::info{
    .fullName = "System.Nullable`1",
    .kind = TypeKind::Object,
    .value = &StorageFor<std::optional<T>>::value,
    .genericArguments = arguments,
    .native = &typeid(std::optional<T>)};

template <class R, class... A>
struct DelegateType<Delegate<R(A...)>> {
  using Type = Delegate<R(A...)>;
  static constexpr const Storage* ResultStorage() {
    if constexpr (std::is_void_v<R>) return nullptr;
    else return &StorageFor<Stored<R>>::value;
  }
  // Describes `Stored<A>` and not `A`, since a parameter may be a reference and a slot can't hold
  // one.
  static constexpr std::array<const Storage*, sizeof...(A)> parameters{&StorageFor<Stored<A>>::value...};
  static Value Invoke(const void* target, std::span<const Value> arguments) {
    // Has to come before the conversion, because indexing a span isn't checked.
    if (arguments.size() != sizeof...(A)) ThrowWrongCount();
    return [&]<size_t... I>(std::index_sequence<I...>) -> Value {
      // The tuple owns the converted arguments for the length of the call, so that reference
      // parameters have something to bind to. Parameters taken by value are moved out of it.
      std::tuple<Stored<A>...> converted{arguments[I].template As<Stored<A>>()...};
      // Calls through a copy, so the call doesn't depend on the delegate at `target`, which the
      // called function might replace.
      const DelegateBase held = *static_cast<const DelegateBase*>(target);
      if constexpr (std::is_void_v<R>) {
        Type::Call(held, std::forward<A>(std::get<I>(converted))...);
        return {};
      } else {
        return Type::Call(held, std::forward<A>(std::get<I>(converted))...);
      }
    }(std::index_sequence_for<A...>());
  }

  // The way opposite to `Invoke`: a typed call comes in, each argument is loaded into a `Value`,
  // and the result of `function` is converted back to `R`.
  struct Adapted final : Type::Target {
    explicit Adapted(const AnyFunction& f) : function(f) {}
    R Call(A... arguments) override {
      std::array<Value, sizeof...(A)> values;
      size_t i = 0;
      (StorageFor<Stored<A>>::value.load(&static_cast<const Stored<A>&>(arguments), values[i++]), ...);
      if constexpr (std::is_void_v<R>) function(values);
      else return function(values).template As<Stored<R>>();
    }
    bool Equals(const DelegateTarget& other) const override {
      // Another kind of target, or an adapter of another signature, gives null and counts as
      // unequal. Otherwise the wrapped functions decide, so two delegates made separately from
      // equal functions are equal.
      auto* same = dynamic_cast<const Adapted*>(&other);
      return same && same->function == function;
    }
    const void* Identity() const override { return function.Identity(); }
    bool IsAlive() const override { return function.IsAlive(); }
    AnyFunction function;
  };
  static Value Make(const AnyFunction& function) { return Type(MakeShared<Adapted>(function)); }
  static const AnyFunction* MadeFrom(const void* target) {
    // Null for a delegate that is empty or calls C++ code directly. The result points into the
    // target, so it holds no longer than that target lives.
    auto* adapted = dynamic_cast<const Adapted*>(static_cast<const DelegateBase*>(target)->GetTarget().get());
    return adapted ? &adapted->function : nullptr;
  }

  static constexpr DelegateInfo delegate{ResultStorage(), parameters, &Invoke, &Make, &MadeFrom, &Type::ChainOf};
  static const TypeInfo info;
};
// One comparison function serves all signatures, as each delegate can be seen as a `DelegateBase`.
template <class R, class... A>
constinit const TypeInfo DelegateType<Delegate<R(A...)>>::info{
    .fullName = {},
    .kind = TypeKind::Delegate,
    .value = &StorageFor<Type>::value,
    .delegate = &delegate,
    .native = &typeid(Type),
    .equals = &AreEqualDelegates};

}  // namespace Detail

template <class T>
constinit const Storage StorageFor<T>::value = Detail::MakeStorage<T>();

/// The entry of `T`; for pointers and references, of what they lead to. Not for constant expressions in headers: an
/// entry must not be needed before it is written.
template <class T>
const TypeInfo& TypeOf() {
  return *Detail::Entry<T>();
}
template <class T>
const Storage& StorageOf() {
  return StorageFor<T>::value;
}

inline void Value::SetText(Text text) { Hold(TypeOf<Text>(), std::move(text), Holding::Text); }

template <class T>
bool Value::Is() const {
  // None is of no type, so even `Is<Value>()` is false for it.
  if (IsNone()) return false;
  if constexpr (std::is_same_v<T, Value>) return true;
  const TypeInfo* type = Detail::Entry<T>();
  // Pointers also match derived objects, plain types don't: for a `Dog` derived from `Animal`,
  // `Is<std::shared_ptr<Animal>>()` is true and `Is<Animal>()` false.
  return type == Type() || ((Detail::Unwrap<T>::isShared || Detail::Unwrap<T>::isRef) && type->Accepts(*Type()));
}

}  // namespace Engine
