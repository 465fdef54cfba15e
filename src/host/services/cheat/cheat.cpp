/*
 * Forwards the static cheat calls to one replaceable provider, which a module holds. `SetInstance`
 * fills that slot, and later calls look the provider up afresh instead of keeping it. Without a
 * provider, queries give false or null and commands do nothing. The older entry points at the end
 * are routed through the same provider, by way of the default group or the group calls.
 */
#include "host/services/cheat/cheat.h"

#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct CheatModule : Module {
  CheatModule() : Module("Cheat") {}
  Replaceable<Cheat::ICheatProvider> provider;
  void CheckFields() const override { CheckNull(provider, "_provider"); }
};

auto Provider() { return Use(&CheatModule::provider); }

}  // namespace

void Cheat::SetInstance(std::shared_ptr<ICheatProvider> provider) {
  Install(&CheatModule::provider, std::move(provider));
}

bool Cheat::IsShown() {
  auto provider = Provider();
  return provider && provider->IsShown();
}
void Cheat::Show() {
  if (auto provider = Provider()) provider->Show();
}
void Cheat::Hide() {
  if (auto provider = Provider()) provider->Hide();
}

// Null has two causes that look alike here: there is no provider, or the provider gave no group.
std::shared_ptr<Cheat::ICheatGroup> Cheat::GetGroup(const Text& groupName, bool autoCreateGroup) {
  auto provider = Provider();
  return provider ? provider->GetGroup(groupName, autoCreateGroup) : nullptr;
}
void Cheat::RemoveGroup(const Text& groupName) {
  if (auto provider = Provider()) provider->RemoveGroup(groupName);
}
void Cheat::RemoveGroup(const std::shared_ptr<ICheatGroup>& group) {
  if (auto provider = Provider()) provider->RemoveGroup(group);
}
void Cheat::Clear() {
  if (auto provider = Provider()) provider->Clear();
}

bool Cheat::Invoke(const Text& groupName, const Text& name) {
  auto provider = Provider();
  return provider && provider->Invoke(groupName, name);
}
// False can mean a missing provider as well as a value that the provider didn't set.
bool Cheat::SetValue(const Text& groupName, const Text& name, const Value& val) {
  auto provider = Provider();
  return provider && provider->SetValue(groupName, name, val);
}

// The `true` lets the provider create the "Default" group when the first entry arrives.
void Cheat::AddCheat(const EntryPtr& entry) {
  if (auto provider = Provider()) provider->AddCheat(DEFAULT_GROUP_NAME, entry, true);
}
void Cheat::AddCheats(const std::vector<EntryPtr>& entries) {
  if (auto provider = Provider()) provider->AddCheats(DEFAULT_GROUP_NAME, entries, true);
}
// Names no group, unlike `AddCheat`: the provider takes the entry out of all groups, not just
// "Default".
void Cheat::RemoveCheat(const EntryPtr& entry) {
  if (auto provider = Provider()) provider->RemoveCheat(entry);
}
void Cheat::RemoveCheats(const std::vector<EntryPtr>& entries) {
  if (auto provider = Provider()) provider->RemoveCheats(entries);
}
void Cheat::AddCheatGroup(const Text& groupName, const std::vector<EntryPtr>& entries) {
  // The test covers both a missing provider and one that gives no group even when asked to create
  // it.
  if (auto group = GetGroup(groupName, true)) group->AddCheats(entries);
}
void Cheat::RemoveCheatGroup(const Text& name) { RemoveGroup(name); }

}  // namespace Pivra
