#include "host/product/sys/basic_info.h"

#include <algorithm>

#include "engine/application/app.h"
#include "engine/application/hardware.h"
#include "engine/application/preferences.h"
#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/gpu/screen.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/sys/application_metadata.h"
#include "host/services/log/log.h"
#include "host/services/request/request.h"

namespace Pivra::Impl::Sys::Info {

using namespace Engine;
using namespace Lumora::Corla;
using Lumora::Nimbra::Product::LegacyFunctions;

namespace {

constexpr const char* kLastLanguage = "_lastLang";
constexpr int32_t kUnknownSpace = 10'000;  // megabytes
constexpr int64_t kSpaceInReserve = 100;
constexpr int64_t kMegabyte = 1'000'000;
constexpr int kMostWrappers = 3;

std::vector<Text> SupportedLanguages() {
  const Text configured = CorlaCfg::App().GetString("supported_languages");
  std::vector<Text> languages;
  for (std::string_view rest = configured; !rest.empty();) {
    const size_t end = std::min(rest.find(','), rest.size());
    if (end) languages.push_back(rest.substr(0, end));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  if (configured.IsEmpty()) languages.push_back("zh");
  return languages;
}

Text ChooseLanguage() {
  const Text native = LegacyFunctions::CallStatic<Text>("getLanguage");
  Console::Info("native lang: " + native);
  const std::vector<Text> supported = SupportedLanguages();
  const auto isSupported = [&](const Text& language) {
    return std::ranges::find(supported, language) != supported.end();
  };
  if (!native.IsEmpty() && isSupported(native)) return native;
  return isSupported("en") ? "en" : "zh";
}

/// The object in the shell's text, which may be wrapped in a few texts. None when there is no object.
std::shared_ptr<LMJsonDictionary> Unwrap(const Text& text) {
  LMJsonObjectPtr value = LMJson::Deserialize(text);
  for (int i = 0; i < kMostWrappers && value && !value->IsDictionary() && value->Raw().Is<Text>(); ++i) {
    value = LMJson::Deserialize(value->AsString());
  }
  return value ? value->AsDictionary() : nullptr;
}

/// The number before a unit, whole where `factor` makes less of it.
int32_t ReadSize(std::string_view text) {
  std::string size = Unicode::ToUpper(text);
  std::erase(size, ' ');
  static constexpr struct {
    std::string_view unit;
    double factor;
    int64_t divisor;
  } kUnits[] = {{"GB", 1'000, 1}, {"MB", 1, 1}, {"TB", 1'000'000, 1}, {"KB", 1, 1'000}, {"B", 1, kMegabyte}};
  for (const auto& [unit, factor, divisor] : kUnits) {
    if (!size.ends_with(unit)) continue;
    const double number = Numbers::ParseDouble(std::string_view(size).substr(0, size.size() - unit.size()));
    if (divisor == 1) return Numbers::Truncate(static_cast<float>(number * factor));  // a double makes 2009 of 2.01 GB
    return Numbers::Truncate(number / static_cast<double>(divisor));
  }
  return kUnknownSpace;
}

}  // namespace

BasicInfo::BasicInfo()
    : _ch(ApplicationMetadata::GetString("UMENG_CHANNEL", "A000")),
      _chInfo(std::make_shared<BasicChannelInfo>(_ch)),
      _lang(ChooseLanguage()),
      _lastLang(Preferences::GetText(kLastLanguage)) {
  if (_lastLang.IsEmpty()) _lastLang = _lang;
  try {
    Preferences::SetText(kLastLanguage, _lang);
  } catch (const Exception& error) {  // a full disk, say: the app can do without
    Console::Error("The language can't be remembered: " + error.Message());
  }
}

Text BasicInfo::CodeName() const {
  const Text name = CorlaCfg::App().GetString("code_name");
  return name == nullptr ? "" : name;
}
bool BasicInfo::IsDebugBuild() const { return App::IsDebugBuild(); }
Text BasicInfo::BundleId() const { return App::Identifier(); }
bool BasicInfo::IsEditor() const { return !Native::HasShell(); }
bool BasicInfo::IsPortrait() const { return Screen::IsPortrait(); }

int32_t BasicInfo::FreeDiskSpace() const {
  const auto [success, data] = ::Pivra::Request::OpenProtocol("util/getSDAvailableSizeByte");
  if (!success) return kUnknownSpace;
  const auto bytes = data ? Numbers::TryInt64(data->AsString()) : std::nullopt;
  const int64_t space = bytes ? *bytes / kMegabyte : kUnknownSpace;
  return Numbers::Truncate(static_cast<double>(std::max<int64_t>(0, space - kSpaceInReserve)));
}

int32_t BasicInfo::TotalDiskSpace() const {
  const auto [success, data] = ::Pivra::Request::OpenProtocol("base/getSDTotalSize");
  return success && data ? ReadSize(data->AsString()) : kUnknownSpace;
}

bool BasicInfo::IsReleaseDebug() const {
  if (IsDebugBuild()) return false;
  if (_releaseDebug) return _releaseDebug > 0;
  bool isDebug = false;
  try {
    const Text source = LegacyFunctions::CallStatic<Text>("getAppConfig");
    Console::Info(source);
    const auto config = source.IsEmpty() ? nullptr : Unwrap(source);
    if (!config && !source.IsEmpty()) Console::Error("无法解析getAppConfig源数据");
    if (const LMJsonObjectPtr flag = config ? config->Get("isDebug") : nullptr) isDebug = flag->AsBool();
  } catch (...) {
    Console::Exception();
    return false;  // the next one asks again
  }
  _releaseDebug = isDebug ? 1 : -1;
  return isDebug;
}

::Pivra::Sys::NetworkInfoValue BasicInfo::NetworkInfo() const {
  switch (Hardware::Network()) {
    case Hardware::Connection::None: return ::Pivra::Sys::NetworkInfoValue::Disconnected;
    case Hardware::Connection::Carrier: return ::Pivra::Sys::NetworkInfoValue::Cellular;
    case Hardware::Connection::Local: return ::Pivra::Sys::NetworkInfoValue::Local;
  }
}

IDebugInfoPage* BasicInfo::DebugPage() {
  if (!_systemDebugInfo) _systemDebugInfo = IDebugInfoPage::Current();
  if (!_systemDebugInfo) Log::Error("The debug panel isn't there yet, so its information can't be changed.");
  return _systemDebugInfo.get();
}

void BasicInfo::AddDebugInfo(const Text& name, const Text& data, const Text& category) {
  AddDebugInfo(name, [data] { return data; }, category);
}
void BasicInfo::AddDebugInfo(const Text& name, const Delegate<Text()>& dataGetter, const Text& category) {
  if (auto* page = DebugPage()) page->Add(name, dataGetter, category.IsBlank() ? "Other" : category);
}
void BasicInfo::RemoveDebugInfo(const Text& category) {
  if (auto* page = DebugPage()) page->Remove(category);
}
void BasicInfo::RemoveDebugInfo(const Text& category, const Text& name) {
  if (auto* page = DebugPage()) page->Remove(category, name);
}

}  // namespace Pivra::Impl::Sys::Info
