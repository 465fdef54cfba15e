#pragma once

#include "engine/core/dictionary.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/pointer_events.h"

namespace Brannock {

namespace UIProxies {
class UIProxyBase;
}

/// What can happen to an object of the user interface.
enum class UIEventName {
  BeginDrag,
  Cancel,
  Desecelct,
  Drag,
  Drop,
  EndDrag,
  InitiailizePotentialDrag,
  Move,
  PointerClick,
  PointerDown,
  PointerEnter,
  PointerExit,
  PointerUp,
  Scroll,
  Select,
  Submit,
  UpdateSelected,
};

/// An event with somebody who wants to hear of it. `Cancel`, `Desecelct`, `Select`, `Submit` and `UpdateSelected` take an
/// `Action<UiEventData>`, `Move` any delegate that takes an `AxisEventData`, and all others an `Action<PointerEventData>`.
class UIEventHandleData {
  REFLECT()
 public:
  UIEventHandleData(UIEventName name, Engine::Value handler) : _name(name), _handler(std::move(handler)) {}
  UIEventHandleData(UIEventName name, Engine::Action<Engine::PointerEventDataPtr> handler)
      : UIEventHandleData(name, Engine::Value(std::move(handler))) {}
  UIEventHandleData(UIEventName name, Engine::Action<Engine::UiEventDataPtr> handler)
      : UIEventHandleData(name, Engine::Value(std::move(handler))) {}
  UIEventHandleData(UIEventName name, Engine::Action<std::shared_ptr<Engine::AxisEventData>> handler)
      : UIEventHandleData(name, Engine::Value(std::move(handler))) {}

  PROPERTY UIEventName Name() const { return _name; }
  PROPERTY const Engine::Value& Handler() const { return _handler; }

 private:
  const UIEventName _name;
  const Engine::Value _handler;
};
using UIEventHandleDataPtr = std::shared_ptr<UIEventHandleData>;

/// Lets hot code hear what hands do to an object.
///
///     button.HandleUIEvent(new UIEventHandleData(UIEventName.PointerClick, (PointerEventData e) => Open()));
///
/// The object takes no other notifications than those. An error of a callback is logged, and the next one is called; only
/// that of a `Move` ends the event.
class UIEventHandleManager : public Engine::Component {
  REFLECT()
  using Object = const Engine::Ref<Engine::SceneObject>&;

 public:
  // Objects that are destroyed or missing are passed over.
  static void RegisterHandler(Object obj, const UIEventHandleDataPtr& data);
  static void RegisterHandlers(Object obj, const std::vector<UIEventHandleDataPtr>& dataList);
  static void UnRegisterHandler(Object obj, const UIEventHandleDataPtr& data);
  static void UnRegisterHandlers(Object obj, const std::vector<UIEventHandleDataPtr>& dataList);

  void RegisterEvent(UIEventName name, const Engine::Value& handler);
  void UnRegisterEvent(UIEventName name, const Engine::Value& handler);  ///< Takes the first equal one off.
  Engine::Ref<UIProxies::UIProxyBase> CreateProxy(UIEventName name);     ///< The component that hears of the event.
  void Trigger(UIEventName name, const Engine::Array<Engine::Value>& args);

 protected:
  void OnCreate() override;

 private:
  Engine::Dictionary<UIEventName, std::vector<Engine::Value>> handlerDict;
  std::vector<Engine::Ref<UIProxies::UIProxyBase>> proxies;
};

}  // namespace Brannock
