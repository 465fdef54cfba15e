/*
 * Works out where fields lie and how much room values, objects and static blocks take, on first
 * request, and keeps the result in the class. GetLayout places the instance fields and leaves the
 * static ones without a type; Fields then places those in a block of their own, and Statics takes
 * memory for that block from the heap. Statics calls Fields and Fields calls GetLayout, so callers
 * may start with any of them.
 */
#include <algorithm>

#include "engine/hot/runtime.h"
#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Form = Class::Form;

constexpr uint32_t kLargestValue = 4 << 20;
constexpr uint32_t kLargestStatics = 64 << 20;

uint32_t SizeOf(Kind kind) {
  switch (kind) {
    case Kind::Void: return 0;
    case Kind::Int8:
    case Kind::UInt8: return 1;
    case Kind::Int16:
    case Kind::UInt16: return 2;
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Float: return 4;
    default: return 8;
  }
}

// Rounds up in 64 bits, so that an offset near the top of 32 bits doesn't wrap before Extend
// compares it with the limit. 13 with alignment 8 gives 20 / 8 * 8 = 16, and 16 stays 16. The
// alignment mustn't be 0.
uint64_t Aligned(uint64_t offset, uint32_t alignment) { return (offset + alignment - 1) / alignment * alignment; }

/// A field needs to know nothing of the class that it refers to.
const Layout& LayoutInField(Class& type) {
  // The string class stands for all reference types, as a field of any of them is one 8-byte
  // reference. Asking the class itself would go in a circle for a list node with a field of its
  // own type.
  return (type.kind == Kind::Object ? type.loader->Known().string : type).GetLayout();
}

/// Lays fields one after the other, or where they ask to be.
class Packer {
 public:
  Packer(Class& owner, uint32_t limit) : _owner(owner), _limit(limit) { packed.isPlain = true; }

  Field Add(const Cil::FieldDef& field) {
    Class& type = ResolvePart(_owner, *field.type, field.name);
    RequireStorable(type);
    if (field.constant || !IsInHeap(field)) return {&field, &_owner, &type};

    const Layout& value = LayoutInField(type);
    // An explicit offset ignores what is packed already, so such fields may overlap. Without one,
    // a 4-byte field after a 1-byte one moves from 1 to 4, and the size becomes 8.
    const uint64_t offset = field.offset && !field.isStatic ? *field.offset : Aligned(packed.size, value.alignment);
    if (offset % value.alignment != 0)
      Refuse(
          _owner.fullName, "has the field {} at {}, which is no multiple of {}", field.name, offset, value.alignment);
    // Must come before the casts below: an end within the limit means that the offset fits 32
    // bits.
    Extend(offset + value.size);
    packed.alignment = std::max(packed.alignment, value.alignment);
    packed.isPlain &= value.isPlain && IsOpenToGuests(field);
    // The references of a nested struct are copied into its holder, so two fields with 100 each
    // make 200 here. That growth is charged before it happens.
    _owner.loader->Charge(value.references.size() * sizeof(uint32_t));
    for (uint32_t reference : value.references) packed.references.push_back(static_cast<uint32_t>(offset) + reference);
    containment = std::max(containment, Loaded(type).containment);
    return {&field, &_owner, &type, static_cast<uint32_t>(offset)};
  }

  void Extend(uint64_t end) {
    if (end > _limit) Refuse(_owner.fullName, "is too large: it takes more than {} bytes", _limit);
    packed.size = std::max(packed.size, static_cast<uint32_t>(end));
  }

  Layout packed;
  int containment = 0;

 private:
  bool IsOpenToGuests(const Cil::FieldDef& field) const {
    return _owner.origin == Origin::Guest || (field.access == Cil::Access::Public && _owner.IsVisible());
  }
  bool IsInHeap(const Cil::FieldDef& field) const {
    return _owner.origin != Origin::Host || !field.host || (!field.isStatic && _owner.IsValueType());
  }

  Class& _owner;
  uint32_t _limit;
};

/// Gives all fields, the static ones still empty.
std::vector<Field> PackInstanceFields(Class& type, Packer& packer) {
  std::vector<Field> fields;
  bool overlaps = false;
  for (const Cil::FieldDef& field : type.definition->fields) {
    // Static fields keep their place, with a null type, so that an index into definition->fields
    // fits this list too. FieldAt counts on that.
    fields.push_back(field.isStatic ? Field{&field, &type, nullptr} : packer.Add(field));
    overlaps |= !field.isStatic && field.offset;
  }
  // Asked after the loop, since any later field can still take isPlain away.
  if (overlaps && type.origin == Origin::Guest && !(type.form == Form::Struct && packer.packed.isPlain))
    Refuse(type.fullName, "has an explicit layout, which only structs of plain numbers may have");
  return fields;
}

