/*
 * Fills the type table's entry of a hot class from its CIL definition. Outline sets what a mere
 * mention needs, such as the kind. AddMembers runs a Describer, which gathers bases, fields,
 * properties, methods and constructors in a Members object and publishes them in one go at the
 * end. The published lists point into that object and carry thunks and contexts, by which the
 * host's reads and calls find their way back to the class. A part that can't be made is left out
 * without stopping the rest.
 */
#include "engine/hot/border/guests/describe.h"

#include "engine/core/contents.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/hot/border/guests/thunks.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

TypeKind KindOf(const Class& type) {
  // Enums are value types, too, so they have to be told apart first.
  if (type.form == Class::Form::Enum) return TypeKind::Enum;
  if (type.IsValueType()) return TypeKind::Struct;
  return type.IsInterface() ? TypeKind::Interface : TypeKind::Class;
}

/// The interfaces that the host meets with a list or a dictionary of its own, when it has to make a value for one.
std::optional<TypeKind> ContainerKindOf(const Class& type) {
  constexpr std::string_view kNamespace = "System.Collections.Generic.";
  constexpr std::pair<std::string_view, TypeKind> kKinds[] = {
      {"IEnumerable`1", TypeKind::Sequence},
      {"IList`1", TypeKind::List},
      {"ICollection`1", TypeKind::List},
      {"IReadOnlyList`1", TypeKind::List},
      {"IReadOnlyCollection`1", TypeKind::List},
      {"IDictionary`2", TypeKind::Dictionary},
      {"IReadOnlyDictionary`2", TypeKind::Dictionary}};
  // For IList`1 of a guest's class, the definition's name loses the namespace and "IList`1" is
  // found as a list. A class such as List`1 isn't in the table and keeps the kind that KindOf
  // gives it.
  if (type.origin != Origin::Library || type.arguments.empty()) return {};
  std::string_view name = type.definition->fullName;
  if (!name.starts_with(kNamespace)) return {};
  name.remove_prefix(kNamespace.size());
  const auto* found = std::ranges::find(kKinds, name, &std::pair<std::string_view, TypeKind>::first);
  return found == std::end(kKinds) ? std::nullopt : std::optional(found->second);
}

/// "Zoo.UnsavedAttribute" is the mark "Unsaved".
std::string_view MarkName(const Cil::Attribute& attribute) {
  constexpr std::string_view kSuffix = "Attribute";
  std::string_view name = attribute.constructor->owner->name;
  // The plus sign sets off a nested class: "Zoo.Marks+HiddenAttribute" gives "Hidden". For a name
  // with neither sign, the failed search plus one wraps to 0 and the whole name stays.
  name = name.substr(name.find_last_of(".+") + 1);
  return name.ends_with(kSuffix) ? name.substr(0, name.size() - kSuffix.size()) : name;
}

// The bytes fill the low end of 64 zero bits, and the signed kinds are then widened with their
// sign. The single byte 255 becomes -1 as an Int8, but stays 255 for an unsigned kind, which takes
// the default branch.
int64_t NumberOf(std::string_view bytes, Kind kind) {
  uint64_t bits = 0;
  std::ranges::copy(bytes.substr(0, sizeof bits), reinterpret_cast<char*>(&bits));
  switch (kind) {
    case Kind::Int8: return static_cast<int8_t>(bits);
    case Kind::Int16: return static_cast<int16_t>(bits);
    case Kind::Int32: return static_cast<int32_t>(bits);
    default: return static_cast<int64_t>(bits);
  }
}

/// Makes one part of an entry, or leaves it out.
template <class Add>
void IfPossible(const Add& add) {
  try {
    add();
  } catch (const Exception&) {
    // Hot code that uses the part gets this error; for the host it just isn't there.
  }
}

class Describer {
 public:
  Describer(Runtime& runtime, Description& description)
      : _runtime(runtime), _description(description), _type(*description.type) {}

