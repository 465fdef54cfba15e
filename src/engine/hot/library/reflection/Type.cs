namespace System {
  public abstract class Type {
    public static extern Type GetTypeFromHandle(RuntimeTypeHandle handle);

    public static bool operator ==(Type left, Type right) => (object)left == (object)right;
    public static bool operator !=(Type left, Type right) => (object)left != (object)right;
  }
}
