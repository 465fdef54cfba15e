/*
 * Escapes and unescapes addresses byte by byte, and leaves taking them apart and joining them to
 * libcurl's URL parser. Whatever goes to that parser passes through `ForWire` first, as it may
 * hold raw spaces or UTF-8. A text that the parser rejects gives no host, and `Resolve` then hands
 * the address back unchanged.
 */
#include "engine/web/url.h"

#include <charconv>

#include <curl/curl.h>

#include "engine/core/handle.h"
#include "engine/core/unicode.h"

namespace Engine {
namespace {

bool IsUnreserved(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '.' ||
         c == '_' || c == '~';
}

}  // namespace

std::string Url::Escape(std::string_view text, std::string_view kept) {
  std::string escaped;
  for (char c : text) {
    if (IsUnreserved(c) || kept.find(c) != kept.npos) escaped += c;
    else escaped += fmt::format("%{:02X}", static_cast<uint8_t>(c));
  }
  return escaped;
}

std::string Url::Unescape(std::string_view text) {
  std::string plain;
  while (!text.empty()) {
    uint8_t byte = 0;
    // Both digits must be read for the end pointer to match: "%2F" becomes "/", while "%2G" stops
    // after one digit, so its "%" is copied alone.
    const bool isEscape = text[0] == '%' && text.size() >= 3 &&
                          std::from_chars(text.data() + 1, text.data() + 3, byte, 16).ptr == text.data() + 3;
    plain += isEscape ? static_cast<char>(byte) : text[0];
    text.remove_prefix(isEscape ? 3 : 1);
  }
  return plain;
}

std::string Url::ForWire(std::string_view url) { return Escape(Unicode::Trim(url), fmt::format("{}#%", kReserved)); }

Text Url::Resolve(const Text& base, const Text& address) {
  if (address.IsBlank() || HostOf(address) != nullptr) return address;
  Handle<CURLU, curl_url_cleanup> url(curl_url());
  char* found = nullptr;
  for (const Text& part : {base, address}) {  // each counts from the one before
    if (curl_url_set(url.get(), CURLUPART_URL, ForWire(part).c_str(), 0) != CURLUE_OK) return address;
  }
  if (curl_url_get(url.get(), CURLUPART_URL, &found, 0) != CURLUE_OK) return address;
  Handle<char, curl_free> absolute(found);
  return absolute.get();
}

bool Url::IsOnWeb(std::string_view url) {
  const std::string start = Unicode::ToLower(url.substr(0, 8));
  return start.starts_with("http://") || start == "https://";
}

Text Url::HostOf(std::string_view url) {
  Handle<CURLU, curl_url_cleanup> address(curl_url());
  char* found = nullptr;
  // The flag admits schemes unknown to libcurl, so `Resolve` also leaves such absolute addresses
  // alone.
  if (curl_url_set(address.get(), CURLUPART_URL, ForWire(url).c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
      curl_url_get(address.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK) {
    return nullptr;
  }
  Handle<char, curl_free> host(found);
  return Unicode::ToLower(host.get());
}

}  // namespace Engine
