#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <ranges>
#include <span>
#include <vector>

#include "engine/core/exception.h"

namespace Engine {

/// Hears of an array whose items somebody else has copies of, on whatever thread that happens. It ends with the array.
class ArrayObserver {
 public:
  virtual ~ArrayObserver() = default;
  virtual void OnChange() = 0;  ///< An item was replaced.
};

/// What all copies of one array share. Once hot code has seen an array of plain data, its items lie in that domain's
/// heap, so both sides read and write the same ones. Of other items it has copies of its own kind.
struct ArrayBody {
  size_t length;
  void* items;
  std::shared_ptr<void> owner;                        ///< Keeps the items in memory.
  std::shared_ptr<ArrayObserver> observer = nullptr;  ///< Needed only for items that aren't plain data.

  void NoteChange() const {
    if (observer) observer->OnChange();
  }
};

/// A fixed number of items, which C# calls `T[]`. All copies of an array share the same items. An array can also be
/// none.
///
///     Bytes data = Files::ReadAll(path);
///     for (uint8_t byte : data) ...
///
/// Plain data is written in place. Other items are constant, and `Set` replaces them, so that hot code learns of it:
///
///     names.Set(0, "rope");
template <class T>
class Array {
 public:
  Array() noexcept = default;
  Array(std::nullptr_t) noexcept {}
  explicit Array(size_t length) : _body(std::make_shared<Body>(length)) {}
  Array(std::initializer_list<T> items) : Array(std::span(items)) {}
  template <std::ranges::forward_range Items>
    requires(!std::same_as<std::remove_cvref_t<Items>, Array> &&
             std::convertible_to<std::ranges::range_reference_t<Items>, T>)
  explicit Array(Items&& items) : Array(static_cast<size_t>(std::ranges::distance(items))) {
    std::ranges::copy(items, _body->Items());
  }

  size_t Length() const { return Get().length; }
  auto& operator[](size_t index) const { return *Offered(&At(index)); }
  void Set(size_t index, T item) const {
    At(index) = std::move(item);
    _body->NoteChange();
  }
  auto* Data() const noexcept { return Offered(_body ? _body->Items() : nullptr); }
  auto Span() const noexcept { return std::span(Data(), _body ? _body->length : 0); }
  auto* begin() const noexcept { return Data(); }
  auto* end() const noexcept { return Data() + (_body ? _body->length : 0); }

  explicit operator bool() const noexcept { return _body != nullptr; }
  /// Whether both are copies of the same array.
  friend bool operator==(const Array& a, const Array& b) noexcept { return a._body == b._body; }
  friend bool operator==(const Array& a, std::nullptr_t) noexcept { return !a._body; }

  struct Body : ArrayBody {
    explicit Body(size_t count) : Body(count, std::make_shared<T[]>(count)) {}
    Body(size_t count, std::shared_ptr<T[]> made) : ArrayBody{count, made.get(), std::move(made)} {}
    T* Items() const noexcept { return static_cast<T*>(items); }
  };
  const std::shared_ptr<Body>& Share() const noexcept { return _body; }
  static Array From(std::shared_ptr<Body> body) {
    Array array;
    array._body = std::move(body);
    return array;
  }

 private:
  Body& Get() const {
    if (!_body) ThrowEmptyPointer();
    return *_body;
  }
  T& At(size_t index) const {
    Body& body = Get();
    if (index >= body.length) ThrowIndexOutOfRange();
    return body.Items()[index];
  }
  static auto* Offered(T* items) noexcept {
    if constexpr (std::is_trivially_copyable_v<T>) return items;
    else return static_cast<const T*>(items);
  }
  std::shared_ptr<Body> _body;
};

using Bytes = Array<uint8_t>;

inline Bytes BytesOf(std::string_view text) {
  return Bytes(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}
inline std::string_view ViewOf(const Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.Data()), bytes.Span().size()};
}

}  // namespace Engine
