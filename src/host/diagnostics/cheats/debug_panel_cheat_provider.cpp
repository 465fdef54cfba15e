/*
 * Turns each cheat into an option of the debug panel. `CreateCheat` builds the option with a
 * property that reads and writes the entry itself, so panel and entry share one value. The group
 * then hands its options to the `CustomOptionsService`, which must already be installed. A button
 * has an action in place of a property.
 */
#include "host/diagnostics/cheats/debug_panel_cheat_provider.h"

#include "host/base/json/convert.h"
#include "host/diagnostics/cheats/custom_options_service.h"
#include "host/diagnostics/cheats/debug_panel_select_control.h"
#include "host/diagnostics/panel/debug_panel.h"

namespace Pivra::Impl::Cheat {

using namespace Engine;
using namespace Lumora::Nimbra::Debugging;
using EntryType = Cheat::EntryType;
using Function = Cheat::Entry::Function;

namespace {

CustomOptionsService& GetService() {
  // No service at all ends in the same exception as one of another type.
  auto* service = dynamic_cast<CustomOptionsService*>(IOptionsService::Current().get());
  if (!service) throw NotSupportedException("The debug panel's options service isn't the one that shows cheats.");
  return *service;
}

/// A change on the panel reaches the entry, and then whoever listens to it.
template <class T>
OptionProperty Bind(const Cheat::EntryPtr& entry, std::shared_ptr<const OptionType> type = OptionType::Of<T>()) {
  OptionProperty property{.type = std::move(type), .get = [entry] { return entry->Value(); }};
  // Without a setter the property can only be read.
  if (entry->ReadOnly()) return property;
  // Looked up once, when the option is made, whereas `CheatGroup::SetValue` looks its listener up
  // on each call.
  const auto changed = entry->Functions().Get(Function::ValueChangeNotify).As<Action<T>>();
  property.set = [entry, changed](const Value& value) {
    // Setting the same value again tells nobody. A change from 3 to 3 stops here; one from 3 to 4
    // sets the entry first and then calls the listener with 4.
    if (entry->Value() == value) return;
    entry->SetValue(value);
    if (changed) changed(value.As<T>());
  };
  return property;
}

OptionProperty PropertyOf(const Cheat::EntryPtr& entry) {
  switch (entry->Type()) {
    case EntryType::Bool: return Bind<bool>(entry);
    case EntryType::Integer: return Bind<int32_t>(entry);
    case EntryType::Number: return Bind<float>(entry);
    case EntryType::String: return Bind<Text>(entry);
    case EntryType::Select: {
      // The choices are read once, when the option is made. An entry that names none gets an empty
      // list.
      const Value values = entry->Functions().Get(Function::AvailableValues);
      return Bind<Text>(
          entry, std::make_shared<CheatSelectType>(values ? values.As<std::vector<Text>>() : std::vector<Text>()));
    }
    case EntryType::Button: return {};
  }
}

}  // namespace

// Options of type `CheatSelectType` need this control, so it is registered before any group can
// make one.
DebugPanelCheatProvider::DebugPanelCheatProvider() { OptionControls::Register<DebugPanelSelectControl>(); }

bool DebugPanelCheatProvider::IsShown() const { return DebugPanel::Current() && DebugPanel::Current()->IsVisible(); }
void DebugPanelCheatProvider::Show() {
  // Without a panel, showing and hiding do nothing.
  if (const auto panel = DebugPanel::Current()) panel->Open(DebugPage::Options);
}
void DebugPanelCheatProvider::Hide() {
  if (const auto panel = DebugPanel::Current()) panel->SetVisible(false);
}

CheatProvider::Group DebugPanelCheatProvider::MakeGroup(const Text& name) const {
  return std::make_shared<DebugPanelCheatGroup>(name);
}

OptionPtr DebugPanelCheatGroup::CreateCheat(const Entry& entry) const {
  // The group's name becomes the category, so the panel can tell the options of different groups
  // apart.
  Option option{.name = entry->Name(), .category = Name(), .property = PropertyOf(entry)};
  const auto& functions = entry->Functions();
  // Step and range are optional; without them the property keeps its defaults.
  if (const Value delta = functions.Get(Function::ValueChangeDelta)) {
    option.property.increment = Lumora::Corla::Convert::ToDouble(delta);
  }
  if (const auto range = functions.Get(Function::LimitRange).As<std::shared_ptr<Cheat::FunctionRange>>()) {
    option.property.range = {range->Min(), range->Max()};
  }
  if (entry->Type() == EntryType::Button) {
    option.action = functions.Get(Function::ClickEvent).As<Action<>>();
    // A button needs an action here. `AddCheats` makes all options before it shows any, so one
    // such button keeps its whole batch out.
    if (!option.action) throw ArgumentNullException("act");
  }
  return std::make_shared<Option>(std::move(option));
}

// The service is looked up on each call, so adding and removing both throw if another one has
// taken its place.
void DebugPanelCheatGroup::ShowOptions(const Options& options) { GetService().AddContainer(options); }
void DebugPanelCheatGroup::HideOptions(const Options& options) { GetService().RemoveContainer(options); }

}  // namespace Pivra::Impl::Cheat
