/*
 * Runs the small games in which a child taps, drags or rubs something. Each game sets itself up in
 * OnStart and starts a loop of spoken tips with BeginTips; the drag game does so once it has slid
 * in. Tapping and dragging are driven by gesture callbacks, while rubbing is polled in OnUpdate.
 * All of them end in Complete, which stops the tips and reports to the story.
 */
#include "host/story/video/little_interactives.h"

#include "engine/drawing/renderer.h"
#include "engine/input/touch_input.h"
#include "engine/ui/ui_tweens.h"
#include "host/interaction/gestures/gestures_extension.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_event.h"
#include "host/story/video/story_common.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Interaction::ClickEvent;
using Interaction::GesturesExtension;

namespace {

constexpr int32_t kUiLayer = 5;

void PlaySound(const std::shared_ptr<AudioClip>& clip) {
  if (clip) StoryAudio::PlaySound(clip);
}

// With 3.5, 3.5 and 1.5 and no voice, the tips come at 3.5, 8.5 and 13.5 seconds: 1.5 for the
// silent tip and 3.5 of pause. A voice of 2 seconds makes the distance 5.5.
Routine Tips(Ref<LittleInteractivBase> game, float first, float pause, float silence, Action<> onTip) {
  for (float wait = first;; wait += pause) {
    co_yield WaitForSeconds{wait};
    const auto voice = game->TipVoiceKey.IsEmpty() ? nullptr : StoryAudio::PlayVoice(game->TipVoiceKey);
    // A voice that isn't loaded yet has no length to go by, so it counts like silence.
    wait = voice && voice->IsLoaded() ? voice->Length() : silence;
    Raise(onTip);
  }
}

}  // namespace

void LittleInteractivBase::BeginTips(float first, float pause, float silence, Action<> onTip) {
  StartRoutine(Tips(this, first, pause, silence, std::move(onTip)));
}
void LittleInteractivBase::Complete() {
  // Comes first, so that the tip loop can't start the voice again after it has been destroyed.
  StopRoutines();
  if (!TipVoiceKey.IsEmpty()) StoryAudio::DestroyAudio(TipVoiceKey);
  StoryEvent::LittleInteractiveComplete();
}

void ClickInteractive::OnStart() {
  const Ref<ClickInteractive> self = this;
  GesturesExtension::OnClick(Owner(), Action<Ref<ClickEvent>>([self](const Ref<ClickEvent>& click) {
                               PlaySound(self->ClickSound);
                               // Switched off before the game completes, so that a second tap
                               // doesn't report it twice.
                               click->SetEnabled(false);
                               self->Complete();
                             }));
  if (ClickEffect) StoryCommon::SetLayer(ClickEffect->Copy(Owner()), kUiLayer);
  BeginTips(3.5f, 3.5f, 1.5f);
}

void DragInteractive::OnStart() {
  if (const auto mesh = Hit ? Hit->GetComponent<MeshRenderer>() : nullptr) mesh->SetEnabled(false);
  PlaySound(MoveSound);
  const auto rectangle = GetTransform().As<UiTransform>();
  // Without a UI transform there is nothing to slide in, so the game begins at once.
  if (!rectangle) return Begin();
  rectangle->SetAnchoredPosition({680, rectangle->AnchoredPosition().y});
  // Also when somebody kills all tweens: the child has to be able to go on.
  UiTweens::MoveAnchoredX(rectangle, 0, 0.5f)->OnKill([self = Ref<DragInteractive>(this)] {
    if (self) self->Begin();
  });
}

void DragInteractive::Begin() {
  // Dragging is set up here and not in OnStart, so the prop can't be grabbed while the game slides
  // in.
  const Ref<DragInteractive> self = this;
  GesturesExtension::OnDrag3D(
      Prop, Camera, {self, &DragInteractive::OnGrab}, nullptr, {self, &DragInteractive::OnRelease});
  BeginTips(3.5f, 3.5f, 1.5f, [self] {
    if (self->_isHeld || !self->Prop) return;
    // Six turns of 0.15 seconds take 0.9 in all, and an even number ends at the size it began
    // with.
    Tweens::Scale(self->Prop->GetTransform(), 1.2f, 0.15f)->SetLoops(6, LoopKind::BackAndForth);
  });
}

void DragInteractive::OnGrab(Drag drag) {
  PlaySound(ClickSound);
  _isHeld = true;
  _origin = drag->GetTransform()->Position();
  Tweens::Scale(drag->GetTransform(), 1.2f, 0.15f);
}

void DragInteractive::OnRelease(Drag drag) {
  const Ref<Transform> prop = drag->GetTransform();
  // Ends the growing from OnGrab and a tip's pulse, which would otherwise work against the tweens
  // below.
  Tweens::KillAll(prop);
  // After a miss it stays off until the prop is back, so OnGrab can't take a point on the way as
  // the new origin.
  drag->SetEnabled(false);
  if (StoryCommon::IsRayHit(Hit, Camera, prop->Position())) return Complete();
  Tweens::Scale(prop, 1, 0.3f);
  Tweens::Move(prop, _origin, 0.3f)->OnKill([self = Ref<DragInteractive>(this), drag] {
    if (drag) drag->SetEnabled(true);
    if (self) self->_isHeld = false;
  });
}

void TouchInteractive::OnStart() {
  // The plane faces the camera at the depth where the particles start, and is worked out once.
  if (FollowEffect) _plane = Plane::Through(Camera->GetTransform()->Forward(), FollowEffect->Position());
  BeginTips(3.5f, 5, 1.5f);
}

void TouchInteractive::OnUpdate() {
  if (_isComplete) return;
  const Vector2 finger = Input::MousePosition().XY();
  if (Input::IsMouseDown(0) || (Input::IsMousePressed(0) && !_isPressed)) {  // it may lie there since before the game
    _isPressed = true;
    if (FingerTip) FingerTip->SetActive(false);
    // A stroke starts here, so the way from the end of the last one doesn't count.
    _last = finger;
  } else if (!Input::IsMousePressed(0)) {
    if (std::exchange(_isPressed, false)) Lift();
  } else if (!IsAreaLimit || StoryCommon::IsRayHit(Area, Camera, finger)) {
    Rub(finger);
  } else {
    ShowEffect(false);
  }
}

void TouchInteractive::Rub(const Vector2& finger) {
  if (FollowEffect) {
    const Ray ray = Camera->ScreenRay({finger.x, finger.y, 0});
    float distance = 0;
    if (_plane.Raycast(ray, distance)) FollowEffect->SetPosition(ray.GetPoint(distance));
    ShowEffect(true);
  }
  // A move by 30 and 40 pixels takes off 50. What is left carries over to the next stroke.
  Disctance -= (finger - _last).Length();
  _last = finger;
}

void TouchInteractive::Lift() {
  // It has to be below 0, so with a distance of 0 a touch without any movement doesn't finish the
  // game.
  if (Disctance < 0) {
    _isComplete = true;
    return Complete();
  }
  if (FingerTip) FingerTip->SetActive(true);
  ShowEffect(false);
}

void TouchInteractive::ShowEffect(bool shows) {
  // Acts on a change alone, so rubbing doesn't start the particles anew in every frame.
  if (!FollowEffect || shows == std::exchange(_showsEffect, shows)) return;
  if (shows) StoryCommon::PlayEffect(FollowEffect->Owner());
  else StoryCommon::StopEffect(FollowEffect->Owner());
}

}  // namespace Lumora::Nimbra::Story
