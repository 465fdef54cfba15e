using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.Serialization;

namespace System.Collections.Generic {
  public class KeyNotFoundException : SystemException {
    public KeyNotFoundException() : base("The given key was not present in the dictionary.") {}
    public KeyNotFoundException(string message) : base(message) {}
    public KeyNotFoundException(string message, Exception inner) : base(message, inner) {}
    protected KeyNotFoundException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }
}

namespace System.Collections {
  /// The errors that the collections share. They are made out of line, so that what throws them stays small.
  static class Misuse {
    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception Null(string name) => new ArgumentNullException(name);

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception Index(string name = "index") => new ArgumentOutOfRangeException(
        name, "Index was out of range. Must be non-negative and less than the size of the collection.");

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception Invalid(string message) => new InvalidOperationException(message);

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception Modified() => Invalid("Collection was modified; enumeration operation may not execute.");

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception NoKey(object key) =>
        new KeyNotFoundException("The given key '" + key + "' was not present in the dictionary.");

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static Exception SameKey(object key) =>
        new ArgumentException("An item with the same key has already been added. Key: " + key);

    public static Exception ReadOnly() => new NotSupportedException("Collection is read-only.");
    public static Exception FixedSize() => new NotSupportedException("Collection was of a fixed size.");
  }

  /// The checks of arguments that the collections share.
  static class Demand {
    public static K Key<K>(K key) => key != null ? key : throw Misuse.Null("key");

    public static void Index(int index, int length) {
      if ((uint)index >= (uint)length) throw Misuse.Index();
    }

    public static void Range(int index, int count, int length) {
      if ((index | count) < 0 || count > length - index) RefuseRange(index, count);
    }

    /// For searches, which have an error of their own.
    public static void Searchable(int startIndex, int count, int length) {
      if ((uint)startIndex > (uint)length) throw Misuse.Index("startIndex");
      if ((uint)count > (uint)(length - startIndex)) throw Misuse.Index("count");
    }

    /// The same for `count` items that end at `startIndex`.
    public static void SearchableBackwards(int startIndex, int count, int length) {
      if (length == 0 && count == 0) return;
      if ((uint)startIndex >= (uint)length) throw Misuse.Index("startIndex");
      if ((uint)count > (uint)startIndex + 1) throw Misuse.Index("count");
    }

    public static void Room(Array array, int index, int count) {
      if (Argument.NotNull(array, "array").Length - Argument.NotNegative(index, "arrayIndex") >= count) return;
      throw new ArgumentException("Destination array is not long enough to copy all the items in the collection. " +
                                  "Check array index and length.");
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void RefuseRange(int index, int count) {
      Argument.NotNegative(index, "index");
      Argument.NotNegative(count, "count");
      throw new ArgumentException("Offset and length were out of bounds for the array or count is greater than the " +
                                  "number of elements from index to the end of the source collection.");
    }
  }
}
