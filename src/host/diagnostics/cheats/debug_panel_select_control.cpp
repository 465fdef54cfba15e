/*
 * Offers the values of a `CheatSelectType` as choices, and binds to no other type.
 */
#include "host/diagnostics/cheats/debug_panel_select_control.h"

namespace Pivra::Impl::Cheat {

bool DebugPanelSelectControl::CanBind(const OptionType& type, bool) const {
  return dynamic_cast<const CheatSelectType*>(&type);
}

void DebugPanelSelectControl::OnBind(const Engine::Text& propertyName, const OptionType& type) {
  // The cast is repeated because the values are needed here; any other type throws.
  const auto* select = dynamic_cast<const CheatSelectType*>(&type);
  if (!select) throw Engine::NotSupportedException("当前类型只支持CheatSelectType");
  ShowValues(propertyName, select->Values);
}

}  // namespace Pivra::Impl::Cheat
