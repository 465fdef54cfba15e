/*
 * Finds or makes the group that a call names and hands the work on to it. Calls that name only
 * entries go to all groups. Groups are emptied before they leave the list, so that whatever shows
 * their cheats is told.
 */
#include "host/diagnostics/cheats/cheat_provider.h"

#include <algorithm>

namespace Pivra::Impl::Cheat {

using namespace Engine;

CheatProvider::Group CheatProvider::Find(const Text& groupName) const {
  // Group names are compared with plain equality, while cheats within a group are found regardless
  // of letter case.
  const auto found = std::ranges::find(_groups, groupName, &Cheat::ICheatGroup::Name);
  return found == _groups.end() ? nullptr : *found;
}

CheatProvider::Group CheatProvider::GetGroup(const Text& groupName, bool) {
  if (Group group = Find(groupName)) return group;
  return _groups.emplace_back(MakeGroup(groupName));
}

// An unknown name becomes a null group, which isn't in the list, so nothing happens.
void CheatProvider::RemoveGroup(const Text& groupName) { RemoveGroup(Find(groupName)); }
void CheatProvider::RemoveGroup(const Group& group) {
  const auto found = std::ranges::find(_groups, group);
  if (found == _groups.end()) return;
  const Group removed = *found;  // `group` may be an element of the list
  removed->Clear();
  std::erase(_groups, removed);
}

void CheatProvider::AddCheats(const Text& groupName, const std::vector<Entry>& entries, bool) {
  GetGroup(groupName)->AddCheats(entries);
}
void CheatProvider::AddCheat(const Text& groupName, const Entry& entry, bool) { GetGroup(groupName)->AddCheat(entry); }
// Goes through `GetGroup`, so an unknown name leaves a new, empty group behind.
void CheatProvider::RemoveCheats(const Text& groupName) { GetGroup(groupName)->Clear(); }
void CheatProvider::RemoveCheat(const Entry& entry) {
  for (const Group& group : _groups) group->RemoveCheat(entry);
}
void CheatProvider::RemoveCheats(const std::vector<Entry>& entries) {
  for (const Group& group : _groups) group->RemoveCheats(entries);
}

void CheatProvider::Clear() {
  // Works on a copy, since `RemoveGroup` changes `_groups`. The last group made goes first: of
  // three, those at 2, 1 and 0. The internal group keeps its cheats, too.
  const std::vector<Group> all = _groups;
  for (size_t i = all.size(); i-- > 0;) {
    if (all[i]->Name() != InternalGroup()) RemoveGroup(all[i]);
  }
}

bool CheatProvider::Invoke(const Text& groupName, const Text& name) {
  // Uses `Find`, so an unknown name gives false and makes no group. The local pointer keeps the
  // group alive even if the cheat removes it.
  const Group group = Find(groupName);
  return group && group->Invoke(name);
}
bool CheatProvider::SetValue(const Text& groupName, const Text& name, const Value& val) {
  const Group group = Find(groupName);
  return group && group->SetValue(name, val);
}

}  // namespace Pivra::Impl::Cheat
