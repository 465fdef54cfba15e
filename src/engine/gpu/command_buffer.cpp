/*
 * Records drawing work as a list of closures and replays them in order. Mesh, buffer-write and
 * compute calls check their arguments while recording, so such an exception reaches whoever
 * records. A target name is looked up only when its command runs, so it can stand for a temporary
 * that an earlier command of the list has taken; binding a missing one throws out of `Run`. The
 * commands act on state that they share with other drawing, such as the bound target, the viewport
 * and the global values, so their order matters and what they set can outlast the run.
 */
#include "engine/gpu/command_buffer.h"

#include <fmt/format.h>

#include "engine/gpu/changes.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/mesh_storage.h"
#include "engine/gpu/shader_source.h"
#include "engine/gpu/temporaries.h"

namespace Engine {
namespace {

// Looks the name up at the moment of the call. A camera that has no texture stands for the screen.
// The kind None gives null, so callers must be ready for that.
std::shared_ptr<Texture> Find(const TargetName& name) {
  switch (name.kind) {
    case TargetName::Kind::None: return nullptr;
    case TargetName::Kind::Texture: return name.texture;
    case TargetName::Kind::Active: return RenderTexture::Active();
    case TargetName::Kind::Camera: {
      const auto& camera = Gpu::CurrentCameraTarget().texture;
      return camera ? camera : RenderTexture::Screen();
    }
    case TargetName::Kind::Id: break;
  }
  // A temporary hides a global texture of the same id, so this order decides what the name means
  // while both exist.
  if (auto temporary = Gpu::Temporaries::Find(name.id)) return temporary;
  return Graphics::GetGlobalTexture(name.id);
}

// Gives null for a texture that can't be drawn into as well, because the cast fails then. Binding
// treats that like a missing target.
std::shared_ptr<RenderTexture> FindTarget(const TargetName& name) {
  return std::dynamic_pointer_cast<RenderTexture>(Find(name));
}

/// Gets the bound target ready for drawing.
void Begin(LoadAction colour, LoadAction depth) {
  // A part with `Load` goes through neither step. `Discard` does nothing while the viewport covers
  // just a part of the target, so the viewport must be set before this.
  Gpu::Discard(colour == LoadAction::DontCare, depth == LoadAction::DontCare);
  if (colour == LoadAction::Clear || depth == LoadAction::Clear) {
    DrawNow::Clear(depth == LoadAction::Clear, colour == LoadAction::Clear, {}, 1);
  }
}

// Joins two names into one target. If one of them is missing, the other is bound by itself. If
// both are the same texture, `TargetOf` has found all that it offers, so there is nothing to join.
void BindTargets(const TargetName& colourName, const TargetName& depthName) {
  const auto colour = FindTarget(colourName), depth = FindTarget(depthName);
  if (!colour && !depth) throw InvalidOperationException("There is no such target.");
  Gpu::Target target = Gpu::TargetOf(colour ? *colour : *depth);
  if (colour && depth && colour != depth) {
    const Gpu::Target other = Gpu::TargetOf(*depth);
    // The texture given as colour holds depths itself, so it is bound alone and the other one is
    // left out. Otherwise the second texture's depths replace those of the first, which stay where
    // the second has none.
    if (!target.colour) target = {.depth = target.depth, .width = target.width, .height = target.height};
    else if (other.depth) target.depth = other.depth;
  }
  Gpu::Bind(target);
  const auto& camera = Gpu::CurrentCameraTarget();
  // Must follow `Bind`, which sets the viewport to the whole target. A width of 0 means that the
  // camera has named no part, so the whole stays.
  if (colourName.kind == TargetName::Kind::Camera && camera.pixels.width > 0) Gpu::SetViewport(camera.pixels);
}

}  // namespace

struct CommandBuffer::Recording {
  std::vector<std::function<void()>> commands;
};

CommandBuffer::CommandBuffer(Text name) : _recording(std::make_unique<Recording>()) { SetName(std::move(name)); }
CommandBuffer::~CommandBuffer() = default;

void CommandBuffer::Add(std::function<void()> command) { _recording->commands.push_back(std::move(command)); }

// Leaves the list as it is, so it can run again. A command that throws ends the run, and those
// after it are skipped.
void CommandBuffer::Run() const {
  Gpu::Start();
  Gpu::Trace(fmt::format("run {}", Name()));
  // A command must not record into this buffer or clear it, because the loop holds iterators into
  // the list.
  for (const auto& command : _recording->commands) command();
  Gpu::MarkChanged();
}
void CommandBuffer::Clear() { _recording->commands.clear(); }
int32_t CommandBuffer::Count() const { return static_cast<int32_t>(_recording->commands.size()); }

void CommandBuffer::GetTemporary(int32_t id, const RenderTextureSettings& settings, FilterMode filter) {
  Add([=] { Gpu::Temporaries::Get(id, settings, filter); });
}
void CommandBuffer::ReleaseTemporary(int32_t id) {
  Add([=] { Gpu::Temporaries::Release(id); });
}

// The texture brings its own depth buffer along, so the one load action counts for both colour and
// depth.
void CommandBuffer::SetTarget(const TargetName& colour, LoadAction load, StoreAction) {
  Add([=] {
    const auto target = FindTarget(colour);
    if (!target) throw InvalidOperationException("There is no such target.");
    Gpu::Bind(Gpu::TargetOf(*target));
    const auto& camera = Gpu::CurrentCameraTarget();
    // Comes before `Begin`, since discarding asks whether the viewport covers the whole target.
    // With a part of it, `DontCare` keeps the pixels, which may belong to another camera.
    if (colour.kind == TargetName::Kind::Camera && camera.pixels.width > 0) Gpu::SetViewport(camera.pixels);
    Begin(load, load);
  });
}
void CommandBuffer::SetTarget(const TargetName& colour, const TargetName& depth, LoadAction colourLoad,
                              LoadAction depthLoad) {
  Add([=] {
    BindTargets(colour, depth);
    Begin(colourLoad, depthLoad);
  });
}
void CommandBuffer::SetViewport(const Rect& pixels) {
  Add([=] { Gpu::SetViewport(pixels); });
}
void CommandBuffer::ClearTarget(bool depth, bool colour, const Color& background, float depthValue) {
  Add([=] { DrawNow::Clear(depth, colour, background, depthValue); });
}
void CommandBuffer::SetDepthBias(float bias, float slopeBias) {
  Add([=] { Gpu::SetDepthBias(bias, slopeBias); });
}
void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
  Add([=] { Gpu::SetView(view, projection); });
}

