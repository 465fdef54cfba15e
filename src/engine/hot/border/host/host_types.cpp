/*
 * Turns entries of the type table into definitions with fields, methods and properties, and pairs
 * each method with a binding that tells how it is carried out. A request goes to one catalog for
 * the whole process, which works in two steps under a lock: it registers an outline with the
 * type's name and flags and queues it, then a writer fills in members until the queue is empty.
 * Spelling a member's type can outline and queue further types, so one request may complete many.
 * The catalog owns all that the definitions point to and is never destroyed, so pointers and views
 * between them stay valid.
 */
#include "engine/hot/border/host/host_types.h"

#include <algorithm>
#include <deque>
#include <map>
#include <mutex>

#include "engine/core/temporary.h"
#include "engine/core/types.h"
#include "engine/hot/border/host/companions.h"

namespace Engine::Hot {
namespace {

using Cil::Access;
using Form = Cil::Type::Form;
using Role = Binding::Role;

constexpr Cil::TypeParameter kT[] = {{"T"}};

bool IsMarked(const TypeInfo& type) { return type.native && type.assembly; }
bool IsVisible(const MemberInfo& member) { return member.isPublic || member.isProtected; }

/// Calls `visit(member)` for each field of an instance, and each property that is one.
template <class Visit>
void ForEachDatum(const TypeInfo& type, const Visit& visit) {
  for (const FieldInfo& field : type.fields) {
    if (!field.isStatic) visit(field);
  }
  for (const PropertyInfo& property : type.properties) {
    // A property with an `address` is backed by memory of the instance, so it takes part in the
    // layout like a field. One without is only a pair of calls.
    if (!property.isStatic && property.address) visit(property);
  }
}

/// The thunk of the `Invoke` of any delegate.
void CallDelegate(const MethodInfo& method, void* delegate, void* const* in, void* out) {
  // Each raw argument becomes a `Value` by way of its parameter's storage, since `invoke` knows no
  // static types.
  std::vector<Value> arguments(method.parameters.size());
  for (size_t i = 0; i < arguments.size(); ++i) method.parameters[i].storage->load(in[i], arguments[i]);
  const Value result = method.declaringType->delegate->invoke(delegate, arguments);
  if (!method.result) return;
  // `out` is raw memory, so an object has to be constructed there before `store` may assign to it.
  // A null `result` stands for void, and then `out` isn't touched.
  method.result->construct(out);
  method.result->store(out, result);
}

/// Owns all definitions and what they point to.
class Catalog {
 public:
  const HostType& Get(const TypeInfo& type);

  // Moves `made` to the heap and gives a reference that stays valid when `_kept` grows, because
  // only the pointers move then. A kept vector that others view must not change its size
  // afterwards.
  template <class T>
  T& Keep(T made) {
    auto kept = std::make_shared<T>(std::move(made));
    _kept.push_back(kept);
    return *kept;
  }
  /// Its members are filled in before `Get` returns: types name each other in circles.
  HostType& Outline(const TypeInfo& type);

  // Stores only a view of `name`, so callers pass a literal or a string that is itself kept.
  const Cil::Type* Named(std::string_view name) { return &Keep(Cil::Type{.name = name}); }
  const Cil::Type* Made(Form form, std::string_view name, std::vector<const Cil::Type*> arguments) {
    return &Keep(Cil::Type{.form = form, .name = name, .arguments = Keep(std::move(arguments))});
  }
  const Cil::Type* Spell(const TypeInfo& type);
  // A null storage is how the table writes "no result".
  const Cil::Type* Spell(const Storage* storage) { return storage ? Spell(*storage->type) : Named("System.Void"); }

 private:
  HostType& OutlineUnmarked(const TypeInfo& type);

