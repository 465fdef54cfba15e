/*
 * Hands out zeroed cells and takes back those that marking didn't reach. Allocate finds a new run
 * through Refill, in a page with room or a newly taken one, while large cells get pages of their
 * own from TakePages. A cycle calls BeginMarking, then BeginSweeping, then Sweep until it gives
 * true; sweeping compares the bits of used and marked cells and builds the lists of pages with
 * room anew. Allocation may go on between these calls, so new cells and pages are kept from being
 * swept.
 */
#include "engine/hot/heap/space.h"

#include <cstring>

#include <sanitizer/asan_interface.h>
#include <unistd.h>

namespace Engine::Hot {
namespace {

/// The larger ones are what fills a page best.
constexpr uint16_t kCellSizes[] = {
    16,  24,  32,  40,  48,  56,  64,  72,  80,  88,  96,   104,  112,  120,  128,  144,  160,  176,  192,  224,
    256, 288, 336, 384, 448, 528, 608, 704, 816, 960, 1088, 1256, 1488, 1816, 2048, 2336, 2728, 4096, 5456, 8192};

/// What sweeping costs, in the collector's units.
constexpr ptrdiff_t kPageCost = 128, kLargePageCost = 16, kGivingBackCost = 1024;
constexpr size_t kMostPagesGivenBack = 64;
constexpr size_t kPagesKept = 256;

/// The system takes back only whole pages of its own, and on some devices they are larger than the heap's.
bool CanGiveBack() {
  static const bool can = sysconf(_SC_PAGE_SIZE) <= static_cast<long>(Space::kPageSize);
  return can;
}

constexpr size_t PagesFor(size_t bytes) { return (bytes + Space::kPageSize - 1) / Space::kPageSize; }

}  // namespace

// The index of the smallest cell that holds so many words. A request of 17 bytes is (17 + 7) / 8 =
// 3 words and gets entry 1, cells of 24 bytes.
constinit const decltype(Space::kSizeClasses) Space::kSizeClasses = [] {
  static_assert(std::size(kCellSizes) == kSizeClassCount);
  std::array<uint8_t, kLargestSmallCell / 8 + 1> classes{};
  for (size_t words = 0; words < classes.size(); ++words)
    classes[words] = static_cast<uint8_t>(std::ranges::lower_bound(kCellSizes, words * 8) - kCellSizes);
  return classes;
}();

Space::Space(size_t bytes, size_t longestRun)
    : _mostPages(3 * PagesFor(bytes) + kPagesKept),
      _longestRun(longestRun),
      _memory(_mostPages * kPageSize),
      _pages(_mostPages),
      _taken(Bits::WordsFor(_mostPages)) {
  for (size_t i = 0; i < kSizeClassCount; ++i) _runs[i].cellSize = kCellSizes[i];
}

// Memory that somebody shares outlives the space, so its pages without marked cells are given back
// here; unshared memory goes as a whole with its mapping. The poison is lifted first, because
// these addresses may serve something else later.
Space::~Space() {
  ASAN_UNPOISON_MEMORY_REGION(_memory.Data(), _pageCount * kPageSize);
  if (_memory.Share().use_count() == 1 || !CanGiveBack()) return;
  for (size_t i = 0; i < _pageCount; ++i) {
    const Page& page = *(&_pages[i] - _pages[i].back);
    if (std::ranges::all_of(page.marked, [](uint64_t cells) { return cells == 0; }))
      _memory.GiveBack(i * kPageSize, kPageSize);
  }
}

std::byte* Space::Allocate(size_t size) {
  if (size > kLargestSmallCell) return AllocateLarge(size);
  return Refill(_runs[kSizeClasses[(size + 7) / 8]]) ? TryAllocate(size) : nullptr;
}

std::byte* Space::AllocateLarge(size_t size) {
  const size_t count = PagesFor(size);
  Page* first = TakePages(count, count * kPageSize);
  if (!first) return nullptr;
  std::byte* cell = AddressOf(*first, 0);
  ASAN_UNPOISON_MEMORY_REGION(cell, size);
  // Fresh pages are zero already, so only dirty ones are cleared, and the last only as far as the
  // cell goes: for 20000 bytes that is 3616 bytes of the second page.
  for (size_t i = 0; i < count; ++i) {
    first[i].back = static_cast<uint32_t>(i);
    if (std::exchange(first[i].isDirty, true))
      std::memset(cell + i * kPageSize, 0, std::min(kPageSize, size - i * kPageSize));
  }
  Use(*first, 0, 1);
  return cell;
}

bool Space::Refill(Run& run) {
  // All cells before the end of the run that is used up are in use.
  size_t first = run.end ? Locate(run.end - 1).cell + 1 : 0;
  // A page without a free cell from the starting point on drops out of the list until a sweep
  // links it again. The next page is searched from its first cell.
  for (;; first = 0) {
    if (!run.withRoom) run.withRoom = TakePages(1, run.cellSize);
    if (!run.withRoom) {
      run.next = run.end = nullptr;
      return false;
    }
    first = Bits::Find(run.withRoom->used, first, run.withRoom->cells, false);
    if (first < run.withRoom->cells) break;
    run.withRoom = run.withRoom->nextWithRoom;
  }
  Page& page = *run.withRoom;
  const size_t end = Bits::Find(page.used, first, std::min<size_t>(page.cells, first + _longestRun), true);
  run.next = AddressOf(page, first);
  run.end = AddressOf(page, end);
  ASAN_UNPOISON_MEMORY_REGION(run.next, run.end - run.next);
  // Memory fresh from the system is zero. The page counts as dirty from its first run on, so later
  // runs in it are cleared even where nobody has written.
  if (std::exchange(page.isDirty, true)) std::memset(run.next, 0, run.end - run.next);
  Use(page, first, end);
  return true;
}

void Space::Use(Page& page, size_t first, size_t end) {
  Bits::Fill(page.used, first, end, true);
  if (_marksNewCells) Bits::Fill(page.marked, first, end, true);
  _bytes += (end - first) * page.cellSize;
  _bytesEver += (end - first) * page.cellSize;
  _cellsEver += end - first;
}

Space::Page* Space::TakePages(size_t count, size_t cellSize) {
  size_t first = _firstFree = Bits::Find(_taken.Data(), _firstFree, _mostPages, false);
  for (;;) {
    if (count > _mostPages - first) return nullptr;
    const size_t obstacle = Bits::Find(_taken.Data(), first, first + count, true);
    if (obstacle == first + count) break;
    first = Bits::Find(_taken.Data(), obstacle, _mostPages, false);
  }
  Bits::Fill(_taken.Data(), first, first + count, true);
  _pageCount = std::max(_pageCount, first + count);
  ASAN_POISON_MEMORY_REGION(&_memory[first * kPageSize], count * kPageSize);

  Page& page = _pages[first];
  const bool isLarge = cellSize > kLargestSmallCell;
  // Rounded up, so that the first byte of a cell doesn't fall into the one before. For cells of 24
  // bytes it is 178956971: offset 48 gives 2 after the shift, and offset 47 gives 1. With 0, every
  // offset gives cell 0.
  page.reciprocal = isLarge ? 0 : static_cast<uint32_t>((uint64_t{1} << 32) / cellSize + 1);
  page.cellSize = cellSize;
  page.cells = static_cast<uint16_t>(isLarge ? 1 : kPageSize / cellSize);
  page.nextWithRoom = nullptr;
  page.sweep = _sweep;
  return &page;
}

// The used and marked bits must be zero by now, because TakePages doesn't reset them. The memory
// stays dirty until it is given back.
void Space::FreePages(Page& first, size_t count) {
  for (size_t i = 1; i < count; ++i) (&first)[i].back = 0;
  first.cellSize = 0;
  Bits::Fill(_taken.Data(), IndexOf(first), IndexOf(first) + count, false);
  _firstFree = std::min(_firstFree, IndexOf(first));
}

void Space::MarkRest(const Run& run, bool isMarked) {
  if (run.next == run.end) return;
  const auto [page, first] = Locate(run.next);
  Bits::Fill(page->marked, first, first + (run.end - run.next) / run.cellSize, isMarked);
}

/// Goes on to the next marked cells of the page, or to the next page. False when no cell is left.
bool Space::ReadOn() {
  // TakeMarked comes here only when _near is empty, so that holds cells of one page at a time.
  // Each is put there once per cycle, and its 1024 places are enough.
  if (!_reading || !_reading->waitingWords) {
    _reading = _firstWaiting;
    if (!_reading) return false;
    _firstWaiting = std::exchange(_reading->nextWaiting, nullptr);
    if (!_firstWaiting) _lastWaiting = nullptr;
  }
  const size_t word = std::countr_zero(_reading->waitingWords);
  _reading->waitingWords &= _reading->waitingWords - 1;
  for (uint64_t cells = std::exchange(_reading->waiting[word], 0); cells; cells &= cells - 1)
    TakeSoon(AddressOf(*_reading, word * 64 + std::countr_zero(cells)));
  return true;
}

void Space::BeginMarking() {
  _marksNewCells = true;
  // What is left of a run may be given out during marking and has to survive. BeginSweeping takes
  // these marks off again from cells that still weren't given out.
  for (const Run& run : _runs) MarkRest(run, true);
}

void Space::BeginSweeping() {
  _marksNewCells = false;
  // Has to come before the runs are dropped, as it subtracts their unused cells, which this sweep
  // frees.
  _cellsEver = CellsEver();
  for (Run& run : _runs) {
    MarkRest(run, false);
    run = {.cellSize = run.cellSize};
  }
  ++_sweep;
  _nextToSweep = 0;
}

bool Space::Sweep(ptrdiff_t& credit) {
  while (_nextToSweep < _pageCount) {
    if (credit <= 0) return false;
    Page& page = _pages[_nextToSweep];
    size_t count = 1;
    // A large cell is swept as a whole, and count then skips its other pages. Pages that this
    // frees are passed too, so their memory goes back in the next sweep at the earliest.
    if (page.cellSize && page.sweep != _sweep) {
      count = SweepPage(page);
      credit -= kPageCost;
    } else if (const size_t given = GiveBackFrom(_nextToSweep)) {
      count = given;
      credit -= static_cast<ptrdiff_t>(count) * kGivingBackCost;
    }
    credit -= static_cast<ptrdiff_t>(count) * kLargePageCost;
    _nextToSweep += count;
  }
  return true;
}

/// Gives the number of pages that this has dealt with.
size_t Space::SweepPage(Page& page) {
  size_t alive = 0;
  for (size_t word = 0; word < Bits::WordsFor(page.cells); ++word) {
    const uint64_t dead = page.used[word] & ~page.marked[word];
#if __has_feature(address_sanitizer)
    for (uint64_t rest = dead; rest; rest &= rest - 1)
      ASAN_POISON_MEMORY_REGION(AddressOf(page, word * 64 + std::countr_zero(rest)), page.cellSize);
#endif
    _bytes -= std::popcount(dead) * page.cellSize;
    page.used[word] = std::exchange(page.marked[word], 0);
    alive += std::popcount(page.used[word]);
  }
  const size_t count = PagesFor(page.cellSize);
  // A page joins the list only when at least an eighth of it is free: of 8 cells, at most 7 may be
  // alive. A large cell is 1 of 1 and never gets there, so its size isn't looked up in
  // kSizeClasses.
  if (alive == 0) {
    FreePages(page, count);
  } else if (alive * 8 <= page.cells * 7u) {
    // A fuller one isn't worth the search for its few gaps. The first of a list stays the first: the run is there.
    Page*& first = _runs[kSizeClasses[page.cellSize / 8]].withRoom;
    // With A and B in the list, the new page goes between them; in an empty list it becomes the
    // first, with null after it.
    page.nextWithRoom = std::exchange(first ? first->nextWithRoom : first, &page);
  }
  return count;
}

/// Gives the memory of the free pages from `index` on back to the system, and returns their number.
size_t Space::GiveBackFrom(size_t index) {
  if (index < kPagesKept || !CanGiveBack()) return 0;
  const size_t end = Bits::Find(_taken.Data(), index, std::min(_pageCount, index + kMostPagesGivenBack), true);
  size_t count = 0;
  while (index + count < end && std::exchange(_pages[index + count].isDirty, false)) ++count;
  if (count) _memory.GiveBack(index * kPageSize, count * kPageSize);
  return count;
}

bool Space::IsInOrder() const {
  size_t bytes = 0;
  for (size_t i = 0; i < _pageCount; ++i) {
    const Page& page = _pages[i];
    if (page.cellSize == 0) continue;
    const bool isTaken = Bits::Get(_taken.Data(), i);
    const bool hasMarks = page.waitingWords || Bits::Find(page.marked, 0, kWords * 64, true) < kWords * 64;
    const bool usesMore = Bits::Find(page.used, page.cells, kWords * 64, true) < kWords * 64;
    if (!isTaken || hasMarks || usesMore) return false;
    for (uint64_t word : page.used) bytes += std::popcount(word) * page.cellSize;
  }
  // Unused cells of a run count as in use here, just as in _bytes, and have to lie in the first
  // page of its list.
  return bytes == _bytes && std::ranges::all_of(_runs, [&](const Run& run) {
           if (run.next != run.end && Locate(run.next).page != run.withRoom) return false;
           for (const Page* page = run.withRoom; page; page = page->nextWithRoom) {
             if (page->cellSize != run.cellSize) return false;
           }
           return true;
         });
}

size_t Space::ExactBytes() const {
  size_t bytes = _bytes;
  for (const Run& run : _runs) bytes -= run.end - run.next;
  return bytes;
}

size_t Space::CellsEver() const {
  size_t cells = _cellsEver;
  for (const Run& run : _runs) cells -= (run.end - run.next) / run.cellSize;
  return cells;
}

}  // namespace Engine::Hot
