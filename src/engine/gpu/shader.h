#pragma once

#include <span>
#include <vector>

#include "engine/core/ref.h"

namespace Engine {

namespace Gpu {
class ShaderProgram;
class ShaderSource;
}  // namespace Gpu

/// Says how surfaces are drawn. A shader is a text file with passes in GLSL, and is found by its name:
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
  /// Finds a shader in the package or in a loaded bundle. When there is none, it gives none and writes a console line.
  static std::shared_ptr<Shader> Find(std::string_view name);
  /// Makes a shader known by its name, without a file. It is read when somebody asks for it.
  HIDDEN static void Provide(std::string_view text);
  /// Reads a shader. When the text isn't one, it throws a `FormatException` that names the line.
  HIDDEN static std::shared_ptr<Shader> Parse(std::string_view text);
  ~Shader() override;

  PROPERTY bool IsSupported() const;
  PROPERTY int32_t PassCount() const;
  int32_t FindPass(std::string_view name) const;  ///< The index of the pass with this name, or -1.

  /// The number that stands for a property's name during this run. Numbers begin with 0.
  static int32_t PropertyId(std::string_view name);
  static Text PropertyName(int32_t id);  ///< Throws `ArgumentOutOfRangeException` when no name has that id.

  /// The passes that have one of these tags, in the order of the tags, for the pipeline that draws. "SRPDefaultUnlit"
  /// stands for passes without a tag.
  HIDDEN std::vector<int32_t> PassesWithTags(std::span<const Text> tags) const;
  HIDDEN const Gpu::ShaderSource& Source() const { return *_source; }

 private:
  explicit Shader(std::unique_ptr<Gpu::ShaderSource> source);
  std::unique_ptr<Gpu::ShaderSource> _source;
};

}  // namespace Engine
