/*
 * Converts between bytes and Base64 with OpenSSL's block functions, around which it works out the
 * lengths and checks the text.
 */
#include "engine/files/base64.h"

#include <openssl/evp.h>

namespace Engine {

Text Base64::Encode(std::span<const uint8_t> bytes) {
  // Each started group of 3 bytes takes 4 characters: 5 bytes give (5 + 2) / 3 * 4 = 8.
  return Text::Make((bytes.size() + 2) / 3 * 4, [bytes](char* out) {
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(out), bytes.data(), static_cast<int>(bytes.size()));
  });
}

Bytes Base64::Decode(std::string_view text) {
  std::string digits(text);
  std::erase_if(digits, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
  size_t padding = digits.ends_with("==") ? 2 : digits.ends_with('=') ? 1 : 0;
  size_t end = digits.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/");
  // In "TQ==" the first "=" is at 2, which is 4 - 2. In "T===" it is at 1, so that is refused.
  if (digits.size() % 4 != 0 || std::min(end, digits.size()) != digits.size() - padding) {
    throw FormatException("The text is not valid Base64.");
  }
  Bytes bytes(digits.size() / 4 * 3);
  EVP_DecodeBlock(bytes.Data(), reinterpret_cast<const uint8_t*>(digits.data()), static_cast<int>(digits.size()));
  // OpenSSL counts "=" as zero bits: "TQ==" decodes to 3 bytes, of which 1 is kept.
  return Bytes(bytes.Span().first(bytes.Length() - padding));
}

}  // namespace Engine
