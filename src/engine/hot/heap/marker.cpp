/*
 * Follows references from marked objects until nothing new turns up or the credit is spent. The
 * space holds the marks and the queue of objects to visit; Follow takes objects from it and marks
 * what their layouts name, which puts more into the queue. An array is parked in the marker and
 * goes through FollowSlice piece by piece, so that a long one can't hold up a step.
 */
#include "engine/hot/heap/marker.h"

namespace Engine::Hot {
namespace {

constexpr ptrdiff_t kObjectCost = 16, kReferenceCost = 8;
constexpr size_t kReferencesInSlice = 256;

/// The class of a reference need not have its layout.
size_t ReferencesIn(Class& type) { return type.kind == Kind::Object ? 1 : type.GetLayout().references.size(); }

}  // namespace

inline void Marker::MarkAt(const void* start, std::span<const uint32_t> offsets) {
  for (uint32_t offset : offsets)
    _space.Mark(*reinterpret_cast<void* const*>(static_cast<const std::byte*>(start) + offset));
}

size_t Marker::MarkValues(Class& type, const void* place, size_t count) {
  if (type.kind == Kind::Object) {
    for (Object* object : std::span(static_cast<Object* const*>(place), count)) _space.Mark(object);
    return count;
  }
  const Layout& layout = type.GetLayout();
  if (layout.references.empty()) return 0;
  for (size_t i = 0; i < count; ++i) MarkAt(static_cast<const std::byte*>(place) + i * layout.size, layout.references);
  return count * layout.references.size();
}

bool Marker::Follow(ptrdiff_t& credit) {
  ptrdiff_t left = credit;
  while (left > 0) {
    size_t references = 0;
    if (_array) {
      references = FollowSlice();
    } else {
      auto* object = static_cast<Object*>(_space.TakeMarked());
      if (!object) break;
      left -= kObjectCost;
      const Class* type = object->type;
      if (!type) continue;  // Statics.
      if (type->form == Class::Form::Array) {
        _array = static_cast<ArrayObject*>(object);
        _firstElement = 0;
        continue;
      }
      references = type->layout.objectReferences.size();
      MarkAt(object, type->layout.objectReferences);
    }
    left -= static_cast<ptrdiff_t>(references) * kReferenceCost;
  }
  credit = left;
  return IsDone();
}

size_t Marker::FollowSlice() {
  ArrayObject& array = *_array;
  Class& element = *array.type->element;
  const size_t references = ReferencesIn(element);
  const size_t first = _firstElement;
  // Elements without references leave nothing to do, so the array is done at once whatever its
  // length.
  const size_t rest = references ? array.length - first : 0;
  // Rounds up, so that an element with more than 256 references still makes progress: with 3
  // references each, a slice is 255 / 3 + 1 = 86 elements, or 258 references.
  const size_t count = rest * references <= kReferencesInSlice ? rest : (kReferencesInSlice - 1) / references + 1;
  if (count < rest) _firstElement += count;
  else _array = nullptr;
  return MarkValues(element, array.Data() + first * ElementSize(*array.type), count);
}

}  // namespace Engine::Hot
