/*
 * Turns definitions and spelled types into classes, one for each distinct type, so that classes
 * can be compared by address. Resolve walks a spelling, finds definitions through State::Lookup
 * and goes on to Of, Instance, ArrayOf or ReferenceTo. These look in their own tables first and
 * call NewClass only for a type not met before; it bounds nesting and name length and charges the
 * memory. The origin passed along decides which names can be reached. The constructor loads the
 * known classes from the library, while the guest's image arrives later through SetGuest.
 */
#include "engine/hot/types/loader.h"

#include <algorithm>

#include "engine/hot/border/host/companions.h"
#include "engine/hot/runtime.h"
#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Form = Class::Form;

// The name of an instance contains those of its arguments, so it can double with each level: a
// pair of pairs, ten levels deep, repeats the innermost name 1024 times.
constexpr size_t kLongestName = 16 * 1024;
constexpr size_t kLargestCharge = 256 << 20;
constexpr int kHighestRank = 32;

// Boolean shares its kind with Byte, and Char with UInt16, so a kind alone can't tell them apart.
// Where that matters, compare the class.
constexpr std::pair<std::string_view, Kind> kPrimitives[] = {
    {"System.Boolean", Kind::UInt8}, {"System.Char", Kind::UInt16},   {"System.SByte", Kind::Int8},
    {"System.Byte", Kind::UInt8},    {"System.Int16", Kind::Int16},   {"System.UInt16", Kind::UInt16},
    {"System.Int32", Kind::Int32},   {"System.UInt32", Kind::UInt32}, {"System.Int64", Kind::Int64},
    {"System.UInt64", Kind::UInt64}, {"System.IntPtr", Kind::Int64},  {"System.UIntPtr", Kind::UInt64},
    {"System.Single", Kind::Float},  {"System.Double", Kind::Double}};

/// `Void` for other names.
Kind KindOfPrimitive(std::string_view name) {
  const auto* found = std::ranges::find(kPrimitives, name, &std::pair<std::string_view, Kind>::first);
  return found == std::end(kPrimitives) ? Kind::Void : found->second;
}

Class& IntegerOf(Loader& loader, Definition enumeration) {
  const auto& fields = enumeration.type->fields;
  const auto value = std::ranges::find(fields, false, &Cil::FieldDef::isStatic);
  // The members of an enumeration are static, and its value is the one field that isn't. The count
  // is tested first because `value` may be the end of the fields.
  if (std::ranges::count(fields, false, &Cil::FieldDef::isStatic) == 1 && value->type->form == Cil::Type::Form::Named) {
    const Definition integer = loader.Inside().Lookup(*value->type, enumeration.origin);
    const Kind kind = KindOfPrimitive(value->type->name);
    // The range test relies on the integer kinds standing together in Kind, with Void outside
    // them. The origin is tested too, as a guest may have a type of its own called System.Int32.
    if (integer.type && integer.origin == Origin::Library && kind >= Kind::Int8 && kind <= Kind::UInt64)
      return loader.Of(*integer.type, Origin::Library);
  }
  Refuse(enumeration.type->fullName, "is an enumeration without one integer for its value");
}

Kind KindOf(const Class& type) {
  switch (type.form) {
    case Form::Primitive: return KindOfPrimitive(type.fullName);
    case Form::Enum: return type.element->kind;
    case Form::Struct:
    case Form::Nullable: return Kind::Struct;
    case Form::Reference: return Kind::Pointer;
    case Form::Void:
    case Form::Open: return Kind::Void;
    default: return Kind::Object;
  }
}

LoadedClass& NewClass(Loader& loader, Form form, Definition definition, std::string name, Class* element = nullptr,
                      std::vector<Class*> arguments = {}) {
  if (form == Form::Enum) element = &IntegerOf(loader, definition);
  // One more than the deepest part: int has 0, an array of int 1, and a list of such arrays 2.
  int depth = element ? Loaded(*element).depth + 1 : 0;
  for (Class* argument : arguments) depth = std::max(depth, Loaded(*argument).depth + 1);
  // Refused before anything is charged or stored, so a failed attempt leaves no class behind. The
  // message takes only the start of the name, which may be very long.
  if (depth > kDeepestNesting || name.size() > kLongestName)
    Refuse(name.substr(0, 200) + "...", "is nested too deeply");
  loader.Charge(sizeof(LoadedClass) + name.size());

  LoadedClass& type = loader.Inside().classes.emplace_back();
  type.loader = &loader;
  type.definition = definition.type;
  type.origin = definition.origin;
  type.form = form;
  type.element = element;
  type.arguments = std::move(arguments);
  type.fullName = std::move(name);
  // KindOf reads the form, the element and the full name, so these must be set before.
  type.kind = KindOf(type);
  type.depth = depth;
  return type;
}

