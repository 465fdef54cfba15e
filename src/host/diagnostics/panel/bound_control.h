#pragma once

#include "host/diagnostics/panel/option.h"
#include "host/diagnostics/panel/widgets.h"

namespace Lumora::Nimbra::Debugging {

/// Shows the value of an option and changes it. The panel has controls for bools, numbers, texts and enumerations. Derive
/// a class for what these can't show, and register it:
///
///     OptionControls::Register<ColourControl>();
class HIDDEN BoundControl : public Engine::Component {
 public:
  void Bind(const Engine::Text& propertyName, OptionProperty property);
  const Engine::Text& PropertyName() const { return _propertyName; }
  Engine::Value CurrentValue() const { return _property.get(); }
  bool IsReadOnly() const { return !_property.set; }
  void Refresh();  ///< Shows the value as it is now.

  virtual bool CanBind(const OptionType& type, bool isReadOnly) const = 0;

 protected:
  /// Makes the widgets on the control's object, which is an empty row.
  virtual void OnBind(const Engine::Text& propertyName, const OptionType& type) = 0;
  virtual void OnValueUpdated(const Engine::Value& newValue) = 0;
  /// Writes a value. Then all controls beside this one show theirs again, because they may depend on it.
  void UpdateValue(const Engine::Value& newValue);
  const OptionProperty& Property() const { return _property; }

 private:
  Engine::Text _propertyName;
  OptionProperty _property;
};

/// Makes controls, each in a row of its own: for the panel's pages, and for layouts that go onto its page of sub-options.
class OptionControls {
 public:
  using Widget = Widgets::Widget;

  struct Kind {
    std::shared_ptr<const BoundControl> sample;  ///< Is asked whether it can bind a type.
    Engine::Delegate<Engine::Ref<BoundControl>(Widget)> addTo;
  };
  template <class T>
  static Kind KindOf() {
    return {
        std::make_shared<T>(), [](const Widget& row) -> Engine::Ref<BoundControl> { return row->AddComponent<T>(); }};
  }

  /// The newest control that can show a value is taken for it.
  template <class T>
  static void Register() {
    Kinds().push_back(KindOf<T>());
  }

  /// Throws `NotSupportedException` when there is no control for the type.
  static Engine::Ref<BoundControl> Add(const Widget& parent, const Engine::Text& name, const OptionProperty& property);
  static Engine::Ref<Engine::Button> AddAction(const Widget& parent, const Engine::Text& name, Engine::Action<> action);
  static void Add(const Widget& parent, const Option& option);
  static void RefreshBelow(const Widget& root);

 private:
  static std::vector<Kind>& Kinds();
};

}  // namespace Lumora::Nimbra::Debugging
