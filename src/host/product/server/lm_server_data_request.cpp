#include "host/product/server/lm_server_data_request.h"

#include <algorithm>
#include <random>

#include "engine/application/app.h"
#include "engine/core/clock.h"
#include "engine/core/numbers.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "host/product/native/open_protocol.h"
#include "host/services/log/log.h"
#include "host/services/save/save.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using namespace Corla;
using Pivra::Log;
using Pivra::Save;
using Ptr = LMServerDataRequest::Ptr;

namespace {

constexpr float kSweepSeconds = 3;
constexpr int32_t kLastMode = 2;

const std::shared_ptr<Log::ILogger>& Logger() {
  static const auto logger = Log::GetLogger("LMServerDataRequest", Log::LogLevel::Info);
  return logger;
}
template <class Line>
void LogInfo(Line line) {
  if (const auto& logger = Logger()) logger->TryLog(Log::LogLevel::Info, [&]() -> Value { return Text(line()); });
}

/// "xxxxxxxx-xxxx-4xxx-xxxx-xxxxxxxxxxxx". Nobody must guess a key, so the system's own source makes it.
Text NewKey() {
  std::random_device random;
  const uint32_t words[] = {random(), random(), random(), random()};
  return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", words[0], words[1] >> 16, words[1] & 0xfff,
                     (words[2] >> 16 & 0x3fff) | 0x8000, words[2] & 0xffff, words[3]);
}

std::optional<int32_t> IntegerOf(const LMJsonObjectPtr& member) {
  const auto number = member ? Numbers::TryInt64(member->AsString()) : std::nullopt;
  return number && std::in_range<int32_t>(*number) ? std::optional(static_cast<int32_t>(*number)) : std::nullopt;
}

Text Setting(const char* key, const char* otherwise) {
  const Text value = CorlaCfg::App().GetString(key);
  return value.IsEmpty() ? otherwise : value;
}

struct {
  std::optional<int32_t> mode;
  Save::IRegionPtr region;
} server;

Save::IRegionPtr OpenedRegion() {
  const auto regions = server.region ? nullptr : Save::Regions();
  if (regions) server.region = (*regions)[".nimbra"];
  return server.region;
}

void KeepMode(int32_t mode) {
  server.mode = mode;
  if (const auto region = OpenedRegion()) region->IntValue()[LMServerDataRequest::SERVER_URL_INDEX_KEY] = mode;
}

}  // namespace

/// The requests that wait for an answer, in the order of their sending.
class LMServerDataRequest::Pending {
 public:
  static Pending& List() {
    static auto& list = *new Pending();
    return list;
  }

  void Add(Ptr request) { _requests.push_back(std::move(request)); }
  bool Remove(const LMServerDataRequest* request) {
    return std::erase_if(_requests, [&](const Ptr& pending) { return pending.get() == request; });
  }
  /// Takes it off the list, or gives none.
  Ptr Take(const Text& key) {
    const auto found = std::ranges::find(_requests, key, [](const Ptr& pending) { return pending->_requestKey; });
    if (found == _requests.end()) return nullptr;
    const Ptr request = *found;
    _requests.erase(found);
    return request;
  }
  /// The latest first.
  std::vector<Ptr> Overdue() const {
    std::vector<Ptr> overdue;
    std::ranges::copy_if(_requests, std::back_inserter(overdue), [now = Clock::Seconds()](const Ptr& pending) {
      return pending->_timeOut < now;
    });
    std::ranges::reverse(overdue);
    return overdue;
  }

 private:
  Pending() {
    if (App::IsPlaying()) UnsafeGlobalTimer::AddInterval(this, &FailOverdue, kSweepSeconds);
  }

  std::vector<Ptr> _requests;
};

