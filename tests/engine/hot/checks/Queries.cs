using System;
using System.Collections.Generic;
using System.Linq;

static class Queries {
  static readonly string[] Words = { "pear", "fig", "plum", "apple", "kiwi", "fig" };

  static IEnumerable<T> Stream<T>(T[] items) {
    foreach (T item in items) yield return item;
  }

  public static void AnswerAlikeForArraysListsAndIterators() {
    int[] digits = { 3, 1, 4, 1, 5 };
    foreach (IEnumerable<int> n in new[] { digits, new List<int>(digits), Stream(digits) }) {
      Check.Items("6, 8, 10", n.Where(x => x > 1).Select(x => x * 2));
      Check.Items("0, 1, 8", n.Select((x, i) => x * i).Where((x, i) => i < 3));
      Check.Items("4, 1", n.Skip(2).Take(2));
      Check.Items("3, 1, 1, 5", n.SkipLast(3).Concat(n.TakeLast(2)));
      Check.Items("3, 1, 4, 1, 5", n.TakeWhile(x => x < 4).Concat(n.SkipWhile(x => x < 4)));
      Check.Items("0, 5, 4, 1, 3, 9", n.Distinct().Reverse().Prepend(0).Append(9));
      Check.Items("3, 1, 4, 5, 2", n.Union(new[] { 2, 1 }));
      Check.Items("1, 5", n.Intersect(new[] { 5, 1 }));
      Check.Items("1, 4", n.Except(new[] { 5, 3 }));
      Check.Items("3a, 1b", n.Zip("ab", (x, letter) => "" + x + letter));
      Check.Items("4a, 4b, 5a, 5b", from x in n where x > 3 from letter in "ab" select "" + x + letter);
      Check.Items("3, 5, 4, 1, 0, 0, 4, 5, 2, 14, 1, 5, 60", new[] {
        n.First(), n.Last(), n.First(x => x > 3), n.Last(x => x < 3), n.FirstOrDefault(x => x > 5),
        n.ElementAtOrDefault(5), n.ElementAt(2), n.Count(), n.Count(x => x == 1), n.Sum(), n.Min(), n.Max(),
        n.Aggregate((x, y) => x * y),
      });
      Check.True(n.Any() && n.Contains(4) && !n.All(x => x > 1) && !n.SequenceEqual(n.Take(4)));
    }
  }

  public static void SayWhatIsWrong() {
    int[] none = {}, two = { 1, 2 };
    foreach (var wrong in new (string message, Action query)[] {
               ("no elements", () => none.First()), ("no elements", () => none.Max()),
               ("no elements", () => none.Average()), ("no matching element", () => two.Last(x => x > 2)),
               ("more than one element", () => two.SingleOrDefault()),
               ("more than one matching element", () => two.Single(x => x > 0)) }) {
      Check.Equal("Sequence contains " + wrong.message, Check.Throws<InvalidOperationException>(wrong.query).Message);
    }
    Check.Equal("source", Check.Throws<ArgumentNullException>(() => ((int[])null).Select(x => x)).ParamName);
    Check.Throws<OverflowException>(() => new[] { int.MaxValue, 1 }.Sum());
    Check.Throws<InvalidCastException>(() => two.Cast<long>().ToList());
    Check.Throws<ArgumentException>(() => Words.ToDictionary(word => word));
  }

  public static void TakeNoMoreThanTheyNeedAndCleanUp() {
    var log = new List<string>();
    IEnumerable<int> query = Logged(log).Where(x => x % 2 == 1).Take(2);
    Check.Items("", log);
    Check.Items("1, 3", query);
    Check.Equal(1, query.First());
    Check.Items("0, 1, 2, 3, end, 0, 1, end", log);
  }

  static IEnumerable<int> Logged(List<string> log) {
    try {
      for (int i = 0;; i++) {
        log.Add("" + i);
        yield return i;
      }
    } finally {
      log.Add("end");
    }
  }

  public static void AppendInALoopWithoutGoingDeep() {
    IEnumerable<int> all = Enumerable.Empty<int>();
    for (int i = 1; i <= 20000; i++) all = all.Append(i);
    Check.Equal(200010000, all.Sum());
  }

  public static void OrderStably() {
    Check.Items("apple, pear, plum, kiwi, fig, fig", Words.OrderByDescending(word => word.Length));
    IOrderedEnumerable<string> byLength = Words.OrderBy(word => word.Length);
    Check.Items("fig, fig, plum, pear, kiwi, apple",
                byLength.ThenByDescending(word => word[0]).ThenBy(word => -word[1]));
    Check.Items("fig, fig, pear, plum, kiwi, apple", byLength);
    Check.Items("2, -1, NaN, NaN", new[] { double.NaN, -1, double.NaN, 2 }.OrderByDescending(x => x));
    IEnumerable<int> all = Enumerable.Range(0, 300);
    Check.True(all.OrderBy(n => "" + n % 3).SequenceEqual(all.OrderBy(n => n % 3)));
    Check.True(all.OrderBy(n => n % 3).SequenceEqual(all.Select(n => n % 100 * 3 + n / 100)));
  }

  public static void GroupAndJoinInTheOrderOfAppearance() {
    Check.Items("4:3, 3:2, 5:1", Words.GroupBy(word => word.Length, (length, all) => length + ":" + all.Count()));
    ILookup<string, char> lookup = Words.ToLookup(word => word.Length == 4 ? null : word, word => word[0]);
    Check.Items("p, p, k", lookup[null]);
    Check.Items("", lookup["none"]);
    int?[] lengths = { 5, null, 3, 9 };
    Check.Items("apple, fig, fig", from n in lengths join word in Words on n equals word.Length select word);
    Check.Items("1, 0, 1, 1", from n in lengths join m in lengths on n equals m into all select all.Count());
    Check.Items("a", new object[] { 1, null, "a" }.OfType<string>());
  }

  public static void ReckonInEveryKindOfNumber() {
    Check.Equal(20L, Enumerable.Range(1, 5).AsParallel().Where(n => n % 2 == 0).Sum(n => (long)n * n));
    Check.Equal(2.5, new[] { 2, 3 }.Average());
    Check.Equal(2147483647.0, new[] { int.MaxValue, int.MaxValue }.Average());
    Check.Equal(16777218f, new[] { 16777216f, 1, 1 }.Sum());
    Check.Equal(0.15m, new[] { 0.1m, 0.2m }.Average());
    Check.Equal(23L, Words.Sum(word => (long)word.Length));
    Check.Equal(3.0, new int?[] { 2, null, 4 }.Average());
    Check.Equal(2, new int?[] { null, 4, 2 }.Min());
    Check.Equal(null, new double?[] { null }.Max());
    Check.Equal(0, new int?[0].Sum());
    Check.True(double.IsNaN(new[] { 1, double.NaN }.Min()) && new[] { double.NaN, 1 }.Max() == 1);
    Check.True(Words.Max() == "plum" && new string[0].Min() == null);
  }
}
