#include "engine/files/digest.h"

#include <openssl/evp.h>
#include <zlib.h>

#include "engine/core/handle.h"

namespace Engine {
namespace {

class Digester {
 public:
  explicit Digester(Digest::Kind kind) {
    if (kind == Digest::Kind::Crc32) return;
    const EVP_MD* method = kind == Digest::Kind::Md5    ? EVP_md5()
                           : kind == Digest::Kind::Sha1 ? EVP_sha1()
                                                        : EVP_sha256();
    _context.reset(EVP_MD_CTX_new());
    if (!_context || !EVP_DigestInit_ex(_context.get(), method, nullptr)) {
      throw NotSupportedException("The system doesn't offer this digest.");
    }
  }

  void Add(std::span<const uint8_t> data) {
    if (_context) EVP_DigestUpdate(_context.get(), data.data(), data.size());
    else _crc = crc32_z(_crc, data.data(), data.size());
  }

  Bytes Finish() {
    if (!_context) {
      Bytes result(4);
      for (int i = 0; i < 4; ++i) result[i] = static_cast<uint8_t>(_crc >> (24 - 8 * i));
      return result;
    }
    Bytes result(static_cast<size_t>(EVP_MD_CTX_get_size(_context.get())));
    EVP_DigestFinal_ex(_context.get(), result.Data(), nullptr);
    return result;
  }

 private:
  Handle<EVP_MD_CTX, EVP_MD_CTX_free> _context;  // none for a checksum
  uLong _crc = crc32_z(0, nullptr, 0);
};

}  // namespace

Bytes Digest::Of(Kind kind, std::span<const uint8_t> data) {
  Digester digester(kind);
  digester.Add(data);
  return digester.Finish();
}

Bytes Digest::Of(Kind kind, Stream& stream) {
  Digester digester(kind);
  std::vector<uint8_t> chunk(1 << 17);
  while (size_t count = stream.Read(chunk)) digester.Add(std::span(chunk).first(count));
  return digester.Finish();
}

Text Digest::Hex(std::span<const uint8_t> bytes, bool upperCase) {
  std::string_view digits = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
  return Text::Make(2 * bytes.size(), [&](char* out) {
    for (uint8_t byte : bytes) {
      *out++ = digits[byte >> 4];
      *out++ = digits[byte & 15];
    }
  });
}

}  // namespace Engine
