/*
 * Turns the leaves of a book by moving a page's corner along its track in a routine, then putting
 * the page back and changing the pictures. `_index` decides which pictures both pages show.
 * `Begin` stores the routine in `_flipHandle`, which blocks further flips until the routine ends,
 * fails or is stopped. `Paper1` can be made from `Paper0` by copying and mirroring it.
 */
#include "host/gameplay/book/book_mgr.h"

#include "engine/core/console.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

constexpr float kStep = 0.01666f;

void Enable(const Ref<Image>& image, bool enabled) {
  if (image) image->SetEnabled(enabled);
}
void SetScale(const Ref<Image>& image, const Vector3& scale) {
  if (image) image->GetTransform()->SetLocalScale(scale);
}
Vector3 ScaleOf(const Ref<Image>& image) { return image ? image->GetTransform()->LocalScale() : Vector3::One(); }

/// Mirrors a page by its place and its scale.
void Mirror(const Ref<FlippedPaper>& page, const Vector3& signs) {
  if (const auto node = page->GetTransform().As<UiTransform>())
    node->SetAnchoredPosition3D(Vector3::Multiply(node->AnchoredPosition3D(), signs));
  page->GetTransform()->SetLocalScale(Vector3::Multiply(page->GetTransform()->LocalScale(), signs));
}

}  // namespace

void BookMgr::OnCreate() {
  constexpr int32_t kMostLeaves = 1 << 24;
  // The upper limit keeps `2 * _index + 2` far within an int32_t. The number of pictures is not
  // considered here: `Show` hides images whose number is out of range.
  _index = std::clamp(_index, 0, kMostLeaves);
  if (!Papers) return Console::Error("Papers can not be null!");
  if (!Paper0) return Console::Error("Paper0 can not be null!");
  if (Count() % 2 != 0) Console::Warning("Papers length shoule be a multiple of 2");
}

bool BookMgr::Show(const Ref<Image>& image, int32_t number) const {
  const std::shared_ptr<Sprite> picture =
      number >= 0 && number < Count() ? Papers[static_cast<size_t>(number)] : nullptr;
  if (image) image->SetSprite(picture);
  Enable(image, picture != nullptr);
  return picture != nullptr;
}

void BookMgr::OnStart() {
  SetPaper();
  if (Paper0) Paper0->Apply();
  if (Paper1) Paper1->Apply();
}

void BookMgr::SetPaper() {
  SetPaper0();
  SetPaper1();
}
// At index 2 this page shows pictures 4, 5 and 6, and the other one 3, 2 and 1. After a forward
// flip, the picture from this page's back is the other page's front: 2 * 2 + 1 = 2 * 3 - 1.
void BookMgr::SetPaper0() {
  if (!Paper0) return;
  Enable(Paper0->MiddleShadow, Show(Paper0->Top, 2 * _index));
  Show(Paper0->TopBack, 2 * _index + 1);
  Show(Paper0->Bottom, 2 * _index + 2);
}
void BookMgr::SetPaper1() {
  if (!Paper1) return;
  Show(Paper1->Top, 2 * _index - 1);
  Enable(Paper1->TopBackShadow, Show(Paper1->TopBack, 2 * _index - 2));
  Enable(Paper1->BottomShadow, Show(Paper1->Bottom, 2 * _index - 3));
  Enable(Paper1->MiddleShadow, _index >= 1 && 2 * _index <= Count());
}

void BookMgr::Next() {
  _index = std::min(Count() / 2, _index + 1);
  SetPaper();
}
void BookMgr::Last() {
  _index = std::max(0, _index - 1);
  SetPaper();
}

void BookMgr::Filp() {
  if (_index < Count() / 2) Begin(Paper0, Paper1, true);
}
void BookMgr::InvFlip() {
  if (_index >= 1) Begin(Paper1, Paper0, false);
}

void BookMgr::Begin(const Ref<FlippedPaper>& turning, const Ref<FlippedPaper>& lying, bool forward) {
  if (Flipping() || !IsActiveAndEnabled() || !turning || !turning->HasTrack()) return;
  if (lying) {
    lying->Owner()->SetSiblingIndex(0);
    turning->Owner()->SetSiblingIndex(1);  // over the other one
    lying->SetShadow(false);
  }
  turning->SetShadow(true);
  // Otherwise the page's own updates would pull the corner back to the place at `T` during the
  // flip. It stays off afterwards.
  turning->UseControllPoint = false;
  _turning = turning;
  // `Flip` clears the handle at its end, so it must be stored before the routine starts.
  _flipHandle = Flip(this, turning, forward);
  StartRoutine(_flipHandle);
}

