#pragma once

#include <span>

#include "engine/core/array.h"
#include "engine/core/disposable.h"

namespace Engine {

enum class BufferUse { Structured, Constants, Indirect };

/// A block of the graphics device's memory that shaders read and write: `count` elements of `stride` bytes.
///
///     auto lights = std::make_shared<GpuBuffer>(64, 16);
///     lights->Write(positions);
class GpuBuffer : public IDisposable {
  REFLECT()
 public:
  /// Throws `ArgumentOutOfRangeException` for a count or a stride below 1.
  GpuBuffer(int32_t count, int32_t stride, BufferUse use = BufferUse::Structured);
  ~GpuBuffer() override;

  PROPERTY int32_t Count() const { return _count; }
  PROPERTY int32_t Stride() const { return _stride; }
  PROPERTY bool IsValid() const { return _name != 0; }  ///< False once the buffer has been disposed.
  void Dispose() override;

  // Offsets and sizes in bytes; `ArgumentOutOfRangeException` beyond the buffer's end.
  HIDDEN void WriteBytes(std::span<const std::byte> bytes, size_t offset = 0);
  HIDDEN void ReadBytes(std::span<std::byte> into, size_t offset = 0) const;

  void Write(const Array<float>& values) { WriteBytes(std::as_bytes(std::span(values.begin(), values.end()))); }
  /// Writes `count` values, beginning with `values[sourceStart]`, to the buffer's places from `start` on.
  void Write(const Array<float>& values, int32_t sourceStart, int32_t start, int32_t count);
  void Read(const Array<float>& into) const;

  HIDDEN uint32_t Name() const { return _name; }  ///< For the device.

 private:
  int32_t _count;
  int32_t _stride;
  BufferUse _use;
  uint32_t _name = 0;
};

}  // namespace Engine
