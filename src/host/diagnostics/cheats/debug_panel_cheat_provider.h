#pragma once

#include "host/diagnostics/cheats/cheat_group.h"
#include "host/diagnostics/cheats/cheat_provider.h"

namespace Pivra::Impl::Cheat {

/// Shows the cheats on the debug panel. The group "NIMBRA" is the host's own.
class DebugPanelCheatProvider : public CheatProvider {
  REFLECT()
 public:
  static constexpr const char* INTERNAL_GROUP = "NIMBRA";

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

/// The type of a text that is one of a few.
class CheatSelectType : public Lumora::Nimbra::Debugging::OptionType {
 public:
  explicit CheatSelectType(std::vector<Engine::Text> values)
      : OptionType(Engine::TypeOf<Engine::Text>()), Values(std::move(values)) {}
  const std::vector<Engine::Text> Values;
};

}  // namespace Pivra::Impl::Cheat
