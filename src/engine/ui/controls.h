#pragma once

#include "engine/scene/designer_event.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer_events.h"

namespace Engine {

enum class SelectableTransition { None, ColorTint };

/// Base of what reacts to a touch. Its graphic shows whether it can be pressed, and whether a click would follow if a
/// finger were lifted now.
class Selectable : public Component, public IPointerDownReceiver {
  REFLECT()
 public:
  PROPERTY bool Interactable() const { return _interactable; }  ///< `IsInteractable` asks the groups above, too.
  void SetInteractable(bool interactable) { _interactable = interactable; }
  bool IsInteractable() const;
  PROPERTY SelectableTransition transition = SelectableTransition::ColorTint;
  PROPERTY Ref<Graphic> targetGraphic;
  PROPERTY Color pressedColor = {0.78f, 0.78f, 0.78f, 1};
  PROPERTY Color disabledColor = {0.78f, 0.78f, 0.78f, 0.5f};

  void OnPointerDown(const PointerEventDataPtr& data) override;

 protected:
  void OnEnable() override { ShowState(); }
  void OnLateUpdate() override { ShowState(); }  // groups above and plain fields say nothing when they change
  void OnDisable() override { _presses.clear(); }

 private:
  void ShowState();
  MARK(Stored) bool _interactable = true;
  std::vector<PointerEventDataPtr> _presses;
  Ref<Graphic> _tinted;
};

class Button : public Selectable, public IPointerClickReceiver, public ISubmitReceiver {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<DesignerEvent> onClick = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;
  void OnSubmit(const UiEventDataPtr& data) override;
};

class Toggle : public Selectable, public IPointerClickReceiver {
  REFLECT()
 public:
  PROPERTY bool IsOn() const { return _isOn; }
  void SetIsOn(bool on);
  PROPERTY Ref<Graphic> checkmark;  ///< The graphic that is visible while the toggle is on.
  /// Raised with the new value when that changes.
  PROPERTY std::shared_ptr<DesignerEvent> onValueChanged = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;

 protected:
  void OnEnable() override;

 private:
  MARK(Stored) bool _isOn = false;
};

/// A text that one can type into, once it was tapped. While it's empty and nobody types, its label shows what that showed
/// at first, such as a hint.
class InputField
    : public Selectable,
      public IPointerClickReceiver,
      public ISelectReceiver,
      public IUpdateSelectedReceiver,
      public IDeselectReceiver {
  REFLECT()
 public:
  PROPERTY const Text& GetText() const { return _text; }
  void SetText(Text text);
  PROPERTY Ref<Label> label;
  PROPERTY int32_t characterLimit = 0;  ///< The most letters that can be typed; 0 sets no limit.
  PROPERTY std::shared_ptr<DesignerEvent> onValueChanged = std::make_shared<DesignerEvent>();
  /// Raised with the text when Return is pressed, and when the field is left in any other way.
  PROPERTY std::shared_ptr<DesignerEvent> onEndEdit = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;
  void OnSelect(const UiEventDataPtr& data) override;
  void OnUpdateSelected(const UiEventDataPtr& data) override;
  void OnDeselect(const UiEventDataPtr& data) override;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  // The device may end the app at any time after these.
  void OnPause(bool paused) override;
  void OnQuit() override { Leave(); }

 private:
  void TakeKeys();
  void ShowText();
  void ShowCaret();
  Rect PlaceOnScreen() const;
  void Leave();
  MARK(Stored) Text _text = "";
  bool _isEdited = false;
  bool _showsHint = true;
  Text _hint = "";
  Ref<Image> _caret;
  double _caretTime = 0;  // when it last had to be seen
};

}  // namespace Engine
