using System.Collections.Generic;
using System.Linq;
using System.Threading.Tasks;
using Pivra;

class Fade : Scene.ISwitchSceneAnimation {
  public Task CurrentToLoadingPhase() { return Task.CompletedTask; }
  public Task LoadingPhaseComplete() { return Task.CompletedTask; }
  public Task LoadingToTargetPhase() { return Task.CompletedTask; }
  public async Task TargetPhaseComplete() { await TaskUtil.LateUpdate(); }
}

class Preload : Scene.ISwitchSceneMiddleware {
  public Scene.MiddlewareProcessPhase ProcessPhase { get { return Scene.MiddlewareProcessPhase.BeforeLoadTarget; } }
  public bool IsAsyncProcess { get { return true; } }
  public void Process(Scene.ISwitchSession session) {}
  public async Task ProcessAsync(Scene.ISwitchSession session) {
    var manager = Res.GetManager("App");
    if (!manager.HasAsset(session.TargetScene)) return;
    var map = await manager.LoadAsync<Engine.Texture>(session.TargetScene, Res.ReleasePolicy.Manual);
    if (!map.IsLoaded) throw map.Exception;
  }
}

class Journey : Scene.ISceneGoBackManager {
  public Scene.ISwitchSession GoBack(Scene.ISwitchSceneAnimation anim) { return GoBack(Scene.Tag.Module, anim); }
  public Scene.ISwitchSession GoBack(Scene.Tag tag, Scene.ISwitchSceneAnimation anim) {
    return Scene.GetOrCreateSession("Map", tag: tag, animation: anim);
  }
  public Scene.ISwitchSession GoRoot(Scene.ISwitchSceneAnimation anim) { return null; }
  public Scene.IGoBackInfo Peek(Scene.Tag tag = Scene.Tag.Module) { return null; }
  public void Clear() {}
  public void SetCurrentScene(string key, Scene.LoadFrom loadFrom, Scene.Tag tag) {}
  public void TagCurrentScene(Scene.Tag tag) {}
}

class Voices : Aud.IAudioLoader {
  public Engine.AudioClip Load(string key, string lang, bool crossScene) { return null; }
  public async Task<Engine.AudioClip> LoadAsync(string key, string lang, bool crossScene) {
    return await DL.GetAudioAsync("https://voices/" + lang + "/" + key);
  }
  public void HandleReleasePolicy(string key, Aud.ReleasePolicy releasePolicy) {}
}

static class Services {
  static async Task Use(Lumora.Corla.IDestroyable owner) {
    Scene.AddDefaultMiddleware(new Scene.ActionMiddleware(() => {}, Scene.MiddlewareProcessPhase.Complete));
    Scene.RemoveDefaultMiddleware<Scene.ActionMiddleware>();
    var session = Scene.GetOrCreateSession("Shop", animation: new Fade());
    session.AddBeforeProcess(async () => await TaskUtil.LateUpdate());
    session.AddMiddleware(new Preload());
    await session.Begin();

    FiDi.WriteAllLines("notes.txt", new List<string> { "a" });
    Cheat.GetGroup("g").AddCheats(new[] { Cheat.Entry.ListOptionsField("n", "a", new HashSet<string> { "a", "b" }) });
    Scene.AddDefaultMiddlewares(new Scene.ISwitchSceneMiddleware[] { new Preload() });
    await DL.QueueFilesAsync(new[] { "https://a/1", "https://a/2" }.Select(url => new DL.QueueItem(url)), "files");
    await DL.QueueFilesAsync(new List<DL.QueueItem> { "https://a/b.zip", new DL.QueueItem("https://a/c") { FileName = "c.zip" } }, "zips");
    var file = DL.DownloadFile("https://a/b", "b", new DL.ComplexDownloadOptions("md5", "0", threadCount: 3));
    file.SetCallbacks(owner, progress => {}, success => {});
    await file;

    var answer = await Request.HttpGetAsync("https://a", new Dictionary<string, string> { { "id", "5" } });
    var reply = Request.OpenProtocol("base/getCountry", answer.Result.Length);

    var voice = Aud.GetChannel("voice", audioLoader: new Voices());
    var options = new Aud.PlayOptions { Loop = reply.success, FadeOptions = new Aud.FadeOptions(1f, fadeInVolume: 0.5f) };
    voice.Play("hello", options).PlaybackComplete += sound => sound.Dispose();
    voice.PlaySequence(new[] { new Aud.KeySound("one", null), new Aud.KeySound("two", options) });
    voice.PlaySequence(new[] { ("one", options), ("two", null) });
  }
}