void CommandBuffer::SetGlobalFloat(int32_t id, float value) {
  Add([=] { Graphics::SetGlobalFloat(id, value); });
}
void CommandBuffer::SetGlobalInt(int32_t id, int32_t value) {
  Add([=] { Graphics::SetGlobalInt(id, value); });
}
void CommandBuffer::SetGlobalVector(int32_t id, const Vector4& value) {
  Add([=] { Graphics::SetGlobalVector(id, value); });
}
void CommandBuffer::SetGlobalColor(int32_t id, const Color& value) {
  Add([=] { Graphics::SetGlobalColor(id, value); });
}
void CommandBuffer::SetGlobalMatrix(int32_t id, const Matrix4x4& value) {
  Add([=] { Graphics::SetGlobalMatrix(id, value); });
}
// The copy is needed because the span may point into memory that is gone when the command runs,
// such as the local rows of `SetGlobalFloats`.
void CommandBuffer::AddRows(int32_t id, std::span<const float> rows) {
  Add([id, copy = std::vector<float>(rows.begin(), rows.end())] { Gpu::Globals().SetRaw(id, copy); });
}
void CommandBuffer::SetGlobalVectors(int32_t id, const Array<Vector4>& values) {
  // Reads the vectors as plain floats, which relies on a `Vector4` being four floats without gaps:
  // 3 vectors give 12 floats. The matrices below need the same of their 16.
  AddRows(id, {reinterpret_cast<const float*>(values.Data()), values.Length() * 4});
}
void CommandBuffer::SetGlobalMatrices(int32_t id, const Array<Matrix4x4>& values) {
  AddRows(id, {reinterpret_cast<const float*>(values.Data()), values.Length() * 16});
}
void CommandBuffer::SetGlobalFloats(int32_t id, const Array<float>& values) {
  // Each value gets a row of four floats, with zeros behind it: {1, 2} becomes 1, 0, 0, 0, 2, 0,
  // 0, 0.
  std::vector<float> rows(values.Length() * 4);
  for (size_t i = 0; i < values.Length(); ++i) rows[i * 4] = values[i];
  AddRows(id, rows);
}
void CommandBuffer::SetGlobalTexture(int32_t id, const TargetName& texture) {
  Add([=] { Graphics::SetGlobalTexture(id, Find(texture)); });
}
void CommandBuffer::SetGlobalBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& buffer) {
  Add([=] { Graphics::SetGlobalBuffer(id, buffer); });
}
void CommandBuffer::SetGlobalConstants(int32_t id, const std::shared_ptr<GpuBuffer>& buffer, int32_t offset,
                                       int32_t size) {
  Add([=] { Graphics::SetGlobalConstants(id, buffer, offset, size); });
}
void CommandBuffer::SetKeyword(const Text& keyword, bool enabled) {
  Add([=] { Graphics::SetKeyword(keyword, enabled); });
}

