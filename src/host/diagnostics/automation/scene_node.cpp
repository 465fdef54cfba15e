/*
 * Measures scene objects as cameras show them, and gives the results as attributes. An `Eye`
 * projects world points to pixels counted from the upper left corner; a node gets one view for
 * each eye that may see its object, each with a rectangle and a point. The best view yields "pos"
 * and "size", the others "pos2" and "size2". UI elements are measured by their rectangle and the
 * mode of their canvas, other objects by renderer or collider. Nodes keep pointers to the eyes, so
 * the `Eyes` must outlive them.
 */
#include "host/diagnostics/automation/scene_node.h"

#include <cmath>

#include "engine/drawing/light.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"

namespace Vantor {

using namespace Engine;

namespace {

// Gives a node that no camera sees its one view, so that `_views` is never empty and `front()` is
// valid. It is recognised by its address.
const Eye kNoCamera;

Vector2 ScreenSize() { return {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())}; }
Vector2 InScreens(const Vector2& pixels) {
  const Vector2 screen = ScreenSize();
  return {pixels.x / screen.x, pixels.y / screen.y};
}
Array<float> ListOf(const Vector2& pair) { return {pair.x, pair.y}; }

const Value& ZOrders() {
  static const Value zOrders = std::make_shared<Attributes>(Attributes{{"global", 0}, {"local", 0}});
  return zOrders;
}

Attributes AttributesOf(std::span<Attributes::Entry> entries) {
  Attributes attributes;
  attributes.TakeNew(entries);
  return attributes;
}

/// What the host keeps beside the scenes' own objects.
bool BelongsToHost(std::string_view name) {
  return name.ends_with(".ogg") || name == "EventSystem" || (name.starts_with('{') && name.ends_with('}')) ||
         (name.starts_with('[') && name.ends_with(']'));
}

/// The camera that draws the canvas, or none when it has another mode.
Ref<Camera> CameraOf(const Ref<Canvas>& canvas, CanvasMode mode) {
  return canvas && canvas->Mode() == mode ? canvas->camera : nullptr;
}

}  // namespace

// The product is made once and applies the view first, then the projection. It is a snapshot: a
// camera that moves later needs a new `Eye`.
Eye::Eye(const Ref<Camera>& camera)
    : _projection(camera->ProjectionMatrix() * camera->ViewMatrix()),
      _pixels(camera->PixelRect()),
      _screenHeight(ScreenSize().y),
      _layers(camera->layers) {}

Vector2 Eye::WorldToGUIPoint(const Vector3& point) const {
  const Vector3 place = _projection.ProjectPoint(point);
  // Projected places run from -1 to 1 with y upwards. With a camera that fills a screen of 800 x
  // 600, (0, 0.5) becomes x = 400 and y = 600 - 450 = 150.
  return {
      _pixels.x + (place.x + 1) / 2 * _pixels.width, _screenHeight - (_pixels.y + (place.y + 1) / 2 * _pixels.height)};
}

Value AbstractNode::GetAttr(std::string_view name) const { return EnumerateAttrs().Get(name); }

Nodes RootNode::GetChildren(const Eyes& eyes) const {
  Nodes children;
  for (const Ref<Scene>& scene : Scene::Loaded()) {
    for (const auto& root : scene->Roots()) {
      // Roots are kept even when no camera renders them, because their children can be on other
      // layers. So `TryCreate` gives no null here.
      if (!BelongsToHost(root->Name())) children.push_back(SceneObjectNode::TryCreate(root, eyes, true));
    }
  }
  return children;
}

Attributes RootNode::EnumerateAttrs() const {
  return {{"name", "<Root>"},
          {"type", "Root"},
          {"visible", true},
          {"pos", ListOf({0, 0})},
          {"size", ListOf({0, 0})},
          {"scale", ListOf({1, 1})},
          {"anchorPoint", ListOf({0.5f, 0.5f})},
          {"zOrders", ZOrders()}};
}

std::unique_ptr<SceneObjectNode> SceneObjectNode::TryCreate(
    const std::shared_ptr<SceneObject>& object, const Eyes& eyes, bool forceKeep, const Ref<Canvas>& canvas) {
  std::vector<const Eye*> seeing;
  for (const Eye& eye : eyes.others) {
    if (eye.Renders(object->layer)) seeing.push_back(&eye);
  }
  // The main camera comes last, and also serves objects that no other camera renders. While there
  // is one, `seeing` can't be empty, and nothing is left out.
  if (eyes.main && (seeing.empty() || eyes.main->Renders(object->layer))) seeing.push_back(&*eyes.main);
  if (seeing.empty() && !forceKeep) return nullptr;
  if (seeing.empty()) seeing.push_back(&kNoCamera);
  return std::unique_ptr<SceneObjectNode>(new SceneObjectNode(object, seeing, canvas));
}

