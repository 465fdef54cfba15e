/*
 * Gives hot code what `System.Object` and `RuntimeHelpers` need from the runtime itself: type
 * objects, shallow copies, identity hashes, array contents taken from a field's data, and class
 * constructors run on request. Each function is wrapped by `Native` and bound to its name in the
 * tables at the end. They keep no state between calls.
 */
#include <algorithm>
#include <cstring>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

Object* GetType(Thread& thread, Object* self) {
  return self->type->typeObject ? self->type->typeObject : TypeObjectOf(thread.runtime, *self->type);
}

Object* MemberwiseClone(Thread& thread, Object* self) {
  auto liesInHost = [](const Class* type) { return type->origin == Origin::Host && type->form == Class::Form::Class; };
  // One host class among the ancestors is enough to refuse, so this also stops a guest class that
  // derives from one.
  if (std::ranges::any_of(self->type->ancestors, liesInHost))
    throw NotSupportedException(fmt::format("A {} lies in the host and can't be cloned.", self->type->fullName));
  return thread.runtime.heap->Clone(*self);
}

/// Objects never move. The product spreads their addresses, and its upper half doesn't give them away.
int32_t IdentityHash(Object* object) {
  // The product is taken before the shift, which leaves 31 bits, so the hash is never negative.
  return static_cast<int32_t>(reinterpret_cast<uintptr_t>(object) * 0x9E3779B97F4A7C15 >> 33);
}

void InitializeArray(ArrayObject* array, Field* field) {
  if (!array) throw ArgumentNullException("array");
  Class& element = *array->type->element;
  if (!field || !element.IsValueType() || element.kind == Kind::Struct)
    throw ArgumentException("Only an array of numbers can be filled from a field.");
  // Multiplied as `size_t`, since a product of 32 bits could wrap and pass the checks below.
  const size_t size = size_t{element.GetLayout().size} * array->length;
  const std::string_view data = field->definition->data;
  if (size > data.size() || size > field->type->GetLayout().size)
    throw ArgumentException("The field has less data than the array.");
  if (size != 0) std::memcpy(array->Data(), data.data(), size);
}

void RunClassConstructor(Thread& thread, Class* type) {
  if (!type) throw ArgumentException("The handle is not valid.", "type");
  if (type->form != Class::Form::Open) Initialize(thread, *type);
}

const Natives objects("System.Object", {{"GetType", Native<GetType>}, {"MemberwiseClone", Native<MemberwiseClone>}});
const Natives helpers("System.Runtime.CompilerServices.RuntimeHelpers",
                      {{"GetHashCode", Native<IdentityHash>},
                       {"InitializeArray", Native<InitializeArray>},
                       {"RunClassConstructor", Native<RunClassConstructor>}});

}  // namespace
}  // namespace Engine::Hot
