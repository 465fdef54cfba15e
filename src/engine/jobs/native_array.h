#pragma once

#include <algorithm>
#include <cstring>
#include <limits>
#include <memory>
#include <new>
#include <span>
#include <type_traits>

#include "engine/core/exception.h"
#include "engine/core/reflect.h"

namespace Engine {

/// How long an array is meant to live: for one call, for one frame, or until its owner disposes it. This only informs
/// readers of the code: the memory is always freed by `Dispose`, or else with the last copy of the array.
enum class Allocator : int32_t { None, Temporary, Frame, Lasting };

/// What a new array holds.
enum class NativeContents : int32_t { Uninitialized, Zeroed };

/// Plain values in one block of memory, for jobs and for the GPU. All copies share the block, and disposing one of them
/// frees it for all. The block's address is a multiple of 64 bytes.
///
///     NativeArray<Vector3> points(count, Allocator::Lasting);
///     Jobs::ScheduleEach(points.Length(), 64, [to = points.Data()](int32_t i) { to[i].y += 1; }).Complete();
///     points.Dispose();
template <class T>
class NativeArray {
  static_assert(std::is_trivially_copyable_v<T>);

 public:
  NativeArray() noexcept = default;
  explicit NativeArray(int32_t length, Allocator = Allocator::Lasting, NativeContents contents = NativeContents::Zeroed)
      : _block(std::make_shared<Block>(Allocate(length), length)) {
    if (contents == NativeContents::Zeroed) Clear();
  }
  explicit NativeArray(std::span<const T> items, Allocator allocator = Allocator::Lasting)
      : NativeArray(static_cast<int32_t>(items.size()), allocator, NativeContents::Uninitialized) {
    CopyFrom(items);
  }

  bool IsCreated() const noexcept { return _block && _block->items; }
  void Dispose() {
    if (_block) *_block = {};
    _block = nullptr;
  }

  int32_t Length() const noexcept { return _block ? _block->length : 0; }
  T* Data() const noexcept { return _block ? _block->items.get() : nullptr; }
  std::span<T> Span() const noexcept { return {Data(), static_cast<size_t>(Length())}; }
  T* begin() const noexcept { return Data(); }
  T* end() const noexcept { return Data() + Length(); }
  T& operator[](int32_t index) const {
    if (index < 0 || index >= Length()) ThrowIndexOutOfRange();
    return Data()[index];
  }
  /// A part of the same memory, which jobs read and write without checks.
  std::span<T> Slice(int32_t start, int32_t length) const {
    if (start < 0 || length < 0 || length > Length() - start) throw ArgumentOutOfRangeException("length");
    return Span().subspan(static_cast<size_t>(start), static_cast<size_t>(length));
  }

  void Clear() const {
    if (Length() > 0) std::memset(static_cast<void*>(Data()), 0, Span().size_bytes());
  }
  void CopyFrom(std::span<const T> items, int32_t start = 0) const {
    if (items.size() > static_cast<size_t>(Length())) throw ArgumentOutOfRangeException("items");
    std::ranges::copy(items, Slice(start, static_cast<int32_t>(items.size())).begin());
  }
  /// Changes the length for all copies. Items that still fit are kept, and new ones are zero.
  void Resize(int32_t length) {
    if (!_block) _block = std::make_shared<Block>();
    Block grown{Allocate(length), length};
    const int32_t kept = std::min(length, _block->length);
    std::copy_n(_block->items.get(), kept, grown.items.get());
    std::memset(static_cast<void*>(grown.items.get() + kept), 0, sizeof(T) * static_cast<size_t>(length - kept));
    *_block = std::move(grown);
  }

 private:
  static constexpr std::align_val_t kAlignment{std::max<size_t>(64, alignof(T))};
  struct Free {
    void operator()(T* items) const { ::operator delete(items, kAlignment); }
  };
  using Items = std::unique_ptr<T[], Free>;
  struct Block {
    Items items;
    int32_t length = 0;
  };

  static Items Allocate(int32_t length) {
    if (length < 0) throw ArgumentOutOfRangeException("length");
    return Items(static_cast<T*>(::operator new(sizeof(T) * static_cast<size_t>(length), kAlignment)));
  }

  std::shared_ptr<Block> _block;
};

}  // namespace Engine
