/*
 * Binds the tracks of a timeline to objects and drives one playback at a time. `Play` and
 * `Evaluate` create the playback, `Stop` drops it, and the state that others can ask for is read
 * from it. Enabled directors stand in a shared list, which a function in the frame's animation
 * step walks to advance each by the frame's time. That list may change during the walk, so entries
 * are cleared at once but removed only afterwards.
 */
#include "engine/timeline/director.h"

#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/timeline/timeline_playback.h"

namespace Engine {
namespace {

/// The enabled ones, in the order in which they were; null where one has gone during the step.
std::vector<Director*>& AllEnabled() {
  static auto& enabled = *new std::vector<Director*>();
  return enabled;
}

}  // namespace

std::vector<TimelineTrackPtr> Director::Outputs() const {
  return asset ? asset->AllTracks() : std::vector<TimelineTrackPtr>();
}

// Goes from the track up through its parents until one has a target. At each level a binding set
// by code hides the stored one, even if it is null; the search then goes on with the parent.
Ref<Object> Director::GetBinding(const TimelineTrackPtr& track) const {
  for (TimelineTrackPtr bound = track; bound; bound = bound->Parent()) {
    const Ref<Object>* own = _ownBindings.Find(bound);
    const Ref<Object> target = own ? *own : _bindings.Get(bound->name);
    if (!target) continue;
    // The type comes from the track that was asked for, not from the parent whose binding is used.
    const TypeInfo* wanted = track->BindingType();
    const Ref<SceneObject> object = target.As<SceneObject>();
    const bool wantsComponent = wanted && !wanted->Accepts(TypeOf<SceneObject>());
    if (!object || !wantsComponent) return target;
    // This is null if the object lacks the component; parents are not tried then.
    return object->GetComponent(*wanted);
  }
  return nullptr;
}

void Director::SetBinding(const TimelineTrackPtr& track, Ref<Object> target) {
  if (!track) throw ArgumentNullException("track");
  _ownBindings.Set(track, std::move(target));
}

void Director::Play() {
  Stop();
  if (!asset) return;
  for (const TimelineTrackPtr& track : Outputs()) {
    const Ref<SceneObject> object = _bindings.Get(track->name).As<SceneObject>();
    // With a stored object and no binding by code, `GetBinding` is null only if a wanted component
    // is missing, so `BindingType` below is not null.
    if (!object || _ownBindings.Find(track) || GetBinding(track)) continue;
    Console::Warning(fmt::format("The track {} of {} does nothing, because {} has no {}.", track->name, Owner()->Name(),
                                 object->Name(), track->BindingType()->FullName()));
  }
  const auto playback = std::make_shared<TimelinePlayback>(*this);
  // Set before `Start`, so that code called from there already finds the playback. The local
  // pointer keeps it alive if such code stops the director.
  _playback = playback;
  playback->isPlaying = true;
  playback->Start();
  playback->Evaluate(0);
}

void Director::Stop() {
  // The member is cleared first, so a nested `Stop` does nothing and `IsPlaying` is already false.
  if (const auto playback = std::exchange(_playback, nullptr)) playback->Stop();
}

void Director::Evaluate(double time) {
  if (!asset) return;
  auto playback = _playback;
  // Unlike `Play`, this keeps an existing playback, and doesn't mark a new one as playing.
  if (!playback) {
    playback = _playback = std::make_shared<TimelinePlayback>(*this);
    playback->Start();
  }
  playback->Root().SetTime(time);
  playback->Evaluate(0);
}

void Director::Advance(double seconds) {
  if (const auto playback = _playback) playback->Advance(seconds);
}

bool Director::IsPlaying() const { return _playback && _playback->isPlaying; }
double Director::Time() const { return _playback ? _playback->Root().Time() : 0; }
TimelineGraphPtr Director::Graph() const { return _playback ? _playback->Graph() : nullptr; }

void Director::OnEnable() { AllEnabled().push_back(this); }

void Director::OnStart() {
  // A playback that code began before the first frame is not restarted.
  if (playOnCreate && !_playback) Play();
}

// Leaves a gap instead of shifting the others. If the first of three directors disables the
// second, the third keeps index 2 and still gets its step.
void Director::OnDisable() { std::ranges::replace(AllEnabled(), this, static_cast<Director*>(nullptr)); }

void Director::OnDestroy() { Stop(); }

/// Joins the frame. Animators have moved by then, so timelines have the last word.
static const bool joined = [] {
  Frame::At(Frame::Animation) += [] {
    const size_t count = AllEnabled().size();  // the later ones were added meanwhile
    // Goes by index, since a director enabled meanwhile may make the vector move its elements.
    for (size_t i = 0; i < count; ++i) {
      // Whatever was destroyed in this frame stays enabled until its end.
      if (const Ref<Director> director = AllEnabled()[i]) Guarded([&] { director->Advance(Engine::Time::Delta()); });
    }
    std::erase(AllEnabled(), nullptr);
  };
  return true;
}();

}  // namespace Engine
