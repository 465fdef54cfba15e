#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/cil/definitions.h"

/// Types, fields and methods as one domain runs them. Every instance of a generic type or method is one of its own,
/// with its own layout and code: nothing at run time deals with type parameters. They live as long as their domain, and
/// their addresses identify them.
///
///     Class& list = loader.Instance(loader.Library("System.Collections.Generic.List`1"), {&loader.Known().int32});
///     Method& add = *list.FindMethod("Add", 1);
///
/// What is a plain member is there from the start. What is a function is worked out when first asked for, and throws
/// `TypeLoadException` where the assembly asks for the impossible.
namespace Engine::Hot {

class Loader;
class Thread;
struct Class;
struct Code;
struct Method;
struct Object;

/// How a value lies in memory. `bool` is a `UInt8`, `char` a `UInt16`, `IntPtr` an `Int64`, an enumeration its integer.
// clang-format off
enum class Kind : uint8_t {
  Void, Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double,
  Object,   ///< A reference to an object, or null.
  Struct,
  Pointer,  ///< `ref`: into an object, a frame or the statics. Only frames hold these.
};
// clang-format on

/// Who defines a type. Only the library's code may touch what the library keeps to itself.
enum class Origin : uint8_t { Library, Host, Guest };

struct Field {
  const Cil::FieldDef* definition;
  Class* owner;
  Class* type;
  /// In an object from the start of its header, in a struct from its first byte, a static one from `Class::Statics`.
  uint32_t offset = 0;
};

struct Layout {
  /// What a value takes in a field, an element or a variable: a pointer's size for all but value types.
  uint32_t size = 0;
  uint32_t alignment = 1;
  std::vector<uint32_t> references;  ///< Where such a value holds references: just 0 for a class.
  bool isPlain = false;              ///< Nothing but numbers that anybody may write: any bytes are a value.

  /// What an object of this class or a box of this value type takes, header included; up to the first element for arrays and
  /// strings.
  uint32_t objectSize = 0;
  std::vector<uint32_t> objectReferences;  ///< From the start of the header.
  bool holdsProxy = false;                 ///< Such an object is a `HostObject`.
};

constexpr uint32_t kNoSelector = UINT32_MAX;

struct Class {
  // clang-format off
  enum class Form : uint8_t {
    Class, Interface, Delegate, String, Array,
    Primitive, Enum, Struct, Nullable,
    Reference,  ///< `ref element`
    Void,
    Open,       ///< A generic definition without arguments, as in `typeof(List<>)`. Nothing is of this type.
  };
  // clang-format on

  Loader* loader;
  const Cil::TypeDef* definition = nullptr;  ///< Null for arrays and references.
  Form form;
  Kind kind;
  Origin origin;
  uint8_t rank = 0;          ///< An array's number of dimensions, but 0 for the plain `T[]`.
  Class* element = nullptr;  ///< What an array, a reference or a nullable is made of; an enumeration's integer type.
  std::vector<Class*> arguments;
  std::string fullName;  ///< "System.Collections.Generic.List`1[System.Int32]", "System.Int32[,]"

  bool IsValueType() const { return form >= Form::Primitive && form <= Form::Nullable; }
  bool IsInterface() const { return form == Form::Interface; }
  bool IsSealed() const;   ///< Every object that it accepts is exactly of this class: not so with variance.
  bool IsVisible() const;  ///< Whether a guest may name its definition, or for an array that of its elements.

  Class* Base();
  std::span<Class* const> Interfaces();  ///< All of them, inherited ones too.
  const Layout& GetLayout();
  /// Its own, static ones and literals too, as its definition lists them. A static one that fails to load has no type.
  std::span<Field> Fields();
  Field& FieldAt(size_t index);  ///< One of those, or the error that tells why it has no type.
  std::byte* Statics();          ///< Zero at first; the heap knows their references.

