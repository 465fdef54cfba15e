using Engine;

namespace App.Main {

/// <summary>
/// A component of which there is one, made when it is first asked for. It survives scene loads.
/// <code>
/// class Conductor : MonoSingleton&lt;Conductor&gt; { ... }
/// Conductor.Instance.Begin();
/// </code>
/// </summary>
public abstract class MonoSingleton<T> : Component where T : MonoSingleton<T> {
  static T _instance;

  /// <summary>The first one that woke, or one that stands in a scene still asleep, or a new one on an object of its own.</summary>
  public static T Instance {
    get {
      if (_instance != null) return _instance;
      var found = Scene.FindComponents<T>(true);
      if (found.Count > 0) return _instance = found[0];
      return SceneObject.Create("[" + typeof(T).FullName + "]").AddComponent<T>();
    }
  }

  /// <summary>For the derived class; nobody calls it.</summary>
  protected virtual void Initialize() {}

  protected override void OnCreate() {
    if (_instance == null) _instance = (T)this;
    Owner.KeepAcrossLoads();
  }
}

}
