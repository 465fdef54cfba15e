#pragma once

#include "host/services/bootstrapper.h"
#include "host/services/cheat/cheat.h"

namespace Pivra::Impl::Cheat {

/// Takes every cheat and keeps none: for runs in which nobody can see them.
class EmptyCheatProvider : public ::Pivra::Cheat::ICheatProvider {
  REFLECT()
  using Group = std::shared_ptr<::Pivra::Cheat::ICheatGroup>;
  using Entry = ::Pivra::Cheat::EntryPtr;

 public:
  /// Has the `Cheat` facade install one at its first use.
  static void Register();

  bool IsShown() const override { return false; }
  void Show() override {}
  void Hide() override {}
  std::shared_ptr<::Pivra::Cheat::ICheatGroup> GetGroup(const Engine::Text&, bool) override;
  void RemoveGroup(const Engine::Text&) override {}
  void RemoveGroup(const Group&) override {}
  void AddCheats(const Engine::Text&, const std::vector<Entry>&, bool) override {}
  void AddCheat(const Engine::Text&, const Entry&, bool) override {}
  void RemoveCheats(const Engine::Text&) override {}
  void RemoveCheat(const Entry&) override {}
  void RemoveCheats(const std::vector<Entry>&) override {}
  void Clear() override {}
  bool Invoke(const Engine::Text&, const Engine::Text&) override { return false; }
  bool SetValue(const Engine::Text&, const Engine::Text&, const Engine::Value&) override { return false; }
};

}  // namespace Pivra::Impl::Cheat
