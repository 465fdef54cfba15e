#pragma once

#include <atomic>

#include "engine/files/stream.h"
#include "host/net/download/checksum/checksum_verifier.h"

namespace Pivra::Impl::DL::Default {

/// What the head file "<destination>.head" says: of which version of a resource the bytes on the disk are.
struct MFSHeadData {
  int32_t ThreadCount = 1;
  int64_t Size = 0;
  Engine::Text ETag;
};

/// Where a download's bytes go. Its two kinds alone decide what lies on the disk between two attempts, and whether the
/// next one goes on or starts over. Thread-safe.
///
/// Opening, `SetChecksumVerifier` and `Finish` can take as long as the file is large: they belong in `OnDisk`.
class DownloadStream : public Engine::Stream {
 public:
  /// Removes what was only kept for going on, closes the stream, and gives the verifier's result, if there is one.
  virtual Engine::Text Finish() = 0;
  virtual void SetChecksumVerifier(IChecksumVerifierPtr verifier) { _checksumVerifier = std::move(verifier); }

  /// Leaves the files for the next attempt. It never waits for one of the long operations: that notices, throws
  /// `ObjectDisposedException`, and closes the files itself.
  void Dispose() { Close(); }
  bool Disposed() const { return _disposed; }

 protected:
  IChecksumVerifierPtr _checksumVerifier;
  std::atomic<bool> _disposed = false;
};

}  // namespace Pivra::Impl::DL::Default