  // An outline that still waits for its members.
  struct Due {
    HostType* definition;
    const TypeInfo* type;
  };
  // Taken in `Get` alone. All other methods count on its being held, and since it isn't recursive,
  // nothing that runs while members are written may come back through `Get`.
  std::mutex _mutex;
  // Keyed by the address of the entry. The outline is registered before its members exist, which
  // is what ends the circles.
  std::unordered_map<const TypeInfo*, HostType*> _outlines;
  /// Found by name and bases, not by their entries, because those of hot classes may end.
  std::map<std::pair<std::string, std::vector<const TypeInfo*>>, HostType*> _unmarked;
  std::unordered_map<const TypeInfo*, const Cil::Type*> _spellings;
  std::deque<Due> _due;
  std::vector<std::shared_ptr<void>> _kept;
};

/// Writes the members of one type.
class MemberWriter {
 public:
  // Keeps references only, and is used for a single call of `Write`, which moves its lists away.
  MemberWriter(Catalog& catalog, HostType& definition, const TypeInfo& type)
      : _catalog(catalog), _definition(definition), _type(type) {}

  void Write() {
    if (_type.IsEnum()) AddLiterals();
    else if (_type.delegate) AddInvoke();
    else AddMembers();
    const Cil::TypeDef* companion = Companions::PartOf(_type);
    if (companion) AddFrom(*companion);
    // From here on the lists have their final place. `OverrideAs` and `LinkAccessors` store
    // pointers to single methods, which would dangle if they ran earlier and `_methods` grew after
    // that.
    _definition.fields = _catalog.Keep(std::move(_fields));
    _definition.methods = _catalog.Keep(std::move(_methods));
    if (companion) OverrideAs(*companion);
    LinkAccessors();
  }

 private:
  Cil::Member Head(std::string_view name, Access access, bool isStatic, const void* host = nullptr) const {
    return {.name = name, .owner = &_definition, .access = access, .isStatic = isStatic, .host = host};
  }
  // The member's own entry becomes `host`, so the definition leads back to it.
  Cil::Member Head(const MemberInfo& member) const {
    const Access access = member.isPublic ? Access::Public : member.isProtected ? Access::Protected : Access::Private;
    return Head(member.name, access, member.isStatic, &member);
  }

  // Every method has to come with exactly one binding at the same index, because `Binding` is
  // looked up by the method's position. The reference returned holds only until the next method is
  // added, as `_methods` may move.
  Cil::MethodDef& Add(Cil::Member head, const Cil::Type* result, std::vector<const Cil::Type*> parameters,
                      Binding binding) {
    Cil::MethodDef method{head};
    // Sized before the types are moved away on the next line. All are called "value" until an
    // overload with better names replaces the list.
    method.parameters = _catalog.Keep(std::vector<Cil::ParameterDef>(parameters.size(), {.name = "value"}));
    method.signature = {!head.isStatic, 0, result, _catalog.Keep(std::move(parameters))};
    method.isExtern = true;
    // The "." is for constructors, whose name is ".ctor".
    for (std::string_view prefix : {"get_", "set_", "add_", "remove_", "op_", "."})
      method.isSpecialName |= head.name.starts_with(prefix);
    _definition.bindings.push_back(binding);
    return _methods.emplace_back(method);
  }

  /// Leaves out the parameter `without`.
  Cil::MethodDef& Add(const MethodInfo& method, const Cil::Type* result, Role role, int without = -1) {
    std::vector<const Cil::Type*> types;
    std::vector<Cil::ParameterDef> names;
    for (const ParameterInfo& parameter : method.parameters) {
      // The index of the parameter comes from its distance to the first one. With the default of
      // -1 nothing matches, so all are kept.
      if (&parameter - method.parameters.data() == without) continue;
      const Cil::Type* type = _catalog.Spell(parameter.storage);
      // A parameter passed by reference keeps its exact type, since a value may come back through
      // it. Only one passed by value can be widened, and then a `List<int>` turns into an
      // `IEnumerable<int>` with the same argument.
      if (parameter.isReference) type = _catalog.Made(Form::Reference, {}, {type});
      else if (TakesSequence(method.name, *parameter.storage))
        type = _catalog.Made(Form::Instance, "System.Collections.Generic.IEnumerable`1", {type->arguments[0]});
      types.push_back(type);
      names.push_back({.name = parameter.name});
    }
    Cil::MethodDef& added = Add(Head(method), result, std::move(types), {role, &method});
    added.parameters = _catalog.Keep(std::move(names));
    // None is abstract: a proxy's class is only the nearest that has a mark, and the host finds the override.
    const bool isText = method.name == "ToString" && method.parameters.empty();
    // Two different thunks mean that a call through the object can end up elsewhere than a direct
    // one, so the method can be overridden. Data accessors and constructors never count as virtual
    // here.
    added.isVirtual = !method.isStatic && role == Role::Call &&
                      (method.thunk != method.directThunk || method.declaringType->IsInterface() || isText);
    return added;
  }

