/*
 * Carries what is known about values forwards through the blocks and simplifies steps with it.
 * `Propagate` visits the blocks in flow order, starts each with what its predecessors agree on,
 * and has a `Propagator` rewrite the steps and learn from them one by one. What a conditional jump
 * tells is handed on separately to its two ways. At a loop's head, `EnterLoop` first discards what
 * the loop could undo, and then moves unchanging work in front of it.
 */
#include <ranges>

#include "engine/hot/translator/facts.h"
#include "engine/hot/translator/flow.h"
#include "engine/hot/translator/liveness.h"

namespace Engine::Hot::Translation {
namespace {

constexpr size_t kMostHoisted = 8;

void MakeMove(Step& step, Operand source) {
  // The kind of a comparison is that of the values compared, not of its result: comparing two
  // doubles still moves an Int32. The other cases below likewise set the kind of what is made.
  Kind kind = Widened(step.kind);
  if (step.op == Op::Compare || step.op == Op::Length) kind = Kind::Int32;
  if (step.op == Op::Cast) kind = Kind::Object;
  if (step.op == Op::FieldAddress || step.op == Op::ElementAddress) kind = Kind::Pointer;
  step = {.op = Op::Move, .kind = kind, .result = step.result, .a = source, .site = step.site, .type = step.type};
}

class Propagator {
 public:
  Propagator(Graph& graph, Knowledge known) : _graph(graph), _known(std::move(known)) {}

