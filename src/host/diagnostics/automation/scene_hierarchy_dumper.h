#pragma once

#include "engine/core/value.h"

namespace Vantor {

/// Describes all objects of the loaded scenes, so that a tool can find them and knows where to tap.
///
///     {"name": "<Root>", "payload": {...}, "children": [
///       {"name": "Play", "payload": {"name": "Play", "visible": true, "pos": [0.5, 0.9], ...}}]}
///
/// Places and sizes are fractions of the screen, counted from its upper left corner. Objects that no camera renders are
/// left out with everything below them, and so are root objects that belong to the host: "[VantorManager]", "{Pivra}".
class SceneHierarchyDumper {
 public:
  /// With `onlyVisibleNode`, objects that can't be seen only appear when they have children.
  static Engine::Value DumpHierarchy(bool onlyVisibleNode);
};

}  // namespace Vantor
