#pragma once

#include "host/base/json/lm_json_object.h"

namespace Lumora::Corla {

/// Reads and writes JSON.
///
///     LMJsonObjectPtr tree = LMJson::Deserialize(R"({"a": [1, 2.5, "x"]})");
///     Text text = LMJson::Serialize(entry);      // any value: scalars, containers, classes of the type table
///
/// The reader is lenient: what it doesn't understand becomes none, and only text that ends too early is an error. The
/// functions with `SafeMode` in their name never throw: they log the error and give none.
class LMJson {
  REFLECT()
 public:
  static LMJsonObjectPtr Deserialize(const Engine::Text& json, const LMJsonOptionsPtr& options = nullptr);
  static LMJsonObjectPtr DeserializeSafeMode(const Engine::Text& json, const LMJsonOptionsPtr& options = nullptr);
  /// Reads JSON into plain dictionaries, lists and values, without `LMJsonObject` around them.
  static Engine::Value DeserializeWithoutWrapper(const Engine::Text& json, const LMJsonOptionsPtr& options = nullptr);
  static Engine::Value DeserializeWithoutWrapperSafeMode(const Engine::Text& json,
                                                         const LMJsonOptionsPtr& options = nullptr);

  static Engine::Text Serialize(const Engine::Value& obj, const LMJsonOptionsPtr& options = nullptr);
  static Engine::Text SerializeSafeMode(const Engine::Value& obj, const LMJsonOptionsPtr& options = nullptr);
};

class LMJsonDeserializeException : public Engine::ErrorOf<LMJsonDeserializeException, Engine::Exception> {
  REFLECT()
 public:
  explicit LMJsonDeserializeException(Engine::ErrorPtr innerException);
};

class LMJsonSerializeException : public Engine::ErrorOf<LMJsonSerializeException, Engine::Exception> {
  REFLECT()
 public:
  explicit LMJsonSerializeException(Engine::ErrorPtr innerException);
};

}  // namespace Lumora::Corla