Ptr LMServerDataRequest::Post(const Text& baseUrl, const Text& apiUrl, const Text& json, const OnSuccess& onSuccess,
                              const OnFailed& onFailed, const Pairs& headers, float timeout, const CancelToken& token) {
  return Send(POST, baseUrl, apiUrl, json, onSuccess, onFailed, headers, timeout, token);
}
Ptr LMServerDataRequest::Post(const Text& baseUrl, const Text& apiUrl, const Pairs& formData,
                              const OnSuccess& onSuccess, const OnFailed& onFailed, const Pairs& headers, float timeout,
                              const CancelToken& token) {
  return Post(
      baseUrl, apiUrl, formData ? LMJson::Serialize(formData) : "", onSuccess, onFailed, headers, timeout, token);
}
Ptr LMServerDataRequest::Get(const Text& baseUrl, const Text& apiUrl, const OnSuccess& onSuccess,
                             const OnFailed& onFailed, const Pairs& headers, float timeout, const CancelToken& token) {
  return Get(baseUrl, apiUrl, onSuccess, onFailed, headers, nullptr, timeout, token);
}
Ptr LMServerDataRequest::Get(const Text& baseUrl, const Text& apiUrl, const OnSuccess& onSuccess,
                             const OnFailed& onFailed, const Pairs& headers, const Pairs& queryString, float timeout,
                             const CancelToken& token) {
  return Send(GET, baseUrl, apiUrl, queryString ? LMJson::Serialize(queryString) : "", onSuccess, onFailed, headers,
              timeout, token);
}

Ptr LMServerDataRequest::Send(const char* method, const Text& baseUrl, const Text& apiUrl, const Text& parameters,
                              const OnSuccess& onSuccess, const OnFailed& onFailed, const Pairs& headers, float timeout,
                              const CancelToken& token) {
  const auto request = std::make_shared<LMServerDataRequest>();
  request->_token = token;
  request->_url = CombineUrl(baseUrl, apiUrl);
  request->_requestKey = NewKey();
  request->_timeOut = Clock::Seconds() + timeout;
  request->_onSuccess = onSuccess;
  request->_onFail = onFailed;

  const Text body = parameters == nullptr ? "" : parameters;
  const Dictionary<Text, Value> payload{
      {"url", request->_url},
      {"headers", headers ? LMJson::Serialize(headers) : "{}"},
      {"callback_obj", NativeMessageHandlerConsts::GAME_OBJECT_NAME},
      {"callback_method", CALLBACK_NAME},
      {"callback_key", request->_requestKey},
      {method == POST ? "post_params" : "get_params", body}};
  MainThread::RunOrPost([=] { HandOver(request, fmt::format("base/{}Request", method), payload, body); });
  return request;
}

void LMServerDataRequest::HandOver(const Ptr& request, const Text& path, const Value& payload, const Text& body) {
  Pending& pending = Pending::List();
  bool isTaken = false;
  try {
    isTaken = OpenProtocol::Invoke(path, payload).success;
  } catch (const Exception& error) {  // callers wait for a callback, and for nothing else
    Log::Exception(error);
  }
  if (isTaken) {
    LogInfo([&] { return fmt::format("请求lm服务器：{}发送内容: {}", request->_url, body); });
    pending.Add(request);
  } else {
    request->_isDone = true;
    request->OnFail(999, "应用层访问错误！");
  }
}

void LMServerDataRequest::Abort() {
  MainThread::RunOrPost([key = _requestKey] { Pending::List().Take(key); });
}

void LMServerDataRequest::OnFail(int32_t status, const Text& info) {
  if (const auto& logger = Logger()) {
    logger->Error(Value(fmt::format("status: {}\ninfo: {}\nurl: {}", status, info, _url)));
  }
  if (_onFail) _onFail({status, info});
}

void LMServerDataRequest::HandleMessageCallback(const Text& str) {
  LogInfo([&] { return str; });
  LMJsonObjectPtr message;
  try {
    message = LMJson::Deserialize(str);
  } catch (const Exception& error) {
    return Log::Exception(error);
  }
  const auto answers = message ? message->AsDictionary() : nullptr;
  if (!answers) return;
  ErrorPtr firstError;  // of a callback: the others' answers come first
  for (const auto& [key, answer] : *answers) {
    const Ptr request = answer && answer->IsDictionary() ? Pending::List().Take(key) : nullptr;
    if (!request) continue;
    try {
      request->Finish(answer);
    } catch (...) {
      if (!firstError) firstError = CurrentError();
    }
  }
  if (firstError) firstError->Throw();
}

