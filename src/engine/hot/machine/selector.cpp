// Finds the instruction that does the most steps at once.

#include "engine/hot/machine/operations.h"
#include "engine/hot/machine/structs.h"
#include "engine/hot/machine/tree.h"

namespace Engine::Hot::Threaded {
namespace {

using Cil::Relation;

// Add returns false at the sixth step, which also keeps _waiting and _written within their bounds.
constexpr size_t kLongestRun = 6;
// Sizes the pool that New hands out without a bounds check. A change that makes one step build
// more nodes than this must raise it.
constexpr size_t kMostNodesOfStep = 16;

bool IsReal(Kind kind) { return kind == Kind::Float || kind == Kind::Double; }
// Relies on Kind listing the 8 and 16 bit integers in one block that ends right before Int32.
bool IsNarrow(Kind kind) { return kind >= Kind::Int8 && kind < Kind::Int32; }

/// As a number, with its sign.
Kind NumberKind(Kind kind) {
  if (kind == Kind::Object || kind == Kind::Pointer) return Kind::UInt64;
  return IsNarrow(kind) ? Kind::Int32 : kind;
}

// A narrow load keeps its exact kind, because the sign decides how the value is extended. Wider
// ones need no extension, so their held kind will do.
Kind LoadedKind(Kind kind) { return IsNarrow(kind) ? kind : HeldKind(kind); }

// A store only cuts off the high bits, so signed and unsigned narrow kinds share a shape. Object
// stays apart from other values of its size, because a stored reference has instructions of its
// own.
Kind StoredKind(Kind kind) {
  if (IsNarrow(kind)) return SizeOf(kind) == 1 ? Kind::UInt8 : Kind::UInt16;
  return kind == Kind::Object ? kind : HeldKind(kind);
}

// The relation that holds when the two sides change places: a < b becomes b > a, while equality
// stays as it is. The table is indexed by the enum's value, so it must follow the order of
// Cil::Relation.
Relation Mirrored(Relation relation) {
  using enum Relation;
  constexpr Relation kMirrored[] = {Equal, NotEqual, Greater, GreaterOrEqual, Less, LessOrEqual};
  return kMirrored[static_cast<int>(relation)];
}

uint32_t SizeOfValue(const Step& step) {
  return step.kind == Kind::Struct ? step.type->GetLayout().size : SizeOf(step.kind);
}

/// Takes steps one by one, as long as they are the postfix form of a tree: each step consumes the latest results that
/// still wait, and nothing else that the run has written. An instruction thus does all in the order of the steps.
class Run {
 public:
  explicit Run(Assembler& assembler) : _assembler(assembler) {}

  /// False when the run can't go on after this step.
  bool Add(const Step& step) {
    // Both describe a single step. A broken step ends the run, so the flag never has to outlive
    // it.
    _isBroken = false;
    _taken = 0;
    // Remembers the first step in this range of operations, which Emit blames in place of the last
    // step.
    if (!_blamed && step.op >= Op::Load && step.op <= Op::Length) _blamed = &step;
    ++_length;
    if (Statement(step)) return false;
    const auto [value, kind] = Value(step);
    if (!value || _isBroken) return false;
    // Offered before its own result is pushed, so _depth counts only older results that nothing
    // has consumed, and the recorded number of writes leaves this one out.
    Offer(step, New(Head(Tag::Assign), {value}) << Slot(step.result), kind);
    _waiting[_depth++] = _written[_writes++] = {value, step.result, kind};
    return _length < kLongestRun;
  }

  void Skip() { ++_skipped; }

  /// Emits the longest instruction that was found, and says how many steps that does.
  size_t Emit() {
    // Zero tells the caller that no listed instruction fits even the first step.
    if (!_best.tree) return 0;
    const Step& last = *_best.last;
    _assembler.Blame(_best.blamed ? *_best.blamed : last);
    _assembler.EmitListed(_best.tree->Spell(_best.spelling), _best.blamed);
    _best.tree->PutOperands(_assembler, _best.spelling);
    // The target follows the operands of the tree, so an instruction that jumps has to take it
    // last.
    if (last.op == Op::JumpIf) _assembler.PutTarget(last.target);
    // These are the results of the inner steps. Their slots are reported even where a dying value
    // never reached its slot, and before the final result is announced as accumulated.
    for (size_t i = 0; i < _best.writes; ++i) _assembler.Wrote(_written[i].offset, SizeOf(_written[i].kind));
    if (_best.result != Kind::Void) _assembler.Accumulated(last.result, _best.result);
    else if (last.op == Op::Store || last.op == Op::Clear) _assembler.WroteThroughPointer();
    else if (last.op == Op::Zero) _assembler.Wrote(last.result, last.offset);
    else if (last.op == Op::Move || last.op == Op::Load || last.op == Op::LoadElement)
      _assembler.Wrote(last.result, SizeOfValue(last));
    return _best.length;
  }

