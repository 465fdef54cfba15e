#pragma once

#include <optional>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/dictionary.h"

/// What is said in HTTP: a request, and the head of its answer.
///
///     HttpRequest request{HttpMethod::Post, url};
///     request.AddHeader("X-Token", token);
///     request.content = HttpContent::OfText(json, "application/json");
namespace Engine {

/// Thrown when there was no complete answer: no connection, a broken one, a certificate that isn't trusted, or a bad
/// redirect.
ENGINE_ERROR(Engine, HttpRequestException, Exception)

/// The longest body that is read into memory: as much as a tablet can spare. A longer one fails unless it is taken piece by
/// piece or goes into a file.
inline constexpr size_t kLargestBodyInMemory = size_t{1} << 27;
HttpRequestException BodyTooLarge();

enum class HttpMethod { Get, Head, Post };

struct HttpHeader {
  Text name;
  Text value;
};

struct HttpContent {
  /// A text in UTF-8, which the content type says, too.
  static HttpContent OfText(std::string_view text, std::string_view mediaType);
  static HttpContent OfForm(const Dictionary<Text, Text>& pairs);

  Bytes bytes;
  Text type;  ///< Without one no "Content-Type" is sent.
};

class HttpRequest {
 public:
  HttpRequest(HttpMethod verb, Text address) : method(verb), url(std::move(address)) {}

  /// `FormatException` for a name that is no token and for a value with a line break or a zero in it;
  /// `InvalidOperationException` for headers that describe the content, such as "Content-Type".
  void AddHeader(std::string_view name, std::string_view value);
  /// Asks for these bytes, both included, of the given version. `ArgumentOutOfRangeException` for an empty range. Only
  /// a strong entity tag can be a condition: with any other version the range is asked for without one.
  void SetRange(int64_t first, int64_t last, std::string_view version);
  const std::vector<HttpHeader>& Headers() const { return _headers; }

  HttpMethod method;
  Text url;  ///< Spaces and foreign letters may stand in it as they are.
  std::optional<HttpContent> content;

 private:
  std::vector<HttpHeader> _headers;
};

/// The head of an answer. After redirects it is that of the last answer.
struct HttpHead {
  bool IsSuccess() const { return status / 100 == 2; }
  void ThrowUnlessSuccess() const;  ///< An `HttpRequestException` that names the status.
  /// The header with this name, ignoring case. Repeated headers are joined by ", ". None when there is no such header.
  Text Header(std::string_view name) const;
  bool IsChunked() const;
  int64_t ContentLength() const;  ///< -1 when it is missing, no length, contradicts itself, or the body is chunked.

  int32_t status = 0;
  std::vector<HttpHeader> headers;
};

}  // namespace Engine
