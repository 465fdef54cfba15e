/*
 * Builds instructions from small nested nodes. A node's `Get` first runs the nodes inside it, from
 * left to right, and then takes its own operands, so the code must hold them in that order.
 * `kShape` describes the same nesting at compile time, and the lists at the end name the
 * combinations of addresses that loads and stores have. False from a `Get` means that the
 * instruction has failed, and the nodes around it pass that on without taking more.
 */
#pragma once

#include "engine/hot/machine/catalog.h"

/// The nodes that fetch values and find addresses. `Get` takes the node's operands and gives a value of its `Type`.
namespace Engine::Hot::Threaded {

template <class T>
struct Register {
  using Type = T;
  static constexpr Shape kShape = Head(Tag::Register, kKindOf<T>);
  HOT_INLINE static bool Get(Cpu& cpu, T& value) {
    value = cpu.TakeValue<T>();
    return true;
  }
};

template <class T>
struct Accumulator {
  using Type = T;
  // Takes no operand from the code, so only the shape tells an instruction of this kind from one
  // that names a register.
  static constexpr Shape kShape = Head(Tag::Accumulator, kKindOf<T>);
  HOT_INLINE static bool Get(Cpu& cpu, T& value) {
    value = cpu.Accumulator<T>();
    return true;
  }
};

template <class T>
struct Constant {
  using Type = T;
  static constexpr Shape kShape = Head(Tag::Constant, kKindOf<T>);
  HOT_INLINE static bool Get(Cpu& cpu, T& value) {
    value = cpu.Take<T>();
    return true;
  }
};

/// A value on the way that also goes to a register, like the counter of a loop.
template <class Value>
struct Keep {
  using Type = Value::Type;
  static constexpr Shape kShape = ShapeOf<Value>(Head(Tag::Keep));
  HOT_INLINE static bool Get(Cpu& cpu, Type& value) {
    if (!Value::Get(cpu, value)) return false;
    // The register follows the operands of `Value` in the code, and it keeps its old content when
    // `Value` fails.
    Write(cpu.TakeRegister(), value);
    return true;
  }
};

// Gives the address of the register itself, where `Register` gives what is in it.
struct InFrame {
  using Type = Word;
  static constexpr Shape kShape = Head(Op::Address);
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    address = WordOf(cpu.TakeRegister());
    return true;
  }
};

template <class Base>
HOT_INLINE bool GetPresent(Cpu& cpu, Word& base) {
  // Null must be found here, before an offset is added, as a null base plus 16 would no longer
  // look like null.
  if (!Base::Get(cpu, base)) return false;
  if (!base) [[unlikely]]
    return cpu.Fail<Stop::NullReference>();
  return true;
}

template <class Base>
struct Member {
  using Type = Word;
  static constexpr Shape kShape = ShapeOf<Base>(Head(Op::FieldAddress));
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    if (!GetPresent<Base>(cpu, address)) return false;
    address += cpu.Take<uint32_t>();
    return true;
  }
};

// The length comes right behind the object header.
constexpr uint32_t kLengthOffset = sizeof(Object);

template <class Array, class Index>
HOT_INLINE bool GetInBounds(Cpu& cpu, Word& array, uint32_t& index) {
  // A null array is reported before the index is even fetched. The index is compared unsigned, so
  // -1 arrives as 4294967295 and fails the same single test as one that is too large.
  if (!GetPresent<Array>(cpu, array) || !Index::Get(cpu, index)) return false;
  if (index >= Read<uint32_t>(PointerOf(array + kLengthOffset))) [[unlikely]]
    return cpu.Fail<Stop::IndexOutOfRange>();
  return true;
}

template <size_t size>
struct Sized {
  template <class Array, class Index>
  struct Element {
    using Type = Word;
    static constexpr Shape kShape = ShapeOf<Array, Index>(Head(Tag::Element, Kind::Void, size));
    HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
      uint32_t index;
      if (!GetInBounds<Array, Index>(cpu, address, index)) return false;
      // Elements start right behind `ArrayObject`: with a size of 4, index 3 lies 12 bytes
      // further. The product has the width of `size_t`.
      address += sizeof(ArrayObject) + index * size;
      return true;
    }
  };
};

/// An element whose size is an operand.
template <class Array, class Index>
struct Strided {
  using Type = Word;
  static constexpr Shape kShape = ShapeOf<Array, Index>(Head(Tag::Strided));
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    uint32_t index;
    if (!GetInBounds<Array, Index>(cpu, address, index)) return false;
    // Widened before the multiplication, since 268435456 * 16 is 4294967296 and would wrap to 0 in
    // 32 bits.
    address += sizeof(ArrayObject) + Word{index} * cpu.Take<uint32_t>();
    return true;
  }
};

