#pragma once

#include "host/net/download/files/download_stream.h"

namespace Pivra::Impl::DL::Default {

/// A download in one piece, written straight into its destination.
///
///     NormalDownloadStream stream(path, eTag, size);
///     AskFrom(stream.Length());                        // what an earlier attempt left of this very version
class NormalDownloadStream : public DownloadStream {
 public:
  /// Without `mayResume` it always starts over.
  NormalDownloadStream(Engine::Text destPath, Engine::Text eTag, int64_t size, bool mayResume = true);

  const MFSHeadData& Head() const { return _head; }

  std::vector<FileSection> Sections() const override { return {{0, _head.Size, Length()}}; }
  void Append(int64_t, std::span<const uint8_t> data) override { Write(data); }
  void Discard() override { SetLength(0); }

  /// The verifier first gets all that the file holds already.
  void SetChecksumVerifier(IChecksumVerifierPtr verifier) override;
  Engine::Text Finish() override;

  // After `Close` these do nothing, and give 0.
  bool CanRead() const override { return false; }
  bool CanSeek() const override { return false; }
  bool CanWrite() const override { return !Disposed(); }
  size_t Read(std::span<uint8_t> into) override;
  void Write(std::span<const uint8_t> data) override;  ///< For one thread at a time.
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Length() const override { return Disposed() ? 0 : _length.load(); }
  void SetLength(int64_t length) override;
  void Flush() override;

 private:
  void CloseFiles() override { _file->Close(); }

  Engine::Text _destPath;
  MFSHeadData _head;
  Engine::StreamPtr _file;
  std::atomic<int64_t> _length = 0;
};

}  // namespace Pivra::Impl::DL::Default
