/*
 * Copies, compares, hashes and prints values whose type is known only at run time, and carries
 * them between `Value` and C++ slots. The two low bits of `_tagged` tell which real type lies in
 * the raw payload, and copying and destroying both switch on them. Equality, hash and text start
 * from `Type()`, read through `Instance()` and go into structs field by field. The Load functions
 * fill a `Value` from a slot; the Store functions convert back and throw when the types don't fit.
 */
#include "engine/core/value.h"

#include "engine/core/numbers.h"
#include "engine/core/original_of.h"
#include "engine/core/unicode.h"

namespace Engine {
namespace {

// Unchecked: `T` must be exactly what `Instance()` points to, and the reference lasts only while
// the value keeps its content. Members of `Value` write `Engine::Held`, because their own `Held()`
// hides this one.
template <class T>
const T& Held(const Value& value) {
  return *static_cast<const T*>(value.Instance());
}

/// An enumeration's number, whatever its width.
int64_t NumberOf(const Value& value) {
  const TypeInfo* type = value.Type();
  // An enumeration is read at its underlying width, since a wider read would take in bytes that
  // aren't its own. UInt64 falls to the default, so numbers above the int64_t maximum come out
  // negative.
  switch (type->underlying ? type->underlying->kind : type->kind) {
    case TypeKind::Bool: return Held<bool>(value);
    case TypeKind::Char: return Held<char16_t>(value);
    case TypeKind::Int8: return Held<int8_t>(value);
    case TypeKind::UInt8: return Held<uint8_t>(value);
    case TypeKind::Int16: return Held<int16_t>(value);
    case TypeKind::UInt16: return Held<uint16_t>(value);
    case TypeKind::Int32: return Held<int32_t>(value);
    case TypeKind::UInt32: return Held<uint32_t>(value);
    default: return Held<int64_t>(value);
  }
}

/// "(1, 2.5, 3)"
Text TextOfFields(const Value& value) {
  std::string text;
  const auto add = [&](const auto& member) {
    if (!member.isStatic) text += fmt::format("{}{}", text.empty() ? "" : ", ", member.Get(value).ToText());
  };
  for (const FieldInfo* field : value.Type()->AllFields()) add(*field);
  for (const PropertyInfo& property : value.Type()->properties) {
    if (property.address) add(property);  // plain data that the outside sees as a property
  }
  return fmt::format("({})", text);
}

}  // namespace

// `dynamic_cast<void*>` gives the start of the most derived object, which is what the type found
// by `LoadHandle` describes. When the handle's object is null so is the result, and `IsNone()`
// turns true.
void* Value::HandledObject() const noexcept {
  return dynamic_cast<void*>(reinterpret_cast<const std::shared_ptr<ObjectHandle>&>(_bits)->object);
}

std::shared_ptr<void> Value::Shared() const {
  if (IsNone()) return nullptr;
  if (Held() == Holding::Shared) return *reinterpret_cast<const std::shared_ptr<void>*>(&_bits);
  if (Held() != Holding::Handle) return nullptr;
  return (*reinterpret_cast<const std::shared_ptr<ObjectHandle>*>(&_bits))->object->weak_from_this().lock();
}

// Builds into the payload without clearing it, so this value must hold nothing yet, as in the copy
// constructor. A shared pointer needs placement new, because copying its bytes wouldn't raise its
// count.
void Value::CopyFrom(const Value& other) {
  if (!other._tagged) return;
  switch (other.Held()) {
    case Holding::Bits: _bits = other._bits; break;
    case Holding::Text: new (&_bits) Text(other.HeldText()); break;
    case Holding::Shared:
      new (&_bits) std::shared_ptr<void>(reinterpret_cast<const std::shared_ptr<void>&>(other._bits));
      break;
    case Holding::Handle:
      new (&_bits) std::shared_ptr<ObjectHandle>(reinterpret_cast<const std::shared_ptr<ObjectHandle>&>(other._bits));
      break;
  }
  _tagged = other._tagged;
}

// Leaves `_tagged` as it is; the caller must reset it, as `Clear()` does, or the content would be
// destroyed twice.
void Value::Destroy() noexcept {
  switch (Held()) {
    case Holding::Bits: break;
    case Holding::Text: std::destroy_at(reinterpret_cast<Engine::Text*>(&_bits)); break;
    case Holding::Shared: std::destroy_at(reinterpret_cast<std::shared_ptr<void>*>(&_bits)); break;
    case Holding::Handle: std::destroy_at(reinterpret_cast<std::shared_ptr<ObjectHandle>*>(&_bits)); break;
  }
}

// Types must match exactly, so 5 as int32_t and 5 as int64_t differ. None equals none, even if one
// is a destroyed engine object that still has a type. A type's own `equals` goes before the
// comparison by fields; without it, anything but an enumeration or struct is equal only at the
// same address.
bool Value::Equals(const Value& other) const {
  if (IsNone() || other.IsNone()) return IsNone() == other.IsNone();
  const TypeInfo* type = Type();
  if (type != other.Type()) return false;
  void *a = Instance(), *b = other.Instance();
  if (a == b) return true;
  if (type->equals) return type->equals(a, b);
  if (type->kind == TypeKind::Enum) return NumberOf(*this) == NumberOf(other);
  if (type->kind != TypeKind::Struct) return false;
  for (const FieldInfo* field : type->AllFields()) {
    if (!field->isStatic && field->Get(*this) != field->Get(other)) return false;
  }
  return true;
}

// Values that `Equals` calls equal must hash alike, so a change to one of the two needs a matching
// look at the other.
size_t Value::Hash() const {
  if (IsNone()) return 0;
  const TypeInfo* type = Type();
  switch (type->kind) {
    case TypeKind::Text: return std::hash<Engine::Text>()(HeldText());
    case TypeKind::Float: return std::hash<float>()(Engine::Held<float>(*this));
    case TypeKind::Double: return std::hash<double>()(Engine::Held<double>(*this));
    case TypeKind::Decimal: return std::hash<double>()(Engine::Held<Decimal>(*this).ToDouble());
    case TypeKind::DateTime: return std::hash<int64_t>()(Engine::Held<DateTime>(*this).Ticks());
    case TypeKind::TimeSpan: return std::hash<int64_t>()(Engine::Held<TimeSpan>(*this).ticks);
    case TypeKind::Struct: {
      // Two fields that hash to 1 and 2 give (17 * 31 + 1) * 31 + 2 = 16370, so their order counts
      // too.
      size_t hash = 17;
      if (type->equals) return hash;  // it may call structs equal whose fields differ
      for (const FieldInfo* field : type->AllFields()) {
        if (!field->isStatic) hash = hash * 31 + field->Get(*this).Hash();
      }
      return hash;
    }
    case TypeKind::Type: return std::hash<const void*>()(Engine::Held<const TypeInfo*>(*this));
    case TypeKind::Delegate:
      if (type->delegate) return std::hash<const void*>()(Engine::Held<DelegateBase>(*this).Identity());
      [[fallthrough]];
    case TypeKind::Task: return std::hash<const void*>()(type);  // equal ones may lie at different places
    default: break;
  }
  return type->IsValueType() ? std::hash<int64_t>()(NumberOf(*this)) : std::hash<const void*>()(Instance());
}

Text Value::ToText() const {
  if (IsNone()) return nullptr;
  const TypeInfo* type = Type();
  switch (type->kind) {
    case TypeKind::Bool: return Engine::Held<bool>(*this) ? "True" : "False";
    case TypeKind::Char: return Unicode::FromUtf16({&Engine::Held<char16_t>(*this), 1});
    // `NumberOf` is signed and would turn the largest uint64_t into -1, so this kind is caught
    // before the general number case.
    case TypeKind::UInt64: return fmt::to_string(Engine::Held<uint64_t>(*this));
    case TypeKind::Float: return Numbers::General(Engine::Held<float>(*this));
    case TypeKind::Double: return Numbers::General(Engine::Held<double>(*this));
    case TypeKind::Decimal: return Engine::Held<Decimal>(*this).ToText();
    case TypeKind::DateTime: return Engine::Held<DateTime>(*this).ToText();
    case TypeKind::TimeSpan: return Engine::Held<TimeSpan>(*this).ToText();
    case TypeKind::Text: return HeldText();
    case TypeKind::Enum: return type->MemberText(NumberOf(*this));
    case TypeKind::Type: return Engine::Held<const TypeInfo*>(*this)->FullName();
    default: break;
  }
  if (type->IsNumber()) return fmt::to_string(NumberOf(*this));
  // `ToString` is looked up on the original, whose type may differ from this value's, and must be
  // invoked on that same object. Only without such a method do native structs list their fields
  // and the rest give their type's name.
  const Value original = OriginalOf(*this);
  type = original.Type();
  if (const MethodInfo* own = type->FindMethod("ToString", 0)) return own->Invoke(original, {}).As<Engine::Text>();
  if (type->kind == TypeKind::Struct && type->native) return TextOfFields(*this);
  return type->FullName();
}

namespace Detail {

void ThrowWrongCount() { throw ArgumentException("Parameter count mismatch."); }
// None goes first because its `Type()` can be null, which the second message would read.
void ThrowInvalidCast(const Value& from, const TypeInfo& to) {
  if (from.IsNone()) throw NullReferenceException(fmt::format("None isn't a {}.", to.FullName()));
  throw InvalidCastException(
      fmt::format("Unable to cast object of type '{}' to type '{}'.", from.Type()->FullName(), to.FullName()));
}

void ThrowUnlessFits(const Value& from, const TypeInfo& to) {
  if (from.IsNone() || !to.Accepts(*from.Type())) ThrowInvalidCast(from, to);
}
// The pointer leads into what `value` holds, so it mustn't be used after `value` lets go of that.
void* PartOf(const Value& value, const TypeInfo& type) {
  ThrowUnlessFits(value, type);
  return value.Type()->Cast(value.Instance(), type);
}

// None gives an empty pointer, while content lying inside the value has no owner and throws.
// Otherwise the result points to the part that is a `type` but shares ownership of the whole
// object.
std::shared_ptr<void> SharedAs(const Value& value, const TypeInfo& type) {
  if (value.IsNone()) return nullptr;
  auto owner = value.Shared();
  void* part = owner ? value.Type()->Cast(value.Instance(), type) : nullptr;
  if (part) return {std::move(owner), part};
  // An engine object of hot code is known by its adaptor object, which may not be all that it is.
  void* standIn = owner ? value.Type()->Cast(value.Instance(), TypeOf<IStandIn>()) : nullptr;
  const Value original = standIn ? static_cast<IStandIn*>(standIn)->Original() : Value();
  // An original of the same type would only fail the same cast again, so this test also ends the
  // recursion.
  if (!original || original.Type() == value.Type()) ThrowInvalidCast(value, type);
  return SharedAs(original, type);
}

void ConstructShared(void* slot) { new (slot) std::shared_ptr<void>(); }
void DestroyShared(void* slot) { std::destroy_at(static_cast<std::shared_ptr<void>*>(slot)); }
void LoadShared(const void* slot, const TypeInfo& type, void* object, Value& into) {
  into.SetShared(type, std::shared_ptr<void>(*static_cast<const std::shared_ptr<void>*>(slot), object));
}
// `whole` must be the start of an object of class `actual`. The declared type is used when it is
// that class; otherwise the lookup finds the object's own type.
void LoadObject(const void* slot, const TypeInfo& type, const std::type_info& actual, void* whole, Value& into) {
  LoadShared(slot, &actual == type.native ? type : Types::Of(actual, whole), whole, into);
}
void StoreShared(void* slot, const Value& from, const TypeInfo& type) {
  *static_cast<std::shared_ptr<void>*>(slot) = SharedAs(from, type);
}

void LoadHandle(const std::shared_ptr<ObjectHandle>& handle, Value& into) {
  if (!handle || !handle->object) into = Value();
  else into.SetHandle(Types::Of(*handle->object), handle);
}

// An empty delegate becomes none, and `StoreDelegate` turns none back into an empty one. Each load
// makes a new box, so equal delegates may lie at different addresses.
void LoadDelegate(const DelegateBase& source, const TypeInfo& type, Value& into) {
  if (!source) into = Value();
  else into.SetShared(type, std::make_shared<DelegateBase>(source));
}
void StoreDelegate(DelegateBase& target, const Value& from, const TypeInfo& type) {
  if (from.IsNone()) target = DelegateBase();
  else target = *static_cast<const DelegateBase*>(PartOf(from, type));
}
bool AreEqualDelegates(const void* a, const void* b) {
  return static_cast<const DelegateBase*>(a)->Equals(*static_cast<const DelegateBase*>(b));
}

}  // namespace Detail

std::vector<Value> DelegateInfo::Parts(const Value& delegate) {
  std::vector<Value> parts;
  for (const DelegateBase& part : Held<DelegateBase>(delegate).Parts()) {
    Detail::LoadDelegate(part, *delegate.Type(), parts.emplace_back());
  }
  return parts;
}
// Without parts `all` stays empty and the result is none. `type.delegate` must be set.
Value DelegateInfo::Join(const TypeInfo& type, std::span<const Value> parts) {
  DelegateBase all;
  for (const Value& part : parts) all.Add(Held<DelegateBase>(part), type.delegate->chainOf);
  Value joined;
  Detail::LoadDelegate(all, type, joined);
  return joined;
}

}  // namespace Engine
