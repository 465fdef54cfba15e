#include "engine/hot/translator/graph.h"

#include <algorithm>

#include "engine/hot/errors.h"

namespace Engine::Hot::Translation {

constexpr size_t kMostWork = 50'000'000;

uint32_t Graph::NewLocal(Local::Role role, uint32_t size) {
  if (size == 0 || size > Routine::kLargestFrame)
    throw InvalidProgramException(fmt::format("A value of {} bytes fits no frame.", size));
  const uint32_t offset = _localOfSlot.size() * kSlot;
  Spend(InSlots(size));
  _localOfSlot.resize((offset + InSlots(size)) / kSlot, locals.size());
  locals.push_back({role, offset, size});
  return offset;
}

std::vector<uint32_t> Graph::InFlowOrder() {
  enum class State : uint8_t { New, Open, Done };
  std::vector<State> states(blocks.size());
  std::vector<bool> isGuarding(guards.size());
  std::vector<uint32_t> order, pending, roots = {0};
  auto noteHandlers = [&](uint32_t guard) {
    for (; guard != kNone && !isGuarding[guard]; guard = guards[guard].outer) {
      isGuarding[guard] = true;
      for (uint32_t entry : {guards[guard].handler.target, guards[guard].handler.filter}) {
        if (entry != kNone) roots.push_back(entry);
      }
    }
  };
  for (size_t root = 0; root < roots.size(); ++root) {
    for (pending = {roots[root]}; !pending.empty();) {
      const uint32_t index = pending.back();
      if (states[index] != State::New) {
        if (std::exchange(states[index], State::Done) == State::Open) order.push_back(index);
        pending.pop_back();
        continue;
      }
      states[index] = State::Open;
      noteHandlers(blocks[index].guard);
      ForEachSuccessor(blocks[index], [&](uint32_t to) {
        if (states[to] == State::New) pending.push_back(to);
      });
    }
  }
  std::ranges::reverse(order);
  return order;
}

void Graph::Arrange(const std::vector<uint32_t>& order) {
  std::vector<uint32_t> places(blocks.size(), kNone);
  std::vector<Block> arranged;
  arranged.reserve(order.size());
  for (uint32_t index : order) {
    places[index] = arranged.size();
    arranged.push_back(std::move(blocks[index]));
  }
  blocks = std::move(arranged);
  auto renumber = [&](uint32_t& index) { index = places[index]; };
  for (Block& block : blocks) ForEachSuccessor(block, renumber);
  ForEachHandlerEntry(renumber);
}

void Graph::Spend(size_t work) {
  _work += work;
  if (_work > kMostWork) throw InvalidProgramException("The method is too large.");
}

}  // namespace Engine::Hot::Translation
