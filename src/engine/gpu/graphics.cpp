/*
 * Draws straight into the active target and holds the values that all shaders share. `Graphics`
 * hands global values and keywords to the `Gpu` layer, and its blits bind the target, put the
 * source into a property block for that one draw, and cover the target. `DrawNow` works on state
 * of its own: matrices, a stack of saved ones, and the material and pass from `SetPass`, which
 * must come before `Quad`. Where drawing here needs another view, the former one is put back
 * afterwards.
 */
#include "engine/gpu/graphics.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/gpu/changes.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/mesh_storage.h"
#include "engine/gpu/shader_source.h"

namespace Engine {
namespace {

const int32_t kMainTexture = Shader::PropertyId("_MainTex");

struct {
  Text pipeline = "";
  bool invertsFaces = false;
} settings;

// Treats a value as a row of floats, so it suits only types that consist of floats: four lanes for
// a colour, 16 for a matrix.
template <class T>
void SetLanes(int32_t id, const T& value) {
  Gpu::Globals().SetRaw(id, {reinterpret_cast<const float*>(&value), sizeof(T) / sizeof(float)});
}
template <class T>
T GetLanes(int32_t id) {
  T value{};
  if (const auto* set = Gpu::Globals().FindRaw(id)) {
    // The smaller size wins: a matrix read as a vector gives its first four lanes, and a value
    // that is too short leaves the remaining lanes as `T{}` has them.
    std::copy_n(set->begin(), std::min(set->size(), sizeof(T) / sizeof(float)), reinterpret_cast<float*>(&value));
  }
  return value;
}

/// A material's pass over the whole target, or over the quad that its own vertex stage expects.
void Cover(const Material& material, int32_t pass, const Gpu::PropertyBlock& own) {
  // Built at the first call and kept. With identity matrices its corners from -1 to 1 are the
  // edges of the target.
  static const auto quad = [] {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    mesh->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    return mesh;
  }();
  // Both kinds of vertex stage give the same picture under this view.
  const Matrix4x4 none = Matrix4x4::Identity();
  // The view is shared by everything that draws, so it is restored below even if the pass can't be
  // used.
  const Gpu::View around = Gpu::CurrentView();
  Gpu::SetView(none, none);
  if (Gpu::UsePass(material, pass, {none, &own})) quad->Storage().Draw(quad->GetSubMesh(0));
  Gpu::SetView(around.view, around.projection);
}

void BindTarget(const std::shared_ptr<RenderTexture>& target) { RenderTexture::SetActive(target); }

}  // namespace

void Graphics::Blit(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                    const std::shared_ptr<Material>& material, int32_t pass) {
  BindTarget(target);
  // The source goes into this block and not into the material, which may be in use elsewhere and
  // stays as it was.
  Gpu::PropertyBlock own;
  if (source) own.SetTexture(kMainTexture, source);
  if (material) {
    // A negative pass means the first one.
    Cover(*material, std::max(pass, 0), own);
  } else if (Gpu::UsePass(Gpu::CopyMaterial(), 0, {Matrix4x4::Identity(), &own})) {
    Gpu::DrawFullscreen();
    // Only a plain copy hands the source's `IsOfCamera` on to the target; with a material this
    // step is left out. `Storage` is read here, hence the check for a destroyed source.
    if (source && !source->IsDestroyed() && target) target->Storage().Written(source->Storage().IsOfCamera());
  }
}

void Graphics::BlitFourTaps(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                            const std::shared_ptr<Material>& material, const Array<Vector2>& offsets) {
  if (!source || !material) throw ArgumentNullException(source ? "material" : "source");
  BindTarget(target);
  Gpu::PropertyBlock own;
  own.SetTexture(kMainTexture, source);
  std::vector<float> taps;
  for (const Vector2& offset : offsets) {
    const float width = static_cast<float>(source->Width()), height = static_cast<float>(source->Height());
    // Pixels become fractions of the texture: an offset of 1 in a width of 256 gives 1/256. The
    // two zeros fill each tap up to a row of four lanes.
    for (float part : {offset.x / width, offset.y / height, 0.f, 0.f}) taps.push_back(part);
  }
  own.SetRaw(Shader::PropertyId("_TapOffsets"), taps);
  Cover(*material, 0, own);
}

void Graphics::DrawMesh(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& toWorld,
                        const std::shared_ptr<Material>& material, int32_t subMesh, int32_t pass) {
  if (!mesh || !material) throw ArgumentNullException(mesh ? "material" : "mesh");
  Gpu::DrawMesh(*mesh, toWorld, *material, subMesh, pass);
}

// Stored as a vector with the number in x, so `GetGlobalVector` can read it back.
void Graphics::SetGlobalFloat(int32_t id, float value) { SetLanes(id, Vector4{value}); }
// Travels as a float, which holds whole numbers exactly up to 16777216.
void Graphics::SetGlobalInt(int32_t id, int32_t value) { SetGlobalFloat(id, static_cast<float>(value)); }
void Graphics::SetGlobalVector(int32_t id, const Vector4& value) { SetLanes(id, value); }
void Graphics::SetGlobalColor(int32_t id, const Color& value) { SetLanes(id, value); }
void Graphics::SetGlobalMatrix(int32_t id, const Matrix4x4& value) { SetLanes(id, value); }
void Graphics::SetGlobalTexture(int32_t id, const std::shared_ptr<Texture>& value) {
  Gpu::Globals().SetTexture(id, value);
}
void Graphics::SetGlobalBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& value) {
  Gpu::Globals().SetBuffer(id, {value});
}
void Graphics::SetGlobalConstants(int32_t id, const std::shared_ptr<GpuBuffer>& value, int32_t offset, int32_t size) {
  Gpu::Globals().SetBuffer(id, {value, offset, size});
}
Vector4 Graphics::GetGlobalVector(int32_t id) { return GetLanes<Vector4>(id); }
Matrix4x4 Graphics::GetGlobalMatrix(int32_t id) { return GetLanes<Matrix4x4>(id); }
std::shared_ptr<Texture> Graphics::GetGlobalTexture(int32_t id) {
  const auto* texture = Gpu::Globals().FindTexture(id);
  return texture ? *texture : nullptr;
}

