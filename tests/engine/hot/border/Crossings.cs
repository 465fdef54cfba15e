using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Runtime.Serialization.Formatters.Binary;
using System.Threading;
using System.Threading.Tasks;
using Harbour;
using Vector3 = Engine.Vector3;

/// Hot code that uses the host of border_fixture.h. Each public method is a test.
static class Crossings {
  enum Wind : short { Calm, Gale = -3 }
  struct Knot { public int turns; }
  class Sailor { public string name = "Ann"; }
  class MutinyException : ArgumentException {
    public MutinyException(Exception inner) : base("Mutiny!", "crew", inner) {}
  }

  class WreckException : AgroundException {
    public WreckException() : base(9) {}
  }

  public static void ScenesAreHeardToComeAndGo() {
    Engine.Scene first = Engine.Scene.Active(), level = Engine.Scene.Create("Level");
    string heard = "";
    Action<Engine.Scene, Engine.Scene> change = (before, now) => heard += now.Name + " ";
    Action<Engine.Scene> end = scene => heard += "without " + scene.Name + " ";
    Engine.Scene.ActiveChanged += change;
    Engine.Scene.WillUnload += end;
    Engine.Scene.SetActive(level);
    Engine.Scene.SetActive(first);
    Engine.Scene.Unload(level);
    Engine.Scene.ActiveChanged -= change;
    Engine.Scene.WillUnload -= end;
    Check.Equal("Level " + first.Name + " without Level ", heard);
  }

  [Serializable] class Place {
    public Engine.Vector2Int Cell = new Engine.Vector2Int(3, 4);
    public Engine.Bounds Room = new Engine.Bounds { center = new Vector3(1, 2, 3) };
  }

  public static void StructsOfTheHostAreStored() {
    var bytes = new MemoryStream();
    var formatter = new BinaryFormatter();
    formatter.Serialize(bytes, new Place());
    bytes.Position = 0;
    var copy = (Place)formatter.Deserialize(bytes);
    Check.Equal(new Engine.Vector2Int(3, 4), copy.Cell);
    Check.Equal(new Vector3(1, 2, 3), copy.Room.center);
  }

  public static void NumbersKeepTheirWidths() {
    Check.Equal("true 65535 -128 255 -32768 65535 4294967295 -9223372036854775808 18446744073709551615 0.1 0.1",
                Port.Numbers(true, char.MaxValue, sbyte.MinValue, byte.MaxValue, short.MinValue, ushort.MaxValue,
                             uint.MaxValue, long.MinValue, ulong.MaxValue, 0.1f, 0.1));
    Check.Equal(-5, (int)Port.Negate(5));
    Check.Equal(-126, (int)Port.Raise(Signal.Light));
    Check.Equal("Horn, Light", (Signal.Horn | Signal.Light).ToString());
  }

  public static void TextsStayThemselvesHoweverOftenTheyCross() {
    var ferry = new Ferry("Ada");
    for (int round = 0; round < 2; round++) {
      for (int i = 0; i < 2000; i++) {
        string words = i % 2 == 0 ? "w" + i : "\u20ac" + i;
        Check.Equal("Ada: " + words, ferry.Hail(words));
        Check.Equal("Ada: " + words + new string('-', 70), ferry.Hail(words + new string('-', 70)));
      }
    }
    ferry.name = "";
    Check.Equal(": ", ferry.Hail(null));
  }

  public static void AnyValueKeepsItsType() {
    var time = new DateTime(2024, 2, 29, 1, 2, 3, DateTimeKind.Utc);
    object[] values = { true, 'x', (sbyte)-1, (ushort)2, 3, 4L, 5f, 6d, -7.50m, "", "a\ud800b", time, TimeSpan.FromDays(1),
                        Signal.Horn, Wind.Gale, DayOfWeek.Friday, new Vector3(1, 2, 3), new Knot { turns = 8 }, new Crate("tea"),
                        typeof(Boat), typeof(Sailor), typeof(List<int>), null };
    foreach (object value in values) Check.Equal(value, Port.Echo(value));
    Check.Equal("System.Decimal -7.50", Port.Describe(-7.50m));
    Check.Equal("System.UInt16 2", Port.Describe((ushort)2));
    Check.Equal("Gale Horn", Port.NameOf(Wind.Gale) + " " + Port.NameOf(Signal.Horn));
    Check.Equal(3 + 4, Port.Bytes("\ud800\ud83d\ude00"));
    DateTime later = Port.Later(time, TimeSpan.FromDays(1));
    Check.True(later == new DateTime(2024, 3, 1, 1, 2, 3) && later.Kind == DateTimeKind.Utc);
  }

