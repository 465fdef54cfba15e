#pragma once

#include <array>
#include <utility>

#include "engine/hot/heap/bits.h"
#include "engine/hot/heap/reservation.h"

namespace Engine::Hot {

/// The memory of a heap, which knows nothing of objects: one range of addresses, cut into pages. A page holds cells of
/// one size, or is a part of one large cell. Which cells are in use and which are marked stands beside the pages, so any
/// address leads to its cell in a few operations, and sweeping touches no cell.
///
/// Each size has a *run* of free cells in a row, which is zeroed and counted as a whole and given out by a moving pointer.
class Space {
 public:
  static constexpr size_t kPageSize = 1 << 14;
  static constexpr size_t kSmallestCell = 16;
  static constexpr size_t kLargestSmallCell = kPageSize / 2;

  /// Room for `bytes` in cells, however they are scattered within reason. No run has more than `longestRun` cells.
  Space(size_t bytes, size_t longestRun);
  ~Space();

  /// A zeroed cell, or null when that takes more than moving a pointer.
  std::byte* TryAllocate(size_t size) {
    if (size > kLargestSmallCell) return nullptr;
    Run& run = _runs[kSizeClasses[(size + 7) / 8]];
    if (run.next == run.end) return nullptr;
    return std::exchange(run.next, run.next + run.cellSize);
  }
  std::byte* Allocate(size_t size);  ///< Call this after `TryAllocate` has failed. Null when there is no room.

  /// Marks the cell around any address, if there is one in use.
  void MarkAround(const void* address) {
    const auto [page, cell] = Locate(address);
    if (page && Bits::Get(page->used, cell)) Mark(*page, cell, AddressOf(*page, cell));
  }
  /// Marks a cell in use, which is given by its beginning; null means nothing.
  void Mark(void* cell) {
    if (!Contains(cell)) return;
    Page& page = _pages[OffsetOf(cell) / kPageSize];
    Mark(page, CellAt(page, cell), cell);
  }
  /// Gives each marked cell once; null when there is none left for now. Cells of the same page come together, because
  /// each jump to a far place in memory takes longer than all the rest of the work.
  void* TakeMarked() { return _nearCount || ReadOn() ? _near[--_nearCount] : nullptr; }
  bool HasMarked() const { return _nearCount || _firstWaiting || (_reading && _reading->waitingWords); }
  bool IsMarked(const void* address) const {
    const auto [page, cell] = Locate(address);
    return page && Bits::Get(page->marked, cell);
  }
  bool Contains(const void* address) const { return OffsetOf(address) < _pageCount * kPageSize; }

  /// Keeps the memory for those who use a cell for longer than the space lasts. When the space ends, only pages with
  /// marked cells stay.
  const std::shared_ptr<void>& ShareMemory() const { return _memory.Share(); }

  /// For tables beside the space: each cell has a number of its own, below `MostCells`.
  size_t NumberOf(const void* cell) const { return OffsetOf(cell) / kSmallestCell; }
  size_t MostCells() const { return _mostPages * (kPageSize / kSmallestCell); }

  /// The same for words, which references take.
  size_t WordOf(const void* place) const { return OffsetOf(place) / sizeof(void*); }
  size_t MostWords() const { return _mostPages * (kPageSize / sizeof(void*)); }
  /// The beginning of the cell around an address that the space contains.
  std::byte* CellAround(const void* address) const {
    const auto [page, cell] = Locate(address);
    return AddressOf(*page, cell);
  }

  void BeginMarking();  ///< From here until sweeping begins, new cells are marked.
  void BeginSweeping();
  /// Frees unmarked cells and forgets the marks while `credit` lasts; true once all is swept. What has been free since
  /// the sweep before goes back to the system.
  bool Sweep(ptrdiff_t& credit);

  /// These two count runs as a whole.
  size_t Bytes() const { return _bytes; }
  size_t BytesEver() const { return _bytesEver; }
  size_t ExactBytes() const;
  size_t CellsEver() const;

  /// Whether marks, free lists and counts agree, as they have to between two cycles.
  bool IsInOrder() const;

 private:
  static constexpr size_t kWords = Bits::WordsFor(kPageSize / kSmallestCell);
  static constexpr size_t kSizeClassCount = 40;
  static const std::array<uint8_t, kLargestSmallCell / 8 + 1> kSizeClasses;  ///< By the size in words.

