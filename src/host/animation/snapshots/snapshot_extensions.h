/*
 * Lets code that holds only a transform or a camera work with the named states kept by components
 * on the same object. Each class is a set of static functions for one kind of state component and
 * holds no data. A call goes through StatesOf to that component and on to its Find, Set or Save,
 * which look the name up in the component's own list. The lists are separate, so "open" among the
 * positions has nothing to do with "open" among the camera states. States must have been added to
 * the component before, as nothing here creates one.
 */
#pragma once

#include "host/animation/snapshots/snapshots.h"

/// The states of an object through its transform, its rectangle or its camera:
///
///     PositionExtension::SetPosition(door, "open");       // in C#: door.SetPosition("open")
///
/// `Get...Information` gives the record itself, or none, and the other `Get` functions a value of it. `Set` brings the
/// object into a state, and `Save` puts its present state there. An object without the component that keeps these states
/// is a `NullReferenceException`.
namespace Lumora::Nimbra::InformationSave {

/// The component of this class on the target's object.
template <class K>
K& StatesOf(const Engine::Ref<Engine::Component>& target) {
  // The target only leads to its object, so any component there finds the same states. The result
  // is a reference to the component itself, not a copy, and must not be kept beyond the
  // component's life.
  return *target->Owner()->GetComponent<K>();
}

// The pattern for the classes below: a lookup that shares the record, a getter that copies a value
// from it, and two calls that move the state one way or the other.
class PositionExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<Position::Information> GetPositionInformation(Engine::Ref<Engine::Transform> tf,
                                                                       const Engine::Text& desc) {
    // The pointer shares the record with the component's list. A change made through it changes
    // the kept state, and the record stays alive for the caller even after it is deleted from the
    // list.
    return StatesOf<Position>(tf).Find(desc);
  }
  MARK(Extension) static Engine::Vector3 GetPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // Reads straight through the lookup's result, so a state named `desc` must exist. Where that
    // isn't certain, call GetPositionInformation and test for null. The vector is a copy, and
    // changing it leaves the record alone.
    return GetPositionInformation(tf, desc)->position;
  }
  MARK(Extension) static void SetPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // An unknown name leaves the object as it is, without an exception. With states named "shut",
    // "open" and "open", the name "open" selects the one at index 1.
    StatesOf<Position>(tf).Set(desc);
  }
  MARK(Extension) static void SavePosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // Overwrites an existing state and doesn't add one, so saving under a new name has no effect
    // until a state with that name is in the list.
    StatesOf<Position>(tf).Save(desc);
  }
};

// Works on the LocalPosition component, whose list is apart from that of Position. An object may
// have a name in one and not in the other.
class LocalPositionExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<LocalPosition::Information> GetLocalPositionInformation(Engine::Ref<Engine::Transform> tf,
                                                                                 const Engine::Text& desc) {
    return StatesOf<LocalPosition>(tf).Find(desc);
  }
  MARK(Extension) static Engine::Vector3 GetLocalPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // `desc` must name a kept state here too, since the record is read without a test.
    return GetLocalPositionInformation(tf, desc)->localPosition;
  }
  MARK(Extension) static void SetLocalPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalPosition>(tf).Set(desc);
  }
  MARK(Extension) static void SaveLocalPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalPosition>(tf).Save(desc);
  }
};

// Needs the EulerAngles component on the object. States kept by LocalEulerAngles aren't found from
// here.
class EulerAnglesExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<EulerAngles::Information> GetEulerAnglesInformation(Engine::Ref<Engine::Transform> tf,
                                                                             const Engine::Text& desc) {
    return StatesOf<EulerAngles>(tf).Find(desc);
  }
  MARK(Extension) static Engine::Vector3 GetEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // Hands out a copy of the angles. To change the kept ones, go through the record or save the
    // state again.
    return GetEulerAnglesInformation(tf, desc)->eulerAngles;
  }
  MARK(Extension) static void SetEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<EulerAngles>(tf).Set(desc);
  }
  MARK(Extension) static void SaveEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<EulerAngles>(tf).Save(desc);
  }
};

// The counterpart of the class above for the LocalEulerAngles component. Mixing the two, say
// saving with one and setting with the other, would address two different lists.
class LocalEulerAnglesExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<LocalEulerAngles::Information> GetLocalEulerAnglesInformation(
      Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return StatesOf<LocalEulerAngles>(tf).Find(desc);
  }
  MARK(Extension)
  static Engine::Vector3 GetLocalEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // As with the other value getters, the state must exist before this is called.
    return GetLocalEulerAnglesInformation(tf, desc)->localEulerAngles;
  }
  MARK(Extension) static void SetLocalEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalEulerAngles>(tf).Set(desc);
  }
  MARK(Extension) static void SaveLocalEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalEulerAngles>(tf).Save(desc);
  }
};

