#pragma once

#include "host/diagnostics/panel/bound_control.h"

namespace Lumora::Nimbra::Debugging {

/// Two buttons, for the value before and the one after.
class HIDDEN Spinner : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> previous, next;
  void SetInteractable(bool interactable);
};

/// Lets one choose one of a few texts. Derived classes say which, and what a text stands for.
class HIDDEN SelectControl : public BoundControl {
 public:
  Engine::Ref<Engine::LayoutElement> ContentLayoutElement;  ///< As wide as the widest value.
  std::vector<Widgets::Widget> DisableOnReadOnly;           ///< Shown only when the value can be changed.
  Engine::Ref<Debugging::Spinner> Spinner;
  Engine::Ref<Engine::Label> Title;
  Engine::Ref<Engine::Label> Value;

  void GoToNext() { GoBy(1); }
  void GoToPrevious() { GoBy(-1); }

 protected:
  void ShowValues(const Engine::Text& title, std::vector<Engine::Text> values);
  void OnValueUpdated(const Engine::Value& newValue) override;
  virtual Engine::Value ValueOf(const Engine::Text& text) const { return text; }

 private:
  void GoBy(int32_t step);
  std::vector<Engine::Text> _values;
  Engine::Text _lastValue;  // the one that is shown
};

}  // namespace Lumora::Nimbra::Debugging
