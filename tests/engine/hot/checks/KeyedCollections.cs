using System;
using System.Collections;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Collections.Specialized;
using System.Linq;

static class KeyedCollections {
  enum Color : short {}
  struct Packed { public int X, Y, Z; }
  struct Padded { public byte Low; public long High; }
  class Plain {}

  class Numbered : Plain {
    public int Number;
    public override bool Equals(object other) => (other as Numbered)?.Number == Number;
    public override int GetHashCode() => Number % 3;
  }

  const int Keys = 150;
  static uint _seed = 1;
  static int Next(int limit) => (int)((_seed = _seed * 1664525 + 1013904223) >> 8) % limit;

  /// The model is a list of slots, of which the one that was freed last is filled first.
  static void FollowsTheModel<K>(Func<int, K> keyOf, IEqualityComparer<K> comparer = null) {
    var map = new Dictionary<K, int>(comparer);
    var set = new HashSet<K>(comparer);
    var slots = new List<int>();
    var free = new Stack<int>();
    for (int step = 0; step < 1500; step++) {
      int number = Next(Keys), slot = slots.IndexOf(number);
      bool isSound = map.TryGetValue(keyOf(number), out int value) == slot >= 0 && value == (slot >= 0 ? number : 0);
      if (Next(3) == 0) {
        isSound &= map.Remove(keyOf(number)) == slot >= 0 && set.Remove(keyOf(number)) == slot >= 0;
        if (slot >= 0) slots[slot] = -1;
        if (slot >= 0) free.Push(slot);
      } else {
        isSound &= map.TryAdd(keyOf(number), number) == slot < 0 && set.Add(keyOf(number)) == slot < 0;
        if (slot < 0 && free.Count > 0) slots[free.Pop()] = number;
        else if (slot < 0) slots.Add(number);
      }
      if (step % 100 == 0) {
        isSound &= map.Values.SequenceEqual(slots.Where(n => n >= 0)) && set.SequenceEqual(map.Keys, comparer);
      }
      if (!isSound || map.Count != slots.Count - free.Count) throw new Exception(typeof(K) + " at step " + step);
      if (step != 1000) continue;
      slots.Clear();
      free.Clear();
      map.Clear();
      set.Clear();
    }
  }

  public static void HashTablesFollowTheirModelWithEveryKindOfKey() {
    Plain[] plain = Enumerable.Range(0, Keys).Select(n => new Plain()).ToArray();
    FollowsTheModel(n => (byte)n);
    FollowsTheModel(n => (Color)(-n));
    FollowsTheModel(n => n * 65536 - 7);
    FollowsTheModel(n => (long)n << 40);
    FollowsTheModel(n => n == 0 ? double.NaN : n / 4.0);
    FollowsTheModel(n => "key" + n);
    FollowsTheModel(n => (n % 10, n / 10));
    FollowsTheModel(n => (n % 10, "" + n / 10));
    FollowsTheModel(n => Tuple.Create(n % 10, n / 10));
    FollowsTheModel(n => new Packed { Z = n });
    FollowsTheModel(n => new Padded { Low = (byte)(n % 2), High = n / 2 });
    FollowsTheModel(n => (int?)n);
    FollowsTheModel(n => plain[n]);
    FollowsTheModel(n => n % 20 == 0 ? new Numbered { Number = n } : plain[n]);
    FollowsTheModel(n => n % 3 == 0 ? "" + n : n % 3 == 1 ? (object)n : plain[n]);
    FollowsTheModel(n => (Next(2) == 0 ? "KEY" : "key") + n, StringComparer.OrdinalIgnoreCase);
  }

  public static void TreesFollowTheirModel() {
    var set = new SortedSet<int>();
    var map = new SortedDictionary<int, int>(Comparer<int>.Create((x, y) => y - x));
    var list = new SortedList<int, int>();
    var has = new bool[Keys];
    for (int step = 0; step < 3000; step++) {
      int key = Next(Keys);
      bool isAdded = Next(3000) > step;
      Check.Equal(has[key] != isAdded, isAdded ? set.Add(key) : set.Remove(key));
      if (isAdded) map[key] = list[key] = -key;
      else Check.True(map.Remove(key) == has[key] && list.Remove(key) == has[key]);
      has[key] = isAdded;
      if (step % 50 != 0) continue;
      int[] all = Enumerable.Range(0, Keys).Where(n => has[n]).ToArray();
      Check.True(set.SequenceEqual(all) && list.Keys.SequenceEqual(all) && map.Keys.SequenceEqual(set.Reverse()));
      Check.True(set.Count == all.Length && map.All(pair => pair.Value == -pair.Key && list[pair.Key] == pair.Value));
      int[] part = all.Where(n => n >= key && n <= key + 5).ToArray();
      SortedSet<int> view = set.GetViewBetween(key, key + 5);
      Check.True(view.SequenceEqual(part) && view.Min == part.FirstOrDefault() && view.Max == part.LastOrDefault());
    }
  }

  public static void TreesStayShallow() {
    int comparisons = 0;
    var set = new SortedSet<int>(Comparer<int>.Create((x, y) => { comparisons++; return x - y; }));
    for (int i = 0; i < 2000; i++) set.Add(i % 2 == 0 ? i : 5000 - i);
    set.RemoveWhere(n => n % 7 != 0 && n > 500);
    foreach (int n in set) {
      comparisons = 0;
      Check.True(set.Contains(n) && comparisons <= 1.45 * Math.Log(set.Count + 2, 2));
    }
  }