  public static void ObjectsComeBackAsThemselves() {
    object[] objects = { new object(), new Sailor(), new Boat("b"), new[] { 1 }, new int[1, 1], new List<Sailor> { null },
                         new Dictionary<string, int>(), new Dictionary<Wind, int>(), new Action(() => {}),
                         new Func<Sailor>(() => null), Task.FromResult(1), new MutinyException(null), new AgroundException(1) };
    foreach (object given in objects) Check.Equal(given.GetType() + " True", given.GetType() + " " + (Port.Echo(given) == given));
    var circle = new List<object>();
    circle.Add(circle);
    Check.Throws<NotSupportedException>(() => Port.Echo(circle));
  }

  public static void ArgumentsAreLeftOutByName() {
    var anchor = new Anchor("stern", isDown: true);
    Check.Equal("stern 3 True", anchor.name + " " + anchor.weight + " " + anchor.isDown);
  }

  public static void ListsMayBeNull() {
    Check.Equal((null, 0), Port.Heaviest(null, null));
    Check.Equal(("rum", 8), Port.Heaviest(null, new Dictionary<string, int> { ["rum"] = 8 }));
    Check.Equal(("tea", 2), Port.Heaviest(new[] { new Crate("tea") { weight = 2 } }));
  }

  class Pier : IMoored {
    public int Berth => 5;
    public string Hail(string words) => words;
  }

  public static void InterfacesOfTheHostExtendThoseOfItsCSharp() {
    foreach (IMoored moored in new[] { new Ferry("Ada"), Port.Raft(), new Pier(), Port.Moored(new Pier()) }) {
      IBerthed<int> berthed = moored;
      Check.Equal(moored.Berth, berthed.Berth);
    }
  }

  public static void PlainStructsHaveTheHostsLayout() {
    var ray = new Ray(new Vector3(1, 0, 0), new Vector3(0, 2, 0));
    ray.Reverse();
    Check.True(ray.At(2) == new Vector3(1, -4, 0));
    Matrix turned = -new Matrix { m01 = 5, m32 = 6 };
    Check.Equal("5 6 0", turned.m10 + " " + turned.m23 + " " + turned.m01);
    var area = new Engine.Rect(1, 2, 3, 4) { width = 9 };
    Check.Equal("9 4", area.width + " " + area.height);
    var gauges = new Gauge[2];
    gauges[1].Add(1.5);
    Gauge copy = gauges[1];
    Check.Equal("3.5 2.5", copy.Add(2) + " " + gauges[1].Add(1));
  }

  public static void OtherStructsAreValuesToo() {
    Crate first = "tea";
    first.Stamp("A");
    Crate second = first;
    Check.Equal(first, second);
    second.Stamp("B");
    second.weight = 4;
    Check.Equal("tea 0 A|tea 4 AB| 0 ", Port.Weigh(first) + "|" + Port.Weigh(second) + "|" + Port.Weigh(new Crate()));
    Check.True(!first.Equals(second));
  }

  static void Relabel(ref Crate crate) => crate.label = "";

  public static void OtherStructsInTheHostsFieldsAreOnlyAssignedWhole() {
    var boat = new Boat("") { locker = "tea", built = new DateTime(1999, 1, 2) };
    Check.Equal("tea 1999", boat.locker.label + boat.locker.Stamps + " " + boat.built.AddDays(1).ToString("yyyy"));
    foreach (Action change in new Action[] { () => boat.locker.weight = boat.name == "" ? 1 : 2, () => boat.locker.weight++,
                                             () => Relabel(ref boat.locker), () => boat.locker.Stamp("A") })
      Check.True(Check.Throws<InvalidProgramException>(change).Message.Contains("can't be changed in place"));
    boat.locker = new Crate("salt");
    boat.built = new DateTime(2001, 1, 2);
    Check.Equal("salt 2001", boat.locker.label + " " + boat.built.Year);
    boat.locker = new Crate();
    boat.built = default(DateTime);
    Check.Equal(" 1", boat.locker.label + " " + boat.built.Year);
  }

  public static void ReferencesAreWrittenBack() {
    int number = 1;
    var texts = new[] { "n" };
    var vector = new Vector3(7, 8, 9);
    Port.Swap(ref number, ref texts[0], ref vector);
    Check.Equal("7 n1 9", number + " " + texts[0] + " " + vector.y);
  }

