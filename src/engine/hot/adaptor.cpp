/*
 * Carries calls from the host into hot objects: it finds the hot method, runs it on the object
 * behind the adaptor and gives back the result. The search goes either by exact types, where a
 * method that the host declares leads to its implementation, or by name and number of parameters
 * alone. What it finds is kept with the runtime, even when that is nothing. Events go another way
 * and change a delegate field of the object.
 */
#include "engine/hot/adaptor.h"

#include <algorithm>
#include <map>

#include "engine/hot/border/guests/instance.h"
#include "engine/hot/border/guests/value_call.h"
#include "engine/hot/border/host/host_types.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

/// The first of the class's own instance methods with this name that `fits`.
template <class Fits>
Method* Declared(Class& type, std::string_view name, size_t parameterCount, const Fits& fits) {
  if (!type.definition) return nullptr;
  for (const Cil::MethodDef& definition : type.definition->methods) {
    // A generic method is passed over, since the host's call brings no type arguments for it.
    if (definition.name != name || definition.isStatic || !definition.typeParameters.empty()) continue;
    if (definition.signature.parameters.size() != parameterCount) continue;
    if (Method& method = type.MethodOf(definition); fits(method)) return &method;
  }
  return nullptr;
}

/// The same in the class and its bases, as far as they are the guest's.
template <class Fits>
Method* Nearest(Class& type, std::string_view name, size_t parameterCount, const Fits& fits) {
  // The walk ends at the first class that isn't the guest's, so it doesn't reach methods of the
  // host or the library.
  for (Class* owner = &type; owner && owner->origin == Origin::Guest; owner = owner->Base()) {
    if (Method* method = Declared(*owner, name, parameterCount, fits)) return method;
  }
  return nullptr;
}

// `wanted` has the result's class at index 0 and the parameters' after it: {int, string} for `int
// F(string)`. Declarations from outside the guest go first, and the search by name alone follows
// only if none of them matches.
Method* FindBound(Runtime& runtime, Class& type, std::string_view name, std::span<const Storage* const> types) {
  std::vector<Class*> wanted;
  for (const Storage* each : types) {
    Class& own = each ? runtime.border->ClassOf(*each->type) : runtime.loader->Known().nothing;
    // The result may be null, for none; `wanted` is still empty then, so the test stops before
    // `*each`. A parameter that passes it is looked for as a sequence of its first type argument,
    // a `List<int>` as `IEnumerable<int>`.
    const bool isSequence = !wanted.empty() && TakesSequence(name, *each);  // the first is the result
    wanted.push_back(isSequence
                         ? &runtime.loader->Instance(
                               runtime.loader->Library("System.Collections.Generic.IEnumerable`1"), {own.arguments[0]})
                         : &own);
  }
  // A pointer compares by what it points to, because `wanted` knows only the type of each storage.
  auto typeOf = [](const Parameter& parameter) {
    return parameter.type->kind == Kind::Pointer ? parameter.type->element : parameter.type;
  };
  // The method's signature has one parameter more in front than its definition counts. For a call
  // with one argument `count` is 1, and both lists drop their first item here: that extra one, and
  // the result.
  auto fits = [&](Method& method) {
    const Signature& signature = method.GetSignature();
    return signature.result == wanted[0] &&
           std::ranges::equal(std::span(signature.parameters).subspan(1), std::span(wanted).subspan(1), {}, typeOf);
  };
  const size_t count = types.size() - 1;

  // Interfaces come before bases and near bases before far ones, because the first virtual match
  // decides.
  std::vector<Class*> declaring(type.Interfaces().begin(), type.Interfaces().end());
  for (Class* base = type.Base(); base; base = base->Base()) declaring.push_back(base);
  for (Class* owner : declaring) {
    Method* declared = owner->origin == Origin::Guest ? nullptr : Declared(*owner, name, count, fits);
    if (!declared || !declared->definition->isVirtual) continue;
    Method* implementation = type.Implementation(*declared);
    // An implementation of another origin counts as none. The search ends here even so, since
    // `Nearest` could find a method that only looks the same and doesn't override the declared
    // one.
    return implementation && implementation->owner->origin == type.origin ? implementation : nullptr;
  }
  return Nearest(type, name, count, fits);
}

/// What forwarded members have found in the domain's classes, null for none.
struct Answers {
  explicit Answers(Runtime&) {}
  /// By the class, the name, and the parameters' types or number.
  std::map<std::tuple<Class*, std::string, uintptr_t>, Method*> known;
};

// `parameters` is an address or a count, so an address must stay valid and keep its meaning as
// long as the runtime lives. The key has its own copy of the name.
template <class Find>
Method* Known(Runtime& runtime, Class& type, std::string_view name, uintptr_t parameters, const Find& find) {
  const auto [answer, isNew] = runtime.Part<Answers>().known.try_emplace({&type, std::string(name), parameters});
  if (isNew) answer->second = find();
  return answer->second;
}

/// What implements or overrides a method of the host.
Method* FindDeclared(Runtime& runtime, Class& type, const MethodInfo& method) {
  // The method's address says everything, so the name stays empty, which also keeps these keys
  // apart from those of named members.
  return Known(runtime, type, "", reinterpret_cast<uintptr_t>(&method), [&] {
    std::vector types{method.result};
    for (const ParameterInfo& parameter : method.parameters) types.push_back(parameter.storage);
    return FindBound(runtime, type, method.name, types);
  });
}

