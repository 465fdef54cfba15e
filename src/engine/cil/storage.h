#pragma once

#include <memory>
#include <memory_resource>
#include <span>

#include "engine/cil/cursor.h"

namespace Engine::Cil {

/// The memory of one image, which goes all at once, and the allowance for reading it.
///
/// Rows may share names, signatures and code, so a small file can describe something vast. Whatever is made or scanned
/// is therefore counted here. The limit is in proportion to the file's size, and far above what the output of any
/// compiler needs.
class Storage {
 public:
  explicit Storage(size_t fileSize);

  void Spend(size_t bytes) {
    if (bytes > _allowance) Fail("The assembly describes far more than it holds.");
    _allowance -= bytes;
  }

  template <class T>
  std::span<T> NewArray(size_t count) {
    static_assert(std::is_trivially_destructible_v<T>);
    if (count == 0) return {};
    Spend(count * sizeof(T));
    T* first = static_cast<T*>(_memory.allocate(count * sizeof(T), alignof(T)));
    std::uninitialized_value_construct_n(first, count);
    return {first, count};
  }
  template <class T>
  const T* New(const T& value) {
    return &(NewArray<T>(1)[0] = value);
  }

  /// The two with `separator` between them, unless the first is empty.
  std::string_view Join(std::string_view first, char separator, std::string_view second) {
    if (first.empty()) return second;
    std::span<char> joined = NewArray<char>(first.size() + 1 + second.size());
    first.copy(joined.data(), first.size());
    joined[first.size()] = separator;
    second.copy(joined.data() + first.size() + 1, second.size());
    return {joined.data(), joined.size()};
  }

  std::pmr::memory_resource* Resource() { return &_memory; }

 private:
  std::pmr::monotonic_buffer_resource _memory;
  size_t _allowance;
};

}  // namespace Engine::Cil
