#pragma once

#include "host/hotcode/relays/ui_event_handle_manager.h"

/// One component for each notification of the user interface, so that an object takes only those that somebody wants.
namespace Brannock::UIProxies {

class UIProxyBase : public Engine::Component {
  REFLECT()
 public:
  PROPERTY virtual UIEventName EventName() const = 0;
  void Init(const Engine::Ref<UIEventHandleManager>& manager) { _manager = manager; }

 protected:
  void Trigger(const Engine::Value& data) {
    if (_manager) _manager->Trigger(EventName(), {data});
  }

 private:
  Engine::Ref<UIEventHandleManager> _manager;
};

class UIProxyBeginDrag : public UIProxyBase, public Engine::IBeginDragReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::BeginDrag; }
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyCancel : public UIProxyBase, public Engine::ICancelReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Cancel; }
  void OnCancel(const Engine::UiEventDataPtr& data) override { Trigger(data); }
};
class UIProxyDeselect : public UIProxyBase, public Engine::IDeselectReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Desecelct; }
  void OnDeselect(const Engine::UiEventDataPtr& data) override { Trigger(data); }
};
class UIProxyDrag : public UIProxyBase, public Engine::IDragReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Drag; }
  void OnDrag(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyDrop : public UIProxyBase, public Engine::IDropReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Drop; }
  void OnDrop(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyEndDrag : public UIProxyBase, public Engine::IEndDragReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::EndDrag; }
  void OnEndDrag(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyInitializePotentialDrag : public UIProxyBase, public Engine::IPotentialDragReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::InitiailizePotentialDrag; }
  void OnPotentialDrag(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyMove : public UIProxyBase, public Engine::IMoveReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Move; }
  void OnMove(const std::shared_ptr<Engine::AxisEventData>& data) override { Trigger(data); }
};
class UIProxyPointerClick : public UIProxyBase, public Engine::IPointerClickReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::PointerClick; }
  void OnPointerClick(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyPointerDown : public UIProxyBase, public Engine::IPointerDownReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::PointerDown; }
  void OnPointerDown(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyPointerEnter : public UIProxyBase, public Engine::IPointerEnterReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::PointerEnter; }
  void OnPointerEnter(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyPointerExit : public UIProxyBase, public Engine::IPointerExitReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::PointerExit; }
  void OnPointerExit(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyPointerUp : public UIProxyBase, public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::PointerUp; }
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxyScroll : public UIProxyBase, public Engine::IScrollReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Scroll; }
  void OnScroll(const Engine::PointerEventDataPtr& data) override { Trigger(data); }
};
class UIProxySelect : public UIProxyBase, public Engine::ISelectReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Select; }
  void OnSelect(const Engine::UiEventDataPtr& data) override { Trigger(data); }
};
class UIProxySubmit : public UIProxyBase, public Engine::ISubmitReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::Submit; }
  void OnSubmit(const Engine::UiEventDataPtr& data) override { Trigger(data); }
};
class UIProxyUpdateSelected : public UIProxyBase, public Engine::IUpdateSelectedReceiver {
  REFLECT()
 public:
  UIEventName EventName() const override { return UIEventName::UpdateSelected; }
  void OnUpdateSelected(const Engine::UiEventDataPtr& data) override { Trigger(data); }
};

}  // namespace Brannock::UIProxies