  void AddMethod(const MethodInfo& method) {
    // An accessor that a property lacks arrives here as an empty method and is passed over.
    if (!method || !IsVisible(method)) return;
    Add(method, _catalog.Spell(method.result), Role::Call);
    if (method.typeParameter < 0) return;
    // A method that takes a type as an argument gets a second, generic definition, in which the
    // type parameter stands in for that argument: with `typeParameter` 0, the first parameter is
    // dropped and the rest stay in order. Both bindings name the same `method`.
    Cil::MethodDef& generic = Add(method, GenericResultOf(method), Role::Call, method.typeParameter);
    generic.typeParameters = kT;
    generic.signature.typeParameters = 1;
    for (const Mark& mark : method.marks) {
      // The mark can give the generic form a name of its own. Changing it is possible because
      // `generic` is still the last method added.
      if (mark.name == "Generic") generic.name = mark.arguments;
    }
  }

  // Says where `T` shows up in the result of the generic form. `Same` leaves the switch and falls
  // through to the result that the plain form has.
  const Cil::Type* GenericResultOf(const MethodInfo& method) {
    const Cil::Type* t = _catalog.Made(Form::MethodParameter, {}, {});
    switch (method.genericResult) {
      using enum MethodInfo::GenericResult;
      case Same: break;
      case T: return t;
      case List: return _catalog.Made(Form::Instance, "System.Collections.Generic.List`1", {t});
      case Array: return _catalog.Made(Form::Array, {}, {t});
      case Dictionary:
        // Only the values of the dictionary are of type `T`; its keys are always text.
        return _catalog.Made(
            Form::Instance, "System.Collections.Generic.Dictionary`2", {_catalog.Spell(TypeOf<Text>()), t});
    }
    return _catalog.Spell(method.result);
  }

  // Fills a class, struct or interface. Instance fields of a plain struct come from `AddLayout`,
  // and `AddField` skips them later, so none is listed twice. Interfaces stop before constructors
  // and standard members.
  void AddMembers() {
    const bool isStruct = _type.kind == TypeKind::Struct;
    std::vector<const Cil::Type*> interfaces;
    for (const BaseInfo& base : _type.bases) {
      if (base.type->IsInterface()) interfaces.push_back(_catalog.Spell(*base.type));
    }
    _definition.interfaces = _catalog.Keep(std::move(interfaces));
    // An interface keeps no base at all. A class whose entry names none derives from the type that
    // `Value` is spelled as.
    if (isStruct) _definition.base = _catalog.Named("System.ValueType");
    else if (!_type.IsInterface()) _definition.base = _catalog.Spell(_type.Base() ? *_type.Base() : TypeOf<Value>());

    if (IsPlain(_type)) AddLayout();
    for (const FieldInfo& field : _type.fields) AddField(field);
    if (isStruct && !IsPlain(_type)) AddRest();
    for (const PropertyInfo& property : _type.properties) AddProperty(property);
    for (const MethodInfo& method : _type.methods) AddMethod(method);
    if (_type.IsInterface()) return;
    AddConstructors();
    AddStandardInterfaces(_type);
  }

