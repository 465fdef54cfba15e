/*
 * Declares the provider that holds temporary values in memory, each with a flag that says whether
 * its first read removes it. The public methods are the interface's. They share the private
 * `Store`, `Take` and `TakeAs`, so that the handling of one-time values is written once for all
 * types.
 */
#pragma once

#include <mutex>
#include <optional>

#include "engine/core/dictionary.h"
#include "host/services/temp_data/temp_data.h"

namespace Pivra::Impl::TempData::Default {

/// Keeps everything in memory. Any thread may use it.
class TempDataProvider : public TempData::ITempDataProvider {
  REFLECT()
 public:
  void SetInt(const Engine::Text& key, int32_t val, bool oneTimeUse) override;
  void SetFloat(const Engine::Text& key, float val, bool oneTimeUse) override;
  void SetBool(const Engine::Text& key, bool val, bool oneTimeUse) override;
  void SetString(const Engine::Text& key, const Engine::Text& val, bool oneTimeUse) override;
  void SetJson(const Engine::Text& key, const Engine::Value& obj, bool oneTimeUse) override;
  int32_t GetInt(const Engine::Text& key, int32_t defaultValue) override;
  float GetFloat(const Engine::Text& key, float defaultValue) override;
  bool GetBool(const Engine::Text& key, bool defaultValue) override;
  Engine::Text GetString(const Engine::Text& key, const Engine::Text& defaultValue) override;
  Lumora::Corla::LMJsonObjectPtr GetJson(const Engine::Text& key,
                                         const Lumora::Corla::LMJsonObjectPtr& defaultValue) override;
  bool Has(const Engine::Text& key) override;
  void Remove(const Engine::Text& key) override;
  void Clear() override;
  void Clear(const Engine::Delegate<bool(Engine::Text)>& predicate) override;

 private:
  // The flag belongs to the entry and not to the read, so a reader needn't know whether it uses
  // the value up.
  struct DataInfo {
    bool oneTimeUse = false;
    Engine::Value val;
  };

  void Store(const Engine::Text& key, Engine::Value val, bool oneTimeUse);
  /// Null when there is none. A one-time entry is gone afterwards.
  std::optional<Engine::Value> Take(const Engine::Text& key);
  // Defined in the .cpp file, which is enough because only the getters there use it.
  template <class T>
  T TakeAs(const Engine::Text& key, const T& defaultValue);

  // Guards what follows. What ends with a value may come back here.
  std::recursive_mutex _mutex;
  // Touch it only with `_mutex` held. A pointer from `Find` mustn't be kept beyond the lock, since
  // another thread may remove the entry.
  Engine::Dictionary<Engine::Text, DataInfo> _tempData;
};

}  // namespace Pivra::Impl::TempData::Default
