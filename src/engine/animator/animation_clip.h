#pragma once

#include "engine/core/ref.h"
#include "engine/math/animation_curve.h"

namespace Engine {

/// A call at some time of a clip. It calls the method of that name on all components of the animator's own object. A
/// method with a parameter gets the number or the text, depending on the parameter's type.
class ClipEvent {
  REFLECT()
 public:
  Text functionName;
  float time = 0;  ///< In seconds. An event at the clip's length is called at its end.
  int32_t intParameter = 0;
  Text stringParameter;
};

/// Changes one number of an object below the animator over time.
class ClipCurve {
  REFLECT()
 public:
  Text path;       ///< The way to the object, "Arm/Hand". The animator's own object has none.
  Text component;  ///< The component's class, as scenes name it. None for the object's own property "active".
  Text property;   ///< Such as "localPosition.x" or "color.a". "blendShapeWeights.0" is the first item of a list.
  std::shared_ptr<AnimationCurve> curve;
};

/// A movement that animators play. Animators share their clips, so an event that is added to one is called for all of
/// them.
///
///     {"type": "AnimationClip", "name": "jump", "length": 0.5,
///      "curves": [{"component": "Transform", "property": "localPosition.y",
///                  "curve": {"keys": [[0, 0], [0.25, 2], [0.5, 0]]}}],
///      "events": [{"functionName": "Land", "time": 0.5}]}
///
/// Such a file ends in `.asset`. Events can be added and removed at any time. An animator reads the curves when it first
/// plays the clip.
class AnimationClip : public Object {
  REFLECT()
 public:
  float length = 1;  ///< In seconds.
  bool loop = false;
  std::vector<std::shared_ptr<ClipCurve>> curves;
  std::vector<std::shared_ptr<ClipEvent>> events;
};

}  // namespace Engine
