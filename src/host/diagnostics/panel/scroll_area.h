#pragma once

#include "host/diagnostics/panel/widgets.h"

namespace Lumora::Nimbra::Debugging {

/// A window onto something higher. A finger drags it up and down, and so does the wheel of a mouse.
class HIDDEN ScrollArea : public Engine::Component, public Engine::IDragReceiver, public Engine::IScrollReceiver {
 public:
  static Engine::Ref<ScrollArea> AddTo(const Widgets::Widget& parent, const Engine::Text& name);

  /// What is seen. It is as high as its children want it to be, which stand one below the other.
  const Widgets::Widget& Content() const { return _content; }
  float Offset() const;  ///< How far the content has moved up.
  float VisibleHeight() const;

  void OnDrag(const Engine::PointerEventDataPtr& data) override;
  void OnScroll(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnLateUpdate() override;

 private:
  void MoveBy(float distance);

  Widgets::Widget _content;
};

}  // namespace Lumora::Nimbra::Debugging
