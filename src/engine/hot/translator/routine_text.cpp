/*
 * Prints a routine as text: one line for each step, then one for each handler. `StepText` puts the
 * heading, made of operation, kinds and flags, before the result and the operands. Enum values
 * become words by their position in a list, so the lists here have to keep the order in which the
 * enums are declared.
 */
#include <bit>

#include <fmt/ranges.h>

#include "engine/hot/translator/steps.h"

namespace Engine::Hot {
namespace {

using namespace Translation;

constexpr std::string_view kOps =
    "Move Zero Address Add Subtract Multiply Divide Remainder And Or Xor ShiftLeft ShiftRight Negate Not SquareRoot "
    "Absolute Floor CheckFinite Convert Compare Jump JumpIf Switch Return Load Store Clear FieldAddress LoadElement "
    "StoreElement ElementAddress Length New NewArray NewDelegate Box Unbox UnboxValue Cast Call CallDelegate "
    "Initialize "
    "CheckEscape Throw Rethrow CallFinally EndFinally EndFilter";
constexpr std::string_view kKinds =
    "Void Int8 UInt8 Int16 UInt16 Int32 UInt32 Int64 UInt64 Float Double Object Struct Pointer";

// Drops `value` words from the front and gives the next: 2 in `kOps` drops Move and Zero and gives
// Address. A value past the end gives the last word, since `find` then returns `npos`, and adding
// 1 makes that 0, which removes nothing.
std::string_view WordOf(std::string_view words, auto value) {
  for (int skipped = static_cast<int>(value); skipped > 0; --skipped) words.remove_prefix(words.find(' ') + 1);
  return words.substr(0, words.find(' '));
}

std::string OperandText(const Operand& operand, Kind kind) {
  if (operand.IsRegister()) return fmt::format("r{}{}", operand.offset, operand.dies ? " (dies)" : "");
  if (kind == Kind::Float) return fmt::to_string(std::bit_cast<float, uint32_t>(operand.bits));
  if (kind == Kind::Double) return fmt::to_string(std::bit_cast<double>(operand.bits));
  // Bits that fit 32 are shown as a signed number, so 0xFFFFFFFF reads -1, even for an unsigned
  // kind. With anything in the upper half they are shown in hex: an `Int64` of -1 reads
  // 0xffffffffffffffff.
  return operand.bits >> 32 ? fmt::format("{:#x}", operand.bits) : fmt::to_string(static_cast<int32_t>(operand.bits));
}

std::string Heading(const Step& step) {
  std::string text(WordOf(kOps, step.op));
  auto add = [&](bool applies, std::string_view word) {
    if (applies) (text += ' ') += word;
  };
  add(step.op == Op::Convert, WordOf(kKinds, step.from));
  add(step.kind != Kind::Void, WordOf(kKinds, step.kind));
  add(step.op == Op::Compare || step.op == Op::JumpIf, WordOf("== != < <= > >=", step.relation));
  add(step.isChecked, "checked");
  add(step.isUnordered, "unordered");
  add(step.isVirtual, "virtual");
  return text;
}

std::string StepText(const Step& step) {
  std::vector<std::string> parts;
  auto add = [&](const Operand& operand, Kind kind) {
    if (operand.form != Operand::Form::None) parts.push_back(OperandText(operand, kind));
  };
  // The kind matters for constants alone. That of a `Convert` has to be read as `from`: a `Double`
  // 1.5 on its way to `Int32` prints as 1.5, not as its bits.
  add(step.a, step.op > Op::Return ? Kind::Void : step.op == Op::Convert ? step.from : step.kind);
  if (step.offset) parts.push_back(fmt::format("+{}", step.offset));
  add(step.b, step.op > Op::Store ? Kind::Void : step.kind);
  for (const Operand& argument : step.arguments) add(argument, Kind::Void);
  add(step.c, step.kind);
  if (step.method) parts.push_back(step.method->FullName());
  else if (step.type && (step.op >= Op::New || step.kind == Kind::Struct)) parts.push_back(step.type->fullName);
  if (step.op == Op::Jump || step.op == Op::JumpIf || step.op == Op::CallFinally)
    parts.push_back(fmt::format("to {}", step.target));
  if (step.op == Op::Switch) parts.push_back(fmt::format("to {}", fmt::join(step.targets, " ")));
  // `result` is 0 by default, so without this test a `Store` would seem to write r0. A `Load` from
  // r8 with offset 16 into r24 gives `r24 = r8, +16`.
  const std::string result = Written(step).size ? fmt::format("r{} = ", step.result) : "";
  return fmt::format("{:<24} {}{}", Heading(step), result, fmt::join(parts, ", "));
}

}  // namespace

std::string ToText(const Routine& routine) {
  std::string text;
  for (size_t index = 0; index < routine.steps.size(); ++index)
    text += fmt::format("{:4}  {}\n", index, StepText(routine.steps[index]));
  for (const Handler& handler : routine.handlers) {
    text += fmt::format("{} at {} for {} up to {}\n", WordOf("Catch Filter Finally Fault", handler.kind),
                        handler.target, handler.begin, handler.end);
  }
  return text;
}

}  // namespace Engine::Hot
