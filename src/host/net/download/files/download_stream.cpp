/*
 * Closes a stream without waiting for a long operation, and feeds written bytes to the checksum. A
 * `LongOperation` counts itself and holds the mutex, while `Close` sets `_disposed` and leaves the
 * closing to it if one is counted.
 */
#include "host/net/download/files/download_stream.h"

#include "host/net/download/checksum/built_in_verifiers.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

void DownloadStream::SetChecksumVerifier(IChecksumVerifierPtr verifier) { _checksumVerifier = std::move(verifier); }

// Each side sets its own flag before it reads the other's, so at least one of them closes the files.
void DownloadStream::Close() {
  _disposed = true;
  if (_longOperations > 0) return;
  std::lock_guard lock(_mutex);
  LetGo();
}

void DownloadStream::LetGo() {
  // The files are closed before the claim is dropped, or another download could open the
  // destination while it is still in use here.
  CloseFiles();
  _claim.reset();
}

DownloadStream::LongOperation::LongOperation(DownloadStream& stream) : _stream(stream) {
  // Counted before it waits for the lock, so that `Close` sees waiting operations too.
  ++_stream._longOperations;
  _stream._mutex.lock();
}

DownloadStream::LongOperation::~LongOperation() {
  --_stream._longOperations;
  if (_stream._disposed) _stream.LetGo();
  _stream._mutex.unlock();
}

void DownloadStream::ThrowIfDisposed() const {
  if (_disposed) throw ObjectDisposedException("The download's stream has been closed.");
}

void DownloadStream::Verify(std::span<const uint8_t> data) {
  if (!_checksumVerifier || data.empty()) return;
  if (auto* builtIn = dynamic_cast<BuiltInVerifier*>(_checksumVerifier.get())) return builtIn->Add(data);
  // The array grows when needed and is reused, so it may be longer than `data`; the count passed
  // to `Write` keeps old bytes out.
  if (_handedOver.Span().size() < data.size()) _handedOver = Bytes(data.size());
  std::ranges::copy(data, _handedOver.begin());
  _checksumVerifier->Write(_handedOver, 0, static_cast<int32_t>(data.size()));
}

}  // namespace Pivra::Impl::DL::Default
