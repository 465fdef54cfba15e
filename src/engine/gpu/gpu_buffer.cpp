/*
 * Keeps a block of device memory under an OpenGL buffer name and moves bytes in and out of it. The
 * constructor reserves the memory with no contents given; the float methods turn places into byte
 * offsets and go through `WriteBytes` and `ReadBytes`, which check the range first. The name
 * doubles as the state: 0 means disposed, and both byte methods then throw.
 */
#include "engine/gpu/gpu_buffer.h"

#include <cstring>

#include "engine/gpu/device.h"

namespace Engine {
namespace {

void CheckRange(size_t offset, size_t count, size_t whole) {
  // Written as a subtraction because `offset + count` could wrap around and pass. For 64 bytes,
  // offset 60 and count 8 fail since 8 > 4; offset 64 with count 0 passes.
  if (offset > whole || count > whole - offset) throw ArgumentOutOfRangeException("count");
}

}  // namespace

GpuBuffer::GpuBuffer(int32_t count, int32_t stride, BufferUse use) : _count(count), _stride(stride), _use(use) {
  if (count < 1) throw ArgumentOutOfRangeException("count");
  if (stride < 1) throw ArgumentOutOfRangeException("stride");
  Gpu::Start();
  glGenBuffers(1, &_name);
  glBindBuffer(GL_COPY_WRITE_BUFFER, _name);
  // `count` is widened before the multiplication, so a large product doesn't overflow 32 bits.
  glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr{count} * stride, nullptr, GL_DYNAMIC_DRAW);
}
GpuBuffer::~GpuBuffer() { GpuBuffer::Dispose(); }

void GpuBuffer::Dispose() {
  if (_name != 0) glDeleteBuffers(1, &_name);
  // Zero makes a second call, such as the destructor's, do nothing.
  _name = 0;
}

void GpuBuffer::WriteBytes(std::span<const std::byte> bytes, size_t offset) {
  if (!IsValid()) throw ObjectDisposedException("GpuBuffer");
  CheckRange(offset, bytes.size(), static_cast<size_t>(_count) * static_cast<size_t>(_stride));
  glBindBuffer(GL_COPY_WRITE_BUFFER, _name);
  glBufferSubData(
      GL_COPY_WRITE_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}
void GpuBuffer::ReadBytes(std::span<std::byte> into, size_t offset) const {
  if (!IsValid()) throw ObjectDisposedException("GpuBuffer");
  CheckRange(offset, into.size(), static_cast<size_t>(_count) * static_cast<size_t>(_stride));
  // Makes what shaders have written visible to the mapping below, so it has to come first.
  glMemoryBarrier(GL_BUFFER_UPDATE_BARRIER_BIT);
  glBindBuffer(GL_COPY_READ_BUFFER, _name);
  const void* bytes = glMapBufferRange(
      GL_COPY_READ_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(into.size()), GL_MAP_READ_BIT);
  if (!bytes) throw InvalidOperationException("The buffer can't be read.");
  std::memcpy(into.data(), bytes, into.size());
  glUnmapBuffer(GL_COPY_READ_BUFFER);
}

void GpuBuffer::Write(const Array<float>& values, int32_t sourceStart, int32_t start, int32_t count) {
  if (sourceStart < 0 || start < 0 || count < 0) throw ArgumentOutOfRangeException("start");
  CheckRange(static_cast<size_t>(sourceStart), static_cast<size_t>(count), values.Length());
  const auto part = values.Span().subspan(static_cast<size_t>(sourceStart), static_cast<size_t>(count));
  // `start` counts floats, not elements of `_stride` bytes: 3 means byte 12.
  WriteBytes(std::as_bytes(part), static_cast<size_t>(start) * sizeof(float));
}
void GpuBuffer::Read(const Array<float>& into) const { ReadBytes(std::as_writable_bytes(into.Span())); }

}  // namespace Engine
