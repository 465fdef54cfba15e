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

/// Lets the app hear the native shell. The component that does belongs to the app itself, because it also knows handlers
/// of the app's own: it is looked up by its name.
class NativeMessageHandlerCtrl {
  REFLECT()
 public:
  static void Startup();  ///< Once. When the component is missing, that is told, and a later call tries again.
  PROPERTY static bool Started() { return _started; }

 private:
  HIDDEN inline static bool _started = false;
};

}  // namespace Lumora::Nimbra::Product