 private:
  struct Result {
    const Tree* tree;
    uint32_t offset;
    Kind kind;
  };
  struct Typed {
    const Tree* tree = nullptr;
    Kind kind = Kind::Void;
  };

  // Nodes are never given back during a run: later trees and _best point into the array, which
  // doesn't move.
  Tree& New(Shape head, std::initializer_list<const Tree*> parts = {}) { return _nodes[_nodeCount++] = {head, parts}; }

  // Refuses while an older result still waits. For t1 = a + b, t2 = c + d, t3 = t1 * t2 the second
  // step is refused because t1 waits, but the third has consumed both and is offered. A later
  // success replaces an earlier one, so the longest run wins, and a failure leaves the last good
  // one in place.
  bool Offer(const Step& step, const Tree& tree, Kind result = Kind::Void) {
    const auto spelling = _isBroken || _depth > 0 ? std::nullopt : tree.BestSpelling();
    if (spelling) _best = {&tree, &step, _blamed, _length + _skipped, _writes, result, *spelling};
    return spelling.has_value();
  }

  /// Accumulators get the high bits: the spellings that do without one are tried last.
  void AllowOther(Tree& tree, Shape otherHead) {
    // A node with parts gets a swap bit and a leaf an accumulator bit, four of each at most. Swaps
    // use 1, 2, 4 and 8 and stop at 16; accumulators use 16 to 128, after which the shift
    // overflows the byte to 0. When the bits run out, the node just keeps its only form.
    uint8_t& next = tree.count ? _nextSwap : _nextAccumulator;
    if (next == (tree.count ? kFirstAccumulator : 0)) return;
    tree.otherHead = otherHead;
    tree.bits |= tree.bit = next;
    next <<= 1;
  }

  // Breaks the step if the range overlaps a slot that the run has written, since a consumed result
  // may exist only inside the tree and not in its slot. The ranges are half open: a write of 4
  // bytes at 8 doesn't clash with a read at 12.
  void Reads(uint32_t offset, uint32_t size) {
    for (const Result& written : std::span(_written).first(_writes))
      _isBroken |= written.offset < offset + size && offset < written.offset + SizeOf(written.kind);
  }

  // The operand's width has to match what the instruction takes from the stream, so 4 byte kinds
  // are cut to 32 bits.
  const Tree* Number(uint64_t bits, Kind kind) {
    Tree& constant = New(Head(Tag::Constant, kind));
    return SizeOf(kind) == 4 ? &(constant << static_cast<uint32_t>(bits)) : &(constant << bits);
  }

  /// The operands of a step are taken from the last to the first.
  const Tree* Take(const Operand& operand, Kind kind) {
    // Only the top of the stack can be consumed. If t1 and t2 wait in that order, t1 - t2 takes t2
    // and then t1, but t2 - t1 finds t1 below the top, falls through to Reads and is broken.
    kind = HeldKind(kind);
    if (operand.IsConstant()) return Number(operand.bits, kind);
    if (_depth > 0 && _waiting[_depth - 1].offset == operand.offset && _waiting[_depth - 1].kind == kind) {
      ++_taken;
      const Tree* value = _waiting[--_depth].tree;
      // A value that is used again later must reach its slot as well, which is what Keep adds.
      return operand.dies ? value : &(New(Head(Tag::Keep), {value}) << Slot(operand.offset));
    }
    Reads(operand.offset, SizeOf(kind));
    Tree& leaf = New(Head(Tag::Register, kind)) << Slot(operand.offset);
    if (_assembler.IsAccumulated(operand.offset, kind)) AllowOther(leaf, Head(Tag::Accumulator, kind));
    return &leaf;
  }

  const Tree* InFrame(uint32_t offset) { return &(New(Head(Op::Address)) << Slot(offset)); }
  // For bytes that the instruction reads from the frame itself. InFrame alone serves for targets
  // and for bare addresses, which read nothing.
  const Tree* ReadInFrame(uint32_t offset, uint32_t size) {
    Reads(offset, size);
    return InFrame(offset);
  }

