#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Debugging {
class ObjectInspector;
}

namespace App::Main {

/// In debug builds, prepares the inspector of scene objects, and puts a button on the debug panel that shows it.
class InspectorInitializer {
 public:
  static void Initialize();

 private:
  static inline Engine::Ref<Lumora::Nimbra::Debugging::ObjectInspector> _manager;
};

}  // namespace App::Main
