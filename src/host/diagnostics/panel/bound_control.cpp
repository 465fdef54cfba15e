/*
 * Connects option properties with the controls that display them. Add picks a kind of control for
 * the property's type, makes a row for it and binds it, which builds the widgets and shows the
 * first value. A change made through a control or an action button then refreshes the controls
 * below the same root, since one value may affect another.
 */
#include "host/diagnostics/panel/bound_control.h"

#include <algorithm>
#include <ranges>

#include "engine/core/guarded.h"
#include "host/diagnostics/panel/standard_controls.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

void BoundControl::Bind(const Text& propertyName, OptionProperty property) {
  _propertyName = propertyName;
  _property = std::move(property);
  // The widgets must exist before Refresh, which hands the value to OnValueUpdated.
  OnBind(_propertyName, *_property.type);
  Refresh();
}

void BoundControl::Refresh() {
  Guarded([this] { OnValueUpdated(_property.get()); });
}

void BoundControl::UpdateValue(const Value& newValue) {
  if (IsReadOnly()) return;
  // The root is fetched before the setter runs, because the setter may destroy this control's row.
  const Widget root = Owner()->Root();
  Guarded([&] { _property.set(newValue); });
  OptionControls::RefreshBelow(root);
}

std::vector<OptionControls::Kind>& OptionControls::Kinds() {
  static auto& kinds = *new std::vector<Kind>(StandardControls());
  return kinds;
}

Ref<BoundControl> OptionControls::Add(const Widget& parent, const Text& name, const OptionProperty& property) {
  // Searching from the back lets a control registered later win over the standard ones, which are
  // put in first.
  const auto newest = Kinds() | std::views::reverse;
  const auto kind = std::ranges::find_if(
      newest, [&](const Kind& each) { return each.sample->CanBind(*property.type, !property.set); });
  if (kind == newest.end()) {
    throw NotSupportedException(fmt::format("The debug panel can't show {}.", property.type->Type().FullName()));
  }
  const Widget row = Widgets::AddBox(parent, name, Widgets::Colors::kRow)->Owner();
  Widgets::Size(row, Widgets::kRowWidth);
  const Ref<BoundControl> control = kind->addTo(row);
  control->Bind(name, property);
  return control;
}

Ref<Button> OptionControls::AddAction(const Widget& parent, const Text& name, Action<> action) {
  const Widget root = parent->Root();
  const Ref<Button> button = Widgets::AddButton(parent, name, name, [root, action = std::move(action)] {
    Guarded(action);
    // The action may itself destroy the panel's widgets, so the captured root is checked again.
    if (root) RefreshBelow(root);
  });
  Widgets::Size(button->Owner(), Widgets::kRowWidth);
  return button;
}

void OptionControls::Add(const Widget& parent, const Option& option) {
  if (option.property.type) Add(parent, option.name, option.property);
  else AddAction(parent, option.name, option.action);
}

void OptionControls::RefreshBelow(const Widget& root) {
  for (const Ref<BoundControl>& control : root->GetComponentsInChildren<BoundControl>()) {
    // Refreshing one control can destroy another that is already in this list.
    if (control) control->Refresh();
  }
}

}  // namespace Lumora::Nimbra::Debugging
