using Engine;

namespace Lumora.Nimbra.Story {

/// <summary>
/// Base of a component of which a story has one. The newest component of a class is its instance.
/// <code>
/// class Choir : MonoSingleton&lt;Choir&gt; { protected override void OnAwake() { ... } }
/// Choir.Ins.Sing();
/// </code>
/// </summary>
public abstract class MonoSingleton<T> : Component where T : MonoSingleton<T> {
  static T _ins;

  /// <summary>Makes one when there is none, so callbacks that may come after the story's end ask HasIns first.</summary>
  public static T Ins {
    get {
      if (_ins != null) return _ins;
      foreach (T found in Scene.FindComponents<T>(true)) {
        if (found.Owner.ActiveSelf) return _ins = found;
      }
      return _ins = SceneObject.Create(typeof(T).Name).AddComponent<T>();
    }
  }
  public static bool HasIns => _ins != null;
  public bool Has => HasIns;

  /// <summary>Called when this component has become the instance.</summary>
  protected virtual void OnAwake() {}
  protected virtual void OnDestroying() {}

  protected sealed override void OnCreate() {
    _ins = (T)this;
    OnAwake();
  }
  protected sealed override void OnDestroy() {
    OnDestroying();
    _ins = null;
  }
}

}

namespace Lumora.Nimbra.StoryPlus {

/// <summary>The same for mask stories.</summary>
public abstract class MonoSingleton<T> : Story.MonoSingleton<T> where T : MonoSingleton<T> {}

}
