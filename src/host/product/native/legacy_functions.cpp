/*
 * Reaches the native shell mostly through CallOrNone, which calls a method by name on one platform
 * class, or gives an empty value when there is no shell. The typed forms of CallStatic turn that
 * emptiness into the default of the wanted type. Some features use OpenProtocol instead, which
 * answers with a success flag and data. A few methods supply their own result without a shell, or
 * call the event handler in its place. The class handle is the only state kept here.
 */
#include "host/product/native/legacy_functions.h"

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "host/base/reflection/reflection_extensions.h"
#include "host/product/native/legacy_native_event_handler.h"
#include "host/product/native/open_protocol.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;

namespace {

constexpr int64_t kMebibyte = 1 << 20;

const NativeObjectPtr& PlatformSystemClass() {
  // Looked up on first use and then kept. If the lookup throws, the static stays uninitialised and
  // the next call tries again.
  static const NativeObjectPtr platformSystemClass = Native::Class("com.lumora.lmmodule.system.jni.PlatformSystem");
  return platformSystemClass;
}

Value Payload(const Text& key) { return Dictionary<Text, Value>{{"key", key}}; }

/// What the shell would have answered.
void TellEventHandler(const char* method) {
  // Without a handler nothing happens. The method is found by its name at run time, so renaming it
  // in the handler means changing the text passed here too. The argument is the text "(null)", not
  // an absent value.
  if (auto receiver = LegacyNativeEventHandler::Ins()) {
    ReflectionExtensions::Reflection(receiver).Invoke(method, {"(null)"});
  }
}

/// What a size comes to, with or without white space before its unit. None for other units and when it is no number.
std::optional<int32_t> ReadSize(std::string_view size, std::string_view unit, double megabytes) {
  // The unit must end the text in exactly this spelling. "64 GB" leaves "64 ", which is trimmed
  // and, with a factor of 1000, comes to 64000.
  if (!size.ends_with(unit)) return std::nullopt;
  const auto number = Numbers::TryDouble(Unicode::Trim(size.substr(0, size.size() - unit.size())));
  if (!number) return std::nullopt;
  return Numbers::Truncate(static_cast<float>(*number * megabytes));  // a double makes 2009 of 2.01 GB
}

}  // namespace

Value LegacyFunctions::CallOrNone(const Text& method, const Array<Value>& args) {
  // The test comes first so that the platform class is never looked up without a shell.
  return Native::HasShell() ? PlatformSystemClass()->Call(method, args) : Value();
}
void LegacyFunctions::CallStatic(const Text& method, const Array<Value>& args) { CallOrNone(method, args); }

Value LegacyFunctions::CallStatic(const TypeInfo& type, const Text& method, const Array<Value>& args) {
  const Value result = CallOrNone(method, args);
  // Matches T() in the template: a value type gets its default object, and other types an absent
  // value.
  if (!Native::HasShell()) return type.IsValueType() ? type.Create() : Value();
  // Only a value that is present can have the wrong type. An absent one is returned as it is, even
  // when a value type was asked for.
  if (result && !type.Accepts(*result.Type()))
    throw InvalidCastException(fmt::format("'{}' gives another type.", method));
  return result;
}

// Goes to the activity and not through CallOrNone, so it lacks the quiet way out that the other
// wrappers have without a shell.
void LegacyFunctions::OpenSettings() { Native::Activity()->Call("startActivity", {"android.settings.SETTINGS"}); }
Text LegacyFunctions::OpenProtocol(const Text& url) { return CallStatic<Text>("openProtocol", {url}); }
void LegacyFunctions::ShowToast(const Text& str) {
  CallStatic("showToast", {str});
  Console::Info("TOAST: " + str);
}

void LegacyFunctions::SetKeyChain(const Text& key, const Text& value) {
  OpenProtocol::Invoke("base/setKeyChain", Dictionary<Text, Value>{{"key", key}, {"value", value}});
}
Text LegacyFunctions::GetKeyChain(const Text& key) {
  Console::Error("GetKeyChain:" + key);
  const auto [success, data] = OpenProtocol::Invoke("base/getKeyChain", Payload(key));
  // A failed call, missing data and an absent value all end up as the empty text, so callers can't
  // tell a missing key from an empty one.
  const Text value = success && data ? data->AsString() : nullptr;
  return value == nullptr ? "" : value;
}
bool LegacyFunctions::DeleteKeyChain(const Text& key) {
  Console::Error("DeleteKeyChain:" + key);
  OpenProtocol::Invoke("base/deleteKeyChain", Payload(key));
  return true;
}