  void AddLayout() {
    const Storage& storage = *_type.value;
    Temporary sample;
    // Offsets aren't in the table, so they are measured: each datum is asked for its address
    // within a sample, and the distance to the start is the offset.
    auto* start = static_cast<std::byte*>(sample.Reserve(storage));
    uint32_t alignment = 1;
    ForEachDatum(_type, [&]<class Datum>(const Datum& datum) {
      Cil::FieldDef field{Head(datum), _catalog.Spell(datum.storage)};
      if constexpr (std::is_same_v<Datum, FieldInfo>) field.isReadOnly = datum.isReadOnly;
      else field = {Head(_catalog.Keep(fmt::format("<{}>", datum.name)), Access::Private, false), field.type};
      field.offset = static_cast<std::byte*>(datum.address(start)) - start;
      alignment = std::max(alignment, datum.storage->alignment);
      _fields.push_back(field);
    });
    _definition.size = storage.size;
    if (alignment == storage.alignment) return;
    // What the table doesn't list may ask for more.
    const std::string name = fmt::format("System.Int{}", storage.alignment * 8);
    _fields.push_back({Head("<alignment>", Access::Private, false), _catalog.Named(_catalog.Keep(name))});
    // It overlaps the real fields, so it raises the alignment without adding to the size.
    _fields.back().offset = 0;
  }

  void AddField(const FieldInfo& field) {
    // True for fields that lie inside the struct's own value in hot code. They are read and
    // written in place and need no methods behind them.
    const bool isInHeap = _type.kind == TypeKind::Struct && !field.isStatic;
    if (!IsVisible(field) || (isInHeap && IsPlain(_type))) return;
    const Cil::Type* type = _catalog.Spell(field.storage);
    const bool isReadOnly = field.isReadOnly || field.isConstant;
    _fields.push_back({Head(field), type, isReadOnly});
    if (isInHeap) return;

    // Fields that live in host memory are reached through three private static methods, all with
    // the field's name. For an instance field of type int they take the owner first: load is
    // (owner) to int, store is (owner, int) to void, address is (owner) to a reference to int. A
    // static field drops the owner.
    auto add = [&](Role role, const Cil::Type* result, std::vector<const Cil::Type*> parameters) {
      if (!field.isStatic) parameters.insert(parameters.begin(), _catalog.Spell(_type));
      // A read-only field gets all three as well; the binding carries the flag for whoever carries
      // them out.
      Add(Head(field.name, Access::Private, true), result, std::move(parameters),
          {role, nullptr, &field, field.storage, field.address, isReadOnly});
    };
    add(Role::Load, type, {});
    add(Role::Store, _catalog.Spell(nullptr), {type});
    add(Role::Address, _catalog.Made(Form::Reference, {}, {type}), {});
  }

  void AddRest() {
    const Cil::Type* object = _catalog.Spell(TypeOf<Value>());
    _fields.push_back({Head("<rest>", Access::Private, false), object});
    // Visible fields are only part of such a struct, so both methods have a role of their own
    // instead of a `method` to call.
    Add(Head("Equals", Access::Public, false), _catalog.Spell(TypeOf<bool>()), {object}, {Role::Equals}).isVirtual =
        true;
    Add(Head("GetHashCode", Access::Public, false), _catalog.Spell(TypeOf<int>()), {}, {Role::HashCode}).isVirtual =
        true;
  }

  void AddProperty(const PropertyInfo& property) {
    if (!IsVisible(property)) return;
    // Getter and setter stay open here. `LinkAccessors` finds them by name once the methods are in
    // place.
    _properties.push_back({Head(property), _catalog.Spell(property.storage)});
    // Without an address there is no memory to go to, and in a struct that isn't plain the
    // instance lacks the host's layout, so an address function made for the host's wouldn't fit.
    // Both cases go through calls.
    if (!property.address || (_type.kind == TypeKind::Struct && !IsPlain(_type))) {
      AddMethod(property.getter);
      AddMethod(property.setter);
      return;
    }
    for (auto [accessor, role] : {std::pair(&property.getter, Role::Load), {&property.setter, Role::Store}}) {
      Add(*accessor, _catalog.Spell(accessor->result), role);
      // Replaces the binding that `Add` has just pushed, so the accessor keeps its name and
      // signature but works directly on the data.
      _definition.bindings.back() = {role, nullptr, &property, property.storage, property.address};
    }
  }

