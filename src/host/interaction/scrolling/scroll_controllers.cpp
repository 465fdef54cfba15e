/*
 * Moves a scroll panel through controllers that compete for its control. A finger drags the
 * content at priority 0, then gives up control and passes its mean speed to the glide at 100. The
 * elastic pull at 1000 gets its turn when nothing stronger holds the panel and the content lies
 * beyond an end. Page turns run through the glide and so compete at its priority. Whoever moves
 * the panel must win control first and release it afterwards, or weaker controllers stay shut out.
 */
#include "host/interaction/scrolling/scroll_controllers.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/core/numbers.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "host/interaction/scrolling/item_selectors.h"
#include "host/interaction/scrolling/scroll_helper.h"
#include "host/interaction/timers/timer_system.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;
using CoordType = ScrollPanel::CoordType;

void ScrollValBuffer::SetVal(float val) {
  _buffer.push_back(val);
  while (!_buffer.empty() && static_cast<int32_t>(_buffer.size()) > _bufferSize) _buffer.pop_front();
}
float ScrollValBuffer::GetVal() const {
  if (_buffer.empty()) return 0;
  // With a buffer of three, the values 0, 6, 12, 3 leave 6, 12, 3 and give 7.
  return std::accumulate(_buffer.begin(), _buffer.end(), 0.f) / static_cast<float>(_buffer.size());
}

// The finger

void ScrollPanelMouseController::SetScroll(const Ref<ScrollPanel>& scroll) {
  ScrollController::SetScroll(scroll);
  // OnBeginDrag refuses to drag while this is true.
  scroll->HardLimitScrollRange = false;
  _glider = scroll->Owner()->GetComponent<ScrollPanelGlideController>();
  _buffer.Clear();
}

void ScrollPanelMouseController::OnBeginDrag(const PointerEventDataPtr& data) {
  // While one finger drags, a second one is ignored until the first has been reset.
  if (!_scrollPanel || _finger) return;
  if (_scrollPanel->HardLimitScrollRange) {
    Pivra::Log::Error("please turn ScrollPanel.HardLimitScrollRange to false!");
    return;
  }
  const Vector2 way = data->position - data->pressPosition;
  const float x = std::fabs(way.x), y = std::fabs(way.y);
  // In a vertical panel a way of (10, 30) drags, while (30, 10) and an exact diagonal are handed
  // on.
  if (IsVertical() ? x >= y : x <= y) return HandOn(data);
  if (!TryTakeControll()) return;
  _finger = data->pointerId;
  _buffer.Clear();
  _lastVal = 0;
  // Starts from the present position, not the pressed one, so the content doesn't jump by the way
  // the finger made before the drag began.
  ptOld = PointOnPanel(data->position);
}

/// Gives a drag across the panel to the panel around it, as where shelves lie below each other. One that pulls an item out
/// of the list stays.
void ScrollPanelMouseController::HandOn(const PointerEventDataPtr& data) {
  const Ref<SceneObject> around = _scrollPanel->Owner()->Parent();
  if (!around || _scrollPanel->Owner()->GetComponent<ScrollPanelItemSelectorDrag>()) return;
  const auto next = around->GetComponentInParents<ScrollPanelMouseController>();
  if (!next || !next->IsActiveAndEnabled()) return;
  data->pointerDrag = next->Owner();
  // The outer panel judges the direction again, and may hand the drag further outwards in the same
  // manner.
  next->OnBeginDrag(data);
}

/// Whether this is the finger that drags the panel, and the panel still follows it.
bool ScrollPanelMouseController::Follows(const PointerEventDataPtr& data) {
  return _finger == data->pointerId && IsInCharge();
}

void ScrollPanelMouseController::OnDrag(const PointerEventDataPtr& data) {
  if (!Follows(data)) return;
  const Vector3 point = PointOnPanel(data->position);
  const float step = Limited(_scrollPanel->ConvertWorld2UIValue(WayTo(point)));
  _scrollPanel->MoveScrollValue(Self(), step);
  _lastVal = step;
  // Follows the finger even when the step was cut short, so the resisted way isn't caught up
  // later.
  ptOld = point;
}

