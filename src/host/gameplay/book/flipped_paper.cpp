/*
 * Moves the widgets of a page to fit a place of its corner. `Setup` reads them into `_paper`,
 * `PaperInfo::ComputePaper` changes part of those values, and `Tick` writes them back. What the
 * computation leaves alone, such as the scales, therefore stays as `Setup` last read it. The track
 * functions only find the corner's place and call `Tick`.
 */
#include "host/gameplay/book/flipped_paper.h"

#include "engine/core/console.h"
#include "host/gameplay/basics/clamp.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

Ref<UiTransform> NodeOf(const Ref<Image>& image) { return image ? image->GetRectangle() : nullptr; }
bool IsShown(const Ref<Image>& image) { return image && image->Enabled(); }
Rectangle PointOf(const Vector3& place) { return Rectangle::At(place.XY()); }

}  // namespace

void FlippedPaper::Setup() {
  _paper = {.width = Width,
            .height = Height,
            .root = Rectangle::Of(Root),
            .top = Rectangle::Of(NodeOf(Top)),
            .bottomCover = Rectangle::Of(NodeOf(BottomCover)),
            .topCover = Rectangle::Of(NodeOf(TopCover)),
            .topBack = Rectangle::Of(NodeOf(TopBackCover)),
            .topBackShadow = Rectangle::Of(NodeOf(TopBackShadow)),
            .topShadowOffset = TopShadowOffset,
            .bottomShadow = Rectangle::Of(NodeOf(BottomShadow)),
            .bottomShadowOffset = BottomShadowOffset};
}

void FlippedPaper::Apply() {
  Setup();
  // This is the corner's place at rest.
  Tick(Rectangle::At({Width / 2, -Height / 2}), true);
}

void FlippedPaper::Tick(const Rectangle& point, bool stableTop) {
  const Ref<UiTransform> top = NodeOf(Top);
  // Taken before the covers move, because the picture is a child of the top cover and moves along
  // with it. The end of this method puts it back.
  const Vector3 place = top ? top->Position() : Vector3();
  PaperInfo::ComputePaper(_paper, point);
  _paper.root.Apply(Root);
  // With `stableTop` only the rotation is needed here. It cancels that of the cover.
  if (!stableTop) _paper.top.Apply(top);
  else if (top) top->SetLocalEulerAngles(_paper.top.localEuler);
  _paper.bottomCover.Apply(NodeOf(BottomCover));
  _paper.topCover.Apply(NodeOf(TopCover));
  _paper.topBack.Apply(NodeOf(TopBackCover));
  _paper.topBackShadow.Apply(NodeOf(TopBackShadow));
  _paper.bottomShadow.Apply(NodeOf(BottomShadow));
  if (stableTop && top) {
    top->SetSizeDelta(_paper.top.sizeDelta);
    top->SetPosition(place);
  }
  if (MiddleShadow) MiddleShadow->GetRectangle()->SetSizeDelta(Vector2::One() * std::max(Width, Height));
}

void FlippedPaper::FlipByTrack(float t) {
  if (!HasTrack()) return Console::Error("Track is null.");
  Tick(PointOf(FlipTrack->Get(Clamp(t, 0, 1))), true);
}

// All three update callbacks come here, and only the one that matches `RefreshMode` moves the
// page.
void FlippedPaper::TickIn(UpdateMode mode) {
  if (RefreshMode == mode && UseControllPoint && FlipTrack) Tick(PointOf(FlipTrack->Get(T)), true);
}

bool FlippedPaper::Shadow() const { return IsShown(TopBackShadow) && IsShown(BottomShadow); }
// This depends on whether the pictures are enabled at this moment, so call it again after they
// change. If one of the two is hidden, `Shadow` stays false even after `SetShadow(true)`.
void FlippedPaper::SetShadow(bool value) {
  if (TopBackShadow) TopBackShadow->SetEnabled(value && IsShown(TopBack));
  if (BottomShadow) BottomShadow->SetEnabled(value && IsShown(Bottom));
}

void FlippedPaper::InvX() { Mirror({-1, 1, 1}); }
void FlippedPaper::InvY() { Mirror({1, -1, 1}); }
// Root and pictures are both mirrored, so the layout turns round while the pictures still read
// correctly: -1 * -1 = 1. `Setup` must follow, or the next `Tick` would give Root its old scale.
void FlippedPaper::Mirror(const Vector3& signs) {
  for (const Ref<UiTransform>& node : {Root, NodeOf(Top), NodeOf(TopBack), NodeOf(Bottom)}) {
    if (node) node->SetLocalScale(Vector3::Multiply(node->LocalScale(), signs));
  }
  Setup();
}

}  // namespace Lumora::GamePlay
