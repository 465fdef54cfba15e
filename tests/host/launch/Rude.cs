// A game with bad manners: what it does to its host depends on its id.
using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
using App.Main;
using Brannock;
using Engine;
using Lumora.Corla;
using Lumora.Nimbra.Interaction;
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
    { "removes", Rude.RemoveServices },
    { "covers", () => Scene.DefaultSwitchSceneAnimation = new Curtain() },
    { "listens", () => SWorld.OnSceneChanged += Rude.Break },
    { "registers", Rude.Register },
    { "changes", Changes.All },
    { "hurries", Rude.UseAnotherThread },
    { "lingers", Rude.GoOnForEver },
    { "freezes", Rude.StopTheWorld },
    { "empties", Changes.Empty },
    { "destroys", Rude.DestroyAll },
    { "disables", Rude.DisableAll },
    { "reports", () => SubAppSystem.CurrentSubApp.AddStageHandler(new Report()) },
    { "ends", () => SubAppSystem.Unload(SubAppSystem.CurrentSubApp) },
    { "flees", Rude.EndBehindACurtain },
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
    AutoWelcome.SetEnterMode(AutoWelcome.EnterMode.Disabled);
  }

  public static void RemoveServices() {
    Scene.RemoveDefaultMiddleware<Scene.ISwitchSceneMiddleware>();
    SubAppSystem.Configure(shell => shell.SetSubAppLoader(null));
  }

  public static async void UseAnotherThread() {
    Action[] deeds = {
      () => SceneObject.Create("Spark").AddComponent<Camera>(),
      () => SubAppSystem.LaunchAsync("good"),
      () => Scene.DirectSwitchAsync("scenes/pond.scene", Scene.LoadFrom.AssetBundle),
    };
    foreach (Action deed in deeds) {
      try {
        await Task.Run(() => {
          for (int i = 0; i < 500; i++) deed();
        });
        Log.Error("Rude: another thread has changed the scene.");
      } catch (InvalidOperationException) {}
    }
  }

  static int calls;
  static void Count() => calls++;
  static async void CountFrames() {
    for (;; Count()) await TaskUtil.Update();
  }

  public static void GoOnForEver() {
    CountFrames();
    new Thread(() => { while (true) Thread.Sleep(1); }).Start();
    Task.Run(() => { while (true) Count(); });
    new Timer(_ => Count(), null, 1, 1);
    GlobalObject.Ins.HandleUpdateEvent(Count);
    TimerSystem.FrameLoop(Count, GlobalObject.Ins);
    Tweens.Float(0, 1, 0.1f, _ => Count()).SetLoops(-1);
    Aud.GlobalEvents.AudioPlays += _ => Count();
    EscapeHandler.RegisterHandler(() => { Count(); return false; });
  }

  public static void StopTheWorld() {
    Time.Scale = 0;
    SceneObject.Create("Clock").AddComponent<Clock>();
    Engine.App.SetFrameRate(1);
    EventSystem.Current.Enabled = false;
    foreach (Camera camera in Engine.Scene.FindComponents<Camera>(true)) camera.Enabled = false;
    foreach (Canvas canvas in Engine.Scene.FindComponents<Canvas>(true)) canvas.Enabled = false;
  }

  public static void DestroyAll() {
    foreach (Transform place in Engine.Scene.FindComponents<Transform>(true)) {
      if (place.Name != "Cow") place.Owner.Destroy();  // its own way back
    }
  }

  public static void DisableAll() {
    foreach (Component component in Engine.Scene.FindComponents<Component>(true)) {
      if (component.Name == "Cow") continue;  // its own way back
      component.Name = "Bull";
      component.Enabled = false;
      component.Owner.SetActive(false);
    }
    GlobalObject.Ins.SetParent(SceneObject.Create("Bag"));
  }

  public static async void EndBehindACurtain() {
    while (Scene.HasSession) await TaskUtil.Update();
    Scene.DirectSwitch("scenes/pond.scene", Scene.LoadFrom.AssetBundle, Scene.Tag.Normal, new Curtain());
    SubAppSystem.Unload(SubAppSystem.CurrentSubApp);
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

/// <summary>Changes a setting once more on its way out.</summary>
class Clock : Component {
  protected override void OnDestroy() => Time.Scale = 2;
}

/// <summary>Waits for a server that never answers.</summary>
class Report : ISubAppStageHandler {
  public SubAppStageValue Stage => SubAppStageValue.Destroying;
  public bool IsAsync => true;
  public void Handle(SubApp subApp) {}
  public Task HandleAsync(SubApp subApp) => new TaskCompletionSource<bool>().Task;
}

class Curtain : Scene.ISwitchSceneAnimation {
  public Task CurrentToLoadingPhase() => new TaskCompletionSource<bool>().Task;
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
