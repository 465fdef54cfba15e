#include "engine/scene/designer_event.h"

#include "engine/core/call_each.h"
#include "engine/core/original_of.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

/// The nearest method of that name that takes the argument, or that does without.
const MethodInfo* FindFitting(const TypeInfo& type, std::string_view name, bool hasArgument) {
  if (const MethodInfo* method = type.FindMethod(name, hasArgument ? 1 : 0)) return method;
  return type.FindMethod(name, hasArgument ? 0 : 1);
}

bool Call(const Value& object, std::string_view name, const Value* argument) {
  const Value target = OriginalOf(object);  // a class of hot code has methods that the host's part of it lacks
  if (target.IsNone()) return false;
  const MethodInfo* method = FindFitting(*target.Type(), name, argument != nullptr);
  if (!method) return false;
  const Value given = argument ? *argument : Value();
  method->Invoke(target, std::span(&given, method->parameters.size()));
  return true;
}

}  // namespace

void DesignerEvent::Invoke(const Value& argument) const {
  const auto plain = _plain.Snapshot();  // whoever is called may replace this event, which ends it
  const auto valued = _valued.Snapshot();
  for (const auto& call : std::vector(calls)) {
    if (!call || !call->target) continue;
    const Value& given = call->argument.IsNone() ? argument : call->argument;
    Guarded([&] {
      const Value* with = given.IsNone() ? nullptr : &given;
      if (Call(call->target, call->method, with)) return;
      const Ref<SceneObject> object = call->target.As<SceneObject>();  // a file can't name one of its components
      if (object && CallByName(object, call->method, with) > 0) return;
      Console::Error(fmt::format("{} has no method {}.", call->target->ToString(), call->method));
    });
  }
  CallEach(plain);
  CallEach(valued, argument);
}

void DesignerEvent::AddListener(Action<> listener) { _plain += std::move(listener); }
void DesignerEvent::AddListener(Action<Value> listener) { _valued += std::move(listener); }
void DesignerEvent::RemoveListener(const Action<>& listener) { _plain -= listener; }
void DesignerEvent::RemoveListener(const Action<Value>& listener) { _valued -= listener; }
void DesignerEvent::RemoveAllListeners() {
  _plain = Action<>();
  _valued = Action<Value>();
}

int32_t CallByName(Ref<SceneObject> object, std::string_view method, const Value* argument) {
  int32_t count = 0;
  for (const Ref<Component>& component : object->GetComponents<Component>()) {
    if (component && Call(component, method, argument)) ++count;
  }
  return count;
}

}  // namespace Engine
