/*
 * Lets the library's reflection walk through loaded definitions. `MemberAt` and `ParameterAt` fill
 * a flat `Declaration` with a name, traits and pointers into those definitions. The library hands
 * the pointers back to the other natives, which turn them into type objects, boxed constants,
 * constructors and argument bytes. `owner` is the type object whose class gives the context for
 * this. The pointers aren't owned here, so the definitions must outlive their use.
 */
#include "engine/hot/natives/natives.h"
#include "engine/hot/types/attributes.h"

/// Definitions as the library's reflection reads them. The pointers that it gets stay in its internal fields, so those
/// that come back are sound.
namespace Engine::Hot {
namespace {

/// As the library's struct of this name.
struct Declaration {
  // One set of bits for all kinds of members. The library gets them as a number in `traits`, so a
  // value can't change on this side alone.
  enum Trait : uint32_t {
    Static = 1,
    ReadOnly = 2,
    Virtual = 4,
    Abstract = 8,
    Sealed = 16,
    NewSlot = 32,
    SpecialName = 64,
    Out = 128,
    Optional = 256,
    Interface = 512,
    Serializable = 1024,
    NotSerialized = 2048,
    In = 4096
  };
  // Which list of the type `MemberAt` reads. `Self` stands for the type's own definition.
  enum class Table : int32_t { Self, Fields, Methods, Properties, Events };

