/*
 * Defines components for the sets of values that can be saved, from a lone position to a whole
 * widget rectangle. In each, the nested `Information` holds the values of one saved state, and
 * `_list` holds the states. `Exchange` hands the fields to an `ObjectState`, one call for each
 * value or group; nothing in it picks a direction, so the same list of calls describes the state
 * whichever way the values go. World values and values beside the parent are separate types,
 * because they part ways as soon as the parent moves.
 */
#pragma once

#include "host/animation/snapshots/abstract_information.h"

/// Components that keep named states of their object. Each says in its `Information` what it keeps.
namespace Lumora::Nimbra::InformationSave {

/// The place in the world.
class Position : public AbstractInformation<Position> {
  REFLECT()
 public:
  // The component is a template argument of its own base and still incomplete when that base is
  // instantiated. The base therefore can't declare a member of this nested type, so each component
  // has to declare its own `Information` and `_list`.
  class Information : public InformationBase {
    REFLECT()
   public:
    // `CurveMoveBehaviour` reads this field by name for both ends of its bend, so a new name has
    // to be carried over there.
    Engine::Vector3 position;
    HIDDEN void Exchange(ObjectState& state) { state.Position(position); }
  };
  // Holds shared pointers: a copy of the list leads to the same entries, and a change made through
  // one copy shows in the other.
  std::vector<std::shared_ptr<Information>> _list;
};

/// The place beside the parent.
class LocalPosition : public AbstractInformation<LocalPosition> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    // Counts from the parent. With 2 on an axis here and an unturned, unscaled parent at 10, the
    // object stands at 12; if the parent has moved to 20, the same state means 22, where a saved
    // world position would still mean 12.
    Engine::Vector3 localPosition;
    HIDDEN void Exchange(ObjectState& state) { state.LocalPosition(localPosition); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// The angles in the world, in degrees.
class EulerAngles : public AbstractInformation<EulerAngles> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 eulerAngles;
    HIDDEN void Exchange(ObjectState& state) { state.EulerAngles(eulerAngles); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// The angles beside the parent, in degrees.
class LocalEulerAngles : public AbstractInformation<LocalEulerAngles> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 localEulerAngles;
    HIDDEN void Exchange(ObjectState& state) { state.LocalEulerAngles(localEulerAngles); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// The scale beside the parent.
class Scale : public AbstractInformation<Scale> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 scale;
    // The scale is the one beside the parent, although the field's name doesn't say so. With 2
    // here under a parent scaled by 3, the object appears at 6 times its size.
    HIDDEN void Exchange(ObjectState& state) { state.LocalScale(scale); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

// The place and angles in the world as one entry, so the two can't be saved under different names
// or get out of step. The scale isn't handed on and so has no part in the state.
class PositionEulerAngles : public AbstractInformation<PositionEulerAngles> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 position, eulerAngles;
    HIDDEN void Exchange(ObjectState& state) {
      state.Position(position);
      state.EulerAngles(eulerAngles);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

// The same pair beside the parent: the state goes along when the parent moves or turns.
class LocalPositionEulerAngles : public AbstractInformation<LocalPositionEulerAngles> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 localPosition, localEulerAngles;
    HIDDEN void Exchange(ObjectState& state) {
      state.LocalPosition(localPosition);
      state.LocalEulerAngles(localEulerAngles);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

// Place and angles are those in the world, but the scale is the one beside the parent. Under a
// parent with another scale, the object regains its place and angles but not its size in the
// world.
class TransformInfo : public AbstractInformation<TransformInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 position, eulerAngles, localScale;
    HIDDEN void Exchange(ObjectState& state) {
      state.Position(position);
      state.EulerAngles(eulerAngles);
      state.LocalScale(localScale);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

// Here all three values are beside the parent, so the whole state follows the parent, its scale
// included.
class LocalTransformInfo : public AbstractInformation<LocalTransformInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 localPosition, localEulerAngles, localScale;
    HIDDEN void Exchange(ObjectState& state) {
      state.LocalPosition(localPosition);
      state.LocalEulerAngles(localEulerAngles);
      state.LocalScale(localScale);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// A camera with its place in the world.
class CameraInfo : public AbstractInformation<CameraInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 position, eulerAngles;
    bool orthographic = false;
    float orthographicSize = 0;
    float fieldofView = 0;
    HIDDEN void Exchange(ObjectState& state) {
      state.Position(position);
      state.EulerAngles(eulerAngles);
      // Both the size and the field of view are kept, whichever kind of camera it is: an
      // orthographic view uses the first, a perspective view the second. They are neighbouring
      // floats, so swapping them would still compile.
      state.Camera(orthographic, orthographicSize, fieldofView);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// A camera with its place beside the parent.
class LocalCameraInfo : public AbstractInformation<LocalCameraInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 localPosition, localEulerAngles;
    bool orthographic = false;
    float orthographicSize = 0;
    float fieldofView = 0;
    HIDDEN void Exchange(ObjectState& state) {
      state.LocalPosition(localPosition);
      state.LocalEulerAngles(localEulerAngles);
      state.Camera(orthographic, orthographicSize, fieldofView);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// The place of a widget between its anchors.
class AnchoredPosition : public AbstractInformation<AnchoredPosition> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 anchoredPosition;
    HIDDEN void Exchange(ObjectState& state) { state.AnchoredPosition(anchoredPosition); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// All of a widget's rectangle. The order matters, because each value changes others.
class RectTransformInfo : public AbstractInformation<RectTransformInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 anchorPosition;
    Engine::Vector2 sizeDelta;
    Engine::Vector3 eulerAngles, localScale;
    Engine::Vector2 anchorMin, anchorMax, pivot;
    // The angles are those in the world and the scale is the one beside the parent. A new value
    // needs its place among these calls chosen with care, since a later call can alter what an
    // earlier one dealt with.
    HIDDEN void Exchange(ObjectState& state) {
      state.AnchoredPosition(anchorPosition);
      state.SizeDelta(sizeDelta);
      state.EulerAngles(eulerAngles);
      state.LocalScale(localScale);
      state.AnchorMin(anchorMin);
      state.AnchorMax(anchorMax);
      state.Pivot(pivot);
    }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// The box of a `BoxCollider`.
class JBoxCollider : public AbstractInformation<JBoxCollider> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    Engine::Vector3 center, size;
    // Both arguments have the same type, so the compiler won't notice if they change places.
    HIDDEN void Exchange(ObjectState& state) { state.Box(center, size); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

/// For how long a `TrailRenderer` shows its way, in seconds.
class TrailRendererInfo : public AbstractInformation<TrailRendererInfo> {
  REFLECT()
 public:
  class Information : public InformationBase {
    REFLECT()
   public:
    float time = 0;
    HIDDEN void Exchange(ObjectState& state) { state.TrailTime(time); }
  };
  std::vector<std::shared_ptr<Information>> _list;
};

}  // namespace Lumora::Nimbra::InformationSave
