/*
 * Collects the places of the objects in `Path` and hands them to `CurveUtils` as the points of a
 * curve. A missing or empty `Path` makes `Get` throw.
 */
#include "host/gameplay/basics/track.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

Vector3 PlaceOf(const Ref<Transform>& point) { return point->Position(); }
Vector3 PlaceOf(const Ref<UiTransform>& point) { return point->AnchoredPosition3D(); }

}  // namespace

template <class Place>
void TrackThrough<Place>::CreateCurve() {
  poses.clear();
  if (!Path) return;
  for (const Ref<Place>& point : Path) poses.push_back(PlaceOf(point));
}

template <class Place>
Vector3 TrackThrough<Place>::Get(float t, Vector3& velocity) {
  // Read anew at each call, because the objects may have moved since the last one.
  CreateCurve();
  if (poses.empty()) throw IndexOutOfRangeException("poses");
  Vector3 position;
  CurveUtils::SampleCurve(t, poses, position, velocity, {V0, V1, Tension, Continuity, Bias});
  return position;
}

// The members are defined here and not in the header, so each kind of place needs its
// instantiation here and a `PlaceOf` of its own.
template class TrackThrough<Transform>;
template class TrackThrough<UiTransform>;

}  // namespace Lumora::GamePlay