  public static void MembersReachTheHostsObject() {
    var boat = new Boat("Gull") { position = new Vector3(1, 1, 1) };
    boat.position.y += 2;
    boat.name += "!";
    Check.True(boat.Move(Boat.kNorth) == new Vector3(1, 3, 2) && Boat.kNorth.z == 1);
    boat.papers.flag = "blue";
    Check.True(boat.Lend() == boat.papers && boat.Lend().flag == "blue");
    boat.soundings.Add(4);
    boat[0]++;
    Check.Items("5", boat.soundings);
    using (boat) Check.Equal("the Gull! False", boat + " " + boat.IsDisposed);
    Check.True(boat.IsDisposed);
    boat = null;
    Check.Throws<NullReferenceException>(() => boat.name = "");
  }

  public static void AnObjectHasOneProxyOfItsNearestClass() {
    var ferry = new Ferry("Tern");
    IMoored moored = Port.Moored(ferry);
    Check.True(moored == ferry && moored.GetHashCode() == ferry.GetHashCode());
    Check.Equal("ferry 7 Tern: ahoy", ((Boat)moored).Kind() + " " + moored.Berth + " " + moored.Hail("ahoy"));
    Boat tug = Port.Unmarked();
    Check.Equal("Harbour.Boat tug", tug.GetType() + " " + tug.Kind());
    IMoored raft = Port.Raft();
    Check.True(raft.Berth == 2 && raft is IDisposable && !(raft is Boat));
    ((IDisposable)raft).Dispose();
    Check.Equal(0, raft.Berth);
  }

  public static void ADestroyedObjectIsHarmless() {
    var buoy = new Buoy();
    Port.buoy = buoy;
    Check.True(Port.buoy == buoy && !buoy.IsDestroyed);
    buoy.Sink();
    Check.True(buoy.IsDestroyed && Port.buoy == null && Port.Echo(buoy) == null);
    Check.Throws<NullReferenceException>(() => buoy.number++);
    Check.Throws<NullReferenceException>(buoy.Sink);
  }

  public static void GenericMethodsPassTheirType() {
    Check.Equal("none Ann 0", Port.Make<Papers>().flag + " " + Port.Make<Sailor>().name + " " + Port.Make<int>(false));
    Check.Items("0, 0", Port.Several<Knot>(2).Select(knot => knot.turns));
  }

  public static void TheHostHasClassesOfCSharp() {
    Berth<Sailor> berth = Port.Moor<Sailor>(new Boat("Gull"));
    Check.Equal("Ann 1 boat", berth.Keeper.name + " " + berth.Boat.name);
    Port.Moor<Sailor>(new Ferry("Tern"));
    Check.Equal("2 0", Berth<Sailor>.Count + " " + Berth<string>.Count);
    Check.Equal("c", new List<string> { "a", "c", "b" }.Busiest(text => text[0]));
    Check.Equal("1-2", new[] { 1, 2 }.Join("-"));
    Check.Equal("6 0", Port.Sum(1, 2, 3) + " " + Port.Sum());
    Check.Items("4, 5", new Boat("") { soundings = new List<int> { 4, 5 } }.Select(depth => depth));
    Check.Equal(12f, (new Ray(new Vector3(1, 2, 3)) * 2).Length);
    Check.True(Port.Echo(berth) == berth);
  }

  public static void TheHostReadsLikeCSharp() {
    Depth shallow = new Depth(1), deep = shallow + new Depth(2.5f);
    Check.True(shallow < deep && deep > shallow && deep.Metres == 7);
    float fathoms = deep;
    Check.Equal("3.5 3", fathoms + " " + (int)deep);

    const int most = Convoy.kMost;
    const string flag = Convoy.kFlag;
    Check.Equal("9 blue 7", most + " " + flag + " " + (int)Chart.NULL);
    Check.Equal("6 0", Port.Total(1, 2, 3) + " " + Port.Total());
    Check.Equal("6", Port.Sound(times: 6) + "");

    int? half = Port.Half(8);
    Check.True(half == 4 && Port.Half(3) == null && Port.Half(null) == null);
    Check.True(Port.sounded == null);
    Port.sounded = deep;
    Check.Equal(3.5f, Port.sounded.Value.fathoms);
    Port.sounded = null;
    Check.True(!Port.sounded.HasValue);

    Weather.Wind *= 3;
    Check.Equal("3 2 days", Weather.Wind + " " + Weather.Report(2));
    Weather.Wind = 1;
  }

