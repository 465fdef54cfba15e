#include "engine/hot/adaptor.h"

#include <algorithm>

#include "engine/hot/border/instance.h"
#include "engine/hot/border/value_call.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

/// The first of the class's own instance methods with this name that `fits`.
template <class Fits>
Method* Declared(Class& type, std::string_view name, size_t parameterCount, const Fits& fits) {
  if (!type.definition) return nullptr;
  for (const Cil::MethodDef& definition : type.definition->methods) {
    if (definition.name != name || definition.isStatic || !definition.typeParameters.empty()) continue;
    if (definition.signature.parameters.size() != parameterCount) continue;
    if (Method& method = type.MethodOf(definition); fits(method)) return &method;
  }
  return nullptr;
}

/// The same in the class and its bases, as far as they are the guest's.
template <class Fits>
Method* Nearest(Class& type, std::string_view name, size_t parameterCount, const Fits& fits) {
  for (Class* owner = &type; owner && owner->origin == Origin::Guest; owner = owner->Base()) {
    if (Method* method = Declared(*owner, name, parameterCount, fits)) return method;
  }
  return nullptr;
}

Method* FindBound(Runtime& runtime, Class& type, std::string_view name, std::span<const Storage* const> types) {
  std::vector<Class*> wanted;
  for (const Storage* each : types) {
    wanted.push_back(each ? &runtime.border->ClassOf(*each->type) : &runtime.loader->Known().nothing);
  }
  auto fits = [&](Method& method) {
    const Signature& signature = method.GetSignature();
    return signature.result == wanted[0] &&
           std::ranges::equal(
               std::span(signature.parameters).subspan(1), std::span(wanted).subspan(1), {}, &Parameter::type);
  };
  const size_t count = types.size() - 1;

  std::vector<Class*> declaring(type.Interfaces().begin(), type.Interfaces().end());
  for (Class* base = type.Base(); base; base = base->Base()) declaring.push_back(base);
  for (Class* owner : declaring) {
    Method* declared = owner->origin == Origin::Guest ? nullptr : Declared(*owner, name, count, fits);
    if (!declared || !declared->definition->isVirtual) continue;
    Method* implementation = type.Implementation(*declared);
    return implementation && implementation->owner->origin == Origin::Guest ? implementation : nullptr;
  }
  return Nearest(type, name, count, fits);
}

}  // namespace

Adaptor::Adaptor() = default;
Adaptor::~Adaptor() = default;

Value Adaptor::InterpretedInstance() const { return _instance->Itself(); }

bool Adaptor::IsAlive() const { return !_instance->runtime->isDisposed; }

std::optional<Value> Forward::CallBound(std::span<const Storage* const> types, std::span<Value> arguments) const {
  const Instance& instance = *_owner._instance;
  return Visit(*instance.runtime, [&](Thread& thread) -> std::optional<Value> {
    Object& target = instance.Target();
    if (!_method && !_isMissing) {
      _method = FindBound(thread.runtime, *target.type, _name, types);
      _isMissing = !_method;
    }
    if (_isMissing) return std::nullopt;
    return CallWithValues(thread, *_method, &target, arguments, Dispatch::Virtual, types[0]);
  });
}

Value Forward::CallByCount(std::span<Value> arguments) const {
  const Instance& instance = *_owner._instance;
  if (!_owner.IsAlive()) return WarnOfDisposed(_name);
  return Visit(*instance.runtime, [&](Thread& thread) {
    Object& target = instance.Target();
    if (!_method) _method = Nearest(*target.type, _name, arguments.size(), [](Method&) { return true; });
    return _method ? CallWithValues(thread, *_method, &target, arguments) : Value();
  });
}

}  // namespace Engine::Hot
