#pragma once

#include <memory>

#include "engine/core/disposable.h"

namespace Lumora::Corla {

/// Something that can be released, and tells whether it has been. Callbacks are bound to owners of this kind.
class IDestroyable : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual bool Destroyed() const = 0;
};
using IDestroyablePtr = std::shared_ptr<IDestroyable>;

/// Runs `OnDispose` once. `Destroyed` is true from its end on, even if it failed. The caller of `Dispose` must hold the
/// object until then: `OnDispose` may drop it everywhere else.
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

/// A lifetime and nothing else.
class SimpleDestroyable : public Destroyable {
  REFLECT()
 protected:
  void OnDispose() override {}
};

}  // namespace Lumora::Corla
