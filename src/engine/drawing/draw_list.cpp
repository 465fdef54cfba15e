/*
 * Gathers what one camera sees, tells the receivers of those renderers, sorts their materials and
 * draws them. The constructor marks each renderer in view with `_isSeen` and adds one item per
 * material; `Draw` then goes through the sorted items for one part. `EndFrame` has to follow the
 * last camera of the frame, because it turns the marks of all lists into `_isVisible` and tells
 * those that dropped out of view.
 */
#include "engine/drawing/draw_list.h"

#include <algorithm>
#include <tuple>

#include "engine/core/guarded.h"
#include "engine/drawing/sprite_batch.h"
#include "engine/drawing/stock.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

// The sort and `Draw` both split here, so they have to agree: queue 2500 still counts as opaque,
// 2501 doesn't.
constexpr int32_t kLastOpaque = 2500;

/// The six sides of a camera's view. A box that lies behind one of them isn't seen.
class View {
 public:
  // A point is in view while x, y and z lie between -w and w, so each side is the last row plus or
  // minus one of the others. The sides aren't normalized, since `Sees` asks for the sign alone.
  explicit View(const Matrix4x4& viewProjection) {
    const Vector4 last = viewProjection.GetRow(3);
    for (int32_t i = 0; i < 3; ++i) {
      const Vector4 row = viewProjection.GetRow(i);
      _sides[static_cast<size_t>(i) * 2] = last + row;
      _sides[static_cast<size_t>(i) * 2 + 1] = last - row;
    }
  }
  bool Sees(const Bounds& bounds) const {
    const Vector3 half = bounds.size / 2;
    return std::ranges::all_of(_sides, [&](const Vector4& side) {
      // How far the box reaches towards the inside of this side. For the side x >= 0, a box with
      // its centre at x = -1 and a width of 4 reaches 2, and -1 + 2 >= 0 keeps it.
      const float reach = std::fabs(side.x) * half.x + std::fabs(side.y) * half.y + std::fabs(side.z) * half.z;
      return Vector3::Dot(side.XYZ(), bounds.center) + side.w + reach >= 0;
    });
  }

 private:
  std::array<Vector4, 6> _sides;
};

}  // namespace

std::vector<Renderer*>& DrawList::Renderers() {
  static auto& renderers = *new std::vector<Renderer*>();
  return renderers;
}

DrawList::DrawList(Camera& camera) {
  const Matrix4x4 view = camera.ViewMatrix();
  const View sight(camera.ProjectionMatrix() * view);
  // Receivers hear of it after the loop, since what they do may change the list of renderers that
  // it walks.
  std::vector<std::pair<Ref<Renderer>, std::vector<IVisibilityReceiver*>>> told;
  _items.reserve(Renderers().size());
  for (Renderer* renderer : Renderers()) {
    if (renderer->IsDestroyed() || (camera.layers >> renderer->Owner()->layer & 1) == 0) continue;
    const Bounds bounds = renderer->Bounds();
    if (!sight.Sees(bounds)) continue;
    renderer->_isSeen = true;
    const auto receivers = renderer->Receivers();
    if (!receivers.empty()) told.emplace_back(renderer, std::vector(receivers.begin(), receivers.end()));

    const float distance = -view.TransformPoint(bounds.center).z;
    if (renderer->_materials.empty()) {
      renderer->_default = renderer->DefaultMaterial();
      if (const auto& material = renderer->_default) {
        _items.push_back({renderer, renderer, material, 0, renderer->sortingOrder, material->RenderQueue(), distance});
      }
    }
    for (size_t i = 0; i < renderer->_materials.size(); ++i) {
      const auto& material = renderer->_materials[i];
      if (!material || material->IsDestroyed()) continue;
      _items.push_back({renderer, renderer, material, static_cast<int32_t>(i), renderer->sortingOrder,
                        material->RenderQueue(), distance});
    }
  }
  for (const auto& [renderer, receivers] : told) {
    for (IVisibilityReceiver* receiver : receivers) {
      // A receiver may destroy the renderer, hence the check before each call. `_isVisible`
      // changes after the inner loop, or else the second receiver would miss `OnBecameVisible`.
      if (!renderer) break;
      if (!renderer->_isVisible) Guarded([&] { receiver->OnBecameVisible(); });
      if (renderer) Guarded([&] { receiver->OnWillBeDrawn(); });
    }
    if (renderer) renderer->_isVisible = true;
  }

  // Opaque things from front to back, so that little is drawn twice; the others from back to front. What was added
  // earlier comes first among equals.
  std::ranges::stable_sort(_items, [&](const Item& a, const Item& b) {
    const bool isOpaque = a.queue <= kLastOpaque, otherIsOpaque = b.queue <= kLastOpaque;
    if (isOpaque != otherIsOpaque) return isOpaque;
    const float side = isOpaque ? (camera.opaqueSorting == OpaqueSorting::None ? 0.f : 1.f) : -1.f;
    // With distances 2 and 5, opaque things compare 2 < 5 and the nearer comes first; the others
    // compare -5 < -2 and the farther does. Without opaque sorting the distances count as 0.
    return std::tuple(a.order, a.queue, a.distance * side) < std::tuple(b.order, b.queue, b.distance * side);
  });
}

void DrawList::Draw(Part part) const {
  for (const Item& item : _items) {
    if ((item.queue <= kLastOpaque) != (part == Part::Opaque) || !item.watch) continue;
    const bool isSprite = dynamic_cast<const SpriteRenderer*>(item.renderer) != nullptr;
    // Sprites gathered so far have to go out before anything else draws, or they would lose their
    // place in the order.
    if (!isSprite) SpriteBatch::Flush();
    const int32_t passes = item.material->GetShader() ? item.material->GetShader()->PassCount() : 0;
    for (int32_t pass = 0; pass < passes; ++pass) item.renderer->DrawPart(item.index, *item.material, pass);
  }
  SpriteBatch::Flush();
}

void DrawList::EndFrame() {
  std::vector<Ref<Renderer>> gone;
  for (Renderer* renderer : Renderers()) {
    // This has to compare the marks before the next line moves `_isSeen` into `_isVisible` and
    // clears it for the coming frame.
    if (!renderer->_isSeen && renderer->_isVisible) gone.emplace_back(renderer);
    renderer->_isVisible = std::exchange(renderer->_isSeen, false);
  }
  for (const Ref<Renderer>& renderer : gone) {
    if (!renderer) continue;
    const auto receivers = renderer->Receivers();
    for (IVisibilityReceiver* receiver : std::vector(receivers.begin(), receivers.end())) {
      if (renderer) Guarded([&] { receiver->OnBecameInvisible(); });
    }
  }
}

}  // namespace Engine
