/*
 * Carries out at run time what the table's entries describe: reading and writing fields and
 * properties, calling methods, casting, and making objects. Access to a member first turns the
 * `Value` into the address of the part that declares it, then loads or stores through the member's
 * `Storage`. Calls pass through `Run`, which converts the arguments into temporary slots and the
 * result back into a `Value`. Look-ups by name share `Named` and `Nearest`, which go from a type
 * to its bases. No state is kept here between calls.
 */
#include "engine/core/type_info.h"

#include <algorithm>

#include "engine/core/stand_in.h"
#include "engine/core/temporary.h"
#include "engine/core/unicode.h"
#include "engine/core/value.h"

namespace Engine {
namespace {

void* InstanceFor(const MemberInfo& member, const Value& instance) {
  if (member.isStatic) return nullptr;
  if (instance.IsNone()) throw NullReferenceException();
  if (void* object = instance.Type()->Cast(instance.Instance(), *member.declaringType)) return object;
  void* standIn = instance.Type()->Cast(instance.Instance(), TypeOf<IStandIn>());
  if (!standIn) Detail::ThrowInvalidCast(instance, *member.declaringType);
  return InstanceFor(member, static_cast<IStandIn*>(standIn)->Original());
}

/// Records and containers that lie inside a shared object are handed out in place, so that changes reach it.
Value ReadInPlace(const Storage& storage, void* data, const Value& instance) {
  Value value;
  TypeKind kind = storage.type->kind;
  bool isRecord = kind == TypeKind::Class || kind == TypeKind::List || kind == TypeKind::Dictionary;
  if (isRecord && !storage.isPointer) {
    if (auto owner = instance.Shared()) {
      // The new pointer has the address of the inner data but shares the count of `owner`, so the
      // whole outer object lives as long as this value. Without a shared owner the code falls
      // through to `load`, and changes to the result don't reach the object.
      value.SetShared(*storage.type, std::shared_ptr<void>(owner, data));
      return value;
    }
  }
  if (!storage.load) throw NotSupportedException("Values of this type can't be copied.");
  storage.load(data, value);
  return value;
}

void Write(const Storage& storage, void* data, const Value& value) {
  if (!storage.store) throw NotSupportedException("Values of this type can't be assigned.");
  storage.store(data, value);
}

Value Run(const MethodInfo& method, void* instance, std::span<const Value> arguments) {
  if (arguments.size() != method.parameters.size()) throw ArgumentException("Parameter count mismatch.");
  // Holds the converted arguments until the call is over, because `slots` has only their
  // addresses.
  std::vector<Temporary> temporaries(arguments.size());
  std::vector<void*> slots(arguments.size());
  for (size_t i = 0; i < arguments.size(); ++i) {
    const ParameterInfo& parameter = method.parameters[i];
    if (parameter.mayBeNone && arguments[i].IsNone()) temporaries[i].FillDefault(*parameter.storage);
    else temporaries[i].Fill(*parameter.storage, arguments[i]);
    slots[i] = temporaries[i].Place();
  }
  Temporary result;
  void* out = method.result ? result.Reserve(*method.result) : nullptr;
  // Only the call itself stands in the `try`: an argument that can't be converted throws its own
  // exception, not a wrapped one.
  try {
    method.thunk(method, instance, slots.data(), out);
  } catch (...) {
    throw TargetInvocationException("Exception has been thrown by the target of an invocation.", CurrentError());
  }
  Value value;
  if (method.result) {
    // Comes after the call, since `out` is raw memory until the thunk has put a value there.
    result.SetFilled(*method.result);
    method.result->load(out, value);
  }
  return value;
}

template <class Member>
const Member* Named(std::span<const Member> members, std::string_view name) {
  auto found = std::ranges::find(members, name, &Member::name);
  return found == members.end() ? nullptr : &*found;
}

/// The nearest of something on `type`, its base class and, for interfaces, all that they extend.
template <class Search>
auto Nearest(const TypeInfo& type, const Search& search) -> decltype(search(type)) {
  if (auto found = search(type)) return found;
  for (const BaseInfo& base : type.bases) {
    if (base.type->IsInterface() && !type.IsInterface()) continue;
    if (auto found = Nearest(*base.type, search)) return found;
  }
  return {};
}

// Follows `Base()`, so members of interfaces aren't listed. A name declared again in a derived
// class appears twice, the derived one first, while `Nearest` stops at that one.
template <class Member>
void Gather(const TypeInfo* type, std::span<const Member> TypeInfo::* members, std::vector<const Member*>& all) {
  for (; type; type = type->Base()) {
    for (const Member& member : type->*members) all.push_back(&member);
  }
}

}  // namespace

bool MemberInfo::HasMark(std::string_view mark) const { return Named(marks, mark) != nullptr; }

Value FieldInfo::Get(const Value& instance) const {
  if (get) return get(*this, instance);
  return ReadInPlace(*storage, address(InstanceFor(*this, instance)), instance);
}

void FieldInfo::Set(const Value& instance, const Value& value) const {
  if (isReadOnly || isConstant) throw InvalidOperationException(fmt::format("The field '{}' is read-only.", name));
  if (set) return set(*this, instance, value);
  Write(*storage, address(InstanceFor(*this, instance)), value);
}

Value MethodInfo::Invoke(const Value& instance, std::span<const Value> arguments) const {
  if (!thunk) throw NotSupportedException(fmt::format("There is nothing to call behind '{}'.", name));
  // A constructor has no object yet, and `InstanceFor` would throw for an instance that is none.
  Value given = Run(*this, name == ".ctor" ? nullptr : InstanceFor(*this, instance), arguments);
  // What an object lends of itself keeps the whole object.
  if (auto lent = given.Shared(); lent && lent.use_count() == 0) {
    // A use count of 0 means that the pointer leads to an object without owning it. The
    // replacement keeps the address and shares ownership with `instance`.
    if (auto owner = instance.Shared()) given.SetShared(*given.Type(), {std::move(owner), lent.get()});
  }
  return given;
}

Value PropertyInfo::Get(const Value& instance) const {
  if (address) return ReadInPlace(*storage, address(InstanceFor(*this, instance)), instance);
  if (!getter) throw ArgumentException(fmt::format("The property '{}' can't be read.", name));
  return getter.Invoke(instance, {});
}

void PropertyInfo::Set(const Value& instance, const Value& value) const {
  if (address) return Write(*storage, address(InstanceFor(*this, instance)), value);
  if (!setter) throw ArgumentException(fmt::format("The property '{}' can't be written.", name));
  setter.Invoke(instance, {&value, 1});
}

std::string_view TypeInfo::Name() const {
  std::string_view full = FullName();
  if (kind != TypeKind::Array) full = full.substr(0, full.find('['));  // the arguments of "List`1[System.Int32]"
  // Dots inside the brackets don't count. In `System.Int32[]` the last dot before the bracket is
  // at 6, which gives `Int32[]`.
  size_t start = full.substr(0, full.find('[')).find_last_of(".+");
  return start == full.npos ? full : full.substr(start + 1);
}

std::string_view TypeInfo::Namespace() const {
  std::string_view full = FullName();
  // Cuts off type arguments and nested names first: `Zoo.Animal+Size` becomes `Zoo.Animal`, whose
  // last dot is at 3, which gives `Zoo`.
  size_t end = full.substr(0, full.find_first_of("[`+")).rfind('.');
  return end == full.npos ? std::string_view() : full.substr(0, end);
}

const TypeInfo* TypeInfo::Base() const {
  bool derives = !bases.empty() && bases[0].type->kind != TypeKind::Interface;
  return derives ? bases[0].type : nullptr;
}

bool TypeInfo::Accepts(const TypeInfo& other) const {
  if (this == &other || kind == TypeKind::Object) return true;
  // Container entries name no bases, so these general types are told by their address and matched
  // by kind.
  if (this == &Types::AnyList) return other.kind == TypeKind::List || other.kind == TypeKind::Array;
  if (this == &Types::AnyDictionary) return other.kind == TypeKind::Dictionary;
  if (this == &Types::AnySequence) return other.container || other.kind == TypeKind::Text;
  if (this == &Types::AnyEnum) return other.IsEnum();
  return std::ranges::any_of(other.bases, [this](const BaseInfo& base) { return Accepts(*base.type); });
}

void* TypeInfo::Cast(void* instance, const TypeInfo& target) const {
  if (this == &target) return instance;
  for (const BaseInfo& base : bases) {
    // Each step may move the address, as a base needn't lie at the start of the object. The result
    // must therefore be used as a `target` and not as the original type.
    if (void* part = base.type->Cast(base.Of(instance), target)) return part;
  }
  // Types without bases end up here, for instance with the root type or `AnyList` as the target;
  // the address stays as it is.
  return bases.empty() && target.Accepts(*this) ? instance : nullptr;
}

std::vector<const FieldInfo*> TypeInfo::AllFields() const {
  std::vector<const FieldInfo*> all;
  Gather(this, &TypeInfo::fields, all);
  return all;
}

std::vector<const PropertyInfo*> TypeInfo::AllProperties() const {
  std::vector<const PropertyInfo*> all;
  Gather(this, &TypeInfo::properties, all);
  return all;
}

const FieldInfo* TypeInfo::FindField(std::string_view name) const {
  return Nearest(*this, [name](const TypeInfo& type) { return Named(type.fields, name); });
}

const PropertyInfo* TypeInfo::FindProperty(std::string_view name) const {
  return Nearest(*this, [name](const TypeInfo& type) { return Named(type.properties, name); });
}

const MethodInfo* TypeInfo::FindMethod(std::string_view name, size_t parameterCount) const {
  return Nearest(*this, [&](const TypeInfo& type) -> const MethodInfo* {
    for (const MethodInfo& method : type.methods) {
      if (method.parameters.size() == parameterCount && method.name == name) return &method;
    }
    // Accessors aren't listed among the methods: `get_Size` without parameters finds the getter of
    // `Size`, `set_Size` with one its setter. A property that lacks the accessor gives null, and
    // the search goes on in the bases.
    if (!name.starts_with("get_") && !name.starts_with("set_")) return nullptr;
    const PropertyInfo* property = Named(type.properties, name.substr(4));
    if (!property) return nullptr;
    const MethodInfo& accessor = name[0] == 'g' ? property->getter : property->setter;
    return accessor && accessor.parameters.size() == parameterCount ? &accessor : nullptr;
  });
}

const Mark* TypeInfo::FindMark(std::string_view mark) const { return Named(marks, mark); }

bool TypeInfo::HasPublicDefaultConstructor() const {
  if (IsValueType() || container) return true;
  return std::ranges::any_of(constructors, [](const MethodInfo& constructor) {
    return constructor.thunk && constructor.isPublic && constructor.parameters.empty();
  });
}

Value TypeInfo::Create() const {
  Value created;
  if (container) {
    created.SetShared(*this, container->make(0));
    return created;
  }
  // Stands before the constructors, so a struct with a `value` storage gets its default value even
  // if it declares a constructor without parameters.
  if (IsValueType() && value) {
    Temporary zero;
    zero.FillDefault(*value);
    value->load(zero.Place(), created);
    return created;
  }
  for (const MethodInfo& constructor : constructors) {
    if (constructor.thunk && constructor.isPublic && constructor.parameters.empty())
      return Run(constructor, nullptr, {});
  }
  throw MissingMemberException(fmt::format("There is no public constructor without parameters for {}.", FullName()));
}

std::string_view TypeInfo::MemberName(int64_t number) const {
  auto found = std::ranges::find(members, number, &EnumMember::value);
  return found == members.end() ? std::string_view() : found->name;
}

Text TypeInfo::MemberText(int64_t number) const {
  if (std::string_view name = MemberName(number); !name.empty()) return name;
  std::string text;
  auto rest = static_cast<uint64_t>(number);
  if (FindMark("Flags")) {
    // From the highest value down, so that a combined member stands for its parts; written in rising order.
    std::vector<EnumMember> falling(members.begin(), members.end());
    // Compared as unsigned, so a member with the top bit set, negative as `int64_t`, comes first.
    std::ranges::sort(falling, std::greater(), [](const EnumMember& m) { return static_cast<uint64_t>(m.value); });
    for (const EnumMember& member : falling) {
      auto bits = static_cast<uint64_t>(member.value);
      // With `Read` 1, `Write` 2, `Both` 3 and `Execute` 4, the number 7 takes `Execute`, leaving
      // 3, then `Both`, leaving 0: "Both, Execute". A member of value 0 would match any number and
      // is skipped. Bits left at the end make the whole text a number.
      if (!bits || (rest & bits) != bits) continue;
      rest &= ~bits;
      text = text.empty() ? std::string(member.name) : fmt::format("{}, {}", member.name, text);
    }
    if (!rest && !text.empty()) return text;
  }
  // Values are kept as `int64_t`, so a `UInt64` above its range would print as negative without
  // the cast back.
  bool isUnsigned = underlying && underlying->kind == TypeKind::UInt64;
  return isUnsigned ? fmt::to_string(static_cast<uint64_t>(number)) : fmt::to_string(number);
}

std::optional<int64_t> TypeInfo::ParseMember(std::string_view text) const {
  int64_t all = 0;
  // The `<=` lets empty text, or the end after a last comma, count as an empty name, which
  // normally matches no member and fails the whole parse. Numbers aren't read either.
  for (size_t start = 0; start <= text.size();) {
    size_t end = std::min(text.find(',', start), text.size());
    const EnumMember* member = Named(members, Unicode::Trim(text.substr(start, end - start)));
    if (!member) return std::nullopt;
    all |= member->value;
    start = end + 1;
  }
  return all;
}

}  // namespace Engine