  public static void ViewsChangeTheirSet() {
    var set = new SortedSet<int> { 1, 4, 6, 9 };
    SortedSet<int> view = set.GetViewBetween(3, 7);
    set.Add(5);
    Check.Items("4, 5, 6", view);
    Check.True(!view.Remove(9));
    Check.Throws<ArgumentOutOfRangeException>(() => view.Add(8));
    view.Clear();
    Check.Items("1, 9", set);
  }

  public static void SetsCombine() {
    foreach (Func<ISet<int>> make in new Func<ISet<int>>[] {
               () => new HashSet<int> { 1, 2, 3 }, () => new SortedSet<int> { 1, 2, 3 } }) {
      Func<Action<ISet<int>>, ISet<int>> after = change => { ISet<int> set = make(); change(set); return set; };
      int[] other = { 4, 3, 4, 2 }, same = { 3, 3, 2, 1 };
      Check.Items("1, 2, 3, 4", after(set => set.UnionWith(other)));
      Check.Items("2, 3", after(set => set.IntersectWith(other)));
      Check.Items("1", after(set => set.ExceptWith(other)));
      Check.Items("1, 4", after(set => set.SymmetricExceptWith(other)).OrderBy(n => n));
      Check.Items("", after(set => set.ExceptWith(set)));
      Check.Items("", after(set => set.SymmetricExceptWith(set)));
      Check.Items("True, True, False, False, True, False, True", new[] {
        make().SetEquals(same), make().IsSubsetOf(same), make().IsProperSubsetOf(same), make().IsProperSupersetOf(same),
        make().IsProperSupersetOf(new[] { 1, 1, 1 }), make().IsSupersetOf(other), make().Overlaps(other),
      });
    }
    Check.Equal(2, new HashSet<string> { null, "", null }.Count);
  }

  public static void DictionariesRefuseMisuse() {
    foreach (var map in new IDictionary<string, int>[] {
               new Dictionary<string, int>(), new SortedDictionary<string, int>(), new SortedList<string, int>() }) {
      map.Add("a", 1);
      Check.Equal("The given key 'x' was not present in the dictionary.",
                  Check.Throws<KeyNotFoundException>(() => map["x"]++).Message);
      Check.Throws<ArgumentException>(() => map.Add("a", 2));
      Check.Throws<ArgumentNullException>(() => map.ContainsKey(null));
      Check.Throws<ArgumentNullException>(() => map[null] = 1);
      Check.Throws<InvalidOperationException>(() => { foreach (string key in map.Keys) map[key + "!"] = 0; });
      var untyped = (IDictionary)map;
      Check.True(untyped[5] == null && untyped["a"].Equals(1));
      Check.Throws<ArgumentException>(() => untyped["b"] = "text");
      foreach (DictionaryEntry entry in untyped) Check.Equal(entry.Value, map[(string)entry.Key]);
      IDictionary<string, int> locked = new ReadOnlyDictionary<string, int>(map);
      Check.Items("[a, 1], [a!, 0]", locked);
      Check.Throws<NotSupportedException>(() => locked.Remove("a"));
    }
  }

  class Twin : Dictionary<string, int> {
    public Twin Split() => (Twin)MemberwiseClone();
  }

  public static void TablesThatShareTheirArraysHarmOnlyEachOther() {
    var twins = new[] { new Twin { { "a", 1 } }, null };
    for (int step = 0; step < 5000; step++) {
      if (step % 200 == 0) twins[1] = twins[0].Split();
      Twin twin = twins[Next(2)];
      if (Next(2) == 0) twin["" + Next(12)] = step;
      else if (Next(50) == 0) twin.Clear();
      else twin.Remove("" + Next(12));
    }
  }

  class ByInitial : KeyedCollection<char, string> {
    protected override char GetKeyForItem(string item) => item[0];
  }

  public static void KeyedCollectionsKeepBothOrders() {
    var words = new ByInitial { "apple", "berry", "cherry" };
    words[1] = "date";
    words.Remove('a');
    Check.Throws<ArgumentException>(() => words.Add("cocoa"));
    Check.Items("date, cherry", words);
    Check.True(words['d'] == "date" && !words.Contains('b'));
  }

  public static void SpecializedOnesKeepTheirOrder() {
    IOrderedDictionary ordered = new OrderedDictionary(StringComparer.OrdinalIgnoreCase);
    ordered.Add("a", 1);
    ordered.Insert(0, "b", 2);
    ordered["A"] = 3;
    Check.True((int)ordered[0] == 2 && (int)ordered[1] == 3 && ordered.Count == 2);
    ordered.Remove("B");
    Check.Items("a", ordered.Keys.Cast<string>());

    var query = new NameValueCollection { { "x", "1" }, { null, "2" }, { "X", "3" } };
    Check.Items("1,3, 2", new[] { query["x"], query[null] });
    query.Set("x", "4");
    Check.Items("4|2", new[] { query.Get(0) + "|" + string.Join(" ", query.GetValues(1)) });
    Check.True(query["y"] == null && query.Count == 2 && query.AllKeys[0] == "x");

    var texts = new StringDictionary { { "Key", "v" } };
    Check.True(texts["KEY"] == "v" && texts["other"] == null && texts.ContainsKey("key"));
  }
}
