/*
 * Builds the parts of a request and interprets the head of an answer. Names, values and ranges are
 * checked as they are added, so a bad one throws at the caller instead of reaching the wire. On
 * the answer's side, `IsChunked` and `ContentLength` both rest on `Header`, which merges repeated
 * headers into one list.
 */
#include "engine/web/http.h"

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/web/url.h"

namespace Engine {
namespace {

// A name passes when escaping it, with the other token characters exempted, changes nothing. An
// empty one would pass that test, too, so it is ruled out first.
bool IsToken(std::string_view name) { return !name.empty() && Url::Escape(name, "!#$%&'*+^`|") == name; }

bool DescribesContent(std::string_view name) {
  const std::string lower = Unicode::ToLower(name);
  static constexpr std::string_view kNames[] = {
      "allow",
      "content-disposition",
      "content-encoding",
      "content-language",
      "content-length",
      "content-location",
      "content-md5",
      "content-range",
      "content-type",
      "expires",
      "last-modified"};
  return std::ranges::find(kNames, lower) != std::end(kNames);
}

// Spaces are kept by the escaping and then become plus signs, as forms want them: "a b" turns into
// "a+b".
std::string FormEscape(std::string_view text) {
  std::string escaped = Url::Escape(text, " ");
  std::ranges::replace(escaped, ' ', '+');
  return escaped;
}

}  // namespace

HttpRequestException BodyTooLarge() { return HttpRequestException("The answer is too large to be held in memory."); }

HttpContent HttpContent::OfText(std::string_view text, std::string_view mediaType) {
  return {BytesOf(text), fmt::format("{}; charset=utf-8", mediaType)};
}

HttpContent HttpContent::OfForm(const Dictionary<Text, Text>& pairs) {
  std::string form;
  for (const auto& [key, value] : pairs) {
    form += fmt::format("{}{}={}", form.empty() ? "" : "&", FormEscape(key), FormEscape(value));
  }
  return {BytesOf(form), "application/x-www-form-urlencoded"};
}

void HttpRequest::AddHeader(std::string_view name, std::string_view value) {
  if (!IsToken(name)) throw FormatException(fmt::format("\"{}\" is no header name.", Url::Escape(name, " :")));
  if (DescribesContent(name)) throw InvalidOperationException(fmt::format("{} is no header of a request.", name));
  // A line break would end the header and begin another one. The length is given because the
  // literal would otherwise stop at its zero.
  if (value.find_first_of(std::string_view("\r\n\0", 3)) != value.npos) {
    throw FormatException(fmt::format("The value of the header {} holds a line break or a zero.", name));
  }
  _headers.push_back({name, value});
}

void HttpRequest::SetRange(int64_t first, int64_t last, std::string_view version) {
  if (first < 0 || first > last) throw ArgumentOutOfRangeException("first");
  // A weak tag begins with W/ and so fails the test for the first quote. The size is checked
  // because a lone quote would count as both the first and the last.
  if (version.size() >= 2 && version.starts_with('"') && version.ends_with('"')) AddHeader("If-Range", version);
  // Both ends count: 0 and 99 ask for 100 bytes.
  AddHeader("Range", fmt::format("bytes={}-{}", first, last));
}

void HttpHead::ThrowUnlessSuccess() const {
  if (!IsSuccess()) throw HttpRequestException(fmt::format("The server answered with status {}", status));
}

Text HttpHead::Header(std::string_view name) const {
  Text found;
  for (const HttpHeader& header : headers) {
    if (!Unicode::EqualsIgnoreCase(header.name, name)) continue;
    found = found == nullptr ? header.value : Text(fmt::format("{}, {}", found, header.value));
  }
  return found;
}

// Only the last coding decides, so "gzip, chunked" is chunked.
bool HttpHead::IsChunked() const { return Unicode::ToLower(Header("Transfer-Encoding")).ends_with("chunked"); }

// Takes the merged header apart at its commas: "42, 42" gives 42, while "42, 43" gives -1.
int64_t HttpHead::ContentLength() const {
  if (IsChunked()) return -1;
  // Has to outlive `rest`, which only points into it.
  const Text said = Header("Content-Length");
  std::string_view rest = said;
  auto next = [&] {
    const std::string_view item = rest.substr(0, rest.find(','));
    // The item goes together with its comma; the last one has none, hence the limit.
    rest.remove_prefix(std::min(item.size() + 1, rest.size()));
    return Numbers::TryInt64(Unicode::Trim(item)).value_or(-1);
  };
  const int64_t length = next();
  while (!rest.empty()) {  // proxies repeat it
    if (next() != length) return -1;
  }
  // A negative number is no length either, and becomes -1.
  return std::max<int64_t>(length, -1);
}

}  // namespace Engine
