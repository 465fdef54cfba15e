using System;
using System.Threading.Tasks;
using Brannock.Bridging;
using Pivra;

namespace Brannock {
  /// <summary>What the classes of scenes have in common.</summary>
  public abstract class SceneBase : SObject {
    /// <summary>Whether it is assembled, well or badly.</summary>
    public bool IsReady { get; private set; }

    /// <summary>The host calls this when the scene is loaded.</summary>
    public async void Assemble() {
      try {
        await OnAssembleAsync();
      } catch (Exception e) {
        Log.Exception(e);  // and show what there is: a child can go back from there
      }
      IsReady = true;
      if (!Destroyed) OnReady();
    }

    /// <summary>Finds the scene's objects and brings them to life.</summary>
    protected virtual void OnAssemble() {}
    /// <summary>The same for those who have to wait for something.</summary>
    protected virtual Task OnAssembleAsync() {
      OnAssemble();
      return Task.CompletedTask;
    }
    protected virtual void OnReady() {}
  }

  /// <summary>The code of one scene. The host makes an object of the class that is named like the scene, and disposes it
  /// when another scene comes. Until it is assembled, the loading picture stays.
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
    /// <summary>The one that was added last.</summary>
    public static SSubScene Current => __currentScene__;
  }

  /// <summary>Lives on when scenes change, until it is disposed. Bind to it what has to go on.
  /// <code>
  ///   SWorld.RootTime.AddInterval(UndeadScene.Create(), Scores.Save, 60);
  /// </code></summary>
  public sealed class UndeadScene : SceneBase {
    public static UndeadScene Create() => (UndeadScene)SWorld.InitializeUndeadScene(HalvTunnel.Bridge.Domain);
  }
}