/// The same in an array of rank 2.
template <class Array, class Row, class Column>
struct Grid {
  using Type = Word;
  static constexpr Shape kShape = ShapeOf<Array, Row, Column>(Head(Tag::Grid));
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    uint32_t row, column;
    if (!GetPresent<Array>(cpu, address) || !Row::Get(cpu, row) || !Column::Get(cpu, column)) return false;
    // The two lengths fill one slot ahead of the elements, which is why `kSlot` is added below.
    // With lengths 2 and 5, row 1 and column 3 give element 1 * 5 + 3 = 8.
    const auto* lengths = PointerOf<uint32_t>(address + sizeof(ArrayObject));
    if (row >= lengths[0] || column >= lengths[1]) [[unlikely]]
      return cpu.Fail<Stop::IndexOutOfRange>();
    address += sizeof(ArrayObject) + kSlot + (Word{row} * lengths[1] + column) * cpu.Take<uint32_t>();
    return true;
  }
};

/// `Stored` is the type in memory.
template <class Stored, class Address>
struct Load {
  using Type = Held<Stored>;
  static constexpr Shape kShape = ShapeOf<Address>(Head(Op::Load, kKindOf<Stored>));
  HOT_INLINE static bool Get(Cpu& cpu, Type& value) {
    Word address;
    if (!Address::Get(cpu, address)) return false;
    value = Read<Stored>(PointerOf(address));
    return true;
  }
};

using Reference = Register<Word>;
using Integer = Register<uint32_t>;
template <class T>
using Field = Load<T, Member<Reference>>;
template <class T>
using Static = Load<T, Constant<Word>>;
template <class T, class Array = Reference, class Index = Integer>
using Item = Load<T, typename Sized<sizeof(T)>::template Element<Array, Index>>;

template <class T>
constexpr List<Register<T>, Accumulator<T>> kVariables;
template <class T>
constexpr List<Register<T>, Constant<T>> kPlain;
template <class T>
constexpr List<Register<T>, Accumulator<T>, Constant<T>> kLeaves;
template <class T>
constexpr List<Field<T>, Item<T>> kFetched;

/// Finds out what `IsA` doesn't know yet.
bool Judge(Runtime& runtime, Class& actual, Class& type);

HOT_INLINE bool IsA(Cpu& cpu, Object& object, Class& type) {
  Class& actual = *object.type;
  if (&actual == &type) return true;
  // A selector past the end of the table and a verdict of 0 both mean that the answer isn't known
  // yet. `Judge` then works it out and remembers it for the next time.
  if (type.selector < actual.verdicts.size()) [[likely]] {
    if (const int8_t verdict = actual.verdicts[type.selector]) [[likely]]
      return verdict > 0;
  }
  cpu.Note();
  return Judge(*cpu.runtime, actual, type);
}

/// An array that can hold the object in a register.
template <class Array>
struct Fitting {
  using Type = Word;
  static constexpr Shape kShape = ShapeOf<Array>(Head(Tag::Fitting));
  HOT_INLINE static bool Get(Cpu& cpu, Word& array) {
    if (!GetPresent<Array>(cpu, array)) return false;
    Object* value = cpu.TakeValue<Object*>();
    // Null fits every array. The element class is read from the array itself, because an array of
    // strings may be at hand as an array of objects.
    if (!value || IsA(cpu, *value, *PointerOf<Object>(array)->type->element)) [[likely]]
      return true;
    return cpu.Fail<Stop::ArrayTypeMismatch>();
  }
};

/// An array whose elements are of a given class.
template <class Array>
struct Exactly {
  using Type = Word;
  static constexpr Shape kShape = ShapeOf<Array>(Head(Tag::Exactly));
  HOT_INLINE static bool Get(Cpu& cpu, Word& array) {
    if (!GetPresent<Array>(cpu, array)) return false;
    // Compares for identity and not with `IsA`: an address can be used to read and to write, so a
    // subclass won't do.
    return PointerOf<Object>(array)->type->element == cpu.Take<Class*>() || cpu.Fail<Stop::ArrayTypeMismatch>();
  }
};

/// The ways to an address that loads and stores of a `T` have.
template <class T>
constexpr auto kAddresses =
    List<InFrame, Constant<Word>, Grid<Reference, Integer, Integer>, Grid<Field<Word>, Integer, Integer>>() +
    Each<Member>(
        kVariables<Word> + kFetched<Word> + List<Strided<Reference, Integer>, Strided<Field<Word>, Integer>>()) +
    Each<Sized<sizeof(T)>::template Element>(kVariables<Word> + List<Field<Word>>(), kLeaves<uint32_t>) +
    Each<Sized<sizeof(T)>::template Element>(List<Constant<Word>>(), kVariables<uint32_t>) +
    Each<Sized<sizeof(T)>::template Element>(List<Static<Word>, Item<Word>>(), List<Integer>());

}  // namespace Engine::Hot::Threaded
