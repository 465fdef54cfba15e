/*
 * Turns the renderers that culling found into a sorted list of parts, one for each material, and
 * draws them. The constructor filters whole renderers, `Content::Add` filters their materials by
 * queue and passes, and `Sort` fixes the order once. The finished content is then const and shared
 * by copies of the list. `Draw` walks it, hands per-object values to shaders through globals, and
 * lets each renderer draw its part, while sprites gather in `SpriteBatch` until something else is
 * due.
 */
#include "engine/drawing/renderer_list.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/drawing/sprite_batch.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

const int32_t kLightmapPlace = Shader::PropertyId("_LightmapST");

/// Tells shaders what they want to know of a single renderer.
void SetObjectValues(const Renderer& renderer, const Bounds& box, const RendererListSettings& settings) {
  static const int32_t kLights = Shader::PropertyId("_ObjectLights"), kCount = Shader::PropertyId("_ObjectLightCount"),
                       kPrevious = Shader::PropertyId("_PreviousToWorld"),
                       kPreviousInverse = Shader::PropertyId("_PreviousToLocal"),
                       kLightmap = Shader::PropertyId("_Lightmap");
  if (settings.perObjectData & PerObjectData::kLightIndices) {
    const auto lights = settings.results.LightsOf(box);
    // Slots that stay zero look like light 0, so shaders must go by the count: lights 5, 0, 2 give
    // {5, 0, 2, 0, 0, 0, 0, 0} and 3. There is room for eight, and this relies on `LightsOf`
    // giving no more.
    std::array<float, 8> numbers{};
    std::ranges::transform(lights, numbers.begin(), [](int32_t light) { return static_cast<float>(light); });
    Gpu::Globals().SetRaw(kLights, numbers);
    Graphics::SetGlobalInt(kCount, static_cast<int32_t>(lights.size()));
  }
  if (settings.perObjectData & PerObjectData::kMotionVectors) {
    Graphics::SetGlobalMatrix(kPrevious, renderer.PreviousToWorld());
    Graphics::SetGlobalMatrix(kPreviousInverse, renderer.PreviousToWorld().Inverse());
  }
  if (settings.perObjectData & PerObjectData::kLightmaps) {
    const auto lightmap = Rendering::LightmapAt(renderer.lightmapIndex);
    Graphics::SetGlobalTexture(kLightmap, lightmap);
    // A renderer whose index has no lightmap gets a zero vector, not the place of the object drawn
    // before it.
    Graphics::SetGlobalVector(kLightmapPlace, lightmap ? renderer.lightmapScaleOffset : Vector4{});
  }
}

// The bits that `SetObjectValues` acts on. A new branch there needs its bit here, or `Draw` may
// skip the call.
constexpr int32_t kNeedsValues =
    PerObjectData::kLightIndices | PerObjectData::kMotionVectors | PerObjectData::kLightmaps;

}  // namespace

struct RendererList::Item {
  const CullingResults::Seen* seen;
  std::shared_ptr<const Material> material;  // somebody may give the renderer another one
  // Points into `Content::passes`, whose map nodes stay where they are when others are added.
  const std::vector<int32_t>* passes;
  int32_t index;
  int32_t order;
  int32_t queue;
  float distance;
  uint64_t turn;
  bool isSprite;
};

struct RendererList::Content {
  RendererListSettings settings;
  std::map<const Shader*, std::vector<int32_t>> passes;  // those that have one of the tags
  std::vector<Item> items;

  // Takes one material slot of a renderer, and leaves it out when nothing of it could be drawn.
  // Both ends of the queue range count: with 0 to 2500, queue 2500 is in and 2501 is out.
  void Add(const CullingResults::Seen& seen, const std::shared_ptr<Material>& material, int32_t index, float distance) {
    if (!material || material->IsDestroyed() || !material->GetShader()) return;
    const int32_t queue = material->RenderQueue();
    if (queue < settings.firstQueue || queue > settings.lastQueue) return;
    const Shader* shader = material->GetShader().get();
    // Each shader is asked once for its passes. An empty answer is remembered too.
    const auto [entry, isNew] = passes.try_emplace(shader);
    if (isNew) entry->second = shader->PassesWithTags(settings.tags);
    if (entry->second.empty()) return;
    const bool isSprite = dynamic_cast<const SpriteRenderer*>(seen.renderer) != nullptr;
    items.push_back({&seen, material, &entry->second, index, seen.renderer->sortingOrder, queue, distance,
                     seen.renderer->Turn(), isSprite});
  }

