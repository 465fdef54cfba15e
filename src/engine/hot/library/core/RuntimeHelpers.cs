namespace System {
  public struct RuntimeTypeHandle { internal long _class; }
  public struct RuntimeFieldHandle { internal long _field; }
  public struct RuntimeMethodHandle { internal long _method; }
}

namespace System.Runtime.CompilerServices {
  public static class RuntimeHelpers {
    /// The same for one object all its life, whatever its class overrides.
    public static extern int GetHashCode(object o);
    public static extern void InitializeArray(Array array, RuntimeFieldHandle fldHandle);
    public static extern void RunClassConstructor(RuntimeTypeHandle type);
    public static new bool Equals(object o1, object o2) => o1 == o2 || (o1 is ValueType && o1.Equals(o2));

    public static T[] GetSubArray<T>(T[] array, Range range) {
      (int start, int length) = range.GetOffsetAndLength(array.Length);
      var part = new T[length];
      Array.Copy(array, start, part, 0, length);
      return part;
    }
  }
}
