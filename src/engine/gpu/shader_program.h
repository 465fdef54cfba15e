#pragma once

#include "engine/gpu/shader_code.h"

namespace Engine::Gpu {

class ShaderSource;
struct PassState;

/// What the engine says of each draw: "_ToWorld" and its inverse "_ToLocal", "_View", "_Projection", "_ViewProjection",
/// "_CameraPosition", "_Time"...
struct DrawValues {
  Matrix4x4 toWorld = Matrix4x4::Identity();
  const PropertyBlock* own = nullptr;  // of the renderer, before the material's
  bool isFullSize = false;             // no texture is shown smaller than it is, see `FullSize`
};

/// A linked program, and where its values come from. They are listed once, after linking; no shader needs code of ours.
class ShaderProgram {
 public:
  /// Throws an `InvalidOperationException` with the compiler's message.
  ShaderProgram(std::string_view name, const ShaderCode& code);
  ~ShaderProgram();

  /// Makes it the current one and sets all that it reads: of the draw, then of the material, then the globals, and last
  /// the shader's defaults.
  void Use(const DrawValues& draw, const PropertyBlock* material, const ShaderSource& source) const;

 private:
  struct Uniform {
    GLint location;
    GLenum type;
    GLint count;
    int32_t id;
    mutable std::vector<float> sent;  // what the program has, since most values stay from draw to draw
  };
  struct Texture {
    GLenum type;
    GLuint unit;
    int32_t id;
    bool isImage;
  };
  struct Block {
    GLuint binding;
    int32_t id;
    GLenum kind;  // GL_UNIFORM_BUFFER or GL_SHADER_STORAGE_BUFFER
  };
  void ListUniforms();
  void ListTextures(const std::string& name, GLenum type, GLint count);
  void ListBlocks(GLenum interface, GLenum kind);

  GLuint _name = 0;
  std::vector<Uniform> _uniforms;
  std::vector<Texture> _textures;
  std::vector<Block> _blocks;
  GLint _toWorld = -1;
};

void Apply(const PassState& state);
void SetDepthBias(float bias, float slopeBias);  ///< Added to that of every pass.

}  // namespace Engine::Gpu
