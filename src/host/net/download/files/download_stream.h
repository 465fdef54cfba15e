#pragma once

#include <atomic>
#include <mutex>

#include "engine/files/stream.h"
#include "host/net/download/checksum/checksum_verifier.h"
#include "host/net/download/files/destination_claim.h"
#include "host/net/download/files/file_section.h"
#include "host/net/download/files/head_file.h"

namespace Pivra::Impl::DL::Default {

/// Writes a download to the disk. Only the two classes derived from it know what lies there between two attempts, and
/// decide whether the next attempt continues or starts over. Thread-safe. Asking for the progress never waits for the
/// disk.
///
/// The constructors, `SetChecksumVerifier`, `SetLength`, `Discard` and `Finish` take longer for a larger file, so call
/// them through `OnDisk`.
class DownloadStream : public Engine::Stream {
 public:
  virtual std::vector<FileSection> Sections() const = 0;  ///< With what the disk has of each now.
  /// Writes the next bytes of the section whose `Next` is `position`.
  virtual void Append(int64_t position, std::span<const uint8_t> data) = 0;
  virtual void Discard() = 0;  ///< Deletes what has arrived, so that the next attempt starts over.

  /// Deletes the files that only serve to continue the download, closes the stream, and gives the checksum, if there is
  /// a verifier.
  virtual Engine::Text Finish() = 0;
  /// The same. Where sections have to be joined, the buffer for that has this size for each section.
  virtual Engine::Text FinishWithBuffers(int32_t) { return Finish(); }
  virtual void SetChecksumVerifier(IChecksumVerifierPtr verifier);

  /// Leaves the files for the next attempt. It never waits for the disk: an operation that is running on another thread
  /// closes the files at its end, and throws `ObjectDisposedException` if it isn't finished.
  void Close() final;
  void WaitUntilClosed() { LongOperation last(*this); }  ///< Waits after `Close` for such an operation.
  void Dispose() { Close(); }
  bool Disposed() const { return _disposed; }

 protected:
  /// Until this stream is closed, no other one can be opened for the same destination.
  explicit DownloadStream(std::string_view destPath) : _claim(std::in_place, destPath) {}

  /// Holds the lock while it lives. When `Close` was called meanwhile, it closes the files at its end.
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
