/*
 * Sends a request to the native shell as one URL, with the values as JSON after a "?", and turns
 * the reply text into success and data. `Ask` builds on `Invoke`, and that on `InvokeSuccess`,
 * where the work is done. Each exchange is logged right after the call, with the listed secret
 * parts masked, unless its path is on the silent list. The lock guards only the shared logger.
 */
#include "host/product/native/open_protocol.h"

#include <algorithm>
#include <mutex>

#include "host/base/json/lm_json.h"
#include "host/product/native/legacy_functions.h"
#include "host/services/log/log.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using namespace Corla;
using Pivra::Log;
using Pivra::Sys;

namespace {

constexpr std::string_view kScheme = "lumora://";
constexpr const char* kMasked = "***";

/// What no log may show of a payload.
struct Secret {
  std::string_view path;
  const char* key;
};
constexpr Secret kSecrets[] = {
    {"base/setKeyChain", "value"}, {"base/getRequest", "headers"}, {"base/postRequest", "headers"}};
constexpr std::string_view kPathWithSecretReply = "base/getKeyChain";

/// What stands between the scheme and the payload.
std::string_view PathOf(std::string_view url) {
  url.remove_prefix(kScheme.size());
  return url.substr(0, url.find('?'));
}

Text MaskedPayload(const Text& json, const char* key) {
  try {
    const LMJsonObjectPtr payload = LMJson::Deserialize(json);
    const auto entries = payload ? payload->AsDictionary() : nullptr;
    // A payload that can't be read as a dictionary is hidden whole, because the secret can't be
    // located in it.
    if (!entries) return kMasked;
    if (entries->Has(key)) entries->Set(key, std::make_shared<LMJsonObject>(Value(kMasked)));
    return LMJson::Serialize(payload);
  } catch (const Exception&) {  // a caller may have written it by hand
    return kMasked;
  }
}

Text Masked(const Text& url) {
  const auto* secret = std::ranges::find(kSecrets, PathOf(url), &Secret::path);
  const size_t end = url.View().find('?');
  if (secret == std::end(kSecrets) || end == std::string_view::npos) return url;
  return fmt::format("{}?{}", url.View().substr(0, end), MaskedPayload(url.View().substr(end + 1), secret->key));
}

bool IsSilent(std::string_view path) {
  return std::ranges::any_of(*OpenProtocol::SilentProtocolNames(), [&](const Text& name) { return name == path; });
}

}  // namespace

std::shared_ptr<std::vector<Text>> OpenProtocol::SilentProtocolNames() {
  // One list for the whole process. Callers get the list itself, so a path that they add is silent
  // from then on.
  static const auto names = std::make_shared<std::vector<Text>>();
  return names;
}

std::shared_ptr<Log::ILogger> OpenProtocol::Logger() {
  static std::mutex mutex;
  std::unique_lock lock(mutex);
  if (_logger) return _logger;
  lock.unlock();  // a new logger may ask the shell something itself
  auto logger = Log::GetLogger("openProtocol", Log::LogLevel::Info);
  lock.lock();
  return _logger = logger;
}

void OpenProtocol::LogExchange(const Text& url, const Text& reply) {
  const auto logger = Logger();
  const std::string_view path = PathOf(url);
  if (!logger || IsSilent(path)) return;
  logger->TryLog(Log::LogLevel::Info, [&]() -> Value { return Masked(url); });
  logger->TryLog(Log::LogLevel::Info, [&]() -> Value { return path == kPathWithSecretReply ? Text(kMasked) : reply; });
}

bool OpenProtocol::InvokeSuccess(const Text& url, const Value& keyValueObject, LMJsonObjectPtr& data) {
  // Cleared first, so that a failure below leaves no data from an earlier call.
  data = nullptr;
  if (url.IsEmpty()) {
    Log::Error("url is empty");
    return false;
  }
  Text request = url.View().starts_with(kScheme) ? url : Text(std::string(kScheme) + url);
  if (keyValueObject) {
    try {
      request = request + "?" + LMJson::Serialize(keyValueObject);
    } catch (const Exception& error) {
      if (const auto logger = Logger()) logger->Error("序列化json失败");
      Log::Exception(error);
      return false;
    }
  }

  const Text text = LegacyFunctions::OpenProtocol(request);
  LogExchange(request, text);
  if (text.IsEmpty()) {
    Log::Error("应用层openprotocol接口返回有误！");
    return false;
  }
  const LMJsonObjectPtr reply = LMJson::DeserializeSafeMode(text);
  // A dictionary is the usual envelope, and its `Data` is parsed in a second step. Status 1 with
  // the text "true" gives success and a bool; Status 1 with empty `Data` gives success and null
  // data. Other statuses fail.
  if (reply && reply->IsDictionary()) {
    const auto content = reply->To<std::shared_ptr<OpenProtocolReturnData>>();
    if (!content || content->Status != 1) return false;
    if (!content->Data.IsEmpty()) data = LMJson::Deserialize(content->Data);
    return true;
  }
  // Any other text, valid JSON or not, is accepted only on iOS and handed over unparsed. Without
  // system information the request fails.
  if (const auto info = Sys::Info(); !info || !info->IsIOSPlatform()) return false;
  Log::Info("当前路由可能使用旧的实现方式，现不做处理直接返回。");
  data = std::make_shared<LMJsonObject>(Value(text));
  return true;
}

OpenProtocol::Reply OpenProtocol::Invoke(const Text& url, const Value& keyValueObject) {
  Reply reply;
  reply.success = InvokeSuccess(url, keyValueObject, reply.data);
  return reply;
}

std::optional<bool> OpenProtocol::Ask(const Text& url, const Value& keyValueObject) {
  const auto [success, data] = Invoke(url, keyValueObject);
  return success && data ? std::optional(data->To<bool>()) : std::nullopt;
}

}  // namespace Lumora::Nimbra::Product
