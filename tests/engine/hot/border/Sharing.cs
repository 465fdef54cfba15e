using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Harbour;
using Vector3 = Engine.Vector3;

/// What hot code and the host of sharing_fixture.h both hold. Each public method is a test.
static class Sharing {
  public static void AnArrayOfNumbersIsOneOnBothSides() {
    var store = new Store();
    store.counts[0] = 7;
    Check.Equal(12, store.Sum());
    int[] counts = store.counts;
    store.Double();
    Check.Items("14, 4, 6", counts);
    Check.True(counts == store.counts && counts == Port.Echo(counts));

    var own = new[] { 5, 6, 4 };
    store.counts = own;
    own[1] = 10;
    Array.Sort(own);
    store.Double();
    Check.Items("8, 10, 20", own);
    store.flags[1] = true;
    Check.Items("True, True", store.flags);
    store.counts = null;
    Check.True(store.counts == null);
  }

  static void Swap(ref string a, ref string b) => (a, b) = (b, a);

  public static void SoIsAnArrayOfAnythingElse() {
    var store = new Store();
    string[] names = store.names;
    names[0] = "rum";
    Check.Equal("rum,salt", store.Names());
    store.Rename(1, "rope");
    Check.Equal("rope", names[1]);
    Swap(ref names[0], ref names[1]);
    Check.Equal("rope,rum", store.Names());
    Check.True(names == store.names);

    var own = new[] { "x", "y" };
    store.names = own;
    own[1] = "z";
    Check.Equal("x,z", store.Names());
    store.Rename(0, null);
    Check.True(own[0] == null);

    var buoy = new Buoy();
    store.buoys[1] = buoy;
    Check.Equal(1, store.Buoys());
    buoy.Sink();
    Check.Equal(0, store.Buoys());
  }

  static void Write<T>(T[] items, T first, T second) {
    items[0] = first;
    items[1] = second;
  }

  static void WriteAcrossCall(Store store, ref string first, ref string second) {
    first = "salt";
    Check.Equal("salt,salt", store.Names());
    second = "tea";
  }

  /// Each makes salt and tea of tea and salt.
  static readonly Dictionary<string, Action<Store, string[]>> waysToWrite =
      new Dictionary<string, Action<Store, string[]>> {
        { "a store", (store, names) => {
          names[0] = "salt";
          names[1] = "tea";
        } },
        { "a generic store", (store, names) => Write(names, "salt", "tea") },
        { "a store into an array of a base", (store, names) => Write<object>(names, "salt", "tea") },
        { "ref", (store, names) => Swap(ref names[0], ref names[1]) },
        { "ref across a call", (store, names) => WriteAcrossCall(store, ref names[0], ref names[1]) },
        { "a span", (store, names) => new[] { "salt", "tea" }.AsSpan().CopyTo(names) },
        { "Copy", (store, names) => Array.Copy(new[] { "salt", "tea" }, names, 2) },
        { "Sort", (store, names) => Array.Sort(names) },
        { "Reverse", (store, names) => Array.Reverse(names) },
        { "SetValue", (store, names) => {
          names.SetValue("salt", 0);
          names.SetValue("tea", 1);
        } },
        { "Exchange", (store, names) => names[1] = Interlocked.Exchange(ref names[0], names[1]) },
        { "a thread", (store, names) => {
          var thread = new Thread(() => Write(names, "salt", "tea"));
          thread.Start();
          thread.Join();
        } },
        { "the host", (store, names) => {
          store.Rename(0, "salt");
          store.Rename(1, "tea");
        } },
        { "the host around a call", (store, names) => store.RenameAround(() => {
          Check.Items("salt, salt", names);
          names[0] = "oil";
          names[0] = "salt";
        }) },
        { "a thread of the host", (store, names) => store.RenameOnAnotherThread() },
      };

  public static void NoWriteIntoAnArrayIsLost() {
    foreach (var way in waysToWrite) {
      foreach (string[] own in new[] { null, new[] { "tea", "salt" } }) {
        var store = new Store();
        if (own != null) store.names = own;
        string[] names = store.names;
        for (int i = 0; i < 2; i++) {  // once more after a change has crossed
          Check.Equal("tea,salt", store.Names());
          way.Value(store, names);
          Check.Equal(way.Key + ": salt,tea salt,tea",
                      way.Key + ": " + string.Join(",", names) + " " + store.Names());
          Write(names, "tea", "salt");
        }
      }
    }
  }

  static void RenameFirst(Store store) => store.names[0] = "rum";
  static int Overwrite(int frames) => frames == 0 ? 0 : frames + Overwrite(frames - 1);

