/*
 * Passes calls on to a wrapped stream, except `Length`, which answers with the size given at
 * construction. Position and the ability to seek are those of the wrapped stream.
 */
#pragma once

#include "engine/files/stream.h"

namespace Lumora::Corla {

/// A stream whose length is known from elsewhere: what unpacks an archive's entry can't tell.
class KvlStream : public Engine::Stream {
 public:
  // The parameter is empty after the move, so the check must look at the member. Since null is
  // refused here, the other methods use `_zipStream` without checking.
  KvlStream(Engine::StreamPtr zipStream, int64_t size) : _zipStream(std::move(zipStream)), _size(size) {
    if (!_zipStream) throw Engine::NullReferenceException("zipStream");
  }

  bool CanRead() const override { return _zipStream->CanRead(); }
  bool CanWrite() const override { return _zipStream->CanWrite(); }
  bool CanSeek() const override { return _zipStream->CanSeek(); }
  int64_t Length() const override { return _size; }
  int64_t Position() const override { return _zipStream->Position(); }
  void SetPosition(int64_t position) override { _zipStream->SetPosition(position); }
  void SetLength(int64_t length) override { _zipStream->SetLength(length); }
  size_t Read(std::span<uint8_t> into) override { return _zipStream->Read(into); }
  void Write(std::span<const uint8_t> data) override { _zipStream->Write(data); }
  void Flush() override { _zipStream->Flush(); }
  void Close() override { _zipStream->Close(); }

 private:
  Engine::StreamPtr _zipStream;
  int64_t _size;
};

}  // namespace Lumora::Corla
