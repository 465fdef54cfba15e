#pragma once

#include <atomic>
#include <mutex>

#include "engine/files/stream.h"
#include "host/net/download/checksum/checksum_verifier.h"
#include "host/net/download/files/destination_claim.h"
#include "host/net/download/files/file_section.h"
#include "host/net/download/files/head_file.h"

namespace Pivra::Impl::DL::Default {

/// Where a download's bytes go. Its two kinds alone decide what lies on the disk between two attempts, and whether the
/// next one goes on or starts over. Thread-safe, and asking how far it has come never waits for the disk.
///
/// Opening, `SetChecksumVerifier`, `SetLength`, `Discard` and `Finish` take as long as the file is large: they belong in
/// `OnDisk`.
class DownloadStream : public Engine::Stream {
 public:
  virtual std::vector<FileSection> Sections() const = 0;  ///< As they lie on the disk now.
  /// Goes on with the section whose `Next` is `position`.
  virtual void Append(int64_t position, std::span<const uint8_t> data) = 0;
  virtual void Discard() = 0;  ///< Leaves nothing that the next attempt could go on with.

  /// Removes what was only kept for going on, closes the stream, and gives the verifier's result, if there is one.
  virtual Engine::Text Finish() = 0;
  /// The same. Where sections have to be joined, that takes a buffer of this size for each.
  virtual Engine::Text FinishWithBuffers(int32_t) { return Finish(); }
  virtual void SetChecksumVerifier(IChecksumVerifierPtr verifier);

  /// Leaves the files for the next attempt. It never waits for the disk: an operation that is under way closes the
  /// files itself, and one with more to do throws `ObjectDisposedException`.
  void Close() final;
  void WaitUntilClosed() { LongOperation last(*this); }  ///< After `Close`, for such an operation.
  void Dispose() { Close(); }
  bool Disposed() const { return _disposed; }

 protected:
  /// Until it is closed, no other can be opened for this destination.
  explicit DownloadStream(std::string_view destPath) : _claim(std::in_place, destPath) {}

  /// Holds the lock in place of a guard, and sees to a `Close` that came meanwhile.
  class LongOperation {
   public:
    explicit LongOperation(DownloadStream& stream);
    LongOperation(const LongOperation&) = delete;
    ~LongOperation();

   private:
    DownloadStream& _stream;
  };

  virtual void CloseFiles() = 0;  ///< Under the lock; maybe more than once.
  void ThrowIfDisposed() const;

  void Verify(std::span<const uint8_t> data);  ///< For one thread at a time.
  Engine::Text Checksum() const { return _checksumVerifier ? _checksumVerifier->GetResult() : nullptr; }

  mutable std::mutex _mutex;  // of the files

 private:
  void LetGo();

  std::optional<DestinationClaim> _claim;
  IChecksumVerifierPtr _checksumVerifier;
  Engine::Bytes _handedOver;  // to verifiers that take only arrays
  std::atomic<bool> _disposed = false;
  std::atomic<int> _longOperations = 0;
};

}  // namespace Pivra::Impl::DL::Default
