#include "device_commands.h"

#include <algorithm>
#include <ranges>

#include "engine/application/app.h"
#include "engine/core/clock.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/drawing/renderer.h"
#include "engine/files/files.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/mask.h"
#include "engine/ui/pointer_hits.h"

namespace Engine {
namespace {

constexpr double kPatience = 60;  // seconds, for an object to come

/// "120 80", in pixels from the upper left corner, as programs for pictures count them.
std::optional<Vector2> ReadPoint(std::string_view place) {
  const size_t blank = std::min(place.find(' '), place.size());
  const auto x = Numbers::TryDouble(place.substr(0, blank)), y = Numbers::TryDouble(Unicode::Trim(place.substr(blank)));
  if (!x || !y) return std::nullopt;
  return Vector2{static_cast<float>(*x), static_cast<float>(Screen::Height() - 1 - *y)};
}

/// The middle of an object on the screen.
struct Sight {
  Vector2 point;
  UiHit middle;  // before the camera that shows it in front
};

/// The box around what an object shows. The parts of a model lie below it, and its own place may be at its feet.
std::optional<Bounds> BoxOf(const Ref<SceneObject>& object) {
  if (const Ref<Renderer> own = object->GetComponent<Renderer>()) return own->Bounds();
  std::optional<Bounds> box;
  for (const Ref<Renderer>& part : object->GetComponentsInChildren<Renderer>()) {
    if (box) box->Include(part->Bounds());
    else box = part->Bounds();
  }
  return box;
}

bool HasSize(const UiTransform& rectangle) {
  const Array<Vector3> corners = rectangle.WorldCorners();
  return Vector3::Cross(corners[1] - corners[0], corners[3] - corners[0]) != Vector3();
}

/// The rectangle of a widget or, when that has no size, of the first part below it that has one.
Ref<UiTransform> RectangleOf(const Ref<SceneObject>& object) {
  const Ref<UiTransform> own = object->GetTransform().As<UiTransform>();
  if (!own) return nullptr;
  for (const Ref<UiTransform>& part : object->GetComponentsInChildren<UiTransform>()) {
    if (HasSize(*part)) return part;
  }
  return own;
}

/// None while the object isn't on the screen.
std::optional<Sight> Look(const Ref<SceneObject>& object) {
  if (!object || !object->ActiveInHierarchy()) return std::nullopt;
  UiHit middle{.object = object, .worldPosition = object->GetTransform()->Position()};
  Ref<SceneObject> drawn = object;
  auto cameras = Camera::All();
  const Ref<UiTransform> rectangle = RectangleOf(object);
  if (const Ref<Canvas> canvas = rectangle ? CanvasPainter::DrawnWith(rectangle->Owner().Get()) : nullptr) {
    const Array<Vector3> corners = rectangle->WorldCorners();
    middle.object = rectangle->Owner();
    middle.worldPosition = (corners[0] + corners[2]) / 2;
    drawn = canvas->Owner();
    for (Ref<Canvas> on = middle.object->GetComponentInParents<Canvas>(); on; on = on->Above()) {
      if (!on->Enabled()) return std::nullopt;
    }
    if (canvas->IsOverlay()) cameras = {nullptr};
    else if (const Ref<Camera> first = canvas->EventCamera()) cameras.push_back(first);
  } else if (const auto box = BoxOf(object)) {
    middle.worldPosition = box->center;
    drawn = middle.object = object->GetComponentInChildren<Renderer>()->Owner();
  }
  const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
  for (const Ref<Camera>& camera : std::views::reverse(cameras)) {
    const Vector3 point = camera ? camera->WorldToScreen(middle.worldPosition) : middle.worldPosition;
    const int32_t layers = camera ? PointerHits::LayersAt(point.XY(), *camera) : -1;
    const bool isInView = !camera || (point.z > 0 && point.z <= camera->farPlane);
    if (!isInView || !screen.Contains(point.XY()) || !HasLayer(layers, drawn->layer)) continue;
    if (rectangle && Mask::Hides(*middle.object, point.XY(), camera)) continue;
    middle.camera = camera;
    return Sight{point.XY(), middle};
  }
  return std::nullopt;
}

/// Whether there is nothing that a finger could press.
bool IsEmpty(const Sight& sight) {
  const Ref<UiTransform> rectangle = sight.middle.object->GetTransform().As<UiTransform>();
  return rectangle && !HasSize(*rectangle) && !BoxOf(sight.middle.object);
}

/// What lies over an object, such as a loading view. A part of a widget may belong to what is above it or below it.
Ref<SceneObject> CoverOf(const Ref<SceneObject>& object, const Sight& sight) {
  const Ref<SceneObject> front = PointerHits::At(sight.point, &sight.middle).front().object;
  return front->IsBelow(object) || object->IsBelow(front) ? nullptr : front;
}

/// Waits until a place is on the screen. A finger can only press what nothing covers.
Task<Vector2> Find(Text place, bool mayBeCovered = false) {
  if (place.IsEmpty()) throw ArgumentException("A place is missing.");
  if (const auto point = ReadPoint(place)) co_return *point;
  const double end = Clock::Seconds() + kPatience;
  while (true) {
    const Ref<SceneObject> object = SceneObject::Find(place);
    const auto sight = Look(object);
    const bool isEmpty = sight && !mayBeCovered && IsEmpty(*sight);
    const Ref<SceneObject> cover = sight && !mayBeCovered ? CoverOf(object, *sight) : nullptr;
    if (sight && !isEmpty && !cover) co_return sight->point;
    if (Clock::Seconds() >= end) {
      const bool isActive = object && object->ActiveInHierarchy();  // a path also leads to what is inactive
      throw ArgumentException(
          isEmpty                          ? fmt::format("'{}' has no size.", place)
          : cover                          ? fmt::format("'{}' covers '{}'.", cover->Name(), place)
          : isActive                       ? fmt::format("'{}' isn't on the screen.", place)
          : SceneObject::Find(place, true) ? fmt::format("'{}' is inactive.", place)
                                           : fmt::format("There is no '{}'.", place));
    }
    co_await Delay(0.05);
  }
}

/// Waits two turns of the main thread, in which the touched objects react.
Task<> React() {
  for (int i = 0; i < 2; ++i) co_await Yield();
}

Task<> Drag(Script& script, Text from, Text to, int frames) {
  const Vector2 begin = co_await Find(from), end = co_await Find(to, true);
  Hands::Touch(0, begin);
  co_await Yield();
  for (int i = 1; i <= frames; ++i) {
    Hands::Move(0, Vector2::Lerp(begin, end, static_cast<float>(i) / static_cast<float>(frames)));
    co_await Yield();
  }
  // A finger that rests before it lets go flings nothing away, so whatever comes next in the script finds lists at rest.
  for (int i = 0; frames > 0 && i < 4; ++i) co_await Yield();
  Hands::Lift(0);
  script.WaitBeforeNext(React());
}

/// What has come in this turn is in the screen's picture after it.
Task<> See(Text place) {
  co_await Find(place);
  co_await Yield();
}

Task<> Release(Key key) {
  co_await Yield();
  Hands::Release(key);
  co_await Yield();
}

Task<> PressKey(Script& script, Text name) {
  const auto keys = TypeOf<Key>().members;
  const auto key = std::ranges::find(keys, name.View(), &EnumMember::name);
  if (key == keys.end()) throw ArgumentException(fmt::format("There is no key '{}'.", name));
  Hands::Press(static_cast<Key>(key->value));
  script.WaitBeforeNext(Release(static_cast<Key>(key->value)));
  return Task<>::Completed();
}

Task<> TypeText(Script& script, Text text) {
  Hands::Type(text);
  script.WaitBeforeNext(React());
  return Task<>::Completed();
}

Task<> PauseApp(double seconds) {
  App::SetPaused(true);
  co_await Delay(seconds);
  App::SetPaused(false);
  co_await Yield();
}

Task<> ResizeScreen(Text size) {
  const auto [width, height] = ReadScreenSize("size", size);
  const TaskSource<> frame;
  const Action<> begin = [frame] { frame.SetResult(); };
  App::BeforeFrame() += begin;
  co_await frame.Get();  // a window changes between two frames, too
  App::BeforeFrame() -= begin;
  Screen::SetSize(width, height);
  co_await Yield();
}

}  // namespace

void AddDeviceCommands(Script& script) {
  script.Add("tap", [&script](std::string_view place) { return Drag(script, place, place, 0); });
  script.Add("drag", [&script](std::string_view places) {
    constexpr std::string_view kBetween = " to ";
    const size_t between = places.find(kBetween);
    if (between == places.npos) throw ArgumentException("It is: drag PLACE to PLACE");
    return Drag(script, places.substr(0, between), places.substr(between + kBetween.size()), 20);
  });
  script.Add("see", [](std::string_view place) { return See(place); });
  script.Add("key", [&script](std::string_view name) { return PressKey(script, name); });
  script.Add("type", [&script](std::string_view text) { return TypeText(script, text); });
  script.Add("pause", [](std::string_view seconds) { return PauseApp(Numbers::ParseDouble(seconds)); });
  script.Add("size", [](std::string_view size) { return ResizeScreen(size); });
  script.Add("screenshot", [](std::string_view path) {
    SaveScreenshot(path);
    return Task<>::Completed();
  });
}

std::pair<int32_t, int32_t> ReadScreenSize(std::string_view use, std::string_view size) {
  const size_t cross = std::min(size.find('x'), size.size());
  const auto width = Numbers::TryInt64(size.substr(0, cross)),
             height = Numbers::TryInt64(size.substr(std::min(cross + 1, size.size())));
  constexpr int64_t kMost = 8192;
  if (!width || !height || *width < 1 || *height < 1 || *width > kMost || *height > kMost) {
    throw ArgumentException(fmt::format("{} needs a size such as 1280x720, not {}.", use, size));
  }
  return {static_cast<int32_t>(*width), static_cast<int32_t>(*height)};
}

void SaveScreenshot(const Text& path) {
  Files::CreateParent(path);
  Files::WriteAll(path, ScreenPicture::ToPng().Span());
}

}  // namespace Engine
