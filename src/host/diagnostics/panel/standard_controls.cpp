/*
 * Makes the rows in which the panel shows and edits texts, numbers, switches and enum values. A
 * control says in CanBind which options it takes, builds its widgets in OnBind, passes input on to
 * UpdateValue and shows what OnValueUpdated gives it. OnBind has to come first, as OnValueUpdated
 * uses the widgets made there. AddRowParts and AddRowButton give the rows their common shape, and
 * the text and number controls share TypedField.
 */
#include "host/diagnostics/panel/standard_controls.h"

#include <algorithm>
#include <cmath>

#include "engine/core/enum.h"
#include "engine/core/numbers.h"
#include "host/diagnostics/panel/select_control.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::Widget;

namespace {

constexpr float kButtonWidth = 52;

class BoolControl : public BoundControl {
 public:
  bool CanBind(const OptionType& type, bool) const override { return type.Type().kind == TypeKind::Bool; }

 protected:
  void OnBind(const Text& propertyName, const OptionType&) override {
    const RowParts row = AddRowParts(Owner(), propertyName);
    _track = Widgets::AddBox(row.content, "Switch", {1, 1, 1, 1});
    Widgets::Size(_track->Owner(), 84);
    _knob = Widgets::AddBox(_track->Owner(), "Knob", Widgets::Colors::kText)->Owner();
    // All of the row switches, so that nobody has to aim.
    const Ref<Button> button = Owner()->AddComponent<Button>();
    // A press asks for the opposite of the current value. A value without a bool counts as false,
    // here as in OnValueUpdated.
    button->onClick->AddListener([this] { UpdateValue(!CurrentValue().Or(false)); });
    button->SetInteractable(!IsReadOnly());
  }
  void OnValueUpdated(const Value& newValue) override {
    const bool isOn = newValue.Or(false);
    _track->SetColor(isOn ? Widgets::Colors::kOn : Widgets::Colors::kOff);
    // The knob fills the right half of the track when on and the left half when off, 5 units in
    // from each edge.
    Widgets::Place(_knob, {isOn ? 0.5f : 0, 0}, {isOn ? 1 : 0.5f, 1}, {5, 5}, {-5, -5});
  }

 private:
  Ref<Image> _track;
  Widget _knob;
};

/// A text that one can type into. It counts when Return is pressed, and when the field is left in any way.
class TypedField : public Component, public ISelectReceiver {
 public:
  static Ref<TypedField> AddTo(const Widget& parent, float width, bool isReadOnly) {
    const Ref<Image> box = Widgets::AddBox(parent, "Field", Widgets::Colors::kField);
    Widgets::Size(box->Owner(), width);
    const Ref<InputField> input = box->Owner()->AddComponent<InputField>();
    input->label = Widgets::AddLabel(box->Owner(), "", 22, TextAnchor::MiddleCenter);
    Widgets::Place(input->label->Owner(), {0, 0}, {1, 1}, {8, 0}, {-8, 0});
    input->SetInteractable(!isReadOnly);
    const Ref<TypedField> field = box->Owner()->AddComponent<TypedField>();
    input->onEndEdit->AddListener({field, &TypedField::Commit});
    return field;
  }

  Action<Text> typed;
  // Commit compares with _shown, so a field that is left with the same text changes nothing.
  void Show(const Text& text) {
    if (_isEdited) return;  // somebody is typing
    _shown = text == nullptr ? "" : text;
    Input()->SetText(_shown);
  }

  // A read-only field doesn't count as edited when it is selected, so Show goes on updating it and
  // Commit does nothing.
  void OnSelect(const UiEventDataPtr&) override { SetEdited(Input()->IsInteractable()); }

 private:
  Ref<InputField> Input() const { return Owner()->GetComponent<InputField>(); }
  void SetEdited(bool isEdited) {
    _isEdited = isEdited;
    Owner()->GetComponent<Image>()->SetColor(isEdited ? Widgets::Colors::kPress : Widgets::Colors::kField);
  }
  void Commit() {
    if (!_isEdited) return;
    // The edit ends before typed is called, because the new value may come back through Show,
    // which ignores it while the field is edited. If the same edit is ended twice, the second call
    // stops at the check above.
    SetEdited(false);
    const Text text = Input()->GetText();
    if (text != _shown && typed) typed(text);
  }

  Text _shown = "";
  bool _isEdited = false;
};

class TextControl : public BoundControl {
 public:
  /// What can only be read is shown as text, whatever it is.
  bool CanBind(const OptionType& type, bool isReadOnly) const override {
    return isReadOnly || type.Type().kind == TypeKind::Text;
  }

 protected:
  void OnBind(const Text& propertyName, const OptionType&) override {
    constexpr float kWidth = 320;
    _field = TypedField::AddTo(AddRowParts(Owner(), propertyName).content, kWidth, IsReadOnly());
    _field->typed = [this](const Text& text) { UpdateValue(text); };
  }
  void OnValueUpdated(const Value& newValue) override { _field->Show(newValue.ToText()); }