/// A step as far as the panel allows it: the content resists beyond its ends, and stops at the elastic bounds.
float ScrollPanelMouseController::Limited(float step) const {
  if (_scrollPanel->IsInfiniteScroll()) return step;
  const float now = _scrollPanel->GetScrollValue();
  const float min = _scrollPanel->MinScrollVal(), max = _scrollPanel->MaxScrollVal();
  const float lowest = _scrollPanel->GetMinScrollVal(true), highest = _scrollPanel->GetMaxScrollVal(true);
  if (_scrollPanel->Elastic()) {
    float resistance = 0;
    if (step < 0 && now <= min) resistance = ScrollHelper::GetElasticFactor(now, min, lowest);
    else if (step > 0 && now >= max) resistance = ScrollHelper::GetElasticFactor(now, max, highest);
    // A resistance of 0.25 turns a step of 8 into 6.
    if (resistance > 0) step *= 1 - resistance;
  }
  // Returns a difference, not a place: at 95 with a highest value of 100, a step of 10 becomes 5.
  return std::clamp(now + step, lowest, highest) - now;
}

void ScrollPanelMouseController::OnUpdate() {
  // A frame without a drag enters as 0, so a finger that rests before it lifts slows the fling,
  // and after three such frames the mean is 0.
  if (IsInCharge()) _buffer.SetVal(std::exchange(_lastVal, 0));
}

void ScrollPanelMouseController::OnEndDrag(const PointerEventDataPtr& data) {
  // Asked before the finger is reset, since Follows compares with it. The reset happens even if
  // another controller has taken the panel; otherwise no later finger could start a drag.
  const bool follows = Follows(data);
  if (_finger == data->pointerId) _finger.reset();
  if (!follows) return;
  // Has to come before the glide, whose weaker priority would normally be refused while this
  // controller is still in charge.
  EndControll();
  if (!_glider) return;
  _buffer.SetVal(_lastVal);  // the step of this frame, which has no `OnUpdate` any more
  const float size = _scrollPanel->ViewportSize;
  // A mean step of 50 in a viewport of 800 gives 0.25. A quarter of the viewport per frame is
  // already full speed.
  const float speed = size > 0 ? std::clamp(_buffer.GetVal() * 4 / size, -1.f, 1.f) : 0;
  _glider->Glide(std::fabs(speed), speed > 0 ? 1 : -1);
}

/// The end of a drag isn't heard any more.
void ScrollPanelMouseController::OnDisable() {
  EndControll();
  _finger.reset();
}

/// Where a point of the screen falls on the panel's plane, in the world. Where it doesn't, the last one counts.
Vector3 ScrollPanelMouseController::PointOnPanel(const Vector2& screen) const {
  const Ref<Canvas> canvas = _scrollPanel->Owner()->GetComponentInParents<Canvas>();
  Vector3 point;
  const auto rectangle = _scrollPanel->GetTransform().As<UiTransform>();
  return rectangle->ScreenToWorld(screen, canvas ? canvas->EventCamera() : nullptr, point) ? point : ptOld;
}
float ScrollPanelMouseController::WayTo(const Vector3& point) const {
  return IsVertical() ? point.y - ptOld.y : point.x - ptOld.x;
}

// The glide

void ScrollPanelGlideController::SetScroll(const Ref<ScrollPanel>& scroll) {
  ScrollController::SetScroll(scroll);
  _backCtrl = scroll->Owner()->GetComponent<ScrollPanelElasticBackController>();
}

