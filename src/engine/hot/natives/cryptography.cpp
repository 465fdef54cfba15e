/*
 * Offers digests, AES and random bytes to the library's cryptography classes. The arrays go as
 * spans to `Digest` and `Cipher`, and `Like` copies what they make into a new managed array;
 * `FillRandomly` writes into the given array instead. Nothing is kept between calls.
 */
#include <cstdlib>

#include "engine/files/cipher.h"
#include "engine/files/digest.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

namespace Engine::Hot {
namespace {

// Borrows the array type from `bytes`, which spares a lookup; the length comes from `made`.
ArrayObject* Like(Thread& thread, ArrayObject* bytes, const Bytes& made) {
  const std::string_view content = ViewOf(made);
  ArrayObject* result = thread.runtime.heap->NewArray(*bytes->type, std::ssize(content));
  std::ranges::copy(content, result->Data<char>());
  return result;
}

ArrayObject* DigestOf(Thread& thread, Digest::Kind kind, ArrayObject* bytes, int32_t start, int32_t count) {
  return Like(thread, bytes, Digest::Of(kind, Slice(bytes->Items<uint8_t>(), start, count)));
}

// The cipher function is a template argument, so both directions share this body and still
// register as separate natives.
template <auto Function>
ArrayObject* Encipher(Thread& thread, ArrayObject* key, ArrayObject* vector, ArrayObject* bytes) {
  return Like(thread, bytes, Function(key->Items<uint8_t>(), vector->Items<uint8_t>(), bytes->Items<uint8_t>()));
}

void FillRandomly(ArrayObject* bytes) {
  const std::span<uint8_t> items = bytes->Items<uint8_t>();
  arc4random_buf(items.data(), items.size());
}

const Natives digests("System.Security.Cryptography.Digest", {{"DigestOf", Native<DigestOf>}});
const Natives ciphers("System.Security.Cryptography.AesTransform",
                      {{"Encrypt", Native<Encipher<Cipher::EncryptBlocks>>},
                       {"Decrypt", Native<Encipher<Cipher::DecryptBlocks>>}});
const Natives entropy("System.Security.Cryptography.RandomNumberGenerator", {{"FillRandomly", Native<FillRandomly>}});

}  // namespace
}  // namespace Engine::Hot
