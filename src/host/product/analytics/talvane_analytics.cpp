/*
 * Turns events, durations, track maps and page views into calls to the native shell, then hands a
 * readable line of the same values to Analytics::TakeLog. Calls go to LegacyFunctions by method
 * name, except that the three-value EndEvent sends named values through OpenProtocol. The only
 * state is _lastView: ActivateView sets it, and ReSubmitActivateView reads it when the monitor
 * announces that the app is back.
 */
#include "host/product/analytics/talvane_analytics.h"

#include "host/product/analytics/analytics.h"
#include "host/product/analytics/analytics_monitor.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/native/open_protocol.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;

namespace {

/// Calls the shell with the first value and those before the next absent one, and shows them.
void Report(const char* method, std::string echo, std::initializer_list<Text> values) {
  std::vector<Value> sent;
  for (const Text& value : values) {
    // The first value goes out even when it is absent, because nothing has been collected yet.
    // From then on an absent value ends the list, and later ones are dropped: "a", "b", nullptr,
    // "d" sends only "a" and "b".
    if (value == nullptr && !sent.empty()) break;
    if (!sent.empty()) echo += ", ";
    echo += value.View();
    sent.push_back(value);
  }
  LegacyFunctions::CallStatic(method, Array<Value>(std::span<const Value>(sent)));
  Analytics::TakeLog(echo, LogFilter::Talvane);
}

/// Adds a value that may be missing.
void Append(std::string& echo, std::string_view separator, const Text& value) {
  if (!value.IsEmpty()) echo.append(separator).append(value.View());
}

}  // namespace

TalvaneAnalytics::TalvaneAnalytics() {
  // The monitor has to exist by now, since the result is used without a test.
  Analytics::Monitor()->ApplicationPause += {this, &TalvaneAnalytics::OnApplicationPause};
}

void TalvaneAnalytics::Event(const Text& str1, const Text& str2, const Text& str3, const Text& str4) {
  Report("recordEvent", "经分事件：", {str1, str2, str3, str4});
}
void TalvaneAnalytics::StartEvent(const Text& str1, const Text& str2, const Text& str3) {
  Report("startEvent", "经分开始事件：", {str1, str2, str3});
}
void TalvaneAnalytics::EndEvent(const Text& str1) {
  LegacyFunctions::CallStatic("endEvent", {str1});
  Analytics::TakeLog("经分结束事件：" + str1, LogFilter::Talvane);
}
void TalvaneAnalytics::EndEvent(const Text& str1, const Text& str2, const Text& str3) {
  // Unlike in Event, a missing str2 doesn't hold back str3, because each value travels under its
  // own key.
  Dictionary<Text, Value> payload{{"var1", str1}};
  if (!str2.IsEmpty()) payload.Set("var2", str2);
  if (!str3.IsEmpty()) payload.Set("var3", str3);
  OpenProtocol::Invoke("analysis/talvaneEndEventAction", payload);
  std::string echo = "经分结束事件：" + str1;
  Append(echo, ", ", str2);
  Append(echo, ", ", str3);
  Analytics::TakeLog(echo, LogFilter::Talvane);
}

void TalvaneAnalytics::StartTrackMapAnd(const Text& str1, const Text& json, const Text& value) {
  // The optional value goes in the middle, so the JSON is the last argument in both forms.
  if (value.IsEmpty()) LegacyFunctions::CallStatic("startTrackMap", {str1, json});
  else LegacyFunctions::CallStatic("startTrackMap", {str1, value, json});
  std::string line = json.String();
  // Only the shown line loses its line breaks. The shell has already received the JSON unchanged.
  std::erase_if(line, [](char c) { return c == '\n' || c == '\r'; });
  std::string echo = "流量统计：" + str1;
  Append(echo, ", value：", value);
  Analytics::TakeLog(echo + ", json：" + line, LogFilter::Talvane);
}
void TalvaneAnalytics::StartTrackMapIOS(const Text&, const Text&, const Text&) const {}

void TalvaneAnalytics::ActivateView(const Text& sceneName, const Text& elementName) {
  try {
    Log::Info("页面统计：" + sceneName);
    if (elementName.IsEmpty()) {
      // Set before the call, so a view whose report throws is still repeated later. A report with
      // an element leaves it alone: after "Home" and then "Shop" with "Button", "Home" is the one
      // repeated.
      _lastView = sceneName;
      LegacyFunctions::CallStatic("viewActivating", {sceneName});
    } else {
      LegacyFunctions::CallStatic("viewActivating", {sceneName, elementName});
    }
    std::string echo = "经分页面统计：" + sceneName;
    Append(echo, ", ", elementName);
    Analytics::TakeLog(echo, LogFilter::Talvane);
  } catch (...) {
    Log::Exception();
  }
}
void TalvaneAnalytics::ReSubmitActivateView() {
  if (!_lastView.IsEmpty()) ActivateView(_lastView);
}
void TalvaneAnalytics::OnApplicationPause(bool paused) {
  if (!paused) ReSubmitActivateView();
}

}  // namespace Lumora::Nimbra::Product
