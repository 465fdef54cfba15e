#pragma once

#include "engine/hot/translator/steps.h"

/// A routine while it is worked on: blocks of steps, over a frame in which nothing shares its place yet.
///
/// The importer checks the code and writes plainly, with a new temporary for every value. The passes below make that
/// short; each keeps it as safe as it was.
namespace Engine::Hot::Translation {

constexpr uint32_t kNone = ~0u;

struct Local {
  enum class Role : uint8_t {
    Temporary,  ///< An entry of the evaluation stack.
    Variable,
    Argument,  ///< An argument of the routine itself.
  };
  Role role;
  uint32_t offset;
  uint32_t size;

  // As `Liveness` last found them.
  bool isEscaped = false;  ///< A pointer may lead to it.
  bool isPinned = false;   ///< It may be read at any time: by a handler or through a pointer.
};

/// Only its last step may jump, and names blocks for that. There is no `Jump`: `next` stands for it.
struct Block {
  std::vector<Step> steps;
  uint32_t next = kNone;
  uint32_t guard = kNone;  ///< The innermost guard that protects the block.

  bool EndsWith(Op op) const { return !steps.empty() && steps.back().op == op; }
  bool IsOpen() const { return steps.empty() || !EndsBlock(steps.back()); }  ///< It always goes on with `next`.
  /// Exchanges the two ways that lead on from a block that ends with `JumpIf`.
  void SwapWays() {
    Invert(steps.back());
    std::swap(steps.back().target, next);
  }
};

/// Calls `visit` with every index of a block that control goes to from here, exceptions aside.
template <class B, class Visit>
void ForEachSuccessor(B& block, const Visit& visit) {
  if (block.EndsWith(Op::JumpIf) || block.EndsWith(Op::CallFinally)) visit(block.steps.back().target);
  if (block.EndsWith(Op::Switch)) {
    for (auto& target : block.steps.back().targets) visit(target);
  }
  if (block.next != kNone) visit(block.next);
}

struct Guard {
  Handler handler;  ///< Its `target` and `filter` are blocks, or `kNone`.
  uint32_t outer = kNone;
};

class Graph {
 public:
  std::vector<Block> blocks;  ///< The first is the entry, and nothing jumps to it.
  std::vector<Local> locals;
  std::vector<Guard> guards;
  std::vector<Site> sites;
  std::vector<Variable> variables;
  std::vector<uint32_t> nonNullArguments;
  std::vector<std::string> gaps;

  uint32_t NewLocal(Local::Role role, uint32_t size);  ///< Returns the offset of the new local.
  uint32_t IndexAt(uint32_t offset) const { return _localOfSlot[offset / kSlot]; }
  const Local& LocalAt(uint32_t offset) const { return locals[IndexAt(offset)]; }

  /// Calls `visit` with the index of every block at which an exception enters.
  template <class Visit>
  void ForEachHandlerEntry(const Visit& visit) {
    for (Guard& guard : guards) {
      if (guard.handler.target != kNone) visit(guard.handler.target);
      if (guard.handler.filter != kNone) visit(guard.handler.filter);
    }
  }

  /// The blocks that can be reached, each after all that lead to it except by a loop.
  std::vector<uint32_t> InFlowOrder();
  /// Keeps only these blocks, in this order.
  void Arrange(const std::vector<uint32_t>& order);
  /// Counts the work of all that could take more than linear time, and throws beyond a limit, so that no method holds
  /// the translator up for long.
  void Spend(size_t work);

 private:
  std::vector<uint32_t> _localOfSlot;
  size_t _work = 0;
};

/// Uses what is known at each step: constants, copies, results at hand, references that aren't null.
void Propagate(Graph& graph);
/// Drops steps whose results nobody reads, and has results written where they would be moved to.
void Prune(Graph& graph);
/// Drops blocks that can't be reached, joins others and shortens jumps. True when that may have left work for the others.
bool Straighten(Graph& graph);
/// Arranges the blocks so that the ways that are taken most need the fewest jumps.
void Order(Graph& graph);
/// Replaces the jumps that this order leaves by copies of short blocks: so a loop has its condition before it and at its
/// end. True when there were some.
bool CopyShortBlocks(Graph& graph);
/// Puts steps right before the one that uses their result, in the order of its operands: the machine does such runs as one.
void Schedule(Graph& graph);
/// Gives every local its place in the frame and every step its place in the routine.
Routine LayOut(Graph graph);

}  // namespace Engine::Hot::Translation
