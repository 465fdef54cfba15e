#pragma once

#include <span>

#include "engine/core/delegate.h"
#include "engine/core/value.h"
#include "host/base/destroyable.h"

/// Callbacks that end with their owner.
///
///     auto loaded = std::make_shared<SafeAction<Text>>(panel, [](Text name) { ... });
///     loaded->Invoke("map");     // does nothing, now and for ever, once the panel is gone or destroyed
///
/// The owner is held weakly: somebody else must keep it.
namespace Lumora::Corla {

class SafeDelegateBase {
  REFLECT()
 public:
  virtual ~SafeDelegateBase() = default;
  /// The owner while it exists.
  PROPERTY IDestroyablePtr RefObj() const { return _thisObj.lock(); }

 protected:
  explicit SafeDelegateBase(const IDestroyablePtr& thisObj) : _thisObj(thisObj) {}
  std::weak_ptr<IDestroyable> _thisObj;
};

class SafeDelegate : public SafeDelegateBase {
  REFLECT()
 public:
  virtual Engine::Value DynamicInvoke(std::span<const Engine::Value> args) = 0;

 protected:
  using SafeDelegateBase::SafeDelegateBase;
};

template <class R, class... A>
class SafeDelegateOf : public SafeDelegate {
 public:
  using Callback = Engine::Delegate<R(A...)>;

  SafeDelegateOf(const IDestroyablePtr& thisObj, Callback del) : SafeDelegate(thisObj), _del(std::move(del)) {}

  R Invoke(A... arguments) {
    IDestroyablePtr owner = RefObj();
    if (owner && !owner->Destroyed()) return Callback(_del)(std::forward<A>(arguments)...);
    _thisObj.reset();
    _del = nullptr;
    return R();
  }
  Engine::Value DynamicInvoke(std::span<const Engine::Value> args) override {
    IDestroyablePtr owner = RefObj();
    if (owner && !owner->Destroyed()) {
      Callback callback = _del;
      return Engine::TypeOf<Callback>().delegate->invoke(&callback, args);
    }
    _thisObj.reset();
    _del = nullptr;
    return {};
  }

 private:
  Callback _del;
};

template <class... A>
using SafeAction = SafeDelegateOf<void, A...>;
/// Gives `R()` when the owner is gone: `SafeFunc<int, Text>` takes a text and returns an int.
template <class R, class... A>
using SafeFunc = SafeDelegateOf<R, A...>;

}  // namespace Lumora::Corla
