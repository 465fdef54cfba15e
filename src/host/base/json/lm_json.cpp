/*
 * Puts one error policy around the JSON parser and serializer. `Guard` gives each direction a
 * single exception type, and the safe variants run the plain functions inside `LogErrors`, so what
 * they log is already wrapped.
 */
#include "host/base/json/lm_json.h"

#include "engine/core/console.h"
#include "host/base/json/lm_json_parser.h"
#include "host/base/json/lm_json_serializer.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

/// Whatever goes wrong leaves as an `Error` with its cause.
template <class Error, class Action>
auto Guard(Action&& action) {
  try {
    return action();
  } catch (const Error&) {
    // Passes on unchanged, so that a nested call doesn't wrap the same cause twice.
    throw;
  } catch (...) {
    throw Error(CurrentError());
  }
}

// The explicit return type is needed: plain `auto` would deduce two different types from the
// result and `nullptr`. The action's type must therefore accept `nullptr`.
template <class Action>
auto LogErrors(Action&& action) -> decltype(action()) {
  try {
    return action();
  } catch (...) {
    Console::Exception();
    return nullptr;
  }
}

}  // namespace

LMJsonDeserializeException::LMJsonDeserializeException(ErrorPtr innerException)
    : ErrorOf("无法反序列化当前json字符串", std::move(innerException)) {}

LMJsonSerializeException::LMJsonSerializeException(ErrorPtr innerException)
    : ErrorOf("无法将当前对象序列化成json", std::move(innerException)) {}

LMJsonObjectPtr LMJson::Deserialize(const Text& json, const LMJsonOptionsPtr& options) {
  // Blank text gives none without reaching the parser, so it isn't reported as an error.
  if (json.IsBlank()) return nullptr;
  return Guard<LMJsonDeserializeException>([&] {
    // The flag is false here and true in `DeserializeWithoutWrapper`; it tells the parser whether
    // to leave out the wrapper objects.
    return LMJsonParser::Parse(json, false, options).Or(LMJsonObjectPtr());
  });
}

LMJsonObjectPtr LMJson::DeserializeSafeMode(const Text& json, const LMJsonOptionsPtr& options) {
  return LogErrors([&] { return Deserialize(json, options); });
}

Value LMJson::DeserializeWithoutWrapper(const Text& json, const LMJsonOptionsPtr& options) {
  if (json.IsBlank()) return nullptr;
  return Guard<LMJsonDeserializeException>([&] { return LMJsonParser::Parse(json, true, options); });
}

Value LMJson::DeserializeWithoutWrapperSafeMode(const Text& json, const LMJsonOptionsPtr& options) {
  return LogErrors([&] { return DeserializeWithoutWrapper(json, options); });
}

Text LMJson::Serialize(const Value& obj, const LMJsonOptionsPtr& options) {
  return Guard<LMJsonSerializeException>([&] { return LMJsonSerializer::Serialize(obj, options); });
}

Text LMJson::SerializeSafeMode(const Value& obj, const LMJsonOptionsPtr& options) {
  return LogErrors([&] { return Serialize(obj, options); });
}

}  // namespace Lumora::Corla
