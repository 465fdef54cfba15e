/*
 * Lists the instructions that copy and clear structs, and decides in which widths a small struct
 * is moved. PiecesOf turns a type's layout into a row of widths, PatternOf packs that row into a
 * number, and the number in a shape ties a selected tree to the copy compiled for it. Pattern 0 is
 * the fallback for any length. The address types run first and may fail, in which case nothing is
 * copied or cleared. They take their operands in the order in which the tree puts them, so shapes
 * and Get methods must change together.
 */
#include "engine/hot/machine/structs.h"

#include <array>

#include "engine/hot/machine/operands.h"

namespace Engine::Hot::Threaded {
namespace {

// Four slots, as in the widest row of kWays.
constexpr uint32_t kLargestInPieces = 32;

/// Sets a bit for each slot that one field fills.
uint32_t WholeSlots(Class& type, uint32_t offset) {
  if (type.kind != Kind::Struct) return SizeOf(type.kind) == kSlot ? 1u << offset / kSlot : 0;
  uint32_t slots = 0;
  // With a smaller alignment there is no field of a full slot inside, so the search can stop here.
  if (type.GetLayout().alignment < kSlot) return slots;
  for (Hot::Field& field : type.Fields()) {
    // Neither kind of field takes room in an instance.
    if (field.definition->isStatic || field.definition->constant) continue;
    // Fields that overlap could make this search very long, and any answer is a right one.
    if (field.definition->offset) return ~0u;
    slots |= WholeSlots(*field.type, offset + field.offset);
  }
  return slots;
}

template <uint8_t... widths>
struct Pieces {
  static constexpr uint64_t kPattern = PatternOf(std::array{widths...});

  HOT_INLINE static void Copy(Word to, Word from, uint32_t) { CopyFrom<widths...>(to, from); }

 private:
  /// Reads all before it writes any. `volatile` keeps the compiler from joining the pieces.
  template <uint8_t width, uint8_t... rest>
  HOT_INLINE static void CopyFrom(Word to, Word from) {
    using Piece [[gnu::may_alias, gnu::aligned(1)]] = std::conditional_t<width == 4, uint32_t, uint64_t>;
    const Piece piece = *reinterpret_cast<const volatile Piece*>(from);
    // The recursion sits between the read and the write, so widths 4, 4, 8 are read at 0, 4 and 8
    // and then written at 8, 4 and 0.
    if constexpr (sizeof...(rest) > 0) CopyFrom<rest...>(to + width, from + width);
    *reinterpret_cast<volatile Piece*>(to) = piece;
  }
};

struct Bytes {
  static constexpr uint64_t kPattern = 0;
  HOT_INLINE static void Copy(Word to, Word from, uint32_t size) { std::memmove(PointerOf(to), PointerOf(from), size); }
};

/// The place of a value with references that is about to go.
template <class Address>
struct Overwritten {
  static constexpr Shape kShape = ShapeOf<Address>(Head(Tag::Overwritten));
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    // The address comes first because its operands precede the class in the stream. The heap must
    // hear of it while the old references are still in place.
    if (!Address::Get(cpu, address)) return false;
    cpu.Note();
    cpu.runtime->heap->Overwriting(*cpu.Take<Class*>(), PointerOf(address));
    return true;
  }
};

/// Where the caller wants its result. To ask for it is to return.
struct Result {
  static constexpr Shape kShape = Head(Tag::Result);
  HOT_INLINE static bool Get(Cpu& cpu, Word& address) {
    address = WordOf(cpu.Leave());
    return true;
  }
};

/// The first part is the number of bytes.
template <class How, class From, class To>
struct Copy {
  static constexpr Shape kShape = ShapeOf<Constant<uint32_t>, From, To>(Head(Tag::Copy, Kind::Void, How::kPattern));
  HOT_INLINE static bool Run(Cpu& cpu) {
    const auto size = cpu.Take<uint32_t>();
    Word from, to;
    // The source has to be worked out first: when the target is Result, asking for it leaves the
    // method's frame.
    if (!From::Get(cpu, from) || !To::Get(cpu, to)) return false;
    How::Copy(to, from, size);
    return true;
  }
};

/// 0 stands for any size.
template <uint32_t known>
struct Zeroes {
  template <class Address>
  struct Fill {
    static constexpr Shape kShape = ShapeOf<Address>(Head(Op::Zero, Kind::Void, known));
    HOT_INLINE static bool Run(Cpu& cpu) {
      Word address;
      if (!Address::Get(cpu, address)) return false;
      // Taken even when the size is known, since the operand is always in the stream.
      const auto size = cpu.Take<uint32_t>();
      __builtin_memset(PointerOf(address), 0, known ? known : size);
      return true;
    }
  };
};

// Not each possible row is here: 4, 4, 4, 4, 8 isn't, and such a struct is moved by Bytes.
constexpr List<Bytes, Pieces<4>, Pieces<4, 4>, Pieces<4, 4, 4>, Pieces<4, 4, 4, 4>, Pieces<8>, Pieces<8, 8>,
               Pieces<8, 8, 8>, Pieces<8, 8, 8, 8>, Pieces<4, 4, 8>, Pieces<8, 4, 4>, Pieces<8, 4, 4, 8>>
    kWays;
constexpr auto kFields = List<Constant<Word>>() + Each<Member>(kVariables<Word>);
constexpr auto kMemory =
    kFields + List<Strided<Reference, Integer>, Strided<Field<Word>, Integer>, Grid<Reference, Integer, Integer>>();
constexpr List<InFrame> kFrame;

template <uint32_t... sizes>
constexpr auto kFills = (Each<Zeroes<sizes>::template Fill>(kFrame + kFields + Each<Overwritten>(kFields)) + ...);

// One side of each copy is in the frame, as in the trees that the selector builds.
const Catalog structs(Each<Copy>(kWays, kMemory, kFrame),
                      Each<Copy>(kWays, kFrame, kFrame + List<Result>() + kMemory + Each<Overwritten>(kMemory)),
                      kFills<0, 4, 8, 12, 16, 24, 32>);

}  // namespace

std::vector<uint8_t> PiecesOf(Class& type) {
  std::vector<uint8_t> pieces;
  const uint32_t size = type.GetLayout().size;
  if (size > kLargestInPieces || size % 4) return pieces;
  const uint32_t whole = WholeSlots(type, 0);
  // An int, an int and a double give whole = 2, so offsets 0 and 4 get 4 and offset 8 gets 8. The
  // test against size matters when all bits are set: 12 bytes become 8 and 4, not 8 and 8.
  for (uint32_t offset = 0; offset < size; offset += pieces.back())
    pieces.push_back(offset % kSlot == 0 && offset + kSlot <= size && whole >> offset / kSlot & 1 ? kSlot : 4);
  return pieces;
}

}  // namespace Engine::Hot::Threaded
