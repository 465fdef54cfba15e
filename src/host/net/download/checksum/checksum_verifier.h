#pragma once

#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

/// Computes a checksum of bytes that are given piece by piece. Only one thread at a time may use it.
class IChecksumVerifier {
  REFLECT()
 public:
  virtual ~IChecksumVerifier() = default;
  virtual void Write(const Engine::Bytes& buffer, int32_t offset, int32_t count) = 0;
  virtual Engine::Text GetResult() = 0;  ///< The checksum of all that was written, in lower-case hexadecimal digits.
};
using IChecksumVerifierPtr = std::shared_ptr<IChecksumVerifier>;

/// The kinds of checksum that a download may name, in any letter case.
///
///     ChecksumVerifyRegistry::Register("md5", TypeOf<ChecksumVerifierMD5>());
class ChecksumVerifyRegistry {
  REFLECT()
 public:
  static void Register(const Engine::Text& type, const Engine::TypeInfo& verifierType, bool overwrite = false);
  /// Makes a verifier of this kind, or gives none for an unknown kind.
  static IChecksumVerifierPtr GetVerifier(const Engine::Text& type);
  static void Purge();
};

/// The error of a file whose checksum isn't what the options ask for; none when it is, or when they ask for none.
Engine::ErrorPtr CompareChecksum(const DL::ComplexDownloadOptions& options, const Engine::Text& computed);
/// The error of a file that a server announces with more bytes than the options allow, or none.
Engine::ErrorPtr CompareSize(const DL::ComplexDownloadOptions& options, int64_t announced);

}  // namespace Pivra::Impl::DL::Default