  void Describe() {
    IfPossible([&] { AddArguments(); });
    IfPossible([&] { AddBases(); });
    if (_type.form == Class::Form::Array) IfPossible([&] { AddZero(); });
    // Arrays and open generic classes get no members from a definition; what has been gathered so
    // far is all that they publish.
    if (!_type.definition || _type.form == Class::Form::Open) return Publish();
    const Cil::TypeDef& definition = *_type.definition;
    for (size_t i = 0; i < definition.fields.size(); ++i) IfPossible([&] { AddField(i); });
    for (const Cil::PropertyDef& property : definition.properties) IfPossible([&] { AddProperty(property); });
    for (const Cil::MethodDef& method : definition.methods) IfPossible([&] { AddMethod(method); });
    if (_type.IsValueType()) IfPossible([&] { AddZero(); });
    IfPossible([&] { AddContents(); });
    Publish();
  }

 private:
  void AddArguments() {
    // Collected apart, so that an argument that fails leaves the list empty rather than too short.
    // An array counts its element as an argument.
    std::vector<const TypeInfo*> arguments;
    for (Class* argument : _type.arguments) arguments.push_back(&_runtime.border->TypeOf(*argument));
    if (_type.form == Class::Form::Array) arguments.push_back(&_runtime.border->TypeOf(*_type.element));
    _made->arguments = std::move(arguments);
  }

  void AddBases() {
    const KnownClasses& known = _runtime.loader->Known();
    Class* base = _type.Base();
    // The root class and the bases of value types are of no use to the host. Each base has its own
    // IfPossible, so one that fails doesn't cost the entry the others.
    if (base && base != &known.object && !_type.IsValueType()) IfPossible([&] { AddBase(*base); });
    for (Class* each : _type.Interfaces()) IfPossible([&] { AddBase(*each); });
  }

  void AddBase(Class& base) {
    const TypeInfo& type = _runtime.border->TypeOf(base);
    // An interface that the host knows as a container, such as IEnumerable`1 with the kind
    // Sequence, isn't an Interface in the table and so can't be a base.
    if (type.kind != KindOf(base)) return;
    // A described base shares the Instance, so the pointer needs no change. For the host's own
    // type, Facet has to find the adaptor or forwarder that stands for it.
    _made->bases.push_back({.type = &type, .facet = DescriptionOf(type) ? nullptr : &Instance::Facet});
  }

  void AddField(size_t index) {
    const Cil::FieldDef& field = _type.definition->fields[index];
    if (_type.form == Class::Form::Enum) {
      // The field that holds an enum's value has no constant and is passed over; the others become
      // literals.
      if (field.constant) _made->literals.push_back({Keep(field.name), NumberOf(field.constant->bytes, _type.kind)});
    } else if (IsShown(field) && _type.Fields()[index].type) {
      Class& type = *_type.Fields()[index].type;
      const MemberInfo head = Head(field);
      FollowData(head, type);
      // The context holds the index in the definition, not in this list, since fields that are
      // left out would shift the latter.
      _made->fields.push_back({head, StorageFor(type), field.isReadOnly, field.constant.has_value(), nullptr,
                               &Thunks::GetField, &Thunks::SetField, ContextFor(index)});
    }
  }

  void AddProperty(const Cil::PropertyDef& property) {
    auto accessor = [&](const Cil::MethodDef* method) {
      return method && IsShown(*method) ? EntryOf(*method) : MethodInfo();
    };
    const MethodInfo getter = accessor(property.getter), setter = accessor(property.setter);
    // Neither count includes the object itself. A plain property has a getter without parameters
    // and a setter with one, the value; an indexer over an int has one and two.
    const bool isIndexer = !getter.parameters.empty() || (setter && setter.parameters.size() != 1);
    // A property that can only be set takes its type from the setter's value. If neither accessor
    // is shown, there is no storage and the property is left out.
    const Storage* storage = getter ? getter.result : setter && !isIndexer ? setter.parameters[0].storage : nullptr;
    if (isIndexer || !storage) return;
    MemberInfo head = Head(property);
    head.isPublic = getter.isPublic || setter.isPublic;
    head.isStatic = getter.isStatic || setter.isStatic;
    // The class comes from the signature, as the storage names only its entry.
    if (getter) FollowData(head, *_type.MethodOf(*property.getter).GetSignature().result);
    _made->properties.push_back({head, storage, getter, setter});
  }

