/*
 * Writes a download straight into its destination, with a head file beside it until it is
 * finished. The constructor keeps existing bytes only when the stored head names the same version,
 * and places the file position after them. A verifier set later is first fed those bytes, and then
 * each write passes through it, so the checksum covers the file from its start. Finish takes the
 * checksum, deletes the head file, which marks the destination as complete, and closes the stream.
 */
#include "host/net/download/files/normal_download_stream.h"

#include "engine/files/files.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

NormalDownloadStream::NormalDownloadStream(Text destPath, Text eTag, int64_t size, bool mayResume)
    : DownloadStream(destPath), _destPath(std::move(destPath)), _head{1, size, std::move(eTag)} {
  Files::CreateParent(_destPath);
  const Text headPath = MFSHeadHelper::PathFor(_destPath);
  if (auto stored = MFSHeadHelper::TryRead(headPath); !mayResume || !stored || !stored->IsSameVersion(_head)) {
    Files::DeleteFile(_destPath);  // before the new head is written, which would declare the old bytes valid
    MFSHeadHelper::Write(headPath, _head);
  }
  _file = Files::Open(_destPath, Files::Mode::OpenOrCreate, Files::Access::ReadWrite);
  // More bytes than the whole resource has can't be a beginning of it, so 1200 bytes for a size of
  // 1000 start over at 0.
  if (_file->Length() > size) _file->SetLength(0);
  _length = _file->Length();
  _file->SetPosition(_length);
}

void NormalDownloadStream::SetChecksumVerifier(IChecksumVerifierPtr verifier) {
  LongOperation operation(*this);
  DownloadStream::SetChecksumVerifier(verifier);
  if (!verifier || Disposed()) return;
  // The inner `max` keeps the upper bound from falling below the lower one, which std::clamp
  // requires. At least one byte is needed, since an empty buffer would read nothing.
  std::vector<uint8_t> chunk(std::clamp<int64_t>(_length, 1, std::max(DL::downloadBufferSize, 1)));
  // Reading to the end also brings the position back to where the next write must append.
  _file->SetPosition(0);
  while (size_t count = _file->Read(chunk)) {
    Verify(std::span(chunk).first(count));
    ThrowIfDisposed();
  }
}

Text NormalDownloadStream::Finish() {
  LongOperation operation(*this);
  ThrowIfDisposed();
  Text checksum = Checksum();
  Files::DeleteFile(MFSHeadHelper::PathFor(_destPath));
  Close();
  return checksum;
}

size_t NormalDownloadStream::Read(std::span<uint8_t>) { throw NotSupportedException(); }

void NormalDownloadStream::Write(std::span<const uint8_t> data) {
  Verify(data);
  LongOperation operation(*this);
  if (Disposed()) return;
  _file->Write(data);
  // The larger value, so that writing again at an earlier position doesn't shorten the length.
  _length = std::max(_length.load(), _file->Position());
}

int64_t NormalDownloadStream::Position() const {
  std::lock_guard lock(_mutex);
  return Disposed() ? 0 : _file->Position();
}

void NormalDownloadStream::SetPosition(int64_t position) {
  std::lock_guard lock(_mutex);
  if (!Disposed()) _file->SetPosition(position);
}

void NormalDownloadStream::SetLength(int64_t length) {
  LongOperation operation(*this);
  // Some file systems flush a file when it is closed after its length was set, even when that changed nothing.
  if (Disposed() || length == _file->Length()) return;
  _file->SetLength(length);
  _length = length;
}

void NormalDownloadStream::Flush() {
  LongOperation operation(*this);
  if (!Disposed()) _file->Flush();
}

}  // namespace Pivra::Impl::DL::Default
