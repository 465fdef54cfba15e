#include "host/product/native/open_protocol.h"

#include <algorithm>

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

const std::shared_ptr<Log::ILogger>& Logger() {
  static const auto logger = Log::GetLogger("openProtocol", Log::LogLevel::Info);
  return logger;
}

Text MaskedPayload(std::string_view path, const Text& json) {
  const auto* secret = std::ranges::find(kSecrets, path, &Secret::path);
  if (secret == std::end(kSecrets)) return json;
  const LMJsonObjectPtr payload = LMJson::Deserialize(json);
  const auto entries = payload ? payload->AsDictionary() : nullptr;
  if (!entries) return kMasked;
  if (entries->Has(secret->key)) entries->Set(secret->key, std::make_shared<LMJsonObject>(Value(kMasked)));
  return LMJson::Serialize(payload);
}

/// A request as it goes to the shell.
struct Request {
  std::string_view Path() const { return std::string_view(url).substr(kScheme.size()); }
  Text Whole() const { return payload == nullptr ? url : Text(url + "?" + payload); }
  Text Masked() const { return payload == nullptr ? url : Text(url + "?" + MaskedPayload(Path(), payload)); }

  Text url;
  Text payload;
};

bool IsSilent(std::string_view path) {
  return std::ranges::any_of(*OpenProtocol::SilentProtocolNames(), [&](const Text& name) { return name == path; });
}

void LogExchange(const Request& request, const Text& reply) {
  const auto& logger = Logger();
  if (!logger || IsSilent(request.Path())) return;
  logger->TryLog(Log::LogLevel::Info, [&]() -> Value { return request.Masked(); });
  logger->TryLog(
      Log::LogLevel::Info, [&]() -> Value { return request.Path() == kPathWithSecretReply ? Text(kMasked) : reply; });
}

}  // namespace

std::shared_ptr<std::vector<Text>> OpenProtocol::SilentProtocolNames() {
  static const auto names = std::make_shared<std::vector<Text>>();
  return names;
}

bool OpenProtocol::InvokeSuccess(const Text& url, const Value& keyValueObject, LMJsonObjectPtr& data) {
  data = nullptr;
  if (url.IsEmpty()) {
    Log::Error("url is empty");
    return false;
  }
  Request request{.url = url.View().starts_with(kScheme) ? url : Text(std::string(kScheme) + url)};
  if (keyValueObject) {
    try {
      request.payload = LMJson::Serialize(keyValueObject);
    } catch (const Exception& error) {
      if (const auto& logger = Logger()) logger->Error("序列化json失败");
      Log::Exception(error);
      return false;
    }
  }

  const Text text = LegacyFunctions::OpenProtocol(request.Whole());
  LogExchange(request, text);
  if (text.IsEmpty()) {
    Log::Error("应用层openprotocol接口返回有误！");
    return false;
  }
  const LMJsonObjectPtr reply = LMJson::DeserializeSafeMode(text);
  if (reply && reply->IsDictionary()) {
    const auto content = reply->To<std::shared_ptr<OpenProtocolReturnData>>();
    if (!content || content->Status != 1) return false;
    if (!content->Data.IsEmpty()) data = LMJson::Deserialize(content->Data);
    return true;
  }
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
