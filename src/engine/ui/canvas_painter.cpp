/*
 * Turns the widgets of each canvas into batches of triangles and draws them, as part of a camera's
 * picture or over everything. `UpdateAll` fits canvases to the screen, then rebuilds the layout,
 * then brings the pictures up to date, as each step needs the result of the one before. A picture
 * keeps the vertices, the batches and an entry for each widget drawn. `MarkChanged` only flags it
 * for a rebuild, while a widget that has merely moved gets its vertices written again in place.
 * `Draw` then makes a call for each batch, from `CanvasRenderer` or, for overlays, from
 * `DrawOverlays`.
 */
#include "engine/ui/canvas_painter.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/guarded.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/changes.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/full_size.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/quad_stream.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "engine/ui/mask.h"
#include "engine/ui/opacity_groups.h"

namespace Engine {
namespace {

// Must match the shader below, which names its textures from `_Texture0` to `_Texture7` and has a
// case for each slot.
constexpr size_t kSlots = 8;

/// Chooses among several textures, so that small images and letters between them are drawn together; and clips to masks.
/// The colours in a camera's picture are multiplied by their alpha already.
constexpr std::string_view kCanvasShader = R"(
shader "UI/Default"
keywords SEVERAL MASKED ONE_MASK
property _Texture0 texture white
queue transparent
pass colour cull=off depth-test=always depth-write=off blend=one,one-minus-source-alpha
  vertex
    out vec2 uv; out vec4 color; out vec3 worldPosition; flat out int slot;
    void main() {
      uv = inUv0.xy; color = inColor; slot = int(inUv1.x + 0.5); worldPosition = inPosition.xyz;
      gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0);
    }
  fragment
    uniform sampler2D _Texture0, _Texture1, _Texture2, _Texture3, _Texture4, _Texture5, _Texture6, _Texture7;
    uniform int _PicturesOfCameras;  // a bit for each texture
    in vec2 uv; in vec4 color; in vec3 worldPosition; flat in int slot; out vec4 pixel;
    void main() {
    #ifdef SEVERAL
      switch (slot) {
        case 1: pixel = texture(_Texture1, uv); break;
        case 2: pixel = texture(_Texture2, uv); break;
        case 3: pixel = texture(_Texture3, uv); break;
        case 4: pixel = texture(_Texture4, uv); break;
        case 5: pixel = texture(_Texture5, uv); break;
        case 6: pixel = texture(_Texture6, uv); break;
        case 7: pixel = texture(_Texture7, uv); break;
        default: pixel = texture(_Texture0, uv);
      }
    #else
      pixel = texture(_Texture0, uv);
    #endif
      // A camera's background may have a colour where it is transparent.
      pixel.rgb = (_PicturesOfCameras >> slot & 1) == 0 ? pixel.rgb * pixel.a : min(pixel.rgb, pixel.aaa);
      pixel *= vec4(color.rgb * color.a, color.a);
    #ifdef MASKED
      pixel *= Shown(worldPosition);
    #endif
    }
)";

/// What is drawn in one call.
struct Batch {
  std::shared_ptr<Material> material;  // none is the engine's own
  std::vector<std::shared_ptr<Texture>> textures;
  Ref<Mask> mask;
  // Counted in vertices of the picture's stream, not in triangles.
  int32_t first = 0;
  int32_t count = 0;
  bool isLarge = false;  // and so has one texture
};

/// What a widget has from the objects above it.
struct Inherited {
  float alpha = 1;
  Ref<Mask> mask;
  bool operator==(const Inherited&) const = default;
};
/// What a canvas that is drawn by itself has from the objects above it.
Inherited InheritedBy(const Canvas& canvas) {
  // The groups are taken from the parent on, because `Gather` starts at the canvas's own object
  // and applies the group there. Starting here at the owner would fade by it twice.
  Inherited inherited{.mask = Mask::Above(*canvas.Owner())};
  AllOpacityGroups(canvas.Owner()->Parent(), [&](const OpacityGroup& group) {
    inherited.alpha *= group.Alpha();
    return true;
  });
  return inherited;
}

