#include "engine/ui/canvas_painter.h"

#include <algorithm>
#include <unordered_map>

#include "engine/core/guarded.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/quad_stream.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"

namespace Engine {
namespace {

constexpr size_t kSlots = 8, kMasks = 4;

/// Chooses among several textures, so that images and letters between them are drawn together; and clips to masks.
constexpr std::string_view kShader = R"(
shader "UI/Default"
keywords MASKED ONE_MASK
property _Texture0 texture white
queue transparent
pass colour cull=off depth-test=always depth-write=off blend=alpha
  vertex
    out vec2 uv; out vec4 color; out vec3 worldPosition; flat out int slot;
    void main() {
      uv = inUv0.xy; color = inColor; slot = int(inUv1.x + 0.5); worldPosition = inPosition.xyz;
      gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0);
    }
  fragment
    uniform sampler2D _Texture0, _Texture1, _Texture2, _Texture3, _Texture4, _Texture5, _Texture6, _Texture7;
    in vec2 uv; in vec4 color; in vec3 worldPosition; flat in int slot; out vec4 pixel;
    void main() {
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
      pixel *= color;
    #ifdef MASKED
      pixel.a *= Shown(worldPosition);
    #endif
    }
)";

constexpr std::string_view kMaskFunction = R"(
    uniform sampler2D _ClipTexture0, _ClipTexture1, _ClipTexture2, _ClipTexture3;
    uniform mat4 _ClipSpace[4]; uniform vec4 _ClipUv[4]; uniform int _Clips;
    float Through(sampler2D shape, int mask, vec3 worldPosition) {
      vec2 place = (_ClipSpace[mask] * vec4(worldPosition, 1.0)).xy;
      float alpha = texture(shape, _ClipUv[mask].xy + place * _ClipUv[mask].zw).a;
      return any(lessThan(place, vec2(0.0))) || any(greaterThan(place, vec2(1.0))) ? 0.0 : alpha;
    }
    float Shown(vec3 worldPosition) {
      float shown = 1.0;
      if (_Clips > 0) shown *= Through(_ClipTexture0, 0, worldPosition);
    #ifndef ONE_MASK
      if (_Clips > 1) shown *= Through(_ClipTexture1, 1, worldPosition);
      if (_Clips > 2) shown *= Through(_ClipTexture2, 2, worldPosition);
      if (_Clips > 3) shown *= Through(_ClipTexture3, 3, worldPosition);
    #endif
      return shown;
    }
)";

/// What is drawn in one call.
struct Batch {
  std::shared_ptr<Material> material;  // none is the engine's own
  std::vector<std::shared_ptr<Texture>> textures;
  Ref<Mask> mask;
  int32_t first = 0;
  int32_t count = 0;
};

/// A canvas as it was drawn last.
struct Picture {
  struct Entry {
    Ref<Graphic> graphic;
    const Transform* transform;
    uint32_t version;
    size_t first;
    std::shared_ptr<UiGeometry> geometry;
    float alpha;
    float slot;
    const Texture* texture;
  };
  /// A field that anybody may set without telling the canvas.
  struct Setting {
    Ref<Component> component;
    const bool* field;
    bool value;
  };
  std::vector<Ref<Graphic>> graphics;
  std::vector<Setting> settings;
  std::vector<Entry> entries;
  std::vector<Batch> batches;
  Gpu::QuadStream stream;
  bool isChanged = true;
  bool isSent = false;
};

std::unordered_map<const Canvas*, std::unique_ptr<Picture>>& Pictures() {
  static auto& pictures = *new std::unordered_map<const Canvas*, std::unique_ptr<Picture>>();
  return pictures;
}

/// The engine's own, for so many masks. Some devices run every line of a shader, whatever its conditions say, so those
/// without a mask have a variant that says nothing of masks.
const std::shared_ptr<Material>& OwnMaterial(size_t masks = 0) {
  static const auto& materials = *new std::array<std::shared_ptr<Material>, 3>([] {
    const auto shader = Shader::Parse(ClippedToMasks(kShader));
    const auto plain = std::make_shared<Material>(shader), one = std::make_shared<Material>(shader),
               nested = std::make_shared<Material>(shader);
    one->SetKeywords({"MASKED", "ONE_MASK"});
    nested->SetKeywords({"MASKED"});
    return std::array{plain, one, nested};
  }());
  return materials[std::min(masks, materials.size() - 1)];
}

