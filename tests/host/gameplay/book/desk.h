/*
 * Builds by hand the page that the book tests share, since there is no prefab to load it from. The
 * constructor creates the widgets, nests them as the page needs them, gives the page a track, and
 * calls `Setup` once everything is in place. `Seen` then tells where a part of a widget lies, so a
 * test can follow a corner through the turn.
 */
#pragma once

#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "host/gameplay/book/book_mgr.h"
#include "support/near.h"

namespace Lumora::GamePlay {

using namespace Engine;

/// A page of 200 by 100 units on a canvas, whose widgets lie as `FlippedPaper` wants them.
class Desk : public World {
 protected:
  static constexpr float kWidth = 200, kHeight = 100;

  Desk() {
    // The canvas becomes a root object, free of any parent.
    canvas->Owner()->SetParent(nullptr);
    page = Add("Page", canvas->Owner())->AddComponent<FlippedPaper>();
    page->Root = NodeOf(page->Owner());
    page->Width = kWidth;
    page->Height = kHeight;
    // Pictures and shadows are children of their covers and move with them. The back cover lies
    // within the top cover, so it follows that one, too.
    page->BottomCover = AddImage("BottomCover", page->Owner());
    page->Bottom = AddImage("Bottom", page->BottomCover->Owner());
    page->BottomShadow = AddImage("BottomShadow", page->BottomCover->Owner());
    page->TopCover = AddImage("TopCover", page->Owner());
    page->Top = AddImage("Top", page->TopCover->Owner());
    page->TopBackCover = AddImage("TopBackCover", page->TopCover->Owner());
    page->TopBack = AddImage("TopBack", page->TopBackCover->Owner());
    page->TopBackShadow = AddImage("TopBackShadow", page->TopBackCover->Owner());
    page->FlipTrack = page->Owner()->AddComponent<Track2D>();
    // The three points start at the same spot.
    page->FlipTrack->Path = {AddPoint(), AddPoint(), AddPoint()};
    // Comes last, when all the fields above are filled.
    page->Setup();
  }

  static Ref<UiTransform> NodeOf(const Ref<SceneObject>& object) { return object->GetTransform().As<UiTransform>(); }
  static Ref<SceneObject> Add(const char* name, const Ref<SceneObject>& parent) {
    const Ref<SceneObject> object = SceneObject::Create(name);
    // `NodeOf` relies on this component, so it is added before the size is set.
    object->AddComponent<UiTransform>();
    object->SetParent(parent, false);
    NodeOf(object)->SetSizeDelta({kWidth, kHeight});
    return object;
  }
  static Ref<Image> AddImage(const char* name, const Ref<SceneObject>& parent) {
    return Add(name, parent)->AddComponent<Image>();
  }
  Ref<UiTransform> AddPoint() const { return NodeOf(Add("Point", page->Owner())); }

  /// A point of a widget as seen from the page. `part` goes from (0, 0) to (1, 1).
  Vector3 Seen(const Ref<Image>& image, const Vector2& part) const {
    const Rect rect = image->GetRectangle()->GetRect();
    // For a rectangle from (-100, -50) with the page's size, the part (1, 1) is the point (100,
    // 50). Going through world space takes in all turns and moves between the widget and the page,
    // so the result does not depend on where the page lies.
    const Vector3 inside = {rect.x + part.x * rect.width, rect.y + part.y * rect.height, 0};
    return page->GetTransform()->PointToLocal(image->GetTransform()->PointToWorld(inside));
  }

  // Created before the constructor's body, which hangs the page on it.
  Ref<Canvas> canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
  Ref<FlippedPaper> page;
};

}  // namespace Lumora::GamePlay