void ScrollPanelGlideController::Glide(float intensity, int32_t direction, std::optional<bool> doSnap) {
  // With snapping on, an intensity of 0 still goes on, so that a slow release settles on an item.
  if (!_scrollPanel || (intensity <= 0 && !_scrollPanel->DoSnapPosition())) return;
  const float speed = std::pow(std::clamp(intensity, 0.f, 1.f), 0.6f);
  // With an intensity of 0.25, a sensitivity of 1 and a viewport of 800, the speed is about 0.435,
  // the distance about 464 and the time about 1.75 seconds.
  const float distance = 2 * speed * glideSensitivity * _scrollPanel->ViewportSize / 1.5f;
  const float time = std::clamp(std::pow(distance / 200, 2 / 3.f), 1.f, 3.f);
  const float end = _scrollPanel->GetScrollValue() + distance * static_cast<float>(direction);
  GlideTo(CoordType::UI, end, time, doSnap);
}

void ScrollPanelGlideController::Glide(CoordType coordType, float val, float time, std::optional<bool> doSnap) {
  if (_scrollPanel) GlideTo(coordType, _scrollPanel->GetScrollValue(coordType) + val, time, doSnap);
}

void ScrollPanelGlideController::GlideTo(CoordType coordType, float val, float time, std::optional<bool> doSnap) {
  // A refusal changes nothing. A glide that is already running is granted control again and simply
  // starts anew from the present value.
  if (!TryTakeControll()) return;
  _startVal = _scrollPanel->GetScrollValue();
  _endVal = coordType == CoordType::World ? _scrollPanel->ConvertWorld2UIValue(val) : val;
  if (doSnap.value_or(_scrollPanel->DoSnapPosition())) _endVal = _scrollPanel->GetSnappedUIValue(_endVal);
  // Without a time, the next frame shows the end.
  _displacementTimeLeft = _displacementTime = std::max(time, std::numeric_limits<float>::min());
}

void ScrollPanelGlideController::OnUpdate() {
  // While held, the remaining time stands still, so the glide continues after the release unless
  // another controller has taken the panel.
  if (_holder && !_holder->pointerPress) _holder = nullptr;  // it was released
  if (_holder || !IsInCharge()) return;
  // Checked before the time is reduced: the frame that reaches 0 still shows the end value, and
  // the next one releases control.
  if (_displacementTimeLeft <= 0) return Finish();
  _displacementTimeLeft = std::max(0.f, _displacementTimeLeft - Time::Delta());
  const float now = _scrollPanel->GetScrollValue();
  const float lowest = _scrollPanel->GetMinScrollVal(true), highest = _scrollPanel->GetMaxScrollVal(true);
  const bool isInfinite = _scrollPanel->IsInfiniteScroll();
  // Already at a bound with the target there or beyond it, the glide could move nothing more and
  // would only keep the elastic pull waiting.
  const bool isAtBound = (now <= lowest && _endVal <= lowest) || (now >= highest && _endVal >= highest);
  if (!isInfinite && isAtBound) return Finish();

  // GlideTo keeps the total time above 0, so this division is defined.
  const float left = _displacementTimeLeft / _displacementTime;
  // From 0 to 100 with half of the time left, the value is 100 * (1 - 0.0625) = 93.75.
  float value = _startVal + (_endVal - _startVal) * (1 - std::pow(left, 4.f));
  if (!isInfinite) {
    value = std::clamp(value, lowest, highest);
    const float back = _backCtrl ? _backCtrl->GetBackDelta() : 0;
    // Beyond an end, the glide gives way once its own step is smaller than the pull back. At 120
    // with a maximum of 100 the pull is 4, so a step of 2 ends the glide.
    if (back != 0 && std::fabs(value - _lastVal) < std::fabs(back)) return Finish();
  }
  _scrollPanel->SetScrollValue(Self(), value);
  _lastVal = value;
}

void ScrollPanelGlideController::Finish() {
  _displacementTimeLeft = 0;
  EndControll();
}

void ScrollPanelGlideController::OnPointerDown(const PointerEventDataPtr& data) {
  if (!IsInCharge()) return;
  _holder = data;
  // Marks the press as used, which ScrollPanelItemSelectorClick checks on release. With items of
  // 100, a remaining way of 30 blocks the click and one of 25 doesn't.
  if (std::fabs(_endVal - _scrollPanel->GetScrollValue()) > _scrollPanel->ItemSize() / 4) data->used = true;
}

