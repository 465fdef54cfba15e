#include "engine/hot/heap/marker.h"

namespace Engine::Hot {
namespace {

constexpr ptrdiff_t kObjectCost = 16, kReferenceCost = 8;
constexpr size_t kReferencesInSlice = 256;

/// The class of a reference need not have its layout.
size_t ReferencesIn(Class& type) { return type.kind == Kind::Object ? 1 : type.GetLayout().references.size(); }

}  // namespace

void Marker::MarkAt(const void* start, std::span<const uint32_t> offsets) {
  for (uint32_t offset : offsets) Mark(*reinterpret_cast<void* const*>(static_cast<const std::byte*>(start) + offset));
}

size_t Marker::MarkValues(Class& type, const void* place, size_t count) {
  if (type.kind == Kind::Object) {
    for (const Object* object : std::span(static_cast<Object* const*>(place), count)) Mark(object);
    return count;
  }
  const Layout& layout = type.GetLayout();
  if (layout.references.empty()) return 0;
  for (size_t i = 0; i < count; ++i) MarkAt(static_cast<const std::byte*>(place) + i * layout.size, layout.references);
  return count * layout.references.size();
}

bool Marker::Follow(ptrdiff_t& credit) {
  ptrdiff_t left = credit;
  while (_count && left > 0) {
    const auto [object, firstElement] = _waiting[--_count];
    left -= kObjectCost;
    const Class* type = object->type;
    if (!type) continue;  // Statics.
    size_t references = type->layout.objectReferences.size();
    if (type->form == Class::Form::Array) references = FollowSlice(static_cast<ArrayObject&>(*object), firstElement);
    else MarkAt(object, type->layout.objectReferences);
    left -= static_cast<ptrdiff_t>(references) * kReferenceCost;
  }
  credit = left;
  return IsDone();
}

size_t Marker::FollowSlice(ArrayObject& array, size_t first) {
  Class& element = *array.type->element;
  const size_t references = ReferencesIn(element);
  if (references == 0) return 0;
  const size_t rest = array.length - first;
  const size_t count = rest * references <= kReferencesInSlice ? rest : (kReferencesInSlice - 1) / references + 1;
  if (count < rest) _waiting[_count++] = {&array, first + count};
  return MarkValues(element, array.Data() + first * ElementSize(*array.type), count);
}

}  // namespace Engine::Hot
