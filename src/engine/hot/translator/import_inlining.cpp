#include <algorithm>

#include "engine/hot/translator/importer.h"
#include "engine/hot/types/attributes.h"

namespace Engine::Hot::Translation {
namespace {

using Inlining = Cil::MethodDef::Inlining;

// In instructions.
constexpr size_t kTiny = 8;  ///< Shorter than its call.
constexpr size_t kSmall = 48;
constexpr size_t kPromising = 110;  ///< In a loop, or where it would keep a struct in registers.
constexpr size_t kDemanded = 400;

constexpr size_t kDeepest = 8;

}  // namespace

bool Importer::IsWorthInlining(Method& method, const Outline& outline, std::span<const Entry> arguments) const {
  const size_t size = outline.body.instructions.size();
  if (!outline.body.clauses.empty() || !outline.returns || size > _root._inliningBudget) return false;
  size_t depth = 0, recursions = 0;
  bool isInLoop = false, isCold = _root._method.Name() == ".cctor";
  for (const Importer* importer = this; importer; importer = importer->_caller, ++depth) {
    const Outline::Mark& mark = importer->_outline.marks[importer->_index];
    isInLoop |= mark.isInLoop;
    isCold |= mark.isCold;
    recursions += &importer->_method == &method;
  }
  if (depth > kDeepest || recursions > 1) return false;
  if (isCold && !isInLoop) return size <= kTiny && method.Name() != ".ctor";
  if (_outline.marks[_index].isCold) return false;
  if (method.definition->inlining == Inlining::Always) return size <= kDemanded;
  const bool isPromising = (isInLoop && !outline.hasLoop) || std::ranges::any_of(arguments, &Entry::isInFrame);
  return size <= (isPromising && !recursions ? kPromising : kSmall);
}

/// False when nothing was written. A method that can't be translated is called, and so fails only when it is reached.
bool Importer::Inline(Method& method, std::span<const Entry> arguments) {
  const Cil::MethodDef& definition = *method.definition;
  if (method.owner == &_builder.known.object && method.Name() == ".ctor") return true;
  if (definition.code.empty() || definition.inlining == Inlining::Never || !_root._inliningBudget) return false;
  if (IsAtomic(method)) return false;

  Graph& graph = _builder.graph;
  const uint32_t block = _builder.block, site = _builder.site;
  const size_t steps = graph.blocks[block].steps.size(), blocks = graph.blocks.size();
  try {
    const Outline& outline = OutlineOf(_builder.runtime, method);
    if (!outline.returns) {
      // Saying that it never comes back puts the call out of the way of the code around it.
      EmitCall(Op::Call, method, arguments, false);
      _builder.Emit({.op = Op::Throw, .a = Operand::Constant(0)});
      return true;
    }
    if (!IsWorthInlining(method, outline, arguments)) return false;
    _root._inliningBudget -= outline.body.instructions.size();
    _builder.site = graph.sites.size();
    graph.sites.push_back({&method, site});
    Importer callee(*this, method);
    callee.ImportInlined(arguments);
    _builder.site = site;
    if (!callee._stack.empty()) Push(callee.Pop());
    return true;
  } catch (const Exception&) {
    graph.blocks.resize(blocks);
    graph.blocks[block].steps.resize(steps);
    graph.blocks[block].next = kNone;
    _builder.block = block;
    _builder.site = site;
    return false;
  }
}

/// Leaves the result on its own stack.
void Importer::ImportInlined(std::span<const Entry> arguments) {
  for (const Parameter& parameter : _method.GetSignature().parameters) {
    const size_t index = _arguments.size();
    if (index < _outline.arguments.size() && _outline.arguments[index].isWritten) {
      _arguments.push_back(NewSlot(*parameter.type, Local::Role::Variable, _outline.arguments, index));
      _builder.EmitMove(_arguments.back().offset, *parameter.type, arguments[index]);
    } else {
      _arguments.push_back({.type = parameter.type, .value = arguments[index]});
      _arguments.back().value.Share();
    }
  }
  Import();
  _stack.clear();
  Join(std::move(_edges[_index]));
}

}  // namespace Engine::Hot::Translation
