using System.Collections.Generic;
using Engine;
using static Lumora.Nimbra.InformationSave.States;

// The states of an object through its transform, its rectangle or its camera:
//
//     door.SetPosition("open");
//
// `Get...Information` gives the record itself, or null, and the other `Get` methods a value of it. `Set` brings the
// object into a state, and `Save` puts its present state there. An object without the component that keeps these states is
// a `NullReferenceException`.
namespace Lumora.Nimbra.InformationSave {

static class States {
  /// The component of this class on the target's object.
  public static K Of<K>(Component target) where K : Component => target.Owner.GetComponent<K>();
  public static T Named<T>(List<T> states, string desc) where T : InformationBase =>
      states.Find(each => each != null && each.desc == desc);
}

public static class PositionExtension {
  public static Position.Information GetPositionInformation(this Transform tf, string desc) =>
      Named(Of<Position>(tf)._list, desc);
  public static Vector3 GetPosition(this Transform tf, string desc) => tf.GetPositionInformation(desc).position;
  public static void SetPosition(this Transform tf, string desc) => Of<Position>(tf).Set(desc);
  public static void SavePosition(this Transform tf, string desc) => Of<Position>(tf).Save(desc);
}

public static class LocalPositionExtension {
  public static LocalPosition.Information GetLocalPositionInformation(this Transform tf, string desc) =>
      Named(Of<LocalPosition>(tf)._list, desc);
  public static Vector3 GetLocalPosition(this Transform tf, string desc) =>
      tf.GetLocalPositionInformation(desc).localPosition;
  public static void SetLocalPosition(this Transform tf, string desc) => Of<LocalPosition>(tf).Set(desc);
  public static void SaveLocalPosition(this Transform tf, string desc) => Of<LocalPosition>(tf).Save(desc);
}

public static class EulerAnglesExtension {
  public static EulerAngles.Information GetEulerAnglesInformation(this Transform tf, string desc) =>
      Named(Of<EulerAngles>(tf)._list, desc);
  public static Vector3 GetEulerAngles(this Transform tf, string desc) =>
      tf.GetEulerAnglesInformation(desc).eulerAngles;
  public static void SetEulerAngles(this Transform tf, string desc) => Of<EulerAngles>(tf).Set(desc);
  public static void SaveEulerAngles(this Transform tf, string desc) => Of<EulerAngles>(tf).Save(desc);
}

public static class LocalEulerAnglesExtension {
  public static LocalEulerAngles.Information GetLocalEulerAnglesInformation(this Transform tf, string desc) =>
      Named(Of<LocalEulerAngles>(tf)._list, desc);
  public static Vector3 GetLocalEulerAngles(this Transform tf, string desc) =>
      tf.GetLocalEulerAnglesInformation(desc).localEulerAngles;
  public static void SetLocalEulerAngles(this Transform tf, string desc) => Of<LocalEulerAngles>(tf).Set(desc);
  public static void SaveLocalEulerAngles(this Transform tf, string desc) => Of<LocalEulerAngles>(tf).Save(desc);
}

public static class ScaleExtension {
  public static Scale.Information GetScaleInformation(this Transform tf, string desc) =>
      Named(Of<Scale>(tf)._list, desc);
  public static Vector3 GetScale(this Transform tf, string desc) => tf.GetScaleInformation(desc).scale;
  public static void SetScale(this Transform tf, string desc) => Of<Scale>(tf).Set(desc);
  public static void SaveScale(this Transform tf, string desc) => Of<Scale>(tf).Save(desc);
}

public static class PositionEulerAnglesExtension {
  public static PositionEulerAngles.Information GetPositionEulerAnglesInformation(this Transform tf, string desc) =>
      Named(Of<PositionEulerAngles>(tf)._list, desc);
  public static void SetPositionEulerAngles(this Transform tf, string desc) => Of<PositionEulerAngles>(tf).Set(desc);
  public static void SavePositionEulerAngles(this Transform tf, string desc) => Of<PositionEulerAngles>(tf).Save(desc);
}

public static class LocalPositionEulerAnglesExtension {
  public static LocalPositionEulerAngles.Information GetLocalPositionEulerAnglesInformation(this Transform tf,
                                                                                            string desc) =>
      Named(Of<LocalPositionEulerAngles>(tf)._list, desc);
  public static void SetLocalPositionEulerAngles(this Transform tf, string desc) =>
      Of<LocalPositionEulerAngles>(tf).Set(desc);
  public static void SaveLocalPositionEulerAngles(this Transform tf, string desc) =>
      Of<LocalPositionEulerAngles>(tf).Save(desc);
}

public static class TransformInfoExtension {
  public static TransformInfo.Information GetTransformInformation(this Transform tf, string desc) =>
      Named(Of<TransformInfo>(tf)._list, desc);
  public static void SetTransformInfo(this Transform tf, string desc) => Of<TransformInfo>(tf).Set(desc);
  public static void SaveTransformInfo(this Transform tf, string desc) => Of<TransformInfo>(tf).Save(desc);
}

public static class LocalTransformInfoExtension {
  public static LocalTransformInfo.Information GetLocalTransformInformation(this Transform tf, string desc) =>
      Named(Of<LocalTransformInfo>(tf)._list, desc);
  public static void SetLocalTransformInfo(this Transform tf, string desc) => Of<LocalTransformInfo>(tf).Set(desc);
  public static void SaveLocalTransformInfo(this Transform tf, string desc) => Of<LocalTransformInfo>(tf).Save(desc);
}

public static class CameraInfoExtension {
  public static CameraInfo.Information GetCameraInformation(this Transform tf, string desc) =>
      Named(Of<CameraInfo>(tf)._list, desc);
  public static CameraInfo.Information GetCameraInformation(this Camera camera, string desc) =>
      camera.Transform.GetCameraInformation(desc);
  public static void SetCameraInfo(this Transform tf, string desc) => Of<CameraInfo>(tf).Set(desc);
  public static void SetCameraInfo(this Camera camera, string desc) => Of<CameraInfo>(camera).Set(desc);
  public static void SaveCameraInfo(this Camera camera, string desc) => Of<CameraInfo>(camera).Save(desc);
}

public static class LocalCameraInfoExtension {
  public static LocalCameraInfo.Information GetLocalCameraInformation(this Transform tf, string desc) =>
      Named(Of<LocalCameraInfo>(tf)._list, desc);
  public static LocalCameraInfo.Information GetLocalCameraInformation(this Camera camera, string desc) =>
      camera.Transform.GetLocalCameraInformation(desc);
  public static void SetLocalCameraInfo(this Transform tf, string desc) => Of<LocalCameraInfo>(tf).Set(desc);
  public static void SetLocalCameraInfo(this Camera camera, string desc) => Of<LocalCameraInfo>(camera).Set(desc);
  public static void SaveLocalCameraInfo(this Camera camera, string desc) => Of<LocalCameraInfo>(camera).Save(desc);
}

public static class AnchoredPositionExtension {
  public static AnchoredPosition.Information GetAnchoredPositionInformation(this UiTransform tf, string desc) =>
      GetAnchoredPositionInformation((Transform)tf, desc);
  public static AnchoredPosition.Information GetAnchoredPositionInformation(this Transform tf, string desc) =>
      Named(Of<AnchoredPosition>(tf)._list, desc);
  public static Vector3 GetAnchoredPosition(this UiTransform tf, string desc) =>
      tf.GetAnchoredPositionInformation(desc).anchoredPosition;
  public static Vector3 GetAnchoredPosition(this Transform tf, string desc) =>
      tf.GetAnchoredPositionInformation(desc).anchoredPosition;
  public static void SetAnchoredPosition(this UiTransform tf, string desc) => Of<AnchoredPosition>(tf).Set(desc);
  public static void SetAnchoredPosition(this Transform tf, string desc) => Of<AnchoredPosition>(tf).Set(desc);
  public static void SaveAnchoredPosition(this Transform tf, string desc) => Of<AnchoredPosition>(tf).Save(desc);
}

public static class RectTransformInfoExtension {
  public static RectTransformInfo.Information GetRectTransformInformation(this UiTransform rectTransform,
                                                                          string desc) =>
      Named(Of<RectTransformInfo>(rectTransform)._list, desc);
  public static void SetRectTransformInfo(this UiTransform rectTransform, string desc) =>
      Of<RectTransformInfo>(rectTransform).Set(desc);
  public static void SaveRectTransformInfo(this UiTransform rectTransform, string desc) =>
      Of<RectTransformInfo>(rectTransform).Save(desc);
}

public static class JBoxColliderExtension {
  public static JBoxCollider.Information GetBoxColliderInformation(this Transform tf, string desc) =>
      Named(Of<JBoxCollider>(tf)._list, desc);
  public static void SetBoxCollider(this Transform tf, string desc) => Of<JBoxCollider>(tf).Set(desc);
  public static void SaveBoxCollider(this Transform tf, string desc) => Of<JBoxCollider>(tf).Save(desc);
}

public static class TrailRendererExtension {
  public static TrailRendererInfo.Information GetTrailRendererInformation(this Transform tf, string desc) =>
      Named(Of<TrailRendererInfo>(tf)._list, desc);
  public static void SaveTrailRendererInfo(this Transform tf, string desc) => Of<TrailRendererInfo>(tf).Save(desc);
}

}
