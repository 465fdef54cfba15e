#pragma once

#include "engine/scene/scene_object.h"
#include "engine/ui/ui_transform.h"

namespace Lumora::Nimbra::InformationSave {

/// Brings parts of an object's state into a record, or out of it. So a record names its fields only once:
///
///     void Exchange(ObjectState& state) { state.Position(position), state.EulerAngles(eulerAngles); }
///
/// Throws `NullReferenceException` when the object lacks the component that has the state.
class ObjectState {
 public:
  enum class Way { IntoRecord, IntoObject };
  ObjectState(Engine::Ref<Engine::SceneObject> object, Way way) : _object(std::move(object)), _way(way) {}

  void Position(Engine::Vector3& value);
  void LocalPosition(Engine::Vector3& value);
  void EulerAngles(Engine::Vector3& value);
  void LocalEulerAngles(Engine::Vector3& value);
  void LocalScale(Engine::Vector3& value);
  void Camera(bool& orthographic, float& orthographicSize, float& fieldOfView);
  void AnchoredPosition(Engine::Vector3& value);  ///< Its z is 0, and isn't given to the object.
  void SizeDelta(Engine::Vector2& value);
  void AnchorMin(Engine::Vector2& value);
  void AnchorMax(Engine::Vector2& value);
  void Pivot(Engine::Vector2& value);
  void Box(Engine::Vector3& center, Engine::Vector3& size);
  void TrailTime(float& value);

 private:
  template <class T, class V, class Getter, class Setter>
  void Exchange(const Engine::Ref<T>& owner, V& value, Getter get, Setter set) {
    T& state = *owner;
    if (_way == Way::IntoRecord) value = (state.*get)();
    else (state.*set)(value);
  }
  Engine::Ref<Engine::UiTransform> Rectangle() const;

  Engine::Ref<Engine::SceneObject> _object;
  Way _way;
};

}  // namespace Lumora::Nimbra::InformationSave