/// What an answer comes to, in either of its two shapes.
struct LMServerDataRequest::Outcome {
  static Outcome Of(const LMJsonDictionary& answer) {
    const LMJsonObjectPtr* data = answer.Find("data");
    const auto settle = [&](int32_t code, int32_t success, const Text& info) {
      return Outcome{code == success && data, data ? *data : nullptr, {code, info}};
    };
    if (const auto *code = answer.Find("resultCode"), *message = answer.Find("resultMessage"); code && message) {
      return settle(IntegerOf(*code).value_or(400), 0, TextIn(*message));
    }
    if (const auto* status = answer.Find("status")) {
      const auto* message = answer.Find("message");
      if (const auto code = IntegerOf(*status)) return settle(*code, 1, message ? TextIn(*message) : kUnknown);
    }
    return {false, nullptr, {999, kUnknown}, false};
  }
  static Text TextIn(const LMJsonObjectPtr& member) { return member ? member->AsString() : nullptr; }

  static constexpr const char* kUnknown = "无法获取状态及信息";

  bool isSuccess;
  LMJsonObjectPtr data;
  LMServerRequestFailInfo failure;
  bool isKnown = true;
};

void LMServerDataRequest::Finish(const LMJsonObjectPtr& answer) {
  if (_token.IsCancellationRequested()) {
    LogInfo([&] { return "请求被取消，url:" + _url; });
    return OnFail(991, "请求被取消");
  }
  _isDone = true;
  Outcome outcome{false, nullptr, {999, Outcome::kUnknown}, false};
  try {
    outcome = Outcome::Of(*answer->AsDictionary());
  } catch (const Exception&) {
    // A list or an object where a text should stand: that is no answer either.
  }
  if (outcome.isSuccess) {
    LogInfo([&] { return "请求成功：" + _url; });
    if (_onSuccess) _onSuccess(outcome.data);
    return;
  }
  if (!outcome.isKnown) {
    LogInfo([&] { return fmt::format("无法解析服务端返回的数据，url:{}, response: {}", _url, answer->ToString()); });
  }
  OnFail(outcome.failure.status, outcome.failure.info);
}

void LMServerDataRequest::FailOverdue() {
  ErrorPtr firstError;
  for (const Ptr& request : Pending::List().Overdue()) {
    if (!Pending::List().Remove(request.get())) continue;  // a callback has aborted it
    try {
      request->OnFail(990, "请求超时");
    } catch (...) {
      if (!firstError) firstError = CurrentError();
    }
  }
  if (firstError) firstError->Throw();
}

Text LMServerDataRequest::CombineUrl(const Text& a, const Text& b) {
  std::string_view end = b;
  if (end.starts_with('/')) end.remove_prefix(1);
  return fmt::format("{}{}{}", a, a.View().ends_with('/') ? "" : "/", end);
}

int32_t LMServerDataRequest::ServerMode() {
  if (server.mode) return *server.mode;
  const auto region = OpenedRegion();
  if (region && region->Has(SERVER_URL_INDEX_KEY)) {
    server.mode = region->IntValue()[SERVER_URL_INDEX_KEY].Get();
  } else {
    const auto info = Pivra::Sys::Info();
    KeepMode(info && info->IsDebugBuild() ? 0 : 1);
  }
  return *server.mode;
}
void LMServerDataRequest::SetServerMode(int32_t value) { KeepMode(std::clamp(value, 0, kLastMode)); }

Text LMServerDataRequest::GetFernholdBaseUrl(const Text& subDomain, int32_t, bool endWithSlash) {
  return fmt::format(
      "https://{}.{}{}", subDomain, Setting("server_domain", "fernhold.example"), endWithSlash ? "/" : "");
}
Text LMServerDataRequest::GetFernholdBaseUrl(const Text& subDomain, bool, bool endWithSlash) {
  return GetFernholdBaseUrl(subDomain, 0, endWithSlash);
}
Text LMServerDataRequest::GetFernholdBaseUrl(const Text& subDomain) {
  return GetFernholdBaseUrl(subDomain, ServerMode(), true);
}
Text LMServerDataRequest::GetPhpServerBaseUrl(bool beta) {
  return beta ? Setting("app_server_beta", "https://app-beta.fernhold.example/")
              : Setting("app_server", "https://app.fernhold.example/");
}

}  // namespace Lumora::Nimbra::Product
