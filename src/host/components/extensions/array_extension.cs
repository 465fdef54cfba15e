using System;
using System.Collections.Generic;
using System.Linq;
using Random = Engine.Random;

namespace App.Main {

public static class ArrayExtension {
  /// <summary>Different elements in a random order, none of which is equal to an excluded one. When there are fewer than
  /// <c>count</c>, the array is shorter.</summary>
  public static T[] GetRandomArray<T>(this IList<T> list, int count, IEnumerable<T> exclude = null) {
    List<T> left = Except(list, exclude);
    var chosen = new List<T>();
    while (chosen.Count < count && left.Count > 0) {
      T next = left.GetRandom();
      chosen.Add(next);
      left.RemoveAll(each => Equals(each, next));
    }
    return chosen.ToArray();
  }
  /// <summary>One of the elements that are equal to no excluded one, or <c>default</c> when there is none.</summary>
  public static T GetRandom<T>(this IList<T> array, IEnumerable<T> exclude) => Except(array, exclude).GetRandom();

  /// <summary>Brings the elements into a random order.</summary>
  public static void Shuffle<T>(this IList<T> list) {
    for (int n = list.Count; n > 1; n--) list.Swap(n - 1, Random.Range(0, n));
  }

  /// <summary>A part of the array as a new one. Without a length it goes to the end.</summary>
  public static T[] SubArray<T>(this T[] array, int startIndex, int length = -1) =>
      ListExtension.Part(array, startIndex, length).ToArray();

  /// <summary>The texts of all elements, with a separator between them. A missing element counts as empty.</summary>
  public static string ToString<T>(this T[] array, string separator = " ") => string.Join(separator, array);
  public static bool IsNullOrEmpty(this Array array) => array == null || array.Length == 0;

  static List<T> Except<T>(IList<T> list, IEnumerable<T> exclude) {
    if (list == null) return new List<T>();
    var excluded = new HashSet<T>(exclude ?? Enumerable.Empty<T>());
    return list.Where(each => !excluded.Contains(each)).ToList();
  }
}

}
