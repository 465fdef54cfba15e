#include "host/diagnostics/cheats/cheat_group.h"

#include <algorithm>

#include "engine/core/unicode.h"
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
  const Value notify = entry.Functions().Get(Function::ValueChangeNotify);
  if (notify) notify.Type()->delegate->invoke(notify.Instance(), {{entry.Value()}});
}

/// The value as the entry keeps it; none when it doesn't fit.
std::optional<Value> Fitting(EntryType type, const Value& value) {
  switch (type) {
    case EntryType::Bool: return value.Is<bool>() ? std::optional(value) : std::nullopt;
    case EntryType::Integer:
      if (!value || !value.Type()->IsNumber()) return std::nullopt;
      try {
        return ToInteger<int32_t>(value);
      } catch (const OverflowException&) {
        return std::nullopt;
      }
    case EntryType::String: return value.As<Text>();
    default: return std::nullopt;
  }
}

template <class... Listeners>
bool IsDead(const Value& listener) {
  return ((listener.Is<Listeners>() && !listener.As<Listeners>().IsAlive()) || ...);
}

/// Whether it calls the code of a game that has ended.
bool IsLeftOver(const Cheat::EntryPtr& entry) {
  const Function function = entry->Type() == EntryType::Button ? Function::ClickEvent : Function::ValueChangeNotify;
  return IsDead<Action<>, Action<bool>, Action<int32_t>, Action<float>, Action<Text>>(entry->Functions().Get(function));
}

}  // namespace

void CheatGroup::AddCheats(const std::vector<Entry>& entries) {
  std::vector<CheatEntryData> added;
  Options options;
  for (const Entry& entry : entries) {
    if (!entry) throw ArgumentNullException("entry");
    added.push_back({entry, CreateCheat(entry)});
    if (added.back().optionDefinition) options.push_back(added.back().optionDefinition);
  }
  std::vector<Entry> leftOver;  // else a game that is opened again would have all of its cheats twice
  for (const CheatEntryData& data : _cheats) {
    if (IsLeftOver(data.entry)) leftOver.push_back(data.entry);
  }
  if (!leftOver.empty()) RemoveCheats(leftOver);
  ShowOptions(options);
  _cheats.insert(_cheats.end(), added.begin(), added.end());
}

void CheatGroup::RemoveCheats(const std::vector<Entry>& entries) {
  const auto isMeant = [&](const CheatEntryData& data) {
    return std::ranges::find(entries, data.entry) != entries.end();
  };
  Options options;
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
  const auto found = std::ranges::find_if(_cheats, [&](const CheatEntryData& data) {
    return Unicode::EqualsIgnoreCase(data.entry->Name(), name) && !IsLeftOver(data.entry);
  });
  return found == _cheats.end() ? nullptr : &found->entry;
}

bool CheatGroup::Invoke(const Text& name) {
  const Entry* found = Find(name);
  if (!found || (*found)->Type() != EntryType::Button) return false;
  try {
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
    entry->SetValue(*fitting);
    InvokeFunctions(*entry);
  }
  return false;
}

}  // namespace Pivra::Impl::Cheat