Class& ArgumentOf(std::span<Class* const> arguments, const Cil::Type& parameter) {
  if (parameter.number >= arguments.size())
    Refuse(Cil::ToText(parameter), "is a parameter that stands for nothing here");
  return *arguments[parameter.number];
}

/// Where the compiler has brought the type in, the author is told what in the source did that. Whole parts of the standard
/// library that we lack are named, too.
[[noreturn]] void RefuseUnknown(std::string_view name) {
  constexpr std::pair<std::string_view, std::string_view> kFeatures[] = {
      {"System.Linq.Expressions.", "expression trees"},
      {"System.Runtime.CompilerServices.CallSite", "operations on `dynamic`"},
      {"Microsoft.CSharp.RuntimeBinder.", "operations on `dynamic`"},
      {"System.Dynamic.", "operations on `dynamic`"},
      {"System.Reflection.Emit.", "methods made at run time"},
      {"System.Xml.", "XML documents"}};
  for (const auto& [prefix, feature] : kFeatures)
    if (name.starts_with(prefix)) Refuse(name, "serves {}, which are not supported", feature);
  Refuse(name, "is neither in the class library nor in the host");
}

/// Its `System.Type` will be an object of the class `kind`.
Class& NewStandIn(const Class& kind, std::string name) {
  return NewClass(*kind.loader, kind.form, {kind.definition, kind.origin}, std::move(name));
}

}  // namespace

// A nested type is visible only if its owners are, all the way out: a public type inside an
// internal one isn't. The comparison needs Access to be ordered from narrow to wide.
bool IsVisible(const Cil::TypeDef& type) {
  return type.owner ? type.access >= Cil::Access::Protected && IsVisible(*type.owner)
                    : type.access == Cil::Access::Public;
}

// Open generic types have the kind Void as well, so this refuses them along with `void` itself and
// references.
void RequireStorable(const Class& type) {
  if (type.kind == Kind::Void || type.kind == Kind::Pointer)
    Refuse(type.fullName, "can't be that of a field, an element or a type argument");
}

// An empty field name means that the base class is wanted. A base must resolve exactly, while a
// field of a class that is lacking may become `object`. The handler adds to the message who needed
// the type; in a function's try block it can still use the parameters, but not `loader`.
Class& ResolvePart(Class& owner, const Cil::Type& spelled, std::string_view fieldName) try {
  Loader& loader = *owner.loader;
  return fieldName.empty() ? loader.Resolve(spelled, Scope::Of(owner))
                           : loader.ResolveHolder(spelled, Scope::Of(owner));
} catch (const TypeLoadException& error) {
  throw TypeLoadException(fmt::format("{} {} {}{}.", error.Message(), owner.fullName,
                                      fieldName.empty() ? "derives from it" : "needs it for the field ", fieldName));
}

// Special names count only in the library, so a guest's own System.String is an ordinary class.
// Interfaces go first, and the rest is decided by the name of the base.
Form FormOf(Loader::State& state, Definition definition) {
  const Cil::TypeDef& type = *definition.type;
  if (type.isInterface) return Form::Interface;
  if (definition.origin == Origin::Library) {
    if (KindOfPrimitive(type.fullName) != Kind::Void) return Form::Primitive;
    if (type.fullName == "System.Void") return Form::Void;
    if (type.fullName == "System.String") return Form::String;
    if (type.fullName == "System.Nullable`1") return Form::Nullable;
    // Its base is System.ValueType, so the test below would take it for a struct, though it is a
    // reference type.
    if (type.fullName == "System.Enum") return Form::Class;
  }
  if (!type.base || type.base->form != Cil::Type::Form::Named) return Form::Class;
  const Form form =
      type.base->name == "System.ValueType" ? Form::Struct
      : type.base->name == "System.Enum"    ? Form::Enum
      : type.base->name == "System.MulticastDelegate"
          ? Form::Delegate
          : Form::Class;
  // The name of the base isn't enough, since an assembly can define a System.ValueType itself. The
  // base must really be the library's.
  return form != Form::Class && state.Lookup(*type.base, definition.origin).origin == Origin::Library
             ? form
             : Form::Class;
}

// For a guest, a hidden type counts as absent and the search goes on: an internal library type
// doesn't block a public one of the host with the same name. The result has a null type when
// nothing is found, so callers must test that.
Definition Loader::State::Lookup(std::string_view fullName, Origin from) {
  const Cil::TypeDef* own = library->Find(fullName);
  if (own && (from != Origin::Guest || IsVisible(*own))) return {own, Origin::Library};
  const Cil::TypeDef* hosts = runtime.border->FindType(fullName);
  if (hosts && (from != Origin::Guest || IsVisible(*hosts))) return {hosts, Origin::Host};
  return {Companions::Find(fullName), Origin::Guest};
}