// Types don't matter here: of `Show(int)` and `Show(string)` in one class, the one declared first
// answers, and a derived class goes before its base.
Method* FindByCount(Runtime& runtime, Class& type, std::string_view name, size_t parameterCount) {
  return Known(runtime, type, name, parameterCount,
               [&] { return Nearest(type, name, parameterCount, [](Method&) { return true; }); });
}

/// Lets `Delegate.Combine` or `Delegate.Remove` work on a field.
void ChangeHandlers(const Instance& instance, std::string_view name, std::string_view change, const Value& handler) {
  // The target and the converted handler are rooted, because the conversion and the call may run
  // hot code while both are still needed.
  Visit(*instance.runtime, [&](Thread& thread) {
    Runtime& runtime = thread.runtime;
    const Rooted target(thread, &instance.Target());
    const Field* field = target->type->FindField(name);
    // An inherited field is refused as well, since only the object's own class may declare the
    // event.
    if (!field || field->owner != target->type || field->definition->isStatic)
      throw NullReferenceException(fmt::format("{} declares no field '{}'.", target->type->fullName, name));
    Class& delegate = runtime.loader->Known().delegate;
    if (!delegate.Accepts(*field->type))
      throw InvalidCastException(fmt::format("The field '{}' of {} is no delegate.", name, target->type->fullName));

    const Rooted<Object> given(thread, nullptr);
    runtime.border->FromValue(thread, *field->type, handler, given.Place());
    // The field is read only after the conversion, which may run hot code that changes it.
    Object*& handlers = *target->At<Object*>(field->offset);
    // The count of 2 picks the overload for two delegates. Null is fine on either side: combining
    // null with a handler gives the handler, and removing the last one leaves null.
    Object* changed = Invoke<Object*>(thread, *delegate.FindMethod(change, 2), handlers, given.Get());
    runtime.heap->Store(handlers, changed);
  });
}

}  // namespace

bool Instance::IsAlive() const { return !runtime->isDisposed; }

Value Instance::Call(const MethodInfo& method, std::span<Value> arguments) const {
  // A component stays on its object when the domain has gone, and does nothing there.
  if (!IsAlive() && faces[0].engineObject && !method.result) return {};
  return Visit(*runtime, [&](Thread& thread) {
    Object& target = Target();
    Method* found = FindDeclared(thread.runtime, *target.type, method);
    if (found) return CallWithValues(thread, *found, &target, arguments, {.result = method.result});
    // Code that was compiled for an older host lacks members.
    if (method.HasMark("Needed") || method.name.starts_with("add_") || method.name.starts_with("remove_"))
      throw NullReferenceException(fmt::format("{} has no {}.", target.type->fullName, method.name));
    return Value();
  });
}

// Both are defined here because `Instance` is incomplete in the header, and `_owned` needs the
// whole type to delete it.
Adaptor::Adaptor() = default;
Adaptor::~Adaptor() = default;

Value Adaptor::InterpretedInstance() const { return _instance->Itself(); }

bool Adaptor::IsAlive() const { return _instance->IsAlive(); }

// The address of `types` is part of the key, so a caller must pass the same lasting array each
// time, as the static one in `Bound` is. Members with equal signatures may share it, because the
// name is in the key too.
std::optional<Value> Forward::CallBound(std::span<const Storage* const> types, std::span<Value> arguments) const {
  const Instance& instance = *_owner._instance;
  return Visit(*instance.runtime, [&](Thread& thread) -> std::optional<Value> {
    Object& target = instance.Target();
    Method* method = Known(thread.runtime, *target.type, _name, reinterpret_cast<uintptr_t>(types.data()), [&] {
      return FindBound(thread.runtime, *target.type, _name, types);
    });
    // Empty means that there is no method, which differs from a method that returned null.
    if (!method) return std::nullopt;
    return CallWithValues(thread, *method, &target, arguments, {.result = types[0]});
  });
}

// Asks for the domain first, so that a late call ends in a warning and doesn't enter it.
Value Forward::CallByCount(std::span<Value> arguments, const Storage* result) const {
  const Instance& instance = *_owner._instance;
  if (!_owner.IsAlive()) return WarnOfDisposed(_name);
  return Visit(*instance.runtime, [&](Thread& thread) {
    Object& target = instance.Target();
    Method* method = FindByCount(thread.runtime, *target.type, _name, arguments.size());
    return method ? CallWithValues(thread, *method, &target, arguments, {.result = result}) : Value();
  });
}

// Shares its answer with `CallByCount`, so asking first costs no second search. A domain that has
// gone has no methods.
bool Forward::HasMethod(size_t parameterCount) const {
  const Instance& instance = *_owner._instance;
  return _owner.IsAlive() && Visit(*instance.runtime, [&](Thread& thread) {
           return FindByCount(thread.runtime, *instance.Target().type, _name, parameterCount) != nullptr;
         });
}

void Forward::AddHandler(const Value& handler) const { ChangeHandlers(*_owner._instance, _name, "Combine", handler); }

// The field went with the domain, so a host that unsubscribes late has nothing left to remove.
void Forward::RemoveHandler(const Value& handler) const {
  if (_owner.IsAlive()) ChangeHandlers(*_owner._instance, _name, "Remove", handler);
}

}  // namespace Engine::Hot
