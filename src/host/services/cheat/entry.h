/*
 * Describes a single cheat as a name, a type, a current value and a table of extras keyed by
 * `Function`. Entries come from the static factories, and the chained setters add a step or a
 * range to numbers. Whoever shows or runs an entry reads its type first, since that decides what
 * the value and the change action hold. Name, type and read-only flag have no setters; the value
 * can be replaced.
 */
#pragma once

#include "host/services/cheat/cheat.h"

namespace Pivra {

class Cheat::FunctionRange {
  REFLECT()
 public:
  // Keeps the bounds as given; `min` isn't compared with `max`.
  FunctionRange(float min, float max) : _min(min), _max(max) {}
  PROPERTY float Min() const { return _min; }
  PROPERTY float Max() const { return _max; }

 private:
  float _min, _max;
};

/// One cheat. `Functions` holds what its control on the panel needs in addition to the value.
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
  // Has no read-only parameter: entries of this type are created writable.
  static EntryPtr ListOptionsField(const Engine::Text& name, const Engine::Text& val,
                                   const std::vector<Engine::Text>& options = {},
                                   const Engine::Action<Engine::Text>& propertyChange = nullptr);

  // Only for numbers: `NotSupportedException` otherwise. They give the entry itself.
  EntryPtr SetValueChangeDelta(float delta);
  // The overload decides the stored type, not the entry: a float step on an `Integer` entry stays
  // a float.
  EntryPtr SetValueChangeDelta(int32_t delta);
  // Without this overload, a literal such as 0.5 would be ambiguous, because a double converts
  // equally well to float and to `int32_t`.
  HIDDEN EntryPtr SetValueChangeDelta(double delta) { return SetValueChangeDelta(static_cast<float>(delta)); }
  EntryPtr SetRangeLimit(float min, float max);

  PROPERTY const Engine::Text& Name() const { return _name; }
  PROPERTY bool ReadOnly() const { return _readOnly; }
  PROPERTY EntryType Type() const { return _type; }
  // Refers to the stored value itself, so a later `SetValue` changes what the caller sees through
  // it. Copy it to keep the old one.
  PROPERTY const Engine::Value& Value() const { return _value; }
  // Only stores the value. It doesn't run the `ValueChangeNotify` action, and checks neither the
  // type nor `ReadOnly`; that is left to the caller.
  void SetValue(Engine::Value value) { _value = std::move(value); }
  PROPERTY const Engine::Dictionary<Function, Engine::Value>& Functions() const { return _functions; }

 private:
  // Private, so that entries are made by `Make` and belong to a `shared_ptr`, which the chained
  // setters depend on.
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

}  // namespace Pivra