void CommandBuffer::DrawMesh(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& toWorld,
                             const std::shared_ptr<Material>& material, int32_t subMesh, int32_t pass) {
  // Names the first pointer that is missing; with both null that is the mesh. The command then
  // holds both pointers, so the objects live at least until the list is cleared.
  if (!mesh || !material) throw ArgumentNullException(mesh ? "material" : "mesh");
  Add([=] { Gpu::DrawMesh(*mesh, toWorld, *material, subMesh, pass); });
}
void CommandBuffer::DrawMeshInstanced(const std::shared_ptr<Mesh>& mesh, const Array<Matrix4x4>& toWorld, int32_t count,
                                      const std::shared_ptr<Material>& material, int32_t subMesh, int32_t pass) {
  if (!mesh || !material) throw ArgumentNullException(mesh ? "material" : "mesh");
  // Must precede the copy below, which would otherwise read past the end of the array. A count of
  // 0 passes and records a draw without copies.
  if (count < 0 || static_cast<size_t>(count) > toWorld.Length()) throw ArgumentOutOfRangeException("count");
  Add([=, places = std::vector<Matrix4x4>(toWorld.begin(), toWorld.begin() + count)] {
    Gpu::DrawCopies(*mesh, places, *material, subMesh, pass);
  });
}
void CommandBuffer::Draw(Action<> draw) {
  Add([draw = std::move(draw)] { draw(); });
}

void CommandBuffer::Blit(const TargetName& source, const TargetName& target, const std::shared_ptr<Material>& material,
                         int32_t pass) {
  Add([=] { Graphics::Blit(Find(source), FindTarget(target), material, pass); });
}
void CommandBuffer::CopyTexture(const TargetName& source, const TargetName& target, int32_t targetMip) {
  Add([=] {
    const auto from = Find(source), to = Find(target);
    if (!from || !to) throw InvalidOperationException("There is no such texture.");
    // `Readable` first brings the source up to date by resolving its samples and making its
    // mipmaps where it has them. The target is written directly, so it needn't be a render
    // texture.
    Gpu::Copy(from->Storage().Readable(), to->Storage(), targetMip);
  });
}

void CommandBuffer::WriteBuffer(const std::shared_ptr<GpuBuffer>& buffer, const Array<float>& values,
                                int32_t sourceStart, int32_t start, int32_t count) {
  if (!buffer) throw ArgumentNullException("buffer");
  // Going through a span gives the command an array of its own, so later changes to the caller's
  // values don't reach it.
  const Array<float> copy(std::span<const float>(values.Span()));
  // What a negative count stands for: the values from `sourceStart` to the end. With 10 values and
  // a start of 4 that is 6. It is settled now, not when the command runs.
  const int32_t all = static_cast<int32_t>(copy.Length()) - sourceStart;
  Add([=] { buffer->Write(copy, sourceStart, start, count < 0 ? all : count); });
}
void CommandBuffer::WriteBytes(const std::shared_ptr<GpuBuffer>& buffer, std::span<const std::byte> bytes,
                               size_t offset) {
  if (!buffer) throw ArgumentNullException("buffer");
  Add([buffer, offset, copy = std::vector<std::byte>(bytes.begin(), bytes.end())] {
    buffer->WriteBytes(copy, offset);
  });
}

