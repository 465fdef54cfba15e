/*
 * Lets the host read, write, call and construct what hot classes declare, with `Value`s going in
 * and out. An entry's context leads to its `Description::Member`, which gives the catalogue whose
 * domain has to be entered and the index of the hot field or method. Work runs inside
 * `InDomainOf`, so classes and objects are looked up only once the thread is in that domain. Calls
 * then go through `CallWithValues`, while fields are copied by way of a `Scratch`. Instances that
 * belong to another domain are turned away before their hot object is touched.
 */
#include "engine/hot/border/guests/thunks.h"

#include "engine/hot/border/guests/instance.h"
#include "engine/hot/border/guests/value_call.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot::Thunks {
namespace {

/// A field or a property gets a container of its own, as one of the host's does. So what was read from JSON is as fast as
/// any other list, and the collector sees its items.
constexpr Sharing kAssigned = Sharing::Sole;

// Contexts of fields and methods alike point to a `Description::Member`, whose `index` counts
// within the class's fields or its definition's methods.
const Description::Member& MemberAt(const void* context) { return *static_cast<const Description::Member*>(context); }

Class& OwnerOf(const Description::Member& member) {
  if (!member.owner->type) throw ObjectDisposedException("The type is one of a domain that has been disposed.");
  return *member.owner->type;
}

template <class Work>
Value InDomainOf(const void* context, const Work& work) {
  return Visit(*MemberAt(context).owner->catalogue->Holder(), work);
}

Field& FieldBehind(const FieldInfo& field) {
  const Description::Member& member = MemberAt(field.context);
  return OwnerOf(member).Fields()[member.index];
}

// Static fields lie in the class's own block, and `Initialize` comes first so that this is set up
// before anybody reads or writes it. Other fields are at their offset from the start of the
// object's data, which for a struct is the inside of its box.
std::byte* PlaceOf(Thread& thread, Field& field, const Value& instance) {
  Class& owner = *field.owner;
  if (field.definition->isStatic) {
    Initialize(thread, owner);
    return owner.Statics() + field.offset;
  }
  if (!instance) throw NullReferenceException();
  Object* object = thread.runtime.guests->Behind(instance);
  // A value with no hot object behind it ends in the same exception as an object of an unrelated
  // class. Without the check, the offset would be applied to a foreign layout.
  if (!object || !owner.Accepts(*object->type))
    throw InvalidCastException(
        fmt::format("{} has no field '{}'.", instance.Type()->FullName(), field.definition->name));
  return (owner.IsValueType() ? object->Boxed() : object->At(0)) + field.offset;
}

// A literal has no place in memory, so its value is built from the constant's bytes. Text has two
// bytes for each character: 10 bytes make a string of length 5. What is neither text, primitive
// nor enum, such as a null reference, keeps the zero that the `Scratch` starts with.
Value LiteralOf(Thread& thread, Field& field) {
  const Cil::Constant& constant = *field.definition->constant;
  Class& type = *field.type;
  Scratch place(thread, type);
  if (&type == &thread.runtime.loader->Known().string && constant.type) {
    StringObject* text = thread.runtime.heap->NewString(std::ssize(constant.bytes) / 2);
    std::memcpy(text->Data(), constant.bytes.data(), text->View().size() * 2);
    WriteSlot(place.Place(), text);
  } else if (type.form == Class::Form::Primitive || type.form == Class::Form::Enum) {
    // No more than the size of the type is copied, so a longer constant can't run past the place.
    std::ranges::copy(constant.bytes.substr(0, type.GetLayout().size), static_cast<char*>(place.Place()));
  }
  return thread.runtime.border->ToValue(thread, type, place.Place());
}

/// Runs `work(thread, method, arguments)`, and gives what it leaves in the arguments back to the caller.
template <class Work>
void Run(const MethodInfo& entry, void* const* arguments, void* result, const Work& work) {
  // The work gets copies, so when it throws, the caller's arguments are as they were. Afterwards
  // only those passed by reference are replaced.
  std::vector<Value> values;
  for (size_t i = 0; i < entry.parameters.size(); ++i) values.push_back(*static_cast<const Value*>(arguments[i]));
  Value given =
      InDomainOf(entry.context, [&](Thread& thread) { return work(thread, MethodBehind(thread, entry), values); });
  for (size_t i = 0; i < values.size(); ++i) {
    if (entry.parameters[i].isReference) *static_cast<Value*>(arguments[i]) = std::move(values[i]);
  }
  // The place of the result is raw memory, so the `Value` is constructed there instead of being
  // assigned.
  if (entry.result) new (result) Value(std::move(given));
}

void CallOn(const MethodInfo& entry, void* instance, void* const* arguments, void* result, Dispatch dispatch) {
  Run(entry, arguments, result, [&](Thread& thread, Method& method, std::span<Value> values) {
    auto* self = static_cast<Instance*>(instance);
    // `Target` needs the lock of the instance's own domain, and the thread holds that of the
    // entry's. The two must be the same before the object is asked for.
    if (self && self->runtime.get() != &thread.runtime) throw ObjectDisposedException("The domain has been disposed.");
    const Sharing sharing = entry.name.starts_with("set_") ? kAssigned : Sharing::Shared;
    return CallWithValues(thread, method, self ? &self->Target() : nullptr, values, {dispatch, sharing});
  });
}

/// Calls a method of the library with the collection as its first argument.
Value CallForContents(const MethodInfo& accessor, void* instance, std::string_view name, std::vector<Value> arguments) {
  return InDomainOf(accessor.context, [&](Thread& thread) {
    auto& collection = *static_cast<Instance*>(instance);
    if (collection.runtime.get() != &thread.runtime) throw ObjectDisposedException("The domain has been disposed.");
    // The collection counts as an argument, so `Get` is looked up with one parameter and `Set`
    // with two.
    arguments.insert(arguments.begin(), thread.runtime.guests->InstanceOf(collection.Target()));
    Method& method = *thread.runtime.loader->Library("Border.Contents").FindMethod(name, arguments.size());
    return CallWithValues(thread, method, nullptr, arguments, {Dispatch::Direct, kAssigned});
  });
}

}  // namespace

