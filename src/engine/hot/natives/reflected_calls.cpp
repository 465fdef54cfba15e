#include <algorithm>

#include "engine/hot/border/scratch.h"
#include "engine/hot/natives/natives.h"

/// Calls, fields and delegates by reflection. The library decides which members a guest gets to see, and converts the
/// values; that they fit their places is checked here, last.
namespace Engine::Hot {
namespace {

using ClassForm = Class::Form;

Method* MethodOf(Object* owner, const Cil::MethodDef* definition, ArrayObject* typeArguments) {
  return &ClassOf(owner)->MethodOf(*definition, ClassesOf(*typeArguments));
}

/// Gives the definition, and the rest to variables of the caller.
const Cil::MethodDef* PartsOf(Thread& thread, Method* method, Object** owner, ArrayObject** typeArguments) {
  *owner = TypeObjectOf(thread.runtime, *method->owner);
  *typeArguments = TypeObjectsOf(thread.runtime, method->arguments);
  return method->definition;
}

/// Null is the zero of any type. For a `ref`, an array of one element holds the variable.
void Pass(Heap& heap, Class& type, Object* value, void* slot) {
  if (type.form == ClassForm::Reference) {
    auto* cell = static_cast<ArrayObject*>(value);
    if (!value || value->type != &type.loader->ArrayOf(*type.element) || cell->length != 1)
      throw InvalidCastException();
    WriteSlot(slot, cell->Data());
  } else if (value) {
    heap.Unbox(type, value, slot);
    Widen(type.kind, slot);
  }
}

Object* BoxResult(Heap& heap, Class& type, const void* result) {
  if (type.form == ClassForm::Reference) {
    const void* target = *static_cast<void* const*>(result);
    if (!target) throw NullReferenceException();
    return heap.Box(*type.element, target);
  }
  return type.kind == Kind::Void ? nullptr : heap.Box(type, result);
}

/// Runs exactly this method. `first` goes before the arguments where the method takes one more.
Object* Run(Thread& thread, Method& method, Object* first, std::span<Object* const> arguments) {
  Heap& heap = *thread.runtime.heap;
  const Signature& signature = method.GetSignature();
  const size_t skipped = signature.parameters.size() - arguments.size();
  if (skipped > 1) throw ArgumentException("Parameter count mismatch.");
  Call call(thread, method);
  if (skipped == 1 && !method.IsStatic() && method.owner->IsValueType()) WriteSlot(call.Argument(0), first->Boxed());
  else if (skipped == 1) Pass(heap, *signature.parameters[0].type, first, call.Argument(0));
  for (size_t i = 0; i < arguments.size(); ++i)
    Pass(heap, *signature.parameters[i + skipped].type, arguments[i], call.Argument(i + skipped));
  return BoxResult(heap, *signature.result, call.Run());
}

/// What a call on `target` runs.
Method& Dispatched(Method& method, Object* target) {
  Method* found = target ? target->type->Implementation(method) : nullptr;
  if (!found) throw ArgumentException("Object does not match target type.");
  return *found;
}

Object* CallMethod(Thread& thread, Method* method, Object* target, ArrayObject* arguments) {
  if (!method->IsStatic()) return Run(thread, Dispatched(*method, target), target, arguments->Items<Object*>());
  Initialize(thread, *method->owner);
  return Run(thread, *method, nullptr, arguments->Items<Object*>());
}

void RunMethod(Thread& thread, Method* method, ArrayObject* arguments) {
  Run(thread, *method, nullptr, arguments->Items<Object*>());
}

/// All zero. Strings, arrays and delegates are more than their fields, so they aren't made this way.
Object* Allocate(Thread& thread, Class& type) {
  if (type.form != ClassForm::Class && type.form != ClassForm::Struct && type.form != ClassForm::Enum &&
      type.form != ClassForm::Primitive)
    throw NotSupportedException(fmt::format("A {} can't be made by reflection.", type.fullName));
  if (type.form == ClassForm::Class && type.definition->isAbstract)
    throw MissingMethodException("Cannot create an abstract class.");
  type.Prepare();
  Initialize(thread, type);
  return thread.runtime.heap->New(type);
}

Object* ZeroOf(Thread& thread, Object* type) { return Allocate(thread, *ClassOf(type)); }

Object* Construct(Thread& thread, Method* constructor, ArrayObject* arguments) {
  const Rooted made(thread, Allocate(thread, *constructor->owner));
  Run(thread, *constructor, made.Get(), arguments->Items<Object*>());
  return made.Get();
}

Field& FieldOf(Object* owner, const Cil::FieldDef* definition) {
  Class& type = *ClassOf(owner);
  return type.FieldAt(definition - type.definition->fields.data());
}

std::byte* PlaceOf(Thread& thread, Field& field, Object* target) {
  if (field.definition->isStatic) {
    Initialize(thread, *field.owner);
    return field.owner->Statics() + field.offset;
  }
  if (!field.owner->IsValueType()) return target->At(field.offset);
  if (target->type != field.owner) throw ArgumentException("Object does not match target type.");
  return target->Boxed() + field.offset;
}

/// The library has seen that `target` is of the field's class, and that the field is no literal.
Object* LoadField(Thread& thread, Object* owner, const Cil::FieldDef* definition, Object* target) {
  Field& field = FieldOf(owner, definition);
  if (Method* accessor = thread.runtime.border->Accessor(field, Border::Use::Load))
    return Run(thread, *accessor, target, {});
  return thread.runtime.heap->Box(*field.type, PlaceOf(thread, field, target));
}

void StoreField(Thread& thread, Object* owner, const Cil::FieldDef* definition, Object* target, Object* value) {
  Field& field = FieldOf(owner, definition);
  if (Method* accessor = thread.runtime.border->Accessor(field, Border::Use::Store)) {
    Run(thread, *accessor, target, {&value, 1});
    return;
  }
  std::byte* place = PlaceOf(thread, field, target);
  const Scratch unboxed(thread, *field.type);
  Pass(*thread.runtime.heap, *field.type, value, unboxed.Place());
  thread.runtime.heap->Copy(*field.type, place, unboxed.Place());
}

bool Flows(Class& from, Class& to) {
  return &from == &to || (from.kind == Kind::Object && to.kind == Kind::Object && to.Accepts(from));
}

/// A delegate that passes `target` before its own arguments where the method takes one more; null when they don't fit.
/// Without a target, a struct's method gets a struct of zeros there.
Object* Bind(Thread& thread, Object* delegateType, Method* method, Object* target) {
  Class& type = *ClassOf(delegateType);
  if (target && !method->IsStatic()) method = target->type->Implementation(*method);
  if (!method) return nullptr;
  const Signature &offered = type.Invoker().GetSignature(), &needed = method->GetSignature();
  const auto passed = std::span(offered.parameters).subspan(1);
  const size_t bound = needed.parameters.size() - passed.size();
  if (bound > 1 || (bound == 0 && target) || !Flows(*needed.result, *offered.result)) return nullptr;
  const bool needsObject = bound == 1 && !target && !method->IsStatic();
  if (needsObject && !method->owner->IsValueType()) return nullptr;
  if (bound == 1 && method->IsStatic()) {
    Class& first = *needed.parameters[0].type;
    if (first.kind != Kind::Object || (target && !first.Accepts(*target->type))) return nullptr;
  }
  auto flows = [](const Parameter& from, const Parameter& to) { return Flows(*from.type, *to.type); };
  if (!std::ranges::equal(passed, std::span(needed.parameters).subspan(bound), flows)) return nullptr;

  Initialize(thread, *method->owner);
  type.Prepare();
  const Rooted bearer(thread, needsObject ? Allocate(thread, *method->owner) : target);
  auto* made = static_cast<DelegateObject*>(thread.runtime.heap->New(type));
  made->target = bearer.Get();
  made->method = method;
  return made;
}

/// The last place among the calls of `all` at which those of `run` stand in a row, or -1.
int32_t LastPlaceOf(DelegateObject* run, DelegateObject* all) {
  const auto isSame = [](const DelegateObject* a, const DelegateObject* b) {
    return a->target == b->target && a->method == b->method;
  };
  const auto calls = DelegateObject::CallsOf(all);
  const auto found = std::ranges::find_end(calls, DelegateObject::CallsOf(run), isSame);
  return found.empty() ? -1 : static_cast<int32_t>(found.begin() - calls.begin());
}
const Natives delegates("System.Delegate", {{"LastPlaceOf", Native<LastPlaceOf>}});

/// What runs for a method of an interface on objects of the type; null when they don't have it.
Method* ImplementationOf(Object* type, Method* declared) {
  ClassOf(type)->Prepare();
  return ClassOf(type)->Implementation(*declared);
}

const Natives calls(
    "System.Reflection.Calls",
    {{"MethodOf", Native<MethodOf>},
     {"PartsOf", Native<PartsOf>},
     {"Call", Native<CallMethod>},
     {"Run", Native<RunMethod>},
     {"Construct", Native<Construct>},
     {"ImplementationOf", Native<ImplementationOf>},
     {"ZeroOf", Native<ZeroOf>},
     {"LoadField", Native<LoadField>},
     {"StoreField", Native<StoreField>},
     {"Bind", Native<Bind>}});

}  // namespace
}  // namespace Engine::Hot
