#pragma once

#include "engine/ui/graphic.h"
#include "host/gameplay/basics/track.h"
#include "host/gameplay/basics/update_mode.h"
#include "host/gameplay/book/paper_info.h"

namespace Lumora::GamePlay {

/// A page of paper on a canvas that curls when its lower right corner is moved.
///
///     page.Tick(new Rectangle(new Vector2(0, -200)), true);     // the corner is at this place, seen from the page's middle
///     page.FlipByTrack(0.5f);                                   // or halfway along a designer's track
///
/// These widgets belong to it, all in the middle of their parents. Covers have a `Mask`, and let
/// fingers through, for they are larger than the page. What stands further down is drawn over the rest.
///
///     Page                        Root
///       Bottom cover              BottomCover
///         Picture                 Bottom
///         Shadow                  BottomShadow: it gets darker to the right
///       Top cover                 TopCover
///         Picture                 Top
///         Back cover              TopBackCover
///           Picture               TopBack: its scale is [-1, -1, 1] when the pages lie side by side,
///                                          and [1, 1, 1] when one lies above the other
///           Shadow                TopBackShadow
class FlippedPaper : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::UiTransform> Root;
  float Width = 1920, Height = 1080;
  Engine::Ref<Engine::Image> TopCover, Top;          ///< The front of the page.
  Engine::Ref<Engine::Image> TopBackCover, TopBack;  ///< The back of the page.
  Engine::Ref<Engine::Image> TopBackShadow;
  float TopShadowOffset = 0;
  Engine::Ref<Engine::Image> BottomCover, Bottom;  ///< The next page.
  Engine::Ref<Engine::Image> BottomShadow;
  float BottomShadowOffset = 0;
  Engine::Ref<Engine::Image> MiddleShadow;  ///< Between two pages; may be none.
  Engine::Ref<Track2D> FlipTrack;           ///< The way of the corner.
  bool UseControllPoint = false;            ///< Puts the corner to the track's place `T`, again and again.
  float T = 0;
  UpdateMode RefreshMode = UpdateMode::PerFrame;

  void Setup();  ///< Reads where the widgets are. Call it after a change of them or of the settings.
  void Apply();  ///< Does that, and lets the page lie flat.
  /// Puts the corner to a place, of which only x and y count. With `stableTop`, the front's picture stays where it is in
  /// the world, as that of real paper does.
  void Tick(const Rectangle& point, bool stableTop);
  void FlipByTrack(float t);  ///< Puts the corner to a place of its track, from 0 to 1.

  /// Shadows are shown only on pages that have a picture.
  PROPERTY bool Shadow() const;
  void SetShadow(bool value);
  void InvX();  ///< Mirrors the page from left to right.
  void InvY();

  HIDDEN bool HasTrack() const { return FlipTrack && FlipTrack->Path && FlipTrack->Path.Length() > 0; }

 protected:
  void OnCreate() override { Setup(); }
  void OnUpdate() override { TickIn(UpdateMode::PerFrame); }
  void OnFixedUpdate() override { TickIn(UpdateMode::Fixed); }
  void OnLateUpdate() override { TickIn(UpdateMode::Late); }

 private:
  void TickIn(UpdateMode mode);
  void Mirror(const Engine::Vector3& signs);
  HIDDEN PaperInfo _paper;
};

}  // namespace Lumora::GamePlay