  // Null marks the end of a table.
  StringObject* name = nullptr;
  const Cil::Member* member = nullptr;
  const Cil::Type* type = nullptr;  ///< A method's result, a type's base.
  const Cil::Constant* constant = nullptr;
  const std::span<const Cil::Attribute>* attributes = nullptr;
  const Cil::Member* first = nullptr;  ///< The getter or the adder.
  // The setter or the remover.
  const Cil::Member* second = nullptr;
  int32_t access = 0;
  uint32_t traits = 0;
  int32_t parameters = 0;
  int32_t typeParameters = 0;
};

// Points into the optional itself, so that must live on in the definitions; a temporary would
// leave the pointer dangling.
const Cil::Constant* PointerTo(const std::optional<Cil::Constant>& constant) { return constant ? &*constant : nullptr; }

// The `Describe` overloads fill in what is particular to a kind of member, and `DescribeAt` adds
// what all kinds share. A flag times its bit gives the bit or 0: read-only and not serialized make
// 2 | 2048 = 2050.
Declaration Describe(const Cil::FieldDef& field) {
  return {.type = field.type,
          .constant = PointerTo(field.constant),
          .traits = field.isReadOnly * Declaration::ReadOnly | field.isNotSerialized * Declaration::NotSerialized};
}

// A final method shares the `Sealed` bit with sealed types.
Declaration Describe(const Cil::MethodDef& method) {
  return {.type = method.signature.result,
          .traits = method.isVirtual * Declaration::Virtual | method.isAbstract * Declaration::Abstract |
                    method.isFinal * Declaration::Sealed | method.isNewSlot * Declaration::NewSlot |
                    method.isSpecialName * Declaration::SpecialName,
          .parameters = static_cast<int32_t>(method.parameters.size()),
          .typeParameters = static_cast<int32_t>(method.typeParameters.size())};
}

Declaration Describe(const Cil::PropertyDef& property) {
  return {.type = property.type, .first = property.getter, .second = property.setter};
}

Declaration Describe(const Cil::EventDef& event) {
  return {.type = event.type, .first = event.add, .second = event.remove};
}

Declaration Describe(const Cil::TypeDef& type) {
  return {.type = type.base,
          .traits = type.isAbstract * Declaration::Abstract | type.isSealed * Declaration::Sealed |
                    type.isInterface * Declaration::Interface | type.isSerializable * Declaration::Serializable,
          .typeParameters = static_cast<int32_t>(type.typeParameters.size())};
}

/// Past the end it has no name.
template <class T>
Declaration DescribeAt(Heap& heap, std::span<const T> table, size_t index) {
  // Ends a walk: the library can count up from 0 until a declaration has no name, without asking
  // for the size first.
  if (index >= table.size()) return {};
  const T& member = table[index];
  Declaration described = Describe(member);
  // A member with an empty name gets a literal "" in place of its own view, since a missing name
  // would read as the end of the table.
  described.name = ToString(heap, member.name.empty() ? "" : member.name);
  described.member = &member;
  described.attributes = &member.attributes;
  described.access = static_cast<int32_t>(member.access);
  // Added to the bits that `Describe` has set, not put in their place.
  described.traits |= member.isStatic * Declaration::Static;
  return described;
}

Declaration MemberAt(Thread& thread, Object* owner, Declaration::Table table, uint32_t index) {
  const Cil::TypeDef* type = ClassOf(owner)->definition;
  // A class without a definition looks like an empty table, even for `Self`.
  if (!type) return {};
  Heap& heap = *thread.runtime.heap;
  switch (table) {
    case Declaration::Table::Fields: return DescribeAt(heap, type->fields, index);
    case Declaration::Table::Methods: return DescribeAt(heap, type->methods, index);
    case Declaration::Table::Properties: return DescribeAt(heap, type->properties, index);
    case Declaration::Table::Events: return DescribeAt(heap, type->events, index);
    // The type itself is a table of one entry: index 0 describes it and any other index gives no
    // name.
    default: return DescribeAt(heap, std::span(type, 1), index);
  }
}

/// The result stands before the first parameter.
Declaration ParameterAt(Thread& thread, const Cil::MethodDef* method, int32_t index) {
  // Static because the declaration keeps a pointer to its attributes, which must still be there
  // after the return.
  static constexpr Cil::ParameterDef kPlainResult;
  const Cil::ParameterDef& parameter =
      index >= 0       ? method->parameters[index]
      : method->result ? *method->result
                       : kPlainResult;
  // Name, default and attributes come from the parameter's definition, but the type from the
  // signature; both lists go by the same index.
  return {.name = ToString(*thread.runtime.heap, parameter.name),
          .type = index >= 0 ? method->signature.parameters[index] : method->signature.result,
          .constant = PointerTo(parameter.defaultValue),
          .attributes = &parameter.attributes,
          .traits = parameter.isIn * Declaration::In | parameter.isOut * Declaration::Out |
                    parameter.isOptional * Declaration::Optional};
}

/// A type parameter of the method, or of the type when there is no method.
Object* TypeParameterAt(Thread& thread, Object* owner, const Cil::MethodDef* method, uint32_t index, int32_t* traits) {
  const auto parameters = method ? method->typeParameters : ClassOf(owner)->definition->typeParameters;
  *traits = parameters[index].traits;
  return TypeObjectOf(thread.runtime, thread.runtime.loader->StandIn(parameters[index]));
}

// `type` may mention type parameters. Those of the type are filled from `ofType`, those of the
// method from `ofMethod`.
Object* Resolve(Thread& thread, const Cil::Type* type, Object* owner, ArrayObject* ofType, ArrayObject* ofMethod) {
  const std::vector<Class*> typeArguments = ClassesOf(*ofType), methodArguments = ClassesOf(*ofMethod);
  return TypeObjectOf(
      thread.runtime, thread.runtime.loader->Resolve(*type, {ClassOf(owner)->origin, typeArguments, methodArguments}));
}

Object* ValueOf(Thread& thread, const Cil::Constant* constant) {
  // A constant without a type is the null reference.
  if (!constant->type) return nullptr;
  Heap& heap = *thread.runtime.heap;
  Class& type = thread.runtime.loader->Library(constant->type->name);
  const std::string_view bytes = constant->bytes;
  if (type.form == Class::Form::String) {
    // Two bytes make a unit. An odd byte at the end is left out: 7 bytes give 3 units, and 6 bytes
    // are copied.
    StringObject* text = heap.NewString(std::ssize(bytes) / 2);
    bytes.copy(reinterpret_cast<char*>(text->Data()), bytes.size() / 2 * 2);
    return text;
  }
  if (type.form != Class::Form::Primitive)
    throw Cil::BadImageFormatException("A constant is neither a number nor a text.");
  // Starts at zero, so a constant shorter than eight bytes leaves the others clear; `copy` takes
  // no more than there are.
  uint64_t bits = 0;
  bytes.copy(reinterpret_cast<char*>(&bits), sizeof bits);
  return heap.Box(type, &bits);
}

/// Gives false past the end, and no type for an attribute that we lack. Its results go to variables of the caller.
bool AttributeAt(Thread& thread, Object* owner, const std::span<const Cil::Attribute>* attributes, uint32_t index,
                 Object** type) {
  if (!attributes || index >= attributes->size()) return false;
  Class* found = ClassOfAttribute(*thread.runtime.loader, (*attributes)[index], ClassOf(owner)->origin);
  *type = found ? TypeObjectOf(thread.runtime, *found) : nullptr;
  // True even when `type` is null, so that an unknown attribute can be passed over without ending
  // the walk.
  return true;
}

/// Gives the attribute's constructor, and the bytes of its arguments to a variable of the caller.
Method* ReadAttribute(Thread& thread, Object* owner, const std::span<const Cil::Attribute>* attributes, uint32_t index,
                      ArrayObject** arguments) {
  Loader& loader = *thread.runtime.loader;
  // Expects an index for which `AttributeAt` gave true.
  const Cil::Attribute& attribute = (*attributes)[index];
  *arguments = thread.runtime.heap->NewArray(loader.ArrayOf(loader.Known().uint8), std::ssize(attribute.arguments));
  // The bytes go over raw, without being decoded here.
  attribute.arguments.copy((*arguments)->Data<char>(), attribute.arguments.size());
  // Resolved in the context of the owner's class. The loader's method is handed out by address, so
  // the caller doesn't own it.
  return &loader.Resolve(*attribute.constructor, {ClassOf(owner)->origin});
}

const Natives declarations(
    "System.Reflection.Declaration",
    {{"MemberAt", Native<MemberAt>},
     {"ParameterAt", Native<ParameterAt>},
     {"TypeParameterAt", Native<TypeParameterAt>},
     {"Resolve", Native<Resolve>},
     {"ValueOf", Native<ValueOf>},
     {"AttributeAt", Native<AttributeAt>},
     {"ReadAttribute", Native<ReadAttribute>}});

}  // namespace
}  // namespace Engine::Hot
