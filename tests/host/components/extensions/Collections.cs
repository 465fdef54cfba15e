using System;
using System.Collections.Generic;
using System.Linq;
using App.Main;

/// Calls on lists, arrays and dictionaries, with elements of the host, of the game and of C#.
static class Collections {
  struct Card {
    public int rank;
    public string suit;
    public override string ToString() => suit + rank;
  }

  public static void EachElementIsVisited() {
    var heard = new List<string>();
    var list = new List<int> {1, 2, 3};
    list.ForEach((index, element) => {
      heard.Add(index + ":" + element);
      if (index == 0) list.Add(4);
    });
    Check.Items("0:1, 1:2, 2:3, 3:4", heard);

    heard.Clear();
    Check.True(list == list.ForEachReverse(element => list.Remove(element)));
    Check.Equal(0, list.Count);
    new[] {"a", "b"}.ForEachReverse((element, index) => heard.Add(element + index));
    new Dictionary<string, int> {{"x", 1}, {"y", 2}}.ForEach((key, value) => heard.Add(key + value));
    new HashSet<char> {'p', 'q'}.ForEach(each => heard.Add(each + "!")).First();
    new[] {5, 6}.ForEach(each => heard.Add("#" + each));
    Check.Items("b1, a0, x1, y2, p!, q!, #5, #6", heard);

    Check.Throws<ArgumentException>(() => list.ForEachReverse((Action<int>)null));
    Check.Throws<ArgumentException>(() => Enumerable.Range(0, 3).ForEach(null));
    Check.Throws<ArgumentNullException>(() => new int[1].ForEach((Action<int>)null));
  }

  public static void DictionariesAreJoined() {
    var more = new Dictionary<string, int> {{"a", 1}, {"b", 2}};
    var all = new Dictionary<string, int> {{"b", 9}};
    all.AddRange(more);
    Check.Items("b9, a1", all.Select(entry => entry.Key + entry.Value));
    all.AddRange(more, true);
    Check.Equal(2, all["b"]);
  }

  public static void ListsAreSortedAndCut() {
    var cards = new List<Card>();
    foreach (string text in "b3 a1 c2 b1 a3".Split(' ')) cards.Add(new Card {suit = text.Substring(0, 1), rank = text[1] - '0'});
    cards.Sort((a, b) => a.rank > b.rank);
    Check.Items("a1, b1, c2, b3, a3", cards);
    int asked = 0;
    cards.Sort((a, b) => ++asked < 0);
    Check.Equal(4, asked);

    Check.Items("c2, b3, a3", cards.SubArray(2));
    Check.Items("b3", cards.SubArray(3, 1));
    Check.Items("a1", cards.SubArray(-3, 1));
    Check.Items("", cards.SubArray(2, 0).Concat(cards.SubArray(2, -5)).Concat(cards.SubArray(9)));
    int[] numbers = {3, -1, 7};
    Check.Items("-1, 7", numbers.SubArray(1));
    Check.Equal(7, numbers.GetMax());
    Check.Equal(-1, numbers.GetMin());
    Check.Throws<ArgumentOutOfRangeException>(() => new List<int>().GetMax());

    Check.Equal("3;-1;7", numbers.ToString(";"));
    Check.Equal("a  b", ArrayExtension.ToString(new[] {"a", null, "b"}));
    Check.True(new int[0].IsNullOrEmpty() && ((int[])null).IsNullOrEmpty() && !numbers.IsNullOrEmpty());
  }

  public static void ChanceIsFair() {
    var list = new List<int> {0, 1, 2, 3, 4, 5, 6, 7};
    foreach (Action<IList<int>> mix in new Action<IList<int>>[] {ListExtension.OutOfOrder, ArrayExtension.Shuffle}) {
      var firsts = new int[8];
      for (int i = 0; i < 4000; i++) {
        mix(list);
        firsts[list[0]]++;
      }
      Check.Items("0, 1, 2, 3, 4, 5, 6, 7", list.OrderBy(each => each));
      Check.True(firsts.Min() > 380 && firsts.Max() < 620);  // five standard deviations around 500
    }

    int[] weights = {0, 1, 0, 3};
    var found = new int[4];
    for (int i = 0; i < 4000; i++) found[weights.RandomByWeight()]++;
    Check.True(found[0] == 0 && found[2] == 0 && found[1] > 860 && found[1] < 1140);
    var uniform = new HashSet<int>();
    for (int i = 0; i < 100; i++) uniform.Add(new[] {0, 0}.RandomByWeight());
    Check.Equal(2, uniform.Count);
  }

  public static void PicksAvoidWhatIsExcluded() {
    var list = new List<string> {"a", "b", "c", "a"};
    for (int i = 0; i < 20; i++) {
      Check.Equal("c", list.GetRandom(new[] {"a", "b"}));
      string[] picks = list.GetRandomArray(2, new[] {"b"});
      Check.Items("a, c", picks.OrderBy(each => each));
    }
    Check.Equal(null, list.GetRandom(list));
    Check.Equal(3, list.GetRandomArray(9).Length);
    Check.Equal(null, new List<string>().GetRandom());
    Check.Equal(0, ((List<int>)null).GetRandomRemove());
    while (list.Count > 0) Check.True(list.GetRandomRemove() != null);
  }
}
