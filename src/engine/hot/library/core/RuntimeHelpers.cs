namespace System {
  public struct RuntimeTypeHandle { internal IntPtr _class; }
  public struct RuntimeFieldHandle { internal IntPtr _field; }
  public struct RuntimeMethodHandle { internal IntPtr _method; }
}

namespace System.Runtime.CompilerServices {
  public static class RuntimeHelpers {
    /// The same for one object all its life, whatever its class overrides.
    public static extern int GetHashCode(object o);
    public static extern void InitializeArray(Array array, RuntimeFieldHandle fldHandle);
  }
}
