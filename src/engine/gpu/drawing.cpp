/*
 * Turns a view, a material and a mesh into draw calls. The view is kept as GL has it and sent to
 * the shaders in the form of the bound target, so it is converted anew when the target changes.
 * Drawing with a material goes through `UsePass`, which picks the program, merges the pass's state
 * with the material's and with the depth state set here, and readies the target. Only after it
 * returned a program may a mesh or the fullscreen triangle be drawn. The current view and the
 * depth override are shared by all callers and hold until somebody replaces them.
 */
#include "engine/gpu/drawing.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/gpu/graphics.h"
#include "engine/gpu/mesh_storage.h"
#include "engine/gpu/shader_source.h"

namespace Engine::Gpu {
namespace {

constexpr std::string_view kCopy = R"(
shader "Engine/Copy"
pass copy cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = texture(_MainTex, uv); }
)";

// Passes the value on as plain floats, 16 for a matrix and 4 for a `Vector4`, so T may consist of
// nothing but floats.
template <class T>
void SetGlobal(std::string_view name, const T& value) {
  Globals().SetRaw(Shader::PropertyId(name), {reinterpret_cast<const float*>(&value), sizeof(T) / sizeof(float)});
}

}  // namespace

namespace {
View seen;
}  // namespace
const View& CurrentView() { return seen; }

Matrix4x4 OnDevice(const Matrix4x4& projection, bool intoTexture) {
  if (!IsTopLeft()) return projection;
  // Depth goes from 1 at the near plane to 0 at the far one. Textures are drawn upside down, so that they begin with their
  // lowest row there, too.
  Matrix4x4 turned = Matrix4x4::Scale({1, intoTexture ? -1.f : 1.f, -0.5f});
  // Is multiplied by w, so the shift by a half is still right after the division by w.
  turned.m23 = 0.5f;
  return turned * projection;
}

// Starts from the kept GL projection each time, never from a converted one, or the flip would be
// applied twice.
void RenewView() {
  const bool intoTexture = !BoundTarget().isScreen;
  const Matrix4x4 projection = OnDevice(seen.projection, intoTexture);
  SetGlobal("_View", seen.view);
  SetGlobal("_Projection", projection);
  SetGlobal("_ViewProjection", projection * seen.view);
  if (IsTopLeft()) SetGlobal("_TargetSide", intoTexture ? -1.f : 1.f);
}

void SetView(const Matrix4x4& view, const Matrix4x4& projection) {
  seen = {view, projection};
  RenewView();
  // The inverse leads from the camera to the world, so its last column is where the camera stands.
  const Matrix4x4 camera = view.Inverse();
  SetGlobal("_CameraPosition", Vector4{camera.m03, camera.m13, camera.m23, 1});
}

namespace {
std::optional<DepthState> depthState;
}  // namespace
// Callers put the returned state back when they are done, as `DrawBehind` does, so that nested
// overrides work.
std::optional<DepthState> SetDepthState(std::optional<DepthState> state) { return std::exchange(depthState, state); }

void Submit() {
  if (!IsStarted()) return;
  glFlush();
  Trace("submit");
}

void SetGlobals(std::string_view name, std::span<const Vector4> values) {
  Globals().SetRaw(Shader::PropertyId(name), {reinterpret_cast<const float*>(values.data()), values.size() * 4});
}

void SetCamera(std::shared_ptr<RenderTexture> texture, const Rect& pixels) {
  SetCameraTarget({std::move(texture), pixels});
}
void DrawInto(const std::shared_ptr<RenderTexture>& target, const Rect& pixels) {
  // The target comes first, because binding one resets the viewport and ends the clip.
  RenderTexture::SetActive(target);
  SetViewport(pixels);
  SetClip(pixels);
}
void DrawBehind(const std::shared_ptr<Material>& material) {
  if (!material) return;
  // Nothing was drawn where the depth is still that of the clearing.
  const auto around = SetDepthState(DepthState{.writes = false, .test = DepthTest::Equal});
  if (UsePass(*material, 0, {})) {
    const float farthest = IsTopLeft() ? 0 : 1;  // depth is reversed there
    // Squeezes all depths of the triangle into the cleared value, whatever the vertex shader
    // yields, so that the test for equality passes just where nothing was drawn.
    glDepthRangef(farthest, farthest);
    DrawFullscreen();
    glDepthRangef(0, 1);
  }
  // Is done even when the pass couldn't be used, or all later drawing would keep the test for
  // equality.
  SetDepthState(around);
}
void DrawOver(const std::shared_ptr<Material>& material) {
  if (material && UsePass(*material, 0, {})) DrawFullscreen();
}

