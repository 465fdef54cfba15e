#pragma once

#include <openssl/crypto.h>

namespace Engine {

/// Included by whatever uses OpenSSL on threads that run until the process ends. Left alone, the library frees its
/// tables under their feet when `main` returns; only a call before its first use prevents that.
inline const bool kCryptoLasts = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr) == 1;

}  // namespace Engine