  // Overwrites `order` and `distance` with sorting keys, so it may run only once: a second run
  // would turn negated distances round again.
  void Sort() {
    const int32_t sorting = settings.sorting;
    // Rough steps let near neighbours be grouped by material. There are four to each doubling:
    // distances 10 and 11 both become 13, while 12 becomes 14.
    const bool isRough = (sorting & SortingCriteria::kFrontToBack) && (sorting & SortingCriteria::kStateChanges);
    // Negating puts the farthest first: 3 and 10 become -3 and -10. With neither bit all distances
    // become 0 and no longer count.
    const float side = sorting & SortingCriteria::kBackToFront   ? -1.f
                       : sorting & SortingCriteria::kFrontToBack ? 1.f
                                                                 : 0.f;
    for (Item& item : items) {
      if (!(sorting & SortingCriteria::kOrder)) item.order = 0;
      // Roughly: in steps that grow with the distance.
      item.distance = isRough ? std::floor(std::log2(std::max(item.distance, 1.f)) * 4) : item.distance * side;
    }
    // Translucent things at the same distance keep their order, whatever they are made of.
    const bool groups = (sorting & SortingCriteria::kStateChanges) && !(sorting & SortingCriteria::kBackToFront);
    const bool usesQueue = sorting & SortingCriteria::kQueue;
    // The materials of one renderer keep their order.
    std::ranges::stable_sort(items, [=](const Item& a, const Item& b) {
      // Compared from left to right. A key that isn't wanted is the same on both sides, so the
      // next one decides. Materials compare by address, which brings equal ones together but gives
      // no meaningful order among them.
      return std::tuple(a.order, usesQueue ? a.queue : 0, a.distance, groups ? a.material.get() : nullptr, a.turn) <
             std::tuple(b.order, usesQueue ? b.queue : 0, b.distance, groups ? b.material.get() : nullptr, b.turn);
    });
  }
};

// Settings that aren't valid leave `_content` null, which the other methods take for an invalid,
// empty list.
RendererList::RendererList(RendererListSettings settings) {
  if (!settings.IsValid()) return;
  auto content = std::make_shared<Content>();
  content->settings = std::move(settings);
  const RendererListSettings& wanted = content->settings;
  const Matrix4x4 view = wanted.camera->ViewMatrix();
  content->items.reserve(wanted.results.Renderers().size());
  for (const CullingResults::Seen& seen : wanted.results.Renderers()) {
    // The plain `renderer` pointer is only followed once `watch` has tested true. `Draw` tests
    // again, because a renderer may go between building and drawing.
    if (!seen.watch) continue;
    // Most lists take all layers, and needn't look at the objects.
    if (wanted.layers != -1 && !HasLayer(wanted.layers, seen.renderer->Owner()->layer)) continue;
    if ((wanted.renderingLayers & seen.renderer->renderingLayers) == 0) continue;
    if (wanted.excludesMoving && seen.renderer->HasMoved()) continue;
    // The view looks along negative z, so a centre at z = -7 is 7 away. This is depth along the
    // view, not the straight distance to the camera.
    const float distance = -view.TransformPoint(seen.bounds.center).z;
    int32_t index = 0;
    // The index also counts materials that `Add` turns down, as `DrawPart` needs the real slot: if
    // the second of three is left out, the items have 0 and 2.
    for (const auto& material : seen.renderer->DrawnMaterials()) content->Add(seen, material, index++, distance);
  }
  content->Sort();
  _content = std::move(content);
}

RendererList::Status RendererList::GetStatus() const {
  return !_content ? Status::Invalid : _content->items.empty() ? Status::Empty : Status::Populated;
}
int32_t RendererList::Count() const { return _content ? static_cast<int32_t>(_content->items.size()) : 0; }

void RendererList::Draw() const {
  if (!_content) return;
  const RendererListSettings& settings = _content->settings;
  // Holds for the whole list, and is taken back after the last flush so that later drawing follows
  // its passes again.
  Gpu::SetDepthState(settings.depth);
  for (const Item& item : _content->items) {
    const auto& [renderer, watch, bounds] = *item.seen;
    if (!watch) continue;
    // Sprites collected so far come earlier in the list, so they must be drawn before this part.
    if (!item.isSprite) SpriteBatch::Flush();
    if (settings.perObjectData & kNeedsValues) SetObjectValues(*renderer, bounds, settings);
    // The renderer's own material still decided whether and where the part is in the list. Here it
    // is replaced, and one pass is drawn instead of all that have the tags.
    if (settings.overrideMaterial) {
      renderer->DrawPart(item.index, *settings.overrideMaterial, settings.overridePass);
      continue;
    }
    for (int32_t pass : *item.passes) renderer->DrawPart(item.index, *item.material, pass);
  }
  // The last sprites are still waiting, and must be drawn while the list's depth state holds.
  SpriteBatch::Flush();
  Gpu::SetDepthState(std::nullopt);
  // Lists that don't ask for lightmaps must not get the last object's.
  if (settings.perObjectData & PerObjectData::kLightmaps) Graphics::SetGlobalVector(kLightmapPlace, {});
}

}  // namespace Engine
