/*
 * Turns metadata tokens into the types, fields, methods, variables and strings they stand for, by
 * choosing an array from the token's table and indexing it with the row. Rows count from 1, and a
 * token of the wrong table or with a row out of range ends in `FailAs`.
 */
#include "engine/cil/tokens.h"

#include <algorithm>

namespace Engine::Cil {

const Type& Tokens::TypeOf(Token token) const {
  switch (token.table) {
    case Table::TypeDef: return RowOf(definedTypes, token, "type");
    case Table::TypeRef: return RowOf(referencedTypes, token, "type");
    case Table::TypeSpec: return *RowOf(composedTypes, token, "type");
    default: FailAs(token, "type");
  }
}

bool Tokens::IsField(Token token) const {
  return token.table == Table::Field || (token.table == Table::MemberRef && RowOf(members, token, "member").field);
}

const FieldRef& Tokens::FieldOf(Token token) const {
  if (!IsField(token)) FailAs(token, "field");
  // For a `MemberRef`, `IsField` has already checked the row against `members`, so the plain index
  // is within range.
  return token.table == Table::Field ? RowOf(definedFields, token, "field") : *members[token.row - 1].field;
}

const MethodRef& Tokens::MethodOf(Token token) const {
  if (token.table == Table::MethodDef) return RowOf(definedMethods, token, "method");
  if (token.table == Table::MethodSpec) return RowOf(methodInstances, token, "method");
  if (token.table != Table::MemberRef || IsField(token)) FailAs(token, "method");
  return *members[token.row - 1].method;
}

std::span<const Type* const> Tokens::LocalsOf(Token token) const {
  if (token.Bits() == 0) return {};
  if (token.table != Table::StandAloneSig) FailAs(token, "list of variables");
  return RowOf(locals, token, "list of variables");
}

std::u16string_view Tokens::StringOf(Token token) const {
  constexpr auto kStrings = static_cast<Table>(0x70);
  // The search needs `strings` sorted by position, and just an exact hit counts: with strings at 1
  // and 13, position 5 finds 13 and fails.
  const auto found = std::ranges::lower_bound(strings, token.row, {}, &UserString::position);
  if (token.table != kStrings || found == strings.end() || found->position != token.row) FailAs(token, "string");
  return found->text;
}

}  // namespace Engine::Cil