/// A canvas as it was drawn last.
struct Picture {
  struct Entry {
    Ref<Graphic> graphic;
    // Not owned, and to be read only while `graphic` is still there.
    const Transform* transform;
    uint32_t version;
    size_t first;
    // In the widget's own space, so that a move needs only another `Write` and no new geometry.
    std::shared_ptr<UiGeometry> geometry;
    float alpha;
    float slot;
    bool isCut;  // to masks, and so made anew when it moves
  };
  Inherited inherited;
  // In the order of drawing. Holds widgets that draw nothing as well, such as one whose mask
  // doesn't show it, so it may be longer than `entries`.
  std::vector<Ref<Graphic>> graphics;
  std::vector<Entry> entries;
  std::vector<Batch> batches;
  Gpu::QuadStream stream;
  // True from the start, so that a new picture is built at its first update.
  bool isChanged = true;
  // Whether the vertices were sent since they were last written.
  bool isSent = false;
};

// The key is just an address and keeps no canvas alive. `UpdatePictures` drops the pictures of
// canvases that are no longer drawn by themselves.
std::unordered_map<const Canvas*, std::unique_ptr<Picture>>& Pictures() {
  static auto& pictures = *new std::unordered_map<const Canvas*, std::unique_ptr<Picture>>();
  return pictures;
}

/// The engine's own, for so many textures and masks. Some devices run every line of a shader, whatever its conditions say, so
/// what has one texture or no mask has a variant that says nothing of others.
const std::shared_ptr<Material>& OwnMaterial(size_t textures = 1, size_t masks = 0) {
  using Variants = std::array<std::shared_ptr<Material>, 6>;
  static const Variants& variants = *new Variants([] {
    const auto shader = Shader::Parse(ClippedToMasks(kCanvasShader));
    Variants made;
    // The order is that of the index below: no mask, one mask, several masks, and then the same
    // again for several textures.
    const Array<Text> keywords[] = {
        {}, {"MASKED", "ONE_MASK"}, {"MASKED"}, {"SEVERAL"}, {"SEVERAL", "MASKED", "ONE_MASK"}, {"SEVERAL", "MASKED"}};
    for (size_t i = 0; i < made.size(); ++i) {
      made[i] = std::make_shared<Material>(shader);
      made[i]->SetKeywords(keywords[i]);
    }
    return made;
  }());
  // Three textures and one mask give 1 + 3 = 4, the variant for several textures and a single
  // mask. More than two masks share the variant for two.
  return variants[std::min<size_t>(masks, 2) + (textures > 1 ? 3 : 0)];
}

// Goes depth first, an object's own widgets before those of its children, which is the order of
// drawing. `inherited` is a copy, so what one branch adds doesn't reach its siblings.
void Gather(const SceneObject& object, Inherited inherited, Picture& picture,
            std::vector<std::pair<Ref<Graphic>, Inherited>>& found) {
  if (object.IsDestroyed() || !object.ActiveSelf()) return;
  if (const Ref<OpacityGroup> group = object.GetComponent<OpacityGroup>(); group && group->Enabled()) {
    // Below an alpha of 0.5 a group with 0.8 gives 0.4, or 0.8 if it ignores its parents.
    inherited.alpha = group->IgnoresParents() ? group->Alpha() : inherited.alpha * group->Alpha();
  }
  const Ref<Mask> mask = object.GetComponent<Mask>();
  const bool masks = mask && mask->Enabled();
  for (const Ref<Graphic>& graphic : object.GetComponents<Graphic>()) {
    if (!graphic->IsActiveAndEnabled()) continue;
    picture.graphics.push_back(graphic);
    if (!masks || mask->ShowsGraphic()) found.emplace_back(graphic, inherited);
  }
  // Set only after the object's own widgets were found, so that a mask clips what is below it and
  // not its own graphic.
  if (masks) inherited.mask = mask;
  for (const auto& child : object.Children()) {
    const Ref<Canvas> canvas = child->GetComponent<Canvas>();
    // A canvas with its own sorting has a picture of its own, and below a disabled one nothing is
    // drawn. Other canvases are walked through like plain objects.
    if (canvas && (canvas->OverridesSorting() || !canvas->Enabled())) continue;
    Gather(*child, inherited, picture, found);
  }
}

void Write(Picture& picture, const Picture::Entry& entry) {
  // Reading the place matters beyond its value: a transform gets a new version only for changes
  // after it was read, and `UpdatePictures` relies on that version.
  const Matrix4x4& toWorld = entry.transform->ToWorld();
  // The stream must already have room for the entry's vertices; `Build` makes it before it calls
  // this.
  auto* next = picture.stream.Vertices().data() + entry.first;
  for (const UiVertex& vertex : entry.geometry->vertices) {
    Color32 color = vertex.color;
    // Adding a half rounds to the nearest number: 255 at an alpha of 0.5 gives 128.
    color.a = static_cast<uint8_t>(static_cast<float>(color.a) * entry.alpha + 0.5f);
    *next++ = {toWorld.TransformPoint(vertex.position), vertex.uv, color, entry.slot};
  }
  // `Draw` sends the whole stream again, even if a single widget has moved.
  picture.isSent = false;
  Gpu::MarkChanged();
}

