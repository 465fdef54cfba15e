using System;
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace App.Main {

/// <summary>Places, finds and sorts scene objects, by any of their components. Most calls return that component, for the
/// next one:
/// <code>
/// lid.Parent(pot).LocalPositionIdentity().LocalScale(1.2f).AsLastSibling();
/// </code></summary>
public static class TransformExtension {
  // Finding.

  /// <summary>Finds an object below by the names on the way, with "." or "/" between them.</summary>
  public static Transform FindByPath(this Transform selfTrans, string path) => Below(selfTrans, path.Replace('.', '/'));
  /// <summary>Finds an object at any depth by a path or a name. The nearest of these comes first.</summary>
  public static Transform SeekTrans(this Transform selfTransform, string uniqueName) {
    Transform found = Below(selfTransform, uniqueName);
    for (int i = 0; !found && i < selfTransform.ChildCount; i++) {
      Transform child = selfTransform.GetChild(i);
      if (child) found = child.SeekTrans(uniqueName);
    }
    return found;
  }
  /// <summary>Finds the first one with this name among the object itself and all below it.</summary>
  public static Transform FindChildRecursion(this Transform tfParent, string name,
                                             StringComparison stringComparison = StringComparison.Ordinal) =>
      tfParent.FindChildRecursion(each => string.Equals(each.Name, name, stringComparison));
  public static Transform FindChildRecursion(this Transform tfParent, Func<Transform, bool> predicate) {
    if (predicate(tfParent)) return tfParent;
    Transform found = null;
    for (int i = 0; !found && i < tfParent.ChildCount; i++) {
      Transform child = tfParent.GetChild(i);
      if (child) found = child.FindChildRecursion(predicate);
    }
    return found;
  }
  /// <summary>Calls <c>action</c> for the object and then for all below it.</summary>
  public static void ActionRecursion(this Transform tfParent, Action<Transform> action) {
    action(tfParent);
    for (int i = 0; tfParent && i < tfParent.ChildCount; i++) {  // `action` may destroy it
      Transform child = tfParent.GetChild(i);
      if (child) child.ActionRecursion(action);
    }
  }
  /// <summary>All components of a class on the object's own children, and not below those.</summary>
  public static List<T> GetComponentsInFirstHierarchyChildren<T>(this Component selfComponent) where T : Component =>
      Children(selfComponent).SelectMany(child => child.Owner.GetComponents<T>()).ToList();
  /// <summary>The names from the root to this object, with "/" between them.</summary>
  public static string GetPath(this Transform transform) =>
      transform.Parent ? transform.Parent.GetPath() + "/" + transform.Name : transform.Name;
  /// <summary>The rectangle of a widget; null when it is none.</summary>
  public static UiTransform GetRectTransform(this Component component) => component.Transform as UiTransform;

  // The hierarchy.

  /// <summary>Puts the object below another one, or below none. It stays where it is in the world.</summary>
  public static T Parent<T>(this T self, Component parent) where T : Component {
    self.Transform.SetParent(parent ? parent.Transform : null);
    return self;
  }
  public static T AsRootTransform<T>(this T self) where T : Component => self.Parent(null);
  public static T AsFirstSibling<T>(this T self) where T : Component => self.SiblingIndex(0);
  public static T AsLastSibling<T>(this T self) where T : Component => self.SiblingIndex(-1);
  public static T SiblingIndex<T>(this T self, int index) where T : Component {
    self.Owner.SiblingIndex = index;
    return self;
  }
  /// <summary>Takes over the parent and the placement of another object.</summary>
  public static void CopyDataFromTrans(this Transform selfTrans, Transform fromTrans) {
    selfTrans.SetParent(fromTrans.Parent);
    selfTrans.LocalPosition = fromTrans.LocalPosition;
    selfTrans.LocalRotation = fromTrans.LocalRotation;
    selfTrans.LocalScale = fromTrans.LocalScale;
  }
  public static SceneObject DestroyChildren(this SceneObject selfObj) {
    selfObj.Transform.DestroyChildren();
    return selfObj;
  }
  public static T DestroyChildren<T>(this T self) where T : Component {
    foreach (Transform child in Children(self)) child.DestroySceneObjGracefully();
    return self;
  }

  // Placement in the world.

  public static Vector3 GetPosition(this Component self) => self.Transform.Position;
  public static T Position<T>(this T self, Vector3 position) where T : Component {
    self.Transform.Position = position;
    return self;
  }
  public static T Position<T>(this T self, float xyz) where T : Component => self.Position(xyz, xyz, xyz);
  public static T Position<T>(this T self, float x, float y) where T : Component =>
      self.Position(x, y, self.Transform.Position.z);
  public static T Position<T>(this T self, float x, float y, float z) where T : Component =>
      self.Position(new Vector3(x, y, z));
  public static T PositionX<T>(this T self, float x) where T : Component => self.PositionX(now => x);
  public static T PositionY<T>(this T self, float y) where T : Component => self.PositionY(now => y);
  public static T PositionZ<T>(this T self, float z) where T : Component => self.PositionZ(now => z);
  /// <summary>Changes one number: <c>ball.PositionX(x => x + 1)</c>.</summary>
  public static T PositionX<T>(this T self, Func<float, float> change) where T : Component {
    Vector3 now = self.Transform.Position;
    return self.Position(change(now.x), now.y, now.z);
  }
  public static T PositionY<T>(this T self, Func<float, float> change) where T : Component {
    Vector3 now = self.Transform.Position;
    return self.Position(now.x, change(now.y), now.z);
  }
  public static T PositionZ<T>(this T self, Func<float, float> change) where T : Component {
    Vector3 now = self.Transform.Position;
    return self.Position(now.x, now.y, change(now.z));
  }
  public static void SetX(this Transform transform, float x) => transform.PositionX(x);
  public static void SetY(this Transform transform, float y) => transform.PositionY(y);
  public static void SetZ(this Transform transform, float z) => transform.PositionZ(z);
  /// <summary>Takes over x and y of a point, and keeps z.</summary>
  public static void SetXY(this Transform transform, Vector3 position) => transform.Position(position.x, position.y);
  public static void SetXY(this Transform transform, Vector2 position) => transform.Position(position.x, position.y);
  public static void SetXZ(this Transform transform, Vector3 position) =>
      transform.Position(position.x, transform.Position.y, position.z);

  public static Quaternion GetRotation(this Component self) => self.Transform.Rotation;
  public static T Rotation<T>(this T self, Quaternion rotation) where T : Component {
    self.Transform.Rotation = rotation;
    return self;
  }
  /// <summary>Turns it to these angles, in degrees.</summary>
  public static T Rotation<T>(this T self, float x, float y, float z) where T : Component =>
      self.Rotation(Quaternion.Euler(x, y, z));

  // Its size in the world, which all above it have a part in.
  public static Vector3 GetWorldScale(this Component self) => self.Transform.WorldScale;
  public static Vector3 GetGlobalScale(this Component self) => self.Transform.WorldScale;
  public static Vector3 GetLossyScale(this Component self) => self.Transform.WorldScale;
  public static Vector3 GetScale(this Component self) => self.Transform.WorldScale;

  /// <summary>Moves it along the world's axes, however it is turned.</summary>
  public static void TranslateWorld(this Transform transform, Vector3 translation) =>
      transform.Move(translation, Space.World);
  public static void TranslateWorld(this Transform transform, Vector2 translation) =>
      transform.TranslateWorld(translation.x, translation.y);
  public static void TranslateWorld(this Transform transform, float x, float y, float z = 0) =>
      transform.TranslateWorld(new Vector3(x, y, z));
  /// <summary>Turns it about the world's axes, in degrees.</summary>
  public static void RotateWorld(this Transform transform, Vector3 eulers) => transform.Turn(eulers, Space.World);
  public static void RotateWorld(this Transform transform, Vector2 eulers) => transform.RotateWorld(eulers.x, eulers.y);
  public static void RotateWorld(this Transform transform, float x, float y, float z = 0) =>
      transform.RotateWorld(new Vector3(x, y, z));

  // Placement relative to the parent.

  public static Vector3 GetLocalPosition(this Component self) => self.Transform.LocalPosition;
  public static T LocalPosition<T>(this T self, Vector3 position) where T : Component {
    self.Transform.LocalPosition = position;
    return self;
  }
  public static T LocalPosition<T>(this T self, float xyz) where T : Component => self.LocalPosition(xyz, xyz, xyz);
  public static T LocalPosition<T>(this T self, float x, float y) where T : Component =>
      self.LocalPosition(x, y, self.Transform.LocalPosition.z);
  public static T LocalPosition<T>(this T self, float x, float y, float z) where T : Component =>
      self.LocalPosition(new Vector3(x, y, z));
  public static T LocalPositionX<T>(this T self, float x) where T : Component {
    Vector3 now = self.Transform.LocalPosition;
    return self.LocalPosition(x, now.y, now.z);
  }
  public static T LocalPositionY<T>(this T self, float y) where T : Component {
    Vector3 now = self.Transform.LocalPosition;
    return self.LocalPosition(now.x, y, now.z);
  }
  public static T LocalPositionZ<T>(this T self, float z) where T : Component {
    Vector3 now = self.Transform.LocalPosition;
    return self.LocalPosition(now.x, now.y, z);
  }
  public static void SetLocalX(this Transform transform, float x) => transform.LocalPositionX(x);
  public static void SetLocalY(this Transform transform, float y) => transform.LocalPositionY(y);
  public static void SetLocalZ(this Transform transform, float z) => transform.LocalPositionZ(z);

  public static Quaternion GetLocalRotation(this Component self) => self.Transform.LocalRotation;
  public static T LocalRotation<T>(this T self, Quaternion rotation) where T : Component {
    self.Transform.LocalRotation = rotation;
    return self;
  }
  public static T LocalRotation<T>(this T self, float x, float y, float z) where T : Component =>
      self.LocalRotation(Quaternion.Euler(x, y, z));
  public static void SetLocalAngleX(this Transform transform, float x) {
    Vector3 now = transform.LocalEulerAngles;
    transform.LocalEulerAngles = new Vector3(x, now.y, now.z);
  }
  public static void SetLocalAngleY(this Transform transform, float y) {
    Vector3 now = transform.LocalEulerAngles;
    transform.LocalEulerAngles = new Vector3(now.x, y, now.z);
  }
  public static void SetLocalAngleZ(this Transform transform, float z) {
    Vector3 now = transform.LocalEulerAngles;
    transform.LocalEulerAngles = new Vector3(now.x, now.y, z);
  }

  public static Vector3 GetLocalScale(this Component self) => self.Transform.LocalScale;
  public static T LocalScale<T>(this T self, Vector3 scale) where T : Component {
    self.Transform.LocalScale = scale;
    return self;
  }
  public static T LocalScale<T>(this T self, float xyz) where T : Component => self.LocalScale(xyz, xyz, xyz);
  public static T LocalScale<T>(this T self, float x, float y) where T : Component =>
      self.LocalScale(x, y, self.Transform.LocalScale.z);
  public static T LocalScale<T>(this T self, float x, float y, float z) where T : Component =>
      self.LocalScale(new Vector3(x, y, z));
  public static T LocalScaleX<T>(this T self, float x) where T : Component {
    Vector3 now = self.Transform.LocalScale;
    return self.LocalScale(x, now.y, now.z);
  }
  public static T LocalScaleY<T>(this T self, float y) where T : Component {
    Vector3 now = self.Transform.LocalScale;
    return self.LocalScale(now.x, y, now.z);
  }
  public static T LocalScaleZ<T>(this T self, float z) where T : Component {
    Vector3 now = self.Transform.LocalScale;
    return self.LocalScale(now.x, now.y, z);
  }

  // Back to how a new object stands: at zero, not turned, in its own size.
  public static T PositionIdentity<T>(this T self) where T : Component => self.Position(0);
  public static T RotationIdentity<T>(this T self) where T : Component => self.Rotation(Quaternion.Identity);
  public static T Identity<T>(this T self) where T : Component =>
      self.PositionIdentity().RotationIdentity().LocalScaleIdentity();
  public static T LocalPositionIdentity<T>(this T self) where T : Component => self.LocalPosition(0);
  public static T LocalRotationIdentity<T>(this T self) where T : Component => self.LocalRotation(Quaternion.Identity);
  public static T LocalScaleIdentity<T>(this T self) where T : Component => self.LocalScale(1);
  public static T LocalIdentity<T>(this T self) where T : Component =>
      self.LocalPositionIdentity().LocalRotationIdentity().LocalScaleIdentity();

  // A widget's place between its anchors.
  public static void AnchorPosition(this UiTransform self, float x, float y, float z) =>
      self.AnchoredPosition3D = new Vector3(x, y, z);
  public static void AnchorPosition(this UiTransform self, float x, float y) => self.AnchoredPosition = new Vector2(x, y);
  public static void AnchorPositionX(this UiTransform self, float x) => self.AnchorPosX(x);
  public static void AnchorPositionY(this UiTransform self, float y) => self.AnchorPosY(y);
  public static void AnchorPositionZ(this UiTransform self, float z) {
    Vector2 now = self.AnchoredPosition;
    self.AnchorPosition(now.x, now.y, z);
  }

  static Transform Below(Transform above, string path) {
    SceneObject found = above.Owner.FindChild(path);
    return found ? found.Transform : null;
  }
  static List<Transform> Children(Component above) {  // as they are now
    var children = new List<Transform>();
    for (int i = 0; i < above.Transform.ChildCount; i++) {
      Transform child = above.Transform.GetChild(i);
      if (child) children.Add(child);
    }
    return children;
  }
}

}
