/*
 * Follows the default loading view through its life in simulated time: it fades in over the old
 * scene, shows a windmill if loading takes long, and fades out and removes itself once the target
 * is ready. The tests step short frames and read opacity, stage, pixels and object state. They
 * also check that a paused game does not stop it, and that a new switch may begin while the last
 * view is still leaving.
 */
#include "host/launch/switching/default_loading_animation.h"

#include "engine/gpu/screen.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "support/built_in_package.h"
#include "support/pixels.h"

namespace App::Main {
namespace {

using namespace Engine;

struct LoadingView : World {
  LoadingView() { Screen::SetSize(640, 360); }

  static void Step(float seconds) {
    // Small frames let the fades pass through their middle values. The bound of 0.001 instead of 0
    // absorbs rounding, which could otherwise add a frame: 0.1 s is meant to be five frames.
    for (; seconds > 0.001f; seconds -= 0.02f) Frame::Step(0.02f);
  }
  static Ref<SceneObject> Root() { return SceneObject::Find("DefaultLoading"); }
  static Ref<DefaultLoadingView> View() { return Root()->GetComponentInChildren<DefaultLoadingView>(); }
  static float Opacity() { return View()->Owner()->GetComponent<OpacityGroup>()->Alpha(); }

  BuiltInPackage package;
  ManualClock clock;
  DefaultLoadingAnimation animation;
};

TEST_F(LoadingView, CoversTheScreenAndShowsAWindmillWhenItTakesLong) {
  const Task<> covering = animation.CurrentToLoadingPhase();
  EXPECT_EQ(Opacity(), 0);
  Step(0.1f);
  EXPECT_FALSE(covering.IsCompleted());
  EXPECT_GT(Opacity(), 0.2f);
  EXPECT_LT(Opacity(), 0.8f);
  Step(0.2f);
  EXPECT_TRUE(covering.IsCompleted());
  EXPECT_EQ(Opacity(), 1);
  // One point near the edge and one where the windmill will stand. Equal colours mean that only
  // the background is drawn so far.
  const Color32 sky = PixelOf(nullptr, 320, 350), air = PixelOf(nullptr, 320, 175);
  EXPECT_EQ(air, sky) << "there is no windmill yet";

  const Ref<SceneObject> sails = Root()->FindChild("View/Windmill/Sails");
  Step(1.5f);
  EXPECT_EQ(View()->stage, 2);
  EXPECT_NE(PixelOf(nullptr, 320, 175), air);
  const float angle = sails->GetTransform()->LocalEulerAngles().z;
  Step(0.1f);
  // The sails turn by 7 degrees in 0.1 s, so 70 degrees a second, towards smaller angles.
  EXPECT_NEAR(sails->GetTransform()->LocalEulerAngles().z, angle - 7, 0.1f);

  // The task is complete at once, so the switch does not wait for the fade-out, which goes on by
  // itself over the next frames.
  EXPECT_TRUE(animation.TargetPhaseComplete().IsCompleted());
  Step(0.16f);
  EXPECT_LT(Opacity(), 0.8f);
  Step(0.3f);
  EXPECT_FALSE(Root());
}

TEST_F(LoadingView, LeavesOverAPausedGameAndWithoutAWindmillWhenItWasShort) {
  // At scale 0 the game's time stands still, so everything below must run on unscaled time.
  Time::SetScale(0);
  const Task<> covering = animation.CurrentToLoadingPhase();
  Step(0.3f);
  ASSERT_TRUE(covering.IsCompleted());
  const Ref<DefaultLoadingView> view = View();
  EXPECT_TRUE(animation.TargetPhaseComplete().IsCompleted());
  // Begins a second cover while the first view is still fading out. The reference kept above tells
  // the two apart, as both have the same name.
  const Task<> next = animation.CurrentToLoadingPhase();
  Step(0.2f);
  EXPECT_EQ(view->stage, 1);
  Step(0.2f);
  EXPECT_FALSE(view);
  EXPECT_TRUE(next.IsCompleted()) << "the next switch has a view of its own";
  EXPECT_TRUE(animation.TargetPhaseComplete().IsCompleted());
  Step(0.5f);
  EXPECT_FALSE(Root());
  EXPECT_TRUE(animation.TargetPhaseComplete().IsCompleted()) << "nothing is left to end";
}

TEST_F(LoadingView, TheWindmillComesOverAPausedGame) {
  Time::SetScale(0);
  // The task is of no interest here; the view moves on with the frames whether or not it is
  // awaited.
  Forget(animation.CurrentToLoadingPhase());
  Step(2);
  EXPECT_EQ(Root()->FindChild("View/Windmill/Sails")->GetTransform()->LocalScale().x, 1);
}

}  // namespace
}  // namespace App::Main
