/*
 * Turns presses, clicks, keys and selection into button calls, switched toggles and edited text.
 * Selectable holds on to press data that the event dispatcher goes on changing, and works out its
 * tint from them anew in each late update. A text field is edited from OnSelect to OnDeselect: in
 * between, OnUpdateSelected takes keys and places the caret, and Leave gives up the selection,
 * which leads to OnDeselect and the end event.
 */
#include "engine/ui/controls.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"
#include "engine/ui/letters.h"
#include "engine/ui/opacity_groups.h"

namespace Engine {

bool Selectable::IsInteractable() const {
  return _interactable && AllOpacityGroups(Owner(), &OpacityGroup::interactable);
}

void Selectable::ShowState() {
  constexpr Color kNone{1, 1, 1, 1};
  const auto leadsToClick = [&](const PointerEventDataPtr& press) {
    return press->pointerEnter && press->pointerEnter->IsBelow(Owner()) && !press->dragging;
  };
  // A release clears pointerPress in the shared data, so finished presses drop out here. The
  // dispatcher sets that field only after OnPointerDown has returned, so it can't be checked
  // there.
  std::erase_if(_presses, [&](const PointerEventDataPtr& press) { return press->pointerPress != Owner(); });
  const bool isPressed = std::ranges::any_of(_presses, leadsToClick);
  Ref<Graphic> graphic;
  if (transition == SelectableTransition::ColorTint)
    graphic = targetGraphic ? targetGraphic : Owner()->GetComponent<Graphic>();
  // If the target or the transition changes, the former graphic would otherwise keep its pressed
  // or disabled colour.
  if (_tinted && _tinted != graphic) _tinted->SetTint(kNone);
  _tinted = graphic;
  if (graphic) graphic->SetTint(!IsInteractable() ? disabledColor : isPressed ? pressedColor : kNone);
}

void Selectable::OnPointerDown(const PointerEventDataPtr& data) {
  if (data) _presses.push_back(data);
}

void Button::OnPointerClick(const PointerEventDataPtr&) {
  if (IsActiveAndEnabled() && IsInteractable() && onClick) onClick->Invoke();
}
void Button::OnSubmit(const UiEventDataPtr&) { OnPointerClick(nullptr); }

void Toggle::SetIsOn(bool on) {
  if (checkmark) checkmark->SetEnabled(on);
  // The new value is stored before the event, so a receiver that sets the same value again raises
  // nothing more.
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

namespace {

/// As much of the end of a text as a label has room for, with a caret behind it.
Text EndThatFits(const Label& label, const Text& text) {
  const Vector2 room = label.GetRectangle()->GetRect().Size();
  const bool showsAllLines = label.GetVerticalOverflow() == VerticalOverflow::Overflow;
  // In a label lower than one line, even a single letter would otherwise count as too tall.
  const float height = std::max(room.y, label.Measure("|").y);
  const auto letters = LettersOf(text.View());
  const auto from = [&](size_t letter) {
    return Text(text.View().substr(static_cast<size_t>(letters[letter].data() - text.View().data())));
  };
  const auto isTooLong = [&](size_t first) {
    const Vector2 size = label.Measure(from(first) + "|", room);
    return size.x > room.x || (!showsAllLines && size.y > height);
  };
  if (letters.size() < 2 || !isTooLong(0)) return text;
  // Halving works because every end shorter than a fitting one fits, too. With five letters and
  // room for three, starts 0 and 1 are too long and 2 is taken. If none of 1 to 3 fits, the search
  // ends at 4, the last letter.
  return from(*std::ranges::partition_point(std::views::iota(size_t{1}, letters.size() - 1), isTooLong));
}

}  // namespace

void InputField::SetText(Text text) {
  if (text == nullptr) text = "";
  if (text == _text) return;
  _text = std::move(text);
  ShowText();
  if (onValueChanged) onValueChanged->Invoke(_text);
}
void InputField::OnEnable() {
  Selectable::OnEnable();
  ShowText();
}
void InputField::OnDisable() {
  Selectable::OnDisable();
  // Called directly, since the dispatcher passes over components that aren't enabled. Should Leave
  // bring a second call, _isEdited is false by then and onEndEdit isn't raised twice.
  OnDeselect(nullptr);
  Leave();
}
void InputField::OnPause(bool paused) {
  if (paused) Leave();
}
void InputField::Leave() {
  const Ref<EventSystem> system = EventSystem::Current();
  if (system && system->Selected() == Owner()) system->Select(nullptr);
}

void InputField::OnPointerClick(const PointerEventDataPtr&) {
  if (const Ref<EventSystem> system = EventSystem::Current(); system && IsInteractable()) system->Select(Owner());
}
void InputField::OnSelect(const UiEventDataPtr&) {
  // A press can select a field that isn't interactable. No edit begins then, and the next
  // OnUpdateSelected leaves.
  _isEdited = IsInteractable();
  _caretTime = Time::UnscaledNow();
  ShowText();
}
void InputField::OnUpdateSelected(const UiEventDataPtr&) {
  if (!IsInteractable()) return Leave();
  TakeKeys();
  // Keys come first, so that letters typed in the same frame as Return are part of the text that
  // onEndEdit gets.
  if (Input::IsKeyDown(Key::Return)) return Leave();
  ShowCaret();
  Input::SetTypingPlace(PlaceOnScreen());
}
Rect InputField::PlaceOnScreen() const {
  const Array<Vector3> corners = GetTransform().As<UiTransform>()->WorldCorners();
  const Ref<Canvas> canvas = Owner()->GetComponentInParents<Canvas>();
  const Ref<Camera> camera = canvas ? canvas->EventCamera() : nullptr;
  const auto onScreen = [&](const Vector3& corner) { return (camera ? camera->WorldToScreen(corner) : corner).XY(); };
  return Rect::FromCorners(onScreen(corners[0]), onScreen(corners[2]));
}
void InputField::OnDeselect(const UiEventDataPtr&) {
  if (_caret) Destroy(_caret->Owner());
  if (!std::exchange(_isEdited, false)) return;
  ShowText();
  if (onEndEdit) onEndEdit->Invoke(_text);
}

void InputField::TakeKeys() {
  std::string text = _text.String();
  const auto keepLetters = [&](size_t most) {
    const auto letters = LettersOf(text);
    if (letters.size() > most) text.resize(static_cast<size_t>(letters[most].data() - text.data()));
  };
  size_t count = LettersOf(text).size();
  if (Input::IsKeyStruck(Key::Backspace) && count > 0) keepLetters(--count);
  text += Input::TypedText().View();
  // Only typing is limited; longer text set by code stays. With a limit of 5, typing two letters
  // after four keeps one. Eight letters stay eight, or become seven after Backspace.
  if (characterLimit > 0) keepLetters(std::max(static_cast<size_t>(characterLimit), count));
  if (text != _text.View()) _caretTime = Time::UnscaledNow();
  SetText(text);
}

void InputField::ShowText() {
  if (!label) return;
  const bool showsHint = _text.IsEmpty() && !_isEdited;
  // The label holds the hint only if it was shown until now, so only then is it read back.
  // Otherwise typed text would become the hint.
  if (std::exchange(_showsHint, showsHint)) _hint = label->GetText();
  label->SetText(showsHint ? _hint : _isEdited ? EndThatFits(*label, _text) : _text);
}

/// A line behind the text that comes and goes.
void InputField::ShowCaret() {
  if (!label) return;
  if (!_caret) {
    const Ref<SceneObject> object = SceneObject::Create("Caret");
    object->SetParent(label->Owner(), false);
    _caret = object->AddComponent<Image>();
    _caret->raycastTarget = false;
  }
  const Rect end = label->EndOfText();
  const Vector2 pivot = label->GetRectangle()->Pivot();
  const Ref<UiTransform> rectangle = _caret->GetRectangle();
  rectangle->SetAnchors(pivot, pivot);
  rectangle->SetPivot({0, 0});
  rectangle->SetAnchoredPosition({end.x, end.y});
  rectangle->SetSizeDelta({std::max(1.f, end.height / 16), end.height});
  _caret->SetColor(label->GetColor());
  // Seen in the first half of each second since _caretTime: at 2.3 s it shows, at 2.7 s it
  // doesn't. Typing starts the count again.
  _caret->SetEnabled(std::fmod(Time::UnscaledNow() - _caretTime, 1) < 0.5);
}

}  // namespace Engine
