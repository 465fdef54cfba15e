/*
 * Stores values of several types in one dictionary behind one lock. The typed setters wrap their
 * value and hand it to `Store`. The typed getters go through `TakeAs` to `Take`, which finds the
 * entry and drops it if it is a one-time value.
 */
#include "host/services/temp_data/temp_data_provider.h"

#include "host/base/json/lm_json.h"

namespace Pivra::Impl::TempData {

using namespace Engine;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonObjectPtr;

namespace Default {
namespace {

// A null key ends in an exception for every call that takes a key. The lock guards of the callers
// release the mutex then.
const Text& Required(const Text& key) {
  if (key == nullptr) throw ArgumentNullException("key");
  return key;
}

}  // namespace

void TempDataProvider::Store(const Text& key, Value val, bool oneTimeUse) {
  const std::lock_guard lock(_mutex);
  _tempData.Set(Required(key), {oneTimeUse, std::move(val)});
}

std::optional<Value> TempDataProvider::Take(const Text& key) {
  const std::lock_guard lock(_mutex);
  const DataInfo* found = _tempData.Find(Required(key));
  if (!found) return std::nullopt;
  // Copied before the removal, because `found` points at the entry that is about to go.
  DataInfo info = *found;
  if (info.oneTimeUse) _tempData.Remove(key);
  return info.val;
}

template <class T>
T TempDataProvider::TakeAs(const Text& key, const T& defaultValue) {
  // The entry is taken before its type is looked at, so a one-time value is used up even when it
  // is read as another type. After `SetString("a", "x", true)`, `GetInt("a", 5)` gives 5, and "a"
  // is gone.
  std::optional<Value> taken = Take(key);
  if (!taken) return defaultValue;
  // A stored null comes back as null and not as the default, so a caller can tell it from a
  // missing key. Numbers and bools can't be null, so this part isn't compiled for them.
  if constexpr (std::is_convertible_v<std::nullptr_t, T>) {
    if (taken->IsNone()) return nullptr;
  }
  return taken->Or(defaultValue);
}

void TempDataProvider::SetInt(const Text& key, int32_t val, bool oneTimeUse) { Store(key, val, oneTimeUse); }
void TempDataProvider::SetFloat(const Text& key, float val, bool oneTimeUse) { Store(key, val, oneTimeUse); }
void TempDataProvider::SetBool(const Text& key, bool val, bool oneTimeUse) { Store(key, val, oneTimeUse); }
void TempDataProvider::SetString(const Text& key, const Text& val, bool oneTimeUse) { Store(key, val, oneTimeUse); }
void TempDataProvider::SetJson(const Text& key, const Value& obj, bool oneTimeUse) {
  LMJsonObjectPtr copy = LMJson::Deserialize(LMJson::Serialize(obj));
  // An object that wraps nothing is stored as a plain null, so that `GetJson` returns null for it.
  if (copy && copy->Raw().IsNone()) copy = nullptr;
  Store(key, copy, oneTimeUse);
}

int32_t TempDataProvider::GetInt(const Text& key, int32_t defaultValue) { return TakeAs(key, defaultValue); }
float TempDataProvider::GetFloat(const Text& key, float defaultValue) { return TakeAs(key, defaultValue); }
bool TempDataProvider::GetBool(const Text& key, bool defaultValue) { return TakeAs(key, defaultValue); }
Text TempDataProvider::GetString(const Text& key, const Text& defaultValue) { return TakeAs(key, defaultValue); }
LMJsonObjectPtr TempDataProvider::GetJson(const Text& key, const LMJsonObjectPtr& defaultValue) {
  return TakeAs(key, defaultValue);
}

bool TempDataProvider::Has(const Text& key) {
  const std::lock_guard lock(_mutex);
  return _tempData.Has(Required(key));
}
void TempDataProvider::Remove(const Text& key) {
  const std::lock_guard lock(_mutex);
  _tempData.Remove(Required(key));
}
void TempDataProvider::Clear() {
  const std::lock_guard lock(_mutex);
  _tempData.Clear();
}
void TempDataProvider::Clear(const Delegate<bool(Text)>& predicate) {
  if (!predicate) return;
  // Only the copying of the keys is locked. The predicate runs without the lock, so it may take
  // its time or wait for another thread that uses this store. A key that is added meanwhile isn't
  // tested.
  std::unique_lock lock(_mutex);
  const std::vector<Text> keys = _tempData.Keys();
  lock.unlock();
  for (const Text& key : keys) {
    if (predicate(key)) Remove(key);
  }
}

}  // namespace Default
}  // namespace Pivra::Impl::TempData
