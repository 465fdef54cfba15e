#pragma once

#include <deque>

#include "engine/hot/heap/marker.h"
#include "engine/hot/heap/peers.h"

namespace Engine::Hot {

/// Refers to its target without keeping it. To hot code it is a plain object; the reference lies behind that in the
/// same cell.
struct WeakCell : Object {
  Object* target;
};

/// What only lives as long as something else, each in a weak cell of its own.
struct Bond {
  WeakCell* owner;
  WeakCell* owned;
};

/// Decides when a heap's cycles begin, and takes them step by step.
///
/// A cycle begins when the heap has doubled or is on its way to its limit, or when the objects of the host hold much more
/// than after the last cycle. Its work is spread over the room in which the heap may grow meanwhile: a step does as much of
/// what is left as was used of the room that was left. So cycles end in time, and steps stay short. Only a heap that is
/// nearly full is collected all at once.
class Collector {
 public:
  enum class Phase : uint8_t { Idle, Marking, Clearing, Sweeping };

  /// It keeps `isMarking` true for as long as the barrier is needed.
  Collector(Runtime& runtime, Space& space, size_t limit, bool& isMarking);

  Marker marker;
  Peers peers;
  std::deque<Object*> kept;
  std::deque<Object* const*> statics;
  std::deque<WeakCell*> weakCells;
  std::vector<Bond> bonds;

  /// For code that reaches an object without having a reference to it: returns the object, which now survives the
  /// cycle, or null when it is about to be freed.
  Object* Revive(Object* object);

  /// Whether the heap may grow by so many bytes. After a refusal the limit is a little higher, so that the error can be
  /// handled.
  bool Admits(size_t bytes);
  void NoteAllocation();
  void NotePeer();

  bool IsStepDue() const { return _isExhausted || Allocated() >= _nextStep; }
  void Step();
  void Collect();

  size_t Cycles() const { return _cycles; }
  double LongestPause() const { return _longestPause; }

 private:
  using DeadPeers = std::vector<std::shared_ptr<Peer>>;
  /// Something that grows: where it was at the last step, and where it may be when the cycle is over.
  struct Growth {
    size_t last = 0, end = 0;
  };

  void HandOverChanges();
  size_t Load() const;
  size_t Allocated() const;
  void CollectAll();
  size_t NextWork();
  void Advance(ptrdiff_t& credit, DeadPeers& dead);
  void BeginCycle(ptrdiff_t& credit);
  bool MarkRoots(ptrdiff_t& credit);
  bool MarkOwned();
  bool Holds(const Bond& bond) const;
  void BeginClearing();
  bool ClearWeakCells(ptrdiff_t& credit);
  void EndCycle();
  void Schedule();

  Runtime& _runtime;
  Space& _space;
  const size_t _limit;
  const bool _isStressed;
  bool& _isMarking;

  Phase _phase = Phase::Idle;
  size_t _nextKept = 0, _nextStatic = 0, _weakCellsLeft = 0;
  ptrdiff_t _credit = 0;

  size_t _peersEver = 0;
  size_t _living = 0;  ///< The load that the last cycle found reachable.
  size_t _ceiling;     ///< The limit, or a little more after a refusal.
  bool _isExhausted = false;

  Growth _allocated, _held;               ///< In terms of `Allocated`, and of what the objects of the host hold.
  size_t _workLeft = 0;                   ///< What the cycle may cost yet, in the units of credit.
  size_t _cycleBegin = 0, _nextStep = 0;  ///< In terms of `Allocated`.

  size_t _cycles = 0;
  double _longestPause = 0;
};

}  // namespace Engine::Hot
