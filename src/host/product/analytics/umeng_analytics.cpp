/*
 * Sends events, durations and pages to the native shell, with the name replaced by its checksum
 * where the caller asks for it. The line for Analytics::TakeLog is built from the plain name, so a
 * hashed event can still be recognised there. The age is fetched through OpenProtocol instead, and
 * nothing is kept between calls.
 */
#include "host/product/analytics/umeng_analytics.h"

#include "host/base/files/string_extensions.h"
#include "host/product/analytics/analytics.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/native/open_protocol.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

namespace {

// Empty details are left out of the shown line only. The callers have already passed them to the
// shell.
void Echo(std::string_view what, const Text& name, std::initializer_list<Text> details = {}) {
  std::string line = what + name;
  for (const Text& detail : details) {
    if (!detail.IsEmpty()) line.append(", ").append(detail.View());
  }
  Analytics::TakeLog(line, LogFilter::UMeng);
}

}  // namespace

Text UmengAnalytics::TryHash(const Text& str, bool toHash) { return toHash ? StringExtensions::ToMD5(str) : str; }

void UmengAnalytics::Event(const Text& name, bool toHash, const Text& str1, const Text& str2) {
  const Text sent = TryHash(name, toHash);
  std::string echo = "UM事件：" + name;
  // The values present choose the shell method and its arguments. Without str1 only the name is
  // sent, even if str2 is given.
  if (str1 == nullptr) {
    LegacyFunctions::CallStatic("sendEventUMeng", {sent});
  } else if (str2 == nullptr) {
    LegacyFunctions::CallStatic("sendEventUMeng", {sent, str1, false});
    echo += ": " + str1;
  } else {
    LegacyFunctions::CallStatic("sendEventWithMap", {sent, str1, str2, false});
    echo += ": " + str1 + ", " + str2;
  }
  Analytics::TakeLog(echo, LogFilter::UMeng);
}

void UmengAnalytics::Event(const Text& name, bool toHash, const Pairs& data) {
  if (!data) throw ArgumentNullException("data");
  // The key becomes str1 and the value str2, so a pair whose value is absent takes the one-value
  // branch. An empty dictionary reports nothing, while a missing one throws above.
  for (const auto& [key, value] : Dictionary(*data)) Event(name, toHash, key, value);
}

void UmengAnalytics::EventBegin(const Text& name, bool toHash, const Text& label, const Text& value) {
  LegacyFunctions::CallStatic("onEventBegin", {TryHash(name, toHash), label, value});
  Echo("UM开始事件：", name, {label, value});
}
void UmengAnalytics::EventEnd(const Text& name, bool toHash, const Text& label, const Text& value) {
  LegacyFunctions::CallStatic("onEventEnd", {TryHash(name, toHash), label, value});
  Echo("UM结束事件：", name, {label, value});
}

void UmengAnalytics::EventDuration(const Text& name, bool toHash, const Text& label, int32_t milliseconds) {
  LegacyFunctions::CallStatic("sendDurationUMeng", {TryHash(name, toHash), label, milliseconds});
  std::string echo = "UM事件时长：" + name;
  // The overloads without a label pass the text "null". The shell receives it, but the shown line
  // leaves it out: "load" with 1500 ends in "load - 1500ms".
  if (!label.IsEmpty() && label != "null") echo += ", " + label;
  Analytics::TakeLog(fmt::format("{} - {}ms", echo, milliseconds), LogFilter::UMeng);
}

void UmengAnalytics::PageBegin(const Text& name, bool toHash) {
  LegacyFunctions::CallStatic("beginPage", {TryHash(name, toHash)});
  Echo("UM页面开始：", name);
}
void UmengAnalytics::PageEnd(const Text& name, bool toHash) {
  LegacyFunctions::CallStatic("endPage", {TryHash(name, toHash)});
  Echo("UM页面结束：", name);
}

Text UmengAnalytics::GetAgeString() const {
  const auto [success, data] = OpenProtocol::Invoke("business/getAge4Umeng", nullptr);
  // A failed call and an answer without data both give the fixed text, so a caller gets something
  // to show.
  return success && data ? data->AsString() : "无法获取年龄";
}

}  // namespace Lumora::Nimbra::Product
