/*
 * Compares types and signatures by shape and spells them as text. Both jobs walk the tree of
 * `arguments`: equality of two types goes through AreAlike, which comes back to it for the
 * arguments, and ToText goes through Joined in the same way.
 */
#include "engine/cil/definitions.h"

#include <algorithm>

#include <fmt/format.h>

namespace Engine::Cil {
namespace {

bool AreAlike(std::span<const Type* const> a, std::span<const Type* const> b) {
  return std::ranges::equal(a, b, [](const Type* x, const Type* y) { return *x == *y; });
}

std::string Joined(std::span<const Type* const> types, std::string_view separator) {
  // Enough for any message; a hostile file can spell a long name thousands of times.
  constexpr size_t kLongest = 4096;
  std::string text;
  for (const Type* const& type : types) {
    if (&type != types.data()) text += separator;
    // The test comes before the append, so the text can pass the limit by the length of one type
    // before the dots end it.
    if (text.size() > kLongest) return text + "...";
    text += ToText(*type);
  }
  return text;
}

}  // namespace

bool operator==(const Type& a, const Type& b) {
  // `definition` and `isValueType` take no part, so the same type spelled by two assemblies
  // matches.
  return &a == &b ||
         (a.form == b.form && a.number == b.number && a.name == b.name && AreAlike(a.arguments, b.arguments));
}

bool operator==(const Signature& a, const Signature& b) {
  return a.hasThis == b.hasThis && a.typeParameters == b.typeParameters && AreAlike(a.parameters, b.parameters) &&
         *a.result == *b.result;
}

std::string ToText(const Type& type) {
  switch (type.form) {
    case Type::Form::Instance: return fmt::format("{}[{}]", type.name, Joined(type.arguments, ","));
    case Type::Form::Array:
      // Rank 0 gives `T[]`, rank 1 gives `T[*]` to tell it apart, and rank 3 gives `T[,,]` with 3
      // - 1 commas.
      return fmt::format("{}[{}]", ToText(*type.arguments[0]),
                         type.number == 1 ? "*" : std::string(std::max(type.number, 1u) - 1, ','));
    case Type::Form::Reference: return ToText(*type.arguments[0]) + "&";
    case Type::Form::TypeParameter: return fmt::format("!{}", type.number);
    case Type::Form::MethodParameter: return fmt::format("!!{}", type.number);
    default: return std::string(type.name);
  }
}

std::string ToText(const Signature& signature) { return fmt::format("({})", Joined(signature.parameters, ", ")); }

}  // namespace Engine::Cil
