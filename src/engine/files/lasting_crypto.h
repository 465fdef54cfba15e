#pragma once

#include <openssl/crypto.h>

namespace Engine {

/// Include this where OpenSSL is used on threads that run until the process ends. By default the library frees its
/// tables when `main` returns, while such threads may still use them. Only this call, before the first use of the
/// library, prevents that.
inline const bool kCryptoLasts = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr) == 1;

}  // namespace Engine
