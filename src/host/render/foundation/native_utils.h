#pragma once

#include "engine/gpu/graphics.h"
#include "engine/gpu/property_block.h"
#include "engine/jobs/native_array.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/render_target.h"

/// Memory for jobs and for the device that lives in fields of its owner. The `Ensure` functions are called each frame:
/// they make a thing when it is missing or has another size, and otherwise do nothing.
namespace Vesko {

using GpuBufferPtr = std::shared_ptr<Engine::GpuBuffer>;
using RenderTexturePtr = std::shared_ptr<Engine::RenderTexture>;

struct NativeUtils {
  static const GpuBufferPtr& EnsureBuffer(GpuBufferPtr& buffer, int32_t stride, int32_t count, Engine::BufferUse use);
  static void ReleaseBuffer(GpuBufferPtr& buffer);

  /// Returns whether the texture was made anew.
  static bool EnsureRenderTexture(RenderTexturePtr& texture, const Engine::RenderTextureSettings& settings,
                                  Engine::FilterMode filter, Engine::WrapMode wrap);
  static void ReleaseRenderTexture(RenderTexturePtr& texture);

  template <class T>
  static void EnsureNativeArray(Engine::NativeArray<T>& array, int32_t length,
                                Engine::Allocator allocator = Engine::Allocator::Lasting,
                                Engine::NativeContents contents = Engine::NativeContents::Zeroed) {
    if (array.IsCreated() && array.Length() != length) array.Dispose();
    if (!array.IsCreated()) array = Engine::NativeArray<T>(length, allocator, contents);
  }
  template <class T>
  static void ReleaseNativeArray(Engine::NativeArray<T>& array) {
    if (array.IsCreated()) array.Dispose();
  }
};

/// One value of a block of constants, here and on the device. Copies share both, and one of them disposes them for all.
///
///     auto camera = ConstantBuffer<CameraBuffer>::Create();
///     camera.Value().position = position;
///     camera.Upload(commands, kCameraBlock);
template <class T>
class ConstantBuffer {
 public:
  static ConstantBuffer Create() {
    ConstantBuffer made;
    made.Ensure();
    return made;
  }
  /// Makes it when it isn't there.
  void Ensure() {
    NativeUtils::EnsureNativeArray(_value, 1);
    NativeUtils::EnsureBuffer(_buffer, sizeof(T), 1, Engine::BufferUse::Constants);
  }
  void Dispose() {
    NativeUtils::ReleaseNativeArray(_value);
    NativeUtils::ReleaseBuffer(_buffer);
  }

  bool IsCreated() const { return _value.IsCreated(); }
  T& Value() const { return _value[0]; }

  // These copy the value to the device, under the name that shaders know. Where the device has no such blocks they do
  // nothing, so set the values one by one, too.
  void Upload(const std::shared_ptr<Engine::Material>& material, int32_t id) const {
    if (!GlobalUtils::Device().SupportedConstantBuffer) return;
    _buffer->WriteBytes(Data());
    material->SetConstants(id, _buffer, 0, sizeof(T));
  }
  void Upload(int32_t id) const {
    if (!GlobalUtils::Device().SupportedConstantBuffer) return;
    _buffer->WriteBytes(Data());
    Engine::Graphics::SetGlobalConstants(id, _buffer, 0, sizeof(T));
  }
  /// Compute shaders read the block in any case.
  void Upload(const std::shared_ptr<Engine::ComputeShader>& shader, int32_t id) const {
    _buffer->WriteBytes(Data());
    shader->Properties().SetBuffer(id, {_buffer, 0, sizeof(T)});
  }
  void Upload(Engine::CommandBuffer& commands, int32_t id) const {
    if (!GlobalUtils::Device().SupportedConstantBuffer) return;
    commands.WriteBytes(_buffer, Data());
    commands.SetGlobalConstants(id, _buffer, 0, sizeof(T));
  }

