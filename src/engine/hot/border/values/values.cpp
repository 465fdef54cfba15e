#include "engine/hot/border/crossing.h"
#include "engine/hot/natives/decimal.h"

/// Which way a value takes across the border, and the ways of those that are no containers, delegates or tasks.
namespace Engine::Hot {
namespace {

using Form = Class::Form;

/// Containers may hold themselves.
class Nesting {
 public:
  Nesting() {
    if (_depth == kDeepest)
      throw NotSupportedException("The value holds itself, or is nested too deeply to be copied.");
    ++_depth;
  }
  Nesting(const Nesting&) = delete;
  ~Nesting() { --_depth; }

 private:
  static constexpr int kDeepest = 100;
  static inline thread_local int _depth = 0;
};

const std::byte* At(const void* place, const Field& field) {
  return static_cast<const std::byte*>(place) + field.offset;
}

/// Calls `visit(field, entry)` for the fields that hot code has of a struct that isn't plain.
template <class Visit>
void ForEachMirrored(Class& type, const Visit& visit) {
  for (const Field& field : type.Fields()) {
    auto* entry = static_cast<const FieldInfo*>(static_cast<const MemberInfo*>(field.definition->host));
    if (entry && !entry->isStatic) visit(field, *entry);
  }
}

Value ExportStruct(Thread& thread, Class& type, const TypeInfo& entry, const void* place) {
  Object* rest = *reinterpret_cast<Object* const*>(At(place, type.Fields().back()));
  const Proxy* original = rest ? Proxy::Of(*thread.runtime.heap, *rest) : nullptr;
  const bool hasOriginal = original && original->value.Type() == &entry;
  if (!entry.value || !(hasOriginal || entry.value->construct))
    throw NotSupportedException(fmt::format("Only the host can make a {}.", entry.FullName()));
  Value copy = hasOriginal ? Loaded(*entry.value, original->instance) : entry.Create();
  ForEachMirrored(type, [&](const Field& field, const FieldInfo& to) {
    if (to.isReadOnly || !to.storage->store) return;
    const Value value = thread.runtime.border->ToValue(thread, *field.type, At(place, field), to.storage);
    const TypeKind kind = to.storage->type->kind;
    const bool cannotBeNone =
        IsByValue(*to.storage) && (kind == TypeKind::Class || kind == TypeKind::List || kind == TypeKind::Dictionary);
    if (value || !cannotBeNone) to.storage->store(to.address(copy.Instance()), value);
  });
  return copy;
}

void ImportStruct(Thread& thread, Class& type, const Value& value, std::byte* place, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  const Value copy = sharing == Sharing::Given ? value : Loaded(*value.Type()->value, value.Instance());
  Object& rest = *runtime.heap->New(runtime.loader->Known().object);
  runtime.heap->Attach(rest, std::make_shared<Proxy>(copy));
  WriteSlot(place + type.Fields().back().offset, &rest);
  ForEachMirrored(type, [&](const Field& field, const FieldInfo& from) {
    const Sharing whole = from.isReadOnly ? Sharing::Shared : sharing;  // `ExportStruct` needs what hot code can't give
    const Value unpacked = Unpacked(*from.storage, from.address(copy.Instance()), whole);
    Import(thread, *field.type, unpacked, place + field.offset, SharingOf(*from.storage, unpacked, whole));
  });
}

Value ExportBits(const TypeInfo& entry, Class& type, const void* place) {
  if (entry.kind == TypeKind::Bool) return *static_cast<const uint8_t*>(place) != 0;
  if (entry.kind == TypeKind::Struct) return Loaded(*entry.value, place);
  Value value;
  value.SetBits(entry, place, type.GetLayout().size);
  return value;
}

/// Null for the value types that only hot code has, and that the host takes in a box.
const TypeInfo* EntryOfValueType(Border& border, Class& type) {
  return type.form == Form::Enum ? &border.TypeOf(type) : border.EntryOf(type);
}

Value ExportValueType(Thread& thread, Class& type, const TypeInfo& entry, const void* place) {
  if (IsPlain(entry)) return ExportBits(entry, type, place);
  if (entry.kind == TypeKind::Decimal) return Decimal(*static_cast<const DecimalValue*>(place));
  if (entry.kind == TypeKind::DateTime) {
    const auto ticks = Invoke<int64_t>(thread, *type.FindMethod("get_Ticks", 0), place);
    return DateTime(
        ticks, static_cast<DateTime::Kind>(Invoke<int32_t>(thread, *type.FindMethod("get_Kind", 0), place)));
  }
  return type.origin == Origin::Host ? ExportStruct(thread, type, entry, place) : ExportToken(thread, place);
}

/// `place` is zero, and in a box or on the stack.
void ImportValueType(Thread& thread, Class& type, const Value& value, std::byte* place, Sharing sharing) {
  const TypeInfo& entry = *value.Type();
  if (IsPlain(entry)) {
    std::memcpy(place, value.Instance(), type.GetLayout().size);
  } else if (entry.kind == TypeKind::Decimal) {
    new (place) DecimalValue(value.As<Decimal>());
  } else if (entry.kind == TypeKind::DateTime) {
    const auto time = value.As<DateTime>();
    Invoke(thread, *type.FindMethod(".ctor", 2), place, time.Ticks(), static_cast<int32_t>(time.GetKind()));
  } else if (type.origin == Origin::Host) {
    ImportStruct(thread, type, value, place, sharing);
  } else {
    ImportToken(thread, value, place);
  }
}

/// Objects of the class library that the host has its own kind of.
std::optional<Value> ExportStandard(Thread& thread, Object& object, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  Class& type = *object.type;
  const KnownClasses& known = runtime.loader->Known();
  if (known.exception.Accepts(type)) return runtime.border->ToHost(thread, object);
  if (known.type.Accepts(type)) return &runtime.border->TypeOf(*ClassOf(&object));
  const bool isCopied = wanted && IsByValue(*wanted) && wanted->type->kind == TypeKind::List && wanted->type->container;
  if (isCopied && !StandardBase(type, "System.Collections.Generic.List`1"))
    return ExportSequence(thread, object, *wanted->type);
  if (type.form == Form::Array && type.rank == 0) return ExportArray(thread, static_cast<ArrayObject&>(object), wanted);
  if (type.form == Form::Delegate) {
    const TypeInfo* entry = wanted && wanted->type->delegate ? wanted->type : runtime.border->EntryOf(type);
    if (entry) return ExportDelegate(thread, static_cast<DelegateObject&>(object), *entry);
  }
  for (std::string_view name : {"System.Collections.Generic.List`1", "System.Collections.Generic.Dictionary`2"}) {
    if (Class* standard = StandardBase(type, name)) return ExportCollection(thread, object, *standard, wanted);
  }
  if (StandardBase(type, "System.Threading.Tasks.Task")) return ExportTask(thread, object, wanted);
  return ExportStream(runtime, object, wanted);
}

Value ExportObject(Thread& thread, Object* object, const Storage* wanted) {
  if (!object) return {};
  Runtime& runtime = thread.runtime;
  Class& type = *object->type;
  if (type.form == Form::String) return ToText(static_cast<StringObject*>(object));

  const Rooted rooted(thread, object);
  const Nesting nesting;
  if (type.IsValueType()) {
    if (const TypeInfo* entry = EntryOfValueType(*runtime.border, type))
      return ExportValueType(thread, type, *entry, object->Boxed());
  } else if (type.origin == Origin::Guest && wanted && wanted->type->IsInterface()) {
    // Whatever it derives from, it is wanted for what it implements.
  } else if (std::optional<Value> standard = ExportStandard(thread, *object, wanted)) {
    return std::move(*standard);
  }
  if (const Proxy* proxy = Proxy::Of(*runtime.heap, *object)) return proxy->IsDestroyed() ? Value() : proxy->value;
  return runtime.guests->HostSide(*object, TakesAnything(wanted) ? nullptr : wanted->type);
}

bool LiesInValue(const TypeInfo& type) { return type.IsEnum() || (type.IsValueType() && type.native); }

Object* ImportObject(Thread& thread, const Value& value, Class& wanted, Sharing sharing) {
  if (!value) return nullptr;
  Runtime& runtime = thread.runtime;
  const TypeInfo& entry = *value.Type();
  if (entry.kind == TypeKind::Text) return ToString(*runtime.heap, value.HeldText());
  if (Object* own = runtime.guests->Behind(value)) return own;

  const Nesting nesting;
  if (entry.container) return ImportContainer(thread, value, wanted, sharing);
  if (entry.delegate) return ImportDelegate(thread, value);
  if (entry.task) return ImportTask(thread, value);
  if (entry.kind == TypeKind::Type) return TypeObjectOf(runtime, runtime.border->ClassOf(*value.As<const TypeInfo*>()));
  if (LiesInValue(entry)) {
    const Rooted box(thread, runtime.heap->New(runtime.border->ClassOf(entry)));
    ImportValueType(thread, *box->type, value, box->Boxed(), sharing);
    return box.Get();
  }
  if (entry.native && value.Is<ErrorPtr>()) return runtime.border->ToHot(thread, value.As<ErrorPtr>());
  Object* stream = entry.native ? ImportStream(runtime, value) : nullptr;
  return stream ? stream : ProxyFor(runtime, value);
}

/// `place` is zero, and on the stack.
void ImportToStack(Thread& thread, Class& type, const Value& value, void* place, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  if (type.IsValueType() && value && LiesInValue(*value.Type()) && &runtime.border->ClassOf(*value.Type()) == &type)
    return ImportValueType(thread, type, value, static_cast<std::byte*>(place), sharing);
  if (type.form == Form::Enum && type.origin == Origin::Guest && value.Is<int32_t>()) {
    // The host may give any of these as a 32-bit integer.
    const int64_t number = value.As<int32_t>();
    std::memcpy(place, &number, type.GetLayout().size);
    return;
  }
  Object* object = ImportObject(thread, value, type, sharing);
  if (type.IsValueType()) return runtime.heap->Unbox(type, object, place);
  if (object && !type.Accepts(*object->type)) {
    throw InvalidCastException(
        fmt::format("Unable to cast object of type '{}' to type '{}'.", object->type->fullName, type.fullName));
  }
  WriteSlot(place, object);
}

}  // namespace

Object* ProxyFor(Runtime& runtime, const Value& value, Class* type) {
  const auto* engineObject =
      static_cast<Engine::Object*>(value.Type()->Cast(value.Instance(), TypeOf<Engine::Object>()));
  if (engineObject && engineObject->IsDestroyed()) return nullptr;
  Proxies& proxies = runtime.Part<Proxies>();
  Object* known = proxies.Find(value.Instance(), [&](Proxy& proxy, Object&) {
    if (proxy.value != value) return false;
    if (!engineObject && proxy.value.Shared().use_count() == 0) proxy.value = value;  // it was only lent before
    return true;
  });
  if (known) return known;
  Class& own = type ? *type : runtime.border->ClassOf(*value.Type());
  // Its namesake in the library has data of its own, which would all be zero.
  if (!type && own.origin == Origin::Library)
    throw NotSupportedException(fmt::format("Hot code can't take the host's {}.", own.fullName));
  Object* made = runtime.heap->New(own);
  proxies.Attach(*made, value, value.Instance());
  return made;
}

Value Loaded(const Storage& storage, const void* slot) {
  if (!storage.load) throw NotSupportedException(fmt::format("A {} can't be copied.", storage.type->FullName()));
  Value value;
  storage.load(slot, value);
  return value;
}

Value Unpacked(const Storage& storage, void* slot, Sharing whole) {
  Value value = Loaded(storage, slot);
  if (whole == Sharing::Given && !storage.isTrivial && storage.construct && storage.store) {
    storage.destroy(slot);
    storage.construct(slot);
  }
  return value;
}

void Import(Thread& thread, Class& type, const Value& value, void* place, Sharing sharing) {
  const Scratch imported(thread, type);
  ImportToStack(thread, type, value, imported.Place(), sharing);
  thread.runtime.heap->Copy(type, place, imported.Place());
}

void ImportResult(Thread& thread, Class& type, const Value& value, void* result, Sharing sharing) {
  const Scratch imported(thread, type);
  // Where the host says that there is none, a generic method gives the zero of its type.
  if (value) ImportToStack(thread, type, value, imported.Place(), sharing);
  std::memcpy(result, imported.Place(), type.GetLayout().size);
  Widen(type.kind, result);
}

Value Border::ToValue(Thread& thread, Class& type, const void* place, const Storage* wanted) {
  if (type.kind == Kind::Object) {
    Object* object = *static_cast<Object* const*>(place);
    // Most are plain proxies, whose classes derive from nothing of the library's.
    if (object && object->type->layout.holdsProxy) {
      if (const Proxy* proxy = static_cast<HostObject*>(object)->proxy)
        return proxy->IsDestroyed() ? Value() : proxy->value;
    }
    return ExportObject(thread, object, wanted);
  }
  if (!type.IsValueType()) throw NotSupportedException(fmt::format("The host can't take a {}.", type.fullName));
  const TypeInfo* entry = type.form == Form::Nullable ? nullptr : EntryOfValueType(*this, type);
  if (entry) return ExportValueType(thread, type, *entry, place);
  return ExportObject(thread, thread.runtime.heap->Box(type, place), wanted);
}

void Border::FromValue(Thread& thread, Class& type, const Value& value, void* place, Sharing sharing) {
  const Scratch imported(thread, type);
  ImportToStack(thread, type, value, imported.Place(), sharing);
  std::memcpy(place, imported.Place(), type.GetLayout().size);
}

}  // namespace Engine::Hot
