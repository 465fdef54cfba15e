/*
 * Makes and converts the objects of one heap and keeps the collector informed of what it can't see
 * by itself. Allocation ends in `Allocate`, which takes a cell from the space and asks the
 * collector's leave when that needs more than the quick way. Writes over references pass through
 * `BeforeStore` or `BeforeStores`, which serve two ends: marking what is about to be lost, and
 * telling a watched array's peer. Roots, weak cells and peers are entered in the collector's
 * lists, and reads of weak targets and peers go through its `Revive`.
 */
#include "engine/hot/heap/heap.h"

#include <cstring>

#include "engine/hot/heap/collector.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

/// Addresses are reserved for several times the limit.
constexpr size_t kHighestLimit = size_t{16} << 30;

[[noreturn]] void FailForMemory() {
  throw OutOfMemoryException("Insufficient memory to continue the execution of the program.");
}

// A negative length is an overflow, but one beyond `INT32_MAX` counts as lack of memory. Callers
// check before they compute a size, so a negative length never turns into a huge `size_t`.
int32_t CheckedLength(int64_t length) {
  if (length < 0) throw OverflowException("Arithmetic operation resulted in an overflow.");
  if (length > INT32_MAX) FailForMemory();
  return static_cast<int32_t>(length);
}

Class& Underlying(Class& type) { return type.form == Class::Form::Enum ? *type.element : type; }

size_t ValueSize(Class& type) { return type.kind == Kind::Object ? sizeof(Object*) : type.GetLayout().size; }

// A nullable begins with its flag in byte 0; its second field is the value.
uint32_t ValueOffsetIn(Class& nullable) { return nullable.Fields()[1].offset; }

}  // namespace

// The collector gets `_isMarking` by reference and switches it, while the heap's barriers read it.
Heap::Heap(Runtime& runtime, size_t limit)
    : _runtime(runtime),
      _space(std::min(limit, kHighestLimit), runtime.options.stressesHeap ? 1 : Space::kPageSize),
      _collector(std::make_unique<Collector>(runtime, _space, std::min(limit, kHighestLimit), _isMarking)),
      _watched(Bits::WordsFor(_space.MostWords())) {}

// It stands here because `Collector` is an incomplete type in the header, and `unique_ptr` needs
// the whole type to delete it.
Heap::~Heap() = default;

// The quick attempt does no accounting. The slow way may raise the runtime's attention through
// `NoteAllocation`, but the step itself runs later, so plain pointers held by callers stay valid.
Object* Heap::Allocate(Class* type, size_t size) {
  std::byte* cell = _space.TryAllocate(size);
  if (!cell) {
    if (!_collector->Admits(size) || !(cell = _space.Allocate(size))) FailForMemory();
    _collector->NoteAllocation();
  }
  return Begin<Object>(cell, type);
}

Object* Heap::NewSlowly(Class& type) {
  type.Prepare();
  return Allocate(&type, type.layout.objectSize);
}

ArrayObject* Heap::NewArraySlowly(Class& type, int64_t length) {
  type.Prepare();
  const int32_t checked = CheckedLength(length);
  auto* array = static_cast<ArrayObject*>(Allocate(&type, ArraySize(type, checked)));
  array->length = checked;
  return array;
}

ArrayObject* Heap::NewArray(Class& type, std::span<const int32_t> lengths) {
  int64_t total = 1;
  // The product is capped at 2^31 after each factor, so it can't overflow 64 bits. 65536 by 65536
  // becomes 2^31, which `CheckedLength` then refuses; a later length of 0 still makes the total 0.
  for (int32_t length : lengths) total = std::min(total * CheckedLength(length), int64_t{INT32_MAX} + 1);
  ArrayObject* array = NewArray(type, total);
  std::copy_n(lengths.begin(), std::min<size_t>(lengths.size(), type.rank), array->Lengths());
  return array;
}

