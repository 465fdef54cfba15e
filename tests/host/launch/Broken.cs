// A game that keeps to the contract with the host and fails in one place, which its id names.
using System;
using System.Threading.Tasks;
using App.Main;
using Brannock;
using Brannock.Bridging;
using Engine;
using Pivra;
using Scene = Pivra.Scene;

static class Game {
  static string name;

  public static void Begin(string id) {
    name = id;
    waste = new WeakReference(new object());
  }
  static WeakReference waste;
  static bool HasWaste() => waste.IsAlive;

  public static void At(string place) {
    if (name == place) throw new InvalidOperationException(place + " is broken");
    if (name == "recursion" && place == "assemble") Fall(1);
    if (name == "middleware" && place == "assemble") {
      Scene.AddDefaultMiddleware(new Scene.ActionMiddleware(Throw, Scene.MiddlewareProcessPhase.BeforeLoadTarget));
    }
    if (name == "door" && place == "assemble") SWorld.RootTime.AddTimeout(SWorld.CurrentScene, LeadNowhere, 1);
  }
  static void LeadNowhere() => Scene.GetOrCreateSession("scenes/nowhere.scene", Scene.LoadFrom.AssetBundle).Begin();
  static void Throw() => throw new InvalidOperationException("middleware is broken");
  static int Fall(int depth) => Fall(depth + 1) + 1;

  /// <summary>Listens to whatever outlives a game, and never stops.</summary>
  public static void Listen() {
    SubAppSystem.AddGlobalStageHandler(new Stages());
    Scene.AddDefaultMiddleware(new Switches());
    SubAppDataService.OnServiceStopped.AddListener(done => ++calls);
    EscapeHandler.RegisterHandler(() => ++calls < 0);
    SWorld.OnSceneChanged += () => ++calls;
    SWorld.RootTime.AddInterval(new Meadow(), () => ++calls, 0.1f);
  }
  static int calls;

  class Stages : ISubAppStageHandler {
    public SubAppStageValue Stage => SubAppStageValue.Starting;
    public bool IsAsync => false;
    public void Handle(SubApp subApp) => ++calls;
    public Task HandleAsync(SubApp subApp) => null;
  }
  class Switches : Scene.ISwitchSceneMiddleware {
    public Scene.MiddlewareProcessPhase ProcessPhase => Scene.MiddlewareProcessPhase.BeforeLoadTarget;
    public bool IsAsyncProcess => false;
    public void Process(Scene.ISwitchSession session) => ++calls;
    public Task ProcessAsync(Scene.ISwitchSession session) => null;
  }
}

static partial class HotfixStartup {
  static partial void SetBackKey();
  static void Run(string name, object options) {
    Game.Begin(name);
    if (name != "unknown") HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, "scenes/meadow.scene", typeof(Meadow));
    if (name == "listeners") Game.Listen();
    Game.At("run");
  }
  static object[] CheckRedirectEntry(string target) {
    Game.At("redirect");
    return null;
  }
  static void Cleanup() => Game.At("cleanup");
}

class Meadow : SScene {
  public Meadow() => Game.At("constructor");
}

namespace Brannock {
  static class HalvTunnel {
    public static HalvBridge Bridge { get; private set; }
    static void SetBridge(HalvBridge bridge) => Bridge = bridge;
  }

  public abstract class SScene : ISObject {
    public bool Destroyed { get; private set; }
    public bool IsReady {
      get {
        Game.At("ready");
        return true;
      }
    }
    public void Assemble() => Game.At("assemble");
    public void Dispose() {
      Destroyed = true;
      Game.At("dispose");
    }
  }
}