/// Whether a widget covers so much that choosing among textures for each pixel costs more than a call of its own.
bool IsLarge(const UiGeometry& geometry) {
  constexpr float kLarge = 100 * 100;
  float area = 0;
  const std::vector<UiVertex>& corners = geometry.vertices;
  // Every three vertices are a triangle. A widget of 200 by 50 units has two of 5000 each and so
  // just counts as large. The units are the widget's own, before its transform scales them.
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    const Vector3 &a = corners[i].position, &b = corners[i + 1].position, &c = corners[i + 2].position;
    area += Vector3::Cross(b - a, c - a).Length() / 2;
  }
  return area >= kLarge;
}

/// The place of a texture in the batch, or none when there is no room for it.
std::optional<size_t> SlotFor(Batch& batch, const std::shared_ptr<Texture>& texture, bool isLarge) {
  const auto found = std::ranges::find(batch.textures, texture);
  const auto slot = static_cast<size_t>(found - batch.textures.begin());
  // A large widget may join only a batch that has no other texture, even if its own is among them.
  // With the test below this keeps a large batch at one texture.
  if (isLarge && batch.textures.size() > 1) return std::nullopt;
  if (found == batch.textures.end()) {
    // When the texture isn't found, `slot` equals the number of textures. A batch with two of them
    // gives a small widget with a third slot 2, and a batch with eight turns it away.
    if (slot == kSlots || isLarge || batch.isLarge) return std::nullopt;
    batch.textures.push_back(texture);
  }
  return slot;
}

}  // namespace

/// Draws a canvas as a part of the world. The canvas adds it to its own object.
class CanvasRenderer : public Renderer {
 public:
  Engine::Bounds Bounds() const override;
  /// Canvases lie over other things at their distance, and one over the other in the order of `Canvas::All`.
  void SetPlace(size_t place) { _turn = (uint64_t{1} << 32) + place; }

 protected:
  // `DrawPart` ignores the material it is given, as `Draw` chooses one for each batch.
  const std::shared_ptr<Material>& DefaultMaterial() const override { return OwnMaterial(); }
  void DrawPart(int32_t, const Material&, int32_t) override;
};

