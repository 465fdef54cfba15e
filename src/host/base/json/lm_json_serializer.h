#pragma once

#include "engine/core/attribute.h"
#include "host/base/json/lm_json_hooks.h"
#include "host/base/json/lm_json_options.h"

namespace Lumora::Corla {

/// Writes any value as compact JSON: scalars, containers, and classes by their public members in declared order.
/// `LMJson` is the way in for everyone else.
class LMJsonSerializer {
  REFLECT()
 public:
  /// The serializers for single types. At first these are those for the engine's vectors, shapes and colours.
  static std::vector<std::shared_ptr<ILMJsonCustomSerializer>> CustomSerializers;
  static inline std::vector<std::shared_ptr<ILMJsonSerializerHandler>> SerializeHandlers;

  static Engine::Text Serialize(const Engine::Value& obj, const LMJsonOptionsPtr& options = nullptr);
  /// Throws when the value can't be written, or when some of what is written couldn't be read. The message names the
  /// member. For most classes their declaration tells enough, whatever the value holds.
  HIDDEN static void Check(const Engine::Value& obj);
  /// The type whose members are written for a value. It is none only when the value is none.
  static const Engine::TypeInfo* GetSerializeType(const Engine::Value& obj);
};

/// Keeps a member out of JSON: `MARK(LMJsonIgnore) int scratch;`
class LMJsonIgnoreAttribute : public Engine::Attribute {
  REFLECT()
};

}  // namespace Lumora::Corla
