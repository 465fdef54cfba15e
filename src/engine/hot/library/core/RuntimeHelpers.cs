namespace System {
  public struct RuntimeTypeHandle {
    internal long _class;
    public bool Equals(RuntimeTypeHandle handle) => handle._class == _class;
    public static bool operator ==(RuntimeTypeHandle left, object right) => left.Equals(right);
    public static bool operator ==(object left, RuntimeTypeHandle right) => right.Equals(left);
    public static bool operator !=(RuntimeTypeHandle left, object right) => !left.Equals(right);
    public static bool operator !=(object left, RuntimeTypeHandle right) => !right.Equals(left);
  }

  public struct RuntimeFieldHandle {
    internal long _field;
    public bool Equals(RuntimeFieldHandle handle) => handle._field == _field;
    public static bool operator ==(RuntimeFieldHandle left, RuntimeFieldHandle right) => left.Equals(right);
    public static bool operator !=(RuntimeFieldHandle left, RuntimeFieldHandle right) => !left.Equals(right);
  }

  public struct RuntimeMethodHandle {
    internal long _method;
    public bool Equals(RuntimeMethodHandle handle) => handle._method == _method;
    public static bool operator ==(RuntimeMethodHandle left, RuntimeMethodHandle right) => left.Equals(right);
    public static bool operator !=(RuntimeMethodHandle left, RuntimeMethodHandle right) => !left.Equals(right);
  }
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
