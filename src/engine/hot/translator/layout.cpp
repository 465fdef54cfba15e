/*
 * Turns a finished graph into a Routine: one flat list of steps, a frame and the table of
 * handlers. Frame comes first, because FindLives deletes steps that aren't needed while it
 * measures how long each local is in use. LayOut then copies the blocks in order, moves offsets to
 * their places in the frame and, once it knows where each block starts, turns block numbers into
 * step numbers. HandlersOf needs those starts too and so runs last.
 */
#include <algorithm>
#include <map>

#include "engine/hot/errors.h"
#include "engine/hot/translator/liveness.h"

namespace Engine::Hot::Translation {
namespace {

/// The stretch of the routine in which a local needs its place, counted from the end.
struct Life {
  // Stays kNone for a local that is never needed, which then gets no place unless it is an
  // argument.
  uint32_t first = kNone;
  uint32_t last = 0;

  void Include(uint32_t time) {
    first = std::min(first, time);
    last = std::max(last, time);
  }
};

/// Sets `dies` on the way.
std::vector<Life> FindLives(Graph& graph) {
  Liveness liveness(graph);
  std::vector<Life> lives(graph.locals.size());
  uint32_t time = 0;
  auto includeLive = [&] {
    // Done at both ends of a block, so a local that is live across a block without being touched
    // there still has the whole block within its life.
    for (Liveness::Bytes bytes : liveness.Live()) lives[bytes.local].Include(time);
    ++time;
  };
  auto include = [&](uint32_t offset) { lives[graph.IndexAt(offset)].Include(time); };
  for (size_t index = graph.blocks.size(); index-- > 0;) {
    std::vector<Step>& steps = graph.blocks[index].steps;
    liveness.StartAtEnd(graph.blocks[index]);
    includeLive();
    for (size_t i = steps.size(); i-- > 0; ++time) {
      Step& step = steps[i];
      if (!liveness.IsNeeded(step)) {
        // The step isn't passed to StepOver, so its reads keep nothing alive, and steps that only
        // fed it can go in the same sweep. Walking backwards, the erasure doesn't disturb the
        // indices still to come.
        steps.erase(steps.begin() + i);
        continue;
      }
      // Must see what is live after the step; StepOver then moves on to what is live before it.
      liveness.MarkDeaths(step);
      liveness.StepOver(step);
      // A step that is kept for its effect still writes its result, even if nobody reads it, so
      // the result needs a place at this moment.
      if (Written(step).size) include(step.result);
      if (step.op == Op::Address) include(step.a.offset);
      ForEachRead(step, [&](const Operand&, Range range) { include(range.offset); });
    }
    includeLive();
  }
  return lives;
}

/// Locals of one size share a place when their lives lie apart.
class Frame {
 public:
  explicit Frame(Graph& graph) : _graph(graph), _places(graph.locals.size()) {
    std::vector<Life> lives = FindLives(graph);
    // The machine writes a handler's slot, whether or not a step reads it.
    for (const Guard& guard : graph.guards) {
      const uint32_t index = graph.IndexAt(guard.handler.slot);
      graph.locals[index].isPinned = true;
      // Only marks the slot as used. It is pinned and shares its place with nobody, so the length
      // of its life doesn't matter.
      if (guard.handler.target != kNone) lives[index].Include(0);
    }
    std::vector<uint32_t> sharing;
    for (uint32_t index = 0; index < graph.locals.size(); ++index) {
      const Local& local = graph.locals[index];
      const bool isUsed = lives[index].first != kNone;
      // Arguments get a place even when unused, and in the order of their indices.
      if (local.role == Local::Role::Argument || (isUsed && local.isPinned)) _places[index] = Grow(local.size);
      else if (isUsed) sharing.push_back(index);
    }
    // The index settles ties, so the same graph gives the same frame each time.
    std::ranges::sort(sharing, {}, [&](uint32_t index) { return std::pair(lives[index].first, index); });
    std::map<uint32_t, std::multimap<uint32_t, uint32_t>> taken;  // By size: until when, and which place.
    for (uint32_t index : sharing) {
      auto& places = taken[InSlots(graph.locals[index].size)];
      // The first entry is the place that is free soonest; if it is still taken, all are. The
      // comparison is strict because one step may read one local and write the other: after a life
      // of 2 to 5, one that starts at 5 needs a new place and one that starts at 6 can reuse the
      // old.
      const bool hasFree = !places.empty() && places.begin()->first < lives[index].first;
      _places[index] = hasFree ? places.extract(places.begin()).mapped() : Grow(graph.locals[index].size);
      places.emplace(lives[index].last, _places[index]);
    }
  }

