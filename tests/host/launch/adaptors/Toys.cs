using System;
using System.Collections.Generic;
using System.Threading.Tasks;
using App.Main;
using Lumora.Corla;
using Pivra;
using GoBackManager = Pivra.Impl.Scene.Nimbra.GoBackManager;

/// A store of sub-apps that has only what its name says.
class Store : ISubAppManager {
  public string log = "";
  public string ProjectCode => "toys";
  public string ResourceRoot => "/toys";
  public bool IsTestMode { get; set; }
  public ISubAppDownloadManager DownloadManager { get; } = new Downloads();
  public string GetSubAppResourceRoot(string id) => "/toys/" + id;
  public string GetResourceDownloadPath(string id) => null;
  public void Delete(string id) => log += "delete " + id;
  public bool IsInstalled(string id) => id == "one";
  public bool IsInstalled(string id, SegmentsDownloadPolicy policy) => throw new Exception("not this one");
  public bool IsInstalled(string id, string segmentName) => segmentName == "zh";
  public Dictionary<string, bool> IsInstalled(string id, IEnumerable<string> segmentNames) {
    var installed = new Dictionary<string, bool>();
    foreach (string name in segmentNames) installed[name] = IsInstalled(id, name);
    return installed;
  }
  public bool NeedsUpdateSync(string id) => false;
  public bool NeedsUpdateSync(string id, SegmentsDownloadPolicy policy) => false;
  public bool NeedsUpdateSegmentSync(string id, string segmentName) => false;
  public Dictionary<string, bool> NeedsUpdateSegmentSync(string id, IEnumerable<string> segmentNames) => null;
  public async Task<bool> NeedsUpdate(string id) => await Task.FromResult(id == "one");
  public Task<bool> NeedsUpdateSegment(string id, string segmentName) => null;
  public SubAppVersionInfo GetVersion(string id) => null;
  public ISubAppDownloadDetail Download(string id) => DownloadManager.Download(id, false);
  public ISubAppDownloadDetail Download(string id, bool includeAllSegments) => null;
  public ISubAppSegmentDownloadDetail DownloadSegment(string id, string segmentName) => new Download(segmentName);
  public Task<bool> LoadCatalog(string subAppId) => null;
  public Task<bool> LoadSubCatalog(string subAppId, string identifier) => null;
  public bool RemoveCatalog(string subAppId) => true;
  public bool RemoveSubCatalog(string subAppId, string identifier) => true;
}

class Downloads : ISubAppDownloadManager {
  public SubAppDownloadEvent OnProgress { get; } = new SubAppDownloadEvent();
  public SubAppDownloadEvent OnDone { get; } = new SubAppDownloadEvent();
  public List<ISubAppDownloadDetail> DownloadList { get; } = new List<ISubAppDownloadDetail>();
  public ISubAppDownloadDetail GetByKey(string key) => DownloadList.Find(download => download.Key == key);
  public void Clean(string key, bool exact) {}
  public void Clean(DL.CleanMode mode) => DownloadList.Clear();
  public ISubAppDownloadDetail Download(string id, bool overwrite) {
    DownloadList.Add(new Download(id));
    OnProgress.Trigger(DownloadList[0]);
    return DownloadList[0];
  }
  public ISubAppDownloadDetail Download(string id, bool includeAllSegments, bool overwrite) => null;
  public ISubAppSegmentDownloadDetail DownloadSegment(string id, string segmentName, bool overwrite) => null;
}

class Download : ISubAppSegmentDownloadDetail {
  public Download(string name) { SegmentName = name; }
  public string SegmentName { get; }
  public string Key => "key of " + SegmentName;
  public string SubAppId => SegmentName;
  public DL.DownloadStatus Status => IsDone ? DL.DownloadStatus.Success : DL.DownloadStatus.Running;
  public float Progress => IsDone ? 1 : 0.5f;
  public Exception Exception => null;
  public bool IsDone { get; private set; }
  public event Action Complete;
  public void Stop() {
    IsDone = true;
    Complete?.Invoke();
  }
  public void SetCallbacks(IDestroyable owner, Action<float> onProgress, Action<bool> onDone) => onProgress(Progress);
  public void Dispose() {}
}

