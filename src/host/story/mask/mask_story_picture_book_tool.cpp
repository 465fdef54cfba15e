/*
 * Turns the pages of a picture book by animating a property of its material. PageChangeNext
 * prepares what lies behind the page, runs the turn and then lets NextPage clear away the old page
 * and open the new one, whose object may first have to be loaded. InteractIndex names the page to
 * open next and goes up only when a page has really opened. While _isLoading is set, further turns
 * are refused.
 */
#include "host/story/mask/mask_story_picture_book_tool.h"

#include "engine/core/console.h"
#include "engine/gpu/screen.h"
#include "engine/ui/gui.h"
#include "host/services/log/log.h"
#include "host/story/common/story_model.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Pivra::Res;
using Story::StoryModel;

// The tween is linked to the owner and the callback checks self, so a book that is removed during
// a turn isn't written to.
TweenPtr MaskStoryPictureBookTool::TurnPage() {
  const Action<float> show = [self = ThisRef(this)](float angle) {
    if (self) self->SetPageAngle(angle);
  };
  return Tweens::Float(0, 1, PageTime, show)->SetEase(EaseKind::Linear)->SetLink(Owner());
}

void MaskStoryPictureBookTool::PageChangeNext(const Action<>& complete) { PageChangeNext(complete, nullptr); }
void MaskStoryPictureBookTool::PageChangeNext(const Action<>& complete, const Action<Object>& creatGameobject) {
  if (_isLoading) return;
  const auto open = [self = ThisRef(this), complete, creatGameobject] {
    if (!self) return;
    self->NextPage(creatGameobject);
    // This doesn't wait for Load, so a page that loads its object may still be without it here.
    Raise(complete);
  };
  PageChangeShow();
  // Below 1 there is no open page to turn away, so the first one opens at once.
  if (InteractIndex < 1) open();
  else TurnPage()->OnComplete(open);
}

void MaskStoryPictureBookTool::PageChangeShow() {
  if (PageAt(InteractIndex)) {
    Given(pictureBookMeshRender->GetMaterial()).SetTexture(PageTwoName, bookChunse);
    return;
  }
  // There is no further page: the book turns once more, then hides, and the animator takes over.
  TurnPage()->OnComplete([self = ThisRef(this)] {
    if (!self) return;
    self->pictureBookMeshRender->Owner()->SetActive(false);
    if (self->PictureAnimator) self->PictureAnimator->SetEnabled(true);
  });
}

// Gives null for an index outside the list, so callers can ask for the page before the first or
// after the last.
PictureBookInteractPtr MaskStoryPictureBookTool::PageAt(int32_t index) const {
  return index >= 0 && static_cast<size_t>(index) < pictureBookInteracts.size()
             ? pictureBookInteracts[static_cast<size_t>(index)]
             : nullptr;
}

void MaskStoryPictureBookTool::NextPage(const Action<Object>& CreatGameobject) {
  if (_isLoading) return;
  if (InteractParentNewGameobject) {
    // InteractIndex is already one ahead, so the open page is at InteractIndex - 1. Its EndAc
    // comes before Destroy, while its objects still exist.
    if (const auto last = PageAt(InteractIndex - 1)) Raise(last->EndAc);
    Destroy(InteractParentNewGameobject);
  }
  InteractParentNewGameobject = SceneObject::Create("节点");
  const PictureBookInteractPtr page = PageAt(InteractIndex);
  if (!page) return Console::Warning("警告--绘本翻页请求超出上限");
  if (page->NeedLoadAddressable) return Forget(Load(this, page, CreatGameobject));
  if (page->NeedInstantiate && !page->Interact) {
    Console::Warning(fmt::format("Page {} of the picture book has no object to copy.", InteractIndex));
  }
  if (page->Interact && page->NeedInstantiate) page->Interact = page->Interact->Copy();
  else if (page->Interact) page->Interact->SetActive(true);
  AwakePictureBookInteracts(page, CreatGameobject);
}