namespace {

void Build(const Canvas& canvas, Picture& picture) {
  // Cleared before the work, so that a mark set while widgets make their geometry isn't lost but
  // leads to another build.
  picture.isChanged = false;
  Gpu::MarkChanged();
  picture.graphics.clear();
  picture.entries.clear();
  picture.batches.clear();
  auto& vertices = picture.stream.Vertices();
  vertices.clear();
  std::vector<std::pair<Ref<Graphic>, Inherited>> found;
  Gather(*canvas.Owner(), picture.inherited, picture, found);

  for (const auto& [graphic, inherited] : found) {
    const Ref<Mask> mask = graphic->Maskable() ? inherited.mask : nullptr;
    const auto& material = graphic->GetMaterial();
    // The engine's own shader clips each pixel to the masks. Other materials can't be expected to,
    // so their triangles are cut here instead, and have to be cut again after a move.
    const bool isCut = material && mask;
    auto geometry = CanvasPainter::GeometryOf(*graphic);
    // Such widgets get no entry, so their moves cost nothing. Changes that could make them visible
    // have to mark the picture.
    if (geometry->vertices.empty() || inherited.alpha <= 0) continue;
    if (isCut) geometry = CutTo(mask, *geometry, *graphic->GetTransform());  // none may be left until it moves
    const auto texture = graphic->MainTexture();
    const bool isLarge = IsLarge(*geometry);
    auto fits = [&](const Batch& batch) { return batch.material == material && batch.mask == mask; };
    std::optional<size_t> slot;
    // Only the last batch may be joined. Adding to an earlier one would draw the widget beneath
    // those that came in between.
    if (!picture.batches.empty() && fits(picture.batches.back())) {
      Batch& last = picture.batches.back();
      // The engine's shader can choose among textures, while a widget with a material of its own
      // joins only if it has the same texture.
      if (!material) slot = SlotFor(last, texture, isLarge);
      else if (last.textures.front() == texture) slot = 0;
    }
    if (!slot) {
      picture.batches.push_back({material, {texture}, mask, static_cast<int32_t>(vertices.size())});
      slot = 0;
      // A mask may have to draw its shape, which it can't do while the canvas is drawn.
      for (Ref<Mask> above = mask; above; above = Mask::Above(*above->Owner())) above->GetShape();
    }
    const Ref<Transform> transform = graphic->GetTransform();
    // `vertices.size()` is still the old size here and so the index of the widget's first vertex.
    // The stream grows only afterwards.
    picture.entries.push_back({graphic, transform.Get(), transform->Version(), vertices.size(), geometry,
                               inherited.alpha, static_cast<float>(*slot), isCut});
    vertices.resize(vertices.size() + geometry->vertices.size());
    picture.batches.back().isLarge |= isLarge;
    picture.batches.back().count += static_cast<int32_t>(geometry->vertices.size());
    Write(picture, picture.entries.back());
    // Taken again after `Write` has read the transform, so that the next update doesn't see a move
    // where there was none.
    picture.entries.back().version = transform->Version();
  }
}

/// The properties whose names end in a number from 0 on.
template <size_t kCount>
std::array<int32_t, kCount> IdsOf(std::string_view name) {
  std::array<int32_t, kCount> ids{};
  for (size_t i = 0; i < kCount; ++i) ids[i] = Shader::PropertyId(fmt::format("{}{}", name, i));
  return ids;
}

/// A bit for each texture into which a camera has drawn.
int32_t PicturesOfCameras(const Batch& batch) {
  // Camera pictures in slots 0 and 2 give 1 + 4 = 5. The shader doesn't multiply the colours of
  // these by their alpha again. A texture that is missing or destroyed leaves its bit at 0.
  int32_t bits = 0;
  for (size_t i = 0; i < batch.textures.size(); ++i) {
    Texture* texture = batch.textures[i].get();
    if (texture && !texture->IsDestroyed() && texture->Storage().IsOfCamera()) bits |= 1 << i;
  }
  return bits;
}

/// Whether the shapes of a mask and those above it are shown at least as large as they are.
bool IsFullSize(Ref<Mask> innermost) {
  // One mask in the chain that is shown smaller than it is decides for false. Without a mask the
  // answer is true.
  for (Ref<Mask> mask = innermost; mask; mask = Mask::Above(*mask->Owner())) {
    const auto [place, uv, texture] = mask->GetShape();
    const Matrix4x4& toWorld = mask->GetTransform()->ToWorld();
    // Three corners are enough, as they fix the scale along both sides of the rectangle.
    const Gpu::QuadStream::Vertex corners[] = {
        {toWorld.TransformPoint({place.x, place.y, 0}), {uv.x, uv.y}},
        {toWorld.TransformPoint({place.x, place.y + place.height, 0}), {uv.x, uv.y + uv.height}},
        {toWorld.TransformPoint({place.x + place.width, place.y, 0}), {uv.x + uv.width, uv.y}}};
    if (!Gpu::FullSize::IsShown(corners, 3, {&texture, 1})) return false;
  }
  return true;
}

/// Other materials read pictures as they like.
bool IsFullSize(Picture& picture, const Batch& batch) {
  const auto triangles =
      std::span(picture.stream.Vertices()).subspan(static_cast<size_t>(batch.first), static_cast<size_t>(batch.count));
  return !batch.material && Gpu::FullSize::IsShown(triangles, 3, batch.textures) && IsFullSize(batch.mask);
}

void Draw(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  // A canvas that was switched on after the last update has no picture yet and is left out until
  // the next one.
  if (found == Pictures().end() || found->second->batches.empty()) return;
  Picture& picture = *found->second;
  static const auto kTextures = IdsOf<kSlots>("_Texture");
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex"),
                       kPictures = Shader::PropertyId("_PicturesOfCameras");
  for (const Batch& batch : picture.batches) {
    Gpu::PropertyBlock own;
    if (batch.material) {
      own.SetTexture(kMainTexture, batch.textures.front());
    } else {
      for (size_t i = 0; i < batch.textures.size(); ++i) own.SetTexture(kTextures[i], batch.textures[i]);
      const float pictures[] = {static_cast<float>(PicturesOfCameras(batch))};
      own.SetRaw(kPictures, pictures);
    }
    // Puts what the masks need into the block, and the number that comes back picks the variant of
    // the shader.
    const size_t masks = batch.mask ? ClipTo(batch.mask, own) : 0;
    const Material& material = batch.material ? *batch.material : *OwnMaterial(batch.textures.size(), masks);
    if (!Gpu::UsePass(material, 0, {Matrix4x4::Identity(), &own, IsFullSize(picture, batch)})) continue;
    // The first batch that can be drawn sends the vertices of all. Later batches, and other
    // cameras that see the canvas, use them again until `Write` changes some.
    if (!std::exchange(picture.isSent, true)) picture.stream.SendTriangles();
    picture.stream.DrawTrianglesAgain(batch.first, batch.count);
  }
}

void DrawOverlays() {
  // Brought up to date again here, as cameras have drawn since the frame began and things may have
  // changed meanwhile.
  CanvasPainter::UpdateAll();
  bool isReady = false;
  for (const Ref<Canvas>& canvas : Canvas::All()) {
    if (!canvas->IsOverlay()) continue;
    // The screen is made the target once, and not at all when there is no overlay.
    if (!std::exchange(isReady, true)) {
      const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
      Gpu::DrawInto(nullptr, {0, 0, width, height});
      // One unit is one pixel, with the origin in a corner. The wide range of depth keeps widgets
      // that are turned or moved out of the plane from being cut off.
      Gpu::SetView(Matrix4x4::Scale({1, 1, -1}), Matrix4x4::Orthographic(0, width, 0, height, -10000, 10000));
    }
    Draw(*canvas);
  }
}

// The value itself is of no use. Its initialiser runs when the program starts and joins the
// painter to the events of the screen and of the rendering.
const bool painterJoined = [] {
  Screen::Changed(Screen::Follower::Canvas) += &CanvasPainter::FollowScreen;
  Screen::Changed(Screen::Follower::Layout) += &Layout::RebuildAll;
  Rendering::Beginning() += &CanvasPainter::UpdateAll;
  Rendering::Overlays() += &DrawOverlays;
  return true;
}();

}  // namespace

