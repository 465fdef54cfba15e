using System.Collections.Generic;

namespace Brannock {
  public static class DictionaryExtensions {
    /// <summary>The value of that key. A missing one is first set to <c>defaultVal</c>.</summary>
    public static TValue Get<TKey, TValue>(this IDictionary<TKey, TValue> dict, TKey key,
                                           TValue defaultVal = default(TValue)) {
      if (dict.TryGetValue(key, out TValue value)) return value;
      return dict[key] = defaultVal;
    }
    public static void Set<TKey, TValue>(this IDictionary<TKey, TValue> dict, TKey key, TValue val) => dict[key] = val;
  }
}
