#pragma once

#include "engine/hot/adaptor.h"
#include "host/hotcode/domains/s_object.h"

namespace Brannock {

/// Stands for a scene object of hot code. When its domain is disposed the object counts as destroyed, so that clocks and
/// callbacks that are bound to it end.
class ISObjectAdaptor : public Engine::Hot::Adaptor, public ISObject {
 public:
  bool Destroyed() const override { return !IsAlive() || Ask<bool>("get_Destroyed"); }
  void Dispose() override {
    if (IsAlive()) Ask("Dispose");
  }
};

}  // namespace Brannock
