/*
 * Each bone is tied to a spring that chases its resting place in the world. A step moves the
 * springs, turns their lag into limited local offsets in an array, and only then writes these to
 * the transforms. That split lets the middle part run on other threads, as it touches no scene
 * objects. `ApplyProperties` must run first, since it allocates the arrays and records the resting
 * places.
 */
#include "host/gameplay/soft/jelly_bones.h"

#include "engine/application/hardware.h"
#include "engine/jobs/jobs.h"

namespace Lumora::Nimbra::Softbody {

using namespace Engine;

bool JellyKnot::Shake(const Vector3& start, float stiffness, float damping) {
  const Vector3 force = (start - position) * stiffness;
  // No frame time enters, so the motion depends on how often steps are made. From rest at a
  // distance of 1, with stiffness 0.3 and damping 0.9, the first step covers 0.27.
  _velocity = (_velocity + force) * damping;
  // Velocity and pull must add up to less than about 0.001 in length; the knot then snaps to its
  // target.
  if ((_velocity + force * 2).SquaredLength() < 1e-6f) {
    position = start;
    return false;
  }
  position += _velocity;
  return true;
}

void JellyBones::Step::Move(int32_t bone) const {
  const Vector3 rest = originals[bone], target = body.toWorld.TransformPoint(rest);
  const JellyProp& prop = props[bone];
  JellyKnot& knot = knots[bone];
  // Written first, so that every early return below leaves the bone at rest.
  locals[bone] = rest;
  if (!knot.Shake(target, prop.stiffness, prop.damping)) return;
  if (!std::isfinite(knot.position.SquaredLength())) {  // with such settings it swings ever further
    knot = JellyKnot(target);
    return;
  }
  // Guards the division by the height, and is written this way round to catch NaN as well.
  if (!(body.height > 0)) return;
  const Vector3 offset = body.toLocal.TransformPoint(knot.position) - rest;
  // The small addition avoids dividing by zero when the knot lies exactly at the resting place.
  const float length = offset.Length() + 1e-6f;
  // The threshold counts in the body's local units: an offset of 0.5 with a threshold of 0.1 is
  // cut to 0.1.
  const Vector3 pushed = rest + offset / length * std::min(length, prop.threshold);
  // The share grows from 0 at the bottom of the bounds to the full intensity at the top. With a
  // top of 2, a height of 2 and a target at 1.5, it is 0.75 of the intensity.
  float part = prop.intensity * (1 - (body.top - target.y) / body.height);
  if (body.isLimited) part = std::clamp(part, 0.f, 1.f);
  locals[bone] = rest + (pushed - rest) * part;
}

void JellyBones::ApplyProperties(Ref<Transform>, const Bones& bones, const JellyProp& global,
                                 const Array<JellyProp>& customs) {
  const auto count = static_cast<int32_t>(bones.Span().size());
  Release();
  _originals = NativeArray<Vector3>(count);
  _locals = NativeArray<Vector3>(count);
  _softKnots = NativeArray<JellyKnot>(count);
  _softProps = NativeArray<JellyProp>(count);
  for (int32_t i = 0; i < count; ++i) {
    // An empty entry keeps its slot, so that indices still match the list; `Place` skips it later.
    if (const Ref<Transform>& bone = bones[static_cast<size_t>(i)]) {
      _originals[i] = bone->LocalPosition();
      _softKnots[i] = JellyKnot(bone->Position());
    }
    // The first entry with a matching index wins, and one left at -1 matches no bone.
    const auto own = std::ranges::find(customs, i, &JellyProp::index);
    _softProps[i] = own == customs.end() ? global : *own;
  }
}

void JellyBones::Release() {
  _originals.Dispose();
  _locals.Dispose();
  _softKnots.Dispose();
  _softProps.Dispose();
}

namespace {

void Place(const Bones& bones, std::span<const Vector3> places) {
  const std::span<const Ref<Transform>> all = bones.Span();
  // The list may have changed since the arrays were made, so only the common part is written.
  const size_t count = std::min(all.size(), places.size());
  for (size_t i = 0; i < count; ++i) {
    if (Transform* bone = all[i].Get()) bone->SetLocalPosition(places[i]);
  }
}

}  // namespace

void JellyBones::ResumeOriginal(const Bones& bones) { Place(bones, _originals.Span()); }

void JellyBones::OnUpdate(Ref<Transform> transform, const Bones& bones, Ref<SkinnedMeshRenderer> renderer) {
  const Bounds bounds = renderer->Bounds();
  const Body body = {transform->ToWorld(), transform->ToLocal(), bounds.Max().y, bounds.size.y, IsLimited()};
  MoveAll({body, _originals.Data(), _softProps.Data(), _softKnots.Data(), _locals.Data()}, _originals.Length());
  Place(bones, _locals.Span());
}

void JellyBones::MoveAll(const Step& step, int32_t count) {
  for (int32_t i = 0; i < count; ++i) step.Move(i);
}

// At least 1, because the batch size is divided by it.
void JellySoftbodyJobs::OnAwake() { _processCount = std::max(1, Hardware::ProcessorCount()); }

void JellySoftbodyJobs::MoveAll(const Step& step, int32_t count) {
  constexpr int32_t kWorthJobs = 5000, kMostInBatch = 500;  // threads may come late, and then take less
  if (count < kWorthJobs) return JellyBones::MoveAll(step, count);
  // Shares the bones out evenly, up to the cap: 10000 bones on 32 processors make batches of 312,
  // but on 8 processors 1250 is cut to 500.
  const int32_t batch = std::min(std::max(0, count - _processCount) / _processCount + 1, kMostInBatch);
  // Each index writes only its own knot and local place, so the jobs need no locks. Waiting here
  // matters, as the caller reads the results at once.
  Jobs::ScheduleEach(count, batch, [step](int32_t i) { step.Move(i); }).Complete();
}

}  // namespace Lumora::Nimbra::Softbody
