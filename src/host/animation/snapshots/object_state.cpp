/*
 * Moves single parts of an object's state between the object and a record's fields. Each method
 * takes the fields by reference and either fills them or reads them, depending on the direction
 * given to the constructor. Most go through the private Exchange template with a getter and setter
 * pair, so one call in a record serves both saving and restoring.
 */
#include "host/animation/snapshots/object_state.h"

#include "engine/drawing/lines.h"
#include "engine/physics/collider.h"

namespace Lumora::Nimbra::InformationSave {

using namespace Engine;

void ObjectState::Position(Vector3& value) {
  Exchange(_object->GetTransform(), value, &Transform::Position, &Transform::SetPosition);
}
void ObjectState::LocalPosition(Vector3& value) {
  Exchange(_object->GetTransform(), value, &Transform::LocalPosition, &Transform::SetLocalPosition);
}
void ObjectState::EulerAngles(Vector3& value) {
  Exchange(_object->GetTransform(), value, &Transform::EulerAngles, &Transform::SetEulerAngles);
}
void ObjectState::LocalEulerAngles(Vector3& value) {
  Exchange(_object->GetTransform(), value, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles);
}
void ObjectState::LocalScale(Vector3& value) {
  Exchange(_object->GetTransform(), value, &Transform::LocalScale, &Transform::SetLocalScale);
}

void ObjectState::Camera(bool& orthographic, float& orthographicSize, float& fieldOfView) {
  // The class name needs its qualifier, since the method of the same name hides it here. These are
  // plain data members, which Exchange's getter and setter calls can't handle, so both directions
  // are written out.
  Engine::Camera& camera = *_object->GetComponent<Engine::Camera>();
  if (_way == Way::IntoRecord) {
    orthographic = camera.orthographic;
    orthographicSize = camera.orthographicSize;
    fieldOfView = camera.fieldOfView;
  } else {
    camera.orthographic = orthographic;
    camera.orthographicSize = orthographicSize;
    camera.fieldOfView = fieldOfView;
  }
}

Ref<UiTransform> ObjectState::Rectangle() const { return _object->GetTransform().As<UiTransform>(); }

void ObjectState::AnchoredPosition(Vector3& value) {
  UiTransform& rectangle = *Rectangle();
  // The record has three numbers and the rectangle two. A record of (3, 4, 7) gives the object (3,
  // 4), and saving that again gives (3, 4, 0).
  if (_way == Way::IntoObject) return rectangle.SetAnchoredPosition(value.XY());
  const Vector2 position = rectangle.AnchoredPosition();
  value = {position.x, position.y, 0};
}
void ObjectState::SizeDelta(Vector2& value) {
  Exchange(Rectangle(), value, &UiTransform::SizeDelta, &UiTransform::SetSizeDelta);
}
void ObjectState::AnchorMin(Vector2& value) {
  Exchange(Rectangle(), value, &UiTransform::AnchorMin, &UiTransform::SetAnchorMin);
}
void ObjectState::AnchorMax(Vector2& value) {
  Exchange(Rectangle(), value, &UiTransform::AnchorMax, &UiTransform::SetAnchorMax);
}
void ObjectState::Pivot(Vector2& value) { Exchange(Rectangle(), value, &UiTransform::Pivot, &UiTransform::SetPivot); }

void ObjectState::Box(Vector3& center, Vector3& size) {
  const auto box = _object->GetComponent<BoxCollider>();
  // Both calls use the same direction, so centre and size are saved or restored together.
  Exchange(box, center, &BoxCollider::Center, &BoxCollider::SetCenter);
  Exchange(box, size, &BoxCollider::Size, &BoxCollider::SetSize);
}

void ObjectState::TrailTime(float& value) {
  TrailRenderer& trail = *_object->GetComponent<TrailRenderer>();
  if (_way == Way::IntoRecord) value = trail.time;
  else trail.time = value;
}

}  // namespace Lumora::Nimbra::InformationSave
