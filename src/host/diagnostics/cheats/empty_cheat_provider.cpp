/*
 * Serves callers while no app runs: groups can be asked for and used as usual, but nothing is kept
 * or run.
 */
#include "host/diagnostics/cheats/empty_cheat_provider.h"

namespace Pivra::Impl::Cheat {

using namespace Engine;

namespace {

// Has no state. Adding is ignored, and both `Invoke` and `SetValue` report false.
class EmptyCheatGroup : public Cheat::ICheatGroup {
  using Entry = Cheat::EntryPtr;

 public:
  Text Name() const override { return ""; }
  void AddCheats(const std::vector<Entry>&) override {}
  void AddCheat(const Entry&) override {}
  void RemoveCheats(const std::vector<Entry>&) override {}
  void RemoveCheat(const Entry&) override {}
  void Clear() override {}
  bool Invoke(const Text&) override { return false; }
  bool SetValue(const Text&, const Value&) override { return false; }
};

}  // namespace

std::shared_ptr<Cheat::ICheatGroup> EmptyCheatProvider::GetGroup(const Text&, bool) {
  // Never null, so callers can use the group without a check. Each call makes a new one, even for
  // the same name.
  return std::make_shared<EmptyCheatGroup>();
}

}  // namespace Pivra::Impl::Cheat
