#include "engine/ui/pointer_hits.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <tuple>
#include <unordered_set>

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

/// A camera that draws at a point of the screen.
struct View {
  Ref<Camera> camera;
  CameraClear clear;
  int32_t layers;  // that one sees through it there
};

/// The last one comes first, since it draws over the others.
std::vector<View> ViewsAt(const Vector2& screen) {
  std::vector<View> views;
  int32_t unhidden = -1;
  const auto cameras = Camera::Drawn();
  for (const auto& [camera, clear] : std::views::reverse(cameras)) {
    if (!camera->PixelRect().Contains(screen)) continue;
    views.push_back({camera, clear, camera->layers & unhidden});
    if (clear == CameraClear::Skybox || clear == CameraClear::Color) unhidden &= camera->layers;
  }
  return views;
}

/// The camera through which one sees a canvas: that of its events, or else the last one that shows it.
Ref<Camera> CameraOf(const Canvas& canvas, const std::vector<View>& views) {
  const Ref<Camera> usual = canvas.EventCamera();
  Ref<Camera> last;
  for (const View& view : views) {
    if (!HasLayer(view.layers, canvas.Owner()->layer)) continue;
    if (view.camera == usual) return usual;
    if (!last) last = view.camera;
  }
  return last;
}

bool IsDrawn(const Renderer& renderer) {
  const auto& material = renderer.DrawnMaterials().front();
  return renderer.IsActiveAndEnabled() && material && !material->IsDestroyed() && material->GetShader();
}

/// How far away a ray enters a renderer, which may be turned within its bounds.
std::optional<float> EntryInto(const Renderer& renderer, const Bounds& bounds, const Ray& ray) {
  float distance = 0;
  if (!bounds.Raycast(ray, distance)) return std::nullopt;
  const std::optional<Bounds> own = renderer.OwnBounds();
  const Matrix4x4 toLocal = renderer.GetTransform()->ToLocal();
  if (!own || toLocal == Matrix4x4()) return distance;  // a scale of 0 can't be undone
  const Ray local{toLocal.TransformPoint(ray.origin), toLocal.TransformVector(ray.direction)};
  return own->Raycast(local, distance) ? std::optional(distance) : std::nullopt;
}

/// How a camera looks at a point of the screen.
struct Gaze {
  explicit Gaze(const Camera& camera, const Vector2& screen)
      : ray(camera.ScreenRay({screen.x, screen.y, 0})), toCamera(camera.ViewMatrix()) {}
  float DistanceTo(const Vector3& point) const { return -toCamera.TransformPoint(point).z; }

  Ray ray;
  Matrix4x4 toCamera;
};

/// What shows an object at a place.
struct Part {
  Ref<Renderer> renderer;
  bool isDrawn = false;
  std::optional<float> entry;  // of the ray that leads there
};

/// The renderers of an object and below it that are seen at a point, or else the one of them that lies in front. Those below
/// that have a collider themselves don't belong to it.
std::vector<Part> PartsBelow(const Ref<SceneObject>& object, const Gaze& gaze) {
  std::vector<Part> seen;
  Ref<Renderer> front;
  std::tuple<int32_t, float, uint64_t> frontRank;
  const auto parts = object->GetComponentsInChildren<Renderer>();
  for (const Ref<Renderer>& part : std::views::reverse(parts)) {  // the front is usually near the end
    const Bounds bounds = part->Bounds();
    const std::optional<float> entry = IsDrawn(*part) ? EntryInto(*part, bounds, gaze.ray) : std::nullopt;
    if (!entry && !seen.empty()) continue;
    const std::tuple rank(part->sortingOrder, -gaze.DistanceTo(bounds.center), part->Turn());
    if (!entry && front && rank < frontRank) continue;
    const Ref<SceneObject> owner = part->Owner();
    if (owner != object && (owner->GetComponent<Collider>() || owner->GetComponent<Collider2D>())) continue;
    if (entry) seen.push_back({part, true, entry});
    else std::tie(front, frontRank) = std::tuple(part, rank);
  }
  if (seen.empty() && front) seen.push_back({front, IsDrawn(*front)});
  return seen;
}

/// What shows an object at a point: the canvas of a widget, the object's own renderer, or its parts. It may be a single
/// part without a renderer.
std::vector<Part> PartsOf(const Ref<SceneObject>& object, const Gaze& gaze) {
  if (!object->GetComponent<Graphic>()) {
    const Ref<Renderer> own = object->GetComponent<Renderer>();
    if (own && IsDrawn(*own)) return {{own, true, EntryInto(*own, own->Bounds(), gaze.ray)}};
    if (auto parts = PartsBelow(object, gaze); !parts.empty()) return parts;
  }
  const Ref<Canvas> canvas = CanvasPainter::DrawnWith(object.Get());
  const Ref<Renderer> all = canvas ? canvas->Owner()->GetComponent<Renderer>() : nullptr;
  return {{all, all && IsDrawn(*all)}};
}

