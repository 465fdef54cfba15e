#pragma once

#include <deque>
#include <optional>

#include "engine/ui/pointer_events.h"
#include "host/interaction/scrolling/scroll_panel.h"

/// What moves a `ScrollPanel`. They stand on its object, or below it; the panel finds them when it starts.
namespace Lumora::Nimbra::Interaction {

/// What they have in common: the panel, and ways to ask and move it.
class HIDDEN ScrollController : public Engine::Component, public IScrollController {
 public:
  void SetScroll(const Engine::Ref<ScrollPanel>& scroll) override { _scrollPanel = scroll; }

 protected:
  IScrollControllerPtr Self() { return {shared_from_this(), this}; }
  bool IsInCharge() { return _scrollPanel && _scrollPanel->ScrollManager->IsInCharge(Self()); }
  bool TryTakeControll() { return _scrollPanel && _scrollPanel->ScrollManager->TryTakeControll(Self()); }
  void EndControll() {
    if (_scrollPanel) _scrollPanel->ScrollManager->EndControll(Self());
  }

  Engine::Ref<ScrollPanel> _scrollPanel;
};

/// The mean of the last few values.
class ScrollValBuffer {
  REFLECT()
 public:
  explicit ScrollValBuffer(int32_t bufferSize) : _bufferSize(bufferSize) {}
  void SetVal(float val);
  float GetVal() const;  ///< 0 when there is no value.
  void Clear() { _buffer.clear(); }

 private:
  HIDDEN std::deque<float> _buffer;
  HIDDEN int32_t _bufferSize;
};

class ScrollPanelGlideController;

/// Lets a finger drag the content, and hands a fling to the `ScrollPanelGlideController` beside the panel. A panel inside
/// another one that scrolls the other way leaves drags in that direction to it.
class ScrollPanelMouseController
    : public ScrollController,
      public Engine::IPointerDownReceiver,
      public Engine::IBeginDragReceiver,
      public Engine::IDragReceiver,
      public Engine::IEndDragReceiver {
  REFLECT()
 public:
  PROPERTY int32_t Priority() const override { return 0; }
  void SetScroll(const Engine::Ref<ScrollPanel>& scroll) override;

  void OnPointerDown(const Engine::PointerEventDataPtr&) override {}
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override;
  void OnDrag(const Engine::PointerEventDataPtr& data) override;
  void OnEndDrag(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnUpdate() override;
  void OnDisable() override;

 private:
  HIDDEN bool IsVertical() const { return _scrollPanel->ScrollModeValue() == ScrollPanel::ScrollMode::Vertical; }
  HIDDEN void HandOn(const Engine::PointerEventDataPtr& data);
  HIDDEN bool Follows(const Engine::PointerEventDataPtr& data);
  HIDDEN Engine::Vector3 PointOnPanel(const Engine::Vector2& screen) const;
  HIDDEN float WayTo(const Engine::Vector3& point) const;
  HIDDEN float Limited(float step) const;

  HIDDEN Engine::Ref<ScrollPanelGlideController> _glider;
  HIDDEN ScrollValBuffer _buffer{3};
  HIDDEN std::optional<int32_t> _finger;  // the one that drags; others don't count meanwhile
  HIDDEN Engine::Vector3 ptOld;
  HIDDEN float _lastVal = 0;
};

/// Moves the content to a place, fast at first and slower towards the end. A finger on the panel holds it. While it still
/// has some way to go, that press is no click on an item.
class ScrollPanelGlideController
    : public ScrollController,
      public Engine::IPointerDownReceiver,
      public Engine::IPotentialDragReceiver {
  REFLECT()
 public:
  float glideSensitivity = 1;  ///< How far a fling goes, as a multiple of the usual way.

  PROPERTY int32_t Priority() const override { return 100; }
  void SetScroll(const Engine::Ref<ScrollPanel>& scroll) override;

  // `doSnap` says whether the glide ends at the edge of an item; without it, the panel's `DoSnapPosition` decides.
  /// Glides on after a fling: `intensity` is its speed from 0 to 1, and `direction` 1 or -1.
  void Glide(float intensity, int32_t direction, std::optional<bool> doSnap = std::nullopt);
  void Glide(ScrollPanel::CoordType coordType, float val, float time, std::optional<bool> doSnap = std::nullopt);
  void GlideTo(ScrollPanel::CoordType coordType, float val, float time, std::optional<bool> doSnap = std::nullopt);

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override;
  /// Tells of each press on the panel, also where an item hears of it.
  void OnPotentialDrag(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnUpdate() override;

 private:
  HIDDEN void Finish();

  HIDDEN Engine::Ref<class ScrollPanelElasticBackController> _backCtrl;
  HIDDEN float _startVal = 0;
  HIDDEN float _endVal = 0;
  HIDDEN float _displacementTimeLeft = 0;
  HIDDEN float _displacementTime = 0;
  HIDDEN float _lastVal = 0;
  HIDDEN Engine::PointerEventDataPtr _holder;  // the pointer that holds the content
};

/// Pulls content back that was dragged beyond its ends.
class ScrollPanelElasticBackController : public ScrollController {
  REFLECT()
 public:
  PROPERTY int32_t Priority() const override { return 1000; }
  float GetBackDelta() const;  ///< The way that the content would go in this frame; 0 while it is within its range.

 protected:
  void OnUpdate() override;

 private:
  HIDDEN float _backFactor = 0.8f;
};

/// Turns whole pages, with the glide controller beside the panel.
class ScrollPanelPageFlipController : public ScrollController {
  REFLECT(Requires(ScrollPanelGlideController))
 public:
  float turnDuration = 1;      ///< The seconds that a page takes.
  int32_t customPageSize = 0;  ///< The number of items on a page; 0 stands for as many as there is room for.

  PROPERTY int32_t Priority() const override { return 50; }
  void SetScroll(const Engine::Ref<ScrollPanel>& scroll) override;

  /// Turns a page towards higher scroll values for a positive number, which is forwards in a vertical list and backwards in a
  /// horizontal one. `Move(panel.GetScrollDirectionFlag())` always turns forwards.
  void Move(int32_t direction);
  /// Turns pages of another size. That always takes `turnDuration`, whatever `duration` is.
  void Move(int32_t direction, int32_t pageSize, float duration);
  /// Shows the other end of the list for a moment, and then comes back.
  void ShowOff(float showDuration = 0.5f, float stayDuration = 0.5f, float backDuration = 1,
               bool inverseDirection = false);
  void ShowOffDefault() { ShowOff(); }

 private:
  HIDDEN Engine::Ref<ScrollPanelGlideController> _glider;
};

/// A controller that a game gives its behaviour:
///
///     custom.priority = 10;
///     custom.customUpdate = () => { if (panel.ScrollManager.TryTakeControll(custom)) panel.MoveScrollValue(custom, 1); };
class CustomControllerBase : public Engine::Component, public IScrollController {
  REFLECT()
 public:
  int32_t priority = 0;
  Engine::Action<> customUpdate;  ///< Called every frame.

  PROPERTY int32_t Priority() const override { return priority; }
  void SetScroll(const Engine::Ref<ScrollPanel>&) override {}

 protected:
  void OnUpdate() override;
};

}  // namespace Lumora::Nimbra::Interaction
