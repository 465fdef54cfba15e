#include <algorithm>
#include <ranges>

#include "engine/hot/translator/graph.h"

namespace Engine::Hot::Translation {
namespace {

constexpr size_t kLongestCopy = 5;

void DropUnreachable(Graph& graph) {
  std::vector<uint32_t> order = graph.InFlowOrder();
  std::ranges::sort(order);
  graph.Arrange(order);
}

/// Most `foreach` loops have one, once their enumerator's `Dispose` is inlined.
bool DropEmptyFinallyBlocks(Graph& graph) {
  auto isEmpty = [&](uint32_t block) {
    return graph.blocks[block].steps.size() == 1 && graph.blocks[block].EndsWith(Op::EndFinally);
  };
  bool hasDropped = false;
  for (Guard& guard : graph.guards) {
    // An empty catch block at the end of a finally block looks the same.
    const bool catches =
        guard.handler.kind == Cil::Clause::Kind::Catch || guard.handler.kind == Cil::Clause::Kind::Filter;
    if (catches || guard.handler.target == kNone || !isEmpty(guard.handler.target)) continue;
    guard.handler.target = kNone;
    hasDropped = true;
  }
  for (Block& block : graph.blocks) {
    if (block.EndsWith(Op::CallFinally) && isEmpty(block.steps.back().target)) block.steps.pop_back();
  }
  return hasDropped;
}

void SkipEmptyBlocks(Graph& graph) {
  // Backwards, most chains are one link long by the time that they are met. An empty loop never ends.
  constexpr int kLongestChain = 16;
  auto skip = [&](uint32_t& to) {
    for (int i = 0; i < kLongestChain && graph.blocks[to].steps.empty(); ++i) to = graph.blocks[to].next;
  };
  for (size_t index = graph.blocks.size(); index-- > 0;) {
    Block& block = graph.blocks[index];
    ForEachSuccessor(block, skip);
    if (block.EndsWith(Op::JumpIf) && block.steps.back().target == block.next) block.steps.pop_back();
  }
}

/// A block takes in the one after it where nothing else leads there.
bool JoinBlocks(Graph& graph) {
  std::vector<uint32_t> entries(graph.blocks.size());
  auto count = [&](uint32_t to) { ++entries[to]; };
  for (const Block& block : graph.blocks) ForEachSuccessor(block, count);
  graph.ForEachHandlerEntry(count);

  bool hasJoined = false;
  for (Block& block : graph.blocks) {
    while (block.IsOpen() && block.next != kNone && entries[block.next] == 1) {
      Block& next = graph.blocks[block.next];
      if (&next == &block || next.guard != block.guard) break;
      graph.Spend(next.steps.size());
      block.steps.insert(
          block.steps.end(), std::move_iterator(next.steps.begin()), std::move_iterator(next.steps.end()));
      block.next = std::exchange(next, {}).next;
      hasJoined = true;
    }
  }
  return hasJoined;
}

/// Copies the block after each open one to its end, where that is a test or a return and `isWorthwhile`.
template <class Choice>
bool CopyTests(Graph& graph, const Choice& isWorthwhile) {
  bool hasCopied = false;
  for (uint32_t index = 0; index < graph.blocks.size(); ++index) {
    Block& block = graph.blocks[index];
    if (!block.IsOpen() || block.next == kNone) continue;
    const Block& test = graph.blocks[block.next];
    if (!test.EndsWith(Op::JumpIf) && !test.EndsWith(Op::Return)) continue;
    if ((test.steps.size() > 1 && test.guard != block.guard) || !isWorthwhile(index, test)) continue;
    block.steps.insert(block.steps.end(), test.steps.begin(), test.steps.end());
    block.next = test.next;
    hasCopied = true;
  }
  return hasCopied;
}

/// Whether the block ends by making what the test asks for: the result of an inlined method, mostly.
bool Answers(const Block& block, const Block& test) {
  if (test.steps.size() > 1) return false;
  if (test.EndsWith(Op::Return)) return true;
  const Step& jump = test.steps.back();
  for (const Step& step : block.steps | std::views::reverse | std::views::take(kLongestCopy)) {
    if (jump.a != Operand::Register(step.result) || !Written(step).size) continue;
    return jump.b.IsConstant() && (step.op == Op::Compare || (step.op == Op::Move && step.a.IsConstant()));
  }
  return false;
}

}  // namespace

bool CopyShortBlocks(Graph& graph) {
  return CopyTests(graph, [&](uint32_t index, const Block& test) {
    return graph.blocks[index].next != index + 1 && test.steps.size() <= kLongestCopy;
  });
}

bool Straighten(Graph& graph) {
  DropUnreachable(graph);
  bool hasChanged = JoinBlocks(graph);
  hasChanged |= DropEmptyFinallyBlocks(graph);
  SkipEmptyBlocks(graph);
  DropUnreachable(graph);
  hasChanged |= JoinBlocks(graph);
  hasChanged |= CopyTests(graph, [&](uint32_t index, const Block& test) { return Answers(graph.blocks[index], test); });
  DropUnreachable(graph);
  return hasChanged;
}

}  // namespace Engine::Hot::Translation