Text LegacyFunctions::GetStringForKey(const Text& key) {
  // Without a shell the answer is absent, unlike the "1" or "2" that replaces an empty answer from
  // the shell.
  if (!Native::HasShell()) return nullptr;
  const bool isWelcome = key == "welcome_re_state";
  Text answer;
  // An exception leaves the answer empty, so a failure takes the same path as an empty answer
  // below.
  try {
    answer = CallStatic<Text>("getStringForKey", {key});
  } catch (const Exception&) {
    Console::Error("GetStringForKey is Error : " + key);
  }
  if (answer.IsEmpty()) {
    if (isWelcome) return "2";
    Console::Info("获取到的广告开关的key值为空，安卓默认为开启所以返回1");
    return "1";
  }
  // Other keys are narrowed to two values: "0" stays, and an answer such as "3" becomes "1". For
  // the welcome key, "3" is returned unchanged.
  if (answer == "0") return "0";
  if (!isWelcome) return "1";
  Console::Info("welcome_re_state0：" + answer);
  return answer;
}

void LegacyFunctions::DLApk(const Text& url, const Text& key, const Text& adType, bool rightNow) {
  CallStatic("dlApk", {url, key, adType, rightNow});
}
Text LegacyFunctions::GetApkDlProgress(const Text& url, const Text& key) {
  return CallStatic<Text>("getApkDlProgress", {url, key});
}
bool LegacyFunctions::ExistsApk(const Text& appkey) { return CallStatic<bool>("existsApk", {appkey}); }
bool LegacyFunctions::CheckDownloadMarket() { return CallStatic<bool>("checkDownloadMarket"); }
bool LegacyFunctions::IsUpdate() { return CallStatic<bool>("isUpdate"); }
void LegacyFunctions::LaunchLumoraUpdate() {
  // With a shell this ends here. Without one the handler is called directly, so code that depends
  // on the callback still runs.
  if (Native::HasShell()) return CallStatic("launchLumoraUpdate");
  Console::Info("展示强制更新");
  TellEventHandler("LUMORAUPDATE_CALLBACK");
}

void LegacyFunctions::ShowAdView(int32_t layout) { CallStatic("addAd", {layout}); }
void LegacyFunctions::HideAdView() { CallStatic("removeAd"); }
void LegacyFunctions::ShowOlderAgeNative() { CallStatic("showNative"); }
bool LegacyFunctions::ShowInsertScreenNative() {
  CallStatic("showNative");
  return true;
}
Text LegacyFunctions::GetAdvertisementData(int32_t type) {
  // The number travels as text, so 3 is sent as "3". The ad places below do the same, while
  // ShowAdView passes an integer.
  return CallStatic<Text>("getADData", {fmt::to_string(type)});
}
void LegacyFunctions::RequestAdList(int32_t adPlace) { CallStatic("requestAdList", {fmt::to_string(adPlace)}); }
void LegacyFunctions::RequestParentCenterAd() { CallStatic("requestParentCenterAd"); }
void LegacyFunctions::HandleLocalData(int32_t adPlace) { CallStatic("handleLocalData", {fmt::to_string(adPlace)}); }
Text LegacyFunctions::GetDefaultData(int32_t type) {
  return CallStatic<Text>("getDefaultData", {fmt::to_string(type)});
}

void LegacyFunctions::AddLumoraWebView() { CallStatic("openWebNavigator", {"", 0}); }
void LegacyFunctions::PlayVideoMovie(const Text& path) { CallStatic("playLocalVideo", {path}); }
// The name is taken relative to the assets folder: "intro.mp4" is sent as "assets/intro.mp4".
void LegacyFunctions::PlayBoxVideo(const Text& videoName) { CallStatic("playBoxMovie", {"assets/" + videoName}); }
bool LegacyFunctions::IsOpenLocalBox() { return CallStatic<bool>("isOpenLocalBox"); }
void LegacyFunctions::OpenLocalBox() { CallStatic("openLocalBox"); }
Text LegacyFunctions::GetBoxChannelData() { return CallStatic<Text>("getBoxChannelData"); }

