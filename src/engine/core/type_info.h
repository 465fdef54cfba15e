#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/core/reflect.h"
#include "engine/core/text.h"

/// The one table of types. JSON mapping, the container, look-ups by name, scene files and every call from C# read it.
/// `tools/typegen` writes the entries of marked classes from their headers; hot types get theirs from the interpreter,
/// in the same form.
///
///     const TypeInfo& type = TypeOf<SubAppEntry>();
///     for (const FieldInfo* field : type.AllFields()) Console::Info(field->name);
///
/// Entries are constant data: they need no start-up code, and their addresses identify types.
namespace Engine {

class IImplementation;
class IStandIn;
class Value;
class DelegateBase;
class DelegateTarget;
template <class Signature>
class Delegate;

/// Any function, called by values.
using AnyFunction = Delegate<Value(std::span<const Value>)>;

// clang-format off
enum class TypeKind : uint8_t {
  Void, Bool, Char, Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double,
  Decimal, DateTime, TimeSpan, Text, Enum, Struct, Class, Interface,
  Array, List, Dictionary, Sequence, Delegate, Task, Type,
  Object,  ///< The root type: any value.
};
// clang-format on

/// How values of one C++ type lie in memory, in fields, arguments and results, and how they travel to and from a
/// `Value`. `std::shared_ptr<Foo>`, `Ref<Foo>` and `Foo` are three storages of one type.
struct Storage {
  const TypeInfo* type;
  uint32_t size;
  uint32_t alignment;
  void (*construct)(void* slot);  ///< Default value. Null for what can't be made so.
  void (*destroy)(void* slot);
  void (*load)(const void* slot, Value& into);
  void (*store)(void* slot, const Value& from);  ///< Assigns; `InvalidCastException` when it doesn't fit.
  bool isPointer;                                ///< A reference (may be none) rather than the value itself.
  bool isTrivial = false;                        ///< Copying its bytes copies it, and it needs no `destroy`.
};

struct Mark {
  std::string_view name;       ///< "Requires"
  std::string_view arguments;  ///< "Camera", as written between the parentheses; texts without their quotes
};

struct MemberInfo {
  std::string_view name;
  const TypeInfo* declaringType;
  std::span<const Mark> marks;
  bool isPublic;
  bool isStatic;
  bool isProtected = false;

  bool HasMark(std::string_view mark) const;
};

struct FieldInfo : MemberInfo {
  const Storage* storage;
  bool isReadOnly;
  bool isConstant;
  void* (*address)(void* instance);  ///< The field's place; static fields ignore `instance`.
  /// Fields of hot classes have these two in place of an address.
  Value (*get)(const FieldInfo& field, const Value& instance) = nullptr;
  void (*set)(const FieldInfo& field, const Value& instance, const Value& value) = nullptr;
  const void* context = nullptr;  ///< For types that are made at run time.

  Value Get(const Value& instance) const;
  void Set(const Value& instance, const Value& value) const;
};

struct ParameterInfo {
  std::string_view name;
  const Storage* storage;
  bool isReference = false;  ///< The call may change the argument: `ref` in C#.
  bool isOut = false;        ///< A reference that the call doesn't read: `out`.
  bool mayBeNone = false;    ///< For lists and dictionaries: none stands for an empty one.
};

struct MethodInfo : MemberInfo {
  /// `arguments[i]` points to a value of exactly the parameter's storage; `result` to raw memory of the result's.
  using Thunk = void (*)(const MethodInfo& method, void* instance, void* const* arguments, void* result);

  const Storage* result;  ///< Null when there is none.
  std::span<const ParameterInfo> parameters;
  Thunk thunk;             ///< Calls the most derived override.
  Thunk directThunk;       ///< Calls this very method, whatever overrides it. Null for abstract ones.
  int typeParameter = -1;  ///< Which parameter takes the `T` of C#'s `Name<T>(...)`, for methods that have that form.
  /// What that form gives: the same as this method, a `T`, a list or an array of them, or a dictionary of them by text.
  enum class GenericResult : uint8_t { Same, T, List, Array, Dictionary } genericResult = GenericResult::Same;
  const void* context = nullptr;

  explicit operator bool() const { return thunk != nullptr; }
  /// Static methods and constructors ignore the instance. Errors of the method itself arrive wrapped in
  /// `TargetInvocationException`.
  Value Invoke(const Value& instance, std::span<const Value> arguments) const;
};

/// `getter` and `setter` are empty where the property has none. `address` is set for plain data shown as a property.
struct PropertyInfo : MemberInfo {
  const Storage* storage;
  MethodInfo getter;
  MethodInfo setter;
  void* (*address)(void* instance) = nullptr;

  Value Get(const Value& instance) const;
  void Set(const Value& instance, const Value& value) const;
};

struct EnumMember {
  std::string_view name;
  int64_t value;
};

struct BaseInfo {
  const TypeInfo* type;
  void* (*upcast)(void* instance);  ///< From the described class to this base. Null: `offset` leads there.
  ptrdiff_t offset = 0;
  /// Hot classes have this in place of the other two, because another object stands for their base in the host. It
  /// returns null when there is no such object.
  void* (*facet)(void* instance, const TypeInfo& base) = nullptr;