 private:
  Ref<TypedField> _field;
};

/// Steps lead up and down, and any number can be typed.
class NumberControl : public BoundControl {
 public:
  bool CanBind(const OptionType& type, bool) const override {
    return type.Type().kind == TypeKind::Int32 || type.Type().kind == TypeKind::Float;
  }

 protected:
  void OnBind(const Text& propertyName, const OptionType& type) override {
    constexpr float kWidth = 150;
    _isWhole = type.Type().kind == TypeKind::Int32;
    const Widget content = AddRowParts(Owner(), propertyName).content;
    // An option without an increment of its own moves by 1.
    const double step = Property().increment.value_or(1);
    // The layout places children in the order they are added, so the field has to be made between
    // the two buttons. A read-only number gets the field alone.
    if (!IsReadOnly()) AddRowButton(content, "Less", "−", [this, step] { Set(Number() - step); });
    _field = TypedField::AddTo(content, kWidth, IsReadOnly());
    // Text that is no number falls back to the current value, which Set then treats like any
    // other.
    _field->typed = [this](const Text& text) { Set(Numbers::TryDouble(text).value_or(Number())); };
    if (!IsReadOnly()) AddRowButton(content, "More", "+", [this, step] { Set(Number() + step); });
  }
  void OnValueUpdated(const Value& newValue) override {
    _field->Show(_isWhole ? newValue.ToText() : Text(Numbers::General(newValue.Or(0.f))));
  }

 private:
  double Number() const {
    const Value value = CurrentValue();
    return _isWhole ? value.Or(int32_t{0}) : static_cast<double>(value.Or(0.f));
  }
  void Set(double number) {
    // With a range from 0 to 10, 12 becomes 10. Should max lie below min, min serves as both
    // bounds, since clamp needs them in order.
    if (const auto& range = Property().range) number = std::clamp(number, range->min, std::max(range->min, range->max));
    // NaN gets through clamp, as it is neither less nor greater than a bound. It has to be caught
    // before the conversion to a whole number, and it isn't written.
    if (std::isnan(number)) Refresh();
    else if (_isWhole) UpdateValue(Numbers::Truncate(std::round(number)));
    else UpdateValue(static_cast<float>(number));
  }

  Ref<TypedField> _field;
  bool _isWhole = false;
};

class EnumControl : public SelectControl {
 public:
  bool CanBind(const OptionType& type, bool) const override { return type.Type().IsEnum(); }

 protected:
  void OnBind(const Text& propertyName, const OptionType& type) override {
    // ValueOf reads this at each later step, so the type information must outlive the control.
    _type = &type.Type();
    std::vector<Text> names;
    for (const EnumMember& member : _type->members) names.emplace_back(member.name);
    ShowValues(propertyName, std::move(names));
  }
  // The texts that GoBy passes are the member names listed in OnBind, so ParseMember finds them
  // and its result is used without a check.
  Engine::Value ValueOf(const Text& text) const override { return Enum(*_type, *_type->ParseMember(text)).Member(); }

 private:
  const TypeInfo* _type = nullptr;
};

}  // namespace

std::vector<OptionControls::Kind> StandardControls() {
  // These overlap for read-only options: TextControl accepts all of those, and so does the control
  // for the option's own kind.
  return {OptionControls::KindOf<TextControl>(), OptionControls::KindOf<NumberControl>(),
          OptionControls::KindOf<BoolControl>(), OptionControls::KindOf<EnumControl>()};
}

RowParts AddRowParts(const Widget& row, const Text& title) {
  constexpr float kTitleEnd = 0.5f, kMargin = 6;
  const Ref<Label> label = Widgets::AddLabel(row, title);
  Widgets::Place(label->Owner(), {0, 0}, {kTitleEnd, 1}, {16, 0});
  const Widget content = Widgets::Add(row, "Value");
  // In a row of 620 units this is 310 - 6 = 304 wide. A number needs 266 of that: two buttons of
  // 52, a field of 150 and two gaps of 6.
  Widgets::Place(content, {kTitleEnd, 0}, {1, 1}, {0, kMargin}, {-kMargin, -kMargin});
  const Ref<HorizontalLayout> layout = content->AddComponent<HorizontalLayout>();
  layout->childAlignment = TextAnchor::MiddleRight;
  // The children keep the widths that Widgets::Size gave them and gather at the right.
  layout->expandsChildren = false;
  layout->spacing = kMargin;
  return {label, content};
}

Ref<Button> AddRowButton(const Widget& parent, const Text& name, const Text& caption, Action<> onClick) {
  const Ref<Button> button = Widgets::AddButton(parent, name, caption, std::move(onClick));
  Widgets::Size(button->Owner(), kButtonWidth);
  return button;
}

}  // namespace Lumora::Nimbra::Debugging