/// What a renderer shows of a hit, and when it is drawn.
struct Seen {
  const UiHit* hit;
  float depth;        // the distance of what is seen there
  ptrdiff_t view;     // its place among all views
  bool isOpaque;      // and so drawn before what isn't
  int32_t order = 0;  // These four sort what isn't opaque, as in `RendererList`.
  int32_t queue = 0;
  float distance = 0;
  uint64_t turn = 0;
};

/// Adds all that one sees of a hit.
void Look(const UiHit& hit, const Vector2& screen, const std::vector<View>& views, std::vector<Seen>& all) {
  const ptrdiff_t view = std::ranges::find(views, hit.camera, &View::camera) - views.begin();
  const Gaze gaze(*hit.camera, screen);
  const float depth = gaze.DistanceTo(hit.worldPosition);
  for (const auto& [renderer, isDrawn, entry] : PartsOf(hit.object, gaze)) {
    // A place to touch that shows nothing hides nothing.
    const int32_t queue = (isDrawn ? renderer->DrawnMaterials().front() : Stock::Sprites())->RenderQueue();
    Seen& seen = all.emplace_back(&hit, depth, view, queue <= RendererList::kLastOpaque, 0, queue, depth);
    if (!renderer) continue;
    const Ref<Canvas> canvas = renderer->Owner()->GetComponent<Canvas>();
    seen.order = renderer->sortingOrder;
    // The box of a canvas takes time.
    seen.distance = gaze.DistanceTo(canvas ? canvas->SortingPoint() : renderer->Bounds().center);
    seen.turn = renderer->Turn();
    // A collider may begin before what is seen.
    if (!canvas && entry) seen.depth = std::max(depth, gaze.DistanceTo(gaze.ray.GetPoint(*entry)));
  }
}

/// Sorts hits as one sees them, and leaves out what is too far away. Overlays come first. They keep their order, and so do
/// the widgets of each canvas.
std::vector<UiHit> FrontFirst(const std::vector<UiHit>& hits, const Vector2& screen, const std::vector<View>& views) {
  constexpr float kExact = 0.9999f;  // Places that are hit aren't.
  std::vector<UiHit> sorted;
  std::vector<Seen> all, picture;  // the last one of the picture lies in front
  for (const UiHit& hit : hits) {
    if (hit.camera) Look(hit, screen, views, all);
    else sorted.push_back(hit);
  }
  std::erase_if(all, [](const Seen& seen) { return seen.depth * kExact > seen.hit->camera->farPlane; });
  std::ranges::stable_sort(all, std::greater(), [](const Seen& seen) {
    return std::tuple(-seen.view, !seen.isOpaque, seen.order, seen.queue, -seen.distance, seen.turn);
  });
  // As it is drawn, each comes to the front, or else behind all that hide it.
  for (const Seen& next : std::views::reverse(all)) {
    const auto hidesNext = [&](const Seen& before) {
      const auto later = std::ranges::subrange(views.begin() + next.view, views.begin() + before.view);
      return before.isOpaque && before.depth < next.depth * kExact &&
             std::ranges::all_of(later, [](const View& view) { return view.clear == CameraClear::Nothing; });
    };
    picture.insert(std::ranges::find_if(picture, hidesNext), next);
  }
  std::unordered_set<const UiHit*> taken;
  for (const Seen& seen : std::views::reverse(picture)) {
    if (taken.insert(seen.hit).second) sorted.push_back(*seen.hit);
  }
  return sorted;
}

}  // namespace

void PointerHits::AddSource(Source source) { Sources().push_back(std::move(source)); }

int32_t PointerHits::LayersAt(const Vector2& screen, const Camera& camera) {
  for (const View& view : ViewsAt(screen)) {
    if (view.camera.Get() == &camera) return view.layers;
  }
  return 0;
}

std::vector<UiHit> PointerHits::At(const Vector2& screen, const UiHit* also) {
  CanvasPainter::UpdateAll();
  const std::vector<View> views = ViewsAt(screen);
  std::vector<UiHit> hits;
  auto canvases = Canvas::All();
  std::ranges::reverse(canvases);
  const Ref<Canvas> canvasOfAlso = also ? CanvasPainter::DrawnWith(also->object.Get()) : nullptr;
  for (const Ref<Canvas>& canvas : canvases) {
    const bool isOverlay = canvas->IsOverlay();
    const Ref<Camera> camera = isOverlay ? nullptr : CameraOf(*canvas, views);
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
  return FrontFirst(hits, screen, views);
}

}  // namespace Engine
