#include <algorithm>

#include "engine/hot/translator/flow.h"
#include "engine/hot/translator/liveness.h"

namespace Engine::Hot::Translation {
namespace {

/// "`result` holds what this step would give", for as long as none of the ranges and no memory that it read is written.
struct Fact {
  Op op;
  Kind kind, from;
  Cil::Relation relation;
  bool isChecked, isUnordered;
  uint32_t offset;
  Class* type;
  Operand a, b;
  Range result, readsA, readsB;

  static Fact Of(const Step& step) {
    return {step.op,
            step.kind,
            step.from,
            step.relation,
            step.isChecked,
            step.isUnordered,
            step.offset,
            step.kind == Kind::Struct || step.op > Op::Length || step.op == Op::ElementAddress ? step.type : nullptr,
            step.a,
            step.b,
            Written(step),
            step.a.IsRegister() ? Range{step.a.offset, SizeOfA(step)} : Range(),
            step.b.IsRegister() ? Range{step.b.offset, SizeOfB(step)} : Range()};
  }

  bool IsOfSameStep(const Fact& other) const {
    return op == other.op && a == other.a && offset == other.offset && kind == other.kind && b == other.b &&
           from == other.from && relation == other.relation && isChecked == other.isChecked &&
           isUnordered == other.isUnordered && type == other.type;
  }
  bool operator==(const Fact& other) const { return result == other.result && IsOfSameStep(other); }
  bool Reads(Range range) const { return readsA.Overlaps(range) || readsB.Overlaps(range); }
  bool ReadsMemory() const { return op == Op::Load || op == Op::LoadElement; }
};

struct Knowledge {
  static constexpr size_t kMost = 48;
  std::vector<Fact> facts;
  std::vector<uint32_t> nonNull;  ///< Registers.

  template <class T>
  static void Add(std::vector<T>& list, const T& item) {
    if (list.size() == kMost) list.erase(list.begin(), list.begin() + kMost / 4);
    list.push_back(item);
  }
  template <class T>
  static bool Has(const std::vector<T>& list, const T& item) {
    return std::ranges::find(list, item) != list.end();
  }
  void KeepOnly(const Knowledge& other) {
    std::erase_if(facts, [&](const Fact& fact) { return !Has(other.facts, fact); });
    std::erase_if(nonNull, [&](uint32_t offset) { return !Has(other.nonNull, offset); });
  }
};

/// A pointer may lead anywhere; an object or a constant address, only to its own fields.
bool IsThroughPointer(const Fact& access) {
  return access.op != Op::LoadElement && access.op != Op::StoreElement && access.from == Kind::Pointer &&
         access.a.IsRegister();
}

bool MayChange(const Fact& store, const Fact& load) {
  const bool areScalars = store.kind != Kind::Struct && load.kind != Kind::Struct;
  if (areScalars && (store.kind == Kind::Object) != (load.kind == Kind::Object)) return false;
  const bool storesElement = store.op == Op::StoreElement, loadsElement = load.op == Op::LoadElement;
  const bool isAnywhere = IsThroughPointer(store) || IsThroughPointer(load);
  if (storesElement || loadsElement) return isAnywhere || storesElement == loadsElement;
  if (isAnywhere && store.a != load.a) return true;
  auto start = [](const Fact& access) { return access.offset + (access.from == Kind::Pointer ? access.a.bits : 0); };
  return start(store) < start(load) + SizeOf(load.kind, load.type) &&
         start(load) < start(store) + SizeOf(store.kind, store.type);
}

bool IsRepeatable(const Step& step) {
  switch (step.op) {
    case Op::Address:
    case Op::CheckFinite: return false;
    case Op::Load:
    case Op::FieldAddress:
    case Op::Length:
    case Op::Cast:
    case Op::Initialize: return true;
    case Op::LoadElement:
    case Op::ElementAddress: return step.arguments.empty();
    default: return step.op <= Op::Compare;
  }
}

bool GivesNonNull(Op op) {
  return op == Op::Address || op == Op::FieldAddress || op == Op::ElementAddress || op == Op::New ||
         op == Op::NewArray || op == Op::NewDelegate;
}

void MakeMove(Step& step, Operand source) {
  Kind kind = Widened(step.kind);
  if (step.op == Op::Compare || step.op == Op::Length) kind = Kind::Int32;
  if (step.op == Op::Cast) kind = Kind::Object;
  if (step.op == Op::FieldAddress || step.op == Op::ElementAddress) kind = Kind::Pointer;
  step = {.op = Op::Move, .kind = kind, .result = step.result, .a = source, .site = step.site, .type = step.type};
}

class Propagator {
 public:
  Propagator(Graph& graph, Knowledge known) : _graph(graph), _known(std::move(known)) {}

  /// Of a block that may run any number of times before.
  void ForgetWhatChanges(const Block& block) {
    if (_known.facts.empty() && _known.nonNull.empty()) return;
    _graph.Spend(8 * block.steps.size());
    for (const Step& step : block.steps) Forget(step, true);
  }

