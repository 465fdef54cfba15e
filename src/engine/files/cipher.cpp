/*
 * Enciphers and deciphers with AES through `Run`, which the four public functions for it share.
 * Padding and the vector decide the mode there. `Run` answers a failed step with null: `Encrypt`
 * and `Decrypt` turn that into an exception, while the two functions for blocks hand it on to
 * their caller.
 */
#include "engine/files/cipher.h"

#include <limits>

#include <openssl/err.h>
#include <openssl/evp.h>

#include "engine/core/handle.h"
#include "engine/files/io_exception.h"
#include "engine/files/lasting_crypto.h"

namespace Engine {
namespace {

// The length of the key alone picks the variant: 32 bytes are the 256 bits of AES-256.
const EVP_CIPHER* CipherFor(size_t keySize, bool isChained) {
  switch (keySize) {
    case 16: return isChained ? EVP_aes_128_cbc() : EVP_aes_128_ecb();
    case 24: return isChained ? EVP_aes_192_cbc() : EVP_aes_192_ecb();
    case 32: return isChained ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
    default: throw ArgumentException("The key must have 16, 24 or 32 bytes.", "key");
  }
}

/// Nothing when the last block is incomplete, or its padding doesn't check out.
Bytes Run(bool encrypt, bool pads, std::span<const uint8_t> key, std::span<const uint8_t> vector,
          std::span<const uint8_t> input) {
  // Padding goes with CBC even when the vector is empty, so the next check can refuse that.
  // Without padding, an empty vector means ECB.
  const EVP_CIPHER* cipher = CipherFor(key.size(), pads || !vector.empty());
  if (vector.size() != 16 && (pads || !vector.empty()))
    throw ArgumentException("The vector must have 16 bytes.", "vector");
  // OpenSSL takes lengths as `int`, and the output can be 16 bytes longer than the input.
  if (input.size() > std::numeric_limits<int>::max() - 16) throw ArgumentOutOfRangeException("input");

  Handle<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
  // Padding adds at least one byte, so 16 bytes become 32, and 17 become 32 too.
  std::vector<uint8_t> output(input.size() + 16);
  int length = 0, last = 0;
  // The chain stops at the first step that fails. The final step writes behind what the update
  // gave, and it is where an incomplete block or wrong padding shows.
  bool isGood = context && EVP_CipherInit_ex(context.get(), cipher, nullptr, key.data(), vector.data(), encrypt) &&
                EVP_CIPHER_CTX_set_padding(context.get(), pads) &&
                EVP_CipherUpdate(context.get(), output.data(), &length, input.data(), static_cast<int>(input.size())) &&
                EVP_CipherFinal_ex(context.get(), output.data() + length, &last);
  // OpenSSL keeps errors in a queue for each thread. Left there, they could be taken for failures
  // of later work, such as a TLS connection.
  ERR_clear_error();
  return isGood ? Bytes(std::span(output).first(static_cast<size_t>(length) + static_cast<size_t>(last))) : nullptr;
}

}  // namespace

Bytes Cipher::Encrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> plain) {
  Bytes secret = Run(true, true, key, vector, plain);
  if (secret == nullptr) throw InvalidOperationException("The content can't be enciphered.");
  return secret;
}

Bytes Cipher::Decrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> secret) {
  Bytes plain = Run(false, true, key, vector, secret);
  if (plain == nullptr) throw InvalidDataException("The content is damaged, or its key is another one.");
  return plain;
}

Bytes Cipher::EncryptBlocks(std::span<const uint8_t> key, std::span<const uint8_t> vector,
                            std::span<const uint8_t> plain) {
  // Null unless the length is a multiple of 16: of 20 bytes, 4 would be left over for the final
  // step, which then fails.
  return Run(true, false, key, vector, plain);
}

Bytes Cipher::DecryptBlocks(std::span<const uint8_t> key, std::span<const uint8_t> vector,
                            std::span<const uint8_t> secret) {
  return Run(false, false, key, vector, secret);
}

Bytes Cipher::RandomBytes(size_t count) {
  Bytes bytes(count);
  arc4random_buf(bytes.Data(), count);  // OpenSSL's would load its settings first, at each start of the app
  return bytes;
}

}  // namespace Engine