Definition Loader::State::Lookup(const Cil::Type& named, Origin from) {
  // A spelling that carries its definition is settled already, and no type of the same name
  // elsewhere can take its place.
  if (!named.definition) return Lookup(named.name, from);
  return {named.definition, from == Origin::Host && Companions::Define(*named.definition) ? Origin::Guest : from};
}

void Loader::Charge(size_t bytes) {
  // Tested before adding, so a refused request doesn't change the count.
  if (_state->charged + bytes > kLargestCharge) throw TypeLoadException("The domain has too many types and methods.");
  _state->charged += bytes;
}

Loader::Loader(Runtime& runtime, std::shared_ptr<const Cil::Image> library)
    : _state(new State{runtime, std::move(library)}) {
  auto named = [this](std::string_view name) -> Class& { return Library(std::string("System.").append(name)); };
  // The order must be that of the members of KnownClasses. All of them are references to the same
  // type, so two swapped names would still compile. Known() has nothing to give until this is
  // done, so nothing called from here may use it.
  _state->known.emplace(KnownClasses{
      named("Object"),   named("ValueType"), named("Enum"),    named("Void"),    named("String"), named("Array"),
      named("Delegate"), named("Exception"), named("Type"),    named("Boolean"), named("Char"),   named("SByte"),
      named("Byte"),     named("Int16"),     named("UInt16"),  named("Int32"),   named("UInt32"), named("Int64"),
      named("UInt64"),   named("IntPtr"),    named("UIntPtr"), named("Single"),  named("Double")});
}

// Stands here because State is incomplete in the header, and unique_ptr needs the whole type to
// delete it.
Loader::~Loader() = default;

void Loader::SetGuest(std::shared_ptr<const Cil::Image> image) { _state->guest = std::move(image); }

const Cil::Image* Loader::Guest() const { return _state->guest.get(); }

const KnownClasses& Loader::Known() const { return *_state->known; }

Class* Loader::Find(std::string_view fullName) {
  // The guest's own types come first and needn't be visible, as it may use its internal ones.
  if (const Cil::TypeDef* own = Guest() ? Guest()->Find(fullName) : nullptr) return &Of(*own, Origin::Guest);
  const Definition found = _state->Lookup(fullName, Origin::Guest);
  return found.type ? &Of(*found.type, found.origin) : nullptr;
}

Class& Loader::Library(std::string_view fullName) {
  const Cil::TypeDef* found = _state->library->Find(fullName);
  if (!found) Refuse(fullName, "is not in the class library");
  return Of(*found, Origin::Library);
}

Class& Loader::Of(const Cil::TypeDef& definition, Origin origin) {
  if (auto found = _state->defined.find(&definition); found != _state->defined.end()) return *found->second;
  const Form form = FormOf(*_state, {&definition, origin});
  // Comes before the class is stored, so a refused definition is checked and refused again at the
  // next request.
  if (origin == Origin::Guest) CheckDefinition(*_state, definition, form);
  // A generic definition is Open whatever its form would be. Instance works out the real form once
  // the arguments are known.
  Class& type = NewClass(*this, definition.typeParameters.empty() ? form : Form::Open, {&definition, origin},
                         std::string(definition.fullName));
  _state->defined.emplace(&definition, &type);
  return type;
}

Class& Loader::Instance(Class& open, std::vector<Class*> arguments) {
  auto key = std::pair<const Class*, std::vector<Class*>>(&open, std::move(arguments));
  if (auto found = _state->instances.find(key); found != _state->instances.end()) return *found->second;
  const std::vector<Class*>& given = key.second;
  if (open.form != Form::Open || given.size() != open.definition->typeParameters.size())
    Refuse(open.fullName, "doesn't take {} type arguments", given.size());

  std::string name = open.fullName;
  char separator = '[';
  for (Class* argument : given) {
    RequireStorable(*argument);
    // Stops appending once the name is over the limit, which leaves the refusal to NewClass. The
    // first separator is the bracket and later ones are commas, as in
    // Pair[System.Int32,System.String].
    if (name.size() <= kLongestName) name.append(1, std::exchange(separator, ',')).append(argument->fullName);
  }
  name += ']';
  const Definition definition{open.definition, open.origin};
  const Form form = FormOf(*_state, definition);
  Class* element = form == Form::Nullable ? given[0] : nullptr;
  if (element && (!element->IsValueType() || element->form == Form::Nullable)) Refuse(name, "needs a plain value type");
  Class& type = NewClass(*this, form, definition, std::move(name), element, given);
  // `given` refers into the key, so the key may be moved only now, after NewClass has its own copy
  // of the arguments.
  _state->instances.emplace(std::move(key), &type);
  return type;
}

