#pragma once

#include <functional>

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace Engine {

/// Whether `holds` is true of each group that counts for an object: its own and those above it, up to one that ignores its
/// parents.
template <class Holds>
bool AllOpacityGroups(Ref<SceneObject> object, const Holds& holds) {
  for (; object; object = object->Parent()) {
    const Ref<OpacityGroup> group = object->GetComponent<OpacityGroup>();
    if (!group || !group->Enabled()) continue;
    if (!std::invoke(holds, *group)) return false;
    if (group->IgnoresParents()) break;
  }
  return true;
}

}  // namespace Engine
