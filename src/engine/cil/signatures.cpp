/*
 * Turns the binary signatures of an assembly into Type and Signature objects. The methods named
 * after a kind of signature open a blob, check its leading byte where they need to and pass the
 * cursor on to ReadType, which calls itself for nested types through ReadTypes and its other
 * helpers. They share that cursor, so each must consume exactly its own part. Named types are
 * looked up in `_tokens`, and composed ones are made in `_storage`.
 */
#include "engine/cil/signatures.h"

namespace Engine::Cil {
namespace {

// Bounds the recursion of ReadType, and with it the use of the stack.
constexpr int kDeepest = 64;
constexpr uint32_t kHighestRank = 32;
constexpr uint32_t kLongestList = 0xFFFE;

constexpr Type Unsupported(std::string_view what) { return {Type::Form::Unsupported, what}; }

constexpr Type kPointer = Unsupported("pointer of unsafe code"), kFunctionPointer = Unsupported("function pointer");
constexpr Type kPinned = Unsupported("`fixed` variable of unsafe code");
constexpr Type kConvention = Unsupported("variable or native argument list");

// Indexed by the code itself. Codes without a type of their own keep an empty name, by which
// TypeOfCode knows them and returns null. There is one object for each code, so their addresses
// can be compared.
constexpr auto kShortCodes = [] {
  using enum Element;
  const std::pair<Element, std::string_view> names[] = {
      {Void, "System.Void"},     {Boolean, "System.Boolean"}, {Char, "System.Char"},     {Int8, "System.SByte"},
      {UInt8, "System.Byte"},    {Int16, "System.Int16"},     {UInt16, "System.UInt16"}, {Int32, "System.Int32"},
      {UInt32, "System.UInt32"}, {Int64, "System.Int64"},     {UInt64, "System.UInt64"}, {Float, "System.Single"},
      {Double, "System.Double"}, {String, "System.String"},   {IntPtr, "System.IntPtr"}, {UIntPtr, "System.UIntPtr"},
      {Object, "System.Object"}};
  std::array<Type, static_cast<size_t>(Object) + 1> types{};
  for (auto [code, name] : names) types[static_cast<size_t>(code)].name = name;
  types[static_cast<size_t>(TypedReference)] = Unsupported("typed reference");
  return types;
}();

void Expect(bool isSound) {
  if (!isSound) Fail("A signature is of the wrong kind.");
}

// Decorations stand before a type and don't change it here. The two modifiers carry a packed index
// that must be skipped as well; the sentinel is a single code.
bool IsDecoration(Element code) {
  using enum Element;
  return code == RequiredModifier || code == OptionalModifier || code == Sentinel;
}

}  // namespace

const Type* TypeOfCode(Element code) {
  const auto index = static_cast<size_t>(code);
  return index < kShortCodes.size() && !kShortCodes[index].name.empty() ? &kShortCodes[index] : nullptr;
}

Cursor Signatures::Open(std::string_view blob) {
  // Every blob is charged to the storage by its size before it is read.
  _storage.Spend(blob.size());
  return {blob, "A signature"};
}

const Type* Signatures::OfType(std::string_view blob) {
  Cursor cursor = Open(blob);
  return ReadType(cursor, 0);
}

const Type* Signatures::OfField(std::string_view blob) {
  Expect(IsOfField(blob));
  // The leading byte tells the kind, and the type follows it.
  return OfType(blob.substr(1));
}

const Type* Signatures::OfProperty(std::string_view blob) {
  Cursor cursor = Open(blob);
  // The mask drops the flags in the high bits, so 0x28, a property with `this`, passes like 0x08.
  Expect((cursor.Read<uint8_t>() & 0x0F) == 0x08);
  const uint32_t indices = cursor.Count();
  // The property's own type comes first and those of its indices follow. They are read too, so a
  // malformed one fails, but just the first is returned.
  return ReadTypes(cursor, indices + 1, 0)[0];
}

const Signature& Signatures::OfMethod(std::string_view blob) {
  Expect(!blob.empty());
  // The address of the first byte is the key, so a blob that several rows share is read once. An
  // empty blob has no such byte and is refused above.
  auto [known, isNew] = _methods.try_emplace(blob.data());
  if (isNew) {
    Cursor cursor = Open(blob);
    known->second = ReadMethod(cursor, 0);
  }
  return known->second;
}

std::span<const Type* const> Signatures::OfLocals(std::string_view blob) {
  Cursor cursor = Open(blob);
  // ReadTypes takes the cursor by reference, so it begins behind the kind and the count whichever
  // argument is evaluated first.
  return ReadTypes(cursor, cursor.Skip(1).Count(), 0);
}

std::span<const Type* const> Signatures::OfArguments(std::string_view blob) {
  Cursor cursor = Open(blob);
  Expect(cursor.Read<uint8_t>() == 0x0A);
  return ReadTypes(cursor, cursor.Count(), 0);
}

Signature Signatures::ReadMethod(Cursor& cursor, int depth) {
  constexpr uint8_t kConventionBits = 0x0F, kLastConvention = 5, kGeneric = 0x10, kHasThis = 0x20, kExplicitThis = 0x40;
  const auto flags = cursor.Read<uint8_t>();
  Expect((flags & kConventionBits) <= kLastConvention);
  // The number of type parameters is in the blob just when the generic flag is set; reading it
  // otherwise would swallow the count of parameters.
  Signature signature{.hasThis = (flags & kHasThis) != 0, .typeParameters = flags & kGeneric ? cursor.Packed() : 0};
  const uint32_t count = cursor.Count();
  signature.result = ReadType(cursor, depth);
  signature.parameters = ReadTypes(cursor, count, depth);
  if (flags & (kConventionBits | kExplicitThis)) signature.result = &kConvention;
  return signature;
}

std::span<const Type* const> Signatures::ReadTypes(Cursor& cursor, uint32_t count, int depth) {
  // Tested before the array is made, so that a false count can't demand a huge one.
  if (count > kLongestList) Fail("A signature lists too many types.");
  const std::span types = _storage.NewArray<const Type*>(count);
  for (const Type*& type : types) type = ReadType(cursor, depth);
  return types;
}

const Type* Signatures::ReadType(Cursor& cursor, int depth) {
  // The outermost type arrives with depth 0 and counts as level 1, so 64 levels pass and the next
  // fails. `depth` is a copy: neighbours in a list don't add up.
  if (++depth > kDeepest) Fail("A signature is nested too deeply.");
  auto code = cursor.Read<Element>();
  for (; IsDecoration(code); code = cursor.Read<Element>()) {
    if (code == Element::RequiredModifier || code == Element::OptionalModifier) cursor.Packed();
  }
  if (const Type* type = TypeOfCode(code)) return type;

  auto around = [&](Type::Form form) {
    return _storage.New(Type{.form = form, .arguments = ReadTypes(cursor, 1, depth)});
  };
  auto numbered = [&](Type::Form form) { return _storage.New(Type{.form = form, .number = cursor.Packed()}); };
  switch (code) {
    case Element::Class:
    case Element::ValueType: return &ReadName(cursor, code);
    case Element::Instance: return ReadInstance(cursor, depth);
    case Element::Array: return around(Type::Form::Array);
    case Element::RankedArray: return ReadRankedArray(cursor, depth);
    case Element::Reference: return around(Type::Form::Reference);
    case Element::TypeParameter: return numbered(Type::Form::TypeParameter);
    case Element::MethodParameter: return numbered(Type::Form::MethodParameter);
    // Nobody can follow a `void*`, so it is only a number.
    case Element::Pointer:
      // Comparing addresses is enough, as TypeOfCode gives the same object each time. For `void**`
      // the inner call returns System.IntPtr, which isn't System.Void, so the outer pointer is
      // unsupported.
      return ReadType(cursor, depth) == TypeOfCode(Element::Void) ? TypeOfCode(Element::IntPtr) : &kPointer;
    // The result is dropped, but the type must be read to bring the cursor to what follows. The
    // same holds for the signature of a function pointer.
    case Element::Pinned: ReadType(cursor, depth); return &kPinned;
    case Element::FunctionPointer: ReadMethod(cursor, depth); return &kFunctionPointer;
    default: Fail("A signature has the unknown code {:#04x}.", static_cast<int>(code));
  }
}

const Type& Signatures::ReadName(Cursor& cursor, Element code) {
  const uint32_t index = cursor.Packed();
  if (index & 2) Fail("A signature refers to another instead of a named type.");
  // The low two bits choose the table and the rest is the row: 0x49 has the tag 1 and the row 0x49
  // >> 2 = 18 in TypeRef. Tags 2 and 3 are refused above.
  const Token token{index & 1 ? Table::TypeRef : Table::TypeDef, index >> 2};
  const Type& type = _tokens.TypeOf(token);
  if (code == Element::ValueType && token.table == Table::TypeRef)
    RowOf(_tokens.referencedTypes, token, "type").isValueType = true;
  return type;
}

const Type* Signatures::ReadInstance(Cursor& cursor, int depth) {
  const auto code = cursor.Read<Element>();
  Expect(code == Element::Class || code == Element::ValueType);
  // A copy, because the arguments belong to this instance and the named type is shared with other
  // signatures.
  Type type = ReadName(cursor, code);
  type.arguments = ReadTypes(cursor, cursor.Count(), depth);
  if (type.arguments.empty()) Fail("An instance of {} has no arguments.", type.name);
  // Another form, such as an unsupported one, is kept.
  if (type.form == Type::Form::Named) type.form = Type::Form::Instance;
  return _storage.New(type);
}

const Type* Signatures::ReadRankedArray(Cursor& cursor, int depth) {
  // The element type precedes the rank in the blob, and the initialisers run in the order written.
  const Type array{.form = Type::Form::Array, .arguments = ReadTypes(cursor, 1, depth), .number = cursor.Packed()};
  // Rank 0 would be mistaken for the plain `T[]`.
  if (array.number == 0 || array.number > kHighestRank) Fail("An array has the rank {}.", array.number);
  // Sizes and lower bounds are no part of the type.
  for (int list = 0; list < 2; ++list) {
    // Each list is a count and as many numbers. After a rank of 2, the bytes 0, 2, 0, 0 mean no
    // sizes and two lower bounds of 0; leaving them unread would make them look like the next
    // type.
    for (uint32_t count = cursor.Count(); count > 0; --count) cursor.Packed();
  }
  return _storage.New(array);
}

}  // namespace Engine::Cil