  /// One of its definition's; a generic one needs its arguments.
  Method& MethodOf(const Cil::MethodDef& method, std::span<Class* const> typeArguments = {});
  Method& Declared(const Cil::MethodDef& method);  ///< The same, but a generic one stays open and can't be called.
  /// The nearest by name, base classes included; null when there is none. Generic methods aren't found.
  Method* FindMethod(std::string_view name, size_t parameterCount);
  Field* FindField(std::string_view name);
  Method* Initializer();  ///< The static constructor, or null.
  Method& Invoker();      ///< The `Invoke` of a delegate type.

  /// Whether an object of class `other` is one of this type, with variance and the covariance of arrays. A value type
  /// stands for its box here, so a nullable also accepts what it holds.
  bool Accepts(Class& other);
  /// What a virtual call of `declared` runs on an object of this class, which may be a box or an array: for methods of
  /// classes and of interfaces, generic or not. It takes the arguments of `declared` as they are, so an array's is a
  /// static method. Null when this isn't of its type. Costs a look-up in a hash table.
  Method* Implementation(Method& declared);

  /// Works out all that objects need, and sets the members below. No object is made of a class before that.
  void Prepare() {
    if (!isPrepared) Complete();
  }
  bool isPrepared = false;
  Layout layout;
  std::vector<Method*> virtuals;  ///< By `Method::Slot`.
  std::vector<Class*> ancestors;  ///< From the root down to itself: whether it derives from a class is one comparison.

  // What the other parts of the interpreter keep for each class.
  enum class Initialization : uint8_t { Due, Running, Done, Failed } initialization = Initialization::Due;
  Object* typeObject = nullptr;  ///< Its `System.Type`, once somebody asked.
  /// The machine's answers for objects of this class, by the `selector` of what was asked: where a virtual call leads,
  /// and whether a class accepts them. Zero until it was asked.
  std::vector<const std::byte*> entries;
  std::vector<int8_t> verdicts;
  uint32_t selector = kNoSelector;

 private:
  void Complete();
};

struct Parameter {
  Class* type;
  uint32_t offset;  ///< In the block of arguments.
};

/// The arguments of a call lie one after the other, `this` first, each in a whole number of slots. An integer narrower
/// than 32 bits is widened to them there and in results; the rest of a slot holds anything.
constexpr uint32_t kSlot = 8;
constexpr uint32_t InSlots(uint32_t size) { return (size + kSlot - 1) / kSlot * kSlot; }

struct Signature {
  std::vector<Parameter> parameters;  ///< With `this`, which is a reference to the value in methods of value types.
  Class* result = nullptr;
  uint32_t size = 0;  ///< The size of the block of arguments.
};

/// The body of a method that is written in C++. `result` has room for whole slots.
using NativeFunction = void (*)(Thread& thread, Method& method, std::byte* arguments, void* result);

struct Method {
  const Cil::MethodDef* definition;  ///< Made up for the `.ctor`, `Get`, `Set` and `Address` of arrays.
  Class* owner;
  std::vector<Class*> arguments;  ///< The type arguments of a generic method.

  std::string_view Name() const { return definition->name; }
  bool IsStatic() const { return definition->isStatic; }
  std::string FullName();  ///< "Zoo.Animal.Feed(System.Int32)"
  const Signature& GetSignature();
  /// Its place in `Class::virtuals`; -1 unless it is a virtual method of a class and not generic.
  int Slot();

  // What the other parts of the interpreter keep for each method.
  Code* code = nullptr;
  const std::byte* entry = nullptr;  ///< The first instruction of `code`.
  uint32_t selector = kNoSelector;
  NativeFunction native = nullptr;  ///< What an `extern` method runs, from its first call on.
  void (*leaf)() = nullptr;         ///< The instruction that does it at once, for some of those.
  void* nativeContext = nullptr;    ///< Whatever `native` wants to remember.

  // What `GetSignature` and `Slot` have worked out.
  Signature knownSignature = {};
  int knownSlot = -1;
};

}  // namespace Engine::Hot
