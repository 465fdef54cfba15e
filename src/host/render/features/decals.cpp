/*
 * Collects the decal projectors of the scene and draws them for each base camera that has a depth
 * texture. Projectors enter a list shared by the whole process when they are enabled and leave it
 * when disabled. For a camera, SetRenderPass empties the pass, refills it from that list and hands
 * it to the renderer; Execute later draws what was gathered, grouped by material, either in
 * instanced batches or one decal at a time. OnRegister has to come first, because it makes the
 * pass that SetRenderPass fills.
 */
#include "host/render/features/decals.h"

#include <algorithm>

#include "engine/gpu/mesh.h"
#include "host/render/foundation/pools.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/universal_renderer.h"

namespace Vesko {
namespace {

using MaterialPtr = std::shared_ptr<Engine::Material>;
using Shaders::IdOf;

// Sets the length of both constant buffers, of the borrowed matrix array and of a batch, so these
// stay in step. With 16 bytes an element, each buffer takes 4096 bytes.
constexpr int32_t kMostInstances = 256;  // in one draw

// The list is made at the first call and never deleted, so projectors that are disabled while the
// program shuts down still find it.
std::vector<Engine::Ref<VRPDecalProjector>>& Projectors() {
  static auto& projectors = *new std::vector<Engine::Ref<VRPDecalProjector>>();
  return projectors;
}

}  // namespace

// The centre lies halfway between the two planes, and the scale fits a cube with sides of 1. With
// the default fields the centre is 2.5015 ahead of the object and the scale is 1 by 1 by 4.997.
// `_size` is half the height, hence the doubling.
Matrix4x4 VRPDecalProjector::BoxToWorld() const {
  const Engine::Ref<Engine::Transform> place = GetTransform();
  // The getter never returns less than the near plane, so the depth can't turn negative: near 6
  // with a stored far of 5 gives a depth of 0.
  const float far = FarPlane();
  return Matrix4x4::Place(place->Position() + place->Forward() * ((_nearPlane + far) * 0.5f), place->Rotation(),
                          {2 * _size * _aspect, 2 * _size, far - _nearPlane});
}

void VRPDecalProjector::DrawGizmosSelected() const {
  const Engine::Ref<Engine::Transform> place = GetTransform();
  const Vector3 right = place->Right() * (_size * _aspect), up = place->Up() * _size;
  std::array<Vector3, 8> corners;
  for (size_t face = 0; face < 2; ++face) {
    const Vector3 center = place->Position() + place->Forward() * (face == 0 ? _nearPlane : _farPlane);
    // Corners 0 to 3 belong to the near face and 4 to 7 to the far one. Both faces go round in the
    // same order, so corner i + 4 lies behind corner i.
    corners[face * 4] = center - right - up;
    corners[face * 4 + 1] = center + right - up;
    corners[face * 4 + 2] = center + right + up;
    corners[face * 4 + 3] = center - right + up;
  }
  GizmosUtils::DrawSingleCorner(corners, {1, 1, 1, 1});
}

void VRPDecalProjector::OnEnable() { DecalManager::Register(this); }
void VRPDecalProjector::OnDisable() { DecalManager::Unregister(this); }

/// Draws the decals of one camera, all those of a material together.
class DecalManager::DrawDecalPass : public VeskoRenderPass {
 public:
  explicit DrawDecalPass(int32_t event)
      : VeskoRenderPass(event),
        _colorBuffer(std::make_shared<Engine::GpuBuffer>(kMostInstances, 16, Engine::BufferUse::Constants)),
        _offsetTillingBuffer(std::make_shared<Engine::GpuBuffer>(kMostInstances, 16, Engine::BufferUse::Constants)) {}
  ~DrawDecalPass() override {
    _colorBuffer->Dispose();
    _offsetTillingBuffer->Dispose();
  }

  // Only the count is reset. The groups keep their vectors for the next camera, and also hold on
  // to their materials until the slot is used again or the pass is destroyed.
  void Clear() { _count = 0; }
  void Add(const MaterialPtr& material, const Matrix4x4& matrix, const Engine::Color& color,
           const Vector4& offsetTilling) {
    if (!material) return;
    const auto end = _groups.begin() + _count;
    // Materials are compared by pointer, so two materials with equal settings still make two
    // groups. Only the slots in use are searched.
    auto group = std::find_if(_groups.begin(), end, [&](const Group& one) { return one.material == material; });
    if (group == end) {
      if (end == _groups.end()) _groups.emplace_back();
      // The iterator is taken afresh because `emplace_back` may have moved the groups.
      group = _groups.begin() + _count++;
      *group = {material, std::move(group->matrices), std::move(group->colors), std::move(group->offsetTillings)};
      // The assignment passed the old vectors through a temporary and back, entries included.
      // Clearing them drops the entries of an earlier camera but keeps the memory.
      group->matrices.clear();
      group->colors.clear();
      group->offsetTillings.clear();
    }
    // The three vectors run in parallel: the same index means the same decal in each, so they must
    // always grow together.
    group->matrices.push_back(matrix);
    group->colors.push_back(color);
    group->offsetTillings.push_back(offsetTilling);
  }

