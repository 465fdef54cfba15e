#pragma once

#include <memory>
#include <unordered_map>

#include "engine/hot/heap/object.h"
#include "engine/hot/heap/space.h"

namespace Engine::Hot {

class Collector;
class Runtime;

/// The host's end of a hot object. The object keeps its peer, and the peer keeps its object for as long as anybody else
/// shares the peer: so a `shared_ptr` to it is a strong handle, a `weak_ptr` a weak one, both may be dropped on any
/// thread, and a pair that only holds each other is collected.
class Peer {
 public:
  virtual ~Peer() = default;
  virtual bool KeepsMemory() const { return false; }  ///< Whether the host uses the object's own after disposal.
  virtual void OnWrite() {}                           ///< See `Heap::Watch`.

 private:
  friend class Heap;
  friend class Peers;
  Object* _object = nullptr;
};

/// The objects of one domain, with an incremental mark-and-sweep collector: a cycle keeps the snapshot at its beginning by a
/// deletion barrier, and scans stacks conservatively. Objects never move; they lie in cells of some fixed sizes.
///
/// Three rules make it safe:
/// - Allocating never collects. Steps run only where hot code runs, so C++ may hold plain pointers until it calls hot
///   code or lets go of the domain's lock.
/// - The threads' stacks are read without knowing their types: whatever there looks like a pointer into an object keeps
///   it. Arguments of a native method lie there.
/// - A cycle keeps all that was reachable when it began. So whoever overwrites a reference outside a stack says so
///   first, through `Store`, `Copy` or `Overwriting`; only filling an object that is still zero needs nothing.
///
/// All of it needs the domain's lock.
class Heap {
 public:
  /// Beyond `limit` bytes allocation throws `OutOfMemoryException`.
  Heap(Runtime& runtime, size_t limit);
  ~Heap();  ///< Everything goes at once, and peers that live on have no object any more.

  /// A new object, all zero. The class is prepared if need be. For a value type it is a box.
  Object* New(Class& type) {
    Object* object = type.isPrepared ? TryNew(type) : nullptr;
    return object ? object : NewSlowly(type);
  }
  /// `type` is the array's own class. A negative length is an `OverflowException`.
  ArrayObject* NewArray(Class& type, int64_t length) {
    ArrayObject* array = type.isPrepared ? TryNewArray(type, length) : nullptr;
    return array ? array : NewArraySlowly(type, length);
  }
  ArrayObject* NewArray(Class& type, std::span<const int32_t> lengths);  ///< With a rank.
  StringObject* NewString(int64_t length);
  StringObject* NewString(std::u16string_view text);  ///< The empty text and single ASCII characters are shared.
  Object* Clone(Object& original);
  /// The value at `value` as an object: a reference as it is, a nullable as null or the box of what it holds.
  Object* Box(Class& type, const void* value);
  /// The other way, to a place that needs no `Overwriting`. An enumeration and its integer stand for each other.
  /// `InvalidCastException`, `NullReferenceException`.
  void Unbox(Class& type, Object* object, void* value);

  /// `New` and `NewArray` for a prepared class. They give null when the allocation takes more than moving a pointer.
  Object* TryNew(Class& type) { return Begin<Object>(_space.TryAllocate(type.layout.objectSize), &type); }
  ArrayObject* TryNewArray(Class& type, int64_t length) {
    if (static_cast<uint64_t>(length) > Space::kLargestSmallCell) return nullptr;
    auto* array = Begin<ArrayObject>(_space.TryAllocate(ArraySize(type, length)), &type);
    if (array) array->length = static_cast<int32_t>(length);
    return array;
  }

  bool IsMarking() const { return _isMarking; }
  void Store(Object*& place, Object* value) {
    if ((_isMarking | _isWatching) && (_isMarking || IsWatched(&place))) [[unlikely]]
      BeforeStore(place);
    place = value;
  }
  /// Before `count` values of `type` at `place` are overwritten.
  void Overwriting(Class& type, void* place, size_t count = 1) {
    if (_isMarking | _isWatching) [[unlikely]]
      BeforeStores(type, place, count);
  }
  void Copy(Class& type, void* to, const void* from, size_t count = 1);  ///< They may overlap.

