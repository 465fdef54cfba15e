namespace System.Collections.Generic {
  /// What sets do with other sequences. Where a method takes `alike`, that holds the other's items in a set of its own
  /// which compares as `set` does.
  static class SetAlgebra {
    public static void Union<T>(ISet<T> set, IEnumerable<T> other) {
      foreach (T item in Argument.NotNull(other, "other")) set.Add(item);
    }

    public static void Except<T>(ISet<T> set, IEnumerable<T> other) {
      if (other == set) set.Clear();
      foreach (T item in Argument.NotNull(other, "other")) set.Remove(item);
    }

    public static void SymmetricExcept<T>(ISet<T> set, ISet<T> alike) {
      if (alike == set) set.Clear();
      foreach (T item in alike) {
        if (!set.Remove(item)) set.Add(item);
      }
    }

    public static bool ContainsAll<T>(ISet<T> set, IEnumerable<T> other) {
      foreach (T item in Argument.NotNull(other, "other")) {
        if (!set.Contains(item)) return false;
      }
      return true;
    }

    public static bool ContainsAny<T>(ISet<T> set, IEnumerable<T> other) {
      foreach (T item in Argument.NotNull(other, "other")) {
        if (set.Contains(item)) return true;
      }
      return false;
    }

    public static bool ContainsMore<T>(ISet<T> set, ISet<T> alike) =>
        set.Count > alike.Count && ContainsAll(set, alike);
    public static bool AreEqual<T>(ISet<T> set, ISet<T> alike) => set.Count == alike.Count && ContainsAll(set, alike);
  }
}
