#pragma once

#include <memory>

namespace Lumora::Nimbra::Paint {

/// The one object of a class, while there is one.
template <class T>
std::shared_ptr<T>& Kept() {
  static std::shared_ptr<T> kept;
  return kept;
}
template <class T>
const std::shared_ptr<T>& KeptOrNew() {
  if (!Kept<T>()) Kept<T>() = std::make_shared<T>();
  return Kept<T>();
}

/// Ends all painters, with the canvases and callbacks of the game that used them.
void ForgetPainters();

}  // namespace Lumora::Nimbra::Paint
