#pragma once

#include "engine/core/attribute.h"
#include "engine/scene/component.h"
#include "engine/scene/scene_object.h"

namespace Brannock {

/// The platform that hot code is compiled for.
struct HalvMacro {
  REFLECT()
  static constexpr bool IsEditor = false;
  static constexpr bool IsAndroid = true;
  static constexpr bool IsIOS = false;
};

// Older hot code names the following types. The host does nothing with them.
class ExecuteOnRegisterAttribute : public Engine::Attribute {
  REFLECT()
};
class ExecuteOnUnRegisterAttribute : public Engine::Attribute {
  REFLECT()
};
class VisualInspector : public Engine::Component {
  REFLECT()
};
class InspectorExtension {
  REFLECT()
 public:
  MARK(Extension)
  static void BindInspector([[maybe_unused]] const Engine::Value& data,
                            [[maybe_unused]] const Engine::Ref<Engine::SceneObject>& obj) {}
};

}  // namespace Brannock