// The canvas is handed down from the parent; an object looks for its own only when it got none and
// has a `UiTransform`. Below a nested canvas the outer one therefore still counts. `_object` and
// `_rectangle` must be declared before the members that use them here, as members are initialized
// in the order of declaration.
SceneObjectNode::SceneObjectNode(std::shared_ptr<SceneObject> object, const std::vector<const Eye*>& eyes,
                                 const Ref<Canvas>& canvas)
    : _object(std::move(object)),
      _renderer(_object->GetComponent<Renderer>()),
      _rectangle(_object->GetTransform().As<UiTransform>()),
      _canvas(canvas || !_rectangle ? canvas : _object->GetComponent<Canvas>()),
      _collider(_object->GetComponent<Collider>()),
      _collider2D(_object->GetComponent<Collider2D>()) {
  for (const Eye* eye : eyes) _views.push_back({eye, GetObjectScreenRect(*eye), GetObjectScreenPostion(*eye)});
  auto isOnScreen = [](const View& view) { return view.point.x >= 0 && view.point.y >= 0; };
  // The first view whose point is neither left of the screen nor above it becomes the main one.
  // With points (-40, 10) and (300, 200) the second moves to the front; if none fits, the order
  // stays.
  if (const auto better = std::ranges::find_if(_views, isOnScreen); better != _views.end()) {
    std::swap(_views.front(), *better);
  }
}

Nodes SceneObjectNode::GetChildren(const Eyes& eyes) const {
  Nodes children;
  for (const auto& child : _object->Children()) {
    if (auto node = TryCreate(child, eyes, false, _canvas)) children.push_back(std::move(node));
  }
  return children;
}

// The dump asks for these two for every child it filters, so they are answered without building
// the whole list. "childCount" isn't in that list at all.
Value SceneObjectNode::GetAttr(std::string_view name) const {
  if (name == "visible") return IsVisible();
  if (name == "childCount") return _object->ChildCount();
  return AbstractNode::GetAttr(name);
}

Attributes SceneObjectNode::EnumerateAttrs() const {
  // Made once and used by index below, so names and values must keep the same order.
  static const Text names[] = {"name",        "type",    "visible",   "pos",  "size", "scale",
                               "anchorPoint", "zOrders", "clickable", "text", "pos2", "size2"};
  // Type, scale and "clickable" are the same for every object, and "clickable" is a text, no
  // boolean.
  static const Value none = "None", scale = ListOf({1, 1}), yes = "true";
  const Ref<Label> label = _object->GetComponent<Label>();
  Attributes::Entry entries[] = {
      {names[0], _object->Name()},
      {names[1], none},
      {names[2], IsVisible()},
      {names[3], ListOf(Position(_views.front()))},
      {names[4], ListOf(Size(_views.front()))},
      {names[5], scale},
      {names[6], ListOf(AnchorPoint())},
      {names[7], ZOrders()},
      {names[8], yes},
      {names[9], label ? label->GetText() : Text()},
      {names[10], ForOtherViews(&SceneObjectNode::Position)},
      {names[11], ForOtherViews(&SceneObjectNode::Size)}};
  return AttributesOf(entries);
}

bool SceneObjectNode::SetText(const Ref<SceneObject>& object, const Text& text) {
  // No object or no input field gives false, and nothing is changed.
  const Ref<InputField> field = object ? object->GetComponent<InputField>() : nullptr;
  if (field) field->SetText(text);
  return static_cast<bool>(field);
}

bool SceneObjectNode::IsVisible() const {
  if (!_object->ActiveInHierarchy() || _object->GetComponent<Light>()) return false;
  // Without a renderer, being active is enough.
  if (!_renderer) return true;
  if (_object->GetComponent<ParticleSystem>() && _object->GetComponent<ParticleRenderer>()) return false;
  // An enabled collider makes up for a renderer that isn't visible, so unseen areas that react to
  // touch still count.
  return _renderer->IsVisible() || (_collider && _collider->Enabled()) || (_collider2D && _collider2D->Enabled());
}