  void Execute(const Engine::RenderContext& context, RenderingData&) override {
    Engine::CommandBuffer commands;
    commands.SetGlobalVector(IdOf("_DecalParams0"), {normalClip, 0, 0, 0});
    for (auto group = _groups.begin(); group != _groups.begin() + _count; ++group) {
      // Instancing needs both the device and the material to allow it; otherwise each decal costs
      // a draw of its own.
      if (GlobalUtils::Device().SupporedInstancing && group->material->enableInstancing) DrawInstance(commands, *group);
      else Draw(commands, *group);
    }
    context.Run(commands);
  }

  float normalClip = 0;

 private:
  struct Group {
    MaterialPtr material;
    std::vector<Matrix4x4> matrices;
    std::vector<Engine::Color> colors;
    std::vector<Vector4> offsetTillings;
  };

  // The globals are recorded in order with the draws, so each draw sees the colour and offsets set
  // just before it.
  void Draw(Engine::CommandBuffer& commands, const Group& group) const {
    for (size_t i = 0; i < group.matrices.size(); ++i) {
      commands.SetGlobalColor(IdOf("_DecalColor"), group.colors[i]);
      commands.SetGlobalVector(IdOf("_DecalST"), group.offsetTillings[i]);
      commands.DrawMesh(_cube, group.matrices[i], group.material);
    }
  }

  // Splits a group into batches: 600 decals are drawn as 256, 256 and 88. The matrix array is
  // borrowed from a shared stack and must be given back once the loop is done.
  void DrawInstance(Engine::CommandBuffer& commands, const Group& group) const {
    auto& arrays = ArrayStack<Matrix4x4>::Global();
    const Engine::Array<Matrix4x4> places = arrays.Get(kMostInstances);
    for (size_t start = 0; start < group.matrices.size(); start += kMostInstances) {
      const size_t count = std::min<size_t>(group.matrices.size() - start, kMostInstances);
      std::copy_n(group.matrices.begin() + static_cast<std::ptrdiff_t>(start), count, places.begin());
      Upload(commands, "DecalColorBuffer", _colorBuffer, std::span(group.colors).subspan(start, count));
      Upload(commands, "DecalSTBuffer", _offsetTillingBuffer, std::span(group.offsetTillings).subspan(start, count));
      // The count is passed separately because the array keeps its full length, and in a short
      // last batch its tail holds no decals of that batch.
      commands.DrawMeshInstanced(_cube, places, static_cast<int32_t>(count), group.material);
    }
    arrays.Release(places);
  }
  // Records the write in the command buffer, so it takes effect between the draw of the batch
  // before and that of this one. The whole buffer is bound even if only its start was written; the
  // draw's instance count keeps the rest out of use.
  template <class T>
  static void Upload(Engine::CommandBuffer& commands, std::string_view name,
                     const std::shared_ptr<Engine::GpuBuffer>& buffer, std::span<const T> values) {
    commands.WriteBytes(buffer, std::as_bytes(values));
    commands.SetGlobalConstants(IdOf(name), buffer, 0, buffer->Stride() * buffer->Count());
  }

  std::vector<Group> _groups;  // the first `_count` are in use; the others keep their memory
  std::ptrdiff_t _count = 0;
  const std::shared_ptr<Engine::Mesh> _cube = Engine::Mesh::Cube();
  std::shared_ptr<Engine::GpuBuffer> _colorBuffer, _offsetTillingBuffer;
};

DecalManager::DecalManager() = default;
DecalManager::~DecalManager() = default;

void DecalManager::SetNormalClip(float threshold) { _normalClip = std::clamp(threshold, 0.01f, 1.f); }

// Duplicates aren't checked: a projector registered twice is drawn twice. Unregistering erases all
// its entries at once.
void DecalManager::Register(const Engine::Ref<VRPDecalProjector>& projector) { Projectors().push_back(projector); }
void DecalManager::Unregister(const Engine::Ref<VRPDecalProjector>& projector) { std::erase(Projectors(), projector); }

void DecalManager::OnRegister() {
  // A second call keeps the pass, and with it the buffers it owns. Resetting it in OnUnregister
  // disposes them.
  if (!_pass) _pass = std::make_unique<DrawDecalPass>(301);
}
void DecalManager::OnUnregister() { _pass.reset(); }

void DecalManager::SetRenderPass(VeskoUniversalRenderer& renderer, RenderingData& renderingData) {
  const CameraData& camera = renderingData.cameraData;
  // Without a depth texture, or for a camera that isn't a base camera, the pass isn't queued at
  // all, so what it still holds from before is not drawn.
  if (!camera.IsBaseCamera() || !camera.currentCameraTextures.depth) return;
  _pass->Clear();
  _pass->normalClip = _normalClip;
  for (const auto& projector : Projectors()) {
    if (!projector) continue;  // games may add some themselves, and forget them
    // The vector holds the tiling in x and y and the offset in z and w.
    _pass->Add(projector->ProjectorMaterial, projector->BoxToWorld(), projector->MainColor,
               {projector->Tilling.x, projector->Tilling.y, projector->Offset.x, projector->Offset.y});
  }
  renderer.AddPass(*_pass, true);
}

}  // namespace Vesko