 private:
  std::span<const std::byte> Data() const { return std::as_bytes(_value.Span()); }
  Engine::NativeArray<T> _value;
  GpuBufferPtr _buffer;
};

/// Many values on the device, and here, too, when `createMemory` says so. Copies share them.
template <class T>
class StructuredBuffer {
 public:
  StructuredBuffer() = default;
  StructuredBuffer(bool createMemory, int32_t length) { Ensure(createMemory, length); }
  void Ensure(bool createMemory, int32_t length) {
    if (length != Count() || (createMemory && !IsCreated())) Dispose();
    if (createMemory) NativeUtils::EnsureNativeArray(_values, length);
    NativeUtils::EnsureBuffer(_buffer, sizeof(T), length, Engine::BufferUse::Structured);
  }
  void Dispose() {
    NativeUtils::ReleaseNativeArray(_values);
    NativeUtils::ReleaseBuffer(_buffer);
  }

  int32_t Count() const { return std::max(_values.Length(), _buffer ? _buffer->Count() : 0); }
  bool IsCreated() const { return _values.IsCreated(); }
  bool HasBuffer() const { return _buffer != nullptr; }
  const GpuBufferPtr& Buffer() const { return _buffer; }
  const Engine::NativeArray<T>& Values() const { return _values; }
  T& operator[](int32_t index) const { return _values[index]; }

  void Upload() const {
    if (IsCreated()) _buffer->WriteBytes(std::as_bytes(_values.Span()));
  }
  void Upload(Engine::CommandBuffer& commands) const {
    if (IsCreated()) commands.WriteBytes(_buffer, std::as_bytes(_values.Span()));
  }
  /// Copies values of another array to the device, without the memory here.
  void UploadDirectly(const Engine::NativeArray<T>& data, int32_t dataStart, int32_t bufferStart,
                      int32_t length) const {
    _buffer->WriteBytes(std::as_bytes(data.Slice(dataStart, length)), static_cast<size_t>(bufferStart) * sizeof(T));
  }
  void UploadDirectly(Engine::CommandBuffer& commands, const Engine::NativeArray<T>& data, int32_t dataStart,
                      int32_t bufferStart, int32_t length) const {
    commands.WriteBytes(
        _buffer, std::as_bytes(data.Slice(dataStart, length)), static_cast<size_t>(bufferStart) * sizeof(T));
  }

  void Bind(const std::shared_ptr<Engine::Material>& material, int32_t id) const { material->SetBuffer(id, _buffer); }
  /// All kernels of a shader share its buffers.
  void Bind(const std::shared_ptr<Engine::ComputeShader>& shader, int32_t, int32_t id) const {
    shader->Properties().SetBuffer(id, {_buffer});
  }
  void Bind(Engine::CommandBuffer& commands, int32_t id) const { commands.SetGlobalBuffer(id, _buffer); }
  void Bind(Engine::CommandBuffer& commands, const std::shared_ptr<Engine::ComputeShader>& shader, int32_t kernel,
            int32_t id) const {
    commands.SetComputeBuffer(shader, kernel, id, _buffer);
  }

  void ReadBack() const { _buffer->ReadBytes(std::as_writable_bytes(_values.Span())); }
  /// Reads the values once the recorded commands before this one have run, and then calls `done`.
  void ReadBack(Engine::CommandBuffer& commands, Engine::Action<> done) const {
    commands.Draw([buffer = _buffer, values = _values, done = std::move(done)] {
      buffer->ReadBytes(std::as_writable_bytes(values.Span()));
      if (done) done();
    });
  }
  void ClearMemory() const { _values.Clear(); }

 private:
  Engine::NativeArray<T> _values;
  GpuBufferPtr _buffer;
};

/// A value that is looked up at its first use, and written through when it changes.
template <class T>
class Accessor {
 public:
  using Getter = Engine::Delegate<T(const Engine::Text& key, const T& standard)>;
  using Setter = Engine::Action<const Engine::Text&, const T&>;

  Accessor(Engine::Text key, T value, Getter getter, Setter setter)
      : _key(std::move(key)), _value(std::move(value)), _setter(std::move(setter)), _getter(std::move(getter)) {}

  void Initialize() {
    if (_initialized) return;
    _value = _getter(_key, _value);
    _initialized = true;  // after a getter that fails, the next use asks again
  }
  const T& Value() {
    Initialize();
    return _value;
  }
  void SetValue(T value) {
    Initialize();
    if (value == _value) return;
    _value = std::move(value);
    _setter(_key, _value);
  }

 private:
  Engine::Text _key;
  bool _initialized = false;
  T _value;
  Setter _setter;
  Getter _getter;
};

}  // namespace Vesko
