/*
 * Rewrites a method's instructions in place so that they run while a monitor is held. Wrap puts
 * code in front that stores the object to lock and enters its monitor, sends each return to a
 * common tail, and appends that tail with a finally handler that exits the monitor. Branches and
 * clauses name instructions by index, so the front goes in and shifts them before the positions of
 * the tail are worked out.
 */
#include "engine/hot/translator/synchronizer.h"

#include <algorithm>

namespace Engine::Hot::Translation {
namespace {

using Cil::Instruction;
using Cil::Opcode;

constexpr Cil::Type kVoid = {.name = "System.Void"}, kObject = {.name = "System.Object"},
                    kType = {.name = "System.Type"}, kHandle = {.name = "System.RuntimeTypeHandle"},
                    kMonitor = {.name = "System.Threading.Monitor"};
constexpr const Cil::Type *kAnObject[] = {&kObject}, *kAHandle[] = {&kHandle};
constexpr Cil::MethodRef kEnter = {&kMonitor, "Enter", {.result = &kVoid, .parameters = kAnObject}},
                         kExit = {&kMonitor, "Exit", kEnter.signature},
                         kTypeOf = {&kType, "GetTypeFromHandle", {.result = &kType, .parameters = kAHandle}};

Instruction Numbered(Opcode opcode, size_t number) {
  return {.opcode = opcode, .number = static_cast<int64_t>(number)};
}

Instruction CallOf(const Cil::MethodRef& method) { return {.opcode = Opcode::Call, .method = &method}; }

void Prepend(Cil::Body& body, const std::vector<Instruction>& front) {
  const auto count = static_cast<uint32_t>(front.size());
  for (Instruction& instruction : body.instructions) {
    if (instruction.opcode >= Opcode::Branch && instruction.opcode <= Opcode::BranchIf) instruction.number += count;
    for (uint32_t& target : instruction.targets) target += count;
  }
  for (Cil::Clause& clause : body.clauses) {
    for (uint32_t* index : {&clause.begin, &clause.end, &clause.handler, &clause.handlerEnd}) *index += count;
    if (clause.kind == Cil::Clause::Kind::Filter) clause.filter += count;
  }
  body.instructions.insert(body.instructions.begin(), front.begin(), front.end());
}

}  // namespace

void Synchronizer::Wrap(const Cil::MethodDef& method, Cil::Body& body) {
  const size_t gate = body.locals.size(), result = gate + 1;
  const bool hasResult = *method.signature.result != kVoid;
  body.locals.push_back(&kObject);
  if (hasResult) body.locals.push_back(method.signature.result);
  body.maxStack = std::max(body.maxStack, 1u);

  std::vector<Instruction> entry = {Numbered(Opcode::LoadArgument, 0)};
  if (method.isStatic) {
    // Instructions point at these entries, and a deque doesn't move them when it grows at its end.
    _owners.push_back({.name = method.owner->fullName, .definition = method.owner});
    entry = {{.opcode = Opcode::Token, .type = &_owners.back()}, CallOf(kTypeOf)};
  }
  entry.insert(entry.end(), {Numbered(Opcode::StoreLocal, gate), Numbered(Opcode::LoadLocal, gate), CallOf(kEnter)});
  Prepend(body, entry);

  std::vector<Instruction>& code = body.instructions;
  // For an instance method of 10 instructions, 4 more go in front, so `tail` is 14, `handler` 16
  // and `exit` 19.
  const auto tail = static_cast<uint32_t>(code.size()), handler = tail + 2, exit = handler + 3;
  // Has to run before the tail is appended, or the final return there would become a branch too.
  for (Instruction& instruction : code) {
    if (instruction.opcode == Opcode::Return) instruction = Numbered(Opcode::Branch, tail);
  }
  // `Nothing` fills the places that a void method doesn't need, so the indexes above hold either
  // way.
  code.insert(code.end(),
              {Numbered(hasResult ? Opcode::StoreLocal : Opcode::Nothing, result),
               Numbered(Opcode::Leave, exit),
               Numbered(Opcode::LoadLocal, gate),
               CallOf(kExit),
               {Opcode::EndFinally},
               Numbered(hasResult ? Opcode::LoadLocal : Opcode::Nothing, result),
               {Opcode::Return}});
  // Protection starts behind the front, so `Exit` doesn't run when `Enter` throws. The clause goes
  // last because CIL lists inner clauses before those around them.
  body.clauses.push_back({Cil::Clause::Kind::Finally, static_cast<uint32_t>(entry.size()), handler, handler, exit});
}

}  // namespace Engine::Hot::Translation
