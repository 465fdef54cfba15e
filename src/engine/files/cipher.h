#pragma once

#include "engine/core/array.h"

/// AES with a key of 16, 24 or 32 bytes in CBC mode with PKCS#7 padding, and bytes that nobody can guess.
namespace Engine::Cipher {

Bytes Encrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> plain);
/// `InvalidDataException` when the text wasn't made with this key.
Bytes Decrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> secret);

Bytes RandomBytes(size_t count);

}  // namespace Engine::Cipher
