#pragma once

#include <openssl/ssl.h>

#include "engine/core/text.h"

/// The certificates of the authorities that vouch for servers. They are read once, at the first use. Everything here is for
/// the network's thread.
namespace Engine::TrustedCertificates {

/// Lets a connection trust them. Unless `SetFile` was called, they are the system's, in whichever place it keeps them.
void Join(SSL_CTX* connection);
void SetFile(const Text& path);  ///< Trusts those in this PEM file instead. None stands for the system's again.

}  // namespace Engine::TrustedCertificates