  /// Gives what is known at the block's end.
  Knowledge Run(Block& block) {
    std::vector<Step>& steps = block.steps;
    _graph.Spend(8 * steps.size());
    size_t kept = 0;
    for (size_t index = 0; index < steps.size(); ++index) {
      Step& step = steps[index];
      if (!Improve(step, block)) continue;
      if (index + 1 < steps.size()) TurnAround(step, steps[index + 1]);
      Learn(step);
      if (kept++ != index) steps[kept - 1] = std::move(step);
    }
    steps.resize(kept);
    return std::move(_known);
  }

 private:
  /// `t = ...; x = t` becomes `x = ...; t = x`, after which the temporary is seldom needed.
  void TurnAround(Step& step, Step& move) const {
    if (move.op != Op::Move || !move.a.IsRegister() || move.a.offset != step.result || IsNarrow(move.kind)) return;
    const Range made = Written(step), to = Written(move);
    if (made.size != to.size || made.Overlaps(to) || (step.op == Op::Move && IsNarrow(step.kind))) return;
    if (_graph.LocalAt(made.offset).role != Local::Role::Temporary || _graph.LocalAt(to.offset).isEscaped) return;
    std::swap(step.result, move.result);
    move.a.offset = step.result;
  }

  /// False when the step can go.
  bool Improve(Step& step, Block& block) {
    ForEachRead(step, [&](Operand& operand, Range range) { UseOriginal(step, operand, range); });
    Reduce(step);
    if (step.op == Op::Compare || step.op == Op::JumpIf) UseComparison(step);
    if (Dereferences(step)) UseBase(step);
    if (step.op == Op::Switch && step.a.IsConstant()) {
      if (step.a.bits < step.targets.size()) block.next = step.targets[step.a.bits];
      return false;
    }
    if (const std::optional<uint64_t> folded = Fold(step)) {
      if (step.op == Op::JumpIf) {
        if (*folded) block.next = step.target;
        return false;
      }
      MakeMove(step, Operand::Constant(*folded));
    }
    if (step.op == Op::Move && step.kind == Kind::Struct) UseZero(step);
    if (step.op > Op::Zero && IsRepeatable(step)) {
      const Fact wanted = Fact::Of(step);
      if (const Fact* same = Find([&](const Fact& fact) { return fact.IsOfSameStep(wanted); })) {
        if (step.op == Op::Initialize) return false;
        MakeMove(step, Operand::Register(same->result.offset));
      }
    }
    return step.op != Op::Move || step.a != Operand::Register(step.result);
  }

  template <class Test>
  const Fact* Find(const Test& test) const {
    const auto found = std::find_if(_known.facts.rbegin(), _known.facts.rend(), test);
    return found == _known.facts.rend() ? nullptr : &*found;
  }

  const Fact* MakerOf(const Operand& operand, Op op) const {
    if (!operand.IsRegister()) return nullptr;
    return Find([&](const Fact& fact) { return fact.op == op && fact.result.offset == operand.offset; });
  }

  static bool IsStruct(const Step& step, const Operand& operand) {
    if (&operand == &step.a) return step.kind == Kind::Struct && (step.op <= Op::Return || step.op == Op::Box);
    if (&operand == &step.b) return step.kind == Kind::Struct && step.op == Op::Store;
    if (&operand == &step.c) return step.kind == Kind::Struct;
    return step.method &&
           step.method->GetSignature().parameters[&operand - step.arguments.data()].type->kind == Kind::Struct;
  }

  void UseOriginal(const Step& step, Operand& operand, Range range) const {
    const Fact* copy = Find([&](const Fact& fact) { return fact.op <= Op::Zero && fact.result.Contains(range); });
    if (!copy) return;
    const uint32_t skipped = range.offset - copy->result.offset;
    if (copy->a.IsRegister()) {
      operand.offset = copy->a.offset + skipped;
    } else if (!IsStruct(step, operand)) {
      const uint64_t bits = copy->op == Op::Zero ? 0 : copy->a.bits >> 8 * skipped;
      operand = Operand::Constant(bits & BitsBetween(0, 8 * range.size));
    }
  }

  void UseZero(Step& move) const {
    const Range source = {move.a.offset, SizeOfA(move)};
    if (Find([&](const Fact& fact) { return fact.op == Op::Zero && fact.result.Contains(source); }))
      move = {.op = Op::Zero, .result = move.result, .offset = source.size, .site = move.site};
  }

  /// A test of a comparison's result is that comparison.
  void UseComparison(Step& step) const {
    if (Widened(step.kind) != Kind::Int32 || step.relation > Cil::Relation::NotEqual) return;
    if (!step.b.IsConstant() || step.b.bits > 1) return;
    const Fact* comparison = MakerOf(step.a, Op::Compare);
    if (!comparison) return;
    const bool isOpposite = (step.relation == Cil::Relation::Equal) == (step.b.bits == 0);
    step.kind = comparison->kind;
    step.relation = comparison->relation;
    step.isUnordered = comparison->isUnordered;
    step.a = comparison->a;
    step.b = comparison->b;
    if (isOpposite) Invert(step);
  }

