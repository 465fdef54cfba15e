#pragma once

#include "host/base/json/lm_json_object.h"

namespace Pivra {

/// Keeps values that one part of the app passes to another during a run. A one-time value is removed when it is first
/// read.
///
///     TempData::SetString("complete_state", "done", true);
///     TempData::GetString("complete_state");     // "done", and absent from then on
///
/// Values aren't converted: the getters for other types give their default for a value that was set as an int.
class TempData {
  REFLECT()
 public:
  class ITempDataProvider;

  static void SetInstance(std::shared_ptr<ITempDataProvider> provider);

  static void SetInt(const Engine::Text& key, int32_t val, bool oneTimeUse = false);
  static void SetFloat(const Engine::Text& key, float val, bool oneTimeUse = false);
  static void SetBool(const Engine::Text& key, bool val, bool oneTimeUse = false);
  static void SetString(const Engine::Text& key, const Engine::Text& val, bool oneTimeUse = false);
  /// Stores a copy: later changes to `obj` don't reach it.
  static void SetJson(const Engine::Text& key, const Engine::Value& obj, bool oneTimeUse = false);

  static int32_t GetInt(const Engine::Text& key, int32_t defaultValue = 0);
  static float GetFloat(const Engine::Text& key, float defaultValue = 0);
  static bool GetBool(const Engine::Text& key, bool defaultValue = false);
  static Engine::Text GetString(const Engine::Text& key, const Engine::Text& defaultValue = nullptr);
  static Lumora::Corla::LMJsonObjectPtr GetJson(const Engine::Text& key,
                                                const Lumora::Corla::LMJsonObjectPtr& defaultValue = nullptr);

  static bool Has(const Engine::Text& key);
  static void Remove(const Engine::Text& key);
  static void Clear();
  /// Removes all keys for which `predicate` returns true.
  static void Clear(const Engine::Delegate<bool(Engine::Text)>& predicate);
};

class TempData::ITempDataProvider {
  REFLECT()
 public:
  virtual ~ITempDataProvider() = default;
  virtual void SetInt(const Engine::Text& key, int32_t val, bool oneTimeUse) = 0;
  virtual void SetFloat(const Engine::Text& key, float val, bool oneTimeUse) = 0;
  virtual void SetBool(const Engine::Text& key, bool val, bool oneTimeUse) = 0;
  virtual void SetString(const Engine::Text& key, const Engine::Text& val, bool oneTimeUse) = 0;
  virtual void SetJson(const Engine::Text& key, const Engine::Value& obj, bool oneTimeUse) = 0;
  virtual int32_t GetInt(const Engine::Text& key, int32_t defaultValue) = 0;
  virtual float GetFloat(const Engine::Text& key, float defaultValue) = 0;
  virtual bool GetBool(const Engine::Text& key, bool defaultValue) = 0;
  virtual Engine::Text GetString(const Engine::Text& key, const Engine::Text& defaultValue) = 0;
  virtual Lumora::Corla::LMJsonObjectPtr GetJson(const Engine::Text& key,
                                                 const Lumora::Corla::LMJsonObjectPtr& defaultValue) = 0;
  virtual bool Has(const Engine::Text& key) = 0;
  virtual void Remove(const Engine::Text& key) = 0;
  virtual void Clear() = 0;
  virtual void Clear(const Engine::Delegate<bool(Engine::Text)>& predicate) = 0;
};

}  // namespace Pivra

/// Within this namespace, too, `TempData` means the facade, and not the namespace itself.
namespace Pivra::Impl::TempData {
using ::Pivra::TempData;
}
