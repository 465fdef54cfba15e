using System;
using System.Collections;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Collections.Specialized;
using System.IO;
using System.Linq;
using System.Numerics;
using System.Runtime.Serialization;
using System.Runtime.Serialization.Formatters.Binary;
using System.Text;

static class StoredObjects {
  static T Copy<T>(T value, BinaryFormatter formatter = null) {
    var bytes = new MemoryStream();
    formatter = formatter ?? new BinaryFormatter();
    formatter.Serialize(bytes, value);
    bytes.Position = 0;
    return (T)formatter.Deserialize(bytes);
  }

  [Serializable] class Pet { int _age = 3; public int Age => _age; }
  [Serializable] class Cat : Pet {
    public Cat friend;
    public Dictionary<string, DayOfWeek[]> naps = new Dictionary<string, DayOfWeek[]>();
    public double[,] map = {{0.1, 2}, {3, 4}};
    public Queue<DateTime> meals = new Queue<DateTime>();
    [NonSerialized] public string mood = "hungry";
  }

  public static void KeepTheirGraph() {
    var cat = new Cat {friend = new Cat()};
    cat.friend.friend = cat;
    cat.naps["long"] = new[] {DayOfWeek.Sunday, DayOfWeek.Friday};
    cat.meals.Enqueue(new DateTime(2024, 5, 6, 7, 8, 9, DateTimeKind.Utc));
    var bytes = new MemoryStream();
    var formatter = new BinaryFormatter();
    formatter.Serialize(bytes, cat);
    formatter.Serialize(bytes, "the next");
    bytes.Position = 0;
    var copy = (Cat)formatter.Deserialize(bytes);
    Check.Equal("the next", (string)formatter.Deserialize(bytes));
    Check.True(copy != cat && copy.friend.friend == copy && copy.mood == null);
    Check.Items("3, Friday, 0.1, 2024-05-06T07:08:09.0000000Z",
                new object[] {copy.Age, copy.naps["long"][1], copy.map[0, 0], copy.meals.Peek().ToString("o")});
  }

  public static void TheLibrarysValuesComeBackWhole() {
    object[] values = {
      new KeyValuePair<int, string>(1, "a"), new DictionaryEntry("k", 2),
      new DateTimeOffset(2020, 1, 2, 3, 4, 5, TimeSpan.FromHours(6)),
      BigInteger.Pow(7, 50), new Complex(1, -2), new Version(1, 2, 3), Tuple.Create(1, "b", 2.5), (3, "c"),
      new Uri("../x?y", UriKind.Relative), typeof(List<int>), new StringBuilder("text"), new Vector3(1, 2, 3),
      StringComparer.OrdinalIgnoreCase, EqualityComparer<int>.Default, Comparer<string>.Default, null,
    };
    object[] copies = Copy(values);
    for (int i = 0; i < values.Length; i++) Check.Equal(values[i]?.ToString(), copies[i]?.ToString());
    Check.True(copies[12] == values[12] && copies[13] == values[13]);

    var random = new Random(5);
    random.Next();
    Random next = Copy(random);
    Check.Equal(random.Next(), next.Next());
  }

  public static void CollectionsKeepTheirItemsAndComparers() {
    IEnumerable[] all = {
      new BitArray(new[] { true, false, true }), new Queue(new[] { 1, 2 }), new Stack(new[] { 1, 2 }),
      new Stack<int>(new[] { 1, 2 }), new ArrayList { 1, "x" }, new List<int> { 1, 2 }.AsReadOnly(),
      new Collection<int> { 1, 2 }, new LinkedList<int>(new[] { 1, 2 }), new SortedSet<int> { 2, 1 },
      new ReadOnlyDictionary<int, int>(new Dictionary<int, int> { { 1, 2 } }), new SortedList { { 2, 3 }, { 1, 4 } },
    };
    foreach (IEnumerable collection in all)
      Check.Equal(string.Join(" ", collection.Cast<object>()), string.Join(" ", Copy(collection).Cast<object>()));

    StringComparer anyCase = StringComparer.OrdinalIgnoreCase;
    Check.True(Copy(new HashSet<string>(anyCase) { "a" }).Contains("A"));
    Check.True(Copy(new Dictionary<string, int>(anyCase) { { "a", 1 } }).ContainsKey("A"));
    Check.True(Copy(new SortedDictionary<string, int>(anyCase) { { "a", 1 } }).ContainsKey("A"));
    Check.True(Copy(new Hashtable(anyCase) { { "a", 1 } }).ContainsKey("A"));
  }

