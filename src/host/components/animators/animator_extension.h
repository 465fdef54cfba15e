#pragma once

#include "host/components/animators/animation_event_listener.h"

/// Short calls for animators:
///
///     animator.AddAnimationEndEvent("jump", Land, 1);
///     animator.GotoAndStop("Open", 0.5f);
///
/// Animators share their clips, so an event that is added to one is called on the objects of all who play the clip.
namespace App::Main {
namespace STATIC_CLASS AnimatorExtension {

using AnimatorRef = Engine::Ref<Engine::Animator>;
using ClipPtr = std::shared_ptr<Engine::AnimationClip>;
using ListenerRef = Engine::Ref<AnimationEventListener>;

/// The length in seconds of the clip with this name, or 0.
MARK(Extension) float GetAnimationLenghtByName(const AnimatorRef& animator, const Engine::Text& name);
/// Whether a clip with this name is playing.
MARK(Extension)
bool IsPlayAnimation(const AnimatorRef& animator, const Engine::Text& animationName, int32_t layerIndex = 0);
/// All clips of the animator. None when it has no controller.
MARK(Extension) Engine::Array<ClipPtr> GetClips(const AnimatorRef& animator);
/// The clip with this name. When there is none, this is written to the console.
MARK(Extension) ClipPtr GetClip(const AnimatorRef& animator, const Engine::Text& clipName);
/// The same among those that are playing.
MARK(Extension)
ClipPtr GetClip(const AnimatorRef& animator, const Engine::Text& clipName, int32_t layerIndex);
MARK(Extension)
Engine::Array<Engine::AnimatorClipInfo> GetAnimatorClipInfos(const AnimatorRef& animator, int32_t layerIndex);

/// Shows one moment of a state: 0 is its begin and 1 its end.
MARK(Extension)
void GotoAndStop(const AnimatorRef& animator, const Engine::Text& stateName, float progress, int32_t layer = -1);
/// Plays a state from there on.
MARK(Extension)
void GotoAndPlay(const AnimatorRef& animator, const Engine::Text& stateName, float progress, int32_t layer = -1,
                 float speed = 1);

// Have `action` called whenever the clip begins, ends, or comes to a time in seconds. After so many calls all actions of
// this animator end; with `times` below 1 they go on. The newest `times` counts for all of them.
MARK(Extension)
ListenerRef AddAnimationStartEvent(const AnimatorRef& animator, const Engine::Text& clipName, Engine::Action<> action,
                                   int32_t times = -1);
MARK(Extension)
ListenerRef AddAnimationEndEvent(const AnimatorRef& animator, const Engine::Text& clipName, Engine::Action<> action,
                                 int32_t times = -1);
MARK(Extension)
ListenerRef AddAnimationEvent(const AnimatorRef& animator, const Engine::Text& clipName, float time,
                              Engine::Action<> action, int32_t times = -1);
// The same for an action that gets a text, which mustn't be empty.
MARK(Extension)
ListenerRef AddAnimationStartEvent(const AnimatorRef& animator, const Engine::Text& clipName,
                                   Engine::Action<Engine::Text> action, const Engine::Text& stringParameter,
                                   int32_t times = -1);
MARK(Extension)
ListenerRef AddAnimationEndEvent(const AnimatorRef& animator, const Engine::Text& clipName,
                                 Engine::Action<Engine::Text> action, const Engine::Text& stringParameter,
                                 int32_t times = -1);
MARK(Extension)
ListenerRef AddAnimationEvent(const AnimatorRef& animator, const Engine::Text& clipName, float time,
                              Engine::Action<Engine::Text> action, const Engine::Text& stringParameter,
                              int32_t times = -1);
/// Has the clip call a method, by its name, of the components beside the animator.
MARK(Extension)
void AddAnimationEvent(const AnimatorRef& animator, const Engine::Text& clipName, const Engine::Text& functionName,
                       float time = 0, int32_t intParameter = 0);
/// The listener beside the animator, which is added when it is missing.
MARK(Extension)
ListenerRef GetListener(const AnimatorRef& animator, const Engine::Text& clipName, int32_t times);
/// Removes all events of a clip, whoever has added them.
MARK(Extension) void UnSubscription(const ClipPtr& animationClip);

}  // namespace AnimatorExtension
}  // namespace App::Main
