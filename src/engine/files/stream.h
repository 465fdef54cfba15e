#pragma once

#include <functional>
#include <memory>
#include <span>

#include "engine/core/array.h"
#include "engine/core/reflect.h"

namespace Engine {

/// Takes bytes piece by piece.
using Receiver = std::function<void(std::span<const uint8_t>)>;

/// Bytes in order.
///
///     StreamPtr file = Files::Open(path, Files::Mode::Create, Files::Access::Write);
///     file->Write(BytesOf("hello"));
///
/// What a stream can't do throws `NotSupportedException`; a closed one `ObjectDisposedException`.
class Stream {
  REFLECT(name("System.IO.Stream"))
 public:
  virtual ~Stream() = default;

  PROPERTY virtual bool CanRead() const = 0;
  PROPERTY virtual bool CanWrite() const = 0;
  PROPERTY virtual bool CanSeek() const = 0;

  /// Reads bytes and returns their number, which is 0 only at the end.
  HIDDEN virtual size_t Read(std::span<uint8_t> into) = 0;
  HIDDEN virtual void Write(std::span<const uint8_t> data) = 0;
  PROPERTY virtual int64_t Position() const = 0;
  virtual void SetPosition(int64_t position) = 0;
  PROPERTY virtual int64_t Length() const = 0;
  virtual void SetLength(int64_t length) = 0;
  virtual void Flush() = 0;  ///< Waits until all that was written is safe from a power cut.
  virtual void Close() = 0;  ///< Closes the stream, unless it is closed already.

  Bytes ReadToEnd();
  HIDDEN void ReadInPieces(const Receiver& receive);  ///< Reads the rest of the stream piece by piece.
  HIDDEN void CopyTo(Stream& target);
};
using StreamPtr = std::shared_ptr<Stream>;

/// A stream over memory: an existing array, read only, or one that grows with what is written.
StreamPtr OpenMemory(Bytes content);
StreamPtr OpenMemory();
/// The same, for whoever closes the stream himself: all that was written goes to `receive` then.
StreamPtr OpenMemoryFor(Receiver receive);

}  // namespace Engine