void GetContents(const MethodInfo& getter, void* instance, void* const*, void* result) {
  new (result) Value(CallForContents(getter, instance, "Get", {}));
}

void SetContents(const MethodInfo& setter, void* instance, void* const* arguments, void* result) {
  new (result) Value(CallForContents(setter, instance, "Set", {*static_cast<const Value*>(arguments[0])}));
}

Value GetField(const FieldInfo& entry, const Value& instance) {
  return InDomainOf(entry.context, [&](Thread& thread) {
    Field& field = FieldBehind(entry);
    // Literals are answered before `PlaceOf`, which would look for storage that they don't have.
    if (field.definition->constant) return LiteralOf(thread, field);
    // Converting may run hot code, which may change the field.
    const uint32_t size = field.type->GetLayout().size;
    Scratch copy(thread, size);
    std::memcpy(copy.Place(), PlaceOf(thread, field, instance), size);
    return thread.runtime.border->ToValue(thread, *field.type, copy.Place());
  });
}

// The value is converted apart from the field, and copied there last: a conversion that throws
// leaves the field as it was, and the place is looked up only after any hot code that the
// conversion runs. An empty value stores the type's zero.
void SetField(const FieldInfo& entry, const Value& instance, const Value& value) {
  InDomainOf(entry.context, [&](Thread& thread) {
    Field& field = FieldBehind(entry);
    Scratch converted(thread, *field.type);
    if (value) thread.runtime.border->FromValue(thread, *field.type, value, converted.Place(), kAssigned);
    thread.runtime.heap->Copy(*field.type, PlaceOf(thread, field, instance), converted.Place());
    return Value();
  });
}

void CallVirtual(const MethodInfo& method, void* instance, void* const* arguments, void* result) {
  CallOn(method, instance, arguments, result, Dispatch::Virtual);
}

// Calls the very method of the entry, even where the object's class overrides it.
void CallDirect(const MethodInfo& method, void* instance, void* const* arguments, void* result) {
  CallOn(method, instance, arguments, result, Dispatch::Direct);
}

// `Run` finds the hot constructor by way of `MethodBehind` and hands it to `Instantiate`, which
// takes the same arguments as any other work.
void Construct(const MethodInfo& constructor, void*, void* const* arguments, void* result) {
  Run(constructor, arguments, result, &Instantiate);
}

void MakeZero(const MethodInfo& constructor, void*, void* const*, void* result) {
  new (result) Value(InDomainOf(constructor.context, [&](Thread& thread) {
    Class& type = OwnerOf(MemberAt(constructor.context));
    if (type.form == Class::Form::Array) {
      // One length of zero for each dimension: a rank of 2 gives lengths of 0 and 0.
      const std::vector<int32_t> lengths(type.rank);
      return thread.runtime.guests->InstanceOf(*thread.runtime.heap->NewArray(type, lengths));
    }
    Scratch zero(thread, type);
    return thread.runtime.border->ToValue(thread, type, zero.Place());
  }));
}

// Objects of two domains are never equal. Once their domain is disposed the answer is false
// without entering it, so then an instance doesn't even equal itself.
bool AreEqual(const void* a, const void* b) {
  const auto &one = *static_cast<const Instance*>(a), &other = *static_cast<const Instance*>(b);
  if (one.runtime != other.runtime || one.runtime->isDisposed) return false;
  return Visit(*one.runtime, [&](Thread& thread) {
    Method& equals = *thread.runtime.loader->Known().object.FindMethod("Equals", 1);
    return Invoke<int32_t>(thread, equals, &one.Target(), &other.Target()) != 0;
  });
}

Method& MethodBehind(Thread& thread, const MethodInfo& method) {
  Class* owner = thread.runtime.guests->ClassBehind(*method.declaringType);
  if (!owner) throw ArgumentException(fmt::format("'{}' is a method of another domain.", method.name));
  // An entry for the zero value shares the form of a constructor's, but no hot method stands
  // behind it, so its index must not be used to look one up.
  if (method.thunk == &MakeZero) throw ArgumentException("The zero value of a struct has no method.");
  return owner->MethodOf(owner->definition->methods[MemberAt(method.context).index]);
}

Value Instantiate(Thread& thread, Method& constructor, std::span<Value> arguments) {
  Class& type = *constructor.owner;
  // Tested before `Initialize`, so a refused attempt doesn't initialize the class.
  if (type.definition->isAbstract || type.form == Class::Form::Delegate)
    throw MissingMethodException(fmt::format("No object can be made of {}.", type.fullName));
  Initialize(thread, type);
  Object* made = thread.runtime.heap->New(type);
  // A constructor gives no result, so what counts is the object it worked on. For a struct that is
  // a box, and `CallWithValues` passes the inside of it as `this`.
  CallWithValues(thread, constructor, made, arguments, {Dispatch::Direct});
  return thread.runtime.guests->InstanceOf(*made);
}

}  // namespace Engine::Hot::Thunks