  void AddConstructors() {
    bool hasDefault = false;
    for (const MethodInfo& constructor : _type.constructors) {
      if (!IsVisible(constructor)) continue;
      Add(constructor, _catalog.Spell(nullptr), Role::Construct);
      // Only visible constructors count. A class whose default constructor is private is treated
      // like one that has none.
      hasDefault |= constructor.parameters.empty();
    }
    // Hot classes that derive from it need one to call.
    if (!hasDefault && _type.kind == TypeKind::Class)
      Add(Head(".ctor", Access::Protected, false), _catalog.Spell(nullptr), {}, {Role::Construct});
  }

  /// The library's interfaces have no bodies, so a class needs methods for them where its entry lists none.
  void AddStandardInterfaces(const TypeInfo& type) {
    auto add = [&](const MethodInfo& method) {
      // Looks in `_type`, not in `type`: the recursion below passes interfaces, but the question
      // is always what the class itself lists.
      if (method && !_type.FindMethod(method.name, method.parameters.size())) AddMethod(method);
    };
    for (const BaseInfo& base : type.bases) {
      if (!base.type->IsInterface()) continue;
      // Goes through an interface of the host too, because a standard one may be among its bases.
      // Only members of standard ones are added.
      AddStandardInterfaces(*base.type);
      if (!IsStandard(*base.type)) continue;
      for (const PropertyInfo& property : base.type->properties) add(property.getter);
      for (const MethodInfo& method : base.type->methods) add(method);
      if (base.type->fullName == "System.Collections.IEnumerator")
        Add(Head("Reset", Access::Public, false), _catalog.Spell(nullptr), {}, {Role::Call}).isVirtual = true;
    }
  }

  /// What C# beside the header adds. The compiler has seen to who uses what, so all of it is public here: its closures
  /// are classes of their own. What it declares of the host's has no code.
  void AddFrom(const Cil::TypeDef& companion) {
    // Takes its argument by value, so the companion's definition is left as it was while the copy
    // gets a new owner.
    auto adopt = [&](auto member) {
      member.owner = &_definition;
      member.access = Access::Public;
      return member;
    };
    for (const Cil::FieldDef& field : companion.fields) {
      // Instance fields are left out, as the layout of the type is already settled. On equal names
      // the host's field wins.
      if (field.isStatic && !std::ranges::count(_fields, field.name, &Cil::FieldDef::name))
        _fields.push_back(adopt(field));
    }
    for (const Cil::MethodDef& method : companion.methods) {
      auto isAlike = [&](const Cil::MethodDef& own) {
        return own.name == method.name && own.signature == method.signature;
      };
      if (method.code.empty() || std::ranges::any_of(_methods, isAlike)) continue;
      _methods.push_back(adopt(method));
      // An empty binding for a method that has code, to keep both lists in step.
      _definition.bindings.emplace_back();
    }
    for (const Cil::PropertyDef& property : companion.properties) {
      // An explicit implementation has the interface in its name, as in
      // "System.Collections.IEnumerator.Current". Its methods are adopted above, but it doesn't
      // become a property of the class.
      const bool isExplicit = property.name.find('.') != property.name.npos;
      if (!isExplicit && !std::ranges::count(_properties, property.name, &Cil::PropertyDef::name))
        _properties.push_back(adopt(property));
    }
    std::vector interfaces(_definition.interfaces.begin(), _definition.interfaces.end());
    for (const Cil::Type* type : companion.interfaces) {
      // Compares the types by value, since the companion spells an interface with an object other
      // than the catalog's.
      if (std::ranges::none_of(interfaces, [&](const Cil::Type* own) { return *own == *type; }))
        interfaces.push_back(type);
    }
    _definition.interfaces = _catalog.Keep(std::move(interfaces));
  }

