/*
 * Puts together a behaviour, a clip, a mixer and a track for each kind of saved state, out of
 * shared templates. The clip looks up its StartKey and EndKey in the state component of the bound
 * object and gives the records to its behaviour. The mixer gets a list of Parts; each names a
 * switch of the behaviour, a field of the record, and the getter and setter of the transform. A
 * new part therefore needs a switch in the behaviour, an alias and an entry in the mixer's list.
 */
#pragma once

#include "engine/ui/ui_transform.h"
#include "host/animation/tracks/snapshot_tween.h"

/// Tracks that bring an object from one of its saved states to another. Each kind of state has its own; a clip's
/// behaviour says which parts of the state it changes.
///
///     {"type": "Lumora.Nimbra.Timeline.TransformInfoTrack", "name": "Door", "clips": [{"start": 1, "duration": 2,
///       "asset": {"type": "Lumora.Nimbra.Timeline.TransformInfoClip", "StartKey": "closed", "EndKey": "open",
///                 "template": {"updateScale": false}}}]}
///
/// `UpdateRotation` goes the shorter way from one rotation to the other, `UpdateEulerAngle` changes the angles as numbers,
/// so that 720 degrees are two full turns. Don't use both at once.
namespace Lumora::Nimbra::Timeline {

using Engine::Transform;
using Engine::UiTransform;

/// The parts of states, for behaviours whose records have them.
namespace Parts {
// The parts are templates over the behaviour, since they name its members. A behaviour without
// UpdatePosition, or a record without position, doesn't compile with this one.
template <class B>
using WorldPosition =
    TweenPart<&B::UpdatePosition, &B::Information::position, &Transform::Position, &Transform::SetPosition>;
// Uses the same switch as WorldPosition, so a mixer takes one of the two, depending on the field
// its record has.
template <class B>
using LocalPosition = TweenPart<&B::UpdatePosition, &B::Information::localPosition, &Transform::LocalPosition,
                                &Transform::SetLocalPosition>;
// The record keeps angles, but the object's rotation is read and set. From 0 to 270 degrees it
// turns back by 90.
template <class B>
using WorldRotation =
    TweenPart<&B::UpdateRotation, &B::Information::eulerAngles, &Transform::Rotation, &Transform::SetRotation>;
template <class B>
using LocalRotation = TweenPart<&B::UpdateRotation, &B::Information::localEulerAngles, &Transform::LocalRotation,
                                &Transform::SetLocalRotation>;
// Reads the same field as WorldRotation, but as plain numbers: from 0 to 270 degrees it turns
// forward by 270.
template <class B>
using WorldAngles =
    TweenPart<&B::UpdateEulerAngle, &B::Information::eulerAngles, &Transform::EulerAngles, &Transform::SetEulerAngles>;
template <class B>
using LocalAngles = TweenPart<&B::UpdateEulerAngle, &B::Information::localEulerAngles, &Transform::LocalEulerAngles,
                              &Transform::SetLocalEulerAngles>;
// Differs from LocalScale only in the record's field, scale instead of localScale. Both set the
// local scale of the object.
template <class B>
using Scale = TweenPart<&B::UpdateScale, &B::Information::scale, &Transform::LocalScale, &Transform::SetLocalScale>;
template <class B>
using LocalScale =
    TweenPart<&B::UpdateScale, &B::Information::localScale, &Transform::LocalScale, &Transform::SetLocalScale>;
// For records that call the field anchorPosition. AnchoredPosition does the same for
// anchoredPosition, with the same getter and setter.
template <class B>
using AnchorPosition = TweenPart<&B::UpdateAnchorPosition, &B::Information::anchorPosition,
                                 &UiTransform::AnchoredPosition3D, &UiTransform::SetAnchoredPosition3D>;
template <class B>
using AnchoredPosition = TweenPart<&B::UpdateAnchorPosition, &B::Information::anchoredPosition,
                                   &UiTransform::AnchoredPosition3D, &UiTransform::SetAnchoredPosition3D>;
// UpdateSizeDleta has to be spelled as in the behaviour's TWEEN_PART, or the alias finds no
// member.
template <class B>
using SizeDelta =
    TweenPart<&B::UpdateSizeDleta, &B::Information::sizeDelta, &UiTransform::SizeDelta, &UiTransform::SetSizeDelta>;
template <class B>
using AnchorMin =
    TweenPart<&B::UpdateAnchorMin, &B::Information::anchorMin, &UiTransform::AnchorMin, &UiTransform::SetAnchorMin>;
template <class B>
using AnchorMax =
    TweenPart<&B::UpdateAnchorMax, &B::Information::anchorMax, &UiTransform::AnchorMax, &UiTransform::SetAnchorMax>;
template <class B>
using Pivot = TweenPart<&B::UpdatePivot, &B::Information::pivot, &UiTransform::Pivot, &UiTransform::SetPivot>;
}  // namespace Parts

// The third value of TWEEN_PART is the switch's default. This kind has a single switch, and
// turning it off leaves the clip nothing to change.
class PositionInfoBehaviour : public KeyedTweenBehaviour<InformationSave::Position> {
  REFLECT()
  TWEEN_PART(UpdatePosition, _updatePosition, true)
};
// Finds its records in the object's InformationSave::Position. Without that component the
// behaviour keeps whatever records it already has.
class PositionInfoClip : public KeyedTweenClip<Transform, InformationSave::Position, PositionInfoBehaviour> {
  REFLECT()
};
class PositionInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, PositionInfoBehaviour, Parts::WorldPosition> {
  REFLECT()
};
// Mixer, behaviour and clip have to belong together: all three are made for the same behaviour,
// and Transform is the binding throughout.
class PositionInfoTrack
    : public TweenTrack<Transform, PositionInfoMixerBehaviour, PositionInfoBehaviour, PositionInfoClip> {
  REFLECT(Menu("InfomationTween/PositionInfoTrack"))
};

// Positions are relative to the parent, so the object goes along when its parent moves during the
// clip.
class LocalPositionInfoBehaviour : public KeyedTweenBehaviour<InformationSave::LocalPosition> {
  REFLECT()
  TWEEN_PART(UpdatePosition, _updatePosition, true)
};
class LocalPositionInfoClip
    : public KeyedTweenClip<Transform, InformationSave::LocalPosition, LocalPositionInfoBehaviour> {
  REFLECT()
};
class LocalPositionInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, LocalPositionInfoBehaviour, Parts::LocalPosition> {
  REFLECT()
};
class LocalPositionInfoTrack
    : public TweenTrack<Transform, LocalPositionInfoMixerBehaviour, LocalPositionInfoBehaviour, LocalPositionInfoClip> {
  REFLECT(Menu("InfomationTween/LocalPositionInfoTrack"))
};

// To turn by full circles, a clip sets updateRotation to false and updateEulerAngle to true. The
// first is on by default, so setting only the second would run both.
class EulerAnglesInfoBehaviour : public KeyedTweenBehaviour<InformationSave::EulerAngles> {
  REFLECT()
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
};
class EulerAnglesInfoClip : public KeyedTweenClip<Transform, InformationSave::EulerAngles, EulerAnglesInfoBehaviour> {
  REFLECT()
};
// Both parts work on eulerAngles of the same record; only the behaviour's switches choose between
// them.
class EulerAnglesInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, EulerAnglesInfoBehaviour, Parts::WorldRotation, Parts::WorldAngles> {
  REFLECT()
};
class EulerAnglesInfoTrack
    : public TweenTrack<Transform, EulerAnglesInfoMixerBehaviour, EulerAnglesInfoBehaviour, EulerAnglesInfoClip> {
  REFLECT(Menu("InfomationTween/EulerAnglesInfoTrack"))
};

// Has the switches and defaults of EulerAnglesInfoBehaviour, but the angles are measured from the
// parent.
class LocalEulerAnglesInfoBehaviour : public KeyedTweenBehaviour<InformationSave::LocalEulerAngles> {
  REFLECT()
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
};
class LocalEulerAnglesInfoClip
    : public KeyedTweenClip<Transform, InformationSave::LocalEulerAngles, LocalEulerAnglesInfoBehaviour> {
  REFLECT()
};
class LocalEulerAnglesInfoMixerBehaviour : public KeyedTweenMixerBehaviour<Transform, LocalEulerAnglesInfoBehaviour,
                                                                           Parts::LocalRotation, Parts::LocalAngles> {
  REFLECT()
};
class LocalEulerAnglesInfoTrack : public TweenTrack<Transform, LocalEulerAnglesInfoMixerBehaviour,
                                                    LocalEulerAnglesInfoBehaviour, LocalEulerAnglesInfoClip> {
  REFLECT(Menu("InfomationTween/LocalEulerAnglesInfoTrack"))
};

// Position and rotation come from one record, so one pair of keys moves both. With updatePosition
// off, the object turns on the spot.
class LocalPositionEulerAnglesInfoBehaviour : public KeyedTweenBehaviour<InformationSave::LocalPositionEulerAngles> {
  REFLECT()
  TWEEN_PART(UpdatePosition, _updatePosition, true)
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
};
class LocalPositionEulerAnglesInfoClip : public KeyedTweenClip<Transform, InformationSave::LocalPositionEulerAngles,
                                                               LocalPositionEulerAnglesInfoBehaviour> {
  REFLECT()
};
class LocalPositionEulerAnglesInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, LocalPositionEulerAnglesInfoBehaviour, Parts::LocalPosition,
                                      Parts::LocalRotation, Parts::LocalAngles> {
  REFLECT()
};
class LocalPositionEulerAnglesInfoTrack
    : public TweenTrack<Transform, LocalPositionEulerAnglesInfoMixerBehaviour, LocalPositionEulerAnglesInfoBehaviour,
                        LocalPositionEulerAnglesInfoClip> {
  REFLECT(Menu("InfomationTween/LocalPositionEulerAnglesInfoTrack"))
};

class ScaleInfoBehaviour : public KeyedTweenBehaviour<InformationSave::Scale> {
  REFLECT()
  TWEEN_PART(UpdateScale, _updateScale, true)
};
class ScaleInfoClip : public KeyedTweenClip<Transform, InformationSave::Scale, ScaleInfoBehaviour> {
  REFLECT()
};
// Takes Parts::Scale, as this record keeps its value in scale; the records of whole transforms use
// localScale.
class ScaleInfoMixerBehaviour : public KeyedTweenMixerBehaviour<Transform, ScaleInfoBehaviour, Parts::Scale> {
  REFLECT()
};
class ScaleInfoTrack : public TweenTrack<Transform, ScaleInfoMixerBehaviour, ScaleInfoBehaviour, ScaleInfoClip> {
  REFLECT(Menu("InfomationTween/ScaleInfoTrack"))
};

// Position and rotation are in world space, so a clip leads the object along the same path
// wherever its parent is. The scale stays relative to the parent.
class TransformInfoBehaviour : public KeyedTweenBehaviour<InformationSave::TransformInfo> {
  REFLECT()
  TWEEN_PART(UpdatePosition, _updatePosition, true)
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
  TWEEN_PART(UpdateScale, _updateScale, true)
};
class TransformInfoClip : public KeyedTweenClip<Transform, InformationSave::TransformInfo, TransformInfoBehaviour> {
  REFLECT()
};
class TransformInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, TransformInfoBehaviour, Parts::WorldPosition, Parts::WorldRotation,
                                      Parts::WorldAngles, Parts::LocalScale> {
  REFLECT()
};
class TransformInfoTrack
    : public TweenTrack<Transform, TransformInfoMixerBehaviour, TransformInfoBehaviour, TransformInfoClip> {
  REFLECT(Menu("InfomationTween/TransformInfoTrack"))
};

// Has the switches of TransformInfoBehaviour, but all values are relative to the parent. A door
// tweened this way still fits its frame when the house moves.
class LocalTransformInfoBehaviour : public KeyedTweenBehaviour<InformationSave::LocalTransformInfo> {
  REFLECT()
  TWEEN_PART(UpdatePosition, _updatePosition, true)
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
  TWEEN_PART(UpdateScale, _updateScale, true)
};
class LocalTransformInfoClip
    : public KeyedTweenClip<Transform, InformationSave::LocalTransformInfo, LocalTransformInfoBehaviour> {
  REFLECT()
};
// LocalScale is the same part as in TransformInfoMixerBehaviour; only position and rotation change
// to their local versions.
class LocalTransformInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<Transform, LocalTransformInfoBehaviour, Parts::LocalPosition,
                                      Parts::LocalRotation, Parts::LocalAngles, Parts::LocalScale> {
  REFLECT()
};
class LocalTransformInfoTrack : public TweenTrack<Transform, LocalTransformInfoMixerBehaviour,
                                                  LocalTransformInfoBehaviour, LocalTransformInfoClip> {
  REFLECT(Menu("InfomationTween/LocalTransformInfoTrack"))
};

// Size, anchors and pivot are off by default, so a clip that is to change them turns them on in
// its template. Position, rotation and scale run without that.
class RectTransformInfoBehaviour : public KeyedTweenBehaviour<InformationSave::RectTransformInfo> {
  REFLECT()
  TWEEN_PART(UpdateAnchorPosition, _updateAnchorPosition, true)
  TWEEN_PART(UpdateRotation, _updateRotation, true)
  TWEEN_PART(UpdateEulerAngle, _updateEulerAngle, false)
  TWEEN_PART(UpdateScale, _updateScale, true)
  TWEEN_PART(UpdateSizeDleta, _updateSizeDleta, false)
  TWEEN_PART(UpdateAnchorMin, _updateAnchorMin, false)
  TWEEN_PART(UpdateAnchorMax, _updateAnchorMax, false)
  TWEEN_PART(UpdatePivot, _updatePivot, false)
};
class RectTransformInfoClip
    : public KeyedTweenClip<UiTransform, InformationSave::RectTransformInfo, RectTransformInfoBehaviour> {
  REFLECT()
};
// The rotation and scale parts call members of Transform on the bound UiTransform. Rotation is in
// world space here, while the scale is relative to the parent.
class RectTransformInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<UiTransform, RectTransformInfoBehaviour, Parts::AnchorPosition,
                                      Parts::WorldRotation, Parts::WorldAngles, Parts::LocalScale, Parts::SizeDelta,
                                      Parts::AnchorMin, Parts::AnchorMax, Parts::Pivot> {
  REFLECT()
};
class RectTransformInfoTrack : public TweenTrack<UiTransform, RectTransformInfoMixerBehaviour,
                                                 RectTransformInfoBehaviour, RectTransformInfoClip> {
  REFLECT(Menu("InfomationTween/RectTransformInfoTrack"))
};

class AnchorPositionInfoBehaviour : public KeyedTweenBehaviour<InformationSave::AnchoredPosition> {
  REFLECT()
  TWEEN_PART(UpdateAnchorPosition, _updateAnchorPosition, true)
};
class AnchorPositionInfoClip
    : public KeyedTweenClip<UiTransform, InformationSave::AnchoredPosition, AnchorPositionInfoBehaviour> {
  REFLECT()
};
// Uses Parts::AnchoredPosition, not Parts::AnchorPosition: the record's field is anchoredPosition
// here and anchorPosition in RectTransformInfo, though both set the same property of the object.
class AnchorPositionInfoMixerBehaviour
    : public KeyedTweenMixerBehaviour<UiTransform, AnchorPositionInfoBehaviour, Parts::AnchoredPosition> {
  REFLECT()
};
// Timeline files name tracks by class, as the example at the top shows, so a renamed track no
// longer matches the files that use it.
class AnchorPositionInfoTrack : public TweenTrack<UiTransform, AnchorPositionInfoMixerBehaviour,
                                                  AnchorPositionInfoBehaviour, AnchorPositionInfoClip> {
  REFLECT(Menu("InfomationTween/AnchorPositionInfoTrack"))
};

#undef TWEEN_PART

}  // namespace Lumora::Nimbra::Timeline
