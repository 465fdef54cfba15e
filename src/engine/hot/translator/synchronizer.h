#pragma once

#include <deque>

#include "engine/cil/body.h"

namespace Engine::Hot {

class Runtime;

namespace Translation {

/// For methods marked `MethodImplOptions.Synchronized`. The bodies that it has changed refer to it.
class Synchronizer {
 public:
  explicit Synchronizer(Runtime&) {}

  /// Puts the whole body into `lock (this)`, or for a static method into the lock of its type.
  void Wrap(const Cil::MethodDef& method, Cil::Body& body);

 private:
  std::deque<Cil::Type> _owners;
};

}  // namespace Translation
}  // namespace Engine::Hot
