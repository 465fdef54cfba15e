using System.Threading.Tasks;
using Brannock.Bridging;

namespace Brannock {
  /// <summary>The common base of all classes that drive scenes.</summary>
  public abstract class SceneBase : SObject {
    /// <summary>True once the scene has been assembled, even when that has failed.</summary>
    public bool IsReady { get; private set; }

    /// <summary>The host calls this when the scene has been loaded. After an error, which the log tells, the scene is
    /// shown all the same, so that a child can go back.</summary>
    public async void Assemble() {
      try {
        await OnAssembleAsync();
      } finally {
        IsReady = true;
        if (!Destroyed) OnReady();
      }
    }

    /// <summary>Override this to prepare the objects of the scene before it is shown.</summary>
    protected virtual void OnAssemble() {}
    /// <summary>Override this instead when the scene has to wait for something.</summary>
    protected virtual Task OnAssembleAsync() {
      OnAssemble();
      return Task.CompletedTask;
    }
    protected virtual void OnReady() {}
  }

  /// <summary>The code of one scene. When a scene is loaded, the host makes an object of the class that has the scene's
  /// name, and disposes it when another scene is loaded. The loading picture stays until the scene has been assembled.
  /// <code>
  ///   class Beach : SScene {    // of "scenes/beach.scene"
  ///     protected override void OnAssemble() => SceneObject.Find("Ball").GetComponent&lt;Ball>().Throw();
  ///   }
  /// </code></summary>
  public abstract class SScene : SceneBase {
    protected override void OnReady() => HalvTunnel.Bridge.Caster?.Send(HalvBridgingMessages.SceneReady);
  }

  /// <summary>The code of a scene that is shown inside another one: see <c>SSceneHelper</c>.</summary>
  public abstract class SSubScene : SceneBase {
    static SSubScene __currentScene__ = null;
    /// <summary>The sub-scene that was added last.</summary>
    public static SSubScene Current => __currentScene__;
  }

  /// <summary>An object that stays when scenes change, until it is disposed. Bind clocks and callbacks to it that have
  /// to go on in the next scene.
  /// <code>
  ///   SWorld.RootTime.AddInterval(UndeadScene.Create(), Scores.Save, 60);
  /// </code></summary>
  public sealed class UndeadScene : SceneBase {
    public static UndeadScene Create() => (UndeadScene)SWorld.InitializeUndeadScene(HalvTunnel.Bridge.Domain);
  }
}
