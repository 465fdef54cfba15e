#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

/// What an assembly defines and what it refers to, as plain constant data: no tokens, no tables, no blobs to trust.
/// An `Image` makes these from a file; the interpreter's border makes the same from the host's type table.
///
///     for (const TypeDef& type : image->Types()) {
///       for (const MethodDef& method : type.methods) fmt::print("{} {}\n", type.fullName, ToText(method.signature));
///     }
namespace Engine::Cil {

struct TypeDef;
struct MethodDef;
struct FieldDef;

/// A type as a signature spells it. Types of other assemblies are known by their full name alone.
struct Type {
  enum class Form : uint8_t {
    Named,            ///< `name`; also "System.Void", "System.Int32" and the others that have a short code.
    Instance,         ///< `name` with `arguments`.
    Array,            ///< An array of `arguments[0]`; `number` is the rank, 0 for the plain `T[]`.
    Reference,        ///< `ref arguments[0]`.
    TypeParameter,    ///< The `number`th of the enclosing type.
    MethodParameter,  ///< The `number`th of the method.
    Unsupported,      ///< Pointers and their like; `name` says what it is.
  };
  Form form = Form::Named;
  std::string_view name;                ///< "System.Collections.Generic.List`1+Enumerator"
  const TypeDef* definition = nullptr;  ///< Where the file names its own type; never with a short code.
  std::span<const Type* const> arguments;
  uint32_t number = 0;
  bool isValueType = false;  ///< Whether a signature says so of another assembly's type.
};

struct Signature {
  bool hasThis = false;
  uint32_t typeParameters = 0;
  const Type* result = nullptr;  ///< Never null: "System.Void" where there is none.
  std::span<const Type* const> parameters;
};

/// Alike in form and names, whichever assemblies spell them.
bool operator==(const Type& a, const Type& b);
bool operator==(const Signature& a, const Signature& b);
std::string ToText(const Type& type);            ///< "System.Collections.Generic.List`1[!0]"
std::string ToText(const Signature& signature);  ///< "(System.Int32, !!0)"

/// A method as code names it. `signature` is that of the definition: its type parameters aren't filled in.
struct MethodRef {
  const Type* owner = nullptr;
  std::string_view name;
  Signature signature;
  const MethodDef* definition = nullptr;   ///< Where the file names it directly.
  std::span<const Type* const> arguments;  ///< The type arguments of a generic method.
};

struct FieldRef {
  const Type* owner = nullptr;
  std::string_view name;
  const Type* type = nullptr;
  const FieldDef* definition = nullptr;
};

/// A literal: little-endian, as long as its type demands; a text in UTF-16. `type` is null for a null reference.
struct Constant {
  const Type* type = nullptr;
  std::string_view bytes;
};

/// What stands in square brackets. Only who knows the enumerations among its arguments can decode them, so nothing in
/// `arguments` has been checked.
struct Attribute {
  const MethodRef* constructor = nullptr;
  std::string_view arguments;
};

/// From the narrowest to the widest; C# writes the second as `private protected`.
enum class Access : uint8_t { Private, ProtectedAndInternal, Internal, Protected, ProtectedOrInternal, Public };

struct Member {
  std::string_view name;
  const TypeDef* owner = nullptr;  ///< The type that a nested type lies in, or null.
  Access access = Access::Private;
  bool isStatic = false;
  std::span<const Attribute> attributes;
  const void* host = nullptr;  ///< The entry of the type table that this stands for; never set by a file.
};

struct FieldDef : Member {
  const Type* type = nullptr;
  bool isReadOnly = false;
  std::optional<Constant> constant;  ///< The value of a literal, which has no storage.
  std::optional<uint32_t> offset;    ///< Where the layout is explicit.
  std::string_view data;             ///< What array initialisers copy: from its first byte to the end of its section.
  bool isNotSerialized = false;
};

struct ParameterDef {
  std::string_view name;
  bool isIn = false;
  bool isOut = false;
  bool isOptional = false;
  std::optional<Constant> defaultValue;
  std::span<const Attribute> attributes;
};

struct TypeParameter {
  enum class Variance : uint8_t { None, Out, In };
  std::string_view name;
  Variance variance = Variance::None;
  bool isValueType = false;  ///< Stands for a value type only.
  uint8_t traits = 0;        ///< As the file has them: the variance and the constraints that name no type.
};

struct MethodDef : Member {
  Signature signature;
  std::span<const ParameterDef> parameters;       ///< As many as the signature has.
  const ParameterDef* result = nullptr;           ///< Null when the assembly says nothing but its type.
  std::span<const TypeParameter> typeParameters;  ///< Likewise.
  bool isVirtual = false;
  bool isNewSlot = false;
  bool isAbstract = false;
  bool isFinal = false;
  bool isSpecialName = false;   ///< Accessors, operators, constructors.
  bool isExtern = false;        ///< Neither abstract nor with code: the interpreter brings the body, if anybody does.
  bool isSynchronized = false;  ///< Holds the lock of its object, or of its type, while it runs.
  enum class Inlining : uint8_t { Free, Never, Always } inlining = Inlining::Free;
  std::string_view code;  ///< For `Image::Decode`; empty without a body.
};

struct PropertyDef : Member {
  const Type* type = nullptr;
  const MethodDef* getter = nullptr;
  const MethodDef* setter = nullptr;
};

struct EventDef : Member {
  const Type* type = nullptr;
  const MethodDef* add = nullptr;
  const MethodDef* remove = nullptr;
};

/// An explicit implementation: `body`, a method of the type itself, stands for `declaration`.
struct Override {
  const MethodRef* declaration = nullptr;
  const MethodDef* body = nullptr;
};

/// Members stand in the order of their declaration. `name` is without namespace and outer types.
struct TypeDef : Member {
  std::string_view fullName;  ///< "Zoo.Animal+Size"
  bool isInterface = false;
  bool isAbstract = false;
  bool isSealed = false;
  bool isBeforeFieldInit = false;  ///< Its initialiser may run any time before a static field is used.
  uint32_t size = 0;               ///< The least size that it asks for.
  const Type* base = nullptr;      ///< Null for interfaces and the root.
  std::span<const Type* const> interfaces;
  std::span<const TypeParameter> typeParameters;
  std::span<const FieldDef> fields;
  std::span<const MethodDef> methods;
  std::span<const PropertyDef> properties;
  std::span<const EventDef> events;
  std::span<const Override> overrides;
  bool isSerializable = false;
};

/// A file that was embedded when the assembly was compiled.
struct Resource {
  std::string_view name;
  std::string_view bytes;
};

}  // namespace Engine::Cil
