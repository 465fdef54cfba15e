#pragma once

#include "engine/gpu/gpu_buffer.h"
#include "engine/gpu/texture.h"
#include "engine/math/vector.h"

namespace Engine {

namespace Gpu {
class PropertyBlock;
class ShaderSource;
}  // namespace Gpu

/// A program that the graphics device runs without drawing. Its text file has kernels in place of a shader's passes.
class ComputeShader : public Object {
  REFLECT()
 public:
  static std::shared_ptr<ComputeShader> Find(std::string_view name);
  /// Throws a `FormatException` that names the line.
  HIDDEN static std::shared_ptr<ComputeShader> Parse(std::string_view text);
  ~ComputeShader() override;

  int32_t FindKernel(std::string_view name) const;  ///< Throws `ArgumentException` when no kernel has the name.
  bool HasKernel(std::string_view name) const;
  HIDDEN const Gpu::ShaderSource& Source() const { return *_source; }
  HIDDEN Gpu::PropertyBlock& Properties() const { return *_properties; }  ///< The values that the kernels read.

 private:
  explicit ComputeShader(std::unique_ptr<Gpu::ShaderSource> source);
  std::unique_ptr<Gpu::ShaderSource> _source;
  std::unique_ptr<Gpu::PropertyBlock> _properties;
};

}  // namespace Engine