void Graphics::SetKeyword(const Text& keyword, bool enabled) {
  // Removing it first keeps each keyword in the list at most once, however often it is switched
  // on.
  std::erase(Gpu::GlobalKeywords(), keyword);
  if (enabled) Gpu::GlobalKeywords().push_back(keyword);
}
bool Graphics::IsKeywordEnabled(std::string_view keyword) {
  return std::ranges::any_of(Gpu::GlobalKeywords(), [&](const Text& enabled) { return enabled == keyword; });
}

Text Graphics::PipelineName() { return settings.pipeline; }
// A null name is stored as an empty one.
void Graphics::SetPipelineName(Text name) { settings.pipeline = name == nullptr ? "" : std::move(name); }
bool Graphics::InvertFaces() { return settings.invertsFaces; }
void Graphics::SetInvertFaces(bool invert) { settings.invertsFaces = invert; }
bool Graphics::IsTopLeft() { return Gpu::IsTopLeft(); }

namespace {

struct Matrices {
  Matrix4x4 view = Matrix4x4::Identity();
  Matrix4x4 projection = Matrix4x4::Identity();
  Matrix4x4 toWorld = Matrix4x4::Identity();
};
// The state between `DrawNow` calls. `Push` and `Pop` cover only `now`; the material and pass
// outlive a `Pop`.
struct {
  std::vector<Matrices> kept;
  Matrices now;
  std::shared_ptr<Material> material;
  int32_t pass = 0;
} immediate;

}  // namespace

