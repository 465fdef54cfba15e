#include <algorithm>

#include "engine/hot/translator/facts.h"
#include "engine/hot/translator/liveness.h"

namespace Engine::Hot::Translation {
namespace {

/// How many steps are looked at for one decision.
constexpr size_t kReach = 32;
constexpr size_t kMostParts = 4;
constexpr uint32_t kLargestSplit = 64;

struct Part {
  uint32_t offset;
  Class* type;
};

/// Adds the numbers and references that a value consists of. False unless they fill it side by side, and none is narrow.
bool FindParts(Class& type, uint32_t offset, std::vector<Part>& parts) {
  auto end = [&] { return parts.empty() ? 0 : parts.back().offset + SizeOf(parts.back().type->kind); };
  if (offset != end() || IsNarrow(type.kind)) return false;
  if (type.kind != Kind::Struct) {
    parts.push_back({offset, &type});
    return true;
  }
  for (Field& field : type.Fields()) {
    if (field.definition->isStatic || field.definition->constant) continue;
    if (!FindParts(*field.type, offset + field.offset, parts)) return false;
  }
  return end() == offset + type.GetLayout().size;
}

bool Reads(const Step& step, Range range) {
  bool reads = false;
  ForEachRead(step, [&](const Operand&, Range read) { reads |= read.Overlaps(range); });
  return reads;
}

class Scheduler {
 public:
  explicit Scheduler(Graph& graph) : _graph(graph), _liveness(graph) {}

  void Schedule(Block& block) {
    _graph.Spend(kReach * block.steps.size());
    // In reverse, so that what comes later is at hand.
    std::vector<Step> later;
    later.reserve(block.steps.size());
    _liveness.StartAtEnd(block);
    while (!block.steps.empty()) {
      Step step = std::move(block.steps.back());
      block.steps.pop_back();
      if (!_liveness.IsNeeded(step) || Split(step, block.steps, later)) continue;
      _liveness.MarkDeaths(step);
      _liveness.StepOver(step);
      later.push_back(std::move(step));
    }
    block.steps.assign(std::move_iterator(later.rbegin()), std::move_iterator(later.rend()));
    for (size_t end = block.steps.size(); end > 0;) end = Gather(block.steps, end - 1, 0);
  }

 private:
  /// A struct that is only loaded for its fields, or was only put together to be stored, needn't pass through the frame.
  /// Adds the steps for its parts to `earlier`.
  bool Split(const Step& step, std::vector<Step>& earlier, const std::vector<Step>& later) const {
    const bool loads = step.op == Op::Load;
    if (step.kind != Kind::Struct || (!loads && step.op != Op::Store)) return false;
    const Range whole = {loads ? step.result : step.b.offset, step.type->GetLayout().size};
    std::vector<Part> parts;
    if (whole.size > kLargestSplit || _graph.LocalAt(whole.offset).isPinned) return false;
    if (!FindParts(*step.type, 0, parts) || (loads && step.a.IsRegister() && whole.Overlaps({step.a.offset, kSlot})))
      return false;
    auto rangeOf = [&](const Part& part) { return Range{whole.offset + part.offset, SizeOf(part.type->kind)}; };
    if (loads) std::erase_if(parts, [&](const Part& part) { return !_liveness.IsLive(rangeOf(part)); });
    auto gains = [&](const Part& part) {
      return loads ? IsUsedOnce(rangeOf(part), later) : IsMadeAlone(rangeOf(part), earlier);
    };
    if (parts.empty() || parts.size() > kMostParts || !std::ranges::all_of(parts, gains)) return false;

    for (const Part& part : parts) {
      Step& access = earlier.emplace_back(step);
      access.kind = part.type->kind;
      access.type = part.type;
      access.offset += part.offset;
      access.isNonNull |= &part != parts.data();
      (loads ? access.result : access.b.offset) += part.offset;
    }
    return true;
  }

  static bool IsUsedOnce(Range range, const std::vector<Step>& later) {
    for (size_t i = later.size(); i-- > 0 && later.size() - i < kReach;) {
      const Step& step = later[i];
      if (!Reads(step, range)) continue;
      bool isLastUse = false;
      ForEachRead(step, [&](const Operand& operand, Range read) { isLastUse |= read == range && operand.dies; });
      return isLastUse && step.kind != Kind::Struct && !RunsOtherCode(step);
    }
    return false;
  }

  bool IsMadeAlone(Range range, const std::vector<Step>& earlier) const {
    for (size_t i = earlier.size(); i-- > 0 && earlier.size() - i < kReach;) {
      if (Written(earlier[i]).Overlaps(range)) return Written(earlier[i]) == range && !_liveness.IsLive(range);
    }
    return false;
  }

  /// Moves the steps that make the operands of one down to it, and theirs to them. Gives the index of the first.
  size_t Gather(std::vector<Step>& steps, size_t user, size_t depth) const {
    if (steps[user].op > Op::Length || depth > kReach) return user;
    std::vector<Range> operands;
    ForEachRead(steps[user], [&](const Operand& operand, Range range) {
      if (operand.dies) operands.push_back(range);
    });
    size_t start = user;
    for (auto range = operands.rbegin(); range != operands.rend(); ++range) {
      const std::optional<size_t> maker = MovableMaker(steps, start, user, *range);
      if (!maker) continue;
      std::rotate(steps.begin() + *maker, steps.begin() + *maker + 1, steps.begin() + start);
      start = Gather(steps, start - 1, depth + 1);
    }
    return start;
  }

  /// The step that writes `range` for `user` alone, if it could as well stand right before `start`.
  std::optional<size_t> MovableMaker(const std::vector<Step>& steps, size_t start, size_t user, Range range) const {
    for (size_t index = user; index-- > 0 && user - index < kReach;) {
      const Step& step = steps[index];
      if (!Written(step).Overlaps(range)) {
        if (Reads(step, range)) break;
        continue;
      }
      if (index >= start || Written(step) != range || step.op > Op::Length || step.kind == Kind::Struct) break;
      const auto passes = [&](const Step& other) { return MayPass(step, other); };
      if (std::all_of(steps.begin() + index + 1, steps.begin() + start, passes)) return index;
      break;
    }
    return {};
  }

  bool MayPass(const Step& step, const Step& other) const {
    const Range written = Written(other);
    const bool writesPinned = written.size && _graph.LocalAt(written.offset).isPinned;
    if (Reads(step, written) || RunsOtherCode(other)) return false;
    // What relies on a check must stay behind it.
    if (!IsPure(step)) return IsPure(other) && !Dereferences(other) && !writesPinned;
    if (step.op == Op::Load && writesPinned) return false;
    if (!WritesMemory(other)) return true;
    bool readsEscaped = false;
    ForEachRead(step, [&](const Operand&, Range read) { readsEscaped |= _graph.LocalAt(read.offset).isEscaped; });
    return !readsEscaped && (step.op != Op::Load || !MayChange(Fact::Of(other), Fact::Of(step)));
  }

  Graph& _graph;
  Liveness _liveness;
};

}  // namespace

void Schedule(Graph& graph) {
  Scheduler scheduler(graph);
  for (Block& block : graph.blocks) scheduler.Schedule(block);
}

}  // namespace Engine::Hot::Translation
