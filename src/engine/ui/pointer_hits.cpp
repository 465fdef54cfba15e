#include "engine/ui/pointer_hits.h"

#include <algorithm>
#include <limits>

#include "engine/drawing/forward_pipeline.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/renderer_list.h"
#include "engine/drawing/stock.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"

namespace Engine {
namespace {

std::vector<PointerHits::Source>& Sources() {
  static auto& sources = *new std::vector<PointerHits::Source>();
  return sources;
}

/// What draws an object: the canvas of a widget, its own renderer, or that of a part that has no collider itself.
Ref<Renderer> RendererOf(const SceneObject& object) {
  const Ref<Renderer> own = object.GetComponent<Renderer>();
  if (own && !object.GetComponent<Graphic>()) return own;
  if (const Ref<Canvas> canvas = CanvasPainter::DrawnWith(&object)) return canvas->Owner()->GetComponent<Renderer>();
  for (const Ref<Renderer>& part : object.GetComponentsInChildren<Renderer>()) {
    const Ref<SceneObject> owner = part->Owner();
    if (!owner->GetComponent<Collider>() && !owner->GetComponent<Collider2D>()) return part;
  }
  return nullptr;
}

/// Where something lies among all that is seen at a point. What is less lies farther in front.
struct Place {
  ptrdiff_t camerasOver = -1;  // an overlay lies over what all cameras show
  float wall = 0;              // the distance of the nearest opaque thing that doesn't hide this one
  bool isWall = false;
  // What isn't opaque is drawn in this order, the last first: see `RendererList`.
  int64_t order = 0;
  int32_t queue = 0;
  float distance = 0;
  uint64_t turn = 0;
  auto operator<=>(const Place&) const = default;
};

/// The place of a hit, as if nothing opaque were there but the hit itself.
Place PlaceOf(const UiHit& hit, ptrdiff_t camerasOver) {
  const Matrix4x4 view = hit.camera->ViewMatrix();
  const auto distanceTo = [&](const Vector3& point) { return -view.TransformPoint(point).z; };
  Place place{.camerasOver = camerasOver, .wall = distanceTo(hit.worldPosition)};
  const Ref<Renderer> renderer = RendererOf(*hit.object);
  const auto material = renderer && renderer->IsActiveAndEnabled() ? renderer->DrawnMaterials().front() : nullptr;
  // A place to touch that shows nothing hides nothing.
  const bool isDrawn = material && !material->IsDestroyed() && material->GetShader();
  const int32_t queue = (isDrawn ? material : Stock::Sprites())->RenderQueue();
  place.isWall = queue <= RendererList::kLastOpaque;
  place.queue = -queue;
  place.distance = place.wall;
  if (!renderer) return place;
  const Ref<Canvas> canvas = renderer->Owner()->GetComponent<Canvas>();
  place.order = -int64_t{renderer->sortingOrder};
  place.distance = distanceTo(canvas ? canvas->SortingPoint() : renderer->Bounds().center);
  place.turn = ~renderer->Turn();
  return place;
}

/// Leaves out what is too far away to be seen. Widgets of one canvas keep their order, and so do all overlays.
std::vector<UiHit> FrontFirst(const std::vector<UiHit>& hits) {
  const auto cameras = Camera::All();
  std::vector<std::pair<Place, const UiHit*>> places;
  for (const UiHit& hit : hits) {
    const Place place = hit.camera ? PlaceOf(hit, cameras.end() - std::ranges::find(cameras, hit.camera)) : Place();
    if (!hit.camera || place.wall <= hit.camera->farPlane) places.emplace_back(place, &hit);
  }
  std::vector<Place> walls;
  for (const auto& [place, hit] : places) {
    if (place.isWall) walls.push_back(place);
  }
  for (auto& [place, hit] : places) {
    if (place.isWall) continue;
    float nearest = std::numeric_limits<float>::infinity();
    for (const Place& wall : walls) {
      if (wall.camerasOver == place.camerasOver && wall.wall >= place.wall) nearest = std::min(nearest, wall.wall);
    }
    place.wall = nearest;
  }
  std::ranges::stable_sort(places, {}, [](const auto& entry) { return entry.first; });
  std::vector<UiHit> sorted;
  for (const auto& [place, hit] : places) sorted.push_back(*hit);
  return sorted;
}

/// Whether a camera paints its background over what those before it have drawn.
bool HidesOthers(const Camera& camera) {
  const Ref<ForwardCamera> forward = camera.Owner()->GetComponent<ForwardCamera>();
  const bool isOverlay = forward && forward->isOverlay;
  return !isOverlay && (camera.clear == CameraClear::Skybox || camera.clear == CameraClear::Color);
}

}  // namespace

void PointerHits::AddSource(Source source) { Sources().push_back(std::move(source)); }

int32_t PointerHits::LayersAt(const Vector2& screen, const Camera& camera) {
  int32_t layers = 0;
  for (const Ref<Camera>& each : Camera::All()) {
    if (each->target || !each->PixelRect().Contains(screen)) continue;
    if (each.Get() == &camera) layers = camera.layers;
    else if (HidesOthers(*each)) layers &= each->layers;
  }
  return layers;
}

std::vector<UiHit> PointerHits::At(const Vector2& screen, const UiHit* also) {
  CanvasPainter::UpdateAll();
  std::vector<UiHit> hits;
  auto canvases = Canvas::All();
  std::ranges::reverse(canvases);
  const Ref<Canvas> canvasOfAlso = also ? CanvasPainter::DrawnWith(also->object.Get()) : nullptr;
  for (const Ref<Canvas>& canvas : canvases) {
    const Ref<Camera> camera = canvas->EventCamera();
    if (camera && !HasLayer(LayersAt(screen, *camera), canvas->Owner()->layer)) continue;
    const auto graphics = CanvasPainter::GraphicsOf(*canvas);
    const auto first = static_cast<ptrdiff_t>(hits.size());
    for (size_t i = graphics.size(); i-- > 0;) {
      const Ref<Graphic> graphic = graphics[i];
      if (!graphic || !graphic->raycastTarget || !graphic->IsHit(screen, camera)) continue;
      if (!CanvasPainter::TakesPointers(*graphic, screen)) continue;
      Vector3 world;
      graphic->GetRectangle()->ScreenToWorld(screen, camera, world);
      const float distance = camera ? Vector3::Distance(camera->GetTransform()->Position(), world) : 0;
      hits.push_back({graphic->Owner(), distance, world, canvas->sortingOrder, camera});
    }
    if (canvas != canvasOfAlso) continue;
    const auto isBehind = [&, place = canvas->PlaceOf(also->object)](const UiHit& hit) {
      return canvas->PlaceOf(hit.object) <= place;
    };
    hits.insert(std::find_if(hits.begin() + first, hits.end(), isBehind), *std::exchange(also, nullptr));
  }
  if (also) hits.push_back(*also);
  for (const Source& source : Sources()) source(screen, hits);
  return FrontFirst(hits);
}

}  // namespace Engine
