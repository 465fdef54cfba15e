#pragma once

#include <memory>

#include "engine/core/disposable.h"

namespace Lumora::Corla {

/// An object that can be released and tells whether it has been. The owners of callbacks are of this kind.
class IDestroyable : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual bool Destroyed() const = 0;
};
using IDestroyablePtr = std::shared_ptr<IDestroyable>;

/// Calls `OnDispose` once. `Destroyed` is true when `OnDispose` has ended, even if it has thrown. The caller of
/// `Dispose` must keep the object alive until then, because `OnDispose` may remove all other references to it.
class Destroyable : public IDestroyable {
  REFLECT()
 public:
  PROPERTY bool Destroyed() const override { return _destroyed; }
  void Dispose() override;

 protected:
  virtual void OnDispose() = 0;

 private:
  bool _diposing = false;
  bool _destroyed = false;
};

/// An owner for callbacks that does nothing else.
class SimpleDestroyable : public Destroyable {
  REFLECT()
 protected:
  void OnDispose() override {}
};

}  // namespace Lumora::Corla
