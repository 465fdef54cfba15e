#pragma once

#include "engine/core/event.h"
#include "engine/scene/component.h"

namespace Engine {

/// One method that a stored scene has bound to an event.
struct DesignerCall {
  REFLECT()
  Ref<Object> target;  ///< A scene object stands for its components, too.
  Text method;
  /// The argument for the method. Without one, the method gets what the event is raised with, or no argument.
  Value argument;
};

/// An event whose listeners were chosen in a scene's file, together with those that code adds.
///
///     "onClick": {"calls": [{"target": "#../Door", "method": "Open"}]}
///
///     button->onClick->AddListener([] { ... });
///
/// `Invoke` calls the listeners that there are when it begins. An error of one is logged, and the others are still called.
class DesignerEvent {
  REFLECT()
 public:
  void Invoke(const Value& argument = nullptr) const;
  void AddListener(Action<> listener);
  void AddListener(Action<Value> listener);
  void RemoveListener(const Action<>& listener);
  void RemoveListener(const Action<Value>& listener);
  void RemoveAllListeners();  ///< Removes the listeners that code has added. Those of the scene's file stay.

  std::vector<std::shared_ptr<DesignerCall>> calls;

 private:
  Event<> _plain;
  Event<Value> _valued;
};

/// Calls the method with this name on all components of an object that have it, even when it isn't public, and returns
/// the number of calls. If there is an overload with a parameter and one without, `argument` decides which is called.
int32_t CallByName(Ref<SceneObject> object, std::string_view method, const Value* argument = nullptr);

}  // namespace Engine
