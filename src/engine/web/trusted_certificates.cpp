#include "engine/web/trusted_certificates.h"

#include <filesystem>

#include <openssl/err.h>
#include <openssl/x509.h>

namespace Engine {
namespace {

namespace fs = std::filesystem;

/// Some systems keep all certificates in one file, and others have a folder with a file for each. The first place that has
/// any counts.
constexpr const char* kPlaces[] = {"/etc/ssl/certs/ca-certificates.crt", "/apex/com.android.conscrypt/cacerts",
                                   "/system/etc/security/cacerts", "/etc/ssl/certs", "/etc/pki/tls/certs"};

X509_STORE* store = nullptr;

bool Read(const fs::path& place) {
  std::error_code none;
  if (!fs::is_directory(place, none)) return X509_STORE_load_file(store, place.c_str()) == 1;
  bool hasAny = false;
  for (const fs::directory_entry& file : fs::directory_iterator(place, none)) {
    hasAny = X509_STORE_load_file(store, file.path().c_str()) == 1 || hasAny;
  }
  return hasAny;
}

void ReadSystems() {
  bool hasAny = false;
  for (const char* variable : {X509_get_default_cert_file_env(), X509_get_default_cert_dir_env()}) {
    const char* const chosen = std::getenv(variable);
    hasAny = (chosen && Read(chosen)) || hasAny;
  }
  if (hasAny) return;
  for (const char* place : kPlaces) {
    if (Read(place)) return;
  }
}

}  // namespace

void TrustedCertificates::Join(SSL_CTX* connection) {
  if (!store) {
    store = X509_STORE_new();
    ReadSystems();
    ERR_clear_error();  // of the places that there aren't
  }
  SSL_CTX_set1_cert_store(connection, store);
}

void TrustedCertificates::SetFile(const Text& path) {
  X509_STORE_free(std::exchange(store, nullptr));
  if (path == nullptr) return;
  store = X509_STORE_new();
  Read(path.String());
}

}  // namespace Engine
