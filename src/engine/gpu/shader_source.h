#pragma once

#include <map>

#include "engine/gpu/shader.h"
#include "engine/gpu/shader_code.h"

namespace Engine::Gpu {

class ShaderProgram;

/// The keyword that is on for every shader while many copies of a mesh are drawn at once.
inline constexpr std::string_view kInstanced = "INSTANCED";

/// How a pass draws, apart from its programs.
struct PassState {
  GLenum cull = GL_BACK;         // 0: both sides
  GLenum depthTest = GL_LEQUAL;  // 0: none
  bool writesDepth = true;
  bool writesColour = true;
  GLenum blendSource = 0;  // 0: none
  GLenum blendTarget = 0;
  GLenum blendEquation = GL_FUNC_ADD;
  float offsetFactor = 0, offsetUnits = 0;
  bool isMaterials = false;  // the material's properties decide on blending, depth and sides, see `StateOf`
};

/// A shader's text, taken apart. Directives stand at the line's begin, stages are indented by two blanks and GLSL by
/// four:
///
///     shader   "Sprites/Default"
///     keywords TINTED
///     include  "Sprites/Common"            # puts that shader's common text before this one's
///     property _MainTex texture white
///     property _Color color 1 1 1 1
///     queue    transparent                 # or opaque, background, overlay, or a number
///     pipeline Kit                         # for the passes below
///     pass colour tag=Forward cull=off depth-test=always depth-write=off blend=alpha
///       vertex                             # left out: the engine's own; "fullscreen" covers the target
///         void main() {...}
///       geometry                           # only where a pass makes new triangles of those of the mesh
///         ...
///       fragment
///         uniform sampler2D _MainTex;
///         ...
///
/// With `state=material` the material's numbers "_SrcBlend", "_DstBlend", "_ZWrite" and "_DoubleSided" say how the pass
/// blends, whether it writes depth, and whether both sides are drawn.
///
/// `common` is followed by text for all stages. It can ask whether VERTEX, GEOMETRY, FRAGMENT or COMPUTE is defined. A shader for
/// others to include has nothing else.
///
/// With `only=KEYWORD` a pass draws nothing until code has switched that keyword on for every shader.
///
/// A compute shader has `kernel NAME` with its GLSL in place of passes.
class ShaderSource {
 public:
  struct Property {
    enum class Kind { Float, Int, Color, Vector, Texture } kind;
    std::vector<float> value;
    std::string texture;  // "white" or "black"
  };
  struct Pass {
    std::string name, tag, pipeline, keyword;
    PassState state;
    std::string vertex, geometry, fragment;  // the geometry stage may be empty
    bool IsWanted() const;                   // by the pipeline that draws, and by its keyword
    bool IsPossible() const;                 // on this device
  };
  struct Kernel {
    std::string name, code;
  };

  static std::unique_ptr<ShaderSource> Parse(std::string_view text);

  /// The pass with its keywords switched on, compiled at the first use. Null, and a console line with the compiler's word,
  /// when it doesn't compile.
  ShaderProgram* VariantOf(size_t pass, const std::vector<Text>& materialKeywords) const;
  ShaderProgram* KernelAt(size_t kernel) const;
  /// Compiles the passes that show things, so that nobody waits for them once a thing appears.
  void Prepare(const std::vector<Text>& materialKeywords) const;
  const Property* FindProperty(int32_t id) const;

  /// Lets another shader's passes draw all that has this shader, until this is called with none. So a pipeline can draw
  /// common materials in its own way.
  void SetStandIn(std::shared_ptr<const Shader> standIn) const { _standIn = std::move(standIn); }
  /// The shader whose passes draw now.
  const ShaderSource& Drawn() const { return _standIn ? _standIn->Source() : *this; }

  /// Gives an included shader, or null.
  using Finder = std::function<const ShaderSource*(std::string_view name)>;
  /// What keeps it from being compiled on tablets, also with each of its keywords.
  std::vector<ShaderMistake> MistakesOnTablets(const Finder& find) const;

  std::string name;
  std::vector<std::string> keywords{std::string(kInstanced)};
  std::vector<std::string> includes;
  std::map<int32_t, Property> properties;
  int32_t queue = 2000;
  std::string common;
  std::vector<Pass> passes;
  std::vector<Kernel> kernels;

  ~ShaderSource();

 private:
  ShaderCode CodeOf(std::string_view variant, const Finder& find) const;  // what is common to all stages
  ShaderCode PassCode(size_t pass, std::string_view variant, const Finder& find) const;
  ShaderCode KernelCode(size_t kernel, const Finder& find) const;

  mutable std::map<std::pair<size_t, std::string>, std::unique_ptr<ShaderProgram>> _programs;
  mutable std::shared_ptr<const Shader> _standIn;
};

/// Keywords that are on for every shader.
std::vector<Text>& GlobalKeywords();

}  // namespace Engine::Gpu
