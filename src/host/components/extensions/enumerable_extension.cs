using System;
using System.Collections.Generic;

namespace App.Main {

public static class IEnumerableExtension {
  /// <summary>Calls <c>action</c> for each element, and returns the sequence.</summary>
  public static IEnumerable<T> ForEach<T>(this IEnumerable<T> selfArray, Action<T> action) {
    if (action == null) throw new ArgumentException();
    foreach (T element in selfArray) action(element);
    return selfArray;
  }
  public static T[] ForEach<T>(this T[] selfArray, Action<T> action) {
    Array.ForEach(selfArray, action);
    return selfArray;
  }
  /// <summary>The same with the index, which comes first here. Elements that are added meanwhile get their turn,
  /// too.</summary>
  public static void ForEach<T>(this IList<T> list, Action<int, T> action) {
    for (int i = 0; i < list.Count; i++) action(i, list[i]);
  }
  public static void ForEach<TKey, TValue>(this IDictionary<TKey, TValue> dict, Action<TKey, TValue> action) {
    foreach (KeyValuePair<TKey, TValue> entry in dict) action(entry.Key, entry.Value);
  }

  /// <summary>Calls <c>action</c> for each element, from the last to the first, so that it may remove them.</summary>
  public static IList<T> ForEachReverse<T>(this IList<T> selfList, Action<T> action) {
    if (action == null) throw new ArgumentException();
    return selfList.ForEachReverse((element, index) => action(element));
  }
  /// <summary>The same with the index, which comes last here.</summary>
  public static IList<T> ForEachReverse<T>(this IList<T> selfList, Action<T, int> action) {
    if (action == null) throw new ArgumentException();
    for (int i = selfList.Count - 1; i >= 0; i--) action(selfList[i], i);
    return selfList;
  }

  /// <summary>Adds all entries of another dictionary. Keys that are there already keep their value, unless
  /// <c>isOverride</c> is true.</summary>
  public static void AddRange<TKey, TValue>(this IDictionary<TKey, TValue> dict, IDictionary<TKey, TValue> addInDict,
                                            bool isOverride = false) {
    foreach (KeyValuePair<TKey, TValue> entry in addInDict)
      if (isOverride || !dict.ContainsKey(entry.Key)) dict[entry.Key] = entry.Value;
  }
}

}
