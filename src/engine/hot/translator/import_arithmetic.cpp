#include "engine/hot/translator/importer.h"

namespace Engine::Hot::Translation {
namespace {

using Cil::Opcode;

bool IsNumber(Kind kind) { return IsInteger(kind) || IsReal(kind); }
Kind Unsigned(Kind kind) { return kind == Kind::Int32 ? Kind::UInt32 : kind == Kind::Int64 ? Kind::UInt64 : kind; }

/// Both sets list their arithmetic in the same order.
Op OpOf(Opcode opcode) {
  static_assert(int(Op::Not) - int(Op::Add) == int(Opcode::Not) - int(Opcode::Add));
  return static_cast<Op>(static_cast<int>(Op::Add) + static_cast<int>(opcode) - static_cast<int>(Opcode::Add));
}

Class& ResultType(const Entry& operand) {
  return operand.StackKind() == Kind::Int32 ? operand.type->loader->Known().int32 : *operand.type;
}

}  // namespace

/// Widens one of two numbers to the kind of the other.
Kind Importer::Balance(Entry& a, Entry& b) {
  const Kind first = a.StackKind(), second = b.StackKind();
  if (!IsNumber(first) || !IsNumber(second) || IsReal(first) != IsReal(second))
    Refuse("The instruction takes no {} and {}.", a.type->fullName, b.type->fullName);
  if (first < second) a = _builder.Coerce(a, *b.type);
  if (second < first) b = _builder.Coerce(b, *a.type);
  return a.StackKind();
}

void Importer::Calculate(const Instruction& instruction) {
  const Op op = OpOf(instruction.opcode);
  Entry b = Pop(), a = Pop();
  const bool shifts = op >= Op::ShiftLeft;
  if (shifts) b = _builder.Coerce(b, _builder.known.int32);
  const Kind kind = shifts ? a.StackKind() : Balance(a, b);
  if (!IsInteger(kind) && (op >= Op::And || instruction.isUnsigned || instruction.isChecked))
    Refuse("The instruction takes no {}.", a.type->fullName);
  const bool staysInRange = op >= Op::And && op <= Op::Xor && a.type == b.type;
  const Step step = {.op = op,
                     .kind = instruction.isUnsigned ? Unsigned(kind) : kind,
                     .isChecked = instruction.isChecked,
                     .a = a.operand,
                     .b = b.operand};
  Push(_builder.Compute(step, staysInRange ? *a.type : ResultType(a)));
}

void Importer::CalculateUnary(const Instruction& instruction) {
  const Entry a = Pop();
  const Kind kind = a.StackKind();
  const bool isCheck = instruction.opcode == Opcode::CheckFinite;
  if (!(isCheck ? IsReal : instruction.opcode == Opcode::Not ? IsInteger : IsNumber)(kind))
    Refuse("The instruction takes no {}.", a.type->fullName);
  const Step step = {.op = isCheck ? Op::CheckFinite : OpOf(instruction.opcode), .kind = kind, .a = a.operand};
  if (isCheck) _builder.Emit(step);
  Push(isCheck ? a : _builder.Compute(step, ResultType(a)));
}

void Importer::Convert(const Instruction& instruction) {
  const Entry a = Pop();
  Class& type = TypeOf(*instruction.type);
  if (!IsNumber(a.StackKind()) || !IsNumber(type.kind)) Refuse("The instruction takes no {}.", a.type->fullName);
  const bool extendsWithZeros = type.kind == Kind::UInt64 && !instruction.isChecked;
  const Kind from = instruction.isUnsigned || extendsWithZeros ? Unsigned(a.StackKind()) : a.StackKind();
  Push(_builder.Convert(a, from, type, instruction.isChecked));
}

Step Importer::Comparison(Entry a, Entry b, Cil::Relation relation, bool isUnsigned) {
  using enum Cil::Relation;
  Step step = {.op = Op::Compare, .kind = a.StackKind(), .relation = relation};
  if (step.kind == b.StackKind() && (step.kind == Kind::Object || step.kind == Kind::Pointer)) {
    // How compilers say "isn't null".
    if (relation == Greater && isUnsigned) step.relation = NotEqual;
    if (step.relation > NotEqual) Refuse("References have no order.");
    if (a.IsNull()) std::swap(a, b);
    if (b.IsNull() && a.isNonNull) a.operand = Operand::Constant(1);
  } else {
    step.kind = Balance(a, b);
    step.isUnordered = isUnsigned && IsReal(step.kind);
    if (isUnsigned && relation > NotEqual) step.kind = Unsigned(step.kind);
  }
  step.a = _builder.Use(a);
  step.b = _builder.Use(b);
  return step;
}

Step Importer::Test(const Entry& entry, bool isTrue) {
  if (IsReal(entry.StackKind())) Refuse("The instruction takes no {}.", entry.type->fullName);
  const Cil::Relation relation = isTrue ? Cil::Relation::NotEqual : Cil::Relation::Equal;
  return Comparison(entry, Builder::Constant(*entry.type, 0), relation, false);
}

}  // namespace Engine::Hot::Translation
