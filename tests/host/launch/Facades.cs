using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Threading;
using System.Threading.Tasks;
using Lumora.Corla;
using Lumora.Nimbra.Caching;
using Pivra;

enum Message { Won, Lost }

class Level {
  public string name;
  public int stars;
  public Engine.Vector2 start;
  public List<Level> bonus;
}

struct Spot { public int row; }

class Progress {
  public class Prize { public Message reason; }

  public int? best, worst = 5;
  public Message? last;
  public List<int?> tries;
  public Spot[] spots;
  public List<List<int>> grid;
  public IList<Prize> prizes;
  public IEnumerable<string> hints;
  public Dictionary<string, Prize[]> chests;
  public object anything;
  [LMJsonIgnore] public string secret = "kept";
  public readonly int edition = 1;
  public List<Message> Heard { get; private set; }
}

class Bag {
  public Dictionary<int, Spot> spots = new Dictionary<int, Spot>();
  public HashSet<string> found = new HashSet<string>();
  public Stack<int> plates = new Stack<int>();
  public SortedDictionary<Message, int> ranks = new SortedDictionary<Message, int>();
  public IDictionary<string, int> shelf;
  public ICollection<int> numbers;
  public Action whenFull = () => {};
  public int coins;
}

class Purse {
  public static readonly object Gate = new object();
  public static volatile bool IsAsked;
  int _coins;
  public int coins {
    get {
      IsAsked = true;
      lock (Gate) return _coins;
    }
    set { _coins = value; }
  }
}

interface IGuide { string Advise(); }
class Owl : IGuide { public string Advise() => "hoot"; }
class Rules : IGuide {
  public string title;
  public string Advise() => "mind the " + title;
}
class Lamp : IDestroyable {
  public bool Destroyed { get; private set; }
  public void Dispose() => Destroyed = true;
}

class Lantern : Engine.Component {
  public static int blinks;
  protected override void OnStart() => UnsafeGlobalTimer.AddFrameLoop(this, () => blinks++);
  protected override void OnDestroy() => UnsafeGlobalTimer.RemoveAll(this);
}

static class Game {
  static Engine.SceneObject Light() => Engine.SceneObject.Create("lantern").AddComponent<Lantern>().Owner;
  static int Blinks() => Lantern.blinks;

  static void Say(object what) => Console.Write(what + "; ");
  static void OnWon(object level) => Say("won " + ((Level)level).name);

  static void Remember() {
    TempData.SetInt("lives", 3);
    TempData.SetString("greeting", "hello", true);
    Say(TempData.GetString("greeting") + TempData.GetString("greeting", "?") + TempData.GetInt("lives"));
    TempData.Clear(key => key.StartsWith("li"));
    Say(TempData.Has("lives"));
    Save.IRegion region = Save.Regions["game"];
    region.IntValue["level"] += 2;
    Say(region.IntValue["level"]);
    var bag = new List<string> { "rope" };
    region["bag"] = bag;
    bag.Add("lamp");
    Say(LMJson.Serialize(region["bag"]));
  }

  /// Two threads save at once, and one of them has what the other needs for it.
  static void SaveTogether() {
    Save.Regions["shop"].TValue<Purse>()["purse"] = new Purse { coins = 2 };
    lock (Purse.Gate) {
      Purse.IsAsked = false;
      Task other = Task.Run(() => Save.Provider.Save());
      while (!Purse.IsAsked) Thread.Sleep(1);
      Save.Regions["shop"].IntValue["level"] = 3;
      Save.Provider.Save();
      Say(FiDi.ReadAllText("appdata/shop.kmsf", FiDi.PathType.PersistantPath));
      Monitor.Exit(Purse.Gate);
      other.Wait();
      Monitor.Enter(Purse.Gate);
    }
    Say(FiDi.ReadAllText("appdata/shop.kmsf", FiDi.PathType.PersistantPath));
  }

  static void Look() {
    FiDi.CreateDirectory("levels/cave", FiDi.PathType.PersistantPath);
    FiDi.WriteAllText("levels/cave/one.txt", "1", FiDi.PathType.PersistantPath);
    Say(FiDi.GetFiles("levels", "*.txt", SearchOption.AllDirectories, FiDi.PathType.PersistantPath).Length);
  }