void DrawNow::Push() { immediate.kept.push_back(immediate.now); }
void DrawNow::Pop() {
  if (immediate.kept.empty()) throw InvalidOperationException("There is nothing to pop.");
  immediate.now = immediate.kept.back();
  immediate.kept.pop_back();
}
// Replaces all three matrices: view and world go back to identity. `MultiplyMatrix` therefore
// belongs after this call.
void DrawNow::LoadOrtho() { immediate.now = {.projection = Matrix4x4::Orthographic(0, 1, 0, 1, -1, 100)}; }
void DrawNow::LoadPixels() {
  // Takes the size of the target bound at this moment. After a change to a target of another size,
  // call it again.
  const Gpu::Target& target = Gpu::BoundTarget();
  immediate.now = {.projection = Matrix4x4::Orthographic(
                       0, static_cast<float>(target.width), 0, static_cast<float>(target.height), -1, 100)};
}
// Multiplied from the right, so the newest matrix acts on the corners first, before those given
// earlier.
void DrawNow::MultiplyMatrix(const Matrix4x4& matrix) { immediate.now.toWorld = immediate.now.toWorld * matrix; }

bool DrawNow::SetPass(const std::shared_ptr<Material>& material, int32_t pass) {
  if (!material) throw ArgumentNullException("material");
  // Remembered before the check, so a result of false has still replaced the previous material and
  // pass.
  immediate.material = material;
  immediate.pass = pass;
  return material->GetShader() && pass >= 0 && pass < material->GetShader()->PassCount();
}

void DrawNow::Quad(const Rect& uv, const Rect& place, float z) {
  const Vector2 a = uv.Min(), b = uv.Max(), c = place.Min(), d = place.Max();
  // Goes round from the lowest corner: a place from (0, 0) to (1, 1) gives (0, 0), (0, 1), (1, 1),
  // (1, 0). The triangles of the other overload rely on this order.
  Quad({{a.x, a.y}, {a.x, b.y}, {b.x, b.y}, {b.x, a.y}}, {{c.x, c.y, z}, {c.x, d.y, z}, {d.x, d.y, z}, {d.x, c.y, z}});
}

void DrawNow::Quad(const Array<Vector2>& uv, const Array<Vector3>& corners) {
  if (!immediate.material) throw InvalidOperationException("No pass is set.");
  // One mesh serves every call and is refilled each time. The indices below need four corners.
  static const auto quad = std::make_shared<Mesh>();
  quad->SetVertices(corners);
  quad->SetUv(uv);
  quad->SetTriangles({0, 1, 2, 0, 2, 3});
  const Matrices& now = immediate.now;
  const Gpu::View around = Gpu::CurrentView();
  Gpu::SetView(now.view, now.projection);
  Gpu::DrawMesh(*quad, now.toWorld, *immediate.material, 0, immediate.pass);
  Gpu::SetView(around.view, around.projection);
}

void DrawNow::Clear(bool depth, bool colour, const Color& background, float depthValue) {
  // With neither colour nor depth bound there is nothing to clear, so the active target is bound
  // first.
  if (!Gpu::BoundTarget().colour && !Gpu::BoundTarget().depth) RenderTexture::SetActive(RenderTexture::Active());
  Gpu::BeginDrawing(depth && Gpu::IsClipped());  // a clip leaves the depths outside as they were
  GLbitfield what = 0;
  if (depth) {
    // `glClear` obeys the write masks, and an earlier pass may have switched depth writing off.
    // The colour mask below is set for the same reason.
    glDepthMask(GL_TRUE);
    // With reversed depth the far plane lies at 0, so the usual 1 becomes 0. `DepthsCleared` still
    // gets the value as the caller gave it.
    glClearDepthf(Gpu::IsTopLeft() ? 1 - depthValue : depthValue);
    what |= GL_DEPTH_BUFFER_BIT;
    if (Gpu::BoundTarget().depth) Gpu::BoundTarget().depth->DepthsCleared(depthValue, Gpu::IsClipped());
  }
  if (colour) {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(background.r, background.g, background.b, background.a);
    what |= GL_COLOR_BUFFER_BIT;
  }
  if (what != 0) glClear(what);
  Gpu::MarkChanged();
}

}  // namespace Engine
