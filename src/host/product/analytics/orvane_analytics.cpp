/*
 * Sends named events as a dictionary through an open protocol call, leaving out empty codes, and
 * separately flattens a data object into one line of text. The two methods share no state, and
 * neither calls the other.
 */
#include "host/product/analytics/orvane_analytics.h"

#include "host/base/json/lm_json.h"
#include "host/services/request/request.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Corla::LMJson;

void OrvaneAnalytics::Record(const Text& eventName, const Value& dataMap, const Text& sectionCode, const Text& pageCode,
                             const Text& areaCode) {
  // A name that is blank drops the whole event, with its data and codes, before anything is built.
  if (eventName.IsBlank()) return;
  Dictionary<Text, Value> event{{"eventName", eventName}};
  if (dataMap) event.Set("customMap", dataMap);
  if (!sectionCode.IsEmpty()) event.Set("sectionCode", sectionCode);
  if (!pageCode.IsEmpty()) event.Set("pageCode", pageCode);
  if (!areaCode.IsEmpty()) event.Set("areaCode", areaCode);
  Pivra::Request::OpenProtocol("analysis/orvaneRecordEvent", event);
}

Text OrvaneAnalytics::GetAnalyticsString(const Value& dataMap) const {
  if (!dataMap) return nullptr;
  // The round trip through JSON brings objects with members and plain dictionaries to the same
  // form, so one loop serves both. Members a = 1 and b = 2 become "a=1;b=2".
  const auto map = LMJson::Deserialize(LMJson::Serialize(dataMap));
  const auto members = map ? map->AsDictionary() : nullptr;
  if (!members) return "";
  std::string pairs;
  for (const auto& [key, value] : *members) {
    const Text text = value ? value->Raw().ToText() : nullptr;
    pairs += fmt::format("{}{}={}", pairs.empty() ? "" : ";", key, text);
  }
  return pairs;
}

}  // namespace Lumora::Nimbra::Product
