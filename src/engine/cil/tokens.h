#pragma once

#include <span>
#include <vector>

#include "engine/cil/cursor.h"
#include "engine/cil/metadata.h"

namespace Engine::Cil {

/// `what` is what the token should stand for.
[[noreturn]] inline void FailAs(Token token, const char* what) {
  Fail("The token {:#010x} stands for no {}.", token.Bits(), what);
}

/// The entry for a row that may not exist.
template <class T>
T& RowOf(std::span<T> rows, Token token, const char* what) {
  if (token.row - 1 >= rows.size()) FailAs(token, what);
  return rows[token.row - 1];
}

/// What the tokens of one assembly stand for, row by row. Asking with any other token fails.
struct Tokens {
  /// A field or a method of another assembly or of a generic instance: one of the two is null.
  struct Member {
    const FieldRef* field;
    const MethodRef* method;
  };
  struct UserString {
    uint32_t position;
    std::u16string_view text;
  };

  std::span<Type> definedTypes, referencedTypes;
  std::span<const Type*> composedTypes;
  std::span<FieldRef> definedFields;
  std::span<MethodRef> definedMethods, methodInstances;
  std::span<Member> members;
  std::span<std::span<const Type* const>> locals;  ///< Empty where the signature is of something else.
  std::vector<UserString> strings;                 ///< By position.

  const Type& TypeOf(Token token) const;
  const FieldRef& FieldOf(Token token) const;
  const MethodRef& MethodOf(Token token) const;
  bool IsField(Token token) const;
  std::span<const Type* const> LocalsOf(Token token) const;  ///< None for the token 0.
  std::u16string_view StringOf(Token token) const;
};

}  // namespace Engine::Cil