class Tent : Destroyable {
  public static int folded;
  protected override void OnDispose() {
    Dispose();
    folded += Destroyed ? 100 : 1;
  }
}

class Owner : IDestroyable {
  public bool Destroyed { get; private set; }
  public void Dispose() => Destroyed = true;
  public override string ToString() => "an owner";
}

class WayBack : GoBackManager {
  public int roots;
  public override Scene.ISwitchSession GoRoot(Scene.ISwitchSceneAnimation anim) {
    ++roots;
    return base.GoRoot(anim);
  }
}

class WayOut : AppMainGoBackManager {
  public static int outs;
  public override Scene.ISwitchSession SubAppGoBack(Scene.ISwitchSceneAnimation anim) {
    ++outs;
    return GoRoot(anim);
  }
}

class Steps : Scene.ISwitchSceneMiddleware {
  public static int taken;
  public Scene.MiddlewareProcessPhase ProcessPhase => Scene.MiddlewareProcessPhase.PrepareUnloadPrevious;
  public bool IsAsyncProcess => false;
  public void Process(Scene.ISwitchSession session) => ++taken;
  public Task ProcessAsync(Scene.ISwitchSession session) => null;
}

class Grumble : Exception {
  public Grumble() : base("not now") {}
}

class Progress {
  public int stars;
  public List<Progress> rounds;
}

class ProgressSerializer : ILMJsonCustomSerializer {
  public Type TargetType => typeof(Progress);
  public string Serialize(object progress) => "\"" + ((Progress)progress).stars + " stars\"";
}

static class Toys {
  public static ISubAppManager MakeStore() => new Store();
  public static void UseStore() => SubAppSystem.IOC.Set<ISubAppManager>(null, true).ToSingleInstance(new Store());
  public static IDestroyable MakeTent() => new Tent();
  public static int Folded() => Tent.folded;
  public static IDestroyable MakeOwner() => new Owner();
  public static Scene.ISceneGoBackManager MakeWayBack() => new WayBack();
  public static Scene.ISceneGoBackManager MakeWayOut() => new WayOut();
  public static int Outs() => WayOut.outs;
  public static int RootsOf(WayBack way) => way.roots;
  /// How many steps a switch takes after all of them were removed.
  public static int StepsLeft() {
    Scene.AddDefaultMiddleware(new Steps());
    Scene.RemoveDefaultMiddleware(typeof(Steps));
    var session = Scene.GetOrCreateSession("Map");
    session.AddMiddleware(new Steps());
    session.RemoveMiddleware<Steps>();
    session.AddMiddleware(new Scene.ActionMiddleware(Grumble, Scene.MiddlewareProcessPhase.PrepareUnloadPrevious));
    session.Begin();
    return Steps.taken;
  }
  static Progress _current;
  public static void Keep(string player) {
    _current = new Progress { rounds = new List<Progress> { new Progress { stars = 2 } } };
    Save.Regions["toys"].TValue<Progress>()[player] = _current;
    Save.Regions["toys"].TListValue<Progress>()[player + "s"] = new List<Progress> { _current };
  }
  public static void Win() => _current.stars++;
  public static int StarsOf(string player) {
    Save.IRegion region = Save.Regions["toys"];
    Progress saved = region.TValue<Progress>()[player], first = region.TListValue<Progress>()[player + "s"][0];
    return saved.stars * 100 + first.stars * 10 + saved.rounds[0].stars + region.TValue<int>()["missing"];
  }
  public static string Brief() {
    LMJsonSerializer.CustomSerializers.Add(new ProgressSerializer());
    return LMJson.Serialize(new Progress { stars = 3 });
  }
  public static void Middleware() => new Scene.AsyncActionMiddleware(session => Task.CompletedTask, Scene.MiddlewareProcessPhase.Complete);
  public static void Grumble() => throw new Grumble();
  public static void Warn(object content) => Log.Warning(content);
  public static void Tell(string logger) => Log.GetLogger(logger).Info("hello", new Engine.Color(1, 0, 0, 1));
}