  struct Page {
    uint32_t reciprocal;  ///< 1 / `cellSize`, times 2^32; 0 for a large cell.
    uint32_t back;        ///< How far it is to the page where a large cell begins.
    size_t cellSize;      ///< 0 unless a cell begins here.
    Page* nextWithRoom;
    uint32_t sweep;  ///< The last that it needs: a page that is taken during a sweep has no marks.
    uint16_t cells;
    bool isDirty;           ///< Its memory isn't fresh from the system.
    uint16_t waitingWords;  ///< A bit for each word of `waiting` that isn't zero.
    Page* nextWaiting;
    uint64_t used[kWords], marked[kWords];
    uint64_t waiting[kWords];  ///< Marked cells that `TakeMarked` has yet to give.
  };
  struct Run {
    std::byte *next = nullptr, *end = nullptr;
    size_t cellSize = 0;
    Page* withRoom = nullptr;  ///< A list; the run lies in the first.
  };
  struct Place {
    Page* page;
    size_t cell;
  };

  size_t OffsetOf(const void* address) const {
    return reinterpret_cast<uintptr_t>(address) - reinterpret_cast<uintptr_t>(_memory.Data());
  }
  Place Locate(const void* address) const {
    if (!Contains(address)) return {};
    Page* page = &_pages[OffsetOf(address) / kPageSize];
    if (page->back) [[unlikely]]
      return {page - page->back, 0};
    return {page, CellAt(*page, address)};
  }
  size_t CellAt(const Page& page, const void* address) const {
    return OffsetOf(address) % kPageSize * page.reciprocal >> 32;
  }
  size_t IndexOf(const Page& page) const { return &page - _pages.Data(); }
  std::byte* AddressOf(const Page& page, size_t cell) const {
    return &_memory[IndexOf(page) * kPageSize + cell * page.cellSize];
  }

  void Mark(Page& page, size_t cell, void* address) {
    const size_t word = cell / 64;
    const uint64_t bit = uint64_t{1} << cell % 64;
    if (page.marked[word] & bit) return;
    page.marked[word] |= bit;
    if (&page != _reading && !HasMarked()) _reading = &page;
    if (&page == _reading) {
      // The cells around were made at the same time, and are likely to be next.
      for (ptrdiff_t distance : {-128, 128}) __builtin_prefetch(static_cast<std::byte*>(address) + distance);
      return TakeSoon(address);
    }
    if (!page.waitingWords) _lastWaiting = (_lastWaiting ? _lastWaiting->nextWaiting : _firstWaiting) = &page;
    page.waitingWords |= 1 << word;
    page.waiting[word] |= bit;
  }
  void TakeSoon(void* cell) {
    __builtin_prefetch(cell);
    _near[_nearCount++] = cell;
  }
  bool ReadOn();

  std::byte* AllocateLarge(size_t size);
  bool Refill(Run& run);
  void Use(Page& page, size_t first, size_t end);
  void MarkRest(const Run& run, bool isMarked);
  Page* TakePages(size_t count, size_t cellSize);
  void FreePages(Page& first, size_t count);
  size_t SweepPage(Page& page);
  size_t GiveBackFrom(size_t index);

  std::array<Run, kSizeClassCount> _runs;
  const size_t _mostPages;
  const size_t _longestRun;
  Reservation<std::byte> _memory;
  Reservation<Page> _pages;
  Reservation<uint64_t> _taken;  ///< A bit for each page.
  size_t _pageCount = 0;         ///< None beyond has ever been taken.
  size_t _firstFree = 0;         ///< None before it is free.

  Page *_firstWaiting = nullptr, *_lastWaiting = nullptr;  ///< A queue of the pages with marked cells to give.
  Page* _reading = nullptr;                                ///< The page whose marked cells `TakeMarked` gives.
  std::array<void*, kPageSize / kSmallestCell> _near;      ///< Those of them that come next, the last one first.
  size_t _nearCount = 0;

  bool _marksNewCells = false;
  uint32_t _sweep = 0;
  size_t _nextToSweep = 0;
  size_t _bytes = 0, _bytesEver = 0, _cellsEver = 0;
};

}  // namespace Engine::Hot
