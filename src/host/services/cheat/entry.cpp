/*
 * Builds cheat entries and fills their table of extra functions. The public factories go through
 * `Make`, which sets the name, type, value and change action, and then add what their kind of
 * control needs. The number setters meet in `SetOfNumber`, which checks the type and returns the
 * same entry, so calls can be chained.
 */
#include "host/services/cheat/entry.h"

#include <cmath>

namespace Pivra {

using namespace Engine;

Cheat::EntryPtr Cheat::Entry::Make(const Text& name, EntryType type, Engine::Value value, const Engine::Value& notify,
                                   bool readOnly) {
  // Uses `new` because `std::make_shared` can't reach the private constructor. The `shared_ptr`
  // must own the entry before `shared_from_this` is called.
  EntryPtr entry(new Entry(name, type, std::move(value), readOnly));
  // Without an action the key stays absent, so readers of `Functions` must expect that.
  if (notify) entry->_functions.Set(Function::ValueChangeNotify, notify);
  return entry;
}

Cheat::EntryPtr Cheat::Entry::Button(const Text& name, const Action<>& onClick) {
  EntryPtr entry = Make(name, EntryType::Button, nullptr, nullptr, false);
  entry->_functions.Set(Function::ClickEvent, onClick);
  return entry;
}
Cheat::EntryPtr Cheat::Entry::IntField(const Text& name, int32_t val, const Action<int32_t>& propertyChange,
                                       bool readOnly, int32_t changeDelta) {
  EntryPtr entry = Make(name, EntryType::Integer, val, propertyChange, readOnly);
  // A step of 1 adds no `ValueChangeDelta`; a step of 5 stores the int 5.
  return changeDelta == 1 ? entry : entry->SetValueChangeDelta(changeDelta);
}
Cheat::EntryPtr Cheat::Entry::FloatField(const Text& name, float val, const Action<float>& propertyChange,
                                         bool readOnly, float changeDelta) {
  EntryPtr entry = Make(name, EntryType::Number, val, propertyChange, readOnly);
  // The tolerance treats steps very close to 1 as 1: 1.00005 is left out, while 0.5 differs by 0.5
  // and is stored.
  return std::abs(changeDelta - 1) > 0.0001f ? entry->SetValueChangeDelta(changeDelta) : entry;
}
Cheat::EntryPtr Cheat::Entry::BoolField(const Text& name, bool val, const Action<bool>& propertyChange, bool readOnly) {
  return Make(name, EntryType::Bool, val, propertyChange, readOnly);
}
Cheat::EntryPtr Cheat::Entry::StringField(const Text& name, const Text& val, const Action<Text>& propertyChange,
                                          bool readOnly) {
  return Make(name, EntryType::String, val, propertyChange, readOnly);
}
Cheat::EntryPtr Cheat::Entry::ListOptionsField(const Text& name, const Text& val, const std::vector<Text>& options,
                                               const Action<Text>& propertyChange) {
  EntryPtr entry = Make(name, EntryType::Select, val, propertyChange, false);
  entry->_functions.Set(Function::AvailableValues, options);
  return entry;
}

Cheat::EntryPtr Cheat::Entry::SetOfNumber(Function function, Engine::Value value) {
  // The check comes before the table is touched, so a call on a `Bool` entry, for example, throws
  // and leaves it unchanged.
  if (_type != EntryType::Integer && _type != EntryType::Number) {
    throw NotSupportedException("不是数字类型的CheatEntry");
  }
  _functions.Set(function, std::move(value));
  return shared_from_this();
}
Cheat::EntryPtr Cheat::Entry::SetValueChangeDelta(float delta) {
  return SetOfNumber(Function::ValueChangeDelta, delta);
}
Cheat::EntryPtr Cheat::Entry::SetValueChangeDelta(int32_t delta) {
  return SetOfNumber(Function::ValueChangeDelta, delta);
}
Cheat::EntryPtr Cheat::Entry::SetRangeLimit(float min, float max) {
  // The limits are floats for `Integer` entries too, and a float holds every whole number exactly
  // just up to 16,777,216.
  return SetOfNumber(Function::LimitRange, std::make_shared<FunctionRange>(min, max));
}

}  // namespace Pivra
