#pragma once

#include "engine/hot/adaptor.h"
#include "host/hotcode/domains/s_object.h"

namespace Brannock {

/// A scene object of hot code. It counts as destroyed once its domain has gone, so whatever is bound to it ends.
class ISObjectAdaptor : public Engine::Hot::Adaptor, public ISObject {
 public:
  bool Destroyed() const override { return !IsAlive() || Ask<bool>("get_Destroyed"); }
  void Dispose() override {
    if (IsAlive()) Ask("Dispose");
  }
};

}  // namespace Brannock
