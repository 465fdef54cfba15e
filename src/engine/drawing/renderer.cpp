/*
 * Keeps the list of enabled renderers with their visibility and materials, and gives mesh, skinned
 * mesh and sprite renderers their boxes and draws. Enabling and disabling maintain the list, and
 * `EndFrame` walks it to turn the frame's seen marks into visibility. For a draw, `GetReady` has
 * to run before `DrawPart`, as a skinned mesh is posed in the first and drawn in the second.
 */
#include "engine/drawing/renderer.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/drawing/sprite_batch.h"
#include "engine/drawing/stock.h"
#include "engine/gpu/drawing.h"
#include "engine/math/bounds_in_world.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

template <class T>
Array<T> ToArray(const std::vector<T>& items) {
  return Array<T>(std::span<const T>(items));
}

// Off until the first call of `PreviousToWorld`, so that `EndFrame` copies no matrices for
// nothing. It never goes back.
bool followsMotion = false;  // somebody has asked where renderers were

}  // namespace

std::vector<Renderer*>& Renderer::Enabled() {
  // Never freed, so renderers that are disabled while the program exits still find the list.
  static auto& renderers = *new std::vector<Renderer*>();
  return renderers;
}

void Renderer::OnEnable() {
  static uint64_t turns = 0;
  _turn = ++turns;
  _place = static_cast<int32_t>(Enabled().size());
  Enabled().push_back(this);
}

// Fills the gap with the last renderer, so the cost doesn't grow with the list, but its order
// changes: removing place 1 of 0 to 3 puts number 3 there. The last one simply overwrites itself.
// `_place` must be valid, so this may run only once for each `OnEnable`.
void Renderer::OnDisable() {
  auto& all = Enabled();
  all.back()->_place = _place;
  all[static_cast<size_t>(_place)] = all.back();
  all.pop_back();
  _place = -1;
  _isVisible = _isSeen = false;
  // Without this, a renderer that is enabled again elsewhere would seem to have moved there in one
  // frame.
  _previous.reset();
}

// Collects first and calls receivers afterwards, because their code may enable, disable or destroy
// renderers and so change the list under the loop.
void Renderer::EndFrame() {
  std::vector<Ref<Renderer>> gone;
  for (Renderer* renderer : Enabled()) {
    if (!renderer->_isSeen && renderer->_isVisible) gone.emplace_back(renderer);
    renderer->_isVisible = std::exchange(renderer->_isSeen, false);
    if (followsMotion && !renderer->IsDestroyed()) renderer->_previous = renderer->GetTransform()->ToWorld();
  }
  for (const Ref<Renderer>& renderer : gone) {
    if (!renderer) continue;
    const auto receivers = renderer->Receivers();
    // Goes through a copy, since a call may change the components and have `_receivers` rebuilt.
    // The renderer itself may go too, hence the test before each call.
    for (IVisibilityReceiver* receiver : std::vector(receivers.begin(), receivers.end())) {
      if (renderer) Guarded([&] { receiver->OnBecameInvisible(); });
    }
  }
}

Matrix4x4 Renderer::PreviousToWorld() const {
  followsMotion = true;
  return _previous ? *_previous : GetTransform()->ToWorld();
}
bool Renderer::HasMoved() const { return !(PreviousToWorld() == GetTransform()->ToWorld()); }

const std::shared_ptr<Material>& Renderer::DefaultMaterial() const {
  static const std::shared_ptr<Material> none;
  return none;
}

std::span<const std::shared_ptr<Material>> Renderer::DrawnMaterials() const {
  if (!_materials.empty()) return _materials;
  // The span points at what the reference names, so `DefaultMaterial` must return an object that
  // lasts. That material may be null, which callers have to test.
  return {&DefaultMaterial(), 1};
}

bool Renderer::DrawsShadow() {
  static const std::vector<Text> kCaster{"ShadowCaster"};
  if (!castsShadows || IsDestroyed()) return false;
  return std::ranges::any_of(DrawnMaterials(), [](const std::shared_ptr<Material>& material) {
    return material && material->GetShader() && !material->GetShader()->PassesWithTags(kCaster).empty();
  });
}

bool Renderer::IsVisible() const { return _isVisible; }

std::span<IVisibilityReceiver* const> Renderer::Receivers() {
  const uint32_t version = Owner()->ComponentVersion();
  if (version != std::exchange(_receiversVersion, version)) {
    _receivers.clear();
    for (const auto& receiver : Owner()->GetComponents<IVisibilityReceiver>()) _receivers.push_back(receiver.Get());
  }
  return _receivers;
}

Array<std::shared_ptr<Material>> Renderer::SharedMaterials() const { return ToArray(_materials); }
void Renderer::SetSharedMaterials(const Array<std::shared_ptr<Material>>& materials) {
  _materials.assign(materials.begin(), materials.end());
  _ownsMaterials = false;
}
std::shared_ptr<Material> Renderer::SharedMaterial() const { return _materials.empty() ? nullptr : _materials.front(); }
// With [A, B], none empties just the first slot and leaves [none, B]; with [A] it clears the list.
void Renderer::SetSharedMaterial(std::shared_ptr<Material> material) {
  // The standard material is drawn where there is no other. `SharedMaterial` gives none for it, and so none brings it back.
  if (!material && _materials.size() <= 1) _materials.clear();
  else if (_materials.empty()) _materials.push_back(std::move(material));
  else _materials.front() = std::move(material);
  _ownsMaterials = false;
}
Array<std::shared_ptr<Material>> Renderer::Materials() {
  // The standard material joins the list so that it is copied too; otherwise changes to it would
  // reach other renderers that use it.
  if (_materials.empty() && DefaultMaterial()) _materials.push_back(DefaultMaterial());
  if (!std::exchange(_ownsMaterials, true)) {
    for (auto& material : _materials) {
      if (material) material = std::make_shared<Material>(material);
    }
  }
  return ToArray(_materials);
}
std::shared_ptr<Material> Renderer::GetMaterial() {
  const auto materials = Materials();
  return materials.Length() == 0 ? nullptr : materials[0];
}

