/*
 * Converts between the engine's values and JSON, for the record of calls and for answers that are
 * set as JSON. The two directions aren't exact opposites: `JsonOf` turns a list of texts into an
 * array, but `ValueOf` gives null for an array.
 */
#include "shell/json.h"

#include "engine/core/numbers.h"
#include "engine/native/native.h"

namespace Shell {

using namespace Engine;

// The last argument turns exceptions off, so callers must check for a discarded value.
Json Parse(std::string_view text) { return Json::parse(text, nullptr, false); }

std::string TextIn(const Json& object, const char* key) {
  // In JSON that is no object, `find` gives the end, so a missing payload ends in the same
  // exception as a missing key.
  const auto found = object.find(key);
  if (found == object.end() || !found->is_string()) throw ArgumentException(fmt::format("'{}' is no text.", key));
  return *found;
}

Json JsonOf(const Value& value) {
  if (!value) return nullptr;
  if (value.Is<Text>()) return value.As<Text>().String();
  if (value.Is<bool>()) return value.As<bool>();
  if (value.Is<int32_t>()) return value.As<int32_t>();
  // By its text: as a double, 0.1 would show the digits that a float lacks.
  if (value.Is<float>()) return Numbers::ParseDouble(Numbers::RoundTrip(value.As<float>()));
  if (value.Is<std::shared_ptr<NativeListener>>()) {
    return value.As<std::shared_ptr<NativeListener>>()->InterfaceName().String();
  }
  if (value.Is<Array<Text>>()) {
    Json items = Json::array();
    for (const Text& item : value.As<Array<Text>>()) items.push_back(item.String());
    return items;
  }
  return std::string(value.Type()->FullName());
}

Value ValueOf(const Json& json) {
  switch (json.type()) {
    case Json::value_t::boolean: return json.get<bool>();
    // The parser stores 5 as unsigned and -5 as signed, so both kinds are needed.
    case Json::value_t::number_integer:
    case Json::value_t::number_unsigned: return json.get<int32_t>();
    case Json::value_t::number_float: return json.get<float>();
    case Json::value_t::string: return Text(json.get_ref<const std::string&>());
    case Json::value_t::object: {
      auto table = std::make_shared<Dictionary<Text, Value>>();
      for (const auto& [key, item] : json.items()) table->Set(key, ValueOf(item));
      return table;
    }
    default: return nullptr;
  }
}

}  // namespace Shell
