#include "engine/ui/controls.h"

#include "engine/core/unicode.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"

namespace Engine {

void Selectable::SetInteractable(bool interactable) {
  _interactable = interactable;
  ShowState();
}
bool Selectable::IsInteractable() const {
  if (!_interactable) return false;
  for (Ref<SceneObject> object = Owner(); object; object = object->Parent()) {
    const Ref<OpacityGroup> group = object->GetComponent<OpacityGroup>();
    if (!group || !group->Enabled()) continue;
    if (!group->interactable) return false;
    if (group->ignoresParents) break;
  }
  return true;
}

void Selectable::ShowState() {
  const Ref<Graphic> graphic = targetGraphic ? targetGraphic : Owner() ? Owner()->GetComponent<Graphic>() : nullptr;
  if (transition != SelectableTransition::ColorTint || !graphic) return;
  const Color white{1, 1, 1, 1};
  graphic->SetTint(!IsInteractable() ? disabledColor : _pressed ? pressedColor : white);
}

void Selectable::OnPointerDown(const PointerEventDataPtr&) {
  _pressed = IsInteractable();
  ShowState();
}
void Selectable::OnPointerUp(const PointerEventDataPtr&) {
  _pressed = false;
  ShowState();
}
void Selectable::OnPointerEnter(const PointerEventDataPtr&) {}
void Selectable::OnPointerExit(const PointerEventDataPtr&) {}

void Button::OnPointerClick(const PointerEventDataPtr&) {
  if (IsActiveAndEnabled() && IsInteractable() && onClick) onClick->Invoke();
}
void Button::OnSubmit(const UiEventDataPtr&) { OnPointerClick(nullptr); }

void Toggle::SetIsOn(bool on) {
  if (checkmark) checkmark->SetEnabled(on);
  if (on == std::exchange(_isOn, on)) return;
  if (onValueChanged) onValueChanged->Invoke(on);
}
void Toggle::OnEnable() {
  Selectable::OnEnable();
  if (checkmark) checkmark->SetEnabled(_isOn);
}
void Toggle::OnPointerClick(const PointerEventDataPtr&) {
  if (IsActiveAndEnabled() && IsInteractable()) SetIsOn(!_isOn);
}

void InputField::SetText(Text text) {
  if (text == nullptr) text = "";
  if (text == _text) return;
  _text = std::move(text);
  if (label) label->SetText(_text);
  if (onValueChanged) onValueChanged->Invoke(_text);
}
void InputField::OnPointerClick(const PointerEventDataPtr&) {
  if (const Ref<EventSystem> system = EventSystem::Current(); system && IsInteractable()) system->Select(Owner());
}
void InputField::OnUpdateSelected(const UiEventDataPtr&) {
  std::string text = _text.String();
  if (Input::IsKeyDown(Key::Backspace)) {
    while (!text.empty() && (static_cast<uint8_t>(text.back()) & 0xC0) == 0x80) text.pop_back();
    if (!text.empty()) text.pop_back();
  }
  const Text typed = Input::TypedText();
  const auto letters = [](std::string_view all) {
    return std::ranges::count_if(all, [](char byte) { return (static_cast<uint8_t>(byte) & 0xC0) != 0x80; });
  };
  if (characterLimit <= 0 || letters(text + typed.String()) <= characterLimit) text += typed.View();
  SetText(text);
  if (Input::IsKeyDown(Key::Return) && onEndEdit) onEndEdit->Invoke(_text);
}

}  // namespace Engine
