#pragma once

#include "host/base/json/lm_json_hooks.h"

/// How the engine's vectors, shapes and colours look in JSON: an object of their named parts, whatever the options say.
namespace Lumora::Corla::LMJsonCustomSerializers {

#define JSON_VALUE_SERIALIZER(Name)                            \
  class Name : public ILMJsonCustomSerializer {                \
    REFLECT()                                                  \
   public:                                                     \
    const Engine::TypeInfo* TargetType() const override;       \
    Engine::Text Serialize(const Engine::Value& obj) override; \
  };

JSON_VALUE_SERIALIZER(QuaternionSerializer)
JSON_VALUE_SERIALIZER(Vector4Serializer)
JSON_VALUE_SERIALIZER(Vector3Serializer)
JSON_VALUE_SERIALIZER(Vector3IntSerializer)
JSON_VALUE_SERIALIZER(Vector2Serializer)
JSON_VALUE_SERIALIZER(Vector2IntSerializer)
JSON_VALUE_SERIALIZER(RectSerializer)
JSON_VALUE_SERIALIZER(RectIntSerializer)
JSON_VALUE_SERIALIZER(BoundsSerializer)
JSON_VALUE_SERIALIZER(BoundsIntSerializer)
JSON_VALUE_SERIALIZER(ColorSerializer)  ///< Writes the parts of a colour as texts with three decimals.
JSON_VALUE_SERIALIZER(Color32Serializer)

#undef JSON_VALUE_SERIALIZER

}  // namespace Lumora::Corla::LMJsonCustomSerializers