StringObject* Heap::NewString(int64_t length) {
  if (!_string) [[unlikely]] {
    _runtime.loader->Known().string.Prepare();
    _string = &_runtime.loader->Known().string;
  }
  const int32_t checked = CheckedLength(length);
  auto* string =
      static_cast<StringObject*>(Allocate(_string, WithItems(sizeof(StringObject), checked, sizeof(char16_t))));
  string->length = checked;
  return string;
}

StringObject* Heap::NewString(std::u16string_view text) {
  // Slots 0 to 127 belong to the single characters and slot 128 to the empty text: "A" is in slot
  // 65. Longer texts get a new string each time.
  if (text.size() > 1 || (!text.empty() && text[0] >= kAscii)) return NewCopy(text);
  StringObject*& shared = _shortest[text.empty() ? kAscii : text[0]];
  return shared ? shared : shared = Intern(text);
}

StringObject* Heap::NewCopy(std::u16string_view text) {
  StringObject* string = NewString(std::ssize(text));
  text.copy(string->Data(), text.size());
  return string;
}

Object* Heap::Clone(Object& original) {
  Class& type = *original.type;
  if (type.form == Class::Form::String) return NewString(static_cast<StringObject&>(original).View());
  const bool isArray = type.form == Class::Form::Array;
  const size_t size = isArray ? ArraySize(type, static_cast<ArrayObject&>(original).length) : type.layout.objectSize;
  auto* clone = static_cast<Object*>(std::memcpy(Allocate(&type, size), &original, size));
  // The bytes were copied whole, so without this the clone would share the original's proxy.
  if (type.layout.holdsProxy) static_cast<HostObject*>(clone)->proxy = nullptr;
  return clone;
}

Object* Heap::Box(Class& type, const void* value) {
  if (type.kind == Kind::Object) return *static_cast<Object* const*>(value);
  if (type.form == Class::Form::Nullable) {
    const auto* bytes = static_cast<const uint8_t*>(value);
    return bytes[0] ? Box(*type.element, bytes + ValueOffsetIn(type)) : nullptr;
  }
  Object* box = New(type);
  std::memcpy(box->Boxed(), value, type.layout.size);
  return box;
}

void Heap::Unbox(Class& type, Object* object, void* value) {
  // The message reads the object's type, so a condition passed here must hold for null.
  auto demand = [&](bool fits) {
    if (fits) return;
    throw InvalidCastException(
        fmt::format("Unable to cast object of type '{}' to type '{}'.", object->type->fullName, type.fullName));
  };
  if (type.kind == Kind::Object) {
    demand(!object || type.Accepts(*object->type));
    *static_cast<Object**>(value) = object;
  } else if (type.form == Class::Form::Nullable) {
    // The match is exact here, unlike below: a boxed integer doesn't become a nullable
    // enumeration.
    demand(!object || object->type == type.element);
    // Clearing comes first, so null leaves a nullable whose flag is 0.
    auto* bytes = static_cast<uint8_t*>(std::memset(value, 0, ValueSize(type)));
    if (!object) return;
    bytes[0] = true;
    Unbox(*type.element, object, bytes + ValueOffsetIn(type));
  } else {
    if (!object) throw NullReferenceException("Object reference not set to an instance of an object.");
    demand(&Underlying(type) == &Underlying(*object->type));
    std::memcpy(value, object->Boxed(), object->type->layout.size);
  }
}

void Heap::Copy(Class& type, void* to, const void* from, size_t count) {
  if (count == 0) return;
  // This must precede the move, since it reads the old references at `to`.
  Overwriting(type, to, count);
  std::memmove(to, from, count * ValueSize(type));
}

void Heap::BeforeStore(Object* const& place) {
  // Marks the old value, not the new one: the cycle may not have reached it yet, and this may be
  // its last reference.
  if (_isMarking && place) _collector->marker.Mark(place);
  if (IsWatched(&place)) NoteWrite(&place, 1);
}

void Heap::BeforeStores(Class& type, const void* place, size_t count) {
  if (_isMarking) _collector->marker.MarkValues(type, place, count);
  if (_isWatching && type.kind == Kind::Object && _space.Contains(place)) NoteWrite(place, count);
}

