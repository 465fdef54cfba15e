#pragma once

#include "engine/scene/designer_event.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer_events.h"

namespace Engine {

enum class SelectableTransition { None, ColorTint };

/// Base of what reacts to a touch.
class Selectable
    : public Component,
      public IPointerDownReceiver,
      public IPointerUpReceiver,
      public IPointerEnterReceiver,
      public IPointerExitReceiver {
  REFLECT()
 public:
  PROPERTY bool Interactable() const {
    return _interactable;
  }  ///< Opacity groups above count, too, in `IsInteractable`.
  void SetInteractable(bool interactable);
  bool IsInteractable() const;
  MARK(Stored) PROPERTY SelectableTransition transition = SelectableTransition::ColorTint;
  MARK(Stored) PROPERTY Ref<Graphic> targetGraphic;
  MARK(Stored) PROPERTY Color pressedColor = { 0.78f, 0.78f, 0.78f, 1 };
  MARK(Stored) PROPERTY Color disabledColor = { 0.78f, 0.78f, 0.78f, 0.5f };

  void OnPointerDown(const PointerEventDataPtr& data) override;
  void OnPointerUp(const PointerEventDataPtr& data) override;
  void OnPointerEnter(const PointerEventDataPtr& data) override;
  void OnPointerExit(const PointerEventDataPtr& data) override;

 protected:
  void OnEnable() override { ShowState(); }
  void OnDisable() override { _pressed = false; }

 private:
  void ShowState();
  MARK(Stored) bool _interactable = true;
  bool _pressed = false;
};

class Button : public Selectable, public IPointerClickReceiver, public ISubmitReceiver {
  REFLECT()
 public:
  MARK(Stored) PROPERTY std::shared_ptr<DesignerEvent> onClick = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;
  void OnSubmit(const UiEventDataPtr& data) override;
};

class Toggle : public Selectable, public IPointerClickReceiver {
  REFLECT()
 public:
  PROPERTY bool IsOn() const { return _isOn; }
  void SetIsOn(bool on);
  MARK(Stored) PROPERTY Ref<Graphic> checkmark;  ///< The graphic that is visible while the toggle is on.
  /// Raised with the new value when that changes.
  MARK(Stored) PROPERTY std::shared_ptr<DesignerEvent> onValueChanged = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;

 protected:
  void OnEnable() override;

 private:
  MARK(Stored) bool _isOn = false;
};

class InputField : public Selectable, public IPointerClickReceiver, public IUpdateSelectedReceiver {
  REFLECT()
 public:
  PROPERTY const Text& GetText() const { return _text; }
  void SetText(Text text);
  MARK(Stored) PROPERTY Ref<Label> label;
  MARK(Stored) PROPERTY int32_t characterLimit = 0;  ///< The most characters that can be typed; 0 sets no limit.
  MARK(Stored) PROPERTY std::shared_ptr<DesignerEvent> onValueChanged = std::make_shared<DesignerEvent>();
  MARK(Stored) PROPERTY std::shared_ptr<DesignerEvent> onEndEdit = std::make_shared<DesignerEvent>();
  void OnPointerClick(const PointerEventDataPtr& data) override;
  void OnUpdateSelected(const UiEventDataPtr& data) override;

 private:
  MARK(Stored) Text _text = "";
};

}  // namespace Engine
