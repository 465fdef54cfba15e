#pragma once

#include "engine/animator/animator.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/tweens/tween.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::StoryPlus {

/// One page of a picture book.
class PictureBookInteract {
  REFLECT()
 public:
  int32_t index = 0;
  bool NeedLoadAddressable = false;      ///< Whether `Interact` is loaded from the game's assets.
  Engine::Text NeedLoadAddressableName;  ///< The key of that template.
  bool NeedInstantiate = false;          ///< Whether a copy of `Interact` is shown, and not the object itself.
  std::shared_ptr<Engine::Texture> InteractTexture;
  Engine::Ref<Engine::SceneObject> Interact;  ///< What can be played with on this page.
  Engine::Action<> StartAc;                   ///< Called when the page opens.
  Engine::Action<> EndAc;                     ///< Called when the next one does.
  Engine::Action<Engine::Ref<Engine::SceneObject>> LoadABStartAc;
};
using PictureBookInteractPtr = std::shared_ptr<PictureBookInteract>;

/// A book in a story, whose pages have pictures and objects to play with. Its material turns the pages.
///
///     book.PageChangeNext(() => Read(book.InteractIndex - 1));
///
/// After the last page the book closes, and `PictureAnimator` goes on.
class MaskStoryPictureBookTool : public Engine::Component {
  REFLECT()
 public:
  using Object = Engine::Ref<Engine::SceneObject>;

  Engine::Ref<Engine::Camera> pictureCamera;
  Engine::Ref<Engine::MeshRenderer> pictureBookMeshRender;
  Object PictureWaterEff;  ///< An effect that begins anew with each page.
  Engine::Ref<Engine::Animator> PictureAnimator;
  std::shared_ptr<Engine::Texture> bookChunse;  ///< What is seen behind the page that is being turned.
  int32_t InteractIndex = 1;                    ///< The page that opens next.
  float PageTime = 1;                           ///< The seconds that a turn takes.
  Engine::Ref<Engine::Transform> InteractParent;
  Engine::Ref<Engine::Transform> LeftPoint;  ///< Two opposite corners of the book.
  Engine::Ref<Engine::Transform> RightPoint;
  std::vector<PictureBookInteractPtr> pictureBookInteracts;
  MARK(Unsaved) float CurpageAngleValue = 0;
  // The names of the material's properties: the open page, the one behind it, and the turn from 0 to 1.
  Engine::Text PageOneName = "_MainPage1";
  Engine::Text PageTwoName = "_MainPage2";
  Engine::Text CurpageAngle = "_PageAngle";
  MARK(Unsaved) Object InteractParentNewGameobject;  ///< Holds what belongs to the open page.

  // Turn the page, and open the next one. `creatGameobject` gets the object on it. While a page is being loaded, nothing
  // happens.
  void PageChangeNext(const Engine::Action<>& complete = nullptr);
  void PageChangeNext(const Engine::Action<>& complete, const Engine::Action<Object>& creatGameobject);
  // Open it without turning.
  void ActiveNextPage() { NextPage(); }
  void ActiveNextPage(const Engine::Action<Object>& CreatGameobject) { NextPage(CreatGameobject); }
  void NextPage(const Engine::Action<Object>& CreatGameobject = nullptr);
  void PageChangeShow();
  MARK(Method) void SetPageAngle(float value);
  PictureBookInteractPtr GetBookInteract(int32_t index) const;
  void SetIndex();

  /// The place on the book, from 0 to 1 on both axes, of a point in the camera's picture, which counts in the same way.
  Engine::Vector2 ViewPosToPictureViewPos(const Engine::Vector2& ViewPos) const;
  Engine::Vector2 PictureViewPosToViewPos(const Engine::Vector2& ViewPos) const;

 protected:
  void OnGui() override;

 private:
  using ThisRef = Engine::Ref<MaskStoryPictureBookTool>;

  Engine::TweenPtr TurnPage();
  PictureBookInteractPtr PageAt(int32_t index) const;
  static Engine::Task<> Load(ThisRef self, PictureBookInteractPtr page, Engine::Action<Object> creatGameobject);
  void AwakePictureBookInteracts(const PictureBookInteractPtr& page, const Engine::Action<Object>& CreatGameobject);
  Engine::Rect Corners() const;

  bool _isLoading = false;
};

}  // namespace Lumora::Nimbra::StoryPlus
