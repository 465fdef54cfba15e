#pragma once

#include "engine/core/event.h"
#include "engine/scene/component.h"

namespace Engine {

/// One method that a stored scene has bound to an event.
struct DesignerCall {
  REFLECT()
  Ref<Object> target;
  Text method;
  Value argument;  ///< None calls the method without one, or with what the event is raised with.
};

/// An event whose listeners were chosen in a scene's file, together with those that code adds.
///
///     "onClick": {"calls": [{"target": "../Door", "method": "Open"}]}
///
///     button->onClick->AddListener([] { ... });
class DesignerEvent {
  REFLECT()
 public:
  void Invoke(const Value& argument = nullptr) const;
  void AddListener(Action<> listener);
  void AddListener(Action<Value> listener);
  void RemoveListener(const Action<>& listener);
  void RemoveListener(const Action<Value>& listener);
  void RemoveAllListeners();  ///< Those of code; the scene's stay.

  std::vector<std::shared_ptr<DesignerCall>> calls;

 private:
  Event<> _plain;
  Event<Value> _valued;
};

/// Calls a method by name on all components of an object that have it, public or not. Of two overloads the one that fits
/// the presence of an argument is called. Gives the number of calls.
int32_t CallByName(Ref<SceneObject> object, std::string_view method, const Value* argument = nullptr);

}  // namespace Engine
