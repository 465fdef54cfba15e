#pragma once

#include <unordered_map>

#include "engine/cil/storage.h"
#include "engine/cil/tokens.h"

namespace Engine::Cil {

/// The codes by which signatures and constants spell types.
// clang-format off
enum class Element : uint8_t {
  None, Void, Boolean, Char, Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double, String,
  Pointer, Reference, ValueType, Class, TypeParameter, RankedArray, Instance, TypedReference,
  IntPtr = 0x18, UIntPtr, FunctionPointer = 0x1B, Object, Array, MethodParameter, RequiredModifier, OptionalModifier,
  Sentinel = 0x41, Pinned = 0x45,
};
// clang-format on

const Type* TypeOfCode(Element code);  ///< Null unless the code is a type all by itself.

/// Makes types of blobs, once the defined and referenced types among the tokens have their names. A blob can't refer to
/// another, so a type is never larger than its own spelling.
class Signatures {
 public:
  Signatures(const Tokens& tokens, Storage& storage)
      : _tokens(tokens), _storage(storage), _methods(storage.Resource()) {}

  static bool IsOfField(std::string_view blob) { return blob.starts_with('\x06'); }
  static bool IsOfLocals(std::string_view blob) { return blob.starts_with('\x07'); }

  const Type* OfType(std::string_view blob);
  const Type* OfField(std::string_view blob);
  const Type* OfProperty(std::string_view blob);
  const Signature& OfMethod(std::string_view blob);
  std::span<const Type* const> OfLocals(std::string_view blob);
  std::span<const Type* const> OfArguments(std::string_view blob);  ///< The type arguments of a generic method.

 private:
  Cursor Open(std::string_view blob);
  Signature ReadMethod(Cursor& cursor, int depth);
  const Type* ReadType(Cursor& cursor, int depth);
  std::span<const Type* const> ReadTypes(Cursor& cursor, uint32_t count, int depth);
  const Type& ReadName(Cursor& cursor, Element code);
  const Type* ReadInstance(Cursor& cursor, int depth);
  const Type* ReadRankedArray(Cursor& cursor, int depth);

  const Tokens& _tokens;
  Storage& _storage;
  std::pmr::unordered_map<const char*, Signature> _methods;  ///< Many share one blob.
};

}  // namespace Engine::Cil
