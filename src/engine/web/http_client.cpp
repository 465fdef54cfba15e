/*
 * Gives callers an answer whose body they can read in pieces, as bytes or as text, on top of a
 * transfer that runs on the network's thread. `Send` starts the transfer and ties it to the
 * caller's token and the time limit; `Receive` waits for the head and, if asked, collects the body
 * in `_unread`. Later reads take from there first and then from the transfer. Cancelling,
 * disposing and an oversized body all work by aborting the transfer, whose error the next `Take`
 * throws.
 */
#include "engine/web/http_client.h"

#include <iconv.h>
#include <zlib.h>

#include "engine/core/handle.h"
#include "engine/core/unicode.h"
#include "engine/web/url.h"

namespace Engine {
namespace {

ObjectDisposedException Disposed() { return ObjectDisposedException("The response has been disposed."); }

/// What a "Content-Type" names; empty when it names none.
std::string CharsetOf(std::string_view contentType) {
  constexpr std::string_view kKey = "charset=";
  std::string type = Unicode::ToLower(contentType);
  std::erase_if(type, [](char c) { return c == '"' || c == ' '; });
  const size_t at = type.find(kKey);
  if (at == type.npos) return {};
  return type.substr(at + kKey.size(), type.find_first_of(";/", at) - at - kKey.size());
}

bool HasByteOrderMark(std::string_view bytes) {
  return bytes.starts_with("\xEF\xBB\xBF") || bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
}

/// Converts text to UTF-8. Returns it unchanged when the system doesn't know the charset.
std::string ToUtf8(std::string_view bytes, const std::string& charset) {
  iconv_t converter = iconv_open("UTF-8", charset.c_str());
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::string(bytes);
  std::string text;
  char* in = const_cast<char*>(bytes.data());
  for (size_t left = bytes.size(); left > 0;) {
    char chunk[4096];
    char* out = chunk;
    size_t room = sizeof chunk;
    // A full chunk is no fault: the loop goes round with an empty one, and `in` and `left` stand
    // where the conversion stopped.
    const bool isBroken = iconv(converter, &in, &left, &out, &room) == static_cast<size_t>(-1) && errno != E2BIG;
    text.append(chunk, out);
    // A byte that can't be converted, or a character cut off at the end, becomes a replacement
    // mark. Skipping one byte also guarantees that the loop ends.
    if (isBroken && left > 0) {
      Unicode::Append(text, U'\uFFFD');
      ++in;
      --left;
    }
  }
  iconv_close(converter);
  return text;
}

bool IsPacked(const HttpHead& head) {
  const std::string coding = Unicode::ToLower(head.Header("Content-Encoding"));
  return coding == "gzip" || coding == "x-gzip" || coding == "deflate";
}

Bytes Unpack(const Bytes& packed) {
  z_stream stream{};
  stream.next_in = const_cast<uint8_t*>(packed.Span().data());
  stream.avail_in = static_cast<uInt>(packed.Length());
  // Adding 32 makes zlib tell gzip from zlib by the header.
  inflateInit2(&stream, MAX_WBITS + 32);  // either format
  const Handle<z_stream, inflateEnd> ending(&stream);
  std::string all;
  // Input that ends too early makes `inflate` report something other than these two states, so a
  // truncated body throws instead of looping forever.
  for (int state = Z_OK; state != Z_STREAM_END;) {
    char piece[16 << 10];
    stream.next_out = reinterpret_cast<uint8_t*>(piece);
    stream.avail_out = sizeof piece;
    state = inflate(&stream, Z_NO_FLUSH);
    if (state != Z_OK && state != Z_STREAM_END) throw HttpRequestException("The answer can't be unpacked.");
    all.append(piece, sizeof piece - stream.avail_out);
    // Checked for each piece, since a small packed body can grow enormously.
    if (all.size() > kLargestBodyInMemory) throw BodyTooLarge();
  }
  return BytesOf(all);
}

}  // namespace

size_t HttpResponse::Read(std::span<uint8_t> into) {
  if (_isDisposed) throw Disposed();
  // A loop, because `Take` may succeed with nothing in hand. It replaces `_unread`, which is why
  // the position goes back to 0 first.
  while (_position == _unread.size()) {
    _position = 0;
    _transfer.Ready().Wait();
    if (!_transfer.Take(_unread)) return 0;
  }
  const size_t count = std::min(into.size(), _unread.size() - _position);
  std::copy_n(_unread.data() + _position, count, into.data());
  _position += count;
  return count;
}

// Bytes that `Read` has already given out are left out, and a second call finds nothing more.
Bytes HttpResponse::ReadBytes() {
  if (_isDisposed) throw Disposed();
  do _transfer.Ready().Wait();
  while (TakeMore());
  const HttpTransfer::Piece all = std::exchange(_unread, {});
  return Bytes(std::span(all).subspan(std::exchange(_position, 0)));
}

bool HttpResponse::TakeMore() {
  HttpTransfer::Piece piece;
  if (!_transfer.Take(piece)) return false;
  // The abort sets the error but returns true, so the caller goes round once more and gets it
  // thrown by the next `Take`.
  if (_unread.size() + piece.size() > kLargestBodyInMemory) _transfer.Abort(BodyTooLarge().Share());
  else _unread.insert(_unread.end(), piece.begin(), piece.end());
  return true;
}

Text HttpResponse::ReadText() {
  Bytes body = ReadBytes();
  // An answer without a body may still name a coding, and unpacking nothing would fail.
  if (IsPacked(_head) && body.Length() > 0) body = Unpack(body);
  const std::string charset = CharsetOf(_head.Header("Content-Type"));
  // A mark in the bytes outranks the declared charset, so such a text goes to `Decode`
  // unconverted.
  if (charset.empty() || charset == "utf-8" || HasByteOrderMark(ViewOf(body))) return Unicode::Decode(ViewOf(body));
  return Unicode::Decode(ToUtf8(ViewOf(body), charset));
}

void HttpResponse::Dispose() {
  if (!_isDisposed.exchange(true)) _transfer.Abort(Disposed().Share());
}

Task<HttpResponsePtr> HttpClient::Send(const HttpRequest& request, Completion completion,
                                       const CancelToken& token) const {
  // A token that is cancelled already fails the task before any transfer is made.
  if (token.IsCancellationRequested()) return Task<HttpResponsePtr>::Failed(OperationCanceledException(token).Share());
  CancelSource stop = CancelSource::Linked({token});
  stop.CancelAfter(_timeLimit);
  return Receive(HttpResponsePtr(new HttpResponse(request)), completion, std::move(stop));
}

// Owns the response for as long as it runs, which keeps `transfer` valid for the callback. An
// abort completes whichever wait is pending, head or body, with the error.
Task<HttpResponsePtr> HttpClient::Receive(HttpResponsePtr response, Completion completion, CancelSource stop) {
  HttpTransfer& transfer = response->_transfer;
  auto registration = stop.Token().Register([&transfer] { transfer.Abort(OperationCanceledException().Share()); });
  response->_head = co_await transfer.Head().OnAnyThread();
  if (completion == Completion::WholeBody) {
    do co_await transfer.Ready().OnAnyThread();
    while (response->TakeMore());
  }
  // From here on the token no longer reaches the transfer, so a body read after `Headers` isn't
  // cut off by the time limit.
  registration.Reset();
  stop.Token().ThrowIfCancellationRequested();  // it may have spoilt the reads
  stop.Dispose();
  co_return std::move(response);
}

HttpClientPtr HttpClientFactory::For(std::string_view url) {
  Text host = Url::HostOf(url);
  // Held over both the lookup and the creation, so that two threads asking for a new host get the
  // same client.
  std::lock_guard lock(_mutex);
  HttpClientPtr& client = _clients[host];
  if (!client) client = std::make_shared<HttpClient>();
  return client;
}

}  // namespace Engine