  /// What is for the main thread says so on any other one. This tells the places of those calls.
  static void Stray() {
    Aud.IAudioChannel channel = Aud.GetChannel("game");
    Aud.IAudioPlaybackInfo sound = channel.Play("missing");
    Res.IResourceManager manager = Res.GetManager("App");
    Action[] calls = {
      () => Aud.GetChannel("game"),
      () => sound.IsPlaying.ToString(),
      () => Res.GetManager("App"),
      () => manager.HasAsset("missing"),
      () => App.Main.SubAppSuperDownloadMan.Current?.CancelAll(),
      // These may be used anywhere.
      () => channel.StopAll(),
      () => sound.Stop(),
      () => Save.Regions["game"].IntValue["level"]++,
      () => Save.Provider.Save(),
      () => DL.GetUrlDetail("http://127.0.0.1:1/").Stop(),
      () => Request.OpenProtocol("base/getCountry"),
      () => UnsafeGlobalTimer.Remove(UnsafeGlobalTimer.AddTimeout(null, () => {}, 1)),
      () => Lumora.Nimbra.Product.OpenProtocol.Invoke("base/getCountry", null),
      () => Lumora.Nimbra.Product.LMServerDataRequest.Get("http://127.0.0.1:1/", "a", null, null, null, 1, default).Abort(),
    };
    Say(string.Join(" ", Enumerable.Range(0, calls.Length).Where(i => Task.Run(calls[i]).ContinueWith(done => done.IsFaulted).Result)));
  }

  static void Tell() {
    Cast.ICaster caster = Cast.Get("game");
    caster.Add(Message.Won, OnWon);
    caster.Send("Won", new Level { name = "Cave" });
    caster.Remove(Message.Won, OnWon);
    Say(caster.Send(Message.Won));
    Log.GetLogger("game").Warning(Message.Lost);
  }

  static void Map() {
    LMJsonObject json = LMJson.Deserialize("{\"name\":\"Sea\",\"stars\":2,\"start\":{\"x\":1.5,\"y\":0},\"bonus\":[{\"name\":\"Reef\"}]}");
    Level level = json.To<Level>();
    level.bonus.Add(new Level { name = "Wreck", stars = level.stars + 1 });
    Say(level.start.x + " " + json.AsDictionary()["bonus"].AsList<Level>()[0].name + " " + json.AsDictionary()["name"].To<int>());
    Say(LMJson.Deserialize(LMJson.Serialize(level)).To<Level>().bonus[1].stars);
    Say(LMJson.Serialize(new Dictionary<string, object> { { "ids", new[] { 1, 2 } } }));
  }

  static string MapBack(string json) {
    Progress progress = LMJson.Deserialize(json).To<Progress>();
    Say(progress.secret + progress.edition);
    progress.chests["gold"][0].reason = progress.Heard[0];
    return LMJson.Serialize(progress);
  }

  static void Pack() {
    var packed = new Bag { spots = { { 3, new Spot { row = 2 } } }, found = { "rope" }, ranks = { { Message.Lost, 4 } }, coins = 9 };
    packed.plates.Push(1);
    packed.plates.Push(5);
    packed.shelf = new Dictionary<string, int> { { "jam", 6 } };
    packed.numbers = new List<int> { 7 };
    Bag bag = LMJson.Deserialize(LMJson.Serialize(packed)).To<Bag>();
    Say(bag.spots[3].row + " " + bag.found.Contains("rope") + " " + bag.plates.Pop() + " " + bag.ranks[Message.Lost]);
    Say(bag.shelf["jam"] + " " + bag.numbers.Count + " " + bag.coins);
  }

  static void Count() => Say(LMJson.Serialize(new Dictionary<Message, Spot> { { Message.Lost, new Spot { row = 2 } } }));

  static void Resolve() {
    var container = new Pellix { autoRules = true };
    Pellix.Rule<IGuide> guide = container.Set<IGuide>().To<Owl>().AsSingleton();
    Say(guide.Resolve() == container.Get<IGuide>().Resolve());
    container.Set<IDestroyable>().ToSingleInstance(new Lamp());
    container.Resolve<IDestroyable>().Dispose();
    Say(container.Resolve<IGuide>().Advise() + " " + (container.Resolve<IGuide>() == container.Resolve(typeof(IGuide))));
    Say(((Lamp)container.Resolve<IDestroyable>()).Destroyed + " " + container.Resolve<Progress>().worst);
    container.Set<IGuide>("rules").FromCustomConstructor(rule => new Rules { title = rule.Name }).AsSingleton();
    Say(container.Resolve<IGuide>("rules").Advise());
  }

  static void Reflect() {
    var spot = ReflectionExtensions.Reflection(new Spot { row = 2 });
    int row = spot.GetFieldValue<int>("row");
    Say(row + " " + spot.GetFieldValue<string>("column") + ReflectionExtensions.Reflection(new Owl()).Invoke<string>("Advise"));
    try {
      spot.GetFieldValue<string>("column", true);
    } catch (NullReferenceException) {
      Say("no column");
    }
    Say(ReflectionExtensions.InvokeConstructor<IGuide>(typeof(Owl), true, null, null).Advise());
  }

