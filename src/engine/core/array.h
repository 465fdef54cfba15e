#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

#include "engine/core/exception.h"

namespace Engine {

/// What all copies of one array share. Once hot code has seen an array of plain data, its items lie in that domain's
/// heap, so both sides read and write the same ones.
struct ArrayBody {
  size_t length;
  void* items;
  std::shared_ptr<void> owner;  ///< Keeps the items in memory.
};

/// A fixed number of items, which C# calls `T[]`. All copies of an array share the same items. An array can also be
/// none.
///
///     Bytes data = Files::ReadAll(path);
///     for (uint8_t byte : data) ...
template <class T>
class Array {
 public:
  Array() noexcept = default;
  Array(std::nullptr_t) noexcept {}
  explicit Array(size_t length) : _body(std::make_shared<Body>(length)) {}
  Array(std::initializer_list<T> items) : Array(items.size()) { std::copy(items.begin(), items.end(), begin()); }
  explicit Array(std::span<const T> items) : Array(items.size()) { std::copy(items.begin(), items.end(), begin()); }

  size_t Length() const { return Get().length; }
  T& operator[](size_t index) const {
    Body& body = Get();
    if (index >= body.length) throw IndexOutOfRangeException();
    return body.Items()[index];
  }
  T* Data() const noexcept { return _body ? _body->Items() : nullptr; }
  std::span<T> Span() const noexcept { return {Data(), _body ? _body->length : 0}; }
  T* begin() const noexcept { return Data(); }
  T* end() const noexcept { return Data() + (_body ? _body->length : 0); }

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
    if (!_body) throw NullReferenceException();
    return *_body;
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