  /// Calls `OnWrite` of the array's peer before one of its elements, which are references, is overwritten next.
  void Watch(ArrayObject& array);
  /// Ends that for all arrays. Until then, every store of a reference costs a little more.
  void EndWatching() { _isWatching = false; }

  StringObject* Intern(std::u16string_view text);  ///< The one string with this text that lasts as long as the heap.
  StringObject* FindInterned(std::u16string_view text) const;
  void Keep(Object& object);  ///< Keeps the object as long as the heap lasts.
  /// Zeroed memory for static fields, which lasts as long as the heap. It has references at these offsets.
  std::byte* NewStatics(size_t size, std::span<const uint32_t> references);

  /// A new object that refers to `target` without keeping it. The target of an `owner`, which is another such cell, keeps
  /// it as if it referred to it, for as long as both cells live.
  Object* NewWeakCell(Object& target, Object* owner = nullptr);
  Object* TargetOf(Object& weakCell);

  /// An object has one peer at most. The heap lets go of it outside a step, so its destructor may do anything.
  void Attach(Object& object, std::shared_ptr<Peer> peer);
  std::shared_ptr<Peer> PeerOf(Object& object);
  Object* ObjectOf(const Peer& peer);  ///< Null once it is collected.
  /// Only tells whether it is collected. To ask `ObjectOf` keeps the object for the present cycle.
  static bool HasObject(const Peer& peer) { return peer._object; }
  /// The array whose items begin there, which somebody keeps; null for memory of others.
  ArrayObject* ArrayWith(const void* items) const {
    if (!_space.Contains(items)) return nullptr;
    return reinterpret_cast<ArrayObject*>(reinterpret_cast<uintptr_t>(items) - sizeof(ArrayObject));
  }
  const std::shared_ptr<void>& ShareMemory() const { return _space.ShareMemory(); }

  /// Whether allocation has earned a step. It raises the runtime's attention when that begins.
  bool IsStepDue() const;
  void Step();     ///< Well under a millisecond.
  void Collect();  ///< All that is unreachable now.

  struct Figures {
    size_t bytes;         ///< In objects, dead ones included until they are swept.
    size_t allocations;   ///< How many objects were ever made.
    size_t cycles;        ///< How many cycles have ended.
    double longestPause;  ///< The time that the longest step took, in seconds.
  };
  Figures GetFigures() const;

 private:
  template <class T>
  static T* Begin(std::byte* cell, Class* type) {
    if (cell) reinterpret_cast<T*>(cell)->type = type;
    return reinterpret_cast<T*>(cell);
  }
  /// Without items there is a spare byte, so that the address of the first still lies within.
  static size_t WithItems(size_t header, size_t count, size_t each) {
    return header + std::max<size_t>(count * each, 1);
  }
  static size_t ArraySize(const Class& type, size_t length) {
    return WithItems(type.layout.objectSize, length, ElementSize(type));
  }

  Object* Allocate(Class* type, size_t size);
  StringObject* NewCopy(std::u16string_view text);
  Object* NewSlowly(Class& type);
  ArrayObject* NewArraySlowly(Class& type, int64_t length);
  bool IsWatched(const void* place) const {
    return _space.Contains(place) && Bits::Get(_watched.Data(), _space.WordOf(place));
  }
  void BeforeStore(Object* const& place);
  void BeforeStores(Class& type, const void* place, size_t count);
  void NoteWrite(const void* place, size_t count);

  bool _isMarking = false;
  bool _isWatching = false;
  Runtime& _runtime;
  Space _space;
  Class* _string = nullptr;
  static constexpr size_t kAscii = 128;
  StringObject* _shortest[kAscii + 1] = {};
  std::unordered_map<std::u16string_view, StringObject*> _interned;
  std::unique_ptr<Collector> _collector;
  Reservation<uint64_t> _watched;  ///< A bit for each word. Those of arrays that have ended may stay.
};

}  // namespace Engine::Hot
