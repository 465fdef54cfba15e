namespace System.Collections {
  /// What the generic collections need to serve the interfaces that deal in objects.
  static class Untyped {
    public static bool Is<T>(object value) => value is T || (value == null && default(T) == null);

    public static T As<T>(object value, string name = "value") {
      if (Is<T>(value)) return (T)value;
      if (value == null) throw Misuse.Null(name);
      throw new ArgumentException("The value \"" + value + "\" is not of type \"" + typeof(T) +
                                  "\" and cannot be used in this generic collection.", name);
    }

    public static void CopyTo(ICollection items, Array array, int index) {
      Demand.Room(array, index, items.Count);
      foreach (object item in items) array.SetValue(item, index++);
    }
  }
}