void MeshFilter::SetSharedMesh(std::shared_ptr<Mesh> mesh) {
  _mesh = std::move(mesh);
  _ownsMesh = false;
}
std::shared_ptr<Mesh> MeshFilter::GetMesh() {
  // The flag is set even without a mesh: the empty one made below belongs to this filter and isn't
  // copied later.
  if (!std::exchange(_ownsMesh, true) && _mesh) _mesh = _mesh->Copy();
  if (!_mesh) _mesh = std::make_shared<Mesh>();
  return _mesh;
}

std::optional<Bounds> MeshRenderer::OwnBounds() const {
  const auto filter = Owner()->GetComponent<MeshFilter>();
  return filter && filter->SharedMesh() ? filter->SharedMesh()->Bounds() : Engine::Bounds();
}
// The qualified call skips overrides in derived classes, and this version always has a value, so
// the result can be dereferenced.
Bounds MeshRenderer::Bounds() const { return BoundsInWorld(*MeshRenderer::OwnBounds(), GetTransform()->ToWorld()); }
void MeshRenderer::DrawPart(int32_t index, const Material& material, int32_t pass) {
  const auto filter = Owner()->GetComponent<MeshFilter>();
  if (!filter || !filter->SharedMesh()) return;
  Gpu::DrawMesh(*filter->SharedMesh(), GetTransform()->ToWorld(), material, index, pass);
}

void SkinnedMeshRenderer::SetSharedMesh(std::shared_ptr<Mesh> mesh) { _mesh = std::move(mesh); }
Array<Ref<Transform>> SkinnedMeshRenderer::Bones() const { return ToArray(_bones); }
void SkinnedMeshRenderer::SetBones(const Array<Ref<Transform>>& bones) { _bones.assign(bones.begin(), bones.end()); }
float SkinnedMeshRenderer::GetBlendShapeWeight(int32_t shape) const {
  return shape >= 0 && static_cast<size_t>(shape) < _blendShapeWeights.size()
             ? _blendShapeWeights[static_cast<size_t>(shape)]
             : 0;
}
void SkinnedMeshRenderer::SetBlendShapeWeight(int32_t shape, float weight) {
  if (shape < 0 || (_mesh && shape >= _mesh->BlendShapeCount())) throw ArgumentOutOfRangeException("shape");
  // Grows only as far as needed: setting weight 3 on an empty list makes four entries, the first
  // three 0.
  if (static_cast<size_t>(shape) >= _blendShapeWeights.size())
    _blendShapeWeights.resize(static_cast<size_t>(shape) + 1);
  _blendShapeWeights[static_cast<size_t>(shape)] = weight;
}

Bounds SkinnedMeshRenderer::Bounds() const {
  const Matrix4x4& own = GetTransform()->ToWorld();
  std::optional<Engine::Bounds> all;
  if (_mesh) {
    for (const auto& [number, bindPose, box] : _mesh->PartsByBone()) {
      const auto index = static_cast<size_t>(number);  // -1 becomes too large
      const Ref<Transform> bone = index < _bones.size() ? _bones[index] : nullptr;
      // The bind pose takes the box into the bone's space, and the bone takes it to the world.
      // Without a bone the box follows the object itself.
      const Engine::Bounds moved = BoundsInWorld(box, bone ? bone->ToWorld() * bindPose : own);
      if (all) all->Include(moved);
      else all = moved;
    }
  }
  return all.value_or(Engine::Bounds{GetTransform()->Position(), {}});
}

void SkinnedMeshRenderer::Bake(const std::shared_ptr<Mesh>& into) const {
  if (!into) throw ArgumentNullException("into");
  if (!_mesh) return into->Clear();
  std::vector<Matrix4x4> bones;
  const Matrix4x4 toLocal = GetTransform()->ToLocal();
  // Relative to the object, because `DrawPart` applies its `ToWorld` again.
  for (const auto& bone : _bones) bones.push_back(bone ? toLocal * bone->ToWorld() : Matrix4x4::Identity());
  _mesh->Pose(bones, _blendShapeWeights, *into);
}

void SkinnedMeshRenderer::GetReady() {
  if (!_mesh) return;
  if (!_posed) _posed = std::make_shared<Mesh>();
  Bake(_posed);
}
void SkinnedMeshRenderer::DrawPart(int32_t index, const Material& material, int32_t pass) {
  if (!_mesh || !_posed) return;
  Gpu::DrawMesh(*_posed, GetTransform()->ToWorld(), material, index, pass);
}

const std::shared_ptr<Material>& SpriteRenderer::DefaultMaterial() const { return Stock::Sprites(); }
std::optional<Bounds> SpriteRenderer::OwnBounds() const {
  return sprite ? SpriteBatch::BoundsOf(*sprite) : Engine::Bounds();
}
Bounds SpriteRenderer::Bounds() const { return BoundsInWorld(*SpriteRenderer::OwnBounds(), GetTransform()->ToWorld()); }
// Each material adds the whole sprite, as the part number is ignored.
void SpriteRenderer::DrawPart(int32_t, const Material& material, int32_t pass) {
  if (!sprite) return;
  SpriteBatch::Add(*this, material, pass);
}

}  // namespace Engine
