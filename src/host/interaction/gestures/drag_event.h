#pragma once

#include "engine/core/guarded.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/pointer_events.h"
#include "host/interaction/gestures/drag_limits.h"

namespace Lumora::Nimbra::Interaction {

/// What dragging on a canvas and in the world have in common. All setters return the component, and a callback replaces
/// the earlier one of its kind.
///
/// One pointer at a time drags the object; others are ignored until it is released. The object keeps its distance from
/// the pointer, unless `SetOffset` gives it another one. A drag also ends when no finger touches the screen any more,
/// and when the app comes back from the background.
template <class T>
class DragEventBase
    : public Engine::Component,
      public Engine::IPointerDownReceiver,
      public Engine::IPointerUpReceiver,
      public Engine::IBeginDragReceiver,
      public Engine::IDragReceiver {
 public:
  using Callback = Engine::Action<Engine::Ref<T>>;

  /// Called first when the object is pressed, so that it can still decide on `SetOffset`.
  Engine::Ref<T> OnOffset(Engine::Action<Engine::Ref<T>> callback) { return Set(_offsetAction, std::move(callback)); }
  Engine::Ref<T> OnDown(Engine::Action<Engine::Ref<T>> callback) { return Set(_downAction, std::move(callback)); }
  Engine::Ref<T> OnBeginDrag(Engine::Action<Engine::Ref<T>> callback) {
    return Set(_beginDragAction, std::move(callback));
  }
  Engine::Ref<T> OnDrag(Engine::Action<Engine::Ref<T>> callback) { return Set(_dragAction, std::move(callback)); }
  Engine::Ref<T> OnDragEnd(Engine::Action<Engine::Ref<T>> callback) { return Set(_dragEndAction, std::move(callback)); }
  /// Called in place of the end of the drag when the pointer hasn't moved.
  Engine::Ref<T> OnClick(Engine::Action<Engine::Ref<T>> callback) { return Set(_clickAction, std::move(callback)); }

  /// Whether the object moves. The callbacks are called in any case.
  MARK(Method) Engine::Ref<T> SetUpdatePositionState(bool state) { return Set(_isUpdatePosition, state); }
  PROPERTY bool UpdatePositionState() const { return _isUpdatePosition; }
  /// Puts the object this many pixels from the pointer, from now on.
  Engine::Ref<T> SetOffset(const Engine::Vector2& offset = {}) {
    _isOffset = true;
    return Set(_offset, offset);
  }
  Engine::Ref<T> SetLimitShaft(LimitShaft shaft) { return Set(_limitShaft, shaft); }

  /// Keeps the object on the screen, with margins in pixels of a screen of 1366 × 768 or 1024 × 768.
  Engine::Ref<T> SetPositionLimit(int32_t left = 30, int32_t right = 30, int32_t up = 0, int32_t down = 0,
                                  ScreenAdapterType screenAdapterType = ScreenAdapterType::Adapter16x9) {
    _limits.SetMargins(left, right, up, down, screenAdapterType);
    return Me();
  }
  /// Keeps a band at the top of the screen free, beside other limits.
  void SetBannerLimitAreaScale(float scale = 1) { _limits.SetBanner(scale); }
  /// Keeps the object where the camera sees this box.
  Engine::Ref<T> SetAreaLimit(Engine::Ref<Engine::BoxCollider> box) { return SetArea(box); }
  Engine::Ref<T> SetAreaLimit(Engine::Ref<Engine::SceneObject> target) { return SetArea(target); }
  Engine::Ref<T> SetAreaLimit(Engine::Ref<Engine::Transform> target) { return SetArea(target->Owner()); }
  /// Whether the box of `SetAreaLimit` may move. Otherwise only another size of the screen has it looked at again.
  Engine::Ref<T> SetAreaRefresh(bool always) {
    _limits.SetRefresh(always);
    return Me();
  }

  /// The data of the last event; none before the first one.
  PROPERTY Engine::PointerEventDataPtr PointerEventData;
  PROPERTY Engine::Ref<Engine::Camera> Camera() const { return _areaLimitCamera; }  ///< The one that sees the object.

  /// The corners of a box in the world: the four at the bottom, and then those above them.
  static Engine::Array<Engine::Vector3> GetBoxPoints(const Engine::BoxCollider& box) { return BoxPoints(box); }
  /// Pulls the object back into a ball. For callbacks.
  void CircleLimit(const Engine::Vector3& center, float radius) {
    const Engine::Vector3 way = GetTransform()->Position() - center;
    const float distance = way.Length();
    if (distance > radius) GetTransform()->SetPosition(center + way * radius / distance);
  }

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override {
    if (!data) return;
    if (_currentPointerId == kDefaultId) _currentPointerId = data->pointerId;
    if (!IsOwn(data)) return;
    Call(_offsetAction, Me());
    _isDowned = true;
    Engine::Vector3 point;
    if (!_isOffset && FindPoint(data->position, point)) _initOffset = GetTransform()->Position() - point;
    UpdatePosition(data);
    Call(_downAction, Me());
  }
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override { Follow(data, _beginDragAction); }
  void OnDrag(const Engine::PointerEventDataPtr& data) override { Follow(data, _dragAction); }
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override {
    if (!IsOwn(data)) return;
    if (data->dragging || !_clickAction) return Up();
    Release();
    Call(_clickAction, Me());
  }

 protected:
  // What a kind of drag has to say:
  HIDDEN virtual Engine::Vector3 WorldPointToScreen(const Engine::Vector3& world) const = 0;
  HIDDEN virtual Engine::Vector3 ScreenPointToWorld(const Engine::Vector3& screen) const = 0;
  /// The place in the world to which a pointer leads the object. False when there is none.
  HIDDEN virtual bool FindPoint(const Engine::Vector2& screen, Engine::Vector3& point) = 0;
  HIDDEN virtual Engine::Vector3 Locked(const Engine::Vector3& own, const Engine::Vector3& wanted) const = 0;

  void OnEnable() override { _upChecking = StartRoutine(UpChecking(this)); }
  void OnDisable() override { StopRoutine(std::exchange(_upChecking, nullptr)); }
  void OnPause(bool paused) override {
    if (!paused && _isDowned) OnPointerUp(Engine::PointerEventDataPtr(PointerEventData));
  }

  template <class V>
  HIDDEN Engine::Ref<T> Set(V& field, V value) {
    field = std::move(value);
    return Me();
  }
  HIDDEN Engine::Ref<T> Me() { return static_cast<T*>(this); }

  LimitShaft _limitShaft = LimitShaft::Null;
  Engine::Ref<Engine::Camera> _areaLimitCamera;

 private:
  static constexpr int32_t kDefaultId = 100;  // stands for no pointer

  bool IsOwn(const Engine::PointerEventDataPtr& data) const { return data && data->pointerId == _currentPointerId; }

  void Follow(const Engine::PointerEventDataPtr& data, const Callback& callback) {
    if (!IsOwn(data)) return;
    UpdatePosition(data);
    Call(callback, Me());
  }
  void UpdatePosition(const Engine::PointerEventDataPtr& data) {
    PointerEventData = data;
    if (!_isUpdatePosition) return;
    Engine::Vector3 point;
    if (!FindPoint(data->position + (_isOffset ? _offset : Engine::Vector2()), point)) return;
    if (!_isOffset) point += _initOffset;
    GetTransform()->SetPosition(Locked(GetTransform()->Position(), point));
    if (!_limits.HasAny()) return;
    Engine::Vector3 screen = WorldPointToScreen(GetTransform()->Position());
    if (_limits.Apply(screen, _areaLimitCamera)) GetTransform()->SetPosition(ScreenPointToWorld(screen));
  }

  void Release() {
    _isDowned = false;
    _currentPointerId = kDefaultId;
  }
  void Up() {
    Release();
    Call(_dragEndAction, Me());
  }
  /// Ends a drag whose release was never reported.
  static Engine::Routine UpChecking(Engine::Ref<DragEventBase> drag) {
    for (;; co_yield nullptr) {
      if (drag->_isDowned && Engine::Input::TouchCount() == 0) Engine::Guarded([&] { drag->Up(); });
    }
  }

  template <class Target>
  Engine::Ref<T> SetArea(const Target& target) {
    _limits.SetArea(target);
    return Me();
  }

  Callback _offsetAction, _downAction, _beginDragAction, _dragAction, _dragEndAction, _clickAction;
  int32_t _currentPointerId = kDefaultId;
  bool _isDowned = false;
  bool _isUpdatePosition = true;
  bool _isOffset = false;
  Engine::Vector2 _offset;
  Engine::Vector3 _initOffset;  // from the point under the pointer to the object
  DragLimits _limits;
  Engine::RoutinePtr _upChecking;
};

}  // namespace Lumora::Nimbra::Interaction
