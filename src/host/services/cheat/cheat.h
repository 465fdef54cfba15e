#pragma once

#include <vector>

#include "engine/core/value.h"

namespace Pivra {

/// Developer actions and values that can be tuned while the app runs: controls on the debug panel in debug builds, names
/// for the automation in all others.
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
  class FunctionRange;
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

  /// Presses a button. False when there is none of that name.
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

class Cheat::FunctionRange {
  REFLECT()
 public:
  FunctionRange(float min, float max) : _min(min), _max(max) {}
  PROPERTY float Min() const { return _min; }
  PROPERTY float Max() const { return _max; }

 private:
  float _min, _max;
};

/// One cheat. `Functions` holds what its control needs beside the value.
class Cheat::Entry : public std::enable_shared_from_this<Entry> {
  REFLECT()
 public:
  enum class Function {
    ClickEvent,         ///< `Action<>`
    ValueChangeNotify,  ///< An action with the new value: a bool, an int, a float or a text, by the entry's type.
    AvailableValues,    ///< `std::vector<Text>`
    ValueChangeDelta,   ///< An int or a float.
    LimitRange,         ///< `FunctionRange`
  };

  static EntryPtr Button(const Engine::Text& name, const Engine::Action<>& onClick);
  static EntryPtr IntField(const Engine::Text& name, int32_t val,
                           const Engine::Action<int32_t>& propertyChange = nullptr, bool readOnly = false,
                           int32_t changeDelta = 1);
  static EntryPtr FloatField(const Engine::Text& name, float val, const Engine::Action<float>& propertyChange = nullptr,
                             bool readOnly = false, float changeDelta = 1);
  static EntryPtr BoolField(const Engine::Text& name, bool val, const Engine::Action<bool>& propertyChange = nullptr,
                            bool readOnly = false);
  static EntryPtr StringField(const Engine::Text& name, const Engine::Text& val,
                              const Engine::Action<Engine::Text>& propertyChange = nullptr, bool readOnly = false);
  static EntryPtr ListOptionsField(const Engine::Text& name, const Engine::Text& val,
                                   const std::vector<Engine::Text>& options,
                                   const Engine::Action<Engine::Text>& propertyChange = nullptr);

  // Only for numbers: `NotSupportedException` otherwise. They give the entry itself.
  EntryPtr SetValueChangeDelta(float delta);
  EntryPtr SetValueChangeDelta(int32_t delta);
  HIDDEN EntryPtr SetValueChangeDelta(double delta) { return SetValueChangeDelta(static_cast<float>(delta)); }
  EntryPtr SetRangeLimit(float min, float max);

  PROPERTY const Engine::Text& Name() const { return _name; }
  PROPERTY bool ReadOnly() const { return _readOnly; }
  PROPERTY EntryType Type() const { return _type; }
  PROPERTY const Engine::Value& Value() const { return _value; }
  void SetValue(Engine::Value value) { _value = std::move(value); }
  PROPERTY const Engine::Dictionary<Function, Engine::Value>& Functions() const { return _functions; }

 private:
  Entry(Engine::Text name, EntryType type, Engine::Value value, bool readOnly)
      : _name(std::move(name)), _readOnly(readOnly), _type(type), _value(std::move(value)) {}
  static EntryPtr Make(const Engine::Text& name, EntryType type, Engine::Value value, const Engine::Value& notify,
                       bool readOnly);
  EntryPtr SetOfNumber(Function function, Engine::Value value);

  Engine::Text _name;
  bool _readOnly;
  EntryType _type;
  Engine::Value _value;
  Engine::Dictionary<Function, Engine::Value> _functions;
};

/// Finds its entries by name, ignoring case.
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
  virtual bool Invoke(const Engine::Text& name) = 0;  ///< True when a button's action ran.
  virtual bool SetValue(const Engine::Text& name, const Engine::Value& val) = 0;
};

/// Finds its groups by their exact names.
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
  virtual void RemoveCheat(const EntryPtr& entry) = 0;  ///< From every group that holds it.
  virtual void RemoveCheats(const std::vector<EntryPtr>& entries) = 0;
  virtual void Clear() = 0;  ///< May keep one group of its own.
  virtual bool Invoke(const Engine::Text& groupName, const Engine::Text& name) = 0;
  virtual bool SetValue(const Engine::Text& groupName, const Engine::Text& name, const Engine::Value& val) = 0;
};

}  // namespace Pivra