  static void Lean() {
    Say("abc".ToMD5());
    using (new Stopwatch("walk", null, true)) {}
    var lamp = new Lamp();
    int sum = 0;
    var add = new SafeAction<int>(lamp, number => sum += number);
    add.Invoke(2);
    var answer = new Cast.Answer();
    answer.AddCompleteCallback(lamp, done => sum += done.Result.AsInt());
    answer.SetResult(new Cast.AnswerResult(true, 5));
    lamp.Dispose();
    add.Invoke(3);
    answer.AddCompleteCallback(lamp, done => ++sum);
    Say(sum);

    CancellationTokenSource source = GlobalToken.CreateSource(new CancellationToken(true)), other = GlobalToken.CreateSource();
    CancellationToken token = other.Token;
    Say(source.IsCancellationRequested + " " + token.IsCancellationRequested);
    other.Terminate();
    Say(token.IsCancellationRequested);

    UnsafeGlobalTimer.ID bell = UnsafeGlobalTimer.AddTimeout(lamp, () => Say("ding"), 0.5f);
    UnsafeGlobalTimer.AddTimeout(lamp, () => Say("dong"), 0.5f);
    UnsafeGlobalTimer.AddTimeout(add, () => Say("clang"), 0.05f);
    Say(bell.RefObj == lamp);
    UnsafeGlobalTimer.RemoveAll(lamp);

    var options = new LMJsonOptions { ignoredNames = new List<string> { "row" } };
    Say(LMJson.Serialize(new Spot { row = 1 }, options));
    new LMJsonObject(1).SetOptions(options);
  }

  static async Task<string> Fetch(string url) {
    UrlCachingDetail detail = UrlCaching.GetFile(url, CancellationToken.None);
    await detail;
    NimbraCacheItem item = NimbraCaching.GetCacheFile(url);
    Say(item.GetType().Name + " " + (detail.FilePath == item.FilePath) + " " + item.ExpireDuration.TotalDays);
    return await item.ReadAllText(false, CancellationToken.None);
  }

  class Nods : Engine.CustomWait {
    int left = 3;
    public override bool KeepWaiting => left-- > 0;
  }

  static IEnumerator Blink() {
    yield return new Nods();
    yield return new Engine.WaitForSeconds(0.5f);
    Say("blink");
  }

  static IEnumerator Show(Cast.Answer answer) {
    yield return Blink();
    answer.SetResult(new Cast.AnswerResult(true, 5));
  }

  static async Task<int> Wait() {
    await TaskUtil.LateUpdate();
    await TaskUtil.Delay(0.25f, CancellationToken.None);
    var answer = new Cast.Answer();
    Engine.SceneObject.Create("stage").AddComponent<Engine.Component>().StartRoutine(Show(answer));
    await answer;
    return answer.Result.AsInt();
  }

  /// Gives the thread on which each of these goes on that were begun on another one.
  static async Task<string> ComeHome() {
    SimpleTask isOver = TaskUtil.Update();
    await isOver;
    Func<Task<int>>[] waits = {
      async () => { await TaskUtil.Update(); return Thread.CurrentThread.ManagedThreadId; },
      async () => { await TaskUtil.Delay(0.1f); return Thread.CurrentThread.ManagedThreadId; },
      async () => { await TaskUtil.EndOfFrame(CancellationToken.None); return Thread.CurrentThread.ManagedThreadId; },
      async () => { await isOver; return Thread.CurrentThread.ManagedThreadId; },
    };
    Task<int>[] begun = Task.Run(() => Array.ConvertAll(waits, wait => wait())).Result;
    return string.Join(" ", await Task.WhenAll(begun));
  }

  static async Task Fetch(string site, string folder) {
    var items = new List<DL.QueueItem> {
      site + "map",
      new DL.QueueItem(site + "map") { Options = new DL.ComplexDownloadOptions(2) },
    };
    items[1].FileName = "copy";
    DL.IDownloadQueue queue = await DL.QueueFilesAsync(items, folder);
    Say(queue.Status + " " + queue.CurrentDetail.Options.OutputInfo.ContentLength);
    queue = await DL.QueueFilesAsync(new DL.QueueItem[] { site + "lost" }, folder);
    Say(((DL.DownloadErrorException)queue.Exception).ErrorType + " " + queue.HttpCode);
  }
}