Class& Loader::ArrayOf(Class& element, int rank) {
  if (rank < 0 || rank > kHighestRank) Refuse(element.fullName, "has no arrays of {} dimensions", rank);
  // This is a reference to the slot in the cache. If NewClass throws, the slot stays null and the
  // next call tries again.
  Class*& array = rank == 0 ? Loaded(element).plainArray : _state->rankedArrays[{&element, rank}];
  if (!array) {
    RequireStorable(element);
    // Rank 0 is the plain array, written []. Rank 1 becomes [*] to differ from it, and rank 3 has
    // two commas: [,,].
    const std::string dimensions = rank == 1 ? "*" : std::string(std::max(rank - 1, 0), ',');
    array = &NewClass(*this, Form::Array, {}, element.fullName + "[" + dimensions + "]", &element);
    array->rank = static_cast<uint8_t>(rank);
  }
  return *array;
}

Class& Loader::ReferenceTo(Class& target) {
  Class*& reference = Loaded(target).reference;
  if (!reference) {
    RequireStorable(target);
    reference = &NewClass(*this, Form::Reference, {}, target.fullName + "&", &target);
  }
  return *reference;
}

Class& Loader::Resolve(const Cil::Type& type, const Scope& scope) {
  switch (type.form) {
    case Cil::Type::Form::Named:
    case Cil::Type::Form::Instance: {
      const Definition found = _state->Lookup(type, scope.origin);
      if (!found.type) RefuseUnknown(type.name);
      Class& named = Of(*found.type, found.origin);
      if (type.form == Cil::Type::Form::Named) return named;
      std::vector<Class*> arguments;
      for (const Cil::Type* argument : type.arguments) arguments.push_back(&Resolve(*argument, scope));
      return Instance(named, std::move(arguments));
    }
    // A number too large for int turns negative in the cast, and ArrayOf refuses that too.
    case Cil::Type::Form::Array: return ArrayOf(Resolve(*type.arguments[0], scope), static_cast<int>(type.number));
    case Cil::Type::Form::Reference: return ReferenceTo(Resolve(*type.arguments[0], scope));
    case Cil::Type::Form::TypeParameter: return ArgumentOf(scope.typeArguments, type);
    case Cil::Type::Form::MethodParameter: return ArgumentOf(scope.methodArguments, type);
    case Cil::Type::Form::Unsupported: break;
  }
  throw TypeLoadException(fmt::format("Types of this kind are not supported: {}.", type.name));
}

Class& Loader::StandIn(const Cil::TypeParameter& parameter) {
  // Kept by address, as two parameters called T in different places are different types. Missing
  // goes by the text instead, so the same spelling gives the same class.
  Class*& standIn = _state->standIns[&parameter];
  if (!standIn) standIn = &NewStandIn(Library("System.TypeParameter"), std::string(parameter.name));
  return *standIn;
}

Class& Loader::Missing(const Cil::Type& type) {
  const std::string name = Cil::ToText(type);
  Class*& standIn = _state->missing[name];
  if (!standIn) standIn = &NewStandIn(Library("System.MissingType"), name);
  return *standIn;
}

bool Loader::Lacks(const Cil::Type& type, const Scope& scope) {
  const bool isNamed = type.form == Cil::Type::Form::Named || type.form == Cil::Type::Form::Instance;
  if (scope.origin != Origin::Guest) return false;
  // Arguments count as well: a list or an array of a lacking class is itself lacking.
  return (isNamed && !_state->Lookup(type, scope.origin).type) ||
         std::ranges::any_of(type.arguments, [&](const Cil::Type* argument) { return Lacks(*argument, scope); });
}

Class& Loader::ResolveHolder(const Cil::Type& type, const Scope& scope) try {
  return Resolve(type, scope);
} catch (const TypeLoadException&) {
  // A reference keeps its form and only its target is replaced, so the callee still gets something
  // to write through.
  if (type.form == Cil::Type::Form::Reference) return ReferenceTo(ResolveHolder(*type.arguments[0], scope));
  // A value type can't be replaced, since its size would be unknown and null is no value of it.
  // Errors with another cause than a lacking type go on unchanged.
  if (type.isValueType || !Lacks(type, scope)) throw;
  return Known().object;
}

Cil::Body Loader::BodyOf(const Method& method) {
  if (method.definition->code.empty())
    throw MissingMethodException(fmt::format("The method {}.{} has no code.", method.owner->fullName, method.Name()));
  // The code must be decoded by the image that holds it. A method of the C# beside the host's
  // headers has the guest's origin, so its image is asked for before falling back to the guest's.
  if (method.owner->origin == Origin::Library) return _state->library->Decode(*method.definition);
  const Cil::Image* companion = Companions::ImageOf(*method.definition);
  return (companion ? companion : Guest())->Decode(*method.definition);
}

}  // namespace Engine::Hot