  uint32_t Size() const { return _size; }
  // Keeps the distance from the local's start: offset 44 in a local at 40 whose place is 16
  // becomes 20. Should the difference be negative, the unsigned sum wraps back to the right
  // result.
  void Place(uint32_t& offset) const { offset += _places[_graph.IndexAt(offset)] - _graph.LocalAt(offset).offset; }

  void Place(Step& step) const {
    if (Written(step).size) Place(step.result);
    if (step.op == Op::Address) Place(step.a.offset);
    ForEachRead(step, [&](Operand& operand, Range) { Place(operand.offset); });
  }

 private:
  uint32_t Grow(uint32_t size) {
    if (_size + size > Routine::kLargestFrame) throw InvalidProgramException("Its variables fit no frame.");
    return std::exchange(_size, _size + InSlots(size));
  }

  const Graph& _graph;
  std::vector<uint32_t> _places;
  uint32_t _size = 0;
};

/// A guard has a handler for every run of blocks that it protects. `starts` has the first step of each block.
std::vector<Handler> HandlersOf(Graph& graph, const Frame& frame, const std::vector<uint32_t>& starts) {
  std::vector<std::vector<Handler>> runs(graph.guards.size());
  for (size_t index = 0; index < graph.blocks.size(); ++index) {
    // A block without steps protects nothing and must not break up a run.
    if (starts[index] == starts[index + 1]) continue;
    // A block also belongs to the guards around its own, from the inside out.
    for (uint32_t guard = graph.blocks[index].guard; guard != kNone; guard = graph.guards[guard].outer) {
      graph.Spend(16);
      Handler handler = graph.guards[guard].handler;
      if (handler.target == kNone) continue;
      // A run goes on while blocks adjoin: steps 0 to 4 and 4 to 9 make one handler for 0 to 9,
      // and a later block at 12 starts a second.
      if (runs[guard].empty() || runs[guard].back().end != starts[index]) {
        handler.begin = starts[index];
        handler.target = starts[handler.target];
        handler.filter = handler.filter == kNone ? 0 : starts[handler.filter];
        frame.Place(handler.slot);
        runs[guard].push_back(handler);
      }
      runs[guard].back().end = starts[index + 1];
    }
  }
  std::vector<Handler> handlers;
  for (const std::vector<Handler>& run : runs) handlers.insert(handlers.end(), run.begin(), run.end());
  return handlers;
}

}  // namespace

Routine LayOut(Graph graph) {
  const Frame frame(graph);
  Routine routine = {.frameSize = frame.Size(),
                     .sites = std::move(graph.sites),
                     .variables = std::move(graph.variables),
                     .gaps = std::move(graph.gaps)};
  // Other locals may share their place, which could then hold a stranger's value. This must
  // precede the placing below, since LocalAt expects offsets of the graph.
  std::erase_if(routine.variables, [&](const Variable& variable) {
    const Local& local = graph.LocalAt(variable.offset);
    return local.role != Local::Role::Argument && !local.isPinned;
  });
  for (Variable& variable : routine.variables) frame.Place(variable.offset);

  std::vector<uint32_t> starts;
  for (uint32_t index = 0; index < graph.blocks.size(); ++index) {
    Block& block = graph.blocks[index];
    starts.push_back(routine.steps.size());
    // If block 3 jumps to 4 on a condition and else goes on to 7, it is turned round to jump to 7
    // and fall into 4, which saves a Jump.
    if (block.EndsWith(Op::JumpIf) && block.steps.back().target == index + 1) block.SwapWays();
    for (Step& step : block.steps) frame.Place(routine.steps.emplace_back(std::move(step)));
    if (block.next != kNone && block.next != index + 1) routine.steps.push_back({.op = Op::Jump, .target = block.next});
  }
  // One more start, for the end of the last block, which HandlersOf reads as starts[index + 1].
  starts.push_back(routine.steps.size());
  for (Step& step : routine.steps) {
    // Waits until all blocks are laid out, because a jump forward leads to a block whose start
    // wasn't known when the step was copied.
    if (step.op == Op::Jump || step.op == Op::JumpIf || step.op == Op::CallFinally) step.target = starts[step.target];
    for (uint32_t& target : step.targets) target = starts[target];
  }
  routine.handlers = HandlersOf(graph, frame, starts);
  return routine;
}

}  // namespace Engine::Hot::Translation
