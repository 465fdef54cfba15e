#pragma once

#include "host/diagnostics/panel/option.h"
#include "host/services/cheat/cheat.h"

namespace Pivra::Impl::Cheat {

using ::Pivra::Cheat;

/// Keeps its cheats in the order in which they came, and finds them by name: the first one whose name is the same but for
/// letter case counts. The cheats of a game go with it. By itself the group shows them to nobody.
class CheatGroup : public Cheat::ICheatGroup, public std::enable_shared_from_this<CheatGroup> {
  REFLECT()
 public:
  using Entry = Cheat::EntryPtr;

  explicit CheatGroup(Engine::Text name) : _name(std::move(name)) {}

  Engine::Text Name() const override { return _name; }
  void AddCheats(const std::vector<Entry>& entries) override;
  void AddCheat(const Entry& entry) override { AddCheats({entry}); }
  void RemoveCheats(const std::vector<Entry>& entries) override;
  void RemoveCheat(const Entry& entry) override;  ///< Removes it once, even if it was added twice.
  void Clear() override;
  bool Invoke(const Engine::Text& name) override;
  /// Sets a bool, an integer or a text, and tells whoever listens to the entry. Any number will do for an integer. Values
  /// that don't fit are ignored, but a text that is to become something else throws. The result is always false.
  bool SetValue(const Engine::Text& name, const Engine::Value& val) override;

 protected:
  using Options = Lumora::Nimbra::Debugging::Options;
  HIDDEN virtual Lumora::Nimbra::Debugging::OptionPtr CreateCheat(const Entry&) const { return nullptr; }
  HIDDEN virtual void ShowOptions(const Options&) {}
  HIDDEN virtual void HideOptions(const Options&) {}

 private:
  struct CheatEntryData {
    Entry entry;
    Lumora::Nimbra::Debugging::OptionPtr optionDefinition;  // none unless the entry is shown
  };
  HIDDEN const Entry* Find(const Engine::Text& name) const;

  const Engine::Text _name;
  HIDDEN std::vector<CheatEntryData> _cheats;
};

}  // namespace Pivra::Impl::Cheat