// Scale here is the state component of this namespace, not a value of the transform. Its records
// are what the lookup returns.
class ScaleExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<Scale::Information> GetScaleInformation(Engine::Ref<Engine::Transform> tf,
                                                                 const Engine::Text& desc) {
    return StatesOf<Scale>(tf).Find(desc);
  }
  MARK(Extension) static Engine::Vector3 GetScale(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // Gives the kept scale, which can differ from what the object has now. Only a Set brings the
    // two together.
    return GetScaleInformation(tf, desc)->scale;
  }
  MARK(Extension) static void SetScale(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<Scale>(tf).Set(desc);
  }
  MARK(Extension) static void SaveScale(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<Scale>(tf).Save(desc);
  }
};

// Keeps position and angles under one name, so one call deals with both. There is no getter for a
// single value: take the record and read its fields, after a test for null.
class PositionEulerAnglesExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<PositionEulerAngles::Information> GetPositionEulerAnglesInformation(
      Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return StatesOf<PositionEulerAngles>(tf).Find(desc);
  }
  MARK(Extension) static void SetPositionEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<PositionEulerAngles>(tf).Set(desc);
  }
  MARK(Extension) static void SavePositionEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<PositionEulerAngles>(tf).Save(desc);
  }
};

// Has its own list, apart from those of LocalPosition and LocalEulerAngles. Saving a state here
// leaves theirs as they were.
class LocalPositionEulerAnglesExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<LocalPositionEulerAngles::Information> GetLocalPositionEulerAnglesInformation(
      Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return StatesOf<LocalPositionEulerAngles>(tf).Find(desc);
  }
  MARK(Extension) static void SetLocalPositionEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalPositionEulerAngles>(tf).Set(desc);
  }
  MARK(Extension)
  static void SaveLocalPositionEulerAngles(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalPositionEulerAngles>(tf).Save(desc);
  }
};

// The lookup is called GetTransformInformation, without the "Info" of the other two functions, but
// all three use the same TransformInfo component.
class TransformInfoExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<TransformInfo::Information> GetTransformInformation(Engine::Ref<Engine::Transform> tf,
                                                                             const Engine::Text& desc) {
    return StatesOf<TransformInfo>(tf).Find(desc);
  }
  MARK(Extension) static void SetTransformInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<TransformInfo>(tf).Set(desc);
  }
  MARK(Extension) static void SaveTransformInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<TransformInfo>(tf).Save(desc);
  }
};

// Same shape as TransformInfoExtension, with LocalTransformInfo as the component. A name must have
// been added there to be found.
class LocalTransformInfoExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<LocalTransformInfo::Information> GetLocalTransformInformation(
      Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return StatesOf<LocalTransformInfo>(tf).Find(desc);
  }
  MARK(Extension) static void SetLocalTransformInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalTransformInfo>(tf).Set(desc);
  }
  MARK(Extension) static void SaveLocalTransformInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalTransformInfo>(tf).Save(desc);
  }
};

// Takes a transform or the camera. Both overloads end at the same CameraInfo component when the
// two are on one object, so a state saved through the camera can be set through the transform.
class CameraInfoExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<CameraInfo::Information> GetCameraInformation(Engine::Ref<Engine::Transform> tf,
                                                                       const Engine::Text& desc) {
    return StatesOf<CameraInfo>(tf).Find(desc);
  }
  MARK(Extension)
  static std::shared_ptr<CameraInfo::Information> GetCameraInformation(Engine::Ref<Engine::Camera> camera,
                                                                       const Engine::Text& desc) {
    return StatesOf<CameraInfo>(camera).Find(desc);
  }
  MARK(Extension) static void SetCameraInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<CameraInfo>(tf).Set(desc);
  }
  MARK(Extension) static void SetCameraInfo(Engine::Ref<Engine::Camera> camera, const Engine::Text& desc) {
    StatesOf<CameraInfo>(camera).Set(desc);
  }
  // Saving is offered through the camera only, so a caller with a transform has to get the camera
  // first.
  MARK(Extension) static void SaveCameraInfo(Engine::Ref<Engine::Camera> camera, const Engine::Text& desc) {
    StatesOf<CameraInfo>(camera).Save(desc);
  }
};