  public static void WhatHotCodeWroteIntoAnArrayOutlivesIt() {
    var store = new Store();
    RenameFirst(store);
    Overwrite(50);
    GC.Collect();
    Check.Equal("rum,salt", store.Names());
  }

  public static void OfAResultOnlyWhatTheHostKeepsIsShared() {
    var store = new Store();
    var table = store.Table();
    table[0][0] = "tar";
    table[1][0] = "rum";
    Check.Equal("tar rum,salt", table[0][0] + " " + store.Names());
    Check.True(table[1] == store.names && table[2] == store.names);
  }

  public static void ArraysOfArraysAreSharedAtEveryLevel() {
    var store = new Store();
    var rows = new float[2][];
    store.Measure(rows);
    rows[1][2] = 4;
    Check.Equal(4f, store.At(1, 2));
    rows[0] = new[] { 8f };
    rows[0][0]++;
    Check.Equal(9f, store.At(0, 0));
    store.rows[0][0]++;
    Check.Equal(10f, rows[0][0]);
  }

  public static void WhatTheHostKeepsAsAnyValueStaysTheSame() {
    var store = new Store();
    var list = new List<int> { 1 };
    store.Keep(list);
    list.Add(2);
    Check.Equal("[1,2]", store.Kept());
    store.AddToKept(3);
    Check.Items("1, 2, 3", list);
    Check.True(store.anything == list);

    var rows = new List<List<string>> { new List<string>() };
    store.anything = rows;
    rows[0].Add("a");
    Check.Equal("[[a]]", store.Kept());
    Check.Items("1, 2, 3", list);
    list.Add(4);
    Check.Items("1, 2, 3, 4", list);

    var table = new Dictionary<string, object> { { "list", list } };
    store.anything = table;
    table["names"] = new[] { "b" };
    list.RemoveAt(0);
    ((string[])table["names"])[0] = "c";
    Check.Equal("{list:[2,3,4],names:[c]}", store.Kept());
    store.anything = null;
    store.Keep(new List<int>());
    Check.True(table.Count == 2 && table["list"] == list);
    table["more"] = 1;
    Check.Items("list, names, more", table.Keys);
  }

  static void Lend(Store store, List<int> list) {
    store.Keep(list);
    list.Add(2);
    store.Forget();
  }

  public static void AListComesHomeWhenTheHostLetsGo() {
    var store = new Store();
    var list = new List<int> { 1 };
    Lend(store, list);
    // What is left of old frames may keep something for a while.
    for (int i = 0; i < 5 && !store.IsForgotten(); i++) {
      store.Keep(null);
      GC.Collect();
    }
    Check.True(store.IsForgotten());
    list.Add(3);
    Check.Items("1, 2, 3", list);
  }

  public static void KeysOfHotCodeKeepTheirOwnOrder() {
    var store = new Store();
    var table = new Dictionary<string, int>(StringComparer.OrdinalIgnoreCase) { { "Tea", 1 } };
    store.anything = table;
    Check.True(table["TEA"] == 1 && store.anything == table);
  }

  public static void ADestroyedObjectEqualsNull() {
    Buoy buoy = new Buoy(), other = new Buoy();
    Check.True(buoy && buoy != null && buoy != other && !(buoy == null));
    buoy.Sink();
    Check.True(!buoy && buoy == null && null == buoy && buoy != other && !(buoy != null));
    if (buoy) throw new Exception();
    other.Sink();
    Check.True(buoy == other);
    Check.Throws<NullReferenceException>(() => buoy.number++);
  }

  public static void ReferencesArePassedByReference() {
    Check.True(Store.Find("Gull", out Boat boat, out Vector3 place) && boat.name == "Gull" && place.z == 3);
    Check.True(!Store.Find("Tern", out boat, out place) && boat == null && place.z == 0);
    Buoy buoy = null;
    int[] numbers = null;
    Store.Renew(ref buoy, ref numbers);
    Check.Equal("3 9", buoy.number + " " + numbers.Sum());
  }

  static int _heard;
  static void Hear(int count) => _heard += count;

  public static void ListenersOfBothSidesComeAndGo() {
    var store = new Store();
    Store.heard = _heard = 0;
    store.counted += Hear;
    store.Join();
    store.Count(1);
    store.counted -= Hear;
    store.Count(10);
    store.counted += Hear;
    store.Leave();
    store.Count(100);
    Check.Equal("101 11", _heard + " " + Store.heard);
    store.counted -= Hear;
    Check.True(store.counted == null);
  }
}
