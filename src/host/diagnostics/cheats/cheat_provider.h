#pragma once

#include "host/services/cheat/cheat.h"

namespace Pivra::Impl::Cheat {

using ::Pivra::Cheat;

/// Keeps groups of cheats in the order in which they were made. A group that is asked for is made when it is missing,
/// whatever `autoCreate` says. Derived classes say what the groups are and which one survives `Clear`, and show them if
/// anybody is to see them.
class CheatProvider : public Cheat::ICheatProvider {
  REFLECT()
 public:
  using Group = std::shared_ptr<Cheat::ICheatGroup>;
  using Entry = Cheat::EntryPtr;

  bool IsShown() const override { return false; }
  void Show() override {}
  void Hide() override {}
  Group GetGroup(const Engine::Text& groupName, bool autoCreate = true) override;
  void RemoveGroup(const Engine::Text& groupName) override;
  void RemoveGroup(const Group& group) override;
  void AddCheats(const Engine::Text& groupName, const std::vector<Entry>& entries,
                 bool autoCreateGroup = true) override;
  void AddCheat(const Engine::Text& groupName, const Entry& entry, bool autoCreateGroup = true) override;
  void RemoveCheats(const Engine::Text& groupName) override;
  void RemoveCheat(const Entry& entry) override;
  void RemoveCheats(const std::vector<Entry>& entries) override;
  void Clear() override;
  bool Invoke(const Engine::Text& groupName, const Engine::Text& name) override;
  bool SetValue(const Engine::Text& groupName, const Engine::Text& name, const Engine::Value& val) override;

 protected:
  HIDDEN virtual Group MakeGroup(const Engine::Text& name) const = 0;
  HIDDEN virtual std::string_view InternalGroup() const = 0;  ///< The name of the group that `Clear` leaves alone.

 private:
  HIDDEN Group Find(const Engine::Text& groupName) const;
  HIDDEN std::vector<Group> _groups;
};

}  // namespace Pivra::Impl::Cheat
