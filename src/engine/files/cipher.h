#pragma once

#include "engine/core/array.h"

/// AES with a key of 16, 24 or 32 bytes, and bytes that nobody can guess.
namespace Engine::Cipher {

/// In CBC mode with PKCS#7 padding.
Bytes Encrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> plain);
/// `InvalidDataException` when the text wasn't made with this key.
Bytes Decrypt(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> secret);

/// Whole blocks of 16 bytes, without padding. When `vector` is empty, no block depends on those before it (ECB mode).
Bytes EncryptBlocks(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> plain);
Bytes DecryptBlocks(std::span<const uint8_t> key, std::span<const uint8_t> vector, std::span<const uint8_t> secret);

Bytes RandomBytes(size_t count);

}  // namespace Engine::Cipher
