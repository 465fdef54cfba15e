#pragma once

#include "engine/scene/hot_code.h"

namespace Lumora::Nimbra::Paint {

/// The one object of a class, while there is one. It goes with the game that has asked for it first.
template <class T>
std::shared_ptr<T>& Kept() {
  static std::shared_ptr<T> kept;
  return kept;
}
template <class T>
const std::shared_ptr<T>& KeptOrNew() {
  if (!Kept<T>()) {
    Kept<T>() = std::make_shared<T>();
    Engine::HotCode::AtEndOfCaller([] { Kept<T>() = nullptr; });
  }
  return Kept<T>();
}

}  // namespace Lumora::Nimbra::Paint
