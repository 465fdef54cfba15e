using System.Reflection;

namespace System.Collections {
  /// What a collection of any kind holds, and how that is added to another one. Keys and values of a dictionary take
  /// turns. A stack begins at its bottom, but an untyped one at its top, because that is how older files have it.
  static class Items {
    public static object[] Of(object collection) {
      var items = new Generic.List<object>();
      if (collection is IDictionary pairs) {
        foreach (DictionaryEntry entry in pairs) items.AddRange(new[] { entry.Key, entry.Value });
      } else {
        foreach (object item in (IEnumerable)collection) items.Add(item);
      }
      if (collection.GetType().Name.EndsWith("Stack`1")) items.Reverse();
      return items.ToArray();
    }

    public static void AddTo(object collection, object[] items) {
      if (collection is IDictionary pairs) {
        for (int i = 0; i < items.Length; i += 2) pairs.Add(items[i], items[i + 1]);
      } else if (collection is IList list) {
        foreach (object item in items) list.Add(item);
      } else if (collection is BitArray bits) {
        bits.Length = items.Length;
        for (int i = 0; i < items.Length; i++) bits[i] = (bool)items[i];
      } else {
        if (collection is Stack) Array.Reverse(items);
        MethodInfo add = AdderOf(collection.GetType());
        foreach (object item in items) add.Invoke(collection, new[] { item });
      }
    }

    static MethodInfo AdderOf(Type type) {
      Type sequence = Array.Find(type.GetInterfaces(), each => each.Name == "IEnumerable`1");
      Type[] item = sequence?.GetGenericArguments() ?? new[] { typeof(object) };
      return type.GetMethod("Add", item) ?? type.GetMethod("Enqueue", item) ?? type.GetMethod("Push", item) ??
             type.GetMethod("AddLast", item);
    }
  }
}