void LegacyFunctions::ShowClosingAdvertisement() {
  Log::Info("showExitGameDialog");
  CallStatic("showExitGameDialog");
}
void LegacyFunctions::ShowVerify(int32_t type, const Text& place) { CallStatic("showVerify", {type, place}); }
void LegacyFunctions::ShowRest() { CallStatic("showRest"); }
void LegacyFunctions::ShowParentCenter() { CallStatic("showParentCenter"); }
Text LegacyFunctions::ShowUpdateBabyInfoDialog() {
  // Without a shell the handler is called before this returns, so it has to cope with the callback
  // while the caller is still waiting for the result.
  if (Native::HasShell()) return CallStatic<Text>("showUpdateBabyInfoDialog");
  Console::Info("首页显示宝宝信息修改弹窗");
  TellEventHandler("CLOSE_UPDATEBABYINFODIALOG_CALLBACK");
  return "1";
}
void LegacyFunctions::WriteShowTime(const Text& key, const Text& updateTime, const Text& showNum) {
  CallStatic("writeShowTime", {key, updateTime, showNum});
}
Text LegacyFunctions::GetShowTime(const Text& key) { return CallStatic<Text>("getShowTime", {key}); }
void LegacyFunctions::HuaWeiSignIn() { CallStatic("accountSignIn"); }
void LegacyFunctions::HuaWeiSignOut() { CallStatic("accountSignOut"); }
void LegacyFunctions::JoinQQGroup() { CallStatic("joinQQGroup"); }
void LegacyFunctions::GiveMePraise(const Text& key) { CallStatic("giveMePraise", {key}); }

Text LegacyFunctions::GetDeviceModel() {
  const Text model = CallStatic<Text>("getDeviceModel");
  return model == nullptr ? "" : model;
}
Text LegacyFunctions::GetAndroidID() { return CallStatic<Text>("getAndroidID"); }
float LegacyFunctions::GetScreenSizeOfDevice() { return CallStatic<float>("getScreenSizeOfDevice"); }

int32_t LegacyFunctions::GetSDCardAvailableSizeInMB() {
  if (!Native::HasShell()) return 1'000'000;
  const auto [success, data] = OpenProtocol::Invoke("util/getSDAvailableSizeByte", nullptr);
  // A failed call and missing data share the -1, so callers must test for it before they compare
  // sizes.
  if (!success || !data) return -1;
  // The count needs 64 bits, since 2 GiB and more don't fit into an int32_t. The division below is
  // between whole numbers and drops any part of a mebibyte: 3670016 bytes, which are 3.5, give 3.
  const auto bytes = data->To<int64_t>();
  Console::Info(fmt::format("obj.to<long>{}", bytes));
  return Numbers::Truncate(static_cast<double>(bytes / kMebibyte));
}
Text LegacyFunctions::GetSDTotalSize() { return CallStatic<Text>("getSDTotalSize"); }
int32_t LegacyFunctions::GetSDTotalSizeInMB() {
  if (!Native::HasShell()) return 50'000;
  const Text size = GetSDTotalSize();
  // "128 GB" gives 128000 here, and "1 TB" gives 1000000 on the next line. Other units and
  // unreadable numbers are logged and fall through to the free space, which can itself be -1.
  if (const auto megabytes = ReadSize(size, "GB", 1'000)) return *megabytes;
  if (const auto megabytes = ReadSize(size, "TB", 1'000'000)) return *megabytes;
  Log::Error("无法解析SD卡总大小字符串：" + size);
  return GetSDCardAvailableSizeInMB();
}

Text LegacyFunctions::GetAge4Umeng() { return CallStatic<Text>("getAge4Umeng"); }
int32_t LegacyFunctions::GetAppAge() {
  if (!Native::HasShell()) return 5;
  const Text age = CallStatic<Text>("getAppAge");
  const auto number = Numbers::TryInt64(age);
  // Text that is no whole number gives 0, and so does one that doesn't fit: 3000000000 can be read
  // as 64 bits but is too large for an int32_t. The range is tested before the cast, which would
  // otherwise turn it into a different number.
  const int32_t result = number && std::in_range<int32_t>(*number) ? static_cast<int32_t>(*number) : 0;
  Console::Info(fmt::format("GetAppAge:{}, result: {}", age, result));
  return result;
}

}  // namespace Lumora::Nimbra::Product
