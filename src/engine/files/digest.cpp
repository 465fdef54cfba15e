/*
 * Computes checksums piece by piece, with zlib for CRC-32 and OpenSSL for the other kinds, and
 * writes bytes as hexadecimal text. A `Digester` without an OpenSSL context is one for CRC-32:
 * `Add` and `Finish` go by that and don't know the kind. Both `Of` functions feed a new one and
 * finish it.
 */
#include "engine/files/digest.h"

#include <openssl/evp.h>
#include <zlib.h>

#include "engine/core/handle.h"
#include "engine/files/lasting_crypto.h"

namespace Engine {

struct Digest::Digester::State {
  Handle<EVP_MD_CTX, EVP_MD_CTX_free> context;  // none for a checksum
  uLong crc = 0;
};

Digest::Digester::Digester(Kind kind) : _state(std::make_unique<State>()) {
  if (kind == Kind::Crc32) return;
  // `Crc32` has returned already, so the last case stands for `Sha512`. A kind added to the
  // enumeration would end up there too.
  const EVP_MD* method =
      kind == Kind::Md5      ? EVP_md5()
      : kind == Kind::Sha1   ? EVP_sha1()
      : kind == Kind::Sha256 ? EVP_sha256()
      : kind == Kind::Sha384 ? EVP_sha384()
                             : EVP_sha512();
  _state->context.reset(EVP_MD_CTX_new());
  if (!_state->context || !EVP_DigestInit_ex(_state->context.get(), method, nullptr)) {
    throw NotSupportedException("The system doesn't offer this digest.");
  }
}

// `unique_ptr` needs the complete `State` to delete it, and the header only declares that.
Digest::Digester::~Digester() = default;

void Digest::Digester::Add(std::span<const uint8_t> data) {
  // For a null pointer zlib returns its starting value, which would wipe out the sum so far. An
  // empty span may hold one, so it is left out.
  if (_state->context) EVP_DigestUpdate(_state->context.get(), data.data(), data.size());
  else if (!data.empty()) _state->crc = crc32_z(_state->crc, data.data(), data.size());
}

Bytes Digest::Digester::Finish() {
  EVP_MD_CTX* context = _state->context.get();
  if (!context) {
    const uLong crc = std::exchange(_state->crc, 0);
    Bytes result(4);
    // The highest byte goes first: 0x3610a686 becomes 36 10 a6 86.
    for (int i = 0; i < 4; ++i) result[i] = static_cast<uint8_t>(crc >> (24 - 8 * i));
    return result;
  }
  Bytes result(static_cast<size_t>(EVP_MD_CTX_get_size(context)));
  EVP_DigestFinal_ex(context, result.Data(), nullptr);
  // Without a method, OpenSSL starts again with the one that the context has.
  EVP_DigestInit_ex(context, nullptr, nullptr);
  return result;
}

Bytes Digest::Of(Kind kind, std::span<const uint8_t> data) {
  Digester digester(kind);
  digester.Add(data);
  return digester.Finish();
}

Bytes Digest::Of(Kind kind, Stream& stream) {
  Digester digester(kind);
  stream.ReadInPieces([&](std::span<const uint8_t> piece) { digester.Add(piece); });
  return digester.Finish();
}

Text Digest::Hex(std::span<const uint8_t> bytes, bool upperCase) {
  std::string_view digits = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
  // Each byte gives two digits, its upper half first: 0x3f becomes "3f".
  return Text::Make(2 * bytes.size(), [&](char* out) {
    for (uint8_t byte : bytes) {
      *out++ = digits[byte >> 4];
      *out++ = digits[byte & 15];
    }
  });
}

}  // namespace Engine
