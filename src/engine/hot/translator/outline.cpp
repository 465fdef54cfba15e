/*
 * Derives from a method's instructions and clauses where control can go, before types come into
 * it. The constructor lays out the protected blocks and handlers as nested zones, then goes
 * backwards over the code for labels, loops and cold parts, and last notes how arguments and
 * locals are used. `Left` and `Protector` answer later questions by following the `outer` links
 * from a mark's zone.
 */
#include "engine/hot/translator/outline.h"

#include <algorithm>

namespace Engine::Hot::Translation {

using Cil::Opcode;

constexpr size_t kDeepestZones = 256;

// There is one mark more than instructions, because a zone may end right behind the last one and
// its end is a label too.
Outline::Outline(Cil::Body code) : body(std::move(code)), marks(body.instructions.size() + 1) {
  MarkZones();
  MarkBranches();
  for (const Cil::Instruction& instruction : body.instructions) NoteUsage(instruction);
}

void Outline::MarkZones() {
  using enum Cil::Clause::Kind;
  for (uint32_t index = 0; index < body.clauses.size(); ++index) {
    const Cil::Clause& clause = body.clauses[index];
    const bool catches = clause.kind == Catch || clause.kind == Filter;
    zones.push_back({Zone::Kind::Protected, index, clause.begin, clause.end});
    zones.push_back({catches ? Zone::Kind::Catch : Zone::Kind::Finally, index, clause.handler, clause.handlerEnd});
    if (clause.kind == Filter) zones.push_back({Zone::Kind::Filter, index, clause.filter, clause.handler});
  }
  // Outer ones first; of those that coincide, that of the later clause is the outer.
  std::ranges::sort(zones, {}, [](const Zone& zone) { return std::tuple(zone.begin, ~zone.end, ~zone.clause); });
  // The zones around the current index, innermost last. If clauses 0 and 1 both protect 2 up to 8,
  // the sort puts the zone of clause 1 first, so that of clause 0 is opened inside it.
  std::vector<uint32_t> open;
  for (uint32_t index = 0, next = 0; index < marks.size(); ++index) {
    while (!open.empty() && zones[open.back()].end <= index) open.pop_back();
    for (; next < zones.size() && zones[next].begin == index; ++next) {
      if (!open.empty()) zones[next].outer = open.back();
      open.push_back(next);
      marks[index].isLabel = marks[zones[next].end].isLabel = true;
    }
    if (open.size() > kDeepestZones) Refuse("Its protected blocks are nested too deeply.");
    if (!open.empty()) marks[index].zone = open.back();
  }
}

void Outline::MarkBranches() {
  uint32_t loopStart = kNone;
  bool isCold = false;
  for (uint32_t index = body.instructions.size(); index-- > 0;) {
    const Cil::Instruction& instruction = body.instructions[index];
    auto mark = [&](uint32_t target) {
      marks[target].isLabel = true;
      if (target > index) return;
      hasLoop = marks[target].isLoopHead = true;
      loopStart = std::min(loopStart, target);
    };
    if (instruction.opcode >= Opcode::Branch && instruction.opcode <= Opcode::BranchIf) mark(instruction.number);
    for (uint32_t target : instruction.targets) mark(target);
    if (instruction.opcode >= Opcode::Branch && instruction.opcode <= Opcode::EndFilter)
      isCold = instruction.opcode == Opcode::Throw;
    // Going backwards, `loopStart` is the earliest target of the backward jumps seen so far. A
    // jump from 9 to 4 puts 4 up to and including 9 in the loop, but not 3.
    marks[index].isInLoop = index >= loopStart;
    marks[index].isCold = isCold;
  }
}

void Outline::NoteUsage(const Cil::Instruction& instruction) {
  auto of = [&](std::vector<Usage>& all) -> Usage& {
    all.resize(std::max<size_t>(all.size(), instruction.number + 1));
    return all[instruction.number];
  };
  switch (instruction.opcode) {
    case Opcode::StoreArgument: of(arguments).isWritten = true; break;
    // Through its address an argument can be changed unseen, so it counts as written as well.
    case Opcode::ArgumentAddress: of(arguments) = {true, true}; break;
    case Opcode::LocalAddress: of(locals) = {true, true}; break;
    case Opcode::Return: returns = true; break;
    default: break;
  }
}

std::vector<const Outline::Zone*> Outline::Left(uint32_t from, uint32_t to) const {
  // Goes outwards from the target through the zones that `from` is not in. Several protected
  // blocks may be entered at once if all of them begin at `to`.
  for (uint32_t zone = marks[to].zone; zone != kNone && !zones[zone].Contains(from); zone = zones[zone].outer) {
    if (zones[zone].kind != Zone::Kind::Protected || zones[zone].begin != to)
      Refuse("Control enters a handler or the middle of a protected block.");
  }
  std::vector<const Zone*> left;
  for (uint32_t zone = marks[from].zone; zone != kNone && !zones[zone].Contains(to); zone = zones[zone].outer)
    left.push_back(&zones[zone]);
  return left;
}

// A zone that is itself protected gives its own clause; from a handler or filter the search goes
// on outwards.
uint32_t Outline::Protector(uint32_t zone) const {
  while (zone != kNone && zones[zone].kind != Zone::Kind::Protected) zone = zones[zone].outer;
  return zone == kNone ? kNone : zones[zone].clause;
}

}  // namespace Engine::Hot::Translation
