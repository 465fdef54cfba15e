#pragma once

#include "host/base/callbacks/destroyable.h"

namespace Brannock {

/// What clocks, routines and scenes are bound to: they end with it. Hot classes implement it.
class ISObject : public Lumora::Corla::IDestroyable {
  REFLECT()
};

/// The host's own. Each `Dispose` runs `OnDispose`, whose error is logged.
class SObjectInternal : public ISObject {
  REFLECT()
 public:
  PROPERTY bool Destroyed() const override { return _destroyed; }
  void Dispose() override;

 protected:
  virtual void OnDispose() {}

 private:
  bool _destroyed = false;
};

}  // namespace Brannock
