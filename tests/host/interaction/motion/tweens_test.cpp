/*
 * Runs tweens through simulated time in frames of 0.01 seconds and compares the properties they
 * drive with the value due at that moment. A tween is added to an object and set up through an
 * Init method or its fields, then starts by itself or through Play. The first tests follow
 * position tweens through delays, repeats, relative values and bursts; later ones cover the other
 * kinds, down to one that drives nothing and just calls actions. Tolerances allow for a lag of a
 * few frames.
 */
#include "engine/drawing/camera.h"
#include "engine/scene/world.h"
#include "host/interaction/motion/tweens/camera_tweens.h"
#include "host/interaction/motion/tweens/material_tweens.h"
#include "host/interaction/motion/tweens/omber_tween_color.h"
#include "host/interaction/motion/tweens/omber_tween_empty.h"
#include "host/interaction/motion/tweens/transform_tweens.h"
#include "host/interaction/motion/tweens/ui_tweens.h"

namespace Omber::Tween {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

class Tweens : public World {
 protected:
  static void Wait(float seconds) {
    // Rounds to whole frames, since a quotient such as 0.55f / 0.01f may come out just below 55
    // and would lose a frame if it were cut off.
    for (int frames = static_cast<int>(std::lround(seconds / 0.01f)); frames > 0; --frames) Frame::Step(0.01f);
  }
  float X() const { return object->GetTransform()->LocalPosition().x; }
  Action<> Note(std::string name) {
    return [this, name] { log.push_back(name); };
  }
  Ref<SceneObject> object = SceneObject::Create("Object");
};
constexpr float kFrame = 0.11f;  // so much a value may lag behind, at 10 a second

TEST_F(Tweens, PlayOnceAfterTheirDelay) {
  const auto tween = object->AddComponent<OmberTweenPosition>();
  tween->InitWithEndEvent({0, 0, 0}, {10, 0, 0}, 1, 1, Note("end"), true);
  Wait(0.95f);
  EXPECT_EQ(X(), 0);
  // 1.5 seconds have passed by now: 1 of delay and half of the way.
  Wait(0.55f);
  EXPECT_NEAR(X(), 5, kFrame);
  Wait(0.55f);
  EXPECT_FLOAT_EQ(X(), 10);
  EXPECT_THAT(log, ElementsAre("end"));
  tween->Play();
  Wait(0.5f);
  EXPECT_NEAR(X(), 5, kFrame) << "without the delay";
  // The way back starts from the far end and not from the 5 reached so far: after 0.2 seconds x is
  // 10 - 2 = 8, not 3.
  tween->PlayReverse();
  Wait(0.2f);
  EXPECT_NEAR(X(), 8, kFrame);
  Wait(1);
  EXPECT_NEAR(X(), 0, 1e-3f);
  // The play that was cut short by the reverse one logs no end; the second entry comes from the
  // way back.
  EXPECT_EQ(log.size(), 2u);
}

TEST_F(Tweens, RepeatAsTheirStyleSays) {
  const auto tween = object->AddComponent<OmberTweenPosition>();
  tween->toValue = {10, 0, 0};
  // The fields are set after the component is added but before the first frame, which is soon
  // enough for them to take effect.
  tween->autoPlay = true;
  tween->style = OmberTweenBase::TweenerStyle::PingPong;
  // 1.2 seconds are one way there and 0.2 of the way back, so x is 8. After 2.2 seconds the third
  // leg has reached 2.
  Wait(1.2f);
  EXPECT_NEAR(X(), 8, 2 * kFrame);
  Wait(1);
  EXPECT_NEAR(X(), 2, 3 * kFrame);
  tween->style = OmberTweenBase::TweenerStyle::Loop;
  tween->Play();
  Wait(2.3f);
  EXPECT_NEAR(X(), 3, 3 * kFrame);
}

TEST_F(Tweens, CountFromWhereTheObjectIs) {
  object->GetTransform()->SetPosition({5, 0, 0});
  const auto tween = object->AddComponent<OmberTweenPosition>();
  tween->toValue = {0, 2, 0};
  // The position at the start, {5, 0, 0}, is added to the ends again at each play. The goal {0, 2,
  // 0} so becomes {5, 2, 0} and then {10, 2, 0}; y stays at 2 because the start has a y of 0.
  tween->useRelativeValueBasedOnStartingValue = tween->autoPlay = true;
  Wait(1.1f);
  EXPECT_TRUE(Vector3::IsSame(object->GetTransform()->Position(), {5, 2, 0}));
  tween->Play();
  Wait(1.1f);
  EXPECT_TRUE(Vector3::IsSame(object->GetTransform()->Position(), {10, 2, 0})) << "each play moves on";

  const auto scale = object->AddComponent<OmberTweenScale>();
  // Set after the tween was added, and still taken as its starting value: half of the way from 3
  // to 0 is 1.5.
  object->GetTransform()->SetLocalScale({3, 3, 3});
  scale->useCurrentValueAsStartingValue = scale->autoPlay = true;
  Wait(0.5f);
  EXPECT_NEAR(object->GetTransform()->LocalScale().x, 1.5f, kFrame);
}

TEST_F(Tweens, GoOnInBursts) {
  const auto tween = object->AddComponent<OmberTweenPosition>();
  tween->toValue = {10, 0, 0};
  Wait(0.1f);
  // The value moves by 0.1 a frame, and 20 of the 21 frames count, which gives 2. The tween then
  // rests until the next burst adds 0.3 seconds, or 3 more.
  tween->BurstTweenBasedOnFrames(21);
  Wait(0.5f);
  EXPECT_NEAR(X(), 2, 1e-3f);
  tween->BurstTweenBasedOnTime(0.3f);
  Wait(1);
  EXPECT_NEAR(X(), 5, 2 * kFrame);
  // A point of 1 is held just short of the end, at 0.99.
  tween->SetToPercentagePoint(1);
  EXPECT_NEAR(X(), 9.9f, 1e-3f);
  EXPECT_NEAR(tween->GetCurrentPercentage(), 0.99f, 1e-3f);
  tween->generateRandomCurveBasedOnFromAndTo = true;
  tween->Play();
  // The curves exist as soon as Play returns, with no frame in between, and x and y get different
  // ones.
  EXPECT_EQ(tween->animationXCurve->Length(), 11);
  EXPECT_NE(tween->animationXCurve->Evaluate(0.45f), tween->animationYCurve->Evaluate(0.45f));
}

TEST_F(Tweens, EndTheirObjectOrThemselves) {
  const auto brief = object->AddComponent<OmberTweenPosition>();
  brief->InitAutoDestroyComponent({}, {10, 0, 0}, 0.2f, 0, true);
  Wait(0.3f);
  EXPECT_FALSE(brief);
  // The lines below go through the object, so the test must stop here if it went away with the
  // tween.
  ASSERT_TRUE(object);
  EXPECT_FLOAT_EQ(X(), 10) << "it got to its end";
  object->AddComponent<OmberTweenWorldPosition>()->InitAutoDestroyGO({}, {1, 0, 0}, 0.2f, 0, true);
  Wait(0.3f);
  EXPECT_FALSE(object);
  EXPECT_THAT(console.Take(), IsEmpty());
}

/// Each writes half of the way from 0 to its end.
TEST_F(Tweens, ReachTheirProperties) {
  object->AddComponent<UiTransform>();
  // Returns the tween so that a caller can still set fields that Init doesn't take. They count as
  // long as no frame has passed.
  const auto play = [](const auto& tween, const Vector3& end) {
    tween->Init({}, end, 1, 0, true);
    return tween;
  };
  play(object->AddComponent<OmberTweenRotation>(), {0, 90, 0});
  const auto image = object->AddComponent<Image>();
  play(object->AddComponent<OmberTweenUIImageFilledRate>(), {1, 0, 0});
  const auto group = object->AddComponent<OpacityGroup>();
  play(object->AddComponent<OmberTweenUICanvasGroup>(), {1, 0, 0});
  const auto layout = object->AddComponent<LayoutElement>();
  play(object->AddComponent<OmberTweenLayoutElement>(), {100, 0, 0})->layoutTweenTarget =
      OmberTweenLayoutElement::LayoutElementTweenTarget::PreferredHeight;
  play(object->AddComponent<OmberTweenUIAnchoredPosition>(), {40, 20, 0});
  // These colours run from 0 to 255, while the image's run from 0 to 1: red stays at 255 / 255 = 1
  // and alpha is half way down at 0.5.
  object->AddComponent<OmberTweenColor>()->Init(Vector4{255, 0, 0, 255}, Vector4{255, 0, 0, 0}, 1, 0, true);

  const Ref<SceneObject> world = SceneObject::Create("World");
  const auto camera = world->AddComponent<Camera>();
  play(world->AddComponent<OmberTweenCameraFieldOfView>(), {90, 0, 0});
  play(world->AddComponent<OmberTweenCameraSize>(), {8, 0, 0});
  const auto renderer = world->AddComponent<MeshRenderer>();
  const auto shared = std::make_shared<Material>();
  shared->SetColor("_Color", {0, 1, 0, 1});
  renderer->SetSharedMaterial(shared);
  play(world->AddComponent<OmberTweenWorldRotation>(), {0, 0, 60});
  world->AddComponent<OmberTweenMaterialFloat>()->Init({}, {6, 0, 0}, 1, 0, "_Glow", true);
  const auto fade = world->AddComponent<OmberTweenMaterialColorAlpha>();
  fade->alphaToValue = 1;
  fade->autoPlay = true;
  play(world->AddComponent<OmberTweenUV>(), {1, 0, 0})->useSameXValueToWidthAndHeight = true;

  Wait(0.51f);
  // Multiplied by the range of each property, so 90 degrees may be off by 1.8. That also covers
  // the frame by which 0.51 seconds passes the middle.
  constexpr float kNear = 0.02f;  // as part of the way
  EXPECT_NEAR(object->GetTransform()->LocalEulerAngles().y, 45, 90 * kNear);
  EXPECT_NEAR(image->FillAmount(), 0.5f, kNear);
  EXPECT_NEAR(group->Alpha(), 0.5f, kNear);
  EXPECT_NEAR(layout->preferredHeight, 50, 100 * kNear);
  EXPECT_NEAR(object->GetTransform().As<UiTransform>()->AnchoredPosition().y, 10, 20 * kNear);
  EXPECT_NEAR(image->GetColor().a, 0.5f, kNear);
  EXPECT_EQ(image->GetColor().r, 1);
  EXPECT_NEAR(camera->fieldOfView, 45, 90 * kNear);
  EXPECT_NEAR(camera->orthographicSize, 4, 8 * kNear);
  EXPECT_NEAR(world->GetTransform()->EulerAngles().z, 30, 60 * kNear);
  const auto material = renderer->GetMaterial();
  EXPECT_NEAR(material->GetFloat("_Glow"), 3, 6 * kNear);
  EXPECT_NEAR(material->GetColor("_Color").a, 0.5f, kNear);
  EXPECT_EQ(material->GetColor("_Color").g, 1);
  // The width of 0.5 is used as the height too, and the offset keeps the cut-out centred: (1 -
  // 0.5) / 2 = 0.25.
  EXPECT_NEAR(material->GetTextureScale("_MainTex").y, 0.5f, kNear);
  EXPECT_NEAR(material->GetTextureOffset("_MainTex").x, 0.25f, kNear);
  EXPECT_EQ(shared->GetColor("_Color").a, 1) << "others that share the material keep theirs";
}

TEST_F(Tweens, SpritesGetAMaterialOfTheirOwn) {
  const Ref<SpriteRenderer> lamp = SceneObject::Create("Lamp")->AddComponent<SpriteRenderer>();
  lamp->Owner()->AddComponent<OmberTweenColor>()->Init({255, 255, 255, 255}, {0, 0, 0, 255}, 0.1f, 0, true);
  lamp->Owner()->AddComponent<OmberTweenMaterialFloat>()->Init({}, {6, 0, 0}, 0.1f, 0, "_Glow", true);
  Wait(0.3f);
  // Both tweens must have written to the same material. If each worked on a copy of its own, one
  // of the two values would be missing here.
  EXPECT_EQ(lamp->GetMaterial()->MainColor(), (Color{0, 0, 0, 1}));
  EXPECT_EQ(lamp->GetMaterial()->GetFloat("_Glow"), 6);
}

TEST_F(Tweens, ATweenOfNothingCallsItsActions) {
  const auto tween = object->AddComponent<OmberTweenEmpty>();
  // The actions are given out of order and run by their point in the tween. After 0.9 seconds, 0.5
  // of them delay, the tween is at 0.4 and has passed just the 0.2 of "a". An action at the very
  // end, 1, isn't called.
  tween->Init(1, 0.5f, {{0.5f, Note("b")}, {0.2f, Note("a")}, {1, Note("never")}, {0.9f, Note("c")}}, true);
  Wait(0.9f);
  EXPECT_THAT(log, ElementsAre("a"));
  Wait(1);
  EXPECT_THAT(log, ElementsAre("a", "b", "c"));
  tween->Play();
  Wait(1.1f);
  EXPECT_EQ(log.size(), 3u) << "each is called once";
}

}  // namespace
}  // namespace Omber::Tween