  void OverrideAs(const Cil::TypeDef& companion) {
    std::vector<Cil::Override> overrides;
    for (const Cil::Override& entry : companion.overrides) {
      // `entry.body` points into the companion, while an override has to name the adopted copy.
      // Both view the same code, so the address of the code identifies it.
      auto isBody = [&](const Cil::MethodDef& own) { return own.code.data() == entry.body->code.data(); };
      const auto body = std::ranges::find_if(_definition.methods, isBody);
      // Methods without code could all share one address, so they are ruled out. If the host's own
      // method took precedence in `AddFrom`, there is no copy and the override is dropped.
      if (!entry.body->code.empty() && body != _definition.methods.end())
        overrides.push_back({entry.declaration, &*body});
    }
    _definition.overrides = _catalog.Keep(std::move(overrides));
  }

  void AddLiterals() {
    _definition.base = _catalog.Named("System.Enum");
    const Cil::Type* number = _catalog.Spell(*_type.underlying);
    _fields.push_back({Head("value__", Access::Public, false), number});
    for (const EnumMember& member : _type.members) {
      // Views the first bytes of the number in the table, as many as the enum's value takes. On a
      // little-endian machine those are the low ones: with a size of 1, the value 3 becomes the
      // single byte 3.
      const std::string_view bytes(reinterpret_cast<const char*>(&member.value), _type.value->size);
      _fields.push_back({Head(member.name, Access::Public, true), _catalog.Spell(_type), false, {{number, bytes}}});
    }
    if (!_type.FindMark("Flags")) return;
    const Cil::MethodRef flags{_catalog.Named("System.FlagsAttribute"), ".ctor", {true, 0, _catalog.Spell(nullptr)}};
    // The length is given because the text contains zeros, at which a plain literal would end.
    _definition.attributes = {&_catalog.Keep(Cil::Attribute{&_catalog.Keep(flags), {"\1\0\0\0", 4}}), 1};
  }

  void AddInvoke() {
    _definition.base = _catalog.Spell(TypeOf<Value>());
    // Filled completely before `MethodInfo` refers to it, as growing would move the elements.
    auto& parameters = _catalog.Keep(std::vector<ParameterInfo>());
    for (const Storage* parameter : _type.delegate->parameters) parameters.push_back({"argument", parameter});
    // The method has to be kept because its binding points to it. Both thunks are the same, so
    // `Invoke` doesn't come out as virtual.
    AddMethod(_catalog.Keep(MethodInfo{
        {"Invoke", &_type, {}, true, false}, _type.delegate->result, parameters, &CallDelegate, &CallDelegate}));
  }

  // Searches the finished list, so the pointer can be stored. With overloads the first one wins;
  // null when there is none.
  const Cil::MethodDef* FindAccessor(std::string_view prefix, std::string_view name) const {
    const auto found = std::ranges::find(_definition.methods, std::string(prefix).append(name), &Cil::MethodDef::name);
    return found == _definition.methods.end() ? nullptr : &*found;
  }

  /// Events and indexers stand in the table as their accessors alone.
  void LinkAccessors() {
    std::vector<Cil::EventDef> events;
    for (const Cil::MethodDef& method : _definition.methods) {
      // A method called `add_Changed` with one parameter makes an event `Changed` of that
      // parameter's type, paired with `remove_Changed`. Other counts of parameters mean an
      // ordinary method that happens to be named so.
      if (!method.name.starts_with("add_") || method.signature.parameters.size() != 1) continue;
      const std::string_view name = method.name.substr(4);
      events.push_back({Head(name, method.access, method.isStatic), method.signature.parameters[0], &method,
                        FindAccessor("remove_", name)});
    }
    // The parameters tell an indexer from a plain property called `Item`, which `AddProperty` has
    // listed already.
    if (const Cil::MethodDef* item = FindAccessor("get_", "Item"); item && !item->parameters.empty())
      _properties.push_back({Head("Item", item->access, false), item->signature.result});
    // Covers adopted properties too, whose accessors would otherwise still be those of the
    // companion.
    for (Cil::PropertyDef& property : _properties) {
      property.getter = FindAccessor("get_", property.name);
      property.setter = FindAccessor("set_", property.name);
    }
    _definition.events = _catalog.Keep(std::move(events));
    _definition.properties = _catalog.Keep(std::move(_properties));
  }