  void* Of(void* instance) const {
    if (facet) return facet(instance, *type);
    return upcast ? upcast(instance) : static_cast<char*>(instance) + offset;
  }
};

/// Raw access to a container in place. Slots hold values of `element` (and `key`) storage.
struct ContainerInfo {
  const Storage* element;
  const Storage* key;  ///< Dictionaries only.
  size_t (*count)(const void* container);
  /// Walks all items: start with cursor 0, until it gives null. `key` is set for dictionaries.
  void* (*next)(void* container, size_t& cursor, const void*& key);
  /// Adds a default value, to be filled; what the key had before is replaced. Null for arrays.
  void* (*add)(void* container, const void* key);
  void* (*at)(void* container, size_t index);                  ///< Arrays and lists.
  void (*resize)(void* container, size_t count);               ///< Arrays and lists; an array starts anew.
  std::shared_ptr<void> (*make)(size_t count);                 ///< A new one with so many default values.
  void* (*find)(void* container, const void* key) = nullptr;   ///< Dictionaries; null when the key isn't there.
  bool (*remove)(void* container, const void* key) = nullptr;  ///< Dictionaries.
};

struct DelegateInfo {
  const Storage* result;
  std::span<const Storage* const> parameters;
  Value (*invoke)(const void* delegate, std::span<const Value> arguments);
  /// A delegate of this type that calls `function`; those made from equal functions are equal.
  Value (*make)(const AnyFunction& function);
  const AnyFunction* (*madeFrom)(const void* delegate);  ///< Null unless `make` made it.
  std::shared_ptr<DelegateTarget> (*chainOf)(std::vector<DelegateBase> parts);

  static std::vector<Value> Parts(const Value& delegate);  ///< Those that were joined; empty for a single one.
  static Value Join(const TypeInfo& type, std::span<const Value> parts);
};

class TaskState;

struct TaskInfo {
  const Storage* result;  ///< Null for the plain task.
  Value (*make)();        ///< One that is running until somebody finishes its state.
  void (*store)(TaskState& state, const Value& result);
  Value (*load)(const TaskState& state);  ///< The result of a task that has succeeded.
};

struct Assembly;

struct TypeInfo {
  std::string_view fullName;  ///< "Zoo.Animal+Size"; made on demand for container types, so ask `FullName()`.
  TypeKind kind;
  bool isAbstract = false;
  bool isPolymorphic = false;
  bool isPrivate = false;                ///< Its outer class keeps it to itself.
  const Storage* value = nullptr;        ///< The value itself; null for classes that can't be copied.
  const Storage* pointer = nullptr;      ///< The shared pointer to it, for classes and containers.
  std::span<const BaseInfo> bases = {};  ///< Own declaration only: the base class first, then interfaces.
  std::span<const FieldInfo> fields = {};
  std::span<const PropertyInfo> properties = {};
  std::span<const MethodInfo> methods = {};
  std::span<const MethodInfo> constructors = {};  ///< Results are shared pointers, or values of structs.
  std::span<const EnumMember> members = {};
  const TypeInfo* underlying = nullptr;  ///< The integer type of an enumeration.
  std::span<const Mark> marks = {};
  const ContainerInfo* container = nullptr;
  const DelegateInfo* delegate = nullptr;
  const TaskInfo* task = nullptr;
  std::span<const TypeInfo* const> genericArguments = {};
  const std::type_info* native = nullptr;
  const Assembly* assembly = nullptr;
  bool (*equals)(const void* a, const void* b) = nullptr;  ///< Structs with an `operator==`.
  const void* context = nullptr;                           ///< For types that are made at run time.
  /// An object that implements this interface by handing on all calls. Null where the table lacks one of its members.
  std::shared_ptr<IStandIn> (*implement)(const IImplementation& by) = nullptr;

  std::string_view FullName() const;
  std::string_view Name() const;  ///< Without namespace: "Zoo.Animal+Size" is named "Size", a list "List`1".
  std::string_view Namespace() const;

  bool IsEnum() const { return kind == TypeKind::Enum; }
  bool IsInterface() const { return kind == TypeKind::Interface; }
  bool IsValueType() const { return kind > TypeKind::Void && kind <= TypeKind::Struct && kind != TypeKind::Text; }
  bool IsGeneric() const { return !genericArguments.empty(); }
  bool IsNumber() const { return (kind >= TypeKind::Int8 && kind <= TypeKind::Double) || kind == TypeKind::Decimal; }

  const TypeInfo* Base() const;  ///< The base class, or none.
  /// Whether a value of type `other` is one of this type: the same, derived from it, or implementing it.
  bool Accepts(const TypeInfo& other) const;
  /// The part of `instance` (an object of this type) that is a `target`; null when it has none.
  void* Cast(void* instance, const TypeInfo& target) const;

  /// Own members in declared order, then the base class's, nearest first.
  std::vector<const FieldInfo*> AllFields() const;
  std::vector<const PropertyInfo*> AllProperties() const;
  const FieldInfo* FindField(std::string_view name) const;  ///< Nearest declaration; base classes included.
  const PropertyInfo* FindProperty(std::string_view name) const;
  const MethodInfo* FindMethod(std::string_view name, size_t parameterCount) const;

  const Mark* FindMark(std::string_view name) const;  ///< Own marks only.
  bool HasPublicDefaultConstructor() const;
  /// A new object through the public constructor without arguments, or a struct's zero value.
  Value Create() const;

  std::string_view MemberName(int64_t value) const;  ///< Empty when no member has the value.
  /// The member's name; of several flags "A, B", when the enumeration is marked `Flags`; else the number.
  Text MemberText(int64_t value) const;
  /// Exact names; several, separated by commas, combine. White space around them is ignored.
  std::optional<int64_t> ParseMember(std::string_view text) const;
};

}  // namespace Engine
