using System;
using System.Collections.Generic;
using Engine;
using Object = Engine.Object;

namespace App.Main {

public static partial class SceneObjectExtension {
  // Forms that end in "Gracefully" do nothing when the object is null or destroyed already. The others throw for null.

  /// <summary>Destroys the object, or the component alone, at the end of the frame.</summary>
  public static void DestroySelf<T>(this T selfObj) where T : Object => Present(selfObj).Destroy();
  public static T DestroySelfGracefully<T>(this T selfObj) where T : Object {
    if (selfObj) selfObj.Destroy();
    return selfObj;
  }
  /// <summary>Destroys it after so many seconds of game time.</summary>
  public static T DestroySelfAfterDelay<T>(this T selfObj, float afterDelay) where T : Object {
    Present(selfObj).Destroy(afterDelay);
    return selfObj;
  }

  /// <summary>Destroys the component's scene object with all that is on it and below.</summary>
  public static void DestroySceneObj(this Component self) => self.Owner.DestroySelf();
  public static void DestroySceneObjGracefully(this Component self) {
    if (self) self.Owner.DestroySelfGracefully();
  }
  public static T DestroySceneObjAfterDelay<T>(this T self, float delay) where T : Component {
    self.Owner.DestroySelfAfterDelay(delay);
    return self;
  }
  public static T DestroySceneObjAfterDelayGracefully<T>(this T self, float delay) where T : Component {
    if (self && self.Owner) self.Owner.DestroySelfAfterDelay(delay);
    return self;
  }

  /// <summary>Sets the object's layer, and leaves those below it as they are: see <c>SetLayer</c>.</summary>
  public static SceneObject Layer(this SceneObject selfObj, int layer) {
    selfObj.layer = layer;
    return selfObj;
  }
  public static T Layer<T>(this T self, int layer) where T : Component {
    self.Owner.layer = layer;
    return self;
  }
  /// <summary>The same by a name that the game has given to the layer: see <c>LayerNames</c>.</summary>
  public static SceneObject Layer(this SceneObject selfObj, string layerName) =>
      selfObj.Layer(LayerNames.Find(layerName));
  public static T Layer<T>(this T self, string layerName) where T : Component => self.Layer(LayerNames.Find(layerName));

  /// <summary>The object's component of this class. When it has none, one is added.</summary>
  public static T GetOrAddComponent<T>(this SceneObject self) where T : Component {
    T found = self.GetComponent<T>();
    return found ? found : self.AddComponent<T>();
  }
  public static T GetOrAddComponent<T>(this Component component) where T : Component =>
      component.Owner.GetOrAddComponent<T>();
  public static Component GetOrAddComponent(this SceneObject self, Type type) {
    Component found = self.GetComponent(type);
    return found ? found : self.AddComponent(type);
  }

  /// <summary>Copies a scene object with everything below it, a material or a mesh. Of a component, it copies the scene
  /// object, and returns the component of the copy.</summary>
  public static T Instantiate<T>(this T selfObj) where T : Object {
    Object original = Present(selfObj);
    if (original is Material material) return (T)(Object)new Material(material);
    if (original is Mesh mesh) return (T)(Object)mesh.Copy();
    return Copied(selfObj, whole => whole.Copy());
  }
  /// <summary>Copies it to a place in the world.</summary>
  public static T Instantiate<T>(this T selfObj, Vector3 position, Quaternion rotation) where T : Object =>
      Copied(selfObj, whole => whole.CopyTo(position, rotation));
  public static T Instantiate<T>(this T selfObj, Vector3 position, Quaternion rotation, Transform parent)
      where T : Object => Copied(selfObj, whole => whole.CopyTo(position, rotation, parent ? parent.Owner : null));
  /// <summary>Copies it below another object. The copy keeps its place relative to its parent or, with
  /// <c>worldPositionStays</c>, its place in the world.</summary>
  public static T InstantiateWithParent<T>(this T selfObj, Transform parent) where T : Object =>
      selfObj.InstantiateWithParent(parent, false);
  public static T InstantiateWithParent<T>(this T selfObj, Transform parent, bool worldPositionStays)
      where T : Object => Copied(selfObj, whole => whole.Copy(parent ? parent.Owner : null, worldPositionStays));

  public static T Name<T>(this T selfObj, string name) where T : Object {
    selfObj.Name = name;
    return selfObj;
  }
  /// <summary>The object as another class, or null when it isn't of that class.</summary>
  public static T As<T>(this object selfObj) where T : class => selfObj as T;

  /// <summary>Lets the object, with its root and everything below that, survive when scenes are unloaded.</summary>
  public static T DontDestroyOnLoad<T>(this T self) where T : Object {
    SceneObject whole = (Object)Present(self) is Component part ? part.Owner : (Object)self as SceneObject;
    if (whole) whole.KeepAcrossLoads();  // other objects belong to no scene
    return self;
  }
  /// <summary>Moves the object into the active scene, with which it is unloaded then.</summary>
  public static void RemoveDontDestroyOnLoad(this SceneObject self) => self.MoveToScene(Scene.Active());

  static T Present<T>(T self) where T : Object => self ? self : throw new NullReferenceException();

  static T Copied<T>(T original, Func<SceneObject, SceneObject> copy) where T : Object {
    Object any = Present(original);
    if (any is SceneObject whole) return (T)(Object)copy(whole);
    if (!(any is Component part)) throw new ArgumentException($"There is no way to copy {original}.");
    int place = part.Owner.GetComponents(part.GetType()).IndexOf(part);
    return (T)(Object)copy(part.Owner).GetComponents(part.GetType())[place];
  }
}

}
