#include "engine/hot/heap/collector.h"

#include <chrono>

#include "engine/core/held_memory.h"
#include "engine/core/slow_assert.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

constexpr size_t kKilobyte = 1024, kMegabyte = 1024 * kKilobyte;

constexpr size_t kBytesPerStep = 16 * kKilobyte, kHeldPerStep = kMegabyte;
/// What a step may do, in the units of credit. The most takes about a millisecond.
constexpr size_t kLeastWork = 48 * kKilobyte, kMostWork = kMegabyte, kStressedWork = kKilobyte;
constexpr size_t kLeastGrowth = 4 * kMegabyte, kLeastGrowthInCycle = 32 * kMegabyte, kLeastHeldGrowth = 32 * kMegabyte;
constexpr size_t kGrace = 256 * kKilobyte, kMostGrace = 2 * kMegabyte;
constexpr size_t kPeerWeight = 256;  ///< What a peer is taken to hold of the host's memory.
constexpr ptrdiff_t kRootCost = 16;

/// By how much the objects of the host may grow before a cycle begins, and again until it is over.
size_t HeldGrowth(size_t held) { return std::max(held / 4, kLeastHeldGrowth); }

/// Words of a frame may be left from earlier ones, or never have been written.
[[clang::no_sanitize("address")]] void MarkStack(Marker& marker, const Thread& thread) {
  for (const std::byte* slot = thread.bottom; slot + kSlot <= thread.top; slot += kSlot)
    marker.Mark(*reinterpret_cast<void* const*>(slot));
  for (size_t offset = 0; offset < thread.aside.size(); offset += kSlot)
    marker.Mark(*reinterpret_cast<void* const*>(&thread.aside[offset]));
}

}  // namespace

Collector::Collector(Runtime& runtime, Space& space, size_t limit, bool& isMarking)
    : marker(space),
      peers(space, marker),
      _runtime(runtime),
      _space(space),
      _limit(limit),
      _isStressed(runtime.options.stressesHeap),
      _isMarking(isMarking),
      _ceiling(limit),
      _held{HeldMemory::Total()} {
  Schedule();
}

size_t Collector::Load() const { return _space.Bytes() + peers.Count() * kPeerWeight; }

size_t Collector::Allocated() const { return _space.BytesEver() + _peersEver * kPeerWeight; }

Object* Collector::Revive(Object* object) {
  if (_phase == Phase::Marking) marker.Mark(object);
  return _phase != Phase::Clearing || _space.IsMarked(object) ? object : nullptr;
}

bool Collector::Admits(size_t bytes) {
  if (_space.Bytes() + bytes <= _ceiling) return true;
  _ceiling = std::clamp(_space.Bytes() + kGrace, _limit, _limit + kMostGrace);
  _isExhausted = true;
  _runtime.attention = true;
  return false;
}

void Collector::NoteAllocation() {
  if (IsStepDue()) _runtime.attention = true;
}

void Collector::NotePeer() {
  ++_peersEver;
  const size_t held = HeldMemory::Total();
  _held.last = std::min(_held.last, held);
  if (held >= _held.last + (_phase == Phase::Idle ? HeldGrowth(_held.last) : kHeldPerStep)) _nextStep = Allocated();
  NoteAllocation();
}

/// An array may be about to die, and the host may have it, too: then it gets what hot code has just written there.
void Collector::HandOverChanges() {
  Thread* thread = _runtime.border ? _runtime.threads.Current() : nullptr;
  if (thread) _runtime.border->Leave(*thread);
}