  /// Gives what is known at the block's end.
  Knowledge Run(Block& block) {
    std::vector<Step>& steps = block.steps;
    _graph.Spend(8 * steps.size());
    size_t kept = 0;
    for (size_t index = 0; index < steps.size(); ++index) {
      Step& step = steps[index];
      if (!Improve(step, block)) continue;
      // Has to come before `Learn`, so that the fact names the register the step finally writes.
      if (index + 1 < steps.size()) TurnAround(step, steps[index + 1]);
      _known.Learn(step);
      // Kept steps close up over dropped ones in place; `kept` never gets ahead of `index`.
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
    // A narrow move may change the value it copies, and registers that differ in size or overlap
    // can't trade places.
    if (made.size != to.size || made.Overlaps(to) || (step.op == Op::Move && IsNarrow(step.kind))) return;
    // Afterwards the temporary is written one step later and the target one step earlier, so the
    // target must not be reachable through a pointer.
    if (_graph.LocalAt(made.offset).role != Local::Role::Temporary || _graph.LocalAt(to.offset).isEscaped) return;
    std::swap(step.result, move.result);
    move.a.offset = step.result;
  }

  /// False when the step can go.
  bool Improve(Step& step, Block& block) {
    // Operands are replaced first, so that folding and the lookups below see the same originals
    // whichever copy a step was written with.
    ForEachRead(step, [&](Operand& operand, Range range) { UseOriginal(step, operand, range); });
    Reduce(step);
    if (step.op == Op::Compare || step.op == Op::JumpIf) UseComparison(step);
    if (Dereferences(step)) UseBase(step);
    if (step.op == Op::Switch && step.a.IsConstant()) {
      // An index beyond the targets leaves `next` as it is, which is where an unmatched switch
      // goes on.
      if (step.a.bits < step.targets.size()) block.next = step.targets[step.a.bits];
      return false;
    }
    if (step.op == Op::JumpIf) {
      const std::optional<bool> jumps = Decide(step);
      if (jumps == true) block.next = step.target;
      // A decided jump is dropped with `next` set to the way it takes, so `Propagate` no longer
      // finds a `JumpIf` at the block's end and hands nothing to the other way.
      return !jumps.has_value();
    }
    if (const std::optional<uint64_t> folded = Fold(step)) MakeMove(step, Operand::Constant(*folded));
    if (step.op == Op::Move && step.kind == Kind::Struct) UseZero(step);
    // The same result is already at hand in another register, so a copy replaces the work. A
    // repeated `Initialize` has no result to copy and just goes.
    if (const Fact* same = step.op > Op::Zero && IsRepeatable(step) ? _known.FindSame(step) : nullptr) {
      if (step.op == Op::Initialize) return false;
      MakeMove(step, Operand::Register(same->result.offset));
    }
    return step.op != Op::Move || step.a != Operand::Register(step.result);
  }

  std::optional<bool> Decide(Step jump) const {
    // Any constant but 0 would do: it lets `Fold` decide a test for null without knowing the
    // reference itself.
    if (jump.kind == Kind::Object && jump.b == Operand::Constant(0) && _known.IsNonNull(jump.a))
      jump.a = Operand::Constant(1);
    if (const std::optional<uint64_t> folded = Fold(jump)) return *folded;
    // A known jump condition is a fact that holds here, so finding the same one means the jump is
    // taken, and finding its opposite means it isn't.
    if (_known.FindSame(jump)) return true;
    Invert(jump);
    if (_known.FindSame(jump)) return false;
    return {};
  }

  const Fact* MakerOf(const Operand& operand, Op op) const {
    if (!operand.IsRegister()) return nullptr;
    return _known.Find([&](const Fact& fact) { return fact.op == op && fact.result.offset == operand.offset; });
  }

  // Tells the operands by their addresses, so `operand` must be the step's own and not a copy.
  static bool IsStruct(const Step& step, const Operand& operand) {
    if (&operand == &step.a) return step.kind == Kind::Struct && (step.op <= Op::Return || step.op == Op::Box);
    if (&operand == &step.b) return step.kind == Kind::Struct && step.op == Op::Store;
    if (&operand == &step.c) return step.kind == Kind::Struct;
    return step.method &&
           step.method->GetSignature().parameters[&operand - step.arguments.data()].type->kind == Kind::Struct;
  }

  void UseOriginal(const Step& step, Operand& operand, Range range) const {
    const Fact* copy =
        _known.Find([&](const Fact& fact) { return fact.op <= Op::Zero && fact.result.Contains(range); });
    if (!copy) return;
    // The read may begin inside the copy. If 8 bytes at 16 hold 0x1122334455667788, reading 2
    // bytes at 18 skips 2, shifts by 16 bits and leaves 0x5566.
    const uint32_t skipped = range.offset - copy->result.offset;
    if (copy->a.IsRegister()) {
      operand.offset = copy->a.offset + skipped;
    } else if (!IsStruct(step, operand)) {
      // A zeroed range can be longer than a constant, so it must not get to the shift, which is
      // undefined from 64 bits on.
      const uint64_t bits = copy->op == Op::Zero ? 0 : copy->a.bits >> 8 * skipped;
      operand = Operand::Constant(bits & BitsBetween(0, 8 * range.size));
    }
  }

  void UseZero(Step& move) const {
    const Range source = {move.a.offset, SizeOfA(move)};
    if (_known.Find([&](const Fact& fact) { return fact.op == Op::Zero && fact.result.Contains(source); }))
      move = {.op = Op::Zero, .result = move.result, .offset = source.size, .site = move.site};
  }

  /// A test of a comparison's result is that comparison.
  void UseComparison(Step& step) const {
    if (Widened(step.kind) != Kind::Int32 || step.relation > Cil::Relation::NotEqual) return;
    if (!step.b.IsConstant() || step.b.bits > 1) return;
    const Fact* comparison = MakerOf(step.a, Op::Compare);
    if (!comparison) return;
    // Comparisons give 0 or 1, so `t == 0` and `t != 1` ask for the opposite, while `t != 0` and
    // `t == 1` ask for the comparison itself.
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
      // With an address made as object + 16, a load at 8 from it becomes a load at 24 from the
      // object.
      step.a = field->a;
      step.from = field->from;
      step.offset += field->offset;
      // What was known of the inner address says nothing about the new base, which is looked up
      // afresh below.
      step.isNonNull = false;
    }
    step.isNonNull |= _known.IsNonNull(step.a);
  }

