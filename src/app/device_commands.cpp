#include "device_commands.h"

#include <algorithm>

#include "engine/application/app.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/drawing/renderer.h"
#include "engine/files/files.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/pointer_events.h"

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

/// The first name may be that of any object; further ones, after slashes, lead down from there.
Ref<SceneObject> FindObject(std::string_view path) {
  const size_t slash = path.find('/');
  const Ref<SceneObject> object = SceneObject::Find(path.substr(0, slash));
  return object && slash != path.npos ? object->FindChild(path.substr(slash + 1)) : object;
}

/// Where the middle of an object is seen. None while it isn't.
std::optional<Vector2> MiddleOf(const Ref<SceneObject>& object) {
  if (!object || !object->ActiveInHierarchy()) return std::nullopt;
  Ref<Camera> camera = Camera::Main();
  Vector3 middle = object->GetTransform()->Position();
  if (const Ref<UiTransform> rectangle = object->GetTransform().As<UiTransform>()) {
    const Array<Vector3> corners = rectangle->WorldCorners();
    middle = (corners[0] + corners[2]) / 2;
    const Ref<Canvas> canvas = object->GetComponentInParents<Canvas>();
    camera = canvas ? canvas->EventCamera() : nullptr;
  } else if (const Ref<Renderer> renderer = object->GetComponent<Renderer>()) {
    middle = renderer->Bounds().center;
  }
  if (camera) middle = camera->WorldToScreen(middle);
  const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
  return (!camera || middle.z > 0) && screen.Contains(middle.XY()) ? std::optional(middle.XY()) : std::nullopt;
}

/// Whether something else lies over an object there, such as a loading view. A part of a widget may belong to what is
/// above it or below it.
bool IsCovered(const Ref<SceneObject>& object, const Vector2& point) {
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return false;
  const auto finger = std::make_shared<PointerEventData>();
  finger->position = point;
  const std::vector<UiHit> hits = events->RaycastAll(finger);
  return !hits.empty() && !hits.front().object->IsBelow(object) && !object->IsBelow(hits.front().object);
}

Task<Vector2> Find(Text place) {
  constexpr double kPause = 0.05;
  if (place.IsEmpty()) throw ArgumentException("A place is missing.");
  if (const auto point = ReadPoint(place)) co_return *point;
  for (double waited = 0; waited < kPatience; waited += kPause) {
    const Ref<SceneObject> object = FindObject(place);
    if (const auto point = MiddleOf(object); point && !IsCovered(object, *point)) co_return *point;
    co_await Delay(kPause);
  }
  throw ArgumentException(fmt::format("There is no '{}' on the screen.", place));
}

/// Waits two turns of the main thread, in which the touched objects react.
Task<> React() {
  for (int i = 0; i < 2; ++i) co_await Yield();
}

Task<> Drag(Script& script, Text from, Text to, int frames) {
  const Vector2 begin = co_await Find(from), end = co_await Find(to);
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

Task<> See(Text place) { co_await Find(place); }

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

Task<> PauseApp(double seconds) {
  App::SetPaused(true);
  co_await Delay(seconds);
  App::SetPaused(false);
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
  script.Add("pause", [](std::string_view seconds) { return PauseApp(Numbers::ParseDouble(seconds)); });
  script.Add("screenshot", [](std::string_view path) {
    SaveScreenshot(path);
    return Task<>::Completed();
  });
}

void SaveScreenshot(const Text& path) {
  Files::CreateParent(path);
  Files::WriteAll(path, ScreenPicture::ToPng().Span());
}

}  // namespace Engine
