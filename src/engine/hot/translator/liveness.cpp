/*
 * Works out which bytes of the frame may still be read, carrying masks backwards from the ends of
 * blocks to their starts until a round changes nothing. The constructor first finds the locals
 * whose address is taken and where finally blocks go on to, then repeats `Update`. Rounds and
 * later callers use the same `StartAtEnd` and `StepOver` on one shared set of masks, so a walk has
 * to begin with the former and take the steps in reverse.
 */
#include "engine/hot/translator/liveness.h"

#include <algorithm>

namespace Engine::Hot::Translation {
namespace {

// How many bytes one bit of a mask stands for: 1 for a size of 64, but 2 for 100, as 163 / 64 is
// 2.
uint32_t Grain(const Local& local) { return (local.size + 63) / 64; }
uint32_t RoundedUp(uint32_t bytes, uint32_t grain) { return (bytes + grain - 1) / grain; }

}  // namespace

void FindEscapes(Graph& graph) {
  for (Local& local : graph.locals) local.isEscaped = local.isPinned = false;
  for (const Block& block : graph.blocks) {
    for (const Step& step : block.steps) {
      if (step.op != Op::Address) continue;
      Local& local = graph.locals[graph.IndexAt(step.a.offset)];
      local.isEscaped = local.isPinned = true;
    }
  }
}

Liveness::Liveness(Graph& graph) : _graph(graph), _atStart(graph.blocks.size()), _masks(graph.locals.size()) {
  FindEscapes(graph);
  for (const Block& block : graph.blocks) {
    if (block.EndsWith(Op::CallFinally)) _afterFinally[block.steps.back().result].push_back(block.next);
  }
  while (Update()) continue;
}

/// True when it has to be done again.
bool Liveness::Update() {
  bool isStale = false;
  // Blocks whose start this round has already used. If such a start changes afterwards, its user
  // worked with an old one and another round is due.
  std::vector<bool> wasRead(_graph.blocks.size());
  for (size_t index = _graph.blocks.size(); index-- > 0;) {
    const Block& block = _graph.blocks[index];
    _graph.Spend(block.steps.size() + 1);
    ForEachSuccessor(block, [&](uint32_t to) { wasRead[to] = true; });
    StartAtEnd(block);
    for (size_t i = block.steps.size(); i-- > 0;) StepOver(block.steps[i]);
    std::vector<Bytes> live = Live();
    if (live == _atStart[index]) continue;
    _atStart[index] = std::move(live);
    // What `EndFinally` reads isn't noted in `wasRead`, so with finally blocks any change calls
    // for another round.
    isStale |= wasRead[index] || !_afterFinally.empty();
  }
  _graph.ForEachHandlerEntry([&](uint32_t entry) {
    // Writes to a newly pinned local become needed, and with them their operands, so the blocks
    // must be gone through again.
    for (Bytes bytes : _atStart[entry]) isStale |= !std::exchange(_graph.locals[bytes.local].isPinned, true);
  });
  return isStale;
}

void Liveness::StartAtEnd(const Block& block) {
  for (uint32_t local : _used) _masks[local] = 0;
  _used.clear();
  auto add = [&](uint32_t successor) {
    _graph.Spend(1 + 4 * _atStart[successor].size());
    for (Bytes bytes : _atStart[successor]) Add(bytes);
  };
  ForEachSuccessor(block, add);
  if (!block.EndsWith(Op::EndFinally)) return;
  if (const auto after = _afterFinally.find(block.steps.back().a.offset); after != _afterFinally.end())
    std::ranges::for_each(after->second, add);
}

void Liveness::StepOver(const Step& step) {
  if (!IsNeeded(step)) return;
  // The write comes off before the reads are added: in `x = x + 1` the old x is live before the
  // step.
  if (const Range written = Written(step); written.size) {
    const Bytes bytes = Covered(written);
    _masks[bytes.local] &= ~bytes.mask;
  }
  ForEachRead(step, [&](const Operand&, Range range) { Add(Touched(range)); });
}

bool Liveness::IsLive(Range range) const {
  const Bytes bytes = Touched(range);
  return (_masks[bytes.local] & bytes.mask) || _graph.locals[bytes.local].isPinned;
}

void Liveness::MarkDeaths(Step& step) {
  _graph.Spend(step.arguments.size() * step.arguments.size());
  ForEachRead(step, [&](Operand& operand, Range range) {
    int readers = 0;
    ForEachRead(step, [&](const Operand&, Range other) { readers += other.Overlaps(range); });
    const bool isLast = Written(step).Contains(range) || !IsLive(range);
    operand.dies = readers == 1 && isLast && !_graph.LocalAt(range.offset).isPinned;
  });
}

std::vector<Liveness::Bytes> Liveness::Live() {
  std::erase_if(_used, [&](uint32_t local) { return !_masks[local]; });
  // Sorted and without doubles, so that `Update` can compare the list with the previous one.
  std::ranges::sort(_used);
  _used.erase(std::unique(_used.begin(), _used.end()), _used.end());
  std::vector<Bytes> live;
  live.reserve(_used.size());
  for (uint32_t local : _used) {
    if (!_graph.locals[local].isPinned) live.push_back({local, _masks[local]});
  }
  return live;
}

void Liveness::Add(Bytes bytes) {
  if (!_masks[bytes.local]) _used.push_back(bytes.local);
  _masks[bytes.local] |= bytes.mask;
}

Liveness::Bytes Liveness::Touched(Range range) const {
  const Local& local = _graph.LocalAt(range.offset);
  const uint32_t grain = Grain(local), begin = range.offset - local.offset;
  return {_graph.IndexAt(range.offset), BitsBetween(begin / grain, RoundedUp(begin + range.size, grain))};
}

Liveness::Bytes Liveness::Covered(Range range) const {
  const Local& local = _graph.LocalAt(range.offset);
  // Rounds inwards, where `Touched` rounds outwards, so that a partly written grain stays live.
  // With a grain of 2, writing bytes 1 up to 4 clears bit 1, while reading them sets bits 0 and 1.
  // A write up to the local's end also clears an incomplete last grain.
  const uint32_t grain = Grain(local), begin = range.offset - local.offset, end = begin + range.size;
  return {_graph.IndexAt(range.offset), BitsBetween(RoundedUp(begin, grain), end == local.size ? 64 : end / grain)};
}

}  // namespace Engine::Hot::Translation
