#pragma once

#include <optional>

#include "engine/gpu/depth_state.h"
#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/shader_program.h"

/// The steps that all drawing is made of, for this room and for the renderers above it.
namespace Engine::Gpu {

/// How the world is seen. The projection is as GL has it, whatever the device.
struct View {
  Matrix4x4 view = Matrix4x4::Identity();
  Matrix4x4 projection = Matrix4x4::Identity();
};
/// The view that everything is drawn with until the next one: what shaders know as "_View", "_Projection" and so on.
void SetView(const Matrix4x4& view, const Matrix4x4& projection);
const View& CurrentView();
/// Tells shaders the same view in the form that the bound target needs. Binding a target does it, so whoever replaces single
/// values does that afterwards.
void RenewView();
/// Converts a projection into the device's own form.
Matrix4x4 OnDevice(const Matrix4x4& projection, bool intoTexture);

void SetGlobals(std::string_view name, std::span<const Vector4> values);

/// What `TargetName::Camera` means until the next call; no texture is the screen.
void SetCamera(std::shared_ptr<RenderTexture> texture, const Rect& pixels);
/// Makes it the active target, with a viewport of that part.
void DrawInto(const std::shared_ptr<RenderTexture>& target, const Rect& pixels);
/// Fills what nothing covers yet, with a material's first pass.
void DrawBehind(const std::shared_ptr<Material>& material);
/// Covers everything with a material's first pass.
void DrawOver(const std::shared_ptr<Material>& material);

/// Gets a material's pass ready. Returns null, so that nothing is drawn, when the material has no such pass for the
/// current pipeline or the pass doesn't compile.
const ShaderProgram* UsePass(const Material& material, int32_t pass, const DrawValues& values);
void DrawMesh(const Mesh& mesh, const Matrix4x4& toWorld, const Material& material, int32_t subMesh, int32_t pass,
              const PropertyBlock* own = nullptr);
/// Draws a copy of the mesh at each place, 256 at once.
void DrawCopies(const Mesh& mesh, std::span<const Matrix4x4> places, const Material& material, int32_t subMesh,
                int32_t pass);
/// Covers the whole target with the pass that is in use.
void DrawFullscreen();

/// Takes the place of what passes say, until the next call. Returns what held before.
std::optional<DepthState> SetDepthState(std::optional<DepthState> state);

bool IsStarted();  ///< Whether there is a device yet.
void Submit();     ///< Hands the device all work so far, and marks that in the trace.

/// The material that just copies "_MainTex".
const Material& CopyMaterial();

}  // namespace Engine::Gpu
