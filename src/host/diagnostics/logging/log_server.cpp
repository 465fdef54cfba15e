/*
 * Sends one batch as JSON and holds the calling thread until there is an answer, an error or no
 * more patience. The result is accepted, refused with a complaint, or refused silently; the
 * courier keeps its entries in both refused cases.
 */
#include "host/diagnostics/logging/log_server.h"

#include <thread>

#include "engine/core/unicode.h"
#include "engine/web/web_request.h"
#include "host/base/json/lm_json.h"

namespace Pivra::Impl::Log::Default::LogServer {

using namespace Engine;
using namespace Lumora::Corla;
using namespace std::chrono_literals;

namespace {

constexpr double kTimeout = 5;
constexpr auto kPoll = 2ms;
/// A batch that is given up may have arrived all the same, and would then stand in the file, too.
constexpr auto kPatienceInAHurry = 1000ms;

Answer Judge(int32_t status, const Text& text) {
  if (status != 200)
    return {false, {Console::Level::Info, fmt::format("日志服务器返回错误信息，code: {}, message: {}", status, text)}};
  const LMJsonObjectPtr json = LMJson::DeserializeSafeMode(text);
  // With status 200, a body that isn't a JSON object counts as accepted. An object must have a
  // "code", and any other than 0, null included, is a refusal.
  if (!json || !json->IsDictionary()) return {true};
  if (!json->AsDictionary()->Has("code"))
    throw KeyNotFoundException("The log server's answer has no \"code\": " + text);
  const LMJsonObjectPtr code = json->AsDictionary()->Get("code");
  if (code && code->Raw() && code->AsInt() == 0) return {true};
  return {false, {Console::Level::Error, "日志文件上传错误：" + text}};
}

}  // namespace

Answer Send(const Text& server, std::shared_ptr<BatchLogInfo> batch, const std::atomic<bool>& isHurried) {
  const auto options = std::make_shared<LMJsonOptions>();
  options->datetimeFormat = LMJsonOptions::DateTimeFormat::Sortable;
  // The path is simply appended, so `server` must end with "/".
  HttpRequest post(HttpMethod::Post, server + "log/send");
  // Giving the pointer away lets the batch be freed once it is serialized, if the caller kept no
  // reference, rather than after the wait.
  post.content = {BytesOf(LMJson::Serialize(std::exchange(batch, nullptr), options)), "application/json"};

  const auto request = WebRequest::For(std::move(post));
  request->SetTimeout(kTimeout);
  request->Send();
  for (auto patience = kPatienceInAHurry; !request->IsDone(); std::this_thread::sleep_for(kPoll)) {
    // Patience shrinks only in a hurry, by 2 ms a poll, so the 500th such poll gives up. Sleeping
    // longer than asked stretches that time.
    if (!isHurried || (patience -= kPoll) > 0ms) continue;
    request->Dispose();
    return {};
  }
  // A failed connection gives an answer without text, so the courier adds no complaint to the
  // batch.
  return request->Error() ? Answer() : Judge(request->Status(), Unicode::Decode(ViewOf(request->Data())));
}

}  // namespace Pivra::Impl::Log::Default::LogServer