Layout ScalarLayout(const Class& type) {
  Layout layout;
  layout.size = SizeOf(type.kind);
  layout.alignment = std::max(layout.size, 1u);
  layout.isPlain = type.IsValueType();
  if (type.kind == Kind::Object) layout.references = {0};
  return layout;
}

Layout ValueLayout(LoadedClass& type, std::vector<Field>& fields) {
  Packer packer(type, kLargestValue);
  fields = PackInstanceFields(type, packer);
  // Even an empty struct takes 1 byte. The rounding comes last and keeps neighbours in a row
  // aligned: an int32 and an int8 take 5 bytes, which become 8.
  packer.Extend(std::max(type.definition->size, 1u));
  packer.Extend(Aligned(packer.packed.size, packer.packed.alignment));
  if (packer.containment >= kDeepestNesting) Refuse(type.fullName, "is nested too deeply");
  type.containment = packer.containment + 1;

  Layout layout = type.kind == Kind::Struct ? std::move(packer.packed) : ScalarLayout(type);
  layout.objectSize = sizeof(Object) + InSlots(layout.size);
  for (uint32_t reference : layout.references) layout.objectReferences.push_back(sizeof(Object) + reference);
  return layout;
}

Layout ObjectLayout(Class& type, std::vector<Field>& fields) {
  Packer packer(type, kLargestValue);
  packer.Extend(type.form == Form::String ? sizeof(StringObject) : sizeof(Object));
  bool holdsProxy = false;
  if (Class* base = type.Base()) {
    // The base's part comes first, so an offset found in the base holds for derived objects too.
    // This call also fills base->layout, which the lines below read directly.
    packer.Extend(base->GetLayout().objectSize);
    // Errors have the library's fields there.
    holdsProxy = base->layout.holdsProxy || (type.origin == Origin::Host && !base->Base());
    if (holdsProxy) packer.Extend(sizeof(HostObject));
    type.loader->Charge(base->layout.objectReferences.size() * sizeof(uint32_t));
    packer.packed.references = base->layout.objectReferences;
  }
  if (type.form == Form::Array) packer.Extend(sizeof(ArrayObject) + type.rank * sizeof(int32_t));
  else fields = PackInstanceFields(type, packer);

  Layout layout = ScalarLayout(type);
  layout.objectSize = InSlots(packer.packed.size);
  layout.objectReferences = std::move(packer.packed.references);
  layout.holdsProxy = holdsProxy;
  return layout;
}

}  // namespace

const Layout& Class::GetLayout() {
  LoadedClass& self = Loaded(*this);
  if (self.hasLayout) return layout;
  if (form == Form::Open) Refuse(fullName, "needs its type arguments");
  const Nested nested(*this);
  std::vector<Field> fields;
  layout = IsValueType()          ? ValueLayout(self, fields)
           : kind == Kind::Object ? ObjectLayout(*this, fields)
                                  : ScalarLayout(*this);
  self.fields = std::move(fields);
  // Set last, so that after an exception the next call starts over instead of using an unfinished
  // layout.
  self.hasLayout = true;
  return layout;
}

std::span<Field> Class::Fields() {
  LoadedClass& self = Loaded(*this);
  if (!self.hasFields) {
    // Static fields come apart from the layout: a struct may well have one of its own type.
    GetLayout();
    Packer packer(*this, kLargestStatics);
    for (Field& field : self.fields) {
      try {
        if (field.definition->isStatic) field = packer.Add(*field.definition);
      } catch (const TypeLoadException&) {
        // Compilers keep lambdas in static fields: one of a type that we lack mustn't take the others along.
      }
    }
    self.staticLayout = std::move(packer.packed);
    self.hasFields = true;
  }
  return self.fields;
}

// Raises the error that Fields kept back, for this one field. With static structs of 4 MiB, 16
// fill the 64 MiB exactly; the 17th loads without complaint in a fresh Packer and so reaches the
// last line.
Field& Class::FieldAt(size_t index) {
  Field& field = Fields()[index];
  if (field.type) return field;
  // If it doesn't fail again by itself, it was one too many.
  Packer(*this, kLargestStatics).Add(*field.definition);
  Refuse(fullName, "has no room for the static field {}", field.definition->name);
}

std::byte* Class::Statics() {
  LoadedClass& self = Loaded(*this);
  if (!self.statics) {
    Fields();
    const Layout& block = self.staticLayout;
    self.statics = loader->Inside().runtime.heap->NewStatics(InSlots(std::max(block.size, 1u)), block.references);
  }
  return self.statics;
}

}  // namespace Engine::Hot
