#pragma once

#include "host/diagnostics/cheats/cheat_group.h"
#include "host/diagnostics/cheats/cheat_provider.h"

namespace Pivra::Impl::Cheat::AirTest {

/// Shows its cheats to nobody. Only their names count.
class AirTestCheatGroup : public CheatGroup {
  REFLECT()
 public:
  using CheatGroup::CheatGroup;
};

/// Keeps the cheats of builds without a debug panel for the UI automation.
class AirTestCheatProvider : public CheatProvider {
  REFLECT()
 public:
  static constexpr const char* INTERNAL_GROUP = "AirTest";

 protected:
  HIDDEN Group MakeGroup(const Engine::Text& name) const override { return std::make_shared<AirTestCheatGroup>(name); }
  HIDDEN std::string_view InternalGroup() const override { return INTERNAL_GROUP; }
};

}  // namespace Pivra::Impl::Cheat::AirTest
