/*
 * Sends a request that the app describes as JSON, and hands back the answer as JSON. Send builds
 * the callback and the request first, so a wrong payload throws to the caller and nothing is sent.
 * After that, Exchange turns an Exception into an answer with a status, so the app hears of a
 * failure too.
 */
#include "shell/server_requests.h"

#include "engine/core/guarded.h"
#include "engine/native/native.h"
#include "engine/web/http_client.h"
#include "engine/web/url.h"

namespace Shell {

using namespace Engine;

namespace {

/// The server hasn't been reached, or can't answer now. The host asks again after codes from 900 on, and takes lower ones
/// for the server's last word.
constexpr int32_t kNoAnswer = 999;

struct Callback {
  std::string object;
  std::string method;
  std::string key;

  // The answer becomes the one member of an object: the key "result" gives {"result": ...}.
  void Call(Json answer) const { Native::Send(object, method, TextOf({{key, std::move(answer)}})); }
};

/// An object that is written as a text. An empty text is one without members.
Json ObjectIn(const Json& payload, const char* key) {
  const std::string text = TextIn(payload, key);
  if (text.empty()) return Json::object();
  Json object = Parse(text);
  if (!object.is_object()) throw ArgumentException(fmt::format("'{}' is no object.", key));
  return object;
}

std::string PlainText(const Json& value) {
  return value.is_string() ? value.get<std::string>() : TextOf(value).String();
}

std::string WithQuery(std::string url, const Json& parameters) {
  // A query that is there already is continued: "/a?x=1" with {"b": 2} gives "/a?x=1&b=2", and
  // "/a" gives "/a?b=2".
  char separator = url.find('?') == url.npos ? '?' : '&';
  for (const auto& [key, value] : parameters.items()) {
    url += separator + Url::Escape(key) + "=" + Url::Escape(PlainText(value));
    separator = '&';
  }
  return url;
}

HttpRequest RequestOf(HttpMethod method, const Json& payload) {
  const std::string url = TextIn(payload, "url");
  if (!Url::IsOnWeb(url)) throw ArgumentException("That is no web address.");
  HttpRequest request(method, url);
  if (method == HttpMethod::Get) request.url = WithQuery(url, ObjectIn(payload, "get_params"));
  else request.content = HttpContent::OfText(TextIn(payload, "post_params"), "application/json");
  const Json headers = ObjectIn(payload, "headers");
  for (const auto& [name, value] : headers.items()) request.AddHeader(name, PlainText(value));
  return request;
}

// An object is passed on whatever the HTTP status. Without one, a 404 stays 404 and is final,
// while a 503 becomes 999, so that the host asks again.
Json AnswerOf(HttpResponse& response) {
  Json answer = Parse(response.ReadText());
  if (answer.is_object()) return answer;
  if (response.Head().IsSuccess()) return {{"status", kNoAnswer}, {"message", "The server's answer is no object."}};
  const int32_t status = response.Head().status;
  return {{"status", status < 500 ? status : kNoAnswer}, {"message", "The server refuses."}};
}

// Takes its arguments by value, because it may go on after Send has returned.
Task<> Exchange(HttpRequest request, Callback callback) {
  Json answer;
  try {
    const HttpResponsePtr response = co_await HttpClient().Send(request);
    answer = AnswerOf(*response);
  } catch (const Exception& error) {
    answer = {{"status", kNoAnswer}, {"message", error.Message().String()}};
  }
  // Stands outside the try, so an error in the call can't lead to a second one.
  callback.Call(std::move(answer));
}

}  // namespace

void ServerRequests::Send(HttpMethod method, const Json& payload) {
  const Callback callback{
      TextIn(payload, "callback_obj"), TextIn(payload, "callback_method"), TextIn(payload, "callback_key")};
  Forget(Exchange(RequestOf(method, payload), callback));
}

}  // namespace Shell