  /// Code that maps an object, such as JSON's, goes on from there through its public data, and has no way to ask for
  /// those classes. So they are described now.
  void FollowData(const MemberInfo& member, Class& type) {
    if (member.isPublic && !member.isStatic && type.kind != Kind::Pointer) _runtime.border->TypeOf(type);
  }

  void AddMethod(const Cil::MethodDef& method) {
    if (!IsShown(method) || method.name == ".cctor") return;
    const bool isPlainConstructor = method.name == ".ctor" && method.parameters.empty();
    // Of classes that aren't a guest's, only ToString and the constructor without parameters are
    // listed.
    if (_type.origin != Origin::Guest && method.name != "ToString" && !isPlainConstructor) return;
    if (method.name != ".ctor") return _made->methods.push_back(EntryOf(method));
    MethodInfo constructor = EntryOf(method);
    // A constructor's signature returns nothing, but to the host it makes an object, so the result
    // becomes the class itself. An abstract class keeps its constructors in the list, without a
    // thunk to call.
    constructor.result = StorageFor(_type);
    constructor.thunk = constructor.directThunk = _type.definition->isAbstract ? nullptr : &Thunks::Construct;
    _made->constructors.push_back(constructor);
  }

  void AddZero() {
    // Arrays and value types can be made without running a constructor of their own, so they get
    // one without parameters that makes a zero value. The index 0 in its context names no method.
    _made->constructors.push_back(
        {{".ctor", &_description.info, {}, true, false}, StorageFor(_type), {}, &Thunks::MakeZero, &Thunks::MakeZero});
    _made->constructors.back().context = ContextFor(0);
  }

  void AddContents() {
    auto isCollection = [](const Class* type) {
      return type->fullName == "System.Collections.IList" || type->fullName == "System.Collections.IDictionary";
    };
    // Guids and the untyped lists and dictionaries get one more property, through which their
    // whole contents are read and written as an object.
    if (_type.fullName != "System.Guid" && std::ranges::none_of(_type.Interfaces(), isCollection)) return;
    const Storage* storage = StorageFor(_runtime.loader->Known().object);
    auto& parameters = _made->parameters.emplace_back();
    parameters.push_back({"value", storage});
    const MemberInfo head{kContents, &_description.info, {}, true, false};
    MethodInfo getter{head, storage, {}, &Thunks::GetContents, &Thunks::GetContents};
    MethodInfo setter{head, storage, parameters, &Thunks::SetContents, &Thunks::SetContents};
    getter.context = setter.context = ContextFor(0);
    _made->properties.push_back({head, storage, getter, setter});
  }

  MethodInfo EntryOf(const Cil::MethodDef& method) {
    const Signature& signature = _type.MethodOf(method).GetSignature();
    // The deque doesn't move its elements as it grows, so earlier entries can go on pointing at
    // their parameter lists.
    auto& parameters = _made->parameters.emplace_back();
    // In an instance method's signature the object itself comes first, while the definition's
    // names begin after it. For Feed(food, amount) the signature has three parameters; the first
    // is skipped, and the list's size, 0 and then 1, picks the names.
    for (const Parameter& parameter : std::span(signature.parameters).subspan(method.isStatic ? 0 : 1)) {
      parameters.push_back({Keep(method.parameters[parameters.size()].name), StorageFor(*parameter.type),
                            parameter.type->kind == Kind::Pointer});
    }
    const Storage* result = signature.result->kind == Kind::Void ? nullptr : StorageFor(*signature.result);
    MethodInfo entry{Head(method), result, parameters, &Thunks::CallVirtual};
    // An abstract method has no body to call directly and can only be reached by virtual dispatch.
    entry.directThunk = method.isAbstract ? nullptr : &Thunks::CallDirect;
    // The index is the distance from the first method, so the argument has to be an element of the
    // definition's own list, not a copy.
    entry.context = ContextFor(static_cast<size_t>(&method - _type.definition->methods.data()));
    return entry;
  }

