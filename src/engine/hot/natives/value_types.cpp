#include <bit>
#include <cmath>
#include <cstring>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

template <class T>
T Read(const std::byte* place) {
  T value;
  std::memcpy(&value, place, sizeof value);
  return value;
}

/// Equality and hashes of structs that say nothing about them: field by field, and without a box unless a field's own
/// type has a method for it.
class FieldWise {
 public:
  explicit FieldWise(Runtime& runtime)
      : _heap(*runtime.heap),
        _equals(*runtime.loader->Known().object.FindMethod("Equals", 1)),
        _hash(*runtime.loader->Known().object.FindMethod("GetHashCode", 0)) {}

  bool AreFieldsEqual(Thread& thread, Class& type, const std::byte* a, const std::byte* b) {
    for (const Field& field : type.Fields()) {
      if (field.definition->isStatic) continue;
      if (Overlaps(field)) return std::memcmp(a, b, type.layout.size) == 0;
      if (!AreEqual(thread, *field.type, a + field.offset, b + field.offset)) return false;
    }
    return true;
  }

  uint64_t HashFields(Thread& thread, Class& type, const std::byte* value) {
    uint64_t hash = 0;
    for (const Field& field : type.Fields()) {
      if (field.definition->isStatic) continue;
      if (Overlaps(field))
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(value), type.layout.size});
      hash = (std::rotl(hash, 27) ^ Hash(thread, *field.type, value + field.offset)) * 0x9E3779B97F4A7C15;
    }
    return hash;
  }

 private:
  static bool Overlaps(const Field& field) { return field.definition->offset && field.owner->origin == Origin::Guest; }
  static bool Inherits(Class& type, Method& method) { return type.Implementation(method)->owner != &type; }

  static double RealAt(Kind kind, const std::byte* place) {
    return kind == Kind::Float ? Read<float>(place) : Read<double>(place);
  }

  bool AreEqual(Thread& thread, Class& type, const std::byte* a, const std::byte* b) {
    if (type.kind == Kind::Float || type.kind == Kind::Double) {
      const double x = RealAt(type.kind, a), y = RealAt(type.kind, b);
      return x == y || (std::isnan(x) && std::isnan(y));
    }
    if (type.kind < Kind::Float) return std::memcmp(a, b, type.layout.size) == 0;
    if (type.kind == Kind::Struct && Inherits(type, _equals)) return AreFieldsEqual(thread, type, a, b);
    Object *x = _heap.Box(type, a), *y = _heap.Box(type, b);
    return x == y || (x && y && Invoke<bool>(thread, _equals, x, y));
  }

  uint64_t Hash(Thread& thread, Class& type, const std::byte* value) {
    if (type.kind == Kind::Float || type.kind == Kind::Double) {
      const double real = RealAt(type.kind, value);
      return real == 0 || std::isnan(real) ? 0 : std::bit_cast<uint64_t>(real);
    }
    if (type.kind < Kind::Float) {
      uint64_t bits = 0;
      std::memcpy(&bits, value, type.layout.size);
      return bits;
    }
    if (type.kind == Kind::Struct && Inherits(type, _hash)) return HashFields(thread, type, value);
    Object* object = _heap.Box(type, value);
    return object ? Invoke<uint32_t>(thread, _hash, object) : 0;
  }

  Heap& _heap;
  Method& _equals;
  Method& _hash;
};

FieldWise& FieldWiseOf(Thread& thread, Method& method) {
  if (!method.nativeContext) method.nativeContext = &thread.runtime.Part<FieldWise>();
  return *static_cast<FieldWise*>(method.nativeContext);
}

bool Equals(Thread& thread, Method& method, Object* self, Object* other) {
  return other && other->type == self->type &&
         FieldWiseOf(thread, method).AreFieldsEqual(thread, *self->type, self->Boxed(), other->Boxed());
}

int32_t GetHashCode(Thread& thread, Method& method, Object* self) {
  return static_cast<int32_t>(FieldWiseOf(thread, method).HashFields(thread, *self->type, self->Boxed()) >> 32);
}

StringObject* TextOfHost(Thread& thread, Object* self) {
  Class& type = *self->type;
  if (type.origin != Origin::Host) return nullptr;
  return ToString(*thread.runtime.heap, thread.runtime.border->ToValue(thread, type, self->Boxed()).ToText());
}

/// The bits of a boxed integer or enumeration, with the sign extended.
int64_t BitsOf(Object* box) {
  switch (box->type->kind) {
    case Kind::Int8: return *box->Boxed<int8_t>();
    case Kind::UInt8: return *box->Boxed<uint8_t>();
    case Kind::Int16: return *box->Boxed<int16_t>();
    case Kind::UInt16: return *box->Boxed<uint16_t>();
    case Kind::Int32: return *box->Boxed<int32_t>();
    case Kind::UInt32: return *box->Boxed<uint32_t>();
    case Kind::Int64:
    case Kind::UInt64: return *box->Boxed<int64_t>();
    default: throw InvalidCastException();
  }
}

Object* BoxOf(Thread& thread, Object* numberType, int64_t bits) {
  Class& type = *ClassOf(numberType);
  if (!type.IsValueType() || type.kind == Kind::Struct) throw InvalidCastException();
  return thread.runtime.heap->Box(type, &bits);
}

const Natives values(
    "System.ValueType",
    {{"Equals", Native<Equals>}, {"GetHashCode", Native<GetHashCode>}, {"TextOfHost", Native<TextOfHost>}});
const Natives enums("System.Enum", {{"BitsOf", Native<BitsOf>}, {"BoxOf", Native<BoxOf>}});

}  // namespace
}  // namespace Engine::Hot
