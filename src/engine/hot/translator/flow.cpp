#include "engine/hot/translator/flow.h"

#include <algorithm>

namespace Engine::Hot::Translation {

Flow::Flow(Graph& graph)
    : order(graph.InFlowOrder()),
      _graph(graph),
      _ranks(graph.blocks.size()),
      _predecessors(graph.blocks.size()),
      _lastHead(graph.blocks.size(), kNone) {
  for (uint32_t rank = 0; rank < order.size(); ++rank) {
    _ranks[order[rank]] = rank;
    ForEachSuccessor(graph.blocks[order[rank]], [&](uint32_t to) { _predecessors[to].push_back(order[rank]); });
  }
}

Flow::Loop Flow::LoopAt(uint32_t head) {
  if (std::ranges::none_of(_predecessors[head], [&](uint32_t from) { return LeadsBack(from, head); })) return {};
  Loop loop = {{head}};
  _lastHead[head] = head;
  auto leadsIn = [&](uint32_t from) { return !LeadsBack(from, head); };
  if (std::ranges::count_if(_predecessors[head], leadsIn) == 1)
    loop.before = *std::ranges::find_if(_predecessors[head], leadsIn);
  for (size_t i = 0; i < loop.blocks.size(); ++i) {
    const std::vector<uint32_t>& predecessors = _predecessors[loop.blocks[i]];
    _graph.Spend(predecessors.size());
    loop.hasOneEntry &= !predecessors.empty();
    for (uint32_t from : predecessors) {
      if (leadsIn(from)) loop.hasOneEntry &= i == 0;
      else if (std::exchange(_lastHead[from], head) != head) loop.blocks.push_back(from);
    }
  }
  return loop;
}

}  // namespace Engine::Hot::Translation
