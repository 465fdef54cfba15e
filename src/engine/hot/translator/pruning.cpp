#include "engine/hot/translator/liveness.h"

namespace Engine::Hot::Translation {
namespace {

/// Until its block is compacted, a step that has been dropped is this, which blocks have no other use for.
constexpr Op kDropped = Op::Jump;

/// The bytes of `whole` that `part` touches.
uint64_t MaskIn(Range whole, Range part) {
  if (!whole.Overlaps(part)) return 0;
  if (whole.size > 64) return whole == part ? ~uint64_t() : 1;
  return BitsBetween(
      std::max(part.offset, whole.offset) - whole.offset, std::min(part.End(), whole.End()) - whole.offset);
}

class Pruner {
 public:
  explicit Pruner(Graph& graph) : _graph(graph), _liveness(graph) {}

  void Prune(Block& block) {
    Walk(block,
         [&](size_t index) { return !_liveness.IsNeeded(block.steps[index]) || IsIdleCheck(block.steps, index); });
    Walk(block, [&](size_t index) { return block.steps[index].op == Op::Move && Coalesce(block.steps, index); });
  }

 private:
  template <class Drops>
  void Walk(Block& block, const Drops& drops) {
    _liveness.StartAtEnd(block);
    for (size_t index = block.steps.size(); index-- > 0;) {
      if (drops(index)) block.steps[index] = {kDropped};
      else _liveness.StepOver(block.steps[index]);
    }
    std::erase_if(block.steps, [](const Step& step) { return step.op == kDropped; });
  }

  /// A check for null that a later step repeats before anything has happened that could be seen.
  bool IsIdleCheck(std::vector<Step>& steps, size_t index) const {
    const Step& check = steps[index];
    if (check.op != Op::FieldAddress || !check.a.IsRegister() || _liveness.IsLive(Written(check))) return false;
    const Range checked = {check.a.offset, sizeof(void*)};
    for (size_t i = index + 1; i < std::min(steps.size(), index + kReach); ++i) {
      Step& step = steps[i];
      if (step.op == kDropped) continue;
      if (Dereferences(step) && step.a == check.a) {
        step.isNonNull = false;
        return true;
      }
      if (!IsPure(step) && step.op != Op::Load) return false;
      if (Written(step).Overlaps(checked) || _graph.LocalAt(step.result).isPinned) return false;
      // What was learnt from the check must not pass to a copy.
      if (step.a.IsRegister() && checked.Overlaps({step.a.offset, SizeOfA(step)})) return false;
    }
    return false;
  }

  /// Has the steps that make what this one moves make it in its place.
  bool Coalesce(std::vector<Step>& steps, size_t index) {
    const Step& move = steps[index];
    if (!move.a.IsRegister() || IsNarrow(move.kind)) return false;
    const Range to = Written(move), from = {move.a.offset, to.size};
    if (from == to) return true;
    if (_liveness.IsLive(from) || from.Overlaps(to)) return false;
    const std::optional<size_t> first = FirstMaker(steps, index, from, to);
    if (!first) return false;
    for (size_t i = *first; i < index; ++i) {
      if (Written(steps[i]).Overlaps(from)) steps[i].result += to.offset - from.offset;
      if (i == *first) continue;
      ForEachRead(steps[i], [&](Operand& operand, Range range) {
        if (range.Overlaps(from)) operand.offset += to.offset - from.offset;
      });
    }
    return true;
  }

  /// Where `from` begins to be made, if `to` can stand for it from there up to the step at `end`.
  std::optional<size_t> FirstMaker(const std::vector<Step>& steps, size_t end, Range from, Range to) const {
    const Local& target = _graph.LocalAt(to.offset);
    uint64_t unmade = MaskIn(from, from), oldReads = 0;
    const size_t first = end < kReach ? 0 : end - kReach + 1;
    for (size_t index = end; index > first;) {
      const Step& step = steps[--index];
      if (step.op == kDropped) continue;
      const Range written = Written(step);
      if (written.Overlaps(to)) return {};
      if (written.Overlaps(from)) {
        if (!from.Contains(written) || (from.size > 64 && written != from)) return {};
        if (MaskIn(from, written) & oldReads) return {};
        // Native code may write its result while it still uses a pointer to the target.
        if (RunsOtherCode(step) && target.isEscaped) return {};
        unmade &= ~MaskIn(from, written);
        if (!unmade) return index;
      }
      if (target.isPinned && (!IsPure(step) || (target.isEscaped && step.op == Op::Load))) return {};
      bool straddles = false;
      ForEachRead(step, [&](const Operand&, Range range) {
        straddles |= range.Overlaps(from) && !from.Contains(range);
        unmade |= MaskIn(from, range);
        oldReads |= MaskIn(to, range);
      });
      if (straddles) return {};
    }
    return {};
  }

  static constexpr size_t kReach = 48;  ///< How many steps are looked at for one decision.

  Graph& _graph;
  Liveness _liveness;
};

}  // namespace

void Prune(Graph& graph) {
  Pruner pruner(graph);
  for (Block& block : graph.blocks) pruner.Prune(block);
}

}  // namespace Engine::Hot::Translation