void Heap::Watch(ArrayObject& array) {
  // Elements are references of one word each, so an array of 3 whose items begin at word 100 sets
  // bits 100 to 102.
  const size_t first = _space.WordOf(array.Data());
  Bits::Fill(_watched.Data(), first, first + array.length, true);
  _isWatching = true;
}

void Heap::NoteWrite(const void* place, size_t count) {
  const size_t first = _space.WordOf(place), end = first + count;
  if (Bits::Find(_watched.Data(), first, end, true) == end) return;
  // Where an array has ended, another object may lie now.
  auto& object = *reinterpret_cast<ArrayObject*>(_space.CellAround(place));
  const std::shared_ptr<Peer> peer = _collector->peers.Of(object);
  const bool isArray = peer && object.type->form == Class::Form::Array;
  const size_t begin = isArray ? _space.WordOf(object.Data()) : first;
  // The bits of the whole array go before `OnWrite` is called, so further stores cause no more
  // calls until it is watched again. If the cell holds no array with a peer, the bits are stale
  // and just the written range is cleared.
  Bits::Fill(_watched.Data(), begin, isArray ? begin + object.length : end, false);
  if (peer) peer->OnWrite();
}

StringObject* Heap::FindInterned(std::u16string_view text) const {
  const auto found = _interned.find(text);
  return found == _interned.end() ? nullptr : found->second;
}

StringObject* Heap::Intern(std::u16string_view text) {
  if (StringObject* known = FindInterned(text)) return known;
  StringObject* string = NewCopy(text);
  Keep(*string);
  // The key is a view of the string's own characters. It stays valid because the string is kept
  // and objects never move.
  _interned.emplace(string->View(), string);
  return string;
}

void Heap::Keep(Object& object) { _collector->kept.push_back(&object); }

std::byte* Heap::NewStatics(size_t size, std::span<const uint32_t> references) {
  // The holder has no class to say where its references lie, so their places are listed as roots
  // of their own. The collector reads them when it marks, and so finds the values of that moment.
  Object* holder = Allocate(nullptr, sizeof(Object) + size);
  Keep(*holder);
  for (uint32_t offset : references) _collector->statics.push_back(holder->At<Object*>(sizeof(Object) + offset));
  return holder->Boxed();
}

Object* Heap::NewWeakCell(Object& target, Object* owner) {
  // The cell is allocated as a plain object, which is smaller than a `WeakCell`. The target fits
  // because no cell is smaller than this.
  static_assert(sizeof(WeakCell) <= Space::kSmallestCell);
  auto* cell = static_cast<WeakCell*>(New(_runtime.loader->Known().object));
  _collector->weakCells.push_back(cell);
  cell->target = &target;
  if (owner) _collector->bonds.push_back({static_cast<WeakCell*>(owner), cell});
  return cell;
}

// While weak cells are being cleared, an unmarked target already reads as null, even if its cell's
// turn hasn't come.
Object* Heap::TargetOf(Object& weakCell) { return _collector->Revive(static_cast<WeakCell&>(weakCell).target); }

void Heap::Attach(Object& object, std::shared_ptr<Peer> peer) {
  _collector->peers.Attach(object, std::move(peer));
  _collector->NotePeer();
}

std::shared_ptr<Peer> Heap::PeerOf(Object& object) {
  // An object about to be freed gives no peer, so nobody can take a new handle to it.
  return _collector->Revive(&object) ? _collector->peers.Of(object) : nullptr;
}

Object* Heap::ObjectOf(const Peer& peer) {
  return _space.Contains(peer._object) ? _collector->Revive(peer._object) : nullptr;
}

bool Heap::IsStepDue() const { return _collector->IsStepDue(); }

void Heap::Step() { _collector->Step(); }

void Heap::Collect() { _collector->Collect(); }

Heap::Figures Heap::GetFigures() const {
  return {_space.ExactBytes(), _space.CellsEver(), _collector->Cycles(), _collector->LongestPause()};
}

}  // namespace Engine::Hot
