#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/hot/translator/flow.h"

namespace Engine::Hot::Translation {
namespace {

constexpr double kTurnsOfLoop = 8;
constexpr double kRare = 1e-3;

/// The library keeps its slow paths out of line on purpose.
bool IsRare(const Block& block) {
  auto callsSlowPath = [](const Step& step) {
    return step.op == Op::Call && step.method->owner->origin == Origin::Library &&
           step.method->definition->inlining == Cil::MethodDef::Inlining::Never;
  };
  return block.EndsWith(Op::Throw) || block.EndsWith(Op::Rethrow) || std::ranges::any_of(block.steps, callsSlowPath);
}

/// Having `to` follow `from` saves so many jumps.
struct Link {
  uint32_t from, to;
  double gain;
};

/// Guesses how often each block runs. Leaves the likelier way of a `JumpIf` as its target.
std::vector<Link> FindLinks(Graph& graph) {
  Flow flow(graph);
  const size_t count = graph.blocks.size();
  std::vector<int> depths(count);
  std::vector<double> turns(count, 1), runs(count), odds(count);
  for (uint32_t index : flow.order) {
    odds[index] = IsRare(graph.blocks[index]) ? kRare : 1;
    for (uint32_t member : flow.LoopAt(index).blocks) {
      ++depths[member];
      turns[index] = kTurnsOfLoop;
    }
  }
  std::vector<Link> links;
  for (uint32_t index : flow.order) {
    Block& block = graph.blocks[index];
    const double own = std::clamp(index == 0 ? 1 : runs[index], kRare * kRare, 1e30) * turns[index];
    auto oddsOf = [&](uint32_t to) {
      return odds[to] * std::pow(kTurnsOfLoop, std::clamp(depths[to] - depths[index], -1, 1));
    };
    double all = 0;
    ForEachSuccessor(block, [&](uint32_t to) { all += oddsOf(to); });
    ForEachSuccessor(block, [&](uint32_t to) {
      if (!flow.LeadsBack(index, to)) runs[to] += own * oddsOf(to) / all;
    });
    if (block.EndsWith(Op::JumpIf)) {
      // With either of the two behind it there is no further jump, and otherwise one on the less likely way. To fall
      // through is a little quicker than to jump.
      const uint32_t target = block.steps.back().target;
      const double saved = std::min(oddsOf(target), oddsOf(block.next));
      for (uint32_t to : {block.next, target}) links.push_back({index, to, own * (saved + oddsOf(to) / 8) / all});
      if (oddsOf(block.next) > oddsOf(target)) block.SwapWays();
    } else if (block.next != kNone) {
      links.push_back({index, block.next, block.IsOpen() ? own : own * oddsOf(block.next) / all});
    }
  }
  return links;
}

}  // namespace

void Order(Graph& graph) {
  std::vector<Link> links = FindLinks(graph);
  std::ranges::stable_sort(links, std::greater(), &Link::gain);

  // Blocks are linked to chains, each of whose ends knows the other.
  const size_t count = graph.blocks.size();
  std::vector<uint32_t> after(count, kNone), otherEnd(count), order;
  std::vector<bool> follows(count);
  std::iota(otherEnd.begin(), otherEnd.end(), 0);
  for (const auto [from, to, gain] : links) {
    if (after[from] != kNone || follows[to] || otherEnd[from] == to) continue;
    after[from] = to;
    follows[to] = true;
    const uint32_t first = otherEnd[from], last = otherEnd[to];
    otherEnd[first] = last;
    otherEnd[last] = first;
  }
  for (uint32_t first = 0; first < count; ++first) {
    for (uint32_t index = follows[first] ? kNone : first; index != kNone; index = after[index]) order.push_back(index);
  }
  graph.Arrange(order);
}

}  // namespace Engine::Hot::Translation
