#pragma once

#include "engine/core/value.h"

/// What other object models, such as the interpreter's, plug into JSON. The lists of these stand at `LMJsonParser` and
/// `LMJsonSerializer`; each is asked front to back, and the first one that accepts decides alone. They are filled at
/// start-up and must not change while anything is read or written.
namespace Lumora::Corla {

/// Reads all values of some types.
class ILMJsonValueConverter {
  REFLECT()
 public:
  virtual ~ILMJsonValueConverter() = default;
  virtual bool Convertable(const Engine::TypeInfo& t) = 0;
  /// Makes a value of the type `t`. `obj` is the value that an `LMJsonObject` holds.
  virtual Engine::Value Convert(const Engine::TypeInfo& t, const Engine::Value& obj) = 0;
};

/// Reads values of types that have to be made and filled in a way of their own.
class ILMJsonDeserializeHandler {
  REFLECT()
 public:
  virtual ~ILMJsonDeserializeHandler() = default;
  virtual bool CanHandle(const Engine::TypeInfo& t) = 0;
  virtual const Engine::TypeInfo* GetDeserializeType(
      const Engine::TypeInfo& from) = 0;  ///< The type that holds the data of `from`.
  /// The type arguments of a container that only this handler understands: that of its elements, or those of its keys
  /// and its values. May be none.
  virtual Engine::Array<const Engine::TypeInfo*> ExtractGenericArgument(const Engine::TypeInfo& type) = 0;
  virtual Engine::Value Instantiate(const Engine::TypeInfo& t) = 0;
};

/// Tells the type whose members are written for a value.
class ILMJsonSerializerHandler {
  REFLECT()
 public:
  virtual ~ILMJsonSerializerHandler() = default;
  virtual bool CanHandle(const Engine::Value& obj) = 0;
  virtual const Engine::TypeInfo* GetSerializeType(const Engine::Value& obj) = 0;
};

/// Writes all values of exactly one type.
class ILMJsonCustomSerializer {
  REFLECT()
 public:
  virtual ~ILMJsonCustomSerializer() = default;
  PROPERTY virtual const Engine::TypeInfo* TargetType() const = 0;
  /// The value as complete JSON, which is written as it is.
  virtual Engine::Text Serialize(const Engine::Value& obj) = 0;
};

}  // namespace Lumora::Corla
