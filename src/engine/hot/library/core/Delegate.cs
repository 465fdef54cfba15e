namespace System {
  public abstract class Delegate {
    // The interpreter knows these as `DelegateObject`.
    internal object _target;
    internal IntPtr _method;
    internal Delegate[] _list;
    IntPtr _entry;

    internal Delegate() {}
  }

  public abstract class MulticastDelegate : Delegate {
    internal MulticastDelegate() {}
  }

  public interface IAsyncResult {}
}
