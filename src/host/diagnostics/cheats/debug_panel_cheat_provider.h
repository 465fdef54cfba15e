#pragma once

#include "host/diagnostics/cheats/cheat_group.h"
#include "host/diagnostics/cheats/cheat_provider.h"

namespace Pivra::Impl::Cheat {

/// Shows the cheats on the debug panel. The group "NIMBRA" is the host's own.
class DebugPanelCheatProvider : public CheatProvider {
  REFLECT()
 public:
  static constexpr const char* INTERNAL_GROUP = "NIMBRA";

  DebugPanelCheatProvider();

  bool IsShown() const override;
  void Show() override;
  void Hide() override;

 protected:
  HIDDEN Group MakeGroup(const Engine::Text& name) const override;
  HIDDEN std::string_view InternalGroup() const override { return INTERNAL_GROUP; }
};

/// Each cheat is an option on the panel, as long as it belongs to the group.
class DebugPanelCheatGroup : public CheatGroup {
  REFLECT()
 public:
  using CheatGroup::CheatGroup;

 protected:
  HIDDEN Lumora::Nimbra::Debugging::OptionPtr CreateCheat(const Entry& entry) const override;
  HIDDEN void ShowOptions(const Options& options) override;
  HIDDEN void HideOptions(const Options& options) override;
};

}  // namespace Pivra::Impl::Cheat
