#pragma once

#include "host/services/save/save.h"

namespace Pivra::Impl::Save {

using ::Pivra::Save;

/// Enciphers with AES-256. A file begins with 72 bytes: "kmsf", 44 random ones, the vector back to front, and 8 more
/// random ones.
class AESEncryptionProvider : public Save::IEncryptionProvider {
  REFLECT()
 public:
  /// Without a key, the product's own key is used.
  explicit AESEncryptionProvider(Engine::Bytes customKey = nullptr);

  bool IsEncrypted(const Engine::StreamPtr& stream) override;
  void Encrypt(const Engine::StreamPtr& stream, const Engine::Text& data) override;
  Engine::Text Decrypt(const Engine::StreamPtr& stream) override;

 private:
  HIDDEN Engine::Bytes _key;
};

}  // namespace Pivra::Impl::Save
