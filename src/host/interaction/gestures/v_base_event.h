#pragma once

#include "engine/physics/physics.h"
#include "engine/ui/ui_transform.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Lets fingers reach an object that is only seen in a picture: a camera draws it into a texture, and the screen shows
/// that on a rectangle of the UI, or on a surface between two points. The object needs a collider.
///
/// The component follows one finger at a time, if that came down on the object. The mouse isn't noticed.
class VBaseEvent : public Engine::Component {
  REFLECT()
 public:
  enum class RenderType { RawImage, Model, Null };

  PROPERTY bool DownState = false;  ///< Whether a finger is being followed.
  PROPERTY Engine::Ref<Engine::Camera> RenderTexutreCamera;

  /// Tells on which rectangle the picture is shown. `screenCamera` only counts without a canvas, which knows its own.
  virtual void Init(Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::UiTransform> screen,
                    Engine::Ref<Engine::Camera> renderTextureCamera);
  /// The same for a surface that `screenCamera` sees. Its lower left corner is at `point0`, and its upper right one at
  /// `point1`.
  virtual void Init(Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::Transform> point0,
                    Engine::Ref<Engine::Transform> point1, Engine::Ref<Engine::Camera> renderTextureCamera);
  /// The ray from the picture's camera through what a point of the screen shows.
  Engine::Ray GetRay(const Engine::Vector2& screen) const;

 protected:
  // What the finger does, with its place on the screen.
  virtual void Began([[maybe_unused]] const Engine::Vector2& screen) {}
  virtual void Moved([[maybe_unused]] const Engine::Vector2& screen) {}
  virtual void Stationary([[maybe_unused]] const Engine::Vector2& screen) {}
  virtual void Ended([[maybe_unused]] const Engine::Vector2& screen) {}

  HIDDEN std::optional<Engine::Ray> FindRay(const Engine::Vector2& screen) const;  ///< None when no picture is shown.
  HIDDEN bool IsHit(const Engine::Vector2& screen) const;
  HIDDEN void Release(const Engine::Vector2& screen);  ///< Stops following the finger, as if it were lifted there.

  void OnUpdate() override;

 private:
  std::optional<Engine::Vector2> GetViewportPosition(const Engine::Vector2& screen) const;

  RenderType _renderType = RenderType::RawImage;
  Engine::Ref<Engine::Camera> _screenCamera;
  Engine::Ref<Engine::UiTransform> _screen;
  Engine::Ref<Engine::Transform> _point0, _point1;
  int32_t _fingerId = 0;
};

/// Tells when a finger comes down on an object in a picture.
class VDownEvent : public VBaseEvent {
  REFLECT()
 public:
  void OnVDown(Engine::Action<> callback) { _downAction1 = std::move(callback); }
  void OnVDown(Engine::Action<Engine::Ref<VDownEvent>> callback) { _downAction2 = std::move(callback); }

 protected:
  void Began(const Engine::Vector2& screen) override;

 private:
  Engine::Action<> _downAction1;
  Engine::Action<Engine::Ref<VDownEvent>> _downAction2;
};

/// Tells when a finger that came down on an object in a picture is lifted there, however far it went in between.
class VClickEvent : public VBaseEvent {
  REFLECT()
 public:
  void OnVClick(Engine::Action<> callback) { _clickAction1 = std::move(callback); }
  void OnVClick(Engine::Action<Engine::Ref<VClickEvent>> callback) { _clickAction2 = std::move(callback); }

 protected:
  void Ended(const Engine::Vector2& screen) override;

 private:
  Engine::Action<> _clickAction1;
  Engine::Action<Engine::Ref<VClickEvent>> _clickAction2;
};

}  // namespace Lumora::Nimbra::Interaction
