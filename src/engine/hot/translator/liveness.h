#pragma once

#include <unordered_map>

#include "engine/hot/translator/graph.h"

namespace Engine::Hot::Translation {

void FindEscapes(Graph& graph);  ///< Sets `isEscaped` of all locals.

/// Which bytes of the frame may still be read. It is asked while walking a block backwards:
///
///     liveness.StartAtEnd(block);
///     for (Step& step : reversed steps) {
///       if (!liveness.IsNeeded(step)) ...
///       liveness.StepOver(step);
///     }
///
/// Exceptions are no edges here. What a handler may read is pinned instead, and counts as live everywhere.
class Liveness {
 public:
  /// A bit for each byte of a local, or for each 64th of a larger one.
  struct Bytes {
    uint32_t local;
    uint64_t mask;
    bool operator==(const Bytes&) const = default;
  };

  explicit Liveness(Graph& graph);  ///< Sets `isEscaped` and `isPinned` of all locals.

  void StartAtEnd(const Block& block);
  void StepOver(const Step& step);
  bool IsLive(Range range) const;
  bool IsNeeded(const Step& step) const { return !IsPure(step) || IsLive(Written(step)); }
  void MarkDeaths(Step& step);  ///< Sets `dies`, before it is stepped over.
  std::vector<Bytes> Live();    ///< All but the pinned locals.

 private:
  bool Update();
  void Add(Bytes bytes);
  Bytes Touched(Range range) const;
  Bytes Covered(Range range) const;

  Graph& _graph;
  std::vector<std::vector<Bytes>> _atStart;  ///< By block.
  /// By the slot of a finally block: the blocks after its calls.
  std::unordered_map<uint32_t, std::vector<uint32_t>> _afterFinally;
  std::vector<uint64_t> _masks;  ///< By local.
  std::vector<uint32_t> _used;   ///< The masks that may not be zero.
};

/// Bits `begin` up to `end`.
constexpr uint64_t BitsBetween(uint32_t begin, uint32_t end) {
  return begin < end ? ~uint64_t() >> (64 - (end - begin)) << begin : 0;
}

}  // namespace Engine::Hot::Translation