Task<> MaskStoryPictureBookTool::Load(ThisRef self, PictureBookInteractPtr page, Action<Object> creatGameobject) {
  // Blocks other turns during the wait, which would otherwise open the same InteractIndex twice.
  self->_isLoading = true;
  Object model;
  try {
    const auto manager = Res::GetManager(StoryModel::GetSubAppID());
    if (!manager) throw InvalidOperationException("There is no manager for the pages of the picture book.");
    const Res::IResPtr loaded = co_await manager->LoadAsync<SceneObject>(page->NeedLoadAddressableName);
    if (!loaded->IsLoaded()) Console::Exception(loaded->Exception());
    else model = loaded->Result().As<Object>();
  } catch (...) {
    Console::Exception();
  }
  // The book may have been destroyed during the wait.
  if (!self) co_return;
  self->_isLoading = false;
  if (!model) co_return;  // the next turn tries again
  page->Interact = model->Copy();
  self->AwakePictureBookInteracts(page, creatGameobject);
}

// Puts the object under the new holder before the callbacks get it. The new texture and the angle
// 0 are set together, so that the turned page becomes the flat open one.
void MaskStoryPictureBookTool::AwakePictureBookInteracts(const PictureBookInteractPtr& page,
                                                         const Action<Object>& CreatGameobject) {
  if (InteractParent) InteractParentNewGameobject->SetParent(InteractParent->Owner());
  if (page->Interact) page->Interact->SetParent(InteractParentNewGameobject);
  Raise(CreatGameobject, page->Interact);
  Raise(page->StartAc);
  Raise(page->LoadABStartAc, page->Interact);
  Material& material = Given(pictureBookMeshRender->GetMaterial());
  material.SetTexture(PageOneName, page->InteractTexture);
  material.SetFloat(CurpageAngle, 0);
  CurpageAngleValue = 0;
  if (PictureWaterEff) {
    // Switching it off and on makes the effect start again.
    PictureWaterEff->SetActive(false);
    PictureWaterEff->SetActive(true);
  }
  // Comes last, so the callbacks above still see the index of the page that is opening.
  ++InteractIndex;
}

void MaskStoryPictureBookTool::SetPageAngle(float value) {
  CurpageAngleValue = value;
  Given(pictureBookMeshRender->SharedMaterial()).SetFloat(CurpageAngle, value);
}

// Searches by the stored index and not by the position in the list; SetIndex makes the two agree.
PictureBookInteractPtr MaskStoryPictureBookTool::GetBookInteract(int32_t index) const {
  for (const PictureBookInteractPtr& page : pictureBookInteracts) {
    if (page && page->index == index) return page;
  }
  return nullptr;
}

void MaskStoryPictureBookTool::SetIndex() {
  // Empty entries go first, so that the numbers have no gaps: A, null, B becomes A with 0 and B
  // with 1.
  std::erase(pictureBookInteracts, nullptr);
  for (size_t i = 0; i < pictureBookInteracts.size(); ++i) pictureBookInteracts[i]->index = static_cast<int32_t>(i);
}

/// The book in the camera's picture.
Rect MaskStoryPictureBookTool::Corners() const {
  // The smaller coordinate and the absolute difference allow the two corners to be given in either
  // order.
  const Vector3 a = pictureCamera->WorldToViewport(LeftPoint->Position());
  const Vector3 b = pictureCamera->WorldToViewport(RightPoint->Position());
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

Vector2 MaskStoryPictureBookTool::ViewPosToPictureViewPos(const Vector2& ViewPos) const {
  const Rect book = Corners();
  // With a book from 0.25 and a length of 0.5, the place 0.5 gives 0.5, and 0.9 gives 1.3, which
  // is cut to 1. A book without extent gives 0 instead of a division by 0.
  const auto share = [](float from, float length, float place) {
    return length > 0 ? std::clamp((place - from) / length, 0.f, 1.f) : 0;
  };
  return {share(book.x, book.width, ViewPos.x), share(book.y, book.height, ViewPos.y)};
}
// The inverse, but without a limit: with the same book, 0.5 gives 0.5 again, and 1.5 gives 1, a
// point outside the book.
Vector2 MaskStoryPictureBookTool::PictureViewPosToViewPos(const Vector2& ViewPos) const {
  const Rect book = Corners();
  return {book.x + book.width * ViewPos.x, book.y + book.height * ViewPos.y};
}

void MaskStoryPictureBookTool::OnGui() {
  if (!StoryModel::IsDebug()) return;
  if (Gui::Button({0, 0.2f * static_cast<float>(Screen::Height()), 100, 50}, "下一页")) PageChangeNext(nullptr);
}

}  // namespace Lumora::Nimbra::StoryPlus