  public static void AClassHasWhatItsTemplateGives() {
    var convoy = new Convoy { port = "Deal" };
    Convoy sailed = null;
    int before = Convoy.orders;
    Check.True(convoy.OnSail(each => sailed = each) == convoy);
    convoy.Sail();
    convoy.SetCourse("Cork");
    Check.True(sailed == convoy && Convoy.orders == before + 1);
    Check.Equal("Deal 3 to Cork wedge Deal ahoy",
                convoy.port + " " + convoy.Size + " " + convoy.Course + " " + convoy.template + " " + convoy.Hail());
  }

  public static void ContainersByValueAreCopied() {
    string[] texts = { "a", null, "c" };
    Vector3[] vectors = { new Vector3(1, 0, 0), new Vector3(2, 0, 0) };
    Port.Reverse(texts, vectors);
    Check.Equal("c,,a 2", string.Join(",", texts) + " " + vectors[0].x);
    Port.Reverse(null, null);
    var rows = new List<List<int>> { new List<int> { 1, 2 } };
    Check.Items("1+2, 9", Port.Grow(rows).Select(row => string.Join("+", row)));
    Check.Equal(1, rows.Count);
    Check.Equal(3, Port.Grow(new[] { rows[0], rows[0] }).Count);
    Check.Items("1, 4, 9+9", Port.Grow(new[] { 1, 4 }.Select(number => new List<int> { number })).Select(row => string.Join("+", row)));
    Check.Items("[2, b], [1, a]", Port.Invert(new Dictionary<string, int> { { "b", 2 }, { "a", 1 } }));
    Check.Throws<NullReferenceException>(() => Port.Grow(null));
  }

  public static void OtherContainersAreShared() {
    var lines = new List<string> { "hot" };
    Port.log = lines;
    Port.Note("host");
    lines.Insert(0, "first");
    Check.True(Port.log == lines && Port.Echo(lines) == lines);
    Check.Items("first, hot, host", Port.log);
    Port.log = null;

    var boat = new Boat("");
    Dictionary<string, int> cargo = boat.Cargo;
    cargo["tea"] = 1;
    cargo.Add("salt", 2);
    boat.Cargo["tea"] += 4;
    Check.Items("[5, tea], [2, salt]", Port.Invert(cargo));
    Check.True(cargo.Remove("tea") && !boat.Cargo.ContainsKey("tea") && cargo == boat.Cargo);
    Check.Items("salt", cargo.Keys);
  }

  public static void ASharedListDoesAllThatAnotherDoes() {
    List<string> own = new List<string>(), shared = Port.log = new List<string>();
    foreach (Func<List<string>, object> change in new Func<List<string>, object>[] {
               list => { list.AddRange(new[] { "d", "a", "c" }); return list.IndexOf("c"); },
               list => { list.InsertRange(1, list); return list.LastIndexOf("a"); },
               list => { list.Sort(); return list.BinarySearch("b"); },
               list => { list.Reverse(1, 4); return list.Find(line => line != "a"); },
               list => { list.RemoveAt(0); return list[1] = "e"; },
               list => list.RemoveAll(line => line == "d"),
               list => { list.Add("f"); return list.Remove("c"); },
               list => string.Concat(list.GetRange(1, 2).Concat(list.ToArray()).Where(list.Contains)),
               list => { list.Clear(); return list.Any(); } }) {
      Check.Equal(change(own), change(shared));
      own.Add("host");
      Port.Note("host");
      Check.Items(string.Join(", ", own), shared);
    }
    Check.Throws<ArgumentOutOfRangeException>(() => shared[1] = "");
    Port.log = null;
  }

  public static void ASharedDictionaryDoesAllThatAnotherDoes() {
    Dictionary<string, int> cargo = new Boat("").Cargo;
    Check.True(cargo.TryAdd("tea", 1) && !cargo.TryAdd("tea", 2) && cargo.TryAdd("salt", 3));
    Check.True(cargo.ContainsValue(3) && cargo.GetValueOrDefault("rum", 7) == 7 && cargo.Values.Sum() == 4);
    Check.Throws<KeyNotFoundException>(() => cargo["rum"]++);
    Check.Items("[tea, 1], [salt, 3]", new Dictionary<string, int>(cargo));
    cargo.Clear();
    Check.Items("", Port.Invert(cargo));
  }

  static IEnumerator Letters() {
    yield return "a";
    yield return 'b';
  }

