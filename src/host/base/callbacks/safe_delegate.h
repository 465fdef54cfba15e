#pragma once

#include "engine/core/delegate.h"
#include "engine/core/value.h"
#include "host/base/callbacks/destroyable.h"

/// Callbacks that do nothing once their owner is gone.
///
///     auto loaded = std::make_shared<SafeAction<Text>>(panel, [](Text name) { ... });
///     loaded->Invoke("map");     // does nothing, now and for ever, once the panel is gone or destroyed
///
/// A callback doesn't keep its owner alive; somebody else must do that.
namespace Lumora::Corla {

class SafeDelegateBase {
  REFLECT()
 public:
  virtual ~SafeDelegateBase() = default;
  /// The owner, or none once it no longer exists.
  PROPERTY IDestroyablePtr RefObj() const { return _thisObj.lock(); }

 protected:
  explicit SafeDelegateBase(const IDestroyablePtr& thisObj) : _thisObj(thisObj) {}
  /// The owner while callbacks may reach it. After the first "none" it is never found again.
  IDestroyablePtr LivingOwner() {
    IDestroyablePtr owner = RefObj();
    if (owner && !owner->Destroyed()) return owner;
    _thisObj.reset();
    return nullptr;
  }

 private:
  std::weak_ptr<IDestroyable> _thisObj;
};

/// The owner of a callback that C# wraps itself: see safe_delegate.cs.
class SafeDelegateOwner : public SafeDelegateBase {
  REFLECT()
 public:
  explicit SafeDelegateOwner(const IDestroyablePtr& thisObj) : SafeDelegateBase(thisObj) {}
};

class SafeDelegate : public SafeDelegateBase {
  REFLECT()
 public:
  /// Calls the callback with arguments whose types are only known at run time.
  virtual Engine::Value DynamicInvoke(const Engine::Array<Engine::Value>& args) = 0;

 protected:
  using SafeDelegateBase::SafeDelegateBase;
};

template <class R, class... A>
class SafeDelegateOf : public SafeDelegate {
 public:
  using Callback = Engine::Delegate<R(A...)>;

  SafeDelegateOf(const IDestroyablePtr& thisObj, Callback del) : SafeDelegate(thisObj), _del(std::move(del)) {}

  R Invoke(A... arguments) {
    if (IDestroyablePtr owner = LivingOwner()) {
      Callback callback = _del;  // the call may end this delegate
      return callback(std::forward<A>(arguments)...);
    }
    _del = nullptr;
    return R();
  }
  Engine::Value DynamicInvoke(const Engine::Array<Engine::Value>& args) override {
    if (IDestroyablePtr owner = LivingOwner()) {
      Callback callback = _del;
      return Engine::TypeOf<Callback>().delegate->invoke(&callback, args.Span());
    }
    _del = nullptr;
    return {};
  }

 private:
  Callback _del;
};

template <class... A>
using SafeAction = SafeDelegateOf<void, A...>;
/// A callback with a result: `SafeFunc<int, Text>` takes a text and returns an int. Once the owner is gone, it returns
/// `R()`.
template <class R, class... A>
using SafeFunc = SafeDelegateOf<R, A...>;

}  // namespace Lumora::Corla