namespace {

/// How a pass with "state=material" draws. The material says it by numbers: "_SrcBlend" and "_DstBlend" are 5 for the
/// source's alpha, 10 for one minus that, 1 for one and 0 for zero; "_ZWrite" and "_DoubleSided" are 0 or 1.
PassState StateOfMaterial(const PassState& pass, const Material& material) {
  if (!pass.isMaterials) return pass;
  static const int32_t kSource = Shader::PropertyId("_SrcBlend"), kTarget = Shader::PropertyId("_DstBlend"),
                       kDepth = Shader::PropertyId("_ZWrite"), kBothSides = Shader::PropertyId("_DoubleSided");
  // Any other number counts as zero. So 5 and 10 give ordinary transparency, while an unknown
  // "_DstBlend" turns blending off.
  auto factor = [&](int32_t id) -> GLenum {
    switch (material.GetInt(id)) {
      case 1: return GL_ONE;
      case 5: return GL_SRC_ALPHA;
      case 10: return GL_ONE_MINUS_SRC_ALPHA;
      default: return GL_ZERO;
    }
  };
  PassState state = pass;
  state.blendTarget = factor(kTarget);
  state.blendSource = state.blendTarget == GL_ZERO ? 0 : factor(kSource);  // what covers all needs no blending
  state.writesDepth = material.GetInt(kDepth) != 0;
  // Zero keeps the pass's own culling instead of forcing one.
  if (material.GetInt(kBothSides) != 0) state.cull = 0;
  return state;
}

// Is indexed by the enumeration's value, so both must keep the same order and length. The first
// entry, 0, stands for no test.
constexpr GLenum kDepthTests[] = {0, GL_LESS, GL_LEQUAL, GL_EQUAL, GL_GREATER, GL_GEQUAL, GL_NEVER};  // as `DepthTest`

PassState StateOf(const PassState& pass, const Material& material) {
  PassState state = StateOfMaterial(pass, material);
  // Comes after the material's values and therefore wins over them, too. Blending and culling stay
  // as they were.
  if (depthState) {
    state.writesDepth = depthState->writes;
    state.depthTest = kDepthTests[static_cast<size_t>(depthState->test)];
  }
  return state;
}

}  // namespace

// All reasons to return null are checked before anything is bound, so a refused pass leaves the
// device's state alone.
const ShaderProgram* UsePass(const Material& material, int32_t pass, const DrawValues& values) {
  if (!material.GetShader()) return nullptr;
  const ShaderSource& source = material.GetShader()->Source().Drawn();
  if (pass < 0 || static_cast<size_t>(pass) >= source.passes.size()) return nullptr;
  const ShaderSource::Pass& wanted = source.passes[static_cast<size_t>(pass)];
  if (!wanted.IsWanted()) return nullptr;
  const ShaderProgram* program = source.VariantOf(static_cast<size_t>(pass), material.EnabledKeywords());
  if (!program) return nullptr;
  program->Use(values, &material.Properties(), source);
  const PassState state = StateOf(wanted.state, material);
  // This comes late, because what the pass reads may have been drawn or copied meanwhile.
  BeginDrawing(state.writesDepth || (state.depthTest != 0 && state.depthTest != GL_LEQUAL));
  Apply(state);
  if (IsTracing()) Trace(fmt::format("{} {} {}", source.name, wanted.name, material.Name()));
  return program;
}

void DrawMesh(const Mesh& mesh, const Matrix4x4& toWorld, const Material& material, int32_t subMesh, int32_t pass,
              const PropertyBlock* own) {
  // The index is checked before `UsePass`, so that a wrong one changes no state.
  if (subMesh < 0 || subMesh >= mesh.SubMeshCount() || !UsePass(material, pass, {toWorld, own})) return;
  mesh.Storage().Draw(mesh.GetSubMesh(subMesh));
}

// Splits the places into runs of at most 256 that are all mirrored or all not. 600 unmirrored
// places make draws of 256, 256 and 88, with "_FirstCopy" at 0, 256 and 512. Places that alternate
// between the two cost a draw each, so sorting them helps.
void DrawCopies(const Mesh& mesh, std::span<const Matrix4x4> places, const Material& material, int32_t subMesh,
                int32_t pass) {
  if (subMesh < 0 || subMesh >= mesh.SubMeshCount()) return;
  constexpr size_t kMost = 256;  // as in the shaders' header
  static const auto& buffer = *new auto(std::make_shared<GpuBuffer>(kMost, sizeof(Matrix4x4), BufferUse::Constants));
  static const int32_t kCopies = Shader::PropertyId("_Copies"), kFirst = Shader::PropertyId("_FirstCopy");
  Graphics::SetGlobalConstants(kCopies, buffer, 0, 0);
  // Must be on before `UsePass` chooses the variant.
  Graphics::SetKeyword(kInstanced, true);
  // A negative determinant, as from a scale of (-1, 1, 1), turns the triangles' winding around.
  auto isMirrored = [](const Matrix4x4& place) { return place.Determinant() < 0; };
  for (size_t first = 0, count = 0; first < places.size(); first += count) {
    const auto rest = places.subspan(first, std::min(kMost, places.size() - first));
    // All copies of one draw have their front on the same side.
    const auto end = std::ranges::find(rest, !isMirrored(rest.front()), isMirrored);
    count = static_cast<size_t>(end - rest.begin());
    const auto batch = rest.first(count);
    buffer->WriteBytes(std::as_bytes(batch));
    Graphics::SetGlobalInt(kFirst, static_cast<int32_t>(first));
    // The first place stands for the whole run, as its determinant has the same sign. On failure
    // the loop is left by `break`, not `return`, so that the keyword is still switched off below.
    if (!UsePass(material, pass, {batch.front()})) break;
    mesh.Storage().Draw(mesh.GetSubMesh(subMesh), static_cast<int32_t>(batch.size()));
  }
  Graphics::SetKeyword(kInstanced, false);
}

// No buffer feeds the three vertices, so the vertex shader has to make the corners itself. The
// empty vertex array is made at the first call, which therefore needs a current context.
void DrawFullscreen() {
  static const GLuint array = [] {
    GLuint name = 0;
    glGenVertexArrays(1, &name);
    return name;
  }();
  glBindVertexArray(array);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

const Material& CopyMaterial() {
  // Is never deleted, so the reference stays valid until the program ends.
  static const Material& copy = *new Material(Shader::Parse(kCopy));
  return copy;
}

}  // namespace Engine::Gpu
