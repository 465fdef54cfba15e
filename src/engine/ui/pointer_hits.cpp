#include "engine/ui/pointer_hits.h"

#include <algorithm>
#include <ranges>
#include <tuple>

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

/// What draws an object at a point of the screen: the canvas of a widget, its own renderer, or the front-most of its parts
/// that have no collider themselves.
Ref<Renderer> RendererOf(const SceneObject& object, const Camera& camera, const Vector2& screen) {
  const Ref<Renderer> own = object.GetComponent<Renderer>();
  if (own && !object.GetComponent<Graphic>()) return own;
  if (const Ref<Canvas> canvas = CanvasPainter::DrawnWith(&object)) return canvas->Owner()->GetComponent<Renderer>();
  const Ray ray = camera.ScreenRay({screen.x, screen.y, 0});
  const auto placeOf = [&](const Ref<Renderer>& part) {
    float distance = 0;
    return std::pair(part->Bounds().Raycast(ray, distance), part->sortingOrder);
  };
  Ref<Renderer> front;
  for (const Ref<Renderer>& part : object.GetComponentsInChildren<Renderer>()) {
    const Ref<SceneObject> owner = part->Owner();
    if (owner->GetComponent<Collider>() || owner->GetComponent<Collider2D>()) continue;
    if (!front || placeOf(front) < placeOf(part)) front = part;
  }
  return front;
}

/// What is seen of a hit, and when it is drawn.
struct Seen {
  const UiHit* hit = nullptr;
  float depth = 0;        // the distance of the point that is hit
  ptrdiff_t camera = 0;   // its place among all; overlays are drawn after them
  bool isOpaque = false;  // and so drawn before what isn't
  int32_t order = 0;      // These four sort what isn't opaque, as in `RendererList`.
  int32_t queue = 0;
  float distance = 0;
  uint64_t turn = 0;
};

Seen Look(const UiHit& hit, const Vector2& screen, const std::vector<DrawnCamera>& cameras) {
  Seen seen{.hit = &hit, .camera = std::ranges::find(cameras, hit.camera, &DrawnCamera::camera) - cameras.begin()};
  if (!hit.camera) return seen;
  const Matrix4x4 view = hit.camera->ViewMatrix();
  const auto distanceTo = [&](const Vector3& point) { return -view.TransformPoint(point).z; };
  seen.depth = seen.distance = distanceTo(hit.worldPosition);
  const Ref<Renderer> renderer = RendererOf(*hit.object, *hit.camera, screen);
  // A place to touch that shows nothing hides nothing.
  const auto material = renderer && renderer->IsActiveAndEnabled() ? renderer->DrawnMaterials().front() : nullptr;
  const bool isDrawn = material && !material->IsDestroyed() && material->GetShader();
  seen.queue = (isDrawn ? material : Stock::Sprites())->RenderQueue();
  seen.isOpaque = seen.queue <= RendererList::kLastOpaque;
  if (!renderer) return seen;
  const Ref<Canvas> canvas = renderer->Owner()->GetComponent<Canvas>();
  seen.order = renderer->sortingOrder;
  seen.distance = distanceTo(canvas ? canvas->SortingPoint() : renderer->Bounds().center);
  seen.turn = renderer->Turn();
  return seen;
}

bool DrawsAt(const Camera& camera, const Vector2& screen) {
  return !camera.target && camera.PixelRect().Contains(screen);
}

/// The camera through which one sees a canvas at a point of the screen: that of its events, or else the last one.
Ref<Camera> CameraAt(const Vector2& screen, const Canvas& canvas) {
  auto cameras = Camera::All();
  cameras.push_back(canvas.EventCamera());
  const auto shows = [&](const Ref<Camera>& camera) {
    return camera && HasLayer(PointerHits::LayersAt(screen, *camera), canvas.Owner()->layer);
  };
  const auto found = std::ranges::find_if(cameras.rbegin(), cameras.rend(), shows);
  return found == cameras.rend() ? nullptr : *found;
}

/// Sorts hits as the cameras draw what is seen of them, and leaves out what is too far away. Widgets of one canvas keep their
/// order, and so do all overlays.
std::vector<UiHit> FrontFirst(const std::vector<UiHit>& hits, const Vector2& screen) {
  constexpr float kSamePlane = 0.9999f;  // Places that are hit aren't exact.
  const auto cameras = Camera::Drawn();
  std::vector<Seen> drawn, picture;  // the last one lies in front
  for (const UiHit& hit : std::views::reverse(hits)) {
    const Seen seen = Look(hit, screen, cameras);
    if (!hit.camera || seen.depth <= hit.camera->farPlane) drawn.push_back(seen);
  }
  std::ranges::stable_sort(drawn, {}, [](const Seen& seen) {
    return std::tuple(seen.camera, !seen.isOpaque, seen.order, seen.queue, -seen.distance, seen.turn);
  });
  for (const Seen& next : drawn) {
    const auto hidesNext = [&](const Seen& before) {
      if (!before.isOpaque || before.depth >= next.depth * kSamePlane || !next.hit->camera) return false;
      const auto between =
          std::ranges::subrange(cameras.begin() + before.camera + 1, cameras.begin() + next.camera + 1);
      return std::ranges::none_of(between, [&](const DrawnCamera& later) {
        return DrawsAt(*later.camera, screen) && later.clear != CameraClear::Nothing;
      });
    };
    picture.insert(std::ranges::find_if(picture, hidesNext), next);
  }
  std::vector<UiHit> sorted;
  for (const Seen& seen : std::views::reverse(picture)) sorted.push_back(*seen.hit);
  return sorted;
}

}  // namespace

void PointerHits::AddSource(Source source) { Sources().push_back(std::move(source)); }

int32_t PointerHits::LayersAt(const Vector2& screen, const Camera& camera) {
  int32_t layers = 0;
  for (const auto& [each, clear] : Camera::Drawn()) {
    if (!DrawsAt(*each, screen)) continue;
    if (each.Get() == &camera) layers = camera.layers;
    else if (clear == CameraClear::Skybox || clear == CameraClear::Color) layers &= each->layers;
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
    const bool isOverlay = canvas->IsOverlay();
    const Ref<Camera> camera = isOverlay ? nullptr : CameraAt(screen, *canvas);
    if (!camera && !isOverlay) continue;
    const auto graphics = CanvasPainter::GraphicsOf(*canvas);
    const auto first = static_cast<ptrdiff_t>(hits.size());
    for (size_t i = graphics.size(); i-- > 0;) {
      const Ref<Graphic> graphic = graphics[i];
      if (!graphic || !graphic->raycastTarget || !graphic->IsHit(screen, camera)) continue;
      if (!CanvasPainter::TakesPointers(*graphic, screen, camera)) continue;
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
  return FrontFirst(hits, screen);
}

}  // namespace Engine
