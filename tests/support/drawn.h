#pragma once

#include "engine/scene/frame.h"
#include "engine/scene/transform.h"

namespace Engine {

/// Where an object was in the last picture. What shakes is back in its place as soon as the frame is drawn.
class Drawn {
 public:
  explicit Drawn(Ref<Transform> object) : _object(std::move(object)) { Frame::At(Frame::Drawing) += _look; }
  ~Drawn() { Frame::At(Frame::Drawing) -= _look; }
  Drawn(const Drawn&) = delete;

  Vector3 position, scale;

 private:
  Ref<Transform> _object;
  const Action<> _look = [this] {
    if (!_object) return;
    position = _object->Position();
    scale = _object->LocalScale();
  };
};

}  // namespace Engine
