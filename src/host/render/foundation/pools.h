#pragma once

#include <cstring>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/exception.h"
#include "engine/math/vector.h"

/// Lists and arrays that are used again, so that a frame allocates nothing, and small conversions. For the thread that
/// draws.
namespace Vesko {

/// Lends lists: take one, use it, give it back.
template <class T>
class ListPool {
 public:
  using List = std::shared_ptr<std::vector<T>>;
  static List Get() {
    if (Free().empty()) return std::make_shared<std::vector<T>>();
    List list = std::move(Free().back());
    Free().pop_back();
    return list;
  }
  static void Release(List list) {
    if (!list) throw Engine::ArgumentNullException("list");
    list->clear();
    Free().push_back(std::move(list));
  }

 private:
  static std::vector<List>& Free() {
    static auto& lists = *new std::vector<List>();
    return lists;
  }
};

/// Lends arrays of exactly the wanted length. They hold what they held when they were given back.
template <class T>
class ArrayStack {
 public:
  static ArrayStack& Global() {
    static auto& global = *new ArrayStack();
    return global;
  }
  Engine::Array<T> Get(size_t length) {
    auto& free = _free[length];
    if (free.empty()) return Engine::Array<T>(length);
    Engine::Array<T> array = std::move(free.back());
    free.pop_back();
    return array;
  }
  void Release(Engine::Array<T> array) {
    if (!array) throw Engine::ArgumentNullException("array");
    const size_t length = array.Length();
    _free[length].push_back(std::move(array));
  }
  void Clear() { _free.clear(); }

 private:
  std::unordered_map<size_t, std::vector<Engine::Array<T>>> _free;
};

struct CollectionsUtils {
  /// Writes values as floats, from `index` on, and returns how many floats that were.
  template <class T>
  static int32_t Copy(std::span<const T> values, std::span<float> to, int32_t index) {
    return CopyBytes(values, to, index);
  }
  template <class T>
  static int32_t Copy(const T& value, std::span<float> to, int32_t index) {
    return CopyBytes(std::span(&value, 1), to, index);
  }
  /// Writes values as vectors. Their size has to be a multiple of a vector's.
  template <class T>
  static int32_t Copy(std::span<const T> values, std::span<Engine::Vector4> to, int32_t index) {
    if (sizeof(T) % sizeof(Engine::Vector4) != 0) throw Engine::InvalidCastException();
    return CopyBytes(values, to, index);
  }
  template <class T>
  static int32_t Copy(const T& value, std::span<Engine::Vector4> to, int32_t index) {
    return Copy(std::span(&value, 1), to, index);
  }

  /// Removes an item and puts the last one in its place.
  template <class T>
  static void RemoveUnorder(std::vector<T>& list, int32_t index) {
    list.at(static_cast<size_t>(index)) = std::move(list.back());
    list.pop_back();
  }
  /// The same for an array, which keeps its length and gets `empty` at its end.
  template <class T>
  static void RemoveUnorder(std::span<T> array, int32_t index, T empty) {
    if (index < 0 || static_cast<size_t>(index) >= array.size()) throw Engine::IndexOutOfRangeException();
    array[static_cast<size_t>(index)] = std::exchange(array.back(), std::move(empty));
  }

 private:
  template <class T, class To>
  static int32_t CopyBytes(std::span<const T> values, std::span<To> to, int32_t index) {
    const size_t count = values.size_bytes() / sizeof(To);
    if (index < 0 || static_cast<size_t>(index) + count > to.size()) throw Engine::IndexOutOfRangeException();
    std::memcpy(&to[static_cast<size_t>(index)], values.data(), count * sizeof(To));
    return static_cast<int32_t>(count);
  }
};

struct CodeUtils {
  /// The cell of a grid with this number, counted along x first, then y, then z.
  static Engine::Vector3Int IndexMapping(int32_t index, const Engine::Vector3Int& dimensions);
  static int32_t IndexMapping(const Engine::Vector3Int& cell, const Engine::Vector3Int& dimensions);
  static constexpr uint32_t BitInverse(uint32_t x) { return __builtin_bswap32(x); }  ///< Turns the order of the bytes.
  static constexpr uint16_t BitInverse(uint16_t x) { return __builtin_bswap16(x); }
  /// The same bytes as another type of the same size.
  template <class R, class T>
  static R Convert(const T& value) {
    static_assert(sizeof(R) == sizeof(T) && std::is_trivially_copyable_v<R> && std::is_trivially_copyable_v<T>);
    R result;
    std::memcpy(&result, &value, sizeof(R));
    return result;
  }
};

}  // namespace Vesko
