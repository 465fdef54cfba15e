#pragma once

#include <vector>

#include "engine/core/value.h"

namespace Pivra {

/// Developer actions and values that can be tuned while the app runs: controls on the debug panel in debug builds,
/// names for the automation in all others.
///
///     if (auto group = Cheat::GetGroup("Water")) {
///       group->AddCheats({
///           Cheat::Entry::Button("Drain", [] { Drain(); }),
///           Cheat::Entry::FloatField("Speed", speed, [](float value) { speed = value; })->SetRangeLimit(0, 10),
///       });
///     }
class Cheat {
  REFLECT()
 public:
  static inline const Engine::Text DEFAULT_GROUP_NAME = "Default";

  enum class EntryType { Bool, Button, Integer, Number, String, Select };
  class FunctionRange;  // these two in entry.h
  class Entry;
  using EntryPtr = std::shared_ptr<Entry>;
  class ICheatGroup;
  class ICheatProvider;

  static void SetInstance(std::shared_ptr<ICheatProvider> provider);

  PROPERTY static bool IsShown();
  static void Show();
  static void Hide();

  static std::shared_ptr<ICheatGroup> GetGroup(const Engine::Text& groupName, bool autoCreateGroup = true);
  static void RemoveGroup(const Engine::Text& groupName);
  static void RemoveGroup(const std::shared_ptr<ICheatGroup>& group);
  static void Clear();

  /// Presses a button. Returns false when there is no button with this name.
  static bool Invoke(const Engine::Text& groupName, const Engine::Text& name);
  static bool SetValue(const Engine::Text& groupName, const Engine::Text& name, const Engine::Value& val);

  [[deprecated("please use GetGroup(groupName).AddCheat(entry)")]]
  MARK(ExcludeFromDoc) static void AddCheat(const EntryPtr& entry);
  [[deprecated("please use GetGroup(groupName).AddCheats(entries)")]]
  MARK(ExcludeFromDoc) static void AddCheats(const std::vector<EntryPtr>& entries);
  [[deprecated("please use GetGroup(groupName).RemoveCheat(entry)")]]
  MARK(ExcludeFromDoc) static void RemoveCheat(const EntryPtr& entry);
  [[deprecated("please use GetGroup(groupName).RemoveCheats(entries)")]]
  MARK(ExcludeFromDoc) static void RemoveCheats(const std::vector<EntryPtr>& entries);
  [[deprecated("please use GetGroup(groupName).AddCheats(entries)")]]
  MARK(ExcludeFromDoc) static void AddCheatGroup(const Engine::Text& groupName, const std::vector<EntryPtr>& entries);
  [[deprecated("please use RemoveGroup(groupName)")]]
  MARK(ExcludeFromDoc) static void RemoveCheatGroup(const Engine::Text& name);
};

/// A group of cheats. It finds its entries by their names, ignoring case.
class Cheat::ICheatGroup {
  REFLECT()
 public:
  virtual ~ICheatGroup() = default;
  PROPERTY virtual Engine::Text Name() const = 0;
  virtual void AddCheats(const std::vector<EntryPtr>& entries) = 0;
  virtual void AddCheat(const EntryPtr& entry) = 0;
  virtual void RemoveCheats(const std::vector<EntryPtr>& entries) = 0;
  virtual void RemoveCheat(const EntryPtr& entry) = 0;
  virtual void Clear() = 0;
  /// Presses the button with this name. Returns true when its action has run.
  virtual bool Invoke(const Engine::Text& name) = 0;
  virtual bool SetValue(const Engine::Text& name, const Engine::Value& val) = 0;
};

/// Keeps the groups of cheats, and finds them by their exact names.
class Cheat::ICheatProvider {
  REFLECT()
 public:
  virtual ~ICheatProvider() = default;
  PROPERTY virtual bool IsShown() const = 0;
  virtual void Show() = 0;
  virtual void Hide() = 0;
  virtual std::shared_ptr<ICheatGroup> GetGroup(const Engine::Text& groupName, bool autoCreate = true) = 0;
  virtual void RemoveGroup(const Engine::Text& groupName) = 0;
  virtual void RemoveGroup(const std::shared_ptr<ICheatGroup>& group) = 0;
  virtual void AddCheats(const Engine::Text& groupName, const std::vector<EntryPtr>& entries,
                         bool autoCreateGroup = true) = 0;
  virtual void AddCheat(const Engine::Text& groupName, const EntryPtr& entry, bool autoCreateGroup = true) = 0;
  virtual void RemoveCheats(const Engine::Text& groupName) = 0;
  virtual void RemoveCheat(const EntryPtr& entry) = 0;  ///< Removes an entry from all groups.
  virtual void RemoveCheats(const std::vector<EntryPtr>& entries) = 0;
  virtual void Clear() = 0;  ///< Removes all groups. The provider may keep one of its own.
  virtual bool Invoke(const Engine::Text& groupName, const Engine::Text& name) = 0;
  virtual bool SetValue(const Engine::Text& groupName, const Engine::Text& name, const Engine::Value& val) = 0;
};

}  // namespace Pivra

#include "host/services/cheat/entry.h"