  [Serializable] class Volumes : Dictionary<string, int> { public Volumes() { this["music"] = 5; } }
  [Serializable] class Cards : Stack<int> { public Cards() { Push(0); } }

  public static void WhatAConstructorPutsInIsReplaced() {
    Check.Equal(7, Copy(new Volumes { ["music"] = 7 })["music"]);
    var cards = new Cards();
    cards.Push(1);
    Check.Items("1, 0", Copy(cards));
  }

  [Serializable] class Node {
    public HashSet<Node> friends = new HashSet<Node>();
    public string name;
    public override bool Equals(object other) => (other as Node)?.name == name;
    public override int GetHashCode() => name.GetHashCode();
  }

  public static void KeysAreFoundThoughTheyReferToTheirSet() {
    var node = new Node { name = "a" };
    node.friends.Add(node);
    Node copy = Copy(node);
    Check.True(copy.friends.Contains(copy));
  }

  [Serializable] class Guarded {
    readonly object _gate = new object();
    public int Gold = 5;
    public bool HasGate => _gate != null;
  }

  public static void LocksAreStored() {
    Guarded copy = Copy(new Guarded());
    Check.True(copy.HasGate && copy.Gold == 5);
  }

  static class FirstVersion {
    [Serializable] public class Save {
      public object Hat = new Told(), Name = "Ann";
      public List<object> Things = new List<object> { 1, new Told(), 2 };
      public Dictionary<string, object> Named = new Dictionary<string, object> { { "a", new Told() }, { "b", 3 } };
      public int Gold = 7;
    }
  }
  static class SecondVersion {
    [Serializable] public class Save {
      public object Hat, Name;
      public List<object> Things;
      public Dictionary<string, object> Named;
      public string Gold;
    }
  }

  /// A `Told` may not be read any more.
  class Update : SerializationBinder {
    public override Type BindToType(string assemblyName, string typeName) =>
        typeName.EndsWith("Told") ? typeof(MemoryStream) : typeName.EndsWith("Save") ? typeof(SecondVersion.Save) : null;
  }

  public static void WhatCannotBeReadCostsOnlyItself() {
    var formatter = new BinaryFormatter { Binder = new Update() };
    var bytes = new MemoryStream();
    formatter.Serialize(bytes, new FirstVersion.Save());
    bytes.Position = 0;
    var save = (SecondVersion.Save)formatter.Deserialize(bytes);
    Check.Items(", Ann, ", new[] { save.Hat, save.Name, save.Gold });
    Check.Items("1, 2", save.Things);
    Check.Items("[b, 3]", save.Named);
    Check.Throws<SerializationException>(() => Copy(new Told(), formatter));
  }