  const Tree* Member(const Operand& base, uint32_t offset) {
    // A known object folds into one address: base 0x1000 with offset 16 becomes the constant
    // 0x1010. A null base isn't folded, or the bare offset would pass for an address.
    if (base.IsConstant() && base.bits) return Number(base.bits + offset, Kind::UInt64);
    return &(New(Head(Op::FieldAddress), {Take(base, Kind::Object)}) << offset);
  }

  /// The array of a step on an element, with the check of its class.
  const Tree* Array(const Step& step) {
    const Tree* array = Take(step.a, Kind::Object);
    if (!step.isChecked) return array;
    if (step.op == Op::ElementAddress) return &(New(Head(Tag::Exactly), {array}) << step.type);
    // Only a reference stored into an element needs the test against the array's class, and a
    // constant null fits in any array.
    if (step.op != Op::StoreElement || step.kind != Kind::Object || (step.c.IsConstant() && !step.c.bits)) return array;
    // The test finds the value through its slot, so the value can be neither a constant nor
    // something this run has just calculated.
    _isBroken |= step.c.IsConstant();
    Reads(step.c.offset, sizeof(Word));
    return &(New(Head(Tag::Fitting), {array}) << Slot(step.c.offset));
  }

  // Takes the indexes before the array, as the order from last to first demands. For plain kinds
  // the size is part of the shape; for structs and element addresses it is an operand, so one
  // instruction serves any size. Two arguments make a grid, and any other number of them breaks
  // the run.
  const Tree* Element(const Step& step) {
    const bool isStrided = step.op == Op::ElementAddress || step.kind == Kind::Struct;
    const uint32_t size = isStrided ? step.type->GetLayout().size : SizeOf(step.kind);
    if (step.arguments.size() == 2) {
      const Tree* column = Take(step.arguments[1], Kind::Int32);
      const Tree* row = Take(step.arguments[0], Kind::Int32);
      return &(New(Head(Tag::Grid), {Array(step), row, column}) << size);
    }
    _isBroken |= !step.arguments.empty();
    const Tree* index = Take(step.b, Kind::Int32);
    if (isStrided) return &(New(Head(Tag::Strided), {Array(step), index}) << size);
    return &New(Head(Tag::Element, Kind::Void, size), {Array(step), index});
  }

  const Tree* Place(const Step& step) {
    return step.op == Op::LoadElement || step.op == Op::StoreElement ? Element(step) : Member(step.a, step.offset);
  }

  const Tree* Loaded(Kind kind, const Tree* address) { return &New(Head(Op::Load, LoadedKind(kind)), {address}); }

  const Tree* Pair(const Step& step, Shape head, Kind right, std::optional<Shape> swapped) {
    const Tree* b = Take(step.b, right);
    Tree& pair = New(head, {Take(step.a, step.kind), b});
    // Two results of the run were calculated in a fixed order, which an exchange would reverse.
    // With one at most, the sides may change places.
    if (swapped && _taken < 2) AllowOther(pair, *swapped);
    return &pair;
  }

  const Tree* Comparison(const Step& step) {
    const bool isEquality = step.relation == Relation::Equal || step.relation == Relation::NotEqual;
    // Equality compares bits alike for signed and unsigned integers, so they share a shape. An
    // order depends on the sign.
    const Kind kind = isEquality ? HeldKind(step.kind) : NumberKind(step.kind);
    const bool isUnordered = step.isUnordered && IsReal(kind);
    return Pair(
        step, TestHead(step.relation, kind, isUnordered), kind, TestHead(Mirrored(step.relation), kind, isUnordered));
  }

  template <class T>
  const Tree* ByConstant(const Step& step) {
    const auto divisor = static_cast<T>(step.b.bits);
    // Divisors of 0 and 1 and negative ones go to the general division. Nothing is taken before
    // this test, so Calculation can try the next type without harm to the run.
    if (step.kind != kKindOf<T> || divisor < 2) return nullptr;
    const Shape head = Head(Tag::ByConstant, step.kind, step.op == Op::Remainder);
    return &(New(head, {Take(step.a, step.kind)}) << Divisor<T>::Of(divisor));
  }

