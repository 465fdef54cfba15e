/*
 * Creates arrays for hot code and reads, fills, moves, reverses, sorts and searches them, as
 * elements or as raw bytes. Natives that touch elements first check index and count against the
 * length. Numbers are then handled as C++ values picked by their kind, while other elements go
 * through the heap, or the heap is told before they are overwritten. Several natives answer false,
 * or a special number, instead of throwing when they can't do the work, so their caller has to
 * look at the result.
 */
#include <algorithm>
#include <cmath>

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/plain_equality.h"

/// `System.Array` and `System.Buffer`. Indices count the elements of all dimensions in one row.
namespace Engine::Hot {
namespace {

constexpr int32_t kLargestRank = 32;
// Differs from the -1 of a search that found nothing: here the search could not be decided
// natively.
constexpr int32_t kNeedsHotCode = -2;

Class& ElementOf(ArrayObject* array) { return *array->type->element; }
size_t StrideOf(ArrayObject* array) { return ElementOf(array).GetLayout().size; }
// Relies on the order of `Kind`. It looks at the kind alone, so `Widens` has to keep booleans out
// by their class.
bool IsNumber(const Class& type) { return type.kind >= Kind::Int8 && type.kind <= Kind::Double; }

// The `|` is negative if either number is. Subtracting in 64 bits avoids the overflow that `index
// + count` could have: of length 10, index 8 with count 3 fails since 3 > 2, while index 10 with
// count 0 is an empty range that holds.
bool Holds(int64_t length, int32_t index, int32_t count) { return (index | count) >= 0 && count <= length - index; }

std::byte* Range(ArrayObject* array, int32_t index, int32_t count = 1) {
  // With a count of 0 the index may equal the length, and the address is then just past the end,
  // not to be read.
  if (!Holds(array->length, index, count)) throw IndexOutOfRangeException();
  return array->Data() + index * StrideOf(array);
}

/// Calls `use` with the zero of the C++ type for a number's kind.
template <class Use>
auto WithNumber(Kind kind, Use use) {
  switch (kind) {
    case Kind::Int8: return use(int8_t());
    case Kind::UInt8: return use(uint8_t());
    case Kind::Int16: return use(int16_t());
    case Kind::UInt16: return use(uint16_t());
    case Kind::Int32: return use(int32_t());
    case Kind::UInt32: return use(uint32_t());
    case Kind::Int64: return use(int64_t());
    case Kind::UInt64: return use(uint64_t());
    case Kind::Float: return use(float());
    // Takes Double, but would take a kind that is no number as well, so callers have to know that
    // it is one.
    default: return use(double());
  }
}

Class& Underlying(Class& type) { return type.form == Class::Form::Enum ? *type.element : type; }

/// Whether the one number converts to the other implicitly.
bool Widens(Class& from, Class& to) {
  if (!IsNumber(from) || to.form != Class::Form::Primitive) return false;
  const KnownClasses& known = to.loader->Known();
  if (&from == &known.boolean || &to == &known.boolean) return false;
  // Integers come before Float in `Kind`, so they all pass, and only Double to Float is refused.
  if (to.kind >= Kind::Float) return from.kind <= to.kind;
  const auto isSigned = [](Kind kind) { return WithNumber(kind, []<class T>(T) { return std::is_signed_v<T>; }); };
  // Integers need a larger target that keeps the sign: UInt8 to Int16 passes, Int8 to UInt16
  // doesn't, and neither does UInt32 to Int32, which has the same size.
  return from.kind == to.kind || (from.kind < Kind::Float && from.GetLayout().size < to.GetLayout().size &&
                                  (isSigned(to.kind) || !isSigned(from.kind)));
}

int32_t Length(ArrayObject* self) { return self->length; }
int32_t Rank(ArrayObject* self) { return std::max<int32_t>(self->type->rank, 1); }

int32_t GetLength(ArrayObject* self, int32_t dimension) {
  if (!Holds(Rank(self), dimension, 1)) throw IndexOutOfRangeException();
  // A type of rank 0 is a plain array, which `Rank` reports as 1. It has no separate lengths to
  // read.
  return self->type->rank ? self->Lengths()[dimension] : self->length;
}

ArrayObject* Create(Thread& thread, Object* elementType, ArrayObject* lengths) {
  Class* element = ClassOf(elementType);
  if (!element || element->form >= Class::Form::Reference || lengths->length > kLargestRank) {
    throw NotSupportedException("There are no arrays of this type.");
  }
  Runtime& runtime = thread.runtime;
  const std::span<const int32_t> all = lengths->Items<int32_t>();
  // A single length makes the plain kind of array, by another overload than several dimensions do.
  if (all.size() == 1) return runtime.heap->NewArray(runtime.loader->ArrayOf(*element), all[0]);
  return runtime.heap->NewArray(runtime.loader->ArrayOf(*element, lengths->length), all);
}

Object* Load(Thread& thread, ArrayObject* self, int32_t index) {
  return thread.runtime.heap->Box(ElementOf(self), Range(self, index));
}

void Zero(Thread& thread, ArrayObject* array, int32_t index, int32_t count) {
  std::byte* place = Range(array, index, count);
  // The heap hears of it while the old elements are still in place, so this has to stay before the
  // `memset`.
  thread.runtime.heap->Overwriting(ElementOf(array), place, count);
  std::memset(place, 0, count * StrideOf(array));
}

void Store(Thread& thread, ArrayObject* self, int32_t index, Object* value) {
  // Null stands for the zero of the element type: in an array of Int32 it stores 0.
  if (!value) return Zero(thread, self, index, 1);
  std::byte* place = Range(self, index);
  Class& element = ElementOf(self);
  // Numbers come before the test for the exact type, so that a boxed Int32 of 7 enters an array of
  // Double as 7.0. The outer call gives the type to read, the inner one the type to write. Numbers
  // hold no references, so the heap isn't told.
  if (Widens(*value->type, element)) {
    return WithNumber(value->type->kind, [&]<class From>(From) {
      WithNumber(element.kind, [&]<class To>(To) { *reinterpret_cast<To*>(place) = To(*value->Boxed<From>()); });
    });
  }
  if (!element.Accepts(*value->type)) throw InvalidCastException("Object cannot be stored in an array of this type.");
  thread.runtime.heap->Overwriting(element, place);
  thread.runtime.heap->Unbox(element, value, place);
}

bool FitsAsItIs(Class& from, Class& to) {
  // References may go to the same or a more general type, which needs no look at the single
  // objects. Values need the same type once enums are replaced by their integers. Int32 to Object
  // fails, since it would need boxing.
  return from.kind == Kind::Object ? to.kind == Kind::Object && to.Accepts(from) : &Underlying(from) == &Underlying(to);
}

bool TryMove(Thread& thread, ArrayObject* source, int32_t from, ArrayObject* target, int32_t to, int32_t count) {
  // Everything is checked before the first element moves, so after false the target is unchanged.
  if (!source || !target || !Holds(source->length, from, count) || !Holds(target->length, to, count)) return false;
  if (source->type != target->type &&
      (Rank(source) != Rank(target) || !FitsAsItIs(ElementOf(source), ElementOf(target)))) {
    return false;
  }
  // One stride serves both arrays, because elements that fit as they are have the same size.
  const size_t stride = StrideOf(source);
  thread.runtime.heap->Copy(ElementOf(target), target->Data() + to * stride, source->Data() + from * stride, count);
  return true;
}

bool MayConvert(ArrayObject* source, ArrayObject* target) {
  Class &from = ElementOf(source), &to = ElementOf(target);
  // Judges by the types alone; single elements may still fail. Between values only widening
  // counts.
  if (from.IsValueType() && to.IsValueType()) return Widens(from, to);
  // An object's own class may implement an interface that its declared type doesn't mention, so an
  // interface on either side can't be ruled out. Otherwise one type must accept the other, which
  // covers casts in both directions, boxing and unboxing.
  const bool mayImplement = !from.IsValueType() && !to.IsValueType() && (from.IsInterface() || to.IsInterface());
  return mayImplement || to.Accepts(from) || from.Accepts(to);
}

void RepeatFirst(Thread& thread, ArrayObject* array, int32_t index, int32_t count) {
  std::byte* first = Range(array, index, count);
  // Copies what is already filled, doubling it each time: for a count of 10 the runs are 1, 2, 4
  // and 2. A run is never longer than the filled part, so source and target don't overlap. The
  // first element must be set beforehand; counts of 0 and 1 copy nothing.
  for (int32_t filled = 1, run; filled < count; filled += run) {
    run = std::min(filled, count - filled);
    thread.runtime.heap->Copy(ElementOf(array), first + filled * StrideOf(array), first, run);
  }
}

void Mirror(Thread& thread, ArrayObject* array, int32_t index, int32_t count) {
  std::byte* first = Range(array, index, count);
  Class& element = ElementOf(array);
  if (IsNumber(element)) {
    return WithNumber(element.kind, [&]<class T>(T) { std::ranges::reverse(array->Items<T>().subspan(index, count)); });
  }
  // The swaps below move bare bytes past the heap, so it is told about the whole range first.
  thread.runtime.heap->Overwriting(element, first, count);
  const size_t stride = StrideOf(array);
  // Of five elements, 0 swaps with 4 and 1 with 3, and the middle one stays. For none, `high`
  // starts at -1 and nothing runs.
  for (int32_t low = 0, high = count - 1; low < high; ++low, --high) {
    std::swap_ranges(first + low * stride, first + (low + 1) * stride, first + high * stride);
  }
}

bool TrySortNumbers(ArrayObject* array, int32_t index, int32_t count) {
  if (!IsNumber(ElementOf(array))) return false;
  WithNumber(ElementOf(array).kind, [&]<class T>(T) {
    T* first = reinterpret_cast<T*>(Range(array, index, count));
    T* last = first + count;
    // NaN compares false with everything, which breaks the order that `std::sort` requires. So
    // NaNs go to the front and only the rest is sorted: 2, NaN, 1 becomes NaN, 1, 2.
    if constexpr (std::is_floating_point_v<T>) first = std::partition(first, last, [](T x) { return std::isnan(x); });
    std::sort(first, last);
  });
  return true;
}

/// The order of `CompareTo`, in which NaN comes first.
template <class T>
bool Precedes(T x, T y) {
  // Only NaN differs from itself. It precedes any number, and two NaNs count as equal.
  return x < y || (x != x && y == y);
}

bool TrySortIndices(ArrayObject* keys, ArrayObject* indices, int32_t index, int32_t count, bool isDescending) {
  if (!IsNumber(ElementOf(keys))) return false;
  // `indices` has to be an array of Int32. Only its elements are reordered; the keys stay where
  // they are.
  const std::span<int32_t> range(reinterpret_cast<int32_t*>(Range(indices, index, count)), count);
  // The comparison below reads keys without a check, so every index is tested before sorting
  // starts.
  if (!std::ranges::all_of(range, [&](int32_t at) { return Holds(keys->length, at, 1); })) {
    throw IndexOutOfRangeException();
  }
  WithNumber(ElementOf(keys).kind, [&]<class T>(T) {
    std::ranges::stable_sort(range, [values = keys->Data<T>(), isDescending](int32_t x, int32_t y) {
      // Descending swaps the arguments instead of reversing the result, so equal keys keep their
      // order either way: keys 5, 3, 5 give the indices 0, 2, 1.
      return isDescending ? Precedes(values[y], values[x]) : Precedes(values[x], values[y]);
    });
  });
  return true;
}

template <class Key>
int32_t Search(ArrayObject* array, Key key, int32_t index, int32_t count) {
  const Key* items = reinterpret_cast<Key*>(Range(array, index, count));
  // The last class found to have no equality of its own, so that a run of objects of one class
  // asks only once.
  [[maybe_unused]] Class* plain = nullptr;
  for (int32_t i = 0; i < count; ++i) {
    if constexpr (std::is_same_v<Key, Keys::Identity>) {
      if (Object* item = items[i].object; item && item->type != plain) {
        // Gives up only on reaching such an object; a match before it has already been returned.
        if (HasOwnEquality(*item->type)) return kNeedsHotCode;
        plain = item->type;
      }
    }
    if (items[i] == key) return index + i;
  }
  return -1;
}

NativeBody SearchPlain(Method& method) {
  // The class in `arguments[0]` decides which `Search` is used; the body passed along only answers
  // `kNeedsHotCode`.
  return ForKey(
      *method.arguments[0], Always<kNeedsHotCode>(method), []<class Key>(Key) { return Native<Search<Key>>; });
}

const Natives arrays(
    "System.Array",
    {
        {"get_Length", Native<Length>},
        {"get_Rank", Native<Rank>},
        {"GetLength", Native<GetLength>},
        {"Create", Native<Create>},
        {"Load", Native<Load>},
        {"Store", Native<Store>},
        {"Zero", Native<Zero>},
        {"TryMove", Native<TryMove>},
        {"MayConvert", Native<MayConvert>},
        {"RepeatFirst", Native<RepeatFirst>},
        {"Mirror", Native<Mirror>},
        {"TrySortNumbers", Native<TrySortNumbers>},
        {"TrySortIndices", Native<TrySortIndices>},
        {"SearchPlain", Chosen(SearchPlain)},
    });

int32_t CompareIntegers(Method& method, const void* x, const void* y) {
  return WithNumber(method.arguments[0]->kind, [&]<class T>(T) {
    const T a = *static_cast<const T*>(x), b = *static_cast<const T*>(y);
    // A difference could overflow, as with the smallest Int32 and 1; two comparisons give -1, 0 or
    // 1 for any integers.
    return (a > b) - (a < b);
  });
}

const Natives natural("System.Collections.Generic.Natural", {{"CompareIntegers", Native<CompareIntegers>}});

std::span<std::byte> BytesOf(ArrayObject* array, const char* name) {
  if (!array) throw ArgumentNullException(name);
  if (!IsNumber(ElementOf(array))) throw ArgumentException("Object must be an array of primitives.", name);
  // Counted in bytes: three elements of Int64 give 24.
  return {array->Data(), array->length * StrideOf(array)};
}

std::byte& ByteAt(ArrayObject* array, int32_t index) {
  const std::span<std::byte> bytes = BytesOf(array, "array");
  if (!Holds(std::ssize(bytes), index, 1)) throw ArgumentOutOfRangeException("index");
  return bytes[index];
}

int32_t ByteLength(ArrayObject* array) {
  const size_t length = BytesOf(array, "array").size();
  // 300 million elements of Int64 already take 2.4 billion bytes, more than an Int32 can tell.
  if (length > INT32_MAX) throw OverflowException();
  return static_cast<int32_t>(length);
}

uint8_t GetByte(ArrayObject* array, int32_t index) { return static_cast<uint8_t>(ByteAt(array, index)); }
void SetByte(ArrayObject* array, int32_t index, uint8_t value) { ByteAt(array, index) = std::byte{value}; }

void BlockCopy(ArrayObject* source, int32_t from, ArrayObject* target, int32_t to, int32_t count) {
  const std::span<std::byte> read = BytesOf(source, "src"), written = BytesOf(target, "dst");
  if ((from | to | count) < 0) {
    // With several negative numbers, the first in the order of the parameters is named.
    throw ArgumentOutOfRangeException(
        from < 0 ? "srcOffset"
        : to < 0 ? "dstOffset"
                 : "count",
        "Non-negative number required.");
  }
  if (!Holds(std::ssize(read), from, count) || !Holds(std::ssize(written), to, count)) {
    throw ArgumentException("Offset and length were out of bounds for the array.");
  }
  // Source and target may be the same array with ranges that overlap, which `memcpy` doesn't
  // allow.
  std::memmove(written.data() + to, read.data() + from, count);
}

const Natives buffers("System.Buffer",
                      {
                          {"ByteLength", Native<ByteLength>},
                          {"GetByte", Native<GetByte>},
                          {"SetByte", Native<SetByte>},
                          {"BlockCopy", Native<BlockCopy>},
                      });

}  // namespace
}  // namespace Engine::Hot