// The parameters are taken by value, because the routine outlives the call that makes it and
// references could dangle.
Routine BookMgr::Flip(Ref<BookMgr> book, Ref<FlippedPaper> page, bool forward) {
  book->Turn(page, 0);
  co_yield WaitForSeconds{kStep};
  for (float elapsed = 0; elapsed < book->FlipTime;) {
    // A frame of 0.05 s counts as 3 steps. At least one step is added even when the frame time is
    // 0, so the loop ends. The last `t` may lie slightly above 1, which the curve treats as 1.
    elapsed += kStep * std::max(1.f, std::round(Time::Delta() / kStep));  // a slow device leaves steps out
    book->Turn(page, elapsed / book->FlipTime);
    co_yield WaitForSeconds{kStep};
  }
  if (forward) book->Turn(page, 1);
  // There is no pause between laying the page flat and changing its pictures, so the old front
  // doesn't reappear for a frame.
  book->Turn(page, 0);
  if (forward) book->Next();
  else book->Last();
  // This comes after the change of pictures, since `SetPaper1` switches the shadows of `Paper1`
  // on.
  page->SetShadow(false);
  book->_flipHandle = nullptr;
}

/// A page that can't be turned any more ends the flip, so that others can begin.
void BookMgr::Turn(const Ref<FlippedPaper>& page, float t) {
  try {
    page->Tick(Rectangle::At(page->FlipTrack->Get(t).XY()), true);
  } catch (...) {
    _flipHandle = nullptr;
    throw;
  }
}

/// An inactive object runs no routines, so a leaf that is just turning falls back.
void BookMgr::OnDisable() {
  if (!Flipping()) return;
  StopRoutine(_flipHandle);
  _flipHandle = nullptr;
  if (!_turning) return;
  // `_index` has not changed yet, so the leaf counts as not turned.
  _turning->Apply();
  _turning->SetShadow(false);
}

void BookMgr::CopyPaper(const std::array<Vector2, 3>& way) {
  if (Paper1) DestroyNow(Paper1->Owner());
  if (Paper0->HasTrack() && Paper0->FlipTrack->Path.Length() == way.size()) {
    for (size_t i = 0; i < way.size(); ++i) Paper0->FlipTrack->Path[i]->SetAnchoredPosition(way[i]);
  }
  const Ref<SceneObject> copy = Paper0->Owner()->Copy(Owner());
  copy->SetName(Paper0->Name() + "_Other");
  Paper1 = copy->GetComponent<FlippedPaper>();
}

// Needs `Paper0`. The corner goes from its rest to where it lies once the leaf has turned over the
// left edge: on a page 400 by 300 from (200, -150) over (-200, 150) to (-600, -150).
void BookMgr::CreatePaperX() {
  const float w = Paper0->Width, h = Paper0->Height;
  CopyPaper({{{w / 2, -h / 2}, {-w / 2, h / 2}, {-1.5f * w, -h / 2}}});
  Mirror(Paper1, {-1, 1, 1});
  // Read before the images get their new scales below.
  const Vector3 scale = ScaleOf(Paper1->Top);
  if (Paper1->MiddleShadow) {
    SetScale(Paper1->MiddleShadow, scale);
    Paper1->MiddleShadow->GetRectangle()->SetAnchoredPosition({Paper1->TopShadowOffset, 0});
  }
  // The page itself is now mirrored, so the pictures are mirrored once more to read the right way
  // round.
  SetScale(Paper1->Top, {-scale.x, scale.y, scale.z});
  SetScale(Paper1->Bottom, {-scale.x, scale.y, scale.z});
  SetScale(Paper1->TopBack, {1, Paper1->GetTransform()->LocalScale().y > 0 ? -1.f : 1.f, 1});
  Paper1->Apply();
  SetPaper1();
}

// Here the leaf turns over the upper edge: on a page 400 by 300 the corner ends at (200, 450).
void BookMgr::CreatePaperY() {
  const float w = Paper0->Width, h = Paper0->Height;
  Enable(Paper0->MiddleShadow, true);
  CopyPaper({{{w / 2, -h / 2}, {w / 4, h / 2}, {w / 2, 1.5f * h}}});
  Mirror(Paper1, {1, -1, 1});
  const Vector3 scale = ScaleOf(Paper1->Top);
  if (Paper1->MiddleShadow) {
    SetScale(Paper1->MiddleShadow, {-1, 1, 1});
    const float middle = Paper0->MiddleShadow->GetRectangle()->AnchoredPosition().y;
    Paper1->MiddleShadow->GetRectangle()->SetAnchoredPosition(
        {0, -middle - (Paper0->TopShadowOffset - Paper0->BottomShadowOffset)});
  }
  for (const Ref<Image>& image : {Paper1->Top, Paper1->Bottom, Paper1->TopBack})
    SetScale(image, {scale.x, -scale.y, scale.z});
  Paper1->Apply();
  SetPaper1();
}

}  // namespace Lumora::GamePlay
