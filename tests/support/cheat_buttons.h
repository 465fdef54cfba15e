/*
 * Stands in for the cheat service with one object that is both the provider and every group it
 * hands out. Buttons added under any group name therefore end up in the same vector, and Invoke
 * finds them there by name alone. Only Clear takes buttons away; the calls that remove single
 * entries or groups do nothing.
 */
#pragma once

#include "host/services/bootstrapper.h"
#include "host/services/cheat/cheat.h"

/// A cheat service that keeps buttons only, those of all groups in one list.
class CheatButtons
    : public Pivra::Cheat::ICheatProvider,
      public Pivra::Cheat::ICheatGroup,
      public std::enable_shared_from_this<CheatButtons> {
  using Text = Engine::Text;
  using EntryPtr = Pivra::Cheat::EntryPtr;
  using Entries = std::vector<EntryPtr>;
  using Group = std::shared_ptr<Pivra::Cheat::ICheatGroup>;

 public:
  /// Installs one with the first use of the cheats.
  static void Register() {
    struct Bootstrapper : Pivra::IBootstrapper {
      // Each execution installs a new, empty service, so buttons of an earlier one don't carry
      // over.
      void Execute() override { Pivra::Cheat::SetInstance(std::make_shared<CheatButtons>()); }
    };
    Pivra::Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Bootstrapper>());
  }

  // The object must be owned by a shared_ptr, as Register arranges; otherwise shared_from_this
  // throws.
  Group GetGroup(const Text&, bool) override { return shared_from_this(); }
  void AddCheat(const EntryPtr& entry) override { _buttons.push_back(entry); }
  void AddCheats(const Entries& entries) override { _buttons.insert(_buttons.end(), entries.begin(), entries.end()); }
  bool Invoke(const Text& name) override {
    for (const EntryPtr& button : _buttons) {
      if (button->Name() != name) continue;
      // Among buttons of the same name the one added first is run. The loop ends right after the
      // action, so its iterator isn't used again if the action changes the list.
      button->Functions().Get(Pivra::Cheat::Entry::Function::ClickEvent).As<Engine::Action<>>()();
      return true;
    }
    return false;
  }
  void Clear() override { _buttons.clear(); }

  void AddCheat(const Text&, const EntryPtr& entry, bool) override { AddCheat(entry); }
  void AddCheats(const Text&, const Entries& entries, bool) override { AddCheats(entries); }
  bool Invoke(const Text&, const Text& name) override { return Invoke(name); }

  Text Name() const override { return "Buttons"; }
  bool IsShown() const override { return false; }
  void Show() override {}
  void Hide() override {}
  void RemoveGroup(const Text&) override {}
  void RemoveGroup(const Group&) override {}
  void RemoveCheat(const EntryPtr&) override {}
  void RemoveCheats(const Entries&) override {}
  void RemoveCheats(const Text&) override {}
  bool SetValue(const Text&, const Engine::Value&) override { return false; }
  bool SetValue(const Text&, const Text&, const Engine::Value&) override { return false; }

 private:
  Entries _buttons;
};
