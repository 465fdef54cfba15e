#pragma once

#include "engine/core/ref.h"

namespace Engine {

namespace Gpu {
class ShaderProgram;
class ShaderSource;
}  // namespace Gpu

/// How surfaces are drawn. A shader is a text file of passes in GLSL, found by its name:
///
///     shader   "Sprites/Default"
///     keywords TINTED
///     property _MainTex texture white
///     pass colour cull=off depth-write=off blend=alpha
///       vertex   ...GLSL...
///       fragment ...GLSL...
///
/// docs/drawing.md describes the format. Each set of switched-on keywords makes a variant, compiled at its first use.
class Shader : public Object {
  REFLECT()
 public:
  /// None, and a console line, when there is no such shader in the package or in a loaded bundle.
  static std::shared_ptr<Shader> Find(std::string_view name);
  /// Makes a shader known by its name, without a file. It is read when somebody asks for it.
  HIDDEN static void Provide(std::string_view text);
  /// `FormatException` with the line for a text that is no shader.
  HIDDEN static std::shared_ptr<Shader> Parse(std::string_view text);
  ~Shader() override;

  PROPERTY bool IsSupported() const;
  PROPERTY int32_t PassCount() const;
  int32_t FindPass(std::string_view name) const;  ///< -1 when there is none.

  /// The number that stands for a property's name, from 0 on, the same for the whole run.
  static int32_t PropertyId(std::string_view name);
  static Text PropertyName(int32_t id);  ///< `ArgumentOutOfRangeException` when no name has that id.

  HIDDEN const Gpu::ShaderSource& Source() const { return *_source; }

 private:
  explicit Shader(std::unique_ptr<Gpu::ShaderSource> source);
  std::unique_ptr<Gpu::ShaderSource> _source;
};

}  // namespace Engine