  bool IsShown(const Cil::Member& member) const {
    // A guest's members are shown whatever their access, and the host reads from the entry whether
    // they are public. Other classes show only public instance members.
    return _type.origin == Origin::Guest || (member.access == Cil::Access::Public && !member.isStatic);
  }
  bool IsShown(const Cil::MethodDef& method) const {
    return method.typeParameters.empty() && IsShown(static_cast<const Cil::Member&>(method));
  }

  MemberInfo Head(const Cil::Member& member) {
    return {
        Keep(member.name), &_description.info, MarksOf(member), member.access == Cil::Access::Public, member.isStatic};
  }

  std::span<const Mark> MarksOf(const Cil::Member& member) {
    if (member.attributes.empty()) return {};
    auto& marks = _made->marks.emplace_back();
    for (const Cil::Attribute& attribute : member.attributes) marks.push_back({Keep(MarkName(attribute)), {}});
    return marks;
  }

  /// Whatever its type, a value lies in a `Value`.
  const Storage* StorageFor(Class& given) {
    // A parameter passed by reference is stored as what it refers to; EntryOf notes the reference
    // separately.
    Class* type = given.kind == Kind::Pointer ? given.element : &given;
    Storage storage = StorageOf<Value>();
    // A mention is enough here. Asking for a full description would pull in every class that a
    // signature names.
    storage.type = &_runtime.border->Mention(*type);
    return &_made->storages.emplace_back(storage);
  }

  // The entry keeps views of these strings, and a deque leaves its elements in place when more are
  // added at the end.
  std::string_view Keep(std::string_view name) { return _made->names.emplace_back(name); }
  const void* ContextFor(size_t index) { return &_made->contexts.emplace_back(&_description, index); }

  void Publish() {
    // An entry from an earlier domain has members already, and the host may hold pointers to them,
    // so the new set is dropped. The walk wasn't in vain, as it asked the border for the classes
    // that the members name.
    if (_description.members) return;
    TypeInfo& info = _description.info;
    info.genericArguments = _made->arguments;
    info.bases = _made->bases;
    info.fields = _made->fields;
    info.properties = _made->properties;
    info.methods = _made->methods;
    info.constructors = _made->constructors;
    info.members = _made->literals;
    // MarksOf still writes to the gathered members, so it has to run before they are handed over.
    // The move passes on only the pointer, so the lists set above stay valid.
    if (_type.definition) info.marks = MarksOf(*_type.definition);
    _description.members = std::move(_made);
  }

  Runtime& _runtime;
  Description& _description;
  Class& _type;
  std::unique_ptr<Description::Members> _made = std::make_unique<Description::Members>();
};

}  // namespace

void Outline(Runtime& runtime, Description& description) {
  // An entry with members was outlined by an earlier domain, and its kind must not change under
  // those who hold it.
  if (description.members) return;
  Class& type = *description.type;
  description.info.kind = ContainerKindOf(type).value_or(KindOf(type));
  // Structs of the library are compared by hot code through a thunk; a guest's own structs don't
  // get one here.
  if (type.origin == Origin::Library && type.form == Class::Form::Struct) description.info.equals = &Thunks::AreEqual;
  description.info.isAbstract = type.definition && type.definition->isAbstract;
  // An enum's element is the integer type that it is stored as.
  if (type.form == Class::Form::Enum) description.info.underlying = &runtime.border->TypeOf(*type.element);
}

void AddMembers(Runtime& runtime, Description& description) { Describer(runtime, description).Describe(); }

}  // namespace Engine::Hot