Bounds CanvasRenderer::Bounds() const {
  const Engine::Bounds box = GetTransform().As<UiTransform>()->BoundsWithChildren(nullptr);
  const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>();
  if (!canvas) return box;
  // Cameras sort by the centres of boxes.
  const Vector3 center = canvas->SortingPoint();
  // Grows the box evenly around the sorting point until it holds everything again. A box from 0 to
  // 10 with its point at 2 gets the size max(8, 2) * 2 = 16 and reaches from -6 to 10.
  return {center, Vector3::Max(box.Max() - center, center - box.Min()) * 2};
}

void CanvasRenderer::DrawPart(int32_t, const Material&, int32_t) {
  const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>();
  // The renderer is switched off for overlays only at an update, so a canvas that has become one
  // since then is turned away here.
  if (!canvas || canvas->IsOverlay()) return;
  // What stands before a canvas hides it, whatever the materials of its widgets say.
  const auto before = Gpu::SetDepthState(DepthState{.writes = false, .test = DepthTest::LessEqual});
  Draw(*canvas);
  Gpu::SetDepthState(before);
}

std::shared_ptr<UiGeometry> CanvasPainter::GeometryOf(Graphic& graphic) {
  // Kept in the graphic and used until that drops it. `Build` cuts to masks into separate
  // geometry, so what is kept here stays whole.
  if (graphic._geometry) return graphic._geometry;
  auto geometry = std::make_shared<UiGeometry>();
  Guarded([&] {
    graphic.BuildGeometry(geometry);
    // Modifiers run in the order of the components, and each one works on what those before it
    // have left.
    for (const Ref<Component>& component : graphic.Owner()->GetComponents<Component>()) {
      const Ref<IGeometryModifier> modifier = component.As<IGeometryModifier>();
      if (modifier && component->IsActiveAndEnabled()) modifier->Modify(geometry);
    }
  });
  return graphic._geometry = geometry;
}

// Finds the nearest canvas, then climbs to the first one that is drawn by itself. A root is one,
// so the climb ends there at the latest. Without a canvas the result is null.
Ref<Canvas> CanvasPainter::DrawnWith(const SceneObject* object) {
  Ref<Canvas> canvas = object ? object->GetComponentInParents<Canvas>() : nullptr;
  while (canvas && !canvas->IsDrawnByItself()) canvas = canvas->Above();
  return canvas;
}

void CanvasPainter::MarkChanged(const SceneObject* object) {
  // No picture is found for null or for a canvas that wasn't drawn yet. Neither needs the mark, as
  // new pictures start out changed.
  const auto found = Pictures().find(DrawnWith(object).Get());
  if (found != Pictures().end()) found->second->isChanged = true;
}

