#include <algorithm>

#include "engine/hot/translator/importer.h"

namespace Engine::Hot::Translation {

using ClauseKind = Cil::Clause::Kind;

/// A guard has the index of its clause.
void Importer::DeclareGuards() {
  Graph& graph = _builder.graph;
  auto caughtBy = [&](const Cil::Clause& clause) -> Class* {
    if (clause.kind != ClauseKind::Catch) return nullptr;
    try {
      return &TypeOf(*clause.caught);
    } catch (const Exception& error) {
      if (!IsGap(error)) throw;
      NoteGap(error);
      return nullptr;
    }
  };
  for (const Cil::Clause& clause : _outline.body.clauses) {
    const bool catches = clause.kind == ClauseKind::Catch || clause.kind == ClauseKind::Filter;
    graph.guards.push_back({{.kind = clause.kind,
                             .target = kNone,
                             .filter = kNone,
                             .caught = caughtBy(clause),
                             .slot = graph.NewLocal(Local::Role::Variable, catches ? kSlot : kFinallySize)}});
  }
  for (const Zone& zone : _outline.zones) {
    if (zone.kind == Zone::Kind::Protected) graph.guards[zone.clause].outer = _outline.Protector(zone.outer);
  }
}

/// They name their guard until its block is there.
void Importer::LinkFinallyCalls() {
  Graph& graph = _builder.graph;
  for (Block& block : graph.blocks) {
    if (!block.EndsWith(Op::CallFinally)) continue;
    block.steps.back().target = graph.guards[block.steps.back().target].handler.target;
  }
}

void Importer::Arrive() {
  const Outline::Mark& mark = _outline.marks[_index];
  if (!_caller) _builder.guard = _outline.Protector(mark.zone);
  _stack.clear();
  std::vector<Edge> edges;
  if (auto node = _edges.extract(_index)) edges = std::move(node.mapped());

  const Zone* handler = nullptr;
  for (uint32_t index = mark.zone; index != kNone && _outline.zones[index].begin == _index;) {
    const Zone& zone = _outline.zones[index];
    if (handler && zone.kind != Zone::Kind::Protected) Refuse("Two handlers begin at one instruction.");
    if (zone.kind != Zone::Kind::Protected) handler = &zone;
    index = zone.outer;
  }
  if (handler) {
    if (!edges.empty()) Refuse("Control enters a handler.");
    EnterHandler(*handler);
    edges.push_back({_builder.block, std::move(_stack)});
  }
  Join(std::move(edges));
  if (!mark.isLoopHead) return;
  if (!_stack.empty()) Refuse("A loop begins with values on the stack.");
  if (_builder.block == kNone) _builder.block = _builder.NewBlock();
  _loopHeads[_index] = _builder.block;
}

void Importer::EnterHandler(const Zone& zone) {
  _builder.block = _builder.NewBlock();
  _builder.graph.blocks.back().guard = _outline.Protector(zone.outer);
  Handler& handler = _builder.graph.guards[zone.clause].handler;
  (zone.kind == Zone::Kind::Filter ? handler.filter : handler.target) = _builder.block;
  if (zone.kind == Zone::Kind::Finally) return;
  Class& type = handler.caught && !handler.caught->IsValueType() ? *handler.caught : _builder.known.object;
  Push(_builder.Compute({.op = Op::Move, .kind = Kind::Object, .a = Operand::Register(handler.slot)}, type));
}

/// Begins the block that the edges lead to. Where they bring different entries, each moves its own to one temporary.
void Importer::Join(std::vector<Edge> edges) {
  _builder.block = kNone;
  if (edges.empty()) return;
  _stack = edges[0].stack;
  for (const Edge& edge : edges) {
    if (edge.stack.size() != _stack.size()) Refuse("Stacks of different depths meet.");
  }
  std::vector<Entry> brought;
  for (size_t depth = 0; depth < _stack.size(); ++depth) {
    brought.clear();
    for (const Edge& edge : edges) brought.push_back(edge.stack[depth]);
    if (std::ranges::all_of(brought, [&](const Entry& entry) { return entry == brought[0]; })) continue;
    Entry& merged = _stack[depth] = Merged(brought);
    merged.operand = Operand::Register(_builder.graph.NewLocal(Local::Role::Temporary, WidenedSize(*merged.type)));
    for (const Edge& edge : edges) {
      _builder.block = edge.block;
      const Entry& entry = edge.stack[depth];
      _builder.EmitMove(merged.operand.offset, *merged.type,
                        IsReal(entry.StackKind()) ? _builder.Coerce(entry, *merged.type) : entry);
    }
  }
  _builder.block = _builder.NewBlock();
  for (const Edge& edge : edges) _builder.graph.blocks[edge.block].next = _builder.block;
}

void Importer::GoTo(uint32_t target) {
  const uint32_t from = std::exchange(_builder.block, kNone);
  _builder.graph.Spend(32 * _stack.size());
  if (target > _index) return _edges[target].push_back({from, _stack});
  if (!_stack.empty()) Refuse("A loop begins with values on the stack.");
  _builder.graph.blocks[from].next = _loopHeads.at(target);
}

void Importer::Branch(uint32_t target) {
  if (!_outline.Left(_index, target).empty()) Refuse("Control leaves a protected block or a handler without 'leave'.");
  GoTo(target);
}

/// A block of its own for one of several ways out.
uint32_t Importer::Detour(uint32_t target) {
  const uint32_t detour = _builder.block = _builder.NewBlock();
  Branch(target);
  return detour;
}

void Importer::BranchIf(Step test, uint32_t target) {
  if (const std::optional<uint64_t> folded = Fold(test)) return *folded ? Branch(target) : void();
  const uint32_t from = _builder.block;
  test.op = Op::JumpIf;
  test.target = Detour(target);
  _builder.block = from;
  _builder.Emit(std::move(test));
  _builder.block = _builder.NewBlock();
  _builder.graph.blocks[from].next = _builder.block;
}

void Importer::Switch(const Instruction& instruction) {
  Step step = {.op = Op::Switch, .a = Pop(Kind::Int32).operand};
  const uint32_t from = _builder.block;
  for (uint32_t target : instruction.targets) step.targets.push_back(Detour(target));
  _builder.block = from;
  _builder.Emit(std::move(step));
  _builder.block = _builder.NewBlock();
  _builder.graph.blocks[from].next = _builder.block;
}

void Importer::Leave(uint32_t target) {
  _stack.clear();
  for (const Zone* zone : _outline.Left(_index, target)) {
    if (zone->kind == Zone::Kind::Finally || zone->kind == Zone::Kind::Filter)
      Refuse("Control leaves a finally block or a filter.");
    const Handler& handler = _builder.graph.guards[zone->clause].handler;
    if (zone->kind != Zone::Kind::Protected || handler.kind != ClauseKind::Finally) continue;
    const uint32_t from = _builder.block;
    _builder.Emit({.op = Op::CallFinally, .result = handler.slot, .target = zone->clause});
    _builder.block = _builder.NewBlock();
    _builder.graph.blocks[from].next = _builder.block;
  }
  GoTo(target);
}

void Importer::Return() {
  if (_outline.marks[_index].zone != kNone) Refuse("It returns from within a protected block or a handler.");
  Class& type = *_method.GetSignature().result;
  if (_stack.size() != (type.kind == Kind::Void ? 0 : 1))
    Refuse("It returns with {} values on the stack.", _stack.size());
  if (!_stack.empty()) Push(_builder.Fit(Pop(), type));
  if (_caller) return GoTo(_outline.body.instructions.size());

  const Operand result = _stack.empty() ? Operand() : _builder.Use(Pop());
  if (type.kind == Kind::Pointer) _builder.Emit({.op = Op::CheckEscape, .a = result});
  _builder.Emit({.op = Op::Return, .kind = Widened(type.kind), .a = result, .type = &type});
}

/// The slot of the handler that the instruction stands in, which has to be of this kind.
Operand Importer::HandlerSlot(Zone::Kind kind, bool mayBeNested) {
  uint32_t zone = _outline.marks[_index].zone;
  while (mayBeNested && zone != kNone && _outline.zones[zone].kind == Zone::Kind::Protected)
    zone = _outline.zones[zone].outer;
  if (zone == kNone || _outline.zones[zone].kind != kind) Refuse("The instruction stands outside its kind of handler.");
  return Operand::Register(_builder.graph.guards[_outline.zones[zone].clause].handler.slot);
}

}  // namespace Engine::Hot::Translation
