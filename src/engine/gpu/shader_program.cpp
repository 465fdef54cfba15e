/*
 * Lists what a linked program reads and gives it those values before each draw. The constructor
 * links first and then fills three lists, which Use walks: it looks each id up in the draw's own
 * values, the material and the globals, and falls back on defaults. Use remembers what each
 * uniform was last given so that it can skip equal values. Apply turns a pass's state into GL
 * state and adds the depth bias that SetDepthBias keeps for the whole file.
 */
#include "engine/gpu/shader_program.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include <fmt/format.h>

#include "engine/gpu/changes.h"
#include "engine/gpu/gpu_info.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/shader_source.h"

namespace Engine::Gpu {
namespace {

// No lanes means that the type isn't plain numbers: Set then sends nothing, and ListUniforms hands
// the uniform to ListTextures.
struct Shape {
  int32_t lanes;    // floats of each column
  int32_t columns;  // more than one for matrices
  bool isInteger;
};
Shape ShapeOf(GLenum type) {
  switch (type) {
    case GL_FLOAT: return {1, 1, false};
    case GL_FLOAT_VEC2: return {2, 1, false};
    case GL_FLOAT_VEC3: return {3, 1, false};
    case GL_FLOAT_VEC4: return {4, 1, false};
    case GL_FLOAT_MAT2: return {2, 2, false};
    // GL names a matrix by columns and then rows, so 2x3 is two columns of three floats: {3, 2}.
    case GL_FLOAT_MAT2x3: return {3, 2, false};
    case GL_FLOAT_MAT2x4: return {4, 2, false};
    case GL_FLOAT_MAT3x2: return {2, 3, false};
    case GL_FLOAT_MAT3: return {3, 3, false};
    case GL_FLOAT_MAT3x4: return {4, 3, false};
    case GL_FLOAT_MAT4x2: return {2, 4, false};
    case GL_FLOAT_MAT4x3: return {3, 4, false};
    case GL_FLOAT_MAT4: return {4, 4, false};
    case GL_BOOL:
    case GL_INT:
    case GL_UNSIGNED_INT: return {1, 1, true};
    case GL_BOOL_VEC2:
    case GL_INT_VEC2:
    case GL_UNSIGNED_INT_VEC2: return {2, 1, true};
    case GL_BOOL_VEC3:
    case GL_INT_VEC3:
    case GL_UNSIGNED_INT_VEC3: return {3, 1, true};
    case GL_BOOL_VEC4:
    case GL_INT_VEC4:
    case GL_UNSIGNED_INT_VEC4: return {4, 1, true};
    default: return {0, 0, false};
  }
}

bool IsImage(GLenum type) { return type >= GL_IMAGE_1D && type <= GL_UNSIGNED_INT_IMAGE_2D_MULTISAMPLE_ARRAY; }

/// Each value, and each column of a matrix, lies in its own row of four floats. They come out one behind another, as GL takes
/// them. A vector may hold all of a small matrix.
std::vector<float> Pack(std::span<const float> rows, const Shape& shape, GLint count) {
  const auto lanes = static_cast<size_t>(shape.lanes);
  const auto columns = static_cast<size_t>(shape.columns) * static_cast<size_t>(count);
  // Starts as zeros, so whatever short input leaves out is sent as zero: an array of two vec4 that
  // is given six floats ends with two zeros.
  std::vector<float> packed(lanes * columns);
  // A mat2 has four floats. Given exactly four, its columns start at 0 and 2; given eight, they
  // start at 0 and 4. Arrays of single floats step by four too, so their elements come from 0, 4,
  // 8...
  const size_t row = shape.columns > 1 && rows.size() == packed.size() ? lanes : 4;
  for (size_t column = 0; column < columns && column * row < rows.size(); ++column) {
    const auto values = rows.subspan(column * row);
    std::copy_n(values.begin(), std::min(lanes, values.size()), &packed[column * lanes]);
  }
  return packed;
}

// The setters write into the current program, so Use has to call glUseProgram before it gets here.
void Set(GLint location, GLenum type, GLint count, std::span<const float> rows) {
  const Shape shape = ShapeOf(type);
  if (shape.lanes == 0) return;
  const std::vector<float> values = Pack(rows, shape, count);
  if (shape.columns > 1) {
    // Columns pick the line and lanes the place in it, both less two: GL_FLOAT_MAT3x2 has three
    // columns of two lanes and gets setters[1][0].
    const decltype(glUniformMatrix4fv) setters[3][3] = {
        {glUniformMatrix2fv, glUniformMatrix2x3fv, glUniformMatrix2x4fv},
        {glUniformMatrix3x2fv, glUniformMatrix3fv, glUniformMatrix3x4fv},
        {glUniformMatrix4x2fv, glUniformMatrix4x3fv, glUniformMatrix4fv}};
    return setters[shape.columns - 2][shape.lanes - 2](location, count, GL_FALSE, values.data());
  }
  if (!shape.isInteger) {
    switch (shape.lanes) {
      case 1: return glUniform1fv(location, count, values.data());
      case 2: return glUniform2fv(location, count, values.data());
      case 3: return glUniform3fv(location, count, values.data());
      default: return glUniform4fv(location, count, values.data());
    }
  }
  // A single integer is a number that somebody set; in a vector the integers' own bits were packed.
  std::vector<GLint> integers(values.size());
  for (size_t i = 0; i < values.size(); ++i) {
    integers[i] = shape.lanes == 1 ? static_cast<GLint>(values[i]) : std::bit_cast<GLint>(values[i]);
  }
  const bool isUnsigned = type == GL_UNSIGNED_INT || (type >= GL_UNSIGNED_INT_VEC2 && type <= GL_UNSIGNED_INT_VEC4);
  const auto* bits = reinterpret_cast<const GLuint*>(integers.data());
  switch (shape.lanes) {
    case 1: return isUnsigned ? glUniform1uiv(location, count, bits) : glUniform1iv(location, count, integers.data());
    case 2: return isUnsigned ? glUniform2uiv(location, count, bits) : glUniform2iv(location, count, integers.data());
    case 3: return isUnsigned ? glUniform3uiv(location, count, bits) : glUniform3iv(location, count, integers.data());
    default: return isUnsigned ? glUniform4uiv(location, count, bits) : glUniform4iv(location, count, integers.data());
  }
}

/// For what nobody set: textures unmoved, colours white, the rest zero.
std::span<const float> DefaultOf(int32_t id) {
  static constexpr float kUnmoved[] = {1, 1, 0, 0}, kWhite[] = {1, 1, 1, 1}, kZero[16] = {};
  static const int32_t kColor = Shader::PropertyId("_Color"), kMainPlace = Shader::PropertyId("_MainTex_ST");
  return id == kColor ? std::span<const float>(kWhite) : id == kMainPlace ? std::span<const float>(kUnmoved) : kZero;
}

/// Bound where a buffer is missing or gone, so that a shader reads zeros and not somebody else's memory.
GLuint EmptyBuffer() {
  // Made at the first need and kept from then on: 16384 floats are 65536 bytes, while a block of
  // 256 mat4 takes 16384 bytes.
  static const GLuint empty = MakeBuffer(std::as_bytes(std::span<const float>(std::vector<float>(16384))));
  return empty;
}

}  // namespace

ShaderProgram::ShaderProgram(std::string_view name, const ShaderCode& code) : _name(code.Link(name)) {
  ListUniforms();
  ListBlocks(GL_UNIFORM_BLOCK, GL_UNIFORM_BUFFER);
  ListBlocks(GL_SHADER_STORAGE_BLOCK, GL_SHADER_STORAGE_BUFFER);
}

ShaderProgram::~ShaderProgram() { glDeleteProgram(_name); }

void ShaderProgram::ListUniforms() {
  GLint count = 0;
  glGetProgramiv(_name, GL_ACTIVE_UNIFORMS, &count);
  for (GLint i = 0; i < count; ++i) {
    GLchar text[256];
    GLsizei length = 0;
    GLint size = 0;
    GLenum type = 0;
    glGetActiveUniform(_name, static_cast<GLuint>(i), sizeof(text), &length, &size, &type, text);
    const GLint location = glGetUniformLocation(_name, text);
    if (location < 0) continue;  // in a block
    std::string_view name(text, static_cast<size_t>(length));
    // GL reports an array as its first element, "_Leaves[0]", while the property's id is made from
    // the bare name.
    if (name.ends_with("[0]")) name.remove_suffix(3);
    if (name == "_ToWorld") _toWorld = location;
    else if (ShapeOf(type).lanes > 0) _uniforms.push_back({location, type, size, Shader::PropertyId(name), {}});
    else ListTextures(std::string(name), type, size);
  }
}

/// Each one of an array has its own name: "_Leaves", "_Leaves[1]", "_Leaves[2]"...
void ShaderProgram::ListTextures(const std::string& name, GLenum type, GLint count) {
  const bool isImage = IsImage(type);
  for (GLint i = 0; i < count; ++i) {
    const std::string itsName = i == 0 ? name : fmt::format("{}[{}]", name, i);
    const GLint location = glGetUniformLocation(_name, itsName.c_str());
    // Images and other textures count their units separately. With two samplers and one image
    // listed, the next sampler gets unit 2 and the next image unit 1.
    auto place = static_cast<GLint>(std::ranges::count(_textures, isImage, &Texture::isImage));
    // In OpenGL ES, only the shader itself can say where its images and storage buffers are bound.
    if (isImage && GpuInfo::Get().IsEs()) glGetUniformiv(_name, location, &place);
    else glProgramUniform1i(_name, location, place);
    _textures.push_back({type, static_cast<GLuint>(place), Shader::PropertyId(itsName), isImage});
  }
}

void ShaderProgram::ListBlocks(GLenum interface, GLenum kind) {
  GLint count = 0;
  glGetProgramInterfaceiv(_name, interface, GL_ACTIVE_RESOURCES, &count);
  for (GLuint i = 0; i < static_cast<GLuint>(count); ++i) {
    GLchar text[256];
    GLsizei length = 0;
    glGetProgramResourceName(_name, interface, i, sizeof(text), &length, text);
    // The block's index serves as its binding. Uniform and storage buffers have separate binding
    // points, so both kinds can start at 0.
    auto binding = static_cast<GLint>(i);
    constexpr GLenum kBinding = GL_BUFFER_BINDING;
    if (kind == GL_UNIFORM_BUFFER) glUniformBlockBinding(_name, i, i);
    else if (GpuInfo::Get().IsEs()) glGetProgramResourceiv(_name, interface, i, 1, &kBinding, 1, nullptr, &binding);
    else glShaderStorageBlockBinding(_name, i, i);
    _blocks.push_back({static_cast<GLuint>(binding), Shader::PropertyId({text, static_cast<size_t>(length)}), kind});
  }
}

void ShaderProgram::Use(const DrawValues& draw, const PropertyBlock* material, const ShaderSource& source) const {
  MarkChanged();
  glUseProgram(_name);
  if (_toWorld >= 0) glUniformMatrix4fv(_toWorld, 1, GL_FALSE, draw.toWorld.Data());
  // The world is left-handed, so front faces turn clockwise as the camera sees them. They don't where the object is
  // mirrored, nor where everything is drawn upside down.
  const bool isMirrored = draw.toWorld.Determinant() < 0, isTurned = IsTopLeft() && !BoundTarget().isScreen;
  // Each of the three turns the winding once, and two cancel out: clockwise with none,
  // counterclockwise for a mirrored object, clockwise again for a mirrored object on a turned
  // target.
  glFrontFace((Graphics::InvertFaces() != isTurned) != isMirrored ? GL_CCW : GL_CW);
  // The first block that has a value wins. The draw's and the material's may be null; the globals'
  // never is.
  const PropertyBlock* const blocks[] = {draw.own, material, &Globals()};
  auto find = [&](auto look) {
    for (const PropertyBlock* block : blocks) {
      if (auto* found = block ? look(*block) : nullptr) return found;
    }
    return decltype(look(*blocks[2]))(nullptr);
  };

  for (const Uniform& uniform : _uniforms) {
    const auto* value = find([&](const PropertyBlock& block) { return block.FindRaw(uniform.id); });
    const ShaderSource::Property* property = value ? nullptr : source.FindProperty(uniform.id);
    const std::span<const float> rows =
        value      ? std::span<const float>(*value)
        : property ? std::span<const float>(property->value)
                   : DefaultOf(uniform.id);
    // GL keeps uniforms with their program, so equal values need not be sent again. At first
    // `sent` is empty and nothing matches. Code that sets these uniforms elsewhere must update
    // `sent` too, or a needed value is skipped here.
    const bool isSent = rows.size() == uniform.sent.size() && !rows.empty() &&
                        std::memcmp(rows.data(), uniform.sent.data(), rows.size_bytes()) == 0;
    if (isSent) continue;
    uniform.sent.assign(rows.begin(), rows.end());
    Set(uniform.location, uniform.type, uniform.count, rows);
  }
  for (const Texture& texture : _textures) {
    const auto* found = find([&](const PropertyBlock& block) { return block.FindTexture(texture.id); });
    const bool isThere = found && *found && !(*found)->IsDestroyed();
    const ShaderSource::Property* property = source.FindProperty(texture.id);
    // Only the word "black" gives black. Other words, and textures that the shader doesn't
    // declare, give white, which leaves a colour multiplied by it as it is.
    const bool isBlack = !isThere && property && property->texture == "black";
    Engine::Texture& shown = isThere ? **found : isBlack ? *Engine::Texture::Black() : *Engine::Texture::White();
    TextureStorage& storage = shown.Storage().Readable();
    if (texture.isImage) {
      // The image is bound for writing as well, so it counts as written before the shader has run,
      // even if the shader only reads it.
      storage.Written();
      glBindImageTexture(texture.unit, storage.name, 0, GL_FALSE, 0, GL_READ_WRITE, InfoOf(shown.Format()).internal);
    } else {
      glActiveTexture(GL_TEXTURE0 + texture.unit);
      glBindTexture(storage.target, storage.name);
      storage.ShowMipmaps(!draw.isFullSize);
    }
  }
  for (const Block& block : _blocks) {
    const auto* found = find([&](const PropertyBlock& values) { return values.FindBuffer(block.id); });
    const auto buffer = found ? found->buffer.lock() : nullptr;
    // A size of 0 stands for the whole buffer; otherwise the shader gets `size` bytes from
    // `offset` on.
    if (!buffer || !buffer->IsValid()) glBindBufferBase(block.kind, block.binding, EmptyBuffer());
    else if (found->size == 0) glBindBufferBase(block.kind, block.binding, buffer->Name());
    else glBindBufferRange(block.kind, block.binding, buffer->Name(), found->offset, found->size);
  }
}

namespace {
// Shared by all passes: SetDepthBias only stores it, and it takes effect with the next Apply.
struct {
  float bias = 0, slope = 0;
} depthBias;
}  // namespace
void SetDepthBias(float bias, float slopeBias) { depthBias = {bias, slopeBias}; }

void Apply(const PassState& state) {
  auto toggle = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
  toggle(GL_CULL_FACE, state.cull != 0);
  if (state.cull != 0) glCullFace(state.cull);
  // Where nothing is hidden yet, comparing depths would only cost time: a tenth of what a sprite's pixel does.
  TextureStorage* const depths = BoundTarget().depth;
  // A test for less or equal passes everywhere while the depths hide nothing. This is asked before
  // the pass is noted as writing depth, so it tells of what was drawn earlier.
  const bool hidesNothing = state.depthTest == 0 || (state.depthTest == GL_LEQUAL && depths && depths->HidesNothing());
  // GL writes no depth while the test is off. A pass that writes depth without comparing therefore
  // keeps it on, with GL_ALWAYS.
  toggle(GL_DEPTH_TEST, state.writesDepth || !hidesNothing);
  if (depths && state.writesDepth) depths->Written();
  GLenum test = state.depthTest == 0 ? GL_ALWAYS : state.depthTest;
  if (IsTopLeft()) {  // depth is reversed there
    test = test == GL_LEQUAL    ? GL_GEQUAL
           : test == GL_LESS    ? GL_GREATER
           : test == GL_GEQUAL  ? GL_LEQUAL
           : test == GL_GREATER ? GL_LESS
                                : test;
  }
  glDepthFunc(test);
  glDepthMask(state.writesDepth);
  const GLboolean colour = state.writesColour;
  glColorMask(colour, colour, colour, colour);
  toggle(GL_BLEND, state.blendSource != 0);
  if (state.blendSource != 0) {
    // Alpha takes the source whole. With "alpha", 0.5 over an opaque target gives 0.5 * 1 + 1 *
    // 0.5 = 1, so the target stays opaque; source alpha as the factor would give 0.75.
    glBlendFuncSeparate(state.blendSource, state.blendTarget, GL_ONE, state.blendTarget);
    glBlendEquation(state.blendEquation);
  }
  const float factor = state.offsetFactor + depthBias.slope, units = state.offsetUnits + depthBias.bias;
  toggle(GL_POLYGON_OFFSET_FILL, factor != 0 || units != 0);
  // Reversed depth turns the sign, so that a positive offset still pushes away from the camera.
  const float side = IsTopLeft() ? -1.f : 1.f;
  glPolygonOffset(factor * side, units * side);
}

}  // namespace Engine::Gpu