void CanvasPainter::FollowScreen() {
  for (const Ref<Canvas>& canvas : Canvas::All()) {
    const Ref<CanvasScaler> scaler = canvas->Owner()->GetComponent<CanvasScaler>();
    if (scaler && scaler->IsActiveAndEnabled()) scaler->Scale();
    // Needed even after a scaler, because `SetScaleFactor` places the canvas only when the factor
    // differs. A screen or camera that has changed otherwise is noticed here.
    canvas->Place();
  }
}

void CanvasPainter::UpdateAll() {
  FollowScreen();
  Layout::RebuildAll();
  UpdatePictures();
}

void CanvasPainter::UpdatePictures() {
  static auto& overlays = *new std::vector<const Canvas*>();  // in their order
  const auto canvases = Canvas::All();
  std::vector<const Canvas*> wanted;
  std::unordered_set<const Canvas*> drawn;
  for (const Ref<Canvas>& canvas : canvases) {
    drawn.insert(canvas.Get());
    if (canvas->IsOverlay()) wanted.push_back(canvas.Get());
  }
  // `std::exchange` stores the new list and returns the old one. An overlay that has come, gone or
  // changed its order thus causes a new picture of the screen, even if no widget has changed.
  if (wanted != std::exchange(overlays, wanted)) Gpu::MarkChanged();
  const size_t gone = std::erase_if(Pictures(), [&](const auto& entry) { return !drawn.contains(entry.first); });
  // The widgets of a canvas that has gone may belong to the one around it now.
  for (const auto& [canvas, picture] : Pictures()) picture->isChanged |= gone > 0;
  size_t place = 0;
  for (const Ref<Canvas>& canvas : canvases) {
    const bool isOverlay = canvas->IsOverlay();
    Ref<CanvasRenderer> renderer = canvas->Owner()->GetComponent<CanvasRenderer>();
    // Overlays get no renderer, but one left from another mode is kept and only switched off.
    if (!renderer && !isOverlay) renderer = canvas->Owner()->AddComponent<CanvasRenderer>();
    if (renderer) {
      renderer->SetEnabled(!isOverlay);
      renderer->sortingOrder = canvas->sortingOrder;
      // Numbered in the order of `Canvas::All`, so that canvases at the same distance are drawn in
      // it.
      renderer->SetPlace(place++);
    }
    auto& picture = Pictures()[canvas.Get()];
    if (!picture) picture = std::make_unique<Picture>();
    const Inherited inherited = InheritedBy(*canvas);
    // The exchange has to come first: after `isChanged` it would be skipped and the old values
    // would stay. The comparison also catches a group or mask above a canvas with its own sorting,
    // whose marks reach only the canvas around it.
    if (std::exchange(picture->inherited, inherited) != inherited || picture->isChanged) {
      Build(*canvas, *picture);
      continue;
    }
    for (Picture::Entry& entry : picture->entries) {
      // Tested before `transform` is used, as that pointer is no longer good once the graphic has
      // gone.
      const bool isGoing = !entry.graphic;  // at the end of this frame
      if (!isGoing && entry.version == entry.transform->Version()) continue;
      if (isGoing || entry.isCut) {
        Build(*canvas, *picture);
        // `Build` has cleared and refilled the entries this loop runs over, so it must not go on.
        // They are all up to date now anyway.
        break;
      }
      Write(*picture, entry);
      entry.version = entry.transform->Version();
    }
    // What a widget's own material shows may change at any time.
    if (std::ranges::any_of(picture->batches, [](const Batch& batch) { return batch.material != nullptr; }))
      Gpu::MarkChanged();
  }
}

// The span points into the picture, so it holds only until that is built again or dropped.
std::span<const Ref<Graphic>> CanvasPainter::GraphicsOf(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  return found == Pictures().end() ? std::span<const Ref<Graphic>>() : found->second->graphics;
}
bool CanvasPainter::TakesPointers(const Graphic& graphic, const Vector2& screen, const Ref<Camera>& camera) {
  // Every group that counts for the widget has to block pointers. A widget that takes no part in
  // masking can be hit outside of masks as well.
  return AllOpacityGroups(graphic.Owner(), &OpacityGroup::blocksPointers) &&
         (!graphic.Maskable() || !Mask::Hides(*graphic.Owner(), screen, camera));
}
// The number of calls `Draw` makes at most, as a batch whose pass can't be used is skipped.
int32_t CanvasPainter::BatchCount(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  return found == Pictures().end() ? 0 : static_cast<int32_t>(found->second->batches.size());
}

}  // namespace Engine
