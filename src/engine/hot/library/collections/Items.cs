using System.Reflection;

namespace System.Collections {
  /// What a collection of any kind holds, and how another one gets that in place of its own items. Keys and values of
  /// a dictionary take turns. A stack begins at its bottom, but an untyped one at its top, as in older files.
  static class Items {
    public static object[] Of(object collection) {
      var items = new Generic.List<object>();
      if (collection is IDictionary pairs) {
        foreach (DictionaryEntry entry in pairs) items.AddRange(new[] { entry.Key, entry.Value });
      } else {
        foreach (object item in (IEnumerable)collection) items.Add(item);
        if (!(collection is IList || collection is Stack) && AdderOf(collection.GetType())?.Name == "Push")
          items.Reverse();
      }
      return items.ToArray();
    }

    public static void Fill(object collection, object[] items) {
      if (collection is IDictionary pairs) {
        pairs.Clear();
        for (int i = 0; i < items.Length; i += 2) pairs.Add(items[i], items[i + 1]);
      } else if (collection is IList list) {
        list.Clear();
        foreach (object item in items) list.Add(item);
      } else if (collection is BitArray bits) {
        bits.Length = items.Length;
        for (int i = 0; i < items.Length; i++) bits[i] = (bool)items[i];
      } else {
        if (collection is Stack) Array.Reverse(items);
        collection.GetType().GetMethod("Clear", Type.NoTypes)?.Invoke(collection, null);
        MethodInfo add = AdderOf(collection.GetType());
        foreach (object item in items) add.Invoke(collection, new[] { item });
      }
    }

    public static bool CanFill(Type type) => typeof(IDictionary).IsAssignableFrom(type) ||
        typeof(IList).IsAssignableFrom(type) || AdderOf(type) != null;

    static MethodInfo AdderOf(Type type) {
      Type sequence = Array.Find(type.GetInterfaces(), each => each.Name == "IEnumerable`1");
      Type[] item = sequence?.GetGenericArguments() ?? new[] { typeof(object) };
      return type.GetMethod("Add", item) ?? type.GetMethod("Enqueue", item) ?? type.GetMethod("Push", item) ??
             type.GetMethod("AddLast", item);
    }
  }
}