  public static void EnumeratorsGoBothWays() {
    IEnumerator counting = Port.Count(3);
    Check.True(counting.MoveNext() && counting.Current.Equals(1));
    Check.Equal("23", Port.Drain(counting));
    Check.Throws<NotSupportedException>(counting.Reset);
    IEnumerator letters = Letters();
    Check.True(Port.AreSame(letters, letters));
    Check.Equal("ab", Port.Drain(letters));
  }

  static int _rung;
  static void Hear(int times) => _rung += times;

  public static void DelegatesStayEqual() {
    var boat = new Boat("");
    boat.rang += Hear;
    boat.rang += times => _rung += 100;
    boat.Ring(2);
    boat.rang -= Hear;
    boat.Ring(3);
    Check.Equal(202, _rung);
    Action<int> both = Hear;
    Port.listener = both += Hear;
    Check.True(ReferenceEquals(both, Port.listener));
    Port.listener = null;

    Check.Equal("3 Light", Port.Apply((vector, signal) => vector.z + " " + signal));
    Func<int, int> twice = Port.Doubler();
    Check.True(twice(4) == 8 && twice == Port.Doubler() && Port.IsDoubler(twice) && !Port.IsDoubler(n => 2 * n));
  }

  public static void TasksEndTogether() {
    var text = new TaskCompletionSource<string>();
    Task<int> length = Port.Count(text.Task);
    Check.True(!length.IsCompleted && Port.Same(text.Task) == text.Task);
    text.SetResult("four");
    Check.True(length.IsCompleted && length.Result == 4);

    var mutiny = new MutinyException(null);
    Check.True(Port.Count(Task.FromException<string>(mutiny)).Exception.InnerException == mutiny);
    Check.True(Port.Count(Task.FromCanceled<string>(new CancellationToken(true))).IsCanceled);
  }

  public static void CancellationReachesTheHost() {
    var source = new CancellationTokenSource();
    Task wait = Port.Wait(source.Token);
    Check.True(!wait.IsCompleted && Port.Same(source.Token) == source.Token);
    source.Cancel();
    Check.True(wait.IsCanceled && !Port.Same(CancellationToken.None).CanBeCanceled);
    Check.True(Check.Throws<TaskCanceledException>(wait.GetAwaiter().GetResult).CancellationToken == source.Token);
  }

  static async Task<int> Await(Tide tide) => await tide + 1;

  public static void TheHostsAwaitablesAreAwaited() {
    var tide = new Tide();
    Task<int> height = Await(tide);
    Check.True(!height.IsCompleted);
    tide.Turn();
    Check.True(height.IsCompleted && height.Result == 13);
  }

  public static void TheHostsErrorsAreCaughtByType() {
    var missing = Check.Throws<ArgumentNullException>(() => Port.Fail(0));
    Check.Equal("rope|No rope.\nParameter name: rope", missing.ParamName + "|" + missing.Message);
    Check.True(missing.InnerException is FormatException);
    var aground = Check.Throws<AgroundException>(() => Port.Fail(1));
    Check.True(aground.Depth == 2 && aground.Message == "Aground at 2." && aground is InvalidOperationException);
    Check.Equal("chart.png", Check.Throws<FileNotFoundException>(() => Port.Fail(2)).FileName);
    Check.Equal("foreign", Check.Throws<Exception>(() => Port.Fail(3)).Message);
    Check.Equal("Cannot access a disposed object.", Check.Throws<ObjectDisposedException>(() => Port.Fail(4)).Message);
  }

  public static void HotErrorsAreCaughtByType() {
    var mutiny = new MutinyException(new OverflowException("Too much."));
    Check.Equal("argument crew Crossings+MutinyException Too much.", Port.Catch(() => throw mutiny));
    Check.Equal("aground 5", Port.Catch(() => throw new AgroundException(5)));
    Check.Equal("aground 9 9", Port.Catch(() => throw new WreckException()) + " " + new WreckException().Depth);
    Check.Equal("aground 2", Port.Catch(() => Port.Fail(1)));
    Check.True(Check.Throws<MutinyException>(() => Port.Pass(() => throw mutiny)) == mutiny);
    var aground = new AgroundException(1);
    Check.True(Check.Throws<AgroundException>(() => Port.Pass(() => throw aground)) == aground);
  }

