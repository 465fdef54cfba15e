/*
 * Looks up an animator's clips by name, jumps to moments of its states, and ties actions to times
 * in its clips. Tying takes two steps: the `AnimationEventListener` beside the animator keeps the
 * action and gives it a number, then the clip gets an event that calls `DoAction` with that
 * number. The begin and end forms work out the time and pass the rest on to the general form.
 */
#include "host/components/animators/animator_extension.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/get_or_add.h"
#include "engine/scene/scene_object.h"

namespace App::Main {

using namespace Engine;

namespace {

// Must match the name of the listener's method that takes a number, because the events refer to it
// by this text.
constexpr const char* kDoAction = "DoAction";

/// Null, and a line on the console, when there is none.
template <class Clips, class Name>
std::shared_ptr<AnimationClip> FindClip(const Clips& clips, const Text& clipName, Name clipOf) {
  const auto found = std::ranges::find_if(clips, [&](const auto& each) {
    // `clipOf` returns the pointer by value; the const reference keeps that temporary alive for
    // the next line. Empty entries are skipped, and the first of several clips with the same name
    // wins.
    const auto& clip = clipOf(each);
    return clip && clip->Name() == clipName;
  });
  if (found != std::ranges::end(clips)) return clipOf(*found);
  Console::Error("找不到该动画：" + clipName);
  return nullptr;
}

}  // namespace

// Stays silent when the name is missing, unlike `GetClip`, so 0 can also mean that there is no
// such clip.
float AnimatorExtension::GetAnimationLenghtByName(const AnimatorRef& animator, const Text& name) {
  for (const ClipPtr& clip : GetClips(animator)) {
    if (clip && clip->Name() == name) return clip->length;
  }
  return 0;
}

bool AnimatorExtension::IsPlayAnimation(const AnimatorRef& animator, const Text& animationName, int32_t layerIndex) {
  return std::ranges::any_of(animator->CurrentClips(layerIndex), [&](const AnimatorClipInfo& info) {
    return info.clip && info.clip->Name() == animationName;
  });
}

Array<AnimatorExtension::ClipPtr> AnimatorExtension::GetClips(const AnimatorRef& animator) {
  const auto& controller = animator->Controller();
  // The array holds shared pointers, so a change to a clip's events through it reaches the
  // controller's own clip.
  return controller ? Array<ClipPtr>(std::span<const ClipPtr>(controller->Clips())) : nullptr;
}

// Without a controller the result is null and nothing is written; the console line comes only when
// there are clips to search.
AnimatorExtension::ClipPtr AnimatorExtension::GetClip(const AnimatorRef& animator, const Text& clipName) {
  const Array<ClipPtr> clips = GetClips(animator);
  return clips ? FindClip(clips.Span(), clipName, [](const ClipPtr& clip) { return clip; }) : nullptr;
}

// A clip that exists but isn't playing on this layer also counts as missing and is reported.
// `IsPlayAnimation` asks the same without a line on the console.
AnimatorExtension::ClipPtr AnimatorExtension::GetClip(const AnimatorRef& animator, const Text& clipName,
                                                      int32_t layerIndex) {
  return FindClip(animator->CurrentClips(layerIndex), clipName, [](const AnimatorClipInfo& info) { return info.clip; });
}

Array<AnimatorClipInfo> AnimatorExtension::GetAnimatorClipInfos(const AnimatorRef& animator, int32_t layerIndex) {
  return Array<AnimatorClipInfo>(std::span<const AnimatorClipInfo>(animator->CurrentClips(layerIndex)));
}

// Speed 0 freezes the animator itself, not just this state, and it lasts until the speed is set
// again, as `GotoAndPlay` does.
void AnimatorExtension::GotoAndStop(const AnimatorRef& animator, const Text& stateName, float progress, int32_t layer) {
  GotoAndPlay(animator, stateName, progress, layer, 0);
}

void AnimatorExtension::GotoAndPlay(const AnimatorRef& animator, const Text& stateName, float progress, int32_t layer,
                                    float speed) {
  constexpr float kLastMoment = 0.999f;  // at 1 the state would end, or begin again
  animator->speed = speed;
  // A progress of 0.5 passes unchanged, while 1 and 2.5 both become 0.999.
  animator->Play(stateName, layer, progress >= 1 ? kLastMoment : progress);
}

AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationStartEvent(
    const AnimatorRef& animator, const Text& clipName, Action<> action, int32_t times) {
  return AddAnimationEvent(animator, clipName, 0, std::move(action), times);
}
AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationEndEvent(
    const AnimatorRef& animator, const Text& clipName, Action<> action, int32_t times) {
  // The end is the clip's length: a clip of 0.5 seconds gets its event at 0.5.
  return AddAnimationEvent(animator, clipName, GetAnimationLenghtByName(animator, clipName), std::move(action), times);
}
AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationEvent(const AnimatorRef& animator, const Text& clipName,
                                                                    float time, Action<> action, int32_t times) {
  ListenerRef listener = GetListener(animator, clipName, times);
  // The listener must come first, as its number for the action becomes the event's `intParameter`.
  // If the clip is missing, the listener still keeps the action, but no event calls it.
  AddAnimationEvent(animator, clipName, kDoAction, time, listener->AddAction(clipName, std::move(action)));
  return listener;
}

AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationStartEvent(
    const AnimatorRef& animator, const Text& clipName, Action<Text> action, const Text& stringParameter,
    int32_t times) {
  return AddAnimationEvent(animator, clipName, 0, std::move(action), stringParameter, times);
}
AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationEndEvent(
    const AnimatorRef& animator, const Text& clipName, Action<Text> action, const Text& stringParameter,
    int32_t times) {
  return AddAnimationEvent(
      animator, clipName, GetAnimationLenghtByName(animator, clipName), std::move(action), stringParameter, times);
}
AnimatorExtension::ListenerRef AnimatorExtension::AddAnimationEvent(
    const AnimatorRef& animator, const Text& clipName, float time, Action<Text> action, const Text& stringParameter,
    int32_t times) {
  ListenerRef listener = GetListener(animator, clipName, times);
  AddAnimationEvent(
      animator, clipName, kDoAction, time, listener->AddStringAction(clipName, stringParameter, std::move(action)));
  return listener;
}

void AnimatorExtension::AddAnimationEvent(const AnimatorRef& animator, const Text& clipName, const Text& functionName,
                                          float time, int32_t intParameter) {
  const ClipPtr clip = GetClip(animator, clipName);
  // `FindClip` has already reported a missing name.
  if (!clip) return;
  const auto event = std::make_shared<ClipEvent>();
  event->functionName = functionName;
  event->time = time;
  event->intParameter = intParameter;
  // Events are appended without a check for equal ones, so adding the same call twice makes two
  // events.
  clip->events.push_back(event);
}

AnimatorExtension::ListenerRef AnimatorExtension::GetListener(const AnimatorRef& animator, const Text& clipName,
                                                              int32_t times) {
  const ListenerRef listener = GetOrAdd<AnimationEventListener>(animator->Owner());
  std::vector<Text>& names = *listener->ClipNames;
  // A clip is noted once, however many actions it gets.
  if (std::ranges::find(names, clipName) == names.end()) names.push_back(clipName);
  // Replaces the former limit: adding with 1 and then with -1 leaves -1, and the listener stays.
  listener->Times = times;
  return listener;
}

void AnimatorExtension::UnSubscription(const ClipPtr& animationClip) {
  if (animationClip) animationClip->events.clear();
}

}  // namespace App::Main