  [Serializable] class Told : ISerializable {
    public int Gold = 1;
    public Told() {}
    protected Told(SerializationInfo info, StreamingContext context) { Gold = info.GetInt32("gold") * 10; }
    public void GetObjectData(SerializationInfo info, StreamingContext context) => info.AddValue("gold", Gold);
  }
  [Serializable] class Richer : Told { public int Silver = 2; }
  [Serializable] class Mishap : InvalidOperationException {
    public int Code = 4;
    public Mishap(string message) : base(message) {}
  }
  [Serializable] class Bag : Dictionary<string, int> {
    public Bag() {}
    protected Bag(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public static void ClassesSayWhatIsStored() {
    Check.Equal(10, Copy(new Told()).Gold);
    Richer richer = Copy(new Richer());
    Check.True(richer.Gold == 10 && richer.Silver == 2);
    Mishap mishap = Copy(new Mishap("oh"));
    Check.True(mishap.Message == "oh" && mishap.Code == 4);
    Check.Equal("p", Copy(new ArgumentException("m", "p")).ParamName);
    Check.Equal(3, Copy(new Bag { { "a", 3 } })["a"]);
  }

  [Serializable] class Season : IObjectReference {
    static readonly Season[] All = { new Season(), new Season { _index = 1 } };
    int _index;
    public static Season Summer => All[1];
    public object GetRealObject(StreamingContext context) => All[_index];
  }
  [Serializable] class Settings : ISerializable {
    public static readonly Settings Only = new Settings();
    public void GetObjectData(SerializationInfo info, StreamingContext context) {
      info.SetType(typeof(Proxy));
      info.AddValue("_isSet", true);
    }
    [Serializable] class Proxy : IObjectReference {
      bool _isSet;
      public object GetRealObject(StreamingContext context) => _isSet ? Only : null;
    }
  }

  public static void SingleObjectsStaySingle() {
    object[] copies = Copy(new object[] { Season.Summer, Settings.Only, Season.Summer });
    Check.True(copies[0] == Season.Summer && copies[1] == Settings.Only && copies[2] == Season.Summer);
  }

  /// Written when only the fields of a class were stored: a `Told`, an untyped stack of 1 and 2, and a bit.
  public static void OlderFilesAreRead() {
    const string old =
        "BA1TeXN0ZW0uT2JqZWN0AQAAAAMAAAAFElN0b3JlZE9iamVjdHMrVG9sZAAAAAABAAAACVRvbGQuR29sZAMMU3lzdGVtLkludDMyATcF" +
        "GFN5c3RlbS5Db2xsZWN0aW9ucy5TdGFjawIAAAADDFN5c3RlbS5JbnQzMgEyAwxTeXN0ZW0uSW50MzIBMQAAAAAFG1N5c3RlbS5Db2xs" +
        "ZWN0aW9ucy5CaXRBcnJheQEAAAADDlN5c3RlbS5Cb29sZWFuBFRydWUAAAAA";
    var all = (object[])new BinaryFormatter().Deserialize(new MemoryStream(Convert.FromBase64String(old)));
    Check.Items("7, 2, True", new[] {((Told)all[0]).Gold, ((Stack)all[1]).Peek(), ((BitArray)all[2])[0]});
  }

  [Serializable] class Called : IDeserializationCallback {
    [NonSerialized] public string calls = "";
    public string stored;
    [OnSerializing] void Before(StreamingContext context) => stored = "by" + context.Context;
    [OnDeserializing] void Reading(StreamingContext context) => calls = "reading ";
    [OnDeserialized] void Read(StreamingContext context) => calls += "read " + stored;
    void IDeserializationCallback.OnDeserialization(object sender) => calls += " all";
  }
  class Renaming : SerializationBinder {
    public override Type BindToType(string assemblyName, string typeName) =>
        typeName.EndsWith("Told") ? typeof(Richer) : null;
  }
  class HalfOf : ISerializationSurrogate {
    public void GetObjectData(object obj, SerializationInfo info, StreamingContext context) =>
        info.AddValue("x", ((Vector2)obj).X / 2);
    public object SetObjectData(object obj, SerializationInfo info, StreamingContext context,
                                ISurrogateSelector selector) => new Vector2(info.GetSingle("x"), 0);
  }

  public static void TheProgramTakesPart() {
    var selector = new SurrogateSelector();
    selector.AddSurrogate(typeof(Vector2), new StreamingContext(StreamingContextStates.All), new HalfOf());
    var formatter = new BinaryFormatter(selector, new StreamingContext(StreamingContextStates.File, "me"));
    formatter.Binder = new Renaming();
    Check.Equal("reading read byme all", Copy(new Called(), formatter).calls);
    Check.True(Copy(new Told(), formatter) is Richer);
    Check.Equal(new Vector2(3, 0), Copy(new Vector2(6, 5), formatter));
  }

  [Serializable] class Squad : ReadOnlyCollection<int> { public Squad(int[] all) : base(all) {} }

  public static void WhatCouldNotBeReadAgainIsRefusedAtOnce() {
    Action nothing = () => {};
    object[] all = {
      new MemoryStream(), nothing, new[] { 1 }.Where(i => i > 0), new Squad(new int[0]), new StringDictionary(),
    };
    foreach (object value in all) Check.Throws<SerializationException>(() => Copy(value));
  }
}