// Follows CameraInfoExtension overload by overload, but with the list of LocalCameraInfo. A name
// saved there isn't known here.
class LocalCameraInfoExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<LocalCameraInfo::Information> GetLocalCameraInformation(Engine::Ref<Engine::Transform> tf,
                                                                                 const Engine::Text& desc) {
    return StatesOf<LocalCameraInfo>(tf).Find(desc);
  }
  MARK(Extension)
  static std::shared_ptr<LocalCameraInfo::Information> GetLocalCameraInformation(Engine::Ref<Engine::Camera> camera,
                                                                                 const Engine::Text& desc) {
    return StatesOf<LocalCameraInfo>(camera).Find(desc);
  }
  MARK(Extension) static void SetLocalCameraInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<LocalCameraInfo>(tf).Set(desc);
  }
  MARK(Extension) static void SetLocalCameraInfo(Engine::Ref<Engine::Camera> camera, const Engine::Text& desc) {
    StatesOf<LocalCameraInfo>(camera).Set(desc);
  }
  MARK(Extension) static void SaveLocalCameraInfo(Engine::Ref<Engine::Camera> camera, const Engine::Text& desc) {
    StatesOf<LocalCameraInfo>(camera).Save(desc);
  }
};

// Accepts the rectangle both as UiTransform and as plain Transform, so callers needn't convert.
// The bodies are alike, because only the owner of the argument matters.
class AnchoredPositionExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<AnchoredPosition::Information> GetAnchoredPositionInformation(
      Engine::Ref<Engine::UiTransform> tf, const Engine::Text& desc) {
    return StatesOf<AnchoredPosition>(tf).Find(desc);
  }
  MARK(Extension)
  static std::shared_ptr<AnchoredPosition::Information> GetAnchoredPositionInformation(
      Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return StatesOf<AnchoredPosition>(tf).Find(desc);
  }
  MARK(Extension)
  static Engine::Vector3 GetAnchoredPosition(Engine::Ref<Engine::UiTransform> tf, const Engine::Text& desc) {
    // The result has three numbers although a rectangle's anchored position has two: ObjectState
    // saves the third as 0.
    return GetAnchoredPositionInformation(tf, desc)->anchoredPosition;
  }
  MARK(Extension)
  static Engine::Vector3 GetAnchoredPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    return GetAnchoredPositionInformation(tf, desc)->anchoredPosition;
  }
  MARK(Extension) static void SetAnchoredPosition(Engine::Ref<Engine::UiTransform> tf, const Engine::Text& desc) {
    StatesOf<AnchoredPosition>(tf).Set(desc);
  }
  MARK(Extension) static void SetAnchoredPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<AnchoredPosition>(tf).Set(desc);
  }
  MARK(Extension) static void SaveAnchoredPosition(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<AnchoredPosition>(tf).Save(desc);
  }
};

// Takes a UiTransform only. A caller with a plain Transform has to convert it first, as
// ObjectState does with As.
class RectTransformInfoExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<RectTransformInfo::Information> GetRectTransformInformation(
      Engine::Ref<Engine::UiTransform> rectTransform, const Engine::Text& desc) {
    return StatesOf<RectTransformInfo>(rectTransform).Find(desc);
  }
  MARK(Extension)
  static void SetRectTransformInfo(Engine::Ref<Engine::UiTransform> rectTransform, const Engine::Text& desc) {
    StatesOf<RectTransformInfo>(rectTransform).Set(desc);
  }
  MARK(Extension)
  static void SaveRectTransformInfo(Engine::Ref<Engine::UiTransform> rectTransform, const Engine::Text& desc) {
    StatesOf<RectTransformInfo>(rectTransform).Save(desc);
  }
};

// The states are those of the JBoxCollider component. A BoxCollider alone on the object isn't
// enough for these calls.
class JBoxColliderExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<JBoxCollider::Information> GetBoxColliderInformation(Engine::Ref<Engine::Transform> tf,
                                                                              const Engine::Text& desc) {
    return StatesOf<JBoxCollider>(tf).Find(desc);
  }
  MARK(Extension) static void SetBoxCollider(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<JBoxCollider>(tf).Set(desc);
  }
  MARK(Extension) static void SaveBoxCollider(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    StatesOf<JBoxCollider>(tf).Save(desc);
  }
};

// The transform leads to TrailRendererInfo on the same object, and that component keeps the
// records.
class TrailRendererExtension {
  REFLECT()
 public:
  MARK(Extension)
  static std::shared_ptr<TrailRendererInfo::Information> GetTrailRendererInformation(Engine::Ref<Engine::Transform> tf,
                                                                                     const Engine::Text& desc) {
    return StatesOf<TrailRendererInfo>(tf).Find(desc);
  }
  MARK(Extension) static void SaveTrailRendererInfo(Engine::Ref<Engine::Transform> tf, const Engine::Text& desc) {
    // Replaces the content of the state with this name. If the list has several, the first is the
    // one overwritten.
    StatesOf<TrailRendererInfo>(tf).Save(desc);
  }
};

}  // namespace Lumora::Nimbra::InformationSave
