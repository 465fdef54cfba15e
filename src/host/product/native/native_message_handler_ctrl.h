#pragma once

#include "engine/core/attribute.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

struct NativeMessageHandlerConsts {
  /// The scene object that the native shell talks to.
  static constexpr const char* GAME_OBJECT_NAME = "NativePluginEventHandler";
};

/// Says which native message a static method handles.
class HandleNativeMessageAttribute : public Engine::Attribute {
  REFLECT()
 public:
  explicit HandleNativeMessageAttribute(Engine::Text messageName) : _messageName(std::move(messageName)) {}
  PROPERTY const Engine::Text& MessageName() const { return _messageName; }

 private:
  Engine::Text _messageName;
};

/// Lets the app receive messages of the native shell. The component that receives them belongs to the app itself,
/// because it calls the app's own handlers, too. It is found by its name.
class NativeMessageHandlerCtrl {
  REFLECT()
 public:
  /// Adds the component, once. When its class is missing, that is logged, and a later call tries again.
  static void Startup();
  PROPERTY static bool Started() { return _started; }

 private:
  HIDDEN inline static bool _started = false;
};

}  // namespace Lumora::Nimbra::Product