  const Tree* Calculation(const Step& step) {
    const Op op = step.op;
    const bool divides = op == Op::Divide || op == Op::Remainder;
    const bool isChecked = step.isChecked && op <= Op::Multiply && !IsReal(step.kind);
    if (divides && step.b.IsConstant()) {
      for (auto way : {&Run::ByConstant<int32_t>, &Run::ByConstant<uint32_t>, &Run::ByConstant<int64_t>}) {
        if (const Tree* tree = (this->*way)(step)) return tree;
      }
    }
    // The sign matters only to division, overflow checks and right shifts. Elsewhere the held kind
    // saves a second set of instructions.
    const Kind kind = divides || isChecked || op == Op::ShiftRight ? NumberKind(step.kind) : HeldKind(step.kind);
    // Saves listing subtractions of constants: x - 5 in 32 bits becomes x + 0xFFFFFFFB. It would
    // be wrong with an overflow check, which tests another condition, and for reals, whose bits
    // aren't an integer.
    if (op == Op::Subtract && step.b.IsConstant() && !isChecked && !IsReal(kind))
      return &New(Head(Op::Add, kind), {Take(step.a, kind), Number(-step.b.bits, kind)});
    const Shape head = Head(op, kind, isChecked);
    const bool commutes = op == Op::Add || op == Op::Multiply || (op >= Op::And && op <= Op::Xor);
    return Pair(step, head, op >= Op::ShiftLeft ? Kind::Int32 : kind, commutes ? std::optional(head) : std::nullopt);
  }

  const Tree* Converted(const Step& step) {
    const Kind from = NumberKind(step.from), to = IsNarrow(step.kind) ? step.kind : NumberKind(step.kind);
    const bool isChecked = step.isChecked && !IsReal(to);
    // A narrow source is loaded again from its slot to extend it properly, and a constant has no
    // slot.
    _isBroken |= IsNarrow(step.from) && step.a.IsConstant();
    const Tree* value =
        IsNarrow(step.from) ? Loaded(step.from, ReadInFrame(step.a.offset, SizeOf(step.from))) : Take(step.a, from);
    // Such a conversion changes no bits, so the value passes through without a node of its own.
    if (!isChecked && !IsNarrow(to) && HeldKind(from) == HeldKind(to)) return value;
    return &New(ConversionHead(from, to, isChecked), {value});
  }

  /// What a step with a result in a register calculates.
  Typed Value(const Step& step) {
    // The two range tests below depend on the order of Op. An operation that isn't handled yields
    // a null tree, which ends the run in Add.
    const Kind kind = HeldKind(step.kind);
    if (step.op >= Op::Add && step.op <= Op::ShiftRight) return {Calculation(step), kind};
    if (step.op >= Op::Negate && step.op <= Op::Floor) return {&New(Head(step.op, kind), {Take(step.a, kind)}), kind};
    switch (step.op) {
      case Op::Move: return {Take(step.a, kind), kind};
      case Op::Address: return {InFrame(step.a.offset), Kind::UInt64};
      case Op::Convert: return {Converted(step), kind};
      case Op::Compare: return {Comparison(step), Kind::UInt32};
      case Op::Load:
      case Op::LoadElement: return {Loaded(step.kind, Place(step)), kind};
      case Op::FieldAddress: return {Member(step.a, step.offset), Kind::UInt64};
      case Op::ElementAddress: return {Element(step), Kind::UInt64};
      case Op::Length: return {Loaded(Kind::Int32, Member(step.a, kLengthOffset)), Kind::UInt32};
      default: return {};
    }
  }

  const Tree* Overwritten(const Step& step, const Tree* address) {
    // Only a type that holds references needs the heap told before its old value goes.
    if (step.type->GetLayout().references.empty()) return address;
    return &(New(Head(Tag::Overwritten), {address}) << step.type);
  }

  void Copy(const Step& step, const Tree* from, const Tree* to) {
    const Tree* size = Number(SizeOfValue(step), Kind::UInt32);
    // Tries the exact row of widths first and then 0, the copy of any length, for rows that have
    // no instruction.
    for (uint64_t pattern : {PatternOf(PiecesOf(*step.type)), uint64_t{0}}) {
      if (Offer(step, New(Head(Tag::Copy, Kind::Void, pattern), {size, from, to}))) return;
    }
  }

  void Fill(const Step& step, const Tree* address, uint32_t size) {
    // Same idea as in Copy: a size built into the instruction first, then 0. The size is an
    // operand in both cases.
    for (uint32_t known : {size, 0u}) {
      if (Offer(step, New(Head(Op::Zero, Kind::Void, known), {address}) << size)) return;
    }
  }

