#pragma once

#include "host/diagnostics/panel/select_control.h"

namespace Pivra::Impl::Cheat {

/// The type of a text that is one of a few.
class CheatSelectType : public Lumora::Nimbra::Debugging::OptionType {
 public:
  explicit CheatSelectType(std::vector<Engine::Text> values)
      : OptionType(Engine::TypeOf<Engine::Text>()), Values(std::move(values)) {}
  const std::vector<Engine::Text> Values;
};

/// Lets one choose between the values of a `CheatSelectType`.
class HIDDEN DebugPanelSelectControl : public Lumora::Nimbra::Debugging::SelectControl {
  using OptionType = Lumora::Nimbra::Debugging::OptionType;

 public:
  bool CanBind(const OptionType& type, bool isReadOnly) const override;

 protected:
  void OnBind(const Engine::Text& propertyName, const OptionType& type) override;
};

}  // namespace Pivra::Impl::Cheat