  Graph& _graph;
  Knowledge _known;
};

void Beware(Graph& graph, const Flow::Loop& loop, Knowledge& known) {
  // Other threads get their turn in loops, and this one may be waiting for them: though not for another array, unless
  // it compares references.
  const bool comparesReferences = std::ranges::any_of(loop.blocks, [&](uint32_t index) {
    return std::ranges::any_of(graph.blocks[index].steps, [](const Step& step) {
      return (step.op == Op::JumpIf || step.op == Op::Compare) && step.kind == Kind::Object;
    });
  });
  // The loop's later turns start after its own steps have run, and these haven't been visited yet.
  // So whatever they may undo is forgotten before the first turn.
  known.ForgetIf([&](const Fact& fact) { return fact.ReadsMemory() && (comparesReferences || !fact.isArray); });
  for (uint32_t index : loop.blocks) {
    if (!known.Size()) return;
    graph.Spend(8 * graph.blocks[index].steps.size());
    for (const Step& step : graph.blocks[index].steps) known.Beware(step);
  }
}

/// Leaves what holds in every turn of the loop. Results that are the same in all of them are worked out at the end of the
/// block before it, if there is one, so that the loop's own steps find them at hand.
void EnterLoop(Graph& graph, const Flow::Loop& loop, Knowledge& known) {
  Beware(graph, loop, known);
  // Steps can be added only where the block before is still open at its end.
  if (loop.before == kNone || !graph.blocks[loop.before].IsOpen()) return;
  std::vector<Step> candidates;
  Knowledge unchanging(graph);
  for (uint32_t index : loop.blocks) {
    for (const Step& step : graph.blocks[index].steps) {
      if (step.op <= Op::Address || step.kind == Kind::Struct || !IsPure(step) || !IsRepeatable(step)) continue;
      // Ahead of the loop the step runs even if the loop would never have reached it, so its base
      // must already be known not to be null.
      if (step.op == Op::FieldAddress || (Dereferences(step) && !known.IsNonNull(step.a))) continue;
      if (candidates.size() == 4 * kMostHoisted || known.FindSame(step) || unchanging.FindSame(step)) continue;
      Fact fact = Fact::Of(candidates.emplace_back(step));
      // Without a result, the fact isn't lost merely because the loop writes the register the step
      // used to fill.
      fact.result = {};
      unchanging.Add(fact);
    }
  }
  Beware(graph, loop, unchanging);
  // What survived `Beware` depends on nothing the loop changes. Of at most 32 candidates, the
  // first 8 of these are moved.
  std::erase_if(candidates, [&](const Step& step) { return !unchanging.FindSame(step); });
  for (Step& step : candidates | std::views::take(kMostHoisted)) {
    step.result = graph.NewLocal(Local::Role::Variable, Written(step).size);
    // The loop's own steps aren't removed here. When their blocks are visited, `Improve` finds
    // this fact and turns them into moves from the new local.
    known.Learn(step);
    graph.blocks[loop.before].steps.push_back(std::move(step));
  }
}

}  // namespace

void Propagate(Graph& graph) {
  FindEscapes(graph);
  Flow flow(graph);
  // A block starts with what all that lead to it know; absent where none does.
  std::vector<std::optional<Knowledge>> atStart(graph.blocks.size());
  atStart[0].emplace(graph);
  for (uint32_t argument : graph.nonNullArguments) atStart[0]->NoteNonNull(Operand::Register(argument));
  // An exception can come from many places, so a handler starts with no knowledge.
  graph.ForEachHandlerEntry([&](uint32_t entry) { atStart[entry].emplace(graph); });
  for (uint32_t index : flow.order) {
    // Emptied for good: a jump back to this block finds nothing to narrow, and `handOn` doesn't
    // fill it again.
    std::optional<Knowledge> start = std::exchange(atStart[index], {});
    const Flow::Loop loop = flow.LoopAt(index);
    // A loop with several entries can be reached past its head, so nothing is assumed there.
    if (!loop.hasOneEntry) start.emplace(graph);
    else if (!start) continue;
    else if (!loop.blocks.empty()) EnterLoop(graph, loop, *start);

    Block& block = graph.blocks[index];
    Knowledge known = Propagator(graph, std::move(*start)).Run(block);
    auto handOn = [&](uint32_t to, Knowledge handed) {
      graph.Spend(4 * handed.Size());
      // Only what holds on both ways in remains.
      if (atStart[to]) atStart[to]->KeepOnly(handed);
      else if (!flow.LeadsBack(index, to)) atStart[to] = std::move(handed);
    };
    if (!block.EndsWith(Op::JumpIf)) {
      ForEachSuccessor(block, [&](uint32_t to) { handOn(to, known); });
      continue;
    }
    Step jump = block.steps.back();
    Knowledge jumped = known;
    jumped.Assume(jump);
    handOn(jump.target, std::move(jumped));
    // After a jump on `x == 0`, the target knows that x is 0, and the block behind it that x is
    // not.
    Invert(jump);
    known.Assume(jump);
    handOn(block.next, std::move(known));
  }
}

}  // namespace Engine::Hot::Translation