  void Store(const Step& step, const Operand& stored) {
    if (step.kind == Kind::Struct)
      return Copy(step, ReadInFrame(stored.offset, SizeOfValue(step)), Overwritten(step, Place(step)));
    const Tree* value = Take(stored, step.kind);
    const size_t takenByValue = _taken;
    const Tree* address = Place(step);
    // The instruction works out the value first, and the steps did the address.
    if (takenByValue && _taken > takenByValue) return;
    // Recognizes x.f = x.f + y: the left part of the value is a load from the very address that is
    // stored to. The tree becomes an update with the address and y, so the address is worked out
    // once. If no such instruction is listed, the plain store below is still offered.
    const bool updates =
        value->count == 2 && !IsNarrow(step.kind) && value->parts[0]->IsLike(*Loaded(step.kind, address));
    if (updates && Offer(step, New(Head(Tag::Update, Kind::Void, value->head), {address, value->parts[1]}))) return;
    Offer(step, New(Head(Op::Store, StoredKind(step.kind)), {value, address}));
  }

  void Return(const Step& step) {
    if (step.kind == Kind::Void) Offer(step, New(Head(Op::Return)));
    else if (step.kind != Kind::Struct) Offer(step, New(Head(Op::Return), {Take(step.a, step.kind)}));
    else Copy(step, ReadInFrame(step.a.offset, SizeOfValue(step)), &New(Head(Tag::Result)));
  }

  /// Offers the instruction for a step that can only be the root of a tree. False for other steps.
  bool Statement(const Step& step) {
    const bool isStruct = step.kind == Kind::Struct;
    switch (step.op) {
      case Op::JumpIf: Offer(step, New(Head(Op::JumpIf), {Comparison(step)})); return true;
      case Op::Return: Return(step); return true;
      case Op::Store: Store(step, step.b); return true;
      case Op::StoreElement: Store(step, step.c); return true;
      case Op::Zero: Fill(step, InFrame(step.result), step.offset); return true;
      case Op::Clear: Fill(step, Overwritten(step, Place(step)), step.type->GetLayout().size); return true;
      case Op::Load:
      case Op::LoadElement:
        if (isStruct) Copy(step, Place(step), InFrame(step.result));
        return isStruct;
      case Op::Move:
        if (isStruct) Copy(step, ReadInFrame(step.a.offset, SizeOfValue(step)), InFrame(step.result));
        // Storing just the low bytes into the frame does the narrowing. It ends the run, as it
        // leaves no value in the tree for a next step.
        if (IsNarrow(step.kind))
          Offer(step, New(Head(Op::Store, StoredKind(step.kind)), {Take(step.a, step.kind), InFrame(step.result)}));
        return isStruct || IsNarrow(step.kind);
      default: return false;
    }
  }

  // Splits the eight bits of a spelling into four for swaps and four for accumulators.
  static constexpr uint8_t kFirstAccumulator = 1 << 4;

  Assembler& _assembler;
  std::array<Tree, kLongestRun * kMostNodesOfStep> _nodes;
  // _waiting is a stack that shrinks as results are consumed; _written only grows, so a second
  // read of a consumed result is still noticed.
  std::array<Result, kLongestRun> _waiting, _written;
  size_t _nodeCount = 0, _depth = 0, _writes = 0, _length = 0, _skipped = 0;
  size_t _taken = 0;  ///< Results that this step has consumed.
  bool _isBroken = false;
  uint8_t _nextSwap = 1, _nextAccumulator = kFirstAccumulator;
  const Step* _blamed = nullptr;
  // A snapshot from the last successful offer, because the counters move on with later steps that
  // may come to nothing.
  struct {
    const Tree* tree = nullptr;
    const Step *last, *blamed;
    size_t length, writes;
    Kind result;
    uint8_t spelling;
  } _best{};
};

}  // namespace

// Returns how many steps the emitted instruction covers, spent ones in between included, or 0 if
// none was emitted. With isAlone it tries the first step only. A run never crosses a label, since
// a jump there must find the start of an instruction.
size_t Select(Assembler& assembler, const Step& first, bool isAlone) {
  Run run(assembler);
  const std::vector<Step>& steps = assembler.routine.steps;
  if (run.Add(first) && !isAlone) {
    for (size_t next = assembler.CurrentStep() + 1; next < steps.size() && !assembler.IsLabel(next); ++next) {
      if (Assembler::IsSpent(steps[next])) run.Skip();
      else if (!run.Add(steps[next])) break;
    }
  }
  return run.Emit();
}

}  // namespace Engine::Hot::Threaded
