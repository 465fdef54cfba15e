#pragma once

#include "engine/core/ref.h"
#include "engine/math/animation_curve.h"

namespace Engine {

/// A call during a clip, to the method of that name on the components of the animator's own object. A method with a
/// parameter gets the number or the text, whichever it takes.
class ClipEvent {
  REFLECT()
 public:
  Text functionName;
  float time = 0;  ///< In seconds. At the clip's length it comes with the end.
  int32_t intParameter = 0;
  Text stringParameter;
};

/// One number over time, of an object below the animator.
class ClipCurve {
  REFLECT()
 public:
  Text path;       ///< "Arm/Hand"; absent for the animator's own object.
  Text component;  ///< Its class, as scenes name it. Absent for the object itself, which has "active".
  Text property;   ///< "localPosition.x"; a list's items by their index, "blendShapeWeights.0".
  std::shared_ptr<AnimationCurve> curve;
};

/// A movement that animators play. All that play it share it, and its events too.
///
///     {"type": "AnimationClip", "name": "jump", "length": 0.5,
///      "curves": [{"component": "Transform", "property": "localPosition.y",
///                  "curve": {"keys": [[0, 0], [0.25, 2], [0.5, 0]]}}],
///      "events": [{"functionName": "Land", "time": 0.5}]}
///
/// Such a file ends in `.asset`. Events may be added and removed at any time; curves count as they are when an animator
/// first plays the clip.
class AnimationClip : public Object {
  REFLECT()
 public:
  float length = 1;  ///< In seconds.
  bool loop = false;
  std::vector<std::shared_ptr<ClipCurve>> curves;
  std::vector<std::shared_ptr<ClipEvent>> events;
};

}  // namespace Engine