// Compute values go into the shader's one property block, which its kernels share. They are set
// when the command runs and stay there, so a kernel sees what was set last before its `Dispatch`.
void CommandBuffer::SetComputeFloats(const std::shared_ptr<ComputeShader>& shader, int32_t id,
                                     const Array<float>& values) {
  if (!shader) throw ArgumentNullException("shader");
  Add([shader, id, rows = std::vector<float>(values.begin(), values.end())] { shader->Properties().SetRaw(id, rows); });
}
void CommandBuffer::SetComputeInts(const std::shared_ptr<ComputeShader>& shader, int32_t id,
                                   const Array<int32_t>& values) {
  if (!shader) throw ArgumentNullException("shader");
  // A single one is a number; several are packed into a vector by their bits.
  std::vector<float> lanes;
  // {5} is stored as 5.0f, while {5, 6} gives two floats that carry the bits of the integers 5 and
  // 6 and make no sense as float values.
  for (int32_t value : values)
    lanes.push_back(values.Length() == 1 ? static_cast<float>(value) : std::bit_cast<float>(value));
  Add([shader, id, lanes = std::move(lanes)] { shader->Properties().SetRaw(id, lanes); });
}
void CommandBuffer::SetComputeTexture(const std::shared_ptr<ComputeShader>& shader, int32_t, int32_t id,
                                      const TargetName& texture, int32_t) {
  if (!shader) throw ArgumentNullException("shader");
  Add([=] { shader->Properties().SetTexture(id, Find(texture)); });
}
void CommandBuffer::SetComputeBuffer(const std::shared_ptr<ComputeShader>& shader, int32_t, int32_t id,
                                     const std::shared_ptr<GpuBuffer>& buffer) {
  if (!shader) throw ArgumentNullException("shader");
  Add([=] { shader->Properties().SetBuffer(id, {buffer}); });
}
void CommandBuffer::Dispatch(const std::shared_ptr<ComputeShader>& shader, int32_t kernel, int32_t groupsX,
                             int32_t groupsY, int32_t groupsZ) {
  if (!shader) throw ArgumentNullException("shader");
  // The kernel is checked now, but its program is fetched when the command runs. Group counts of 0
  // are allowed, and OpenGL starts no work for them.
  if (kernel < 0 || static_cast<size_t>(kernel) >= shader->Source().kernels.size())
    throw ArgumentOutOfRangeException("kernel");
  if (groupsX < 0 || groupsY < 0 || groupsZ < 0) throw ArgumentOutOfRangeException("groupsX");
  Add([=] {
    const Gpu::ShaderProgram* program = shader->Source().KernelAt(static_cast<size_t>(kernel));
    // Without a program the command does nothing, and the rest of the list still runs.
    if (!program) return;
    program->Use({}, &shader->Properties(), shader->Source());
    glMemoryBarrier(GL_ALL_BARRIER_BITS);  // earlier draws may still read what the kernel writes
    glDispatchCompute(static_cast<GLuint>(groupsX), static_cast<GLuint>(groupsY), static_cast<GLuint>(groupsZ));
    // Without this second barrier, later draws, copies and kernels might not see what this one has
    // written.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
    // Asks first, so that no line is formatted on each dispatch while nobody traces.
    if (Gpu::IsTracing()) Gpu::Trace(fmt::format("dispatch {} {} {} {}", shader->Name(), groupsX, groupsY, groupsZ));
  });
}

// Writes to the trace and touches no drawing state. Nothing checks that a begun group is ended.
void CommandBuffer::BeginSample(const Text& name) {
  Add([=] { Gpu::Trace(fmt::format("begin {}", name)); });
}
void CommandBuffer::EndSample(const Text& name) {
  Add([=] { Gpu::Trace(fmt::format("end {}", name)); });
}

}  // namespace Engine