void ScrollPanelGlideController::OnPotentialDrag(const PointerEventDataPtr& data) {
  OnPointerDown(data);
  const Ref<SceneObject> parent = Owner()->Parent();
  const auto around = parent ? parent->GetComponentInParents<ScrollPanelGlideController>() : nullptr;
  if (around) around->OnPotentialDrag(data);  // where lists lie in another one, a finger stops both
}

// The way back

float ScrollPanelElasticBackController::GetBackDelta() const {
  if (!_scrollPanel) return 0;
  constexpr float kNear = 0.01f;
  const float now = _scrollPanel->GetScrollValue();
  const float min = _scrollPanel->MinScrollVal(), max = _scrollPanel->MaxScrollVal();
  // The pull shrinks with each frame and would hardly ever reach the end exactly; this margin lets
  // it become 0, so that OnUpdate can release control.
  if (now >= min - kNear && now <= max + kNear) return 0;
  const float target = now < min ? min : max;
  // Keeps 0.8 of the excess per frame: with a maximum of 100, the content goes from 120 to 116 and
  // then to 112.8.
  return target + (now - target) * _backFactor - now;
}

void ScrollPanelElasticBackController::OnUpdate() {
  if (!_scrollPanel || !_scrollPanel->Elastic() || _scrollPanel->IsInfiniteScroll()) return;
  const float delta = GetBackDelta();
  // Also runs when this controller isn't in charge, where EndControll does nothing.
  if (delta == 0) EndControll();
  else if (TryTakeControll()) _scrollPanel->MoveScrollValue(Self(), delta);
}

// Pages

void ScrollPanelPageFlipController::SetScroll(const Ref<ScrollPanel>& scroll) {
  ScrollController::SetScroll(scroll);
  _glider = scroll->Owner()->GetComponent<ScrollPanelGlideController>();
}

void ScrollPanelPageFlipController::Move(int32_t direction) {
  int32_t pageSize = customPageSize;
  // Only whole items count: a viewport of 850 with items of 200 makes a page of 4.
  if (pageSize < 1) pageSize = Numbers::Truncate(std::floor(_scrollPanel->ViewportSize / _scrollPanel->ItemSize()));
  Move(direction, pageSize, turnDuration);
}

void ScrollPanelPageFlipController::Move(int32_t direction, int32_t pageSize, float) {
  if (direction == 0) return;
  const float way = _scrollPanel->ItemSize() * static_cast<float>(pageSize);
  // No snap choice is passed, so the panel's own setting decides where the page ends.
  _glider->Glide(CoordType::UI, direction > 0 ? way : -way, turnDuration);
}

void ScrollPanelPageFlipController::ShowOff(float showDuration, float stayDuration, float backDuration,
                                            bool inverseDirection) {
  if (_scrollPanel->IsInfiniteScroll()) {
    // An infinite list has no end to show, so it moves by its whole length instead.
    Move(inverseDirection ? -1 : 1, _scrollPanel->DataSource()->DataLength(), showDuration);
    return;
  }
  const float start = _scrollPanel->CurrentScrollVal();
  const float min = _scrollPanel->MinScrollVal(), max = _scrollPanel->MaxScrollVal();
  float target = inverseDirection ? min : max;
  // At the wanted end already, it shows the opposite one, as there would be nothing to see
  // otherwise.
  if (start == target) target = inverseDirection ? max : min;
  // Snapping is off both ways, so the glide aims at the exact end and later at the exact start.
  _glider->GlideTo(CoordType::UI, target, showDuration, false);
  const auto goBack = [this, start, backDuration] {
    // Asked again because the glider may have gone while the timer ran.
    if (_glider) _glider->GlideTo(CoordType::UI, start, backDuration, false);
  };
  TimerSystem::Timeout(showDuration + stayDuration, goBack, Ref(this));
}

void CustomControllerBase::OnUpdate() {
  // SetScroll keeps no panel here, so the callback must know its panel and ask for control itself.
  if (customUpdate && customUpdate.IsAlive()) customUpdate();
}

}  // namespace Lumora::Nimbra::Interaction
