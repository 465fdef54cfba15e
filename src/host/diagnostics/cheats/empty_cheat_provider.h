/*
 * Satisfies the cheat interface without keeping any state, so callers can add, remove and invoke
 * cheats without first asking whether a panel exists. Calls that change or show something do
 * nothing, and the queries defined here answer false whatever their arguments are.
 */
#pragma once

#include "host/services/cheat/cheat.h"

namespace Pivra::Impl::Cheat {

using ::Pivra::Cheat;

/// Takes every cheat and keeps none: for runs in which nobody can see them.
class EmptyCheatProvider : public Cheat::ICheatProvider {
  REFLECT()
  using Group = std::shared_ptr<Cheat::ICheatGroup>;
  using Entry = Cheat::EntryPtr;

 public:
  bool IsShown() const override { return false; }
  void Show() override {}
  void Hide() override {}
  std::shared_ptr<Cheat::ICheatGroup> GetGroup(const Engine::Text&, bool) override;
  void RemoveGroup(const Engine::Text&) override {}
  void RemoveGroup(const Group&) override {}
  void AddCheats(const Engine::Text&, const std::vector<Entry>&, bool) override {}
  void AddCheat(const Engine::Text&, const Entry&, bool) override {}
  void RemoveCheats(const Engine::Text&) override {}
  void RemoveCheat(const Entry&) override {}
  void RemoveCheats(const std::vector<Entry>&) override {}
  void Clear() override {}
  // Nothing is stored, so no group and name can match a cheat: the answer is false and no callback
  // runs.
  bool Invoke(const Engine::Text&, const Engine::Text&) override { return false; }
  bool SetValue(const Engine::Text&, const Engine::Text&, const Engine::Value&) override { return false; }
};

}  // namespace Pivra::Impl::Cheat
