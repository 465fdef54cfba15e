#pragma once

#include <nlohmann/json.hpp>

#include "engine/core/value.h"

namespace Shell {

using Json = nlohmann::ordered_json;

/// None of these throws: what isn't UTF-8 is replaced.
inline Engine::Text TextOf(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }
Json Parse(std::string_view text);  ///< `Json::value_t::discarded` when it is none.

std::string TextIn(const Json& object, const char* key);  ///< `ArgumentException` when there is none.

/// As it would be written: 60 as a float is 60.0. What isn't plain data is shown by its kind.
Json JsonOf(const Engine::Value& value);
/// Whole numbers become 32-bit integers, others floats.
Engine::Value ValueOf(const Json& json);

}  // namespace Shell