  class Barrel : Stream {
    readonly List<byte> _bytes = new List<byte>();
    public override bool CanRead => true;
    public override bool CanWrite => true;
    public override bool CanSeek => true;
    public override long Length => _bytes.Count;
    public override long Position { get; set; }
    public override void Write(byte[] buffer, int offset, int count) => _bytes.AddRange(buffer.Skip(offset).Take(count));
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();
    public override void Flush() {}

    public override int Read(byte[] buffer, int offset, int count) {
      if (Position == Length) return 0;
      buffer[offset] = _bytes[(int)Position++];
      return 1;
    }
  }

  public static void StreamsGoBothWays() {
    Stream hosts = Port.Open("anchor");
    Check.True(hosts.ReadByte() == 'a' && hosts.Length == 6 && hosts.Seek(-4, SeekOrigin.End) == 2 && !hosts.CanWrite);
    var own = new Barrel();
    Check.Equal("hor", Port.Pour(hosts, own));
    Check.True(own.Length == 4 && Port.Echo(own) == own && Port.Echo(hosts) == hosts);
    Check.Throws<ArgumentException>(() => hosts.Read(new byte[2], 1, 2));
    hosts.Dispose();
    Check.Throws<ObjectDisposedException>(() => hosts.ReadByte());
  }
}

/// What the tests in C++ call.
static class Calls {
  static float Steer(Boat boat, int rounds) {
    var ray = new Ray(Boat.kNorth, new Vector3(1, 0, 0));
    var matrix = new Matrix { m01 = 1 };
    for (int i = 0; i < rounds; i++) {
      matrix = -matrix;
      boat.position = boat.Move(ray.At(matrix.m10));
      boat.position.y++;
    }
    return boat.position.x;
  }

  static Papers _papers;
  static void Launch(int count) {
    for (int i = 0; i < count; i++) _papers = new Boat("").Lend();
  }
  static void Forget() => _papers = null;
  static Buoy anchored;
  static void Anchor() => Port.buoy = anchored = new Buoy();

  static int[] Count(int to) => Enumerable.Range(0, to).ToArray();
  static string[] Name(int to) => _names = Count(to).Select(number => number.ToString()).ToArray();
  static string[] _names;
  static string Names() => string.Join(" ", _names);

  static ref float HeightOf(Boat boat) => ref boat.position.y;
  static float OutliveOwners() {
    ref float height = ref HeightOf(new Boat(""));
    for (int i = 0; i < 500; i++) {
      HeightOf(new Boat("")) = height++;
      if (i % 100 == 0) GC.Collect();
    }
    return height;
  }

  static void Listen() => Port.listener = number => Console.Write(number);
  static Task<int> Never() => new TaskCompletionSource<int>().Task;
  static async Task<string> Relay(Task<int> number) => "got " + await number;
  static int _steps;
  static int Steps() => _steps;
  static async void Walk() {
    for (;; await Task.Yield()) _steps++;
  }
  static int _ticks;
  static Task<int> Ticks() => Task.Run(() => _ticks);
  static void Tick() => Task.Delay(1000).ContinueWith(_ => {
    _ticks++;
    Tick();
  });
  static int Blocks() {
    Func<Task<int>> later = async () => {
      await Task.Yield();
      await Task.Delay(1);
      return 3;
    };
    return later().Result;
  }
  static Task Sleep(CancellationToken token) => Task.Delay(-1, token);

  static void Deeper() => throw new KeyNotFoundException("No such pier.");
  static void Dock() {
    Deeper();
    Console.Write("docked");
  }

  /// Runs on another thread than `Anchor`.
  static void Tow() {
    Buoy buoy = anchored;
    buoy.Mark("x", new Vector3(0, 1, 0), () => Console.Write(buoy.number));
    buoy.number = 5;
    buoy.Mark("y", new Vector3(), null);
    buoy.Mark("z", new Vector3(), () => Console.Write(buoy.marks + buoy.number));
    buoy.Sink();
    buoy.number = 6;
    Action[] refused = {
      () => buoy.Count(new[] { 1 }),
      () => buoy.Count(new[] { 2 }),
      () => Console.Write(buoy.number),
      () => new Buoy(),
      () => ((Buoy)null).Sink(),
    };
    foreach (Action call in refused) {
      try {
        call();
      } catch (Exception error) {
        Console.Write(error.GetType().Name[0]);
      }
    }
  }

  static string Complain() => Store.Complain();
  static void RunAground() {
    Port.Fail(1);
    Console.Write("afloat");
  }

  static string Hail(IMoored moored) => moored.Hail("ahoy") + " " + Port.Negate(1);
}
