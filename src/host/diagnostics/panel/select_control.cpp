/*
 * Shows one of a list of texts between two arrow buttons and steps through the list. A derived
 * class calls ShowValues to build the row. A press goes through GoBy, which looks up the shown
 * text and hands its neighbour to UpdateValue, converted by ValueOf. OnValueUpdated keeps the text
 * it shows, and the next step starts from there.
 */
#include "host/diagnostics/panel/select_control.h"

#include <algorithm>

#include "engine/core/unicode.h"
#include "host/diagnostics/panel/standard_controls.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

void Spinner::SetInteractable(bool interactable) {
  for (const auto& button : {previous, next}) button->SetInteractable(interactable);
}

void SelectControl::ShowValues(const Text& title, std::vector<Text> values) {
  const RowParts row = AddRowParts(Owner(), title);
  Title = row.title;
  Spinner = row.content->AddComponent<Debugging::Spinner>();
  Spinner->previous = AddRowButton(row.content, "Previous", "‹", [this] { GoToPrevious(); });
  Value = Widgets::AddLabel(row.content, "", 22, TextAnchor::MiddleCenter);
  ContentLayoutElement = Widgets::Size(Value->Owner(), 0);
  Spinner->next = AddRowButton(row.content, "Next", "›", [this] { GoToNext(); });
  DisableOnReadOnly = {Spinner->previous->Owner(), Spinner->next->Owner()};

  _values = std::move(values);
  Spinner->SetInteractable(!IsReadOnly());
  for (const Widget& object : DisableOnReadOnly) object->SetActive(!IsReadOnly());
  // The fixed width keeps the arrows from moving with every value. An empty list has no longest
  // text and leaves the width unset.
  const auto longest =
      std::ranges::max_element(_values, {}, [](const Text& value) { return Unicode::ToUtf16(value).size(); });
  if (longest != _values.end()) ContentLayoutElement->preferredWidth = Value->Measure(*longest).x;
}

void SelectControl::OnValueUpdated(const Engine::Value& newValue) {
  _lastValue = newValue.ToText();
  Value->SetText(_lastValue);
}

void SelectControl::GoBy(int32_t step) {
  const auto count = static_cast<int32_t>(_values.size());
  if (!count) return;
  const auto found = std::ranges::find(_values, _lastValue);
  auto index = static_cast<int32_t>(found - _values.begin());
  // From a value that isn't listed, one comes to the first, or back to the last but one, of two values to the last.
  if (index == count) index = step > 0 ? -1 : std::max(count - 1, 2);
  // Adding count keeps the sum from being negative, so that both ends wrap: of four values, index
  // 0 and step -1 give 3, index 3 and step 1 give 0.
  const int32_t wanted = (index + step + count) % count;
  UpdateValue(ValueOf(_values[static_cast<size_t>(wanted)]));
}

}  // namespace Lumora::Nimbra::Debugging
