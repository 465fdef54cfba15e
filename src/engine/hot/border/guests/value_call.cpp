/*
 * Calls a hot method with the host's `Value`s. `Callee` picks the method that really runs, then
 * each argument is converted into its slot of the call, or into scratch memory when the parameter
 * is a reference. After the run the result is converted first, and then what the method left
 * behind its references replaces the caller's arguments.
 */
#include "engine/hot/border/guests/value_call.h"

#include "engine/core/console.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

// The object is checked against the method's class before its implementation is looked up, as that
// makes sense only for a class that has the method.
Method& Callee(Method& method, Object* self, Dispatch dispatch) {
  if (method.IsStatic()) return method;
  if (!self) throw NullReferenceException();
  if (!method.owner->Accepts(*self->type))
    throw InvalidCastException(fmt::format("{} has no method {}.", self->type->fullName, method.FullName()));
  return dispatch == Dispatch::Virtual && method.definition->isVirtual ? *self->type->Implementation(method) : method;
}

uint32_t SlotsFor(Class& type) { return InSlots(type.GetLayout().size); }

}  // namespace

Value CallWithValues(Thread& thread, Method& declared, Object* self, std::span<Value> arguments, CallOptions options) {
  Border& border = *thread.runtime.border;
  Method& method = Callee(declared, self, options.dispatch);
  const Signature& signature = method.GetSignature();
  // The signature of an instance method lists `this` first, which the caller's arguments don't
  // include.
  const size_t first = declared.IsStatic() ? 0 : 1;
  const auto parameters = std::span(signature.parameters).subspan(first);
  if (arguments.size() != parameters.size()) throw ArgumentException("Parameter count mismatch.");

  // The method may overwrite its arguments, so what is needed after it lies below them.
  uint32_t size = kSlot;
  // One slot for `self`, then each reference's value in whole slots. With two references, the
  // first value starts at `kSlot`, and the second behind the slots of the first.
  for (const Parameter& parameter : parameters) {
    if (parameter.type->kind == Kind::Pointer) size += SlotsFor(*parameter.type->element);
  }
  Scratch scratch(thread, size);
  auto* kept = static_cast<std::byte*>(scratch.Place());
  WriteSlot(kept, self);

  Call call(thread, method);
  // The class of the method found decides, not that of the declared one. For a boxed struct, its
  // own `ToString` takes the address inside the box, while one inherited from a class takes the
  // box itself.
  if (first) WriteSlot(call.Argument(0), method.owner->IsValueType() ? self->Boxed<void>() : self);
  for (uint32_t i = 0, offset = kSlot; i < parameters.size(); ++i) {
    Class& type = *parameters[i].type;
    void* slot = call.Argument(first + i);
    if (type.kind == Kind::Pointer) {
      WriteSlot(slot, kept + offset);
      // An empty value is left out, so the reference starts at zero. That allows for parameters
      // that the method only writes to.
      if (arguments[i]) border.FromValue(thread, *type.element, arguments[i], kept + offset);
      offset += SlotsFor(*type.element);
    } else {
      border.FromValue(thread, type, arguments[i], slot, options.sharing);
      Widen(type.kind, slot);
    }
  }

  void* result = call.Run();
  Value given;
  if (signature.result->kind == Kind::Pointer) {
    // A reference that is null gives an empty `Value`.
    if (void* target = *static_cast<void**>(result)) given = border.ToValue(thread, *signature.result->element, target);
  } else if (signature.result->kind != Kind::Void) {
    given = border.ToValue(thread, *signature.result, result, options.result);
  }
  // Has to step through the same offsets as the loop before the call, or values are read from the
  // wrong places.
  for (uint32_t i = 0, offset = kSlot; i < parameters.size(); ++i) {
    if (parameters[i].type->kind != Kind::Pointer) continue;
    arguments[i] = border.ToValue(thread, *parameters[i].type->element, kept + offset);
    offset += SlotsFor(*parameters[i].type->element);
  }
  return given;
}

Value WarnOfDisposed(std::string_view method) {
  Console::Warning(fmt::format("{} isn't called: its domain has been disposed.", method));
  return {};
}

}  // namespace Engine::Hot
