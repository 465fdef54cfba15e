#pragma once

#include "engine/physics/collider.h"
#include "host/interaction/gestures/callbacks.h"
#include "host/interaction/screen/screen_adapter.h"

namespace Lumora::Nimbra::Interaction {

/// The axes of the world on which a dragged object stays where it is. `Null` and `Plane` lock none.
enum class LimitShaft { Null, X, Y, Z, XY, XZ, YZ, Plane };
enum class LimitType { Null, Screen, Area };

/// The wanted place, but with the object's own one on the locked axes.
Engine::Vector3 WithLockedAxes(LimitShaft lock, const Engine::Vector3& own, const Engine::Vector3& wanted);
/// The plane through a point on which things are dragged. A `normal` of zero has it face along the camera's view.
Engine::Plane DragPlane(const Engine::Vector3& point, const Engine::Vector3& normal,
                        const Engine::Ref<Engine::Camera>& camera);
/// The corners of a box in the world: the four at the bottom, and then those above them.
Engine::Array<Engine::Vector3> BoxPoints(const Engine::BoxCollider& box);

/// The part of the screen in which an object can be dragged: within margins, or where a box is seen.
class DragLimits {
 public:
  void SetMargins(int32_t left, int32_t right, int32_t up, int32_t down, ScreenAdapterType design);
  void SetBanner(float scale);  ///< Keeps a band at the top of the screen free.
  /// An object without a box collider is an error in the log, and changes nothing.
  void SetArea(const Engine::Ref<Engine::BoxCollider>& box);
  void SetArea(const Engine::Ref<Engine::SceneObject>& object);
  /// Whether the box may move. Otherwise it is only looked at again when the screen's size has changed.
  void SetRefresh(bool always) { _alwaysRefresh = always; }

  bool HasAny() const { return _type != LimitType::Null; }
  /// Moves a point of the screen into that part. False when it lies there already.
  bool Apply(Engine::Vector3& screen, const Engine::Ref<Engine::Camera>& camera);

 private:
  void FindArea(const Engine::Ref<Engine::Camera>& camera);

  LimitType _type = LimitType::Null;
  int32_t _left = 0, _right = 0, _up = 0, _down = 0;  // in pixels
  Engine::Ref<Engine::BoxCollider> _box;
  Engine::Vector2 _screen;  // its size when the margins were taken from the box
  bool _alwaysRefresh = false;
  float _banner = 0;
};

}  // namespace Lumora::Nimbra::Interaction