/// What a widget inherits from those above it.
struct Inherited {
  float alpha = 1;
  Ref<Mask> mask;
};

void Gather(const SceneObject& object, Inherited inherited, Picture& picture,
            std::vector<std::pair<Ref<Graphic>, Inherited>>& found) {
  if (object.IsDestroyed() || !object.ActiveSelf()) return;
  if (const Ref<OpacityGroup> group = object.GetComponent<OpacityGroup>(); group && group->Enabled()) {
    inherited.alpha = group->ignoresParents ? group->Alpha() : inherited.alpha * group->Alpha();
    picture.settings.push_back({group, &group->ignoresParents, group->ignoresParents});
  }
  const Ref<Mask> mask = object.GetComponent<Mask>();
  const bool masks = mask && mask->Enabled();
  if (masks) picture.settings.push_back({mask, &mask->showsGraphic, mask->showsGraphic});
  for (const Ref<Graphic>& graphic : object.GetComponents<Graphic>()) {
    if (!graphic->IsActiveAndEnabled()) continue;
    picture.graphics.push_back(graphic);
    picture.settings.push_back({graphic, &graphic->maskable, graphic->maskable});
    if (!masks || mask->showsGraphic) found.emplace_back(graphic, inherited);
  }
  if (masks) inherited.mask = mask;
  for (const auto& child : object.Children()) Gather(*child, inherited, picture, found);
}

void Write(Picture& picture, const Picture::Entry& entry) {
  const Matrix4x4& toWorld = entry.transform->ToWorld();
  auto* next = &picture.stream.Vertices()[entry.first];
  for (const UiVertex& vertex : entry.geometry->vertices) {
    Color32 color = vertex.color;
    color.a = static_cast<uint8_t>(static_cast<float>(color.a) * entry.alpha + 0.5f);
    *next++ = {toWorld.TransformPoint(vertex.position), vertex.uv, color, entry.slot};
  }
  picture.isSent = false;
}

/// The place of a texture in the batch, or none when it is full.
std::optional<size_t> SlotFor(Batch& batch, const std::shared_ptr<Texture>& texture) {
  const auto found = std::ranges::find(batch.textures, texture);
  const auto slot = static_cast<size_t>(found - batch.textures.begin());
  if (found == batch.textures.end()) {
    if (slot == kSlots) return std::nullopt;
    batch.textures.push_back(texture);
  }
  return slot;
}

}  // namespace

std::string ClippedToMasks(std::string_view shader) {
  std::string text(shader);
  const std::string_view begin = "  fragment\n";
  return text.insert(text.find(begin) + begin.size(), kMaskFunction);
}

/// Draws a canvas as a part of the world. The canvas adds it to its own object.
class CanvasRenderer : public Renderer {
 public:
  Engine::Bounds Bounds() const override { return GetTransform().As<UiTransform>()->BoundsWithChildren(nullptr); }

 protected:
  std::shared_ptr<Material> DefaultMaterial() const override { return OwnMaterial(); }
  void GetReady() override { CanvasPainter::UpdateAll(); }  // overlays come after all cameras, which is too late
  void DrawPart(int32_t, const Material&, int32_t) override;
};

