/*
 * Puts the corner of a turned page somewhere, by a direct tick, along a track or under a finger,
 * and then checks where the page's widgets have come to lie. `Seen` gives a point of a widget in
 * the same coordinates as the corner, measured from the middle of the page, so the checks don't
 * depend on how the widgets are nested or turned. In the finger's case, touches pass through a
 * camera and a handle with its input before they reach the page.
 */
#include "engine/input/touch_input.h"
#include "host/gameplay/book/desk.h"
#include "host/gameplay/book/simple_input.h"
#include "support/csharp_checks.h"

namespace Lumora::GamePlay {
namespace {

class Page : public Desk {
 protected:
  static constexpr Vector3 kCorner = {kWidth / 2, -kHeight / 2, 0};
  void Tick(const Vector3& corner) { page->Tick(Rectangle::At(corner.XY()), true); }
};

/// Folded paper: its corner lies at the finger, and the fold is halfway between there and the corner at rest.
TEST_F(Page, FoldsLikePaper) {
  for (const Vector3 corner : {Vector3{60, -20, 0}, {0, 10, 0}, {-80, 30, 0}, {90, 20, 0}, {-150, -30, 0}}) {
    SCOPED_TRACE(corner.x);
    Tick(corner);
    ExpectNear(Seen(page->TopBackCover, {1, 1}), corner, 0.05f);

    // The fold is the line through `middle` at right angles to `across`. `beyond` is the signed
    // distance from it: zero on the fold, negative on the side of the resting corner, positive
    // towards the finger.
    const Vector3 middle = (corner + kCorner) / 2, across = (corner - kCorner).Normalized();
    const auto beyond = [&](const Vector3& point) { return Vector3::Dot(point - middle, across); };
    for (const float along : {0.f, 1.f}) {
      EXPECT_NEAR(beyond(Seen(page->TopCover, {along, 0})), 0, 0.05f) << "the cover begins at the fold";
      EXPECT_NEAR(beyond(Seen(page->BottomShadow, {1, along})), 0, 0.05f) << "and so does the shadow below";
      EXPECT_NEAR(beyond(Seen(page->TopBackShadow, {1, along})), 0, 0.05f) << "and that on the back";
    }
    EXPECT_LT(beyond(Seen(page->BottomShadow, {0, 0})), -1);
    EXPECT_GT(beyond(Seen(page->TopBackShadow, {0, 0})), 1);
    // The picture must stay where it is while the fold moves; two opposite corners pin both its
    // place and its size.
    ExpectNear(Seen(page->Top, {0, 0}), {-kWidth / 2, -kHeight / 2, 0}, 0.05f);
    ExpectNear(Seen(page->Top, {1, 1}), {kWidth / 2, kHeight / 2, 0}, 0.05f);
  }
}

TEST_F(Page, StaysWithinItsAngles) {
  page->Apply();
  EXPECT_NEAR(page->TopCover->GetTransform()->LocalEulerAngles().z, 45, 0.1f) << "at rest";
  // An exact fold would stand upright here, at 90 degrees. The page has to stop just short of
  // that, and the tolerance is small enough to tell 89.91 from 90.
  Tick({20, -kHeight / 2, 0});
  EXPECT_NEAR(page->TopCover->GetTransform()->LocalEulerAngles().z, 89.91f, 0.01f) << "along the lower edge";
  for (const Vector3 far : {Vector3{1e6f, 1e6f, 0}, {-1e6f, -1e6f, 0}, {NAN, NAN, 0}}) {
    Tick(far);
    // One infinite or NaN coordinate makes the squared length so too, thus a single check covers
    // x, y and z.
    EXPECT_TRUE(std::isfinite(Seen(page->TopBackCover, {0, 0}).SquaredLength()));
  }
}

TEST_F(Page, FollowsItsTrack) {
  page->FlipTrack->Path[0]->SetAnchoredPosition({50, 0});
  page->FlipTrack->Path[2]->SetAnchoredPosition({-50, 0});
  // A time before the start of the track counts as its start, so -3 gives the first point.
  page->FlipByTrack(-3);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {50, 0, 0}, 0.05f);
  page->UseControllPoint = true;
  page->T = 1;
  page->RefreshMode = UpdateMode::Late;
  Frame::Step(0.02f);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {-50, 0, 0}, 0.05f);

  page->FlipTrack = nullptr;
  page->FlipByTrack(0);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {-50, 0, 0}, 0.05f);
  EXPECT_THAT(console.Take(), ElementsAre("Error: Track is null."));
}

TEST_F(Page, WorksWithoutSomeOfItsWidgets) {
  page->TopBackShadow = page->Top = nullptr;
  page->Apply();
  EXPECT_THAT(console.Take(), ElementsAre("Warning: You are trying apply to data to a null object!"));
  EXPECT_FALSE(page->Shadow());
  page->InvX();
  EXPECT_EQ(page->GetTransform()->LocalScale(), Vector3(-1, 1, 1));
}

TEST_F(Page, IsCurledByAFinger) {
  Screen::SetSize(1000, 800);
  const auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
  camera->orthographic = true;
  // This is half the height of the view: 800 units on 800 pixels, so one unit is one pixel.
  camera->orthographicSize = 400;
  camera->GetTransform()->SetPosition({500, 400, -100});
  Frame::Step(0.02f);  // gives the canvas its place
  const Vector3 middle = page->GetTransform()->Position();

  const Ref<SceneObject> handle = Add("Handle", page->Owner());
  NodeOf(handle)->SetAnchoredPosition(kCorner.XY());
  const auto input = handle->AddComponent<SimpleInput>();
  handle->GetComponent<BoxCollider>()->SetSize({30, 30, 1});
  input->InputCamera = camera;
  Types::Of(*input).FindField("_paper")->Set(input, page);

  const auto finger = [&](const Vector3& place) { return camera->WorldToScreen(middle + place).XY(); };
  // A touch that begins off the handle and slides on to it must not take hold of it. The frame
  // after each step lets the input see press, move and lift one at a time.
  Hands::Touch(0, finger({0, 0, 0}));
  Frame::Step(0.02f);
  Hands::Move(0, finger(kCorner));
  Frame::Step(0.02f);
  ExpectNear(NodeOf(handle)->AnchoredPosition3D(), kCorner, 0.1f);  // the finger came down elsewhere
  Hands::Lift(0);
  Frame::Step(0.02f);
  Hands::Touch(0, finger(kCorner));
  Frame::Step(0.02f);
  Hands::Move(0, finger({10, 20, 0}));
  Frame::Step(0.02f);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {10, 20, 0}, 0.1f);
  Hands::Lift(0);
  Frame::Step(0.02f);
}

TEST_F(Page, IsThereForGames) { RunChecks("tests/host/gameplay/book/Paper.cs"); }

}  // namespace
}  // namespace Lumora::GamePlay