void Collector::Step() {
  HandOverChanges();
  const auto start = std::chrono::steady_clock::now();
  const size_t living = std::min(_living, _limit);
  if (_isExhausted || _space.Bytes() > living + std::max((_limit - living) / 4 * 3, kGrace)) {
    CollectAll();
  } else {
    _credit = std::min<ptrdiff_t>(_credit, 0) + static_cast<ptrdiff_t>(NextWork());
    DeadPeers dead;
    if (_credit > 0) Advance(_credit, dead);
    Schedule();
  }
  _longestPause =
      std::max(_longestPause, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

/// What the next step has to do, so that the cycle is over before the heap or the host's objects have grown too much.
size_t Collector::NextWork() {
  size_t grown = 0;
  double part = 0;
  for (const auto [growth, now] : {std::pair(&_allocated, Allocated()), {&_held, HeldMemory::Total()}}) {
    const size_t last = std::exchange(growth->last, now);
    if (now <= last) continue;
    grown += now - last;
    part = std::max(part, now < growth->end ? static_cast<double>(now - last) / (growth->end - last) : 1);
  }
  const size_t work = std::clamp(
      static_cast<size_t>(part * _workLeft), _isStressed ? kStressedWork : kLeastWork, std::max(kMostWork, grown / 2));
  _workLeft -= std::min(_workLeft, work);
  return work;
}

void Collector::Collect() {
  HandOverChanges();
  // A caller who collects in order to try again must not use up the room that is kept for handling the failure.
  _ceiling = _limit;
  CollectAll();
}

void Collector::CollectAll() {
  DeadPeers dead;
  // A cycle that is under way keeps what has died since it began.
  for (int cycles = _phase == Phase::Idle ? 1 : 2; cycles > 0; --cycles) {
    ptrdiff_t credit = PTRDIFF_MAX;
    Advance(credit, dead);
  }
  ENGINE_ASSERT_SLOW(_space.IsInOrder());
  _credit = 0;
  _isExhausted = false;
  Schedule();
}

/// Goes on with the cycle while `credit` lasts, at most to its end.
void Collector::Advance(ptrdiff_t& credit, DeadPeers& dead) {
  if (_phase == Phase::Idle) BeginCycle(credit);
  while (_phase == Phase::Marking && MarkRoots(credit) && peers.MarkShared(credit)) {
    if (MarkOwned()) BeginClearing();
  }
  if (_phase == Phase::Clearing && ClearWeakCells(credit) && peers.Clear(credit, dead)) {
    _phase = Phase::Sweeping;
    _space.BeginSweeping();
  }
  if (_phase == Phase::Sweeping && _space.Sweep(credit)) EndCycle();
}

/// Stacks have no barrier, so they are read at once. The other roots can wait.
void Collector::BeginCycle(ptrdiff_t& credit) {
  _phase = Phase::Marking;
  _isMarking = true;
  _nextKept = _nextStatic = 0;
  const size_t load = Load(), held = HeldMemory::Total();
  const size_t growth = std::min(std::max(load / 2, kLeastGrowthInCycle), (_limit - std::min(load, _limit)) / 2);
  _cycleBegin = Allocated();
  _allocated = {_cycleBegin, _cycleBegin + growth};
  _held = {held, held + HeldGrowth(held)};
  _workLeft = load / 2 * 3;
  _space.BeginMarking();
  peers.BeginCycle();
  _runtime.threads.ForEach([&](Thread& thread) {
    MarkStack(marker, thread);
    marker.Mark(thread.exception);
    marker.Mark(thread.self);
    credit -= thread.top - thread.bottom;
  });
}

bool Collector::MarkRoots(ptrdiff_t& credit) {
  for (; marker.Follow(credit) && credit > 0; credit -= kRootCost) {
    if (_nextKept < kept.size()) marker.Mark(kept[_nextKept++]);
    else if (_nextStatic < statics.size()) marker.Mark(*statics[_nextStatic++]);
    else return true;
  }
  return false;
}

/// What is owned may own something itself, so this comes again until it finds nothing new. Then it is true, and marking is
/// complete.
bool Collector::MarkOwned() {
  for (const Bond& bond : bonds) {
    if (Holds(bond)) marker.Mark(bond.owned->target);
  }
  return marker.IsDone();
}

bool Collector::Holds(const Bond& bond) const {
  return _space.IsMarked(bond.owner) && _space.IsMarked(bond.owned) && _space.IsMarked(bond.owner->target);
}

void Collector::BeginClearing() {
  _phase = Phase::Clearing;
  _isMarking = false;
  _weakCellsLeft = weakCells.size();
  std::erase_if(bonds, [this](const Bond& bond) { return !Holds(bond); });
}

bool Collector::ClearWeakCells(ptrdiff_t& credit) {
  for (; _weakCellsLeft > 0; --_weakCellsLeft, credit -= 2 * kRootCost) {
    if (credit <= 0) return false;
    WeakCell*& cell = weakCells[_weakCellsLeft - 1];
    if (_space.IsMarked(cell) && _space.IsMarked(cell->target)) continue;
    cell->target = nullptr;
    cell = weakCells.back();
    weakCells.pop_back();
  }
  return true;
}

void Collector::EndCycle() {
  _phase = Phase::Idle;
  _workLeft = 0;
  ++_cycles;
  if (_runtime.border && _runtime.border->isLending) _runtime.border->hasLoans = true;
  _living = Load() - std::min(Load(), Allocated() - _cycleBegin);
  if (_space.Bytes() + kGrace <= _limit) _ceiling = _limit;
}

void Collector::Schedule() {
  size_t pause = _isStressed ? 1 : kBytesPerStep;
  if (_phase == Phase::Idle && !_isStressed) {
    const size_t begin = _living + std::min(_living + kLeastGrowth, (_limit - std::min(_living, _limit)) / 4);
    pause = std::max(pause, begin - std::min(begin, Load()));
  }
  _nextStep = Allocated() + pause;
}

}  // namespace Engine::Hot
