#include "engine/files/cipher.h"

#include <limits>

#include <openssl/err.h>
#include <openssl/evp.h>

#include "engine/core/handle.h"
#include "engine/files/io_exception.h"
#include "engine/files/lasting_crypto.h"

namespace Engine {
namespace {

/// Nothing when the last block's padding doesn't check out.
Bytes Run(bool encrypt, std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> input) {
  const EVP_CIPHER* cipher =
      key.size() == 16   ? EVP_aes_128_cbc()
      : key.size() == 24 ? EVP_aes_192_cbc()
      : key.size() == 32 ? EVP_aes_256_cbc()
                         : nullptr;
  if (!cipher) throw ArgumentException("The key must have 16, 24 or 32 bytes.", "key");
  if (vector.size() != 16) throw ArgumentException("The vector must have 16 bytes.", "vector");
  if (input.size() > std::numeric_limits<int>::max() - 16) throw ArgumentOutOfRangeException("input");

  Handle<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
  std::vector<uint8_t> output(input.size() + 16);
  int length = 0, last = 0;
  bool isGood = context && EVP_CipherInit_ex(context.get(), cipher, nullptr, key.data(), vector.data(), encrypt) &&
                EVP_CipherUpdate(context.get(), output.data(), &length, input.data(), static_cast<int>(input.size())) &&
                EVP_CipherFinal_ex(context.get(), output.data() + length, &last);
  ERR_clear_error();
  return isGood ? Bytes(std::span(output).first(static_cast<size_t>(length) + static_cast<size_t>(last))) : nullptr;
}

}  // namespace

Bytes Cipher::Encrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> plain) {
  Bytes secret = Run(true, key, vector, plain);
  if (secret == nullptr) throw InvalidOperationException("The content can't be enciphered.");
  return secret;
}

Bytes Cipher::Decrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> secret) {
  Bytes plain = Run(false, key, vector, secret);
  if (plain == nullptr) throw InvalidDataException("The content is damaged, or its key is another one.");
  return plain;
}

Bytes Cipher::RandomBytes(size_t count) {
  Bytes bytes(count);
  arc4random_buf(bytes.Data(), count);  // OpenSSL's would load its settings first, at each start of the app
  return bytes;
}

}  // namespace Engine
