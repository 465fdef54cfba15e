using System;
using System.Collections.Generic;
using System.Linq;
using Random = Engine.Random;

namespace App.Main {

public static class ListExtension {
  /// <summary>Sorts a short list. <c>compareMethod(a, b)</c> says whether <c>a</c> must come after <c>b</c>. Elements of
  /// the same rank keep their order.</summary>
  public static void Sort<T>(this IList<T> sortArray, Func<T, T, bool> compareMethod) {
    bool swapped = true;
    while (swapped) {
      swapped = false;
      for (int i = 0; i < sortArray.Count - 1; i++) {
        if (!compareMethod(sortArray[i], sortArray[i + 1])) continue;
        sortArray.Swap(i, i + 1);
        swapped = true;
      }
    }
  }

  /// <summary>One of the elements, or <c>default</c> when there is none.</summary>
  public static T GetRandom<T>(this List<T> list) =>
      list == null || list.Count == 0 ? default(T) : list[Random.Range(0, list.Count)];
  /// <summary>The same, and removes the first element that is equal to it.</summary>
  public static T GetRandomRemove<T>(this List<T> list) {
    T chosen = list.GetRandom();
    list?.Remove(chosen);
    return chosen;
  }

  /// <summary>A part of the list as a new one. Without a length it goes to the end.</summary>
  public static List<T> SubArray<T>(this IList<T> list, int startIndex, int length = -1) =>
      Part(list, startIndex, length).ToList();

  public static int GetMax(this IList<int> list) {
    int most = list[0];
    foreach (int each in list) most = Math.Max(most, each);
    return most;
  }
  public static int GetMin(this IList<int> list) {
    int least = list[0];
    foreach (int each in list) least = Math.Min(least, each);
    return least;
  }

  /// <summary>Brings the elements into a random order.</summary>
  public static void OutOfOrder<T>(this IList<T> list) {
    for (int i = 0; i < list.Count; i++) list.Swap(i, Random.Range(0, i + 1));
  }

  /// <summary>A random index. Each one comes as often as its weight says; when all weights are zero, all come equally
  /// often.</summary>
  public static int RandomByWeight(this IList<int> weights) {
    int target = Random.Range(1, weights.Sum() + 1), sum = 0;
    for (int i = 0; i < weights.Count; i++) {
      sum += weights[i];
      if (sum >= target) return i;
    }
    return Random.Range(0, weights.Count);
  }

  internal static IEnumerable<T> Part<T>(IList<T> list, int startIndex, int length) {
    IEnumerable<T> rest = list.Skip(startIndex);
    return length == -1 ? rest : rest.Take(length);
  }
  internal static void Swap<T>(this IList<T> list, int a, int b) {
    T kept = list[a];
    list[a] = list[b];
    list[b] = kept;
  }
}

}