  Catalog& _catalog;
  HostType& _definition;
  const TypeInfo& _type;
  std::vector<Cil::FieldDef> _fields;
  std::vector<Cil::MethodDef> _methods;
  std::vector<Cil::PropertyDef> _properties;
};

const HostType& Catalog::Get(const TypeInfo& type) {
  std::lock_guard lock(_mutex);
  const HostType& definition = IsMarked(type) || type.delegate ? Outline(type) : OutlineUnmarked(type);
  // Writing can push more outlines to the back, so this goes on until none is left. The entry is
  // removed only after its members are written, and the definition handed out then refers to no
  // unfinished one.
  for (; !_due.empty(); _due.pop_front()) MemberWriter(*this, *_due.front().definition, *_due.front().type).Write();
  return definition;
}

HostType& Catalog::Outline(const TypeInfo& type) {
  // Also finds types whose members are still due, which is enough for a pointer to them.
  if (auto known = _outlines.find(&type); known != _outlines.end()) return *known->second;
  HostType& definition = Keep(HostType());
  _outlines.emplace(&type, &definition);
  _due.push_back({&definition, &type});
  // The brackets keep the class behind a delegate apart from the delegate type itself.
  definition.fullName = type.delegate ? Keep(fmt::format("<{}>", type.FullName())) : type.fullName;
  definition.name = type.Name();
  definition.access = type.isPrivate || type.delegate ? Access::Private : Access::Public;
  definition.host = definition.entry = &type;
  definition.isInterface = type.IsInterface();
  definition.isAbstract = type.isAbstract || type.IsInterface();
  definition.isSealed = type.IsValueType() || type.delegate;
  // Cuts at the last plus sign: "A+B+C" has the owner "A+B", whose own outline then finds "A". If
  // no such type is found, the type counts as one at top level.
  if (const size_t plus = type.fullName.rfind('+'); plus != type.fullName.npos) {
    if (const TypeInfo* outer = FindMarked(type.fullName.substr(0, plus))) definition.owner = &Outline(*outer);
  }
  return definition;
}

/// The marked types above one without a mark, a class first.
void FindMarkedBases(const TypeInfo& type, std::vector<const TypeInfo*>& found) {
  // Looks through unmarked bases until it meets marked ones. Only the first marked class is taken
  // and put in front; a later one is ignored, because a definition has a single base.
  for (const BaseInfo& base : type.bases) {
    if (!IsMarked(*base.type)) FindMarkedBases(*base.type, found);
    else if (base.type->IsInterface()) found.push_back(base.type);
    else if (found.empty() || found[0]->IsInterface()) found.insert(found.begin(), base.type);
  }
}

HostType& Catalog::OutlineUnmarked(const TypeInfo& type) {
  std::vector<const TypeInfo*> marked;
  FindMarkedBases(type, marked);
  // True when the class in front already is a `base`. It is asked only after the list is known not
  // to be empty.
  auto addsNothing = [&](const TypeInfo* base) { return base->Accepts(*marked[0]); };
  if (!marked.empty() && !marked[0]->IsInterface() && std::ranges::all_of(marked, addsNothing))
    return Outline(*marked[0]);

  // The value is null until the last line of this method sets it. Types with the same name and the
  // same marked bases share one definition, even if their entries differ.
  const auto [entry, isNew] = _unmarked.try_emplace({std::string(type.FullName()), marked});
  if (!isNew) return *entry->second;
  auto& bases = Keep(std::vector<BaseInfo>());
  for (const TypeInfo* base : marked) bases.push_back({base});
  HostType& definition =
      Outline(Keep(TypeInfo{.fullName = entry->first.first, .kind = TypeKind::Class, .bases = bases}));
  // `Outline` has set these to the made-up entry. The real one is named only if it is native,
  // since the entry of a hot class may end before the catalog does.
  definition.host = definition.entry = type.native ? &type : nullptr;
  definition.access = Access::Private;
  // A name with a plus sign may have led `Outline` to an owner, which a private class like this
  // doesn't keep.
  definition.owner = nullptr;
  return *(entry->second = &definition);
}

// Each type is spelled once and then shared. `Outline` only queues the members, so a type that
// mentions itself in them doesn't lead back here without end.
const Cil::Type* Catalog::Spell(const TypeInfo& type) {
  if (auto known = _spellings.find(&type); known != _spellings.end()) return known->second;
  Cil::Type spelling{.name = type.fullName};
  if (std::optional<Generic> generic = GenericOf(type)) {
    auto& arguments = Keep(std::vector<const Cil::Type*>());
    for (const TypeInfo* argument : generic->arguments) arguments.push_back(Spell(*argument));
    // Arrays are the ones without a name. "System.Action" has no arguments and is simply named,
    // while "System.Func`2" is an instance.
    const Form form = generic->name.empty() ? Form::Array : arguments.empty() ? Form::Named : Form::Instance;
    spelling = {.form = form, .name = Keep(generic->name), .arguments = arguments};
  } else if (!IsStandard(type)) {
    // A standard type goes by its name alone and is not outlined; any other points to its
    // definition.
    spelling.definition = &Outline(type);
  }
  return _spellings[&type] = &Keep(spelling);
}

}  // namespace

const HostType& DefinitionOf(const TypeInfo& type) {
  // Deliberately allocated and never deleted, so definitions can still be used while other statics
  // are destroyed at exit.
  static auto& catalog = *new Catalog;
  return catalog.Get(type);
}

const TypeInfo* FindMarked(std::string_view fullName) {
  for (const Assembly* assembly : Types::Assemblies()) {
    for (const TypeInfo* type : assembly->types) {
      // A class of hot code has an assembly but isn't native, so this condition rejects it even
      // when the name fits.
      if (type->fullName == fullName && (type->native || !type->assembly)) return type;
    }
  }
  return nullptr;
}

bool IsPlain(const TypeInfo& type) {
  if (type.kind != TypeKind::Struct) {
    // Relies on the order of `TypeKind`: whatever stands between `Bool` and `Double` is taken for
    // a number.
    return (type.kind >= TypeKind::Bool && type.kind <= TypeKind::Double) || type.kind == TypeKind::TimeSpan ||
           type.IsEnum();
  }
  if (!IsMarked(type) || !type.value || !type.value->isTrivial || type.value->alignment > 8 || type.Base())
    return false;
  bool isPlain = true;
  // One datum that isn't plain is enough, and nested structs are checked the same way. Only listed
  // data are looked at; `isTrivial` above speaks for the whole value.
  ForEachDatum(type, [&](const auto& datum) { isPlain &= IsPlain(*datum.storage); });
  return isPlain;
}

std::optional<Generic> GenericOf(const TypeInfo& type) {
  Generic generic;
  if (type.container) {
    generic.arguments.assign(type.genericArguments.begin(), type.genericArguments.end());
    // Returns before the number of arguments is appended, so the name stays empty, which `Spell`
    // reads as an array.
    if (type.kind == TypeKind::Array) return generic;
    generic.name =
        type.kind == TypeKind::List ? "System.Collections.Generic.List" : "System.Collections.Generic.Dictionary";
  } else if (type.delegate) {
    for (const Storage* parameter : type.delegate->parameters) generic.arguments.push_back(parameter->type);
    // The result comes last, after the parameters: (int, float) to bool gives "System.Func`3", and
    // without a result "System.Action`2".
    if (type.delegate->result) generic.arguments.push_back(type.delegate->result->type);
    generic.name = type.delegate->result ? "System.Func" : "System.Action";
  } else if (type.task) {
    if (type.task->result) generic.arguments.push_back(type.task->result->type);
    generic.name = "System.Threading.Tasks.Task";
  } else if (type.kind == TypeKind::Object && type.IsGeneric()) {
    generic = {"System.Nullable", {type.genericArguments[0]}};
  } else {
    return std::nullopt;
  }
  // With no arguments there is no suffix, as for a task without a result.
  if (!generic.arguments.empty()) generic.name += fmt::format("`{}", generic.arguments.size());
  return generic;
}

}  // namespace Engine::Hot
