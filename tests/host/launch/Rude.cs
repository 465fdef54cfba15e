// A game with bad manners: what it does to its host depends on its id.
using System;
using System.Collections.Generic;
using System.Threading.Tasks;
using App.Main;
using Brannock;
using Engine;
using Lumora.Corla;
using Pivra;
using Scene = Pivra.Scene;

static partial class HotfixStartup {
  static partial void OnStart(Dictionary<string, LMJsonObject> options) {
    if (SubAppSystem.CurrentSubApp.Id == "breaks") {
      Scene.AddDefaultMiddleware(new Scene.ActionMiddleware(Rude.Break, Scene.MiddlewareProcessPhase.AfterUnloadPrevious));
    }
  }
}

class Meadow : SScene {
  static readonly Dictionary<string, Action> deeds = new Dictionary<string, Action> {
    { "breaks", Rude.Break },
    { "keeps", Rude.KeepThings },
    { "replaces", Rude.ReplaceServices },
    { "covers", () => Scene.DefaultSwitchSceneAnimation = new Curtain() },
    { "listens", () => SWorld.OnSceneChanged += Rude.Break },
    { "registers", Rude.Register },
    { "changes", Changes.All },
    { "hurries", Rude.UseAnotherThread },
  };

  protected override async Task OnAssembleAsync() {
    string id = SubAppSystem.CurrentSubApp.Id;
    if (id == "waits") await new TaskCompletionSource<bool>().Task;
    if (deeds.TryGetValue(id, out Action deed)) deed();
  }
}

static class Rude {
  public static void Break() => throw new InvalidOperationException("It is broken.");

  public static void KeepThings() {
    Hud.Instance.visits++;
    if (Hud.Instance.visits != 1) Log.Error("Rude: the Hud is that of the last visit.");
    SceneObject.Create("Sun").KeepAcrossLoads();
    SceneObject.Create("Moon").AddComponent<Camera>().Owner.KeepAcrossLoads();
    SceneObject.Find("Cow").KeepAcrossLoads();
    SceneObject.Create("Star").SetParent(GlobalObject.Ins);
    SceneObject.Create("Comet").Copy(GlobalObject.Ins);
    GlobalObject.Ins.AddComponent<Hud>();
    GlobalObject.Ins.AddComponent<AudioSource>();
    Aud.GetChannel("music").Mute = true;
  }

  public static void ReplaceServices() {
    Cast.SetInstance(new Casters());
    Log.SetInstance(new Loggers());
    Scene.SetInstance(new Scenes());
    Scene.SetInstance((Scene.ISceneGoBackManager)null);
    AppGlobal.Res = null;
  }

  public static async void UseAnotherThread() {
    try {
      await Task.Run(() => {
        for (int i = 0; i < 500; i++) SceneObject.Create("Spark").AddComponent<Camera>();
      });
      Log.Error("Rude: another thread has made scene objects.");
    } catch (InvalidOperationException) {}
  }

  public static void Register() {
    AppGlobal.Configure(shell => shell.IOC.Set<IScore>().ToSingleInstance(new Score()));
    AppGlobal.Configure(shell => shell.IOC.Set<Score>().AsSingleton());
    Cheat.GetGroup("Score").AddCheat(Cheat.Entry.Button("Win", () => {}));
  }
}

interface IScore {}
class Score : IScore {}

class Hud : App.Main.MonoSingleton<Hud> {
  public int visits;
}

class Curtain : Scene.ISwitchSceneAnimation {
  public Task CurrentToLoadingPhase() => null;
  public Task LoadingPhaseComplete() => throw new InvalidOperationException("It is broken.");
  public Task LoadingToTargetPhase() => new TaskCompletionSource<bool>().Task;
  public Task TargetPhaseComplete() => null;
}

class Casters : Cast.ICasterFactory {
  public Cast.ICaster CreateInstance() => throw new InvalidOperationException("It is broken.");
}
class Loggers : Log.ILoggerFactory {
  public Log.ILogger CreateLogger(string name, Log.LogLevel level) => throw new InvalidOperationException("It is broken.");
  public bool __NullNameEnabled__ { get; set; }
}
class Scenes : Scene.ISceneLoader {
  public Task<Scene.ISceneActivator> Load(string name, Scene.LoadFrom from, LoadSceneMode mode) => null;
}
