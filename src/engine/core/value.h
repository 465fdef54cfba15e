#pragma once

#include <cstring>
#include <memory>
#include <type_traits>

#include "engine/core/exception.h"
#include "engine/core/ref.h"
#include "engine/core/text.h"
#include "engine/core/type_info.h"

namespace Engine {

template <class T>
struct StorageFor;
template <class T>
struct HasEntry;

/// The type as which the table knows a C++ type: without references, and `Text` for all kinds of text.
template <class T>
using Stored = std::conditional_t<std::is_convertible_v<std::decay_t<T>, std::string_view> &&
                                      !std::is_same_v<std::decay_t<T>, std::nullptr_t>,
                                  Text, std::decay_t<T>>;

/// Any value with its exact type: what C# calls *object*.
///
///     Value a = 5, b = 5LL, c = "five", d = std::make_shared<SubAppEntry>();
///     a.Is<int>()        // true; a.Is<int64_t>() is false: kinds are exact
///     d.As<std::shared_ptr<SubAppEntry>>()->name
///
/// Scalars, texts and small structs lie inside; everything else is shared, never copied. An engine object reads
/// as none once it is destroyed.
class Value {
 public:
  Value() noexcept = default;
  Value(std::nullptr_t) noexcept {}
  template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Value> && HasEntry<Stored<T>>::value)
  Value(T&& value) {
    const Stored<T>& stored = value;
    StorageFor<Stored<T>>::value.load(&stored, *this);
  }

  Value(const Value& other) { CopyFrom(other); }
  Value(Value&& other) noexcept { TakeFrom(other); }
  Value& operator=(const Value& other) {
    if (this != &other) Value(other).Swap(*this);
    return *this;
  }
  Value& operator=(Value&& other) noexcept {
    Value(std::move(other)).Swap(*this);  // `other` may lie in what this one holds
    return *this;
  }
  ~Value() { Clear(); }

  bool IsNone() const noexcept { return _tagged == 0 || (Held() == Holding::Handle && !Instance()); }
  explicit operator bool() const noexcept { return !IsNone(); }
  const TypeInfo* Type() const noexcept { return reinterpret_cast<const TypeInfo*>(_tagged & ~uintptr_t{3}); }

  /// Whether the value is a `T`. A scalar, text or struct must have exactly this type; an object may be of a derived
  /// class.
  template <class T>
  bool Is() const;
  /// The value as a `T`. Throws `InvalidCastException` when it isn't one. None gives an empty reference or text, and
  /// throws for value types.
  template <class T>
  T As() const {
    T result{};
    StorageFor<T>::value.store(&result, *this);
    return result;
  }
  template <class T>
  T Or(T fallback) const {
    return Is<T>() ? As<T>() : fallback;
  }

  /// The object, struct or container itself, as its `Type()` describes it; null for none.
  void* Instance() const noexcept {
    void* payload = const_cast<Payload*>(&_bits);
    if (!_tagged) return nullptr;
    if (Held() == Holding::Handle) return HandledObject();
    return Held() == Holding::Shared ? static_cast<std::shared_ptr<void>*>(payload)->get() : payload;
  }

  /// Compares scalars, texts and structs by their content. Objects are equal only when they are the same.
  friend bool operator==(const Value& a, const Value& b) { return a.Equals(b); }
  friend bool operator==(const Value& a, std::nullptr_t) { return a.IsNone(); }
  size_t Hash() const;
  /// The value as text: a number, "True" or "False", the name of an enumeration's member or the full text of an error.
  /// For other values it is the type's name, and for none it is absent.
  Text ToText() const;

  void Swap(Value& other) noexcept {
    std::swap(_tagged, other._tagged);
    std::swap(_bits, other._bits);
  }

  // For the table's storages.
  void SetBits(const TypeInfo& type, const void* source, size_t size) {  ///< At most 16 bytes, trivially copyable.
    Payload bits{};
    std::memcpy(&bits, source, size);
    Clear();
    _bits = bits;
    _tagged = reinterpret_cast<uintptr_t>(&type);
  }
  void SetText(Text text);
  /// `object` points to what `type` describes.
  void SetShared(const TypeInfo& type, std::shared_ptr<void> object) { Hold(type, std::move(object), Holding::Shared); }
  void SetHandle(const TypeInfo& type, std::shared_ptr<ObjectHandle> handle) {
    Hold(type, std::move(handle), Holding::Handle);
  }
  std::shared_ptr<void> Shared() const;  ///< Keeps the object in memory; empty for what lies inside.
  const Text& HeldText() const noexcept { return *reinterpret_cast<const Text*>(&_bits); }

 private:
  enum class Holding : uintptr_t { Bits, Text, Shared, Handle };
  struct Payload {
    uint64_t words[2];
  };

  Holding Held() const noexcept { return static_cast<Holding>(_tagged & 3); }
  template <class T>
  void Hold(const TypeInfo& type, T held, Holding how) {
    static_assert(sizeof(T) <= sizeof(Payload) && alignof(T) <= alignof(Payload));
    Clear();
    new (&_bits) T(std::move(held));
    _tagged = reinterpret_cast<uintptr_t>(&type) | static_cast<uintptr_t>(how);
  }
  void* HandledObject() const noexcept;
  bool Equals(const Value& other) const;
  void CopyFrom(const Value& other);
  void TakeFrom(Value& other) noexcept {
    _tagged = other._tagged;
    _bits = other._bits;
    other._tagged = 0;
  }
  void Clear() noexcept {
    if (_tagged & 3) Destroy();
    _tagged = 0;
  }
  void Destroy() noexcept;

  uintptr_t _tagged = 0;  // the type's address; how it is held in the two low bits
  alignas(8) Payload _bits;
};

}  // namespace Engine

#include "engine/core/type_of.h"
