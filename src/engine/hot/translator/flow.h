#pragma once

#include "engine/hot/translator/graph.h"

namespace Engine::Hot::Translation {

/// How control goes through a graph whose blocks can all be reached, as it was when this was made.
class Flow {
 public:
  struct Loop {
    std::vector<uint32_t> blocks;  ///< Empty where there is no loop.
    bool hasOneEntry = true;
    uint32_t before = kNone;  ///< The block that leads into it, where there is just one.
  };

  explicit Flow(Graph& graph);

  const std::vector<uint32_t> order;  ///< `Graph::InFlowOrder`
  bool LeadsBack(uint32_t from, uint32_t to) const { return _ranks[to] <= _ranks[from]; }
  Loop LoopAt(uint32_t head);

 private:
  Graph& _graph;
  std::vector<uint32_t> _ranks;  ///< Places in `order`.
  std::vector<std::vector<uint32_t>> _predecessors;
  std::vector<uint32_t> _lastHead;  ///< The head of the loop that a block was last found in.
};

}  // namespace Engine::Hot::Translation