namespace {

/// Whether something has gone or changed that doesn't mark its canvas as changed.
bool IsOutdated(const Picture& picture) {
  return std::ranges::any_of(
             picture.settings,
             [](const Picture::Setting& setting) { return !setting.component || *setting.field != setting.value; }) ||
         std::ranges::any_of(picture.entries, [](const Picture::Entry& entry) {
           return entry.graphic->MainTexture().get() != entry.texture;
         });
}

void Build(const Canvas& canvas, Picture& picture) {
  picture.isChanged = false;
  picture.graphics.clear();
  picture.settings.clear();
  picture.entries.clear();
  picture.batches.clear();
  auto& vertices = picture.stream.Vertices();
  vertices.clear();
  std::vector<std::pair<Ref<Graphic>, Inherited>> found;
  Gather(*canvas.Owner(), {}, picture, found);

  for (const auto& [graphic, inherited] : found) {
    const auto geometry = CanvasPainter::GeometryOf(*graphic);
    if (geometry->vertices.empty() || inherited.alpha <= 0) continue;
    const Ref<Mask> mask = graphic->maskable ? inherited.mask : nullptr;
    const auto& material = graphic->GetMaterial();
    const auto texture = graphic->MainTexture();
    auto fits = [&](const Batch& batch) { return batch.material == material && batch.mask == mask; };
    std::optional<size_t> slot;
    if (!picture.batches.empty() && fits(picture.batches.back())) {
      Batch& last = picture.batches.back();
      if (!material) slot = SlotFor(last, texture);
      else if (last.textures.front() == texture) slot = 0;
    }
    if (!slot) {
      picture.batches.push_back({material, {texture}, mask, static_cast<int32_t>(vertices.size())});
      slot = 0;
    }
    const Ref<Transform> transform = graphic->GetTransform();
    picture.entries.push_back({graphic, transform.Get(), transform->Version(), vertices.size(), geometry,
                               inherited.alpha, static_cast<float>(*slot), texture.get()});
    vertices.resize(vertices.size() + geometry->vertices.size());
    picture.batches.back().count += static_cast<int32_t>(geometry->vertices.size());
    Write(picture, picture.entries.back());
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

/// Has the shader clip to a mask and to those above it, and returns their number.
size_t Clip(const Ref<Mask>& innermost, Gpu::PropertyBlock& own) {
  static const int32_t kClips = Shader::PropertyId("_Clips"), kSpace = Shader::PropertyId("_ClipSpace"),
                       kUv = Shader::PropertyId("_ClipUv");
  static const auto kTextures = IdsOf<kMasks>("_ClipTexture");
  std::vector<float> spaces, uvs;
  size_t count = 0;
  for (Ref<SceneObject> object = innermost->Owner(); object && count < kMasks; object = object->Parent()) {
    const Ref<Mask> mask = object->GetComponent<Mask>();
    if (!mask || !mask->Enabled()) continue;
    const Ref<UiTransform> rectangle = mask->GetTransform().As<UiTransform>();
    const Rect rect = rectangle->GetRect();
    const Matrix4x4 toUnit = Matrix4x4::Scale({1 / rect.width, 1 / rect.height, 1}) *
                             Matrix4x4::Translate({-rect.x, -rect.y, 0}) * rectangle->ToLocal();
    spaces.insert(spaces.end(), toUnit.Data(), toUnit.Data() + 16);
    const Ref<Graphic> shape = object->GetComponent<Graphic>();
    const Ref<Image> image = shape ? shape.As<Image>() : nullptr;
    const Rect uv = image && image->GetSprite() ? image->GetSprite()->UvRect() : Rect{0, 0, 1, 1};
    uvs.insert(uvs.end(), {uv.x, uv.y, uv.width, uv.height});
    own.SetTexture(kTextures[count++], shape ? shape->MainTexture() : nullptr);
  }
  const auto clips = static_cast<float>(count);
  own.SetRaw(kClips, {&clips, 1});
  own.SetRaw(kSpace, spaces);
  own.SetRaw(kUv, uvs);
  return count;
}

void Draw(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  if (found == Pictures().end() || found->second->batches.empty()) return;
  Picture& picture = *found->second;
  static const auto kTextures = IdsOf<kSlots>("_Texture");
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex");
  for (const Batch& batch : picture.batches) {
    Gpu::PropertyBlock own;
    if (batch.material) own.SetTexture(kMainTexture, batch.textures.front());
    else
      for (size_t i = 0; i < batch.textures.size(); ++i) own.SetTexture(kTextures[i], batch.textures[i]);
    const size_t masks = batch.mask ? Clip(batch.mask, own) : 0;
    const Material& material = batch.material ? *batch.material : *OwnMaterial(masks);
    if (!Gpu::UsePass(material, 0, {Matrix4x4::Identity(), &own})) continue;
    if (!std::exchange(picture.isSent, true)) picture.stream.SendTriangles();
    picture.stream.DrawTrianglesAgain(batch.first, batch.count);
  }
}

void DrawOverlays() {
  CanvasPainter::UpdateAll();
  bool isReady = false;
  for (const Ref<Canvas>& canvas : Canvas::All()) {
    if (canvas->mode != CanvasMode::Overlay && canvas->EventCamera()) continue;
    if (canvas->mode == CanvasMode::World) continue;
    if (!std::exchange(isReady, true)) {
      const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
      Gpu::DrawInto(nullptr, {0, 0, width, height});
      Gpu::SetView(Matrix4x4::Scale({1, 1, -1}), Matrix4x4::Orthographic(0, width, 0, height, -10000, 10000));
    }
    Draw(*canvas);
  }
}

const bool joined = [] {
  Rendering::Overlays() += &DrawOverlays;
  return true;
}();

/// The root canvas above an object, or none.
const Canvas* RootOf(const SceneObject* object) {
  const Ref<Canvas> canvas = object ? object->GetComponentInParents<Canvas>() : nullptr;
  return canvas ? canvas->Root().Get() : nullptr;
}

}  // namespace

void CanvasRenderer::DrawPart(int32_t, const Material&, int32_t) {
  if (const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>()) Draw(*canvas);
}

std::shared_ptr<UiGeometry> CanvasPainter::GeometryOf(Graphic& graphic) {
  if (graphic._geometry) return graphic._geometry;
  auto geometry = std::make_shared<UiGeometry>();
  Guarded([&] {
    graphic.BuildGeometry(geometry);
    for (const Ref<Component>& component : graphic.Owner()->GetComponents<Component>()) {
      const Ref<IGeometryModifier> modifier = component.As<IGeometryModifier>();
      if (modifier && component->IsActiveAndEnabled()) modifier->Modify(geometry);
    }
  });
  return graphic._geometry = geometry;
}

void CanvasPainter::MarkChanged(const SceneObject* object) {
  const auto found = Pictures().find(RootOf(object));
  if (found != Pictures().end()) found->second->isChanged = true;
}

void CanvasPainter::MarkResized(const UiTransform& rectangle) {
  const Ref<SceneObject> owner = rectangle.Owner();
  if (!owner) return;
  // Widgets below take their size from it, too.
  for (const Ref<Graphic>& graphic : owner->GetComponentsInChildren<Graphic>(true)) graphic->_geometry = nullptr;
  MarkChanged(owner.Get());
}

void CanvasPainter::UpdateAll() {
  for (const Ref<Canvas>& canvas : Canvas::All()) canvas->Place();
  Layout::RebuildAll();
  UpdatePictures();
}

void CanvasPainter::UpdatePictures() {
  for (const Ref<Canvas>& canvas : Canvas::All()) {
    auto& picture = Pictures()[canvas.Get()];
    if (!picture) picture = std::make_unique<Picture>();
    if (canvas->mode != CanvasMode::Overlay && !canvas->Owner()->GetComponent<CanvasRenderer>()) {
      canvas->Owner()->AddComponent<CanvasRenderer>()->sortingOrder = canvas->sortingOrder;
    }
    if (picture->isChanged || IsOutdated(*picture)) {
      Build(*canvas, *picture);
      continue;
    }
    for (Picture::Entry& entry : picture->entries) {
      if (entry.version == entry.transform->Version()) continue;
      Write(*picture, entry);
      entry.version = entry.transform->Version();
    }
  }
}

std::span<const Ref<Graphic>> CanvasPainter::GraphicsOf(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  return found == Pictures().end() ? std::span<const Ref<Graphic>>() : found->second->graphics;
}
bool CanvasPainter::TakesPointers(const Graphic& graphic, const Vector2& screen) {
  bool ignoresGroups = false;
  for (Ref<SceneObject> object = graphic.Owner(); object; object = object->Parent()) {
    const Ref<OpacityGroup> group = object->GetComponent<OpacityGroup>();
    if (group && group->Enabled() && !ignoresGroups) {
      if (!group->blocksPointers) return false;
      ignoresGroups = group->ignoresParents;
    }
    const Ref<Mask> mask = object == graphic.Owner() || !graphic.maskable ? nullptr : object->GetComponent<Mask>();
    if (!mask || !mask->Enabled()) continue;
    const Ref<Canvas> canvas = object->GetComponentInParents<Canvas>();
    const Ref<UiTransform> rectangle = mask->GetTransform().As<UiTransform>();
    if (canvas && !rectangle->ContainsScreenPoint(screen, canvas->EventCamera())) return false;
  }
  return true;
}
void CanvasPainter::Forget(const Canvas& canvas) { Pictures().erase(&canvas); }
int32_t CanvasPainter::BatchCount(const Canvas& canvas) {
  const auto found = Pictures().find(&canvas);
  return found == Pictures().end() ? 0 : static_cast<int32_t>(found->second->batches.size());
}

}  // namespace Engine
