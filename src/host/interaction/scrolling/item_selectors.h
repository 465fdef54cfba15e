#pragma once

#include <map>

#include "engine/ui/pointer_events.h"
#include "host/interaction/scrolling/scroll_panel.h"

/// Beside a `ScrollPanel` they decide when somebody has chosen an item. The panel installs them itself.
namespace Lumora::Nimbra::Interaction {

class ScrollPanelItemSelectorBase : public Engine::Component {
  REFLECT()
 public:
  HIDDEN const Engine::Ref<ScrollPanel>& Panel() const { return _scrollPanel; }
  void SetScroll(const Engine::Ref<ScrollPanel>& scroll) { _scrollPanel = scroll; }

 protected:
  /// Keeps the item under a pointer that went down, or none.
  HIDDEN void RememberItem(const Engine::PointerEventDataPtr& data);

  Engine::Ref<ScrollPanel> _scrollPanel;
  HIDDEN std::map<int32_t, Engine::Ref<ScrollPanelItem>> _items;  // by the pointers that pressed them
};

/// Selects the item that is tapped.
class ScrollPanelItemSelectorClick
    : public ScrollPanelItemSelectorBase,
      public Engine::IPointerDownReceiver,
      public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  void OnPointerDown(const Engine::PointerEventDataPtr& data) override { RememberItem(data); }
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnCreate() override;
  void OnPause(bool) override { _items.clear(); }

 private:
  HIDDEN float _tolerance = 0;  // how far a tap may move, in pixels
};

/// Selects the item that is pulled out of the list, across the way of scrolling.
class ScrollPanelItemSelectorDrag
    : public ScrollPanelItemSelectorBase,
      public Engine::IPointerDownReceiver,
      public Engine::IBeginDragReceiver,
      public Engine::IDragReceiver,
      public Engine::IEndDragReceiver {
  REFLECT()
 public:
  void OnPointerDown(const Engine::PointerEventDataPtr& data) override { RememberItem(data); }
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override;
  void OnDrag(const Engine::PointerEventDataPtr&) override {}
  void OnEndDrag(const Engine::PointerEventDataPtr& data) override { _items.erase(data->pointerId); }

 protected:
  void OnPause(bool) override { _items.clear(); }
};

/// The base of a game's own selectors: `panel.ChangeItemSelectionMode<LongPressSelector>()`.
class ScrollPanelItemSelectorCustom : public ScrollPanelItemSelectorBase {
  REFLECT()
 public:
  void FireSelectEvent(const Engine::Ref<ScrollPanelItem>& item);  ///< Selects the item.
};

}  // namespace Lumora::Nimbra::Interaction
