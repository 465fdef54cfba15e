/*
 * Keeps a group's cheats together with the options that show them. Adding and removing go through
 * `CreateCheat`, `ShowOptions` and `HideOptions`, which do nothing here and which derived groups
 * override. `Invoke` and `SetValue` both look a cheat up by name and then act on its entry.
 * Options and list have to change together, or a display would keep cheats that the group no
 * longer has.
 */
#include "host/diagnostics/cheats/cheat_group.h"

#include <algorithm>

#include "engine/core/unicode.h"
#include "engine/scene/hot_code.h"
#include "host/base/json/convert.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Cheat {

using namespace Engine;
using Lumora::Corla::Convert::ToInteger;
using EntryType = Cheat::EntryType;
using Function = Cheat::Entry::Function;

namespace {

/// Whoever listens takes the new value, of the type that the entry has.
void InvokeFunctions(const Cheat::Entry& entry) {
  // Called after the entry was set, so listeners get the value as the entry now holds it.
  const Value notify = entry.Functions().Get(Function::ValueChangeNotify);
  if (notify) notify.Type()->delegate->invoke(notify.Instance(), {{entry.Value()}});
}

/// The value as the entry keeps it; none when it doesn't fit.
std::optional<Value> Fitting(EntryType type, const Value& value) {
  // Numbers and selections have no case of their own and count as not fitting, so `SetValue`
  // leaves them alone.
  switch (type) {
    case EntryType::Bool: return value.Is<bool>() ? std::optional(value) : std::nullopt;
    case EntryType::Integer:
      if (!value || !value.Type()->IsNumber()) return std::nullopt;
      try {
        // A number beyond 32 bits, such as 3000000000, overflows and is treated as not fitting.
        return ToInteger<int32_t>(value);
      } catch (const OverflowException&) {
        return std::nullopt;
      }
    case EntryType::String: return value.As<Text>();
    default: return std::nullopt;
  }
}

}  // namespace

void CheatGroup::AddCheats(const std::vector<Entry>& entries) {
  std::vector<CheatEntryData> added;
  Options options;
  for (const Entry& entry : entries) {
    if (!entry) throw ArgumentNullException("entry");
    // Everything is prepared in `added` first. If the second of two entries is null or its option
    // can't be made, the first isn't added either.
    added.push_back({entry, CreateCheat(entry)});
    if (added.back().optionDefinition) options.push_back(added.back().optionDefinition);
  }
  ShowOptions(options);
  _cheats.insert(_cheats.end(), added.begin(), added.end());
  // The weak pointer keeps this callback from holding the group alive. If the group is gone by
  // then, there is nothing left to remove.
  HotCode::AtEndOfCaller([group = weak_from_this(), entries] {
    if (const auto self = group.lock()) self->RemoveCheats(entries);
  });
}

void CheatGroup::RemoveCheats(const std::vector<Entry>& entries) {
  const auto isMeant = [&](const CheatEntryData& data) {
    return std::ranges::find(entries, data.entry) != entries.end();
  };
  Options options;
  // Unlike `RemoveCheat`, this takes out every occurrence of an entry. The options are collected
  // and hidden first, while `_cheats` still holds them.
  for (const CheatEntryData& data : _cheats) {
    if (isMeant(data)) options.push_back(data.optionDefinition);
  }
  HideOptions(options);
  std::erase_if(_cheats, isMeant);
}

void CheatGroup::RemoveCheat(const Entry& entry) {
  const auto found = std::ranges::find(_cheats, entry, &CheatEntryData::entry);
  if (found == _cheats.end()) return;
  HideOptions({found->optionDefinition});
  _cheats.erase(found);
}

void CheatGroup::Clear() {
  Options options;
  for (const CheatEntryData& data : _cheats) options.push_back(data.optionDefinition);
  HideOptions(options);
  _cheats.clear();
}

const CheatGroup::Entry* CheatGroup::Find(const Text& name) const {
  const auto found = std::ranges::find_if(
      _cheats, [&](const CheatEntryData& data) { return Unicode::EqualsIgnoreCase(data.entry->Name(), name); });
  // Points into `_cheats`, so it is valid only until the list changes.
  return found == _cheats.end() ? nullptr : &found->entry;
}

bool CheatGroup::Invoke(const Text& name) {
  const Entry* found = Find(name);
  // Only the first match counts: if it is no button, a later button of the same name isn't tried.
  if (!found || (*found)->Type() != EntryType::Button) return false;
  try {
    // `click` is a local, and `found` isn't used after the call, so the action may remove its own
    // cheat. A button without an action still gives true.
    if (const auto click = (*found)->Functions().Get(Function::ClickEvent).As<Action<>>()) click();
    return true;
  } catch (...) {
    ::Pivra::Log::Exception();
    return false;
  }
}

bool CheatGroup::SetValue(const Text& name, const Value& val) {
  const Entry* found = Find(name);
  if (!found) return false;
  const Entry entry = *found;  // a listener may remove it
  if (const auto fitting = Fitting(entry->Type(), val)) {
    // The entry is set before listeners are told, so one that reads the entry sees the new value.
    // What a listener throws reaches the caller, unlike in `Invoke`.
    entry->SetValue(*fitting);
    InvokeFunctions(*entry);
  }
  return false;
}

}  // namespace Pivra::Impl::Cheat