Rect SceneObjectNode::GetObjectScreenRect(const Eye& eye) const {
  if (_renderer) {
    const Bounds bounds = _renderer->Bounds();
    const Vector3 low = bounds.Min(), high = bounds.Max();
    Vector2 min = eye.WorldToGUIPoint(low), max = min;
    // All eight corners are needed, since after projection any of them can be the outermost. The
    // bits of `corner` choose the high side: 5 is binary 101, so high x, low y, high z. Corner 0
    // is where `min` and `max` began.
    for (int corner = 1; corner < 8; ++corner) {
      const Vector2 point =
          eye.WorldToGUIPoint({corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z});
      min = {std::min(min.x, point.x), std::min(min.y, point.y)};
      max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    return Rect::FromCorners(min, max);
  }
  if (!_rectangle || &eye == &kNoCamera) return {};
  const Vector2 size = _rectangle->GetRect().Size(), pivot = _rectangle->Pivot();
  const Vector3 place = _rectangle->Position(), scale = _rectangle->WorldScale();
  const float width = size.x * scale.x, height = size.y * scale.y;
  // The position is that of the pivot, with y upwards. On a screen 600 high, y = 100, height 40
  // and pivot 0.5 put the upper edge at 600 - 100 - 20 = 480.
  return {place.x - width * pivot.x, ScreenSize().y - place.y - height * (1 - pivot.y), width, height};
}

Vector2 SceneObjectNode::GetObjectScreenPostion(const Eye& eye) const {
  if (_renderer) return eye.WorldToGUIPoint(_renderer->Bounds().center);
  if (_collider) return eye.WorldToGUIPoint(_collider->Bounds().center);
  return _collider2D ? eye.WorldToGUIPoint(_collider2D->Bounds().center) : Vector2();
}

Vector2 SceneObjectNode::Position(const View& view) const {
  if (_renderer || !_rectangle) return InScreens(view.point);
  if (const Ref<Camera> camera = CameraOf(_canvas, CanvasMode::BeforeCamera)) {
    const Vector2 size = _rectangle->GetRect().Size() * _canvas->ScaleFactor(), pivot = _rectangle->Pivot();
    const Vector2 place = Eye(camera).WorldToGUIPoint(_rectangle->Position());
    // Moves from the pivot to the centre. With a width of 100 and pivot x = 0, the centre is 50
    // further right; with pivot y = 0 it is half the height further up, which means a smaller y
    // here.
    return InScreens({place.x - size.x * (pivot.x - 0.5f), place.y + size.y * (pivot.y - 0.5f)});
  }
  if (_canvas && _canvas->Mode() == CanvasMode::World) {
    const Ref<Camera> camera = _canvas->camera;
    return InScreens((camera ? Eye(camera) : *_views.back().eye).WorldToGUIPoint(_rectangle->Position()));
  }
  return InScreens(view.rect.Center());
}

Vector2 SceneObjectNode::Size(const View& view) const {
  if (_rectangle && CameraOf(_canvas, CanvasMode::BeforeCamera))
    return InScreens(_rectangle->GetRect().Size() * _canvas->ScaleFactor());
  if (_rectangle && _canvas && _canvas->Mode() == CanvasMode::World) {
    const Vector2 size = _rectangle->GetRect().Size(),
                  whole = _canvas->GetTransform().As<UiTransform>()->GetRect().Size();
    // On a world canvas the size is a fraction of the canvas, not of the screen: 200 of 800 units
    // give 0.25.
    return {size.x / whole.x, size.y / whole.y};
  }
  if (!_rectangle && (_collider || _collider2D)) {
    const Bounds bounds = _collider ? _collider->Bounds() : _collider2D->Bounds();
    const Eye& eye = *_views.front().eye;
    const Vector2 across = eye.WorldToGUIPoint(bounds.Max()) - eye.WorldToGUIPoint(bounds.Min());
    // y is turned over on the way to the screen, so the differences can be negative.
    return InScreens({std::abs(across.x), std::abs(across.y)});
  }
  return InScreens(view.rect.Size());
}

Vector2 SceneObjectNode::AnchorPoint() const {
  // Pivots count y from below, anchors from above.
  if (_rectangle) return {_rectangle->Pivot().x, 1 - _rectangle->Pivot().y};
  const auto& [eye, rect, point] = _views.front();
  const Vector2 anchor = {(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height};
  // A rectangle without width or height makes the division infinite or NaN, and the middle is
  // taken instead. Otherwise a point at x = 300 in a rectangle from 200 with width 400 gives 0.25.
  return _renderer && std::isfinite(anchor.x) && std::isfinite(anchor.y) ? anchor : Vector2{0.5f, 0.5f};
}

Array<float> SceneObjectNode::ForOtherViews(Vector2 (SceneObjectNode::*measure)(const View&) const) const {
  static const Array<float> none(size_t{0});
  if (_views.size() == 1) return none;
  // The pairs lie flat in one list. Three views give four numbers, and the view at index 2 fills
  // places 2 and 3.
  Array<float> values((_views.size() - 1) * 2);
  for (size_t i = 1; i < _views.size(); ++i) {
    const Vector2 pair = (this->*measure)(_views[i]);
    values[i * 2 - 2] = pair.x;
    values[i * 2 - 1] = pair.y;
  }
  return values;
}

}  // namespace Vantor
