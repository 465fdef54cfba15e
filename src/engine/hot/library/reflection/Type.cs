namespace System {
  public abstract class Type {
    readonly IntPtr _class;

    internal Type() {}

    public extern override string ToString();
    public static extern Type GetTypeFromHandle(RuntimeTypeHandle handle);

    public static bool operator ==(Type left, Type right) => (object)left == (object)right;
    public static bool operator !=(Type left, Type right) => (object)left != (object)right;
  }

  sealed class RuntimeType : Type {}
}
