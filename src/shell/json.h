#pragma once

#include <nlohmann/json.hpp>

#include "engine/core/value.h"

namespace Shell {

using Json = nlohmann::ordered_json;

/// None of these throws: what isn't UTF-8 is replaced.
inline Engine::Text TextOf(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }
Json Parse(std::string_view text);  ///< Gives `Json::value_t::discarded` when the text isn't JSON.

std::string TextIn(const Json& object, const char* key);  ///< Throws `ArgumentException` when there is no such text.

/// Gives a value as the record of calls shows it: the float 60 as 60.0, and what isn't plain data by the name of its type.
Json JsonOf(const Engine::Value& value);
/// The way back. Whole numbers become 32-bit integers, and other numbers floats.
Engine::Value ValueOf(const Json& json);

}  // namespace Shell
