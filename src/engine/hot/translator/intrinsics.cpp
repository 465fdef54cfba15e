/*
 * Replaces calls of some library methods with a constant or a few steps. Intrinsic looks for a row
 * of kReplacements with the same class, name and number of arguments and runs its writer. An empty
 * result means that there is no replacement and the call stays. Several writers depend on what an
 * entry remembers from import, namely `denoted`, `exact` and `source`, and give up when that is
 * unknown.
 */
#include "engine/hot/natives/natives.h"
#include "engine/hot/translator/importer.h"

namespace Engine::Hot::Translation {
namespace {

using Arguments = std::span<const Entry>;
using Result = std::optional<Entry>;

Result Length(Builder& builder, Method&, Arguments arguments) {
  const Entry& self = arguments[0];
  return builder.Compute({.op = Op::Length, .isNonNull = self.isNonNull, .a = self.operand}, builder.known.int32);
}

Result Character(Builder& builder, Method&, Arguments arguments) {
  Class& type = builder.known.character;
  return builder.Compute(
      {.op = Op::LoadElement, .kind = type.kind, .a = arguments[0].operand, .b = arguments[1].operand, .type = &type},
      type);
}

template <Op op>
Result OfReal(Builder& builder, Method&, Arguments arguments) {
  const Entry& number = arguments[0];
  // Math.Abs also has overloads for integers with the same name and count, and those are left to
  // the call.
  if (!IsReal(number.StackKind())) return {};
  return builder.Compute({.op = op, .kind = number.StackKind(), .a = number.operand}, *number.type);
}

Result TypeConstant(Builder& builder, Class* type) {
  if (!type) return {};
  Entry object = Builder::Constant(*TypeObjectOf(builder.runtime, *type));
  // Keeps the class known for the next call in a chain, so that typeof(int).IsValueType ends as
  // the constant true.
  object.denoted = type;
  return object;
}

Result TypeOfHandle(Builder& builder, Method&, Arguments arguments) {
  return TypeConstant(builder, arguments[0].denoted);
}

Result TypeOfObject(Builder& builder, Method&, Arguments arguments) {
  // GetType on null has to throw, so the class is only used when the object can't be null and its
  // exact class is known.
  return TypeConstant(builder, arguments[0].isNonNull ? arguments[0].exact : nullptr);
}

Result IsValueType(Builder& builder, Method&, Arguments arguments) {
  const Class* type = arguments[0].denoted;
  if (!type || type->form >= Class::Form::Void) return {};
  return Builder::Constant(builder.known.boolean, type->IsValueType());
}

Result HasFlag(Builder& builder, Method&, Arguments arguments) {
  const Operand value = arguments[0].source, flag = arguments[1].source;
  Class* type = arguments[0].exact;
  // Works on the operands from before boxing. Enums of different types are left to the real
  // method, which throws for them.
  if (value.form == Operand::Form::None || flag.form == Operand::Form::None || type != arguments[1].exact) return {};
  const Kind kind = Widened(type->kind);
  // All bits of the flag must be set: 6 has flag 2 since 6 & 2 is 2, but 1 lacks flag 3 since 1 &
  // 3 is 1.
  const Entry common = builder.Compute({.op = Op::And, .kind = kind, .a = value, .b = flag}, *type);
  return builder.Compute({.op = Op::Compare, .kind = kind, .a = common.operand, .b = flag}, builder.known.boolean);
}

Result NewValue(Builder& builder, Method& method, Arguments) {
  // A value type starts as zeros, whereas a class would need its constructor to run.
  if (method.arguments.size() != 1 || !method.arguments[0]->IsValueType()) return {};
  return builder.Zeroed(*method.arguments[0]);
}

struct Replacement {
  std::string_view owner, name;
  // Counts `this` too, so get_Chars has 2: the string and the index.
  size_t arguments;
  Result (*write)(Builder&, Method&, Arguments);
};

constexpr Replacement kReplacements[] = {
    {"System.Array", "get_Length", 1, Length},
    {"System.String", "get_Length", 1, Length},
    {"System.String", "get_Chars", 2, Character},
    {"System.Math", "Sqrt", 1, OfReal<Op::SquareRoot>},
    {"System.Math", "Abs", 1, OfReal<Op::Absolute>},
    {"System.Math", "Floor", 1, OfReal<Op::Floor>},
    {"System.MathF", "Sqrt", 1, OfReal<Op::SquareRoot>},
    {"System.MathF", "Abs", 1, OfReal<Op::Absolute>},
    {"System.MathF", "Floor", 1, OfReal<Op::Floor>},
    {"System.Type", "GetTypeFromHandle", 1, TypeOfHandle},
    {"System.Type", "get_IsValueType", 1, IsValueType},
    {"System.Object", "GetType", 1, TypeOfObject},
    {"System.Enum", "HasFlag", 2, HasFlag},
    {"System.Activator", "CreateInstance", 0, NewValue},
};

}  // namespace

Result Intrinsic(Builder& builder, Method& method, Arguments arguments) {
  // A program's own class may be called System.Math as well, and its methods must not be replaced.
  if (method.owner->origin != Origin::Library) return {};
  for (const Replacement& each : kReplacements) {
    if (each.name == method.Name() && each.owner == method.owner->fullName && each.arguments == arguments.size())
      return each.write(builder, method, arguments);
  }
  return {};
}

}  // namespace Engine::Hot::Translation