  /// Reaches a field of a field from the outer object.
  void UseBase(Step& step) const {
    if (const Fact* field = step.op <= Op::FieldAddress ? MakerOf(step.a, Op::FieldAddress) : nullptr) {
      step.a = field->a;
      step.from = field->from;
      step.offset += field->offset;
      step.isNonNull = false;
    }
    step.isNonNull |= IsNonNull(step.a);
  }

  bool IsNonNull(const Operand& operand) const {
    return operand.IsRegister() ? Knowledge::Has(_known.nonNull, operand.offset) : operand.bits != 0;
  }

  void NoteNonNull(const Operand& operand) {
    if (operand.IsRegister() && !IsNonNull(operand)) Knowledge::Add(_known.nonNull, operand.offset);
  }

  bool IsEscaped(Range range) const { return range.size && _graph.LocalAt(range.offset).isEscaped; }

  void ForgetEscaped() {
    std::erase_if(_known.facts, [&](const Fact& fact) {
      return IsEscaped(fact.result) || IsEscaped(fact.readsA) || IsEscaped(fact.readsB);
    });
    std::erase_if(_known.nonNull, [&](uint32_t offset) { return _graph.LocalAt(offset).isEscaped; });
  }

  void Forget(Range written) {
    const bool isEscaped = IsEscaped(written);
    std::erase_if(_known.facts, [&](const Fact& fact) {
      return fact.result.Overlaps(written) || fact.Reads(written) ||
             (isEscaped && fact.op == Op::Load && IsThroughPointer(fact));
    });
    std::erase_if(_known.nonNull, [&](uint32_t offset) { return written.Overlaps({offset, sizeof(void*)}); });
  }

  void Forget(const Step& step, bool isAnyTime = false) {
    if (step.op == Op::Store || step.op == Op::Clear || step.op == Op::StoreElement) {
      Fact store = Fact::Of(step);
      // Its register may hold another pointer by then.
      if (isAnyTime && store.a.IsRegister()) store.a.offset = kNone;
      std::erase_if(_known.facts, [&](const Fact& fact) { return fact.ReadsMemory() && MayChange(store, fact); });
      if (IsThroughPointer(store)) ForgetEscaped();
    } else if (RunsOtherCode(step)) {
      std::erase_if(_known.facts, [](const Fact& fact) { return fact.ReadsMemory(); });
      ForgetEscaped();
    } else if (step.op == Op::CallFinally) {
      _known = {};
    }
    if (const Range written = Written(step); written.size) Forget(written);
  }

  void Learn(const Step& step) {
    if (Dereferences(step)) NoteNonNull(step.a);
    if (step.op == Op::Call && step.isVirtual) NoteNonNull(step.arguments[0]);
    const bool movesReference = step.op == Op::Move && (step.kind == Kind::Object || step.kind == Kind::Pointer);
    const bool isNonNull = GivesNonNull(step.op) || (movesReference && IsNonNull(step.a));
    Forget(step);
    if (isNonNull) NoteNonNull(Operand::Register(step.result));

    Fact fact = Fact::Of(step);
    if (step.op == Op::Store && step.b.IsRegister() && !IsNarrow(step.kind) && !IsEscaped(fact.readsA)) {
      fact.op = Op::Load;
      fact.b = {};
      fact.result = std::exchange(fact.readsB, {});
    } else if (!IsRepeatable(step) || fact.Reads(fact.result)) {
      return;
    }
    if (fact.op != Op::Load || !IsEscaped(fact.result)) Knowledge::Add(_known.facts, fact);
  }

  Graph& _graph;
  Knowledge _known;
};

}  // namespace

void Propagate(Graph& graph) {
  FindEscapes(graph);
  Flow flow(graph);
  // A block starts with what all that lead to it know; absent where none does.
  std::vector<std::optional<Knowledge>> atStart(graph.blocks.size());
  atStart[0].emplace();
  graph.ForEachHandlerEntry([&](uint32_t entry) { atStart[entry].emplace(); });
  for (uint32_t index : flow.order) {
    std::optional<Knowledge> start = std::exchange(atStart[index], {});
    const Flow::Loop loop = flow.LoopAt(index);
    if (!loop.hasOneEntry) start.emplace();
    if (!start) continue;
    Propagator propagator(graph, std::move(*start));
    for (uint32_t member : loop.blocks) propagator.ForgetWhatChanges(graph.blocks[member]);
    const Knowledge known = propagator.Run(graph.blocks[index]);
    ForEachSuccessor(graph.blocks[index], [&](uint32_t to) {
      graph.Spend(4 * known.facts.size());
      if (atStart[to]) atStart[to]->KeepOnly(known);
      else if (!flow.LeadsBack(index, to)) atStart[to] = known;
    });
  }
}

}  // namespace Engine::Hot::Translation
