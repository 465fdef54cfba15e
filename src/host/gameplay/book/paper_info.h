#pragma once

#include "engine/ui/ui_transform.h"

namespace Lumora::GamePlay {

/// Where a widget is and how large, apart from the widget itself.
struct Rectangle {
  REFLECT(struct)
  Engine::Vector3 anchoredPosition;
  Engine::Vector2 sizeDelta;
  Engine::Vector2 anchorMin, anchorMax, pivot;
  Engine::Vector3 localEuler;  ///< In degrees.
  Engine::Vector3 localScale;

  /// 100 by 100 units in the middle of its parent.
  PROPERTY static Rectangle identity();
  /// The same at another place.
  static Rectangle At(const Engine::Vector2& position);
  /// That of a widget; `identity` when there is none.
  MARK(Operator(implicit)) static Rectangle Of(Engine::Ref<Engine::UiTransform> node);

  /// Gives a widget this place, size, rotation and scale. It keeps its anchors and its pivot.
  void Apply(const Engine::Ref<Engine::UiTransform>& node) const;
};

/// How a page lies while its free corner, the lower right one, is at some place. All of it is seen from the middle of the
/// page. The page is folded along the line in the middle between the corner's place and where it lies at rest.
struct PaperInfo {
  REFLECT(struct)
  float width = 0, height = 0;
  Rectangle root;
  Rectangle top;            ///< The front of the page.
  Rectangle bottomCover;    ///< What the page lies on. The signs of its scale say whether the page is mirrored.
  Rectangle topCover;       ///< The side of the fold on which the page still lies, with what is folded over it.
  Rectangle topBack;        ///< The back of the page.
  Rectangle topBackShadow;  ///< Along the fold, on the back.
  float topShadowOffset = 0;
  Rectangle bottomShadow;  ///< Along the fold, on what the page lies on.
  float bottomShadowOffset = 0;

  /// Works out all rectangles for a corner at `point`.
  static void ComputePaper(PaperInfo& paper, const Rectangle& point);
};

}  // namespace Lumora::GamePlay
