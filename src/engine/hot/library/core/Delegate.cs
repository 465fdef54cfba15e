using System.Reflection;
using System.Runtime.CompilerServices;
using System.Threading;

namespace System {
  public abstract class Delegate : ICloneable {
    // The interpreter knows these as `DelegateObject`.
    internal object _target;
    internal long _method;
    internal Delegate[] _list;
    internal long _entry;
    internal int _count;

    internal Delegate() {}

    public object Target => _target;
    /// Null for a method that the library or the host keeps to itself.
    public MethodInfo Method => MethodBase.FromHandle(_method) as MethodInfo;
    public Delegate[] GetInvocationList() => CopyTo(new Delegate[Count], 0);
    public object Clone() => MemberwiseClone();
    public object DynamicInvoke(params object[] args) => GetType().GetMethod("Invoke").Invoke(this, args);

    public static Delegate Combine(Delegate a, Delegate b) {
      if ((object)a == null || (object)b == null) return a ?? b;
      RequireAlike(a, b);
      int count = a.Count + b.Count;
      Delegate[] list = a._list;
      if (!(list?.Length >= count && Interlocked.CompareExchange(ref list[a.Count], b, null) == null))
        list = a.CopyTo(new Delegate[2 * count], 0);
      return Of(b.CopyTo(list, a.Count), count);
    }

    public static Delegate Combine(params Delegate[] delegates) {
      Delegate all = null;
      for (int i = 0; i < delegates?.Length; i++) all = Combine(all, delegates[i]);
      return all;
    }

    /// Takes out the last run of calls that is like `value`.
    public static Delegate Remove(Delegate source, Delegate value) {
      if ((object)source == null || (object)value == null) return source;
      RequireAlike(source, value);
      int start = LastPlaceOf(value, source);
      if (start < 0) return source;
      int count = source.Count - value.Count;
      if (count == 0) return null;
      var list = new Delegate[count];
      Array.Copy(source._list, list, start);
      Array.Copy(source._list, start + value.Count, list, start, count - start);
      return Of(list, count);
    }

    public static Delegate RemoveAll(Delegate source, Delegate value) {
      for (Delegate before = null; (object)before != (object)source; source = Remove(source, value)) before = source;
      return source;
    }

    public static Delegate CreateDelegate(Type type, MethodInfo method) => CreateDelegate(type, null, method, true);
    public static Delegate CreateDelegate(Type type, MethodInfo method, bool throwOnBindFailure) =>
        CreateDelegate(type, null, method, throwOnBindFailure);
    public static Delegate CreateDelegate(Type type, object firstArgument, MethodInfo method) =>
        CreateDelegate(type, firstArgument, method, true);
    public static Delegate CreateDelegate(Type type, object target, string method) =>
        BindByName(type, Argument.NotNull(target, "target").GetType(), target, method, BindingFlags.Instance);
    public static Delegate CreateDelegate(Type type, Type target, string method) =>
        BindByName(type, Argument.NotNull(target, "target"), null, method, BindingFlags.Static);

    public static Delegate CreateDelegate(Type type, object firstArgument, MethodInfo method, bool throwOnBindFailure) {
      if (Argument.NotNull(type, "type").Form != Form.Delegate)
        throw new ArgumentException("Type must derive from Delegate.", "type");
      Delegate made = Calls.Bind(type, Argument.NotNull(method, "method").Handle, firstArgument);
      return (object)made != null || !throwOnBindFailure ? made : throw Unbound();
    }

    public override bool Equals(object obj) =>
        obj is Delegate other && other.GetType() == GetType() && other.Count == Count && LastPlaceOf(other, this) == 0;
    public override int GetHashCode() =>
        RuntimeHelpers.GetHashCode(_target) ^ (int)(_method * 0x1E3779B97F4A7C15 >> 33);
    public static bool operator ==(Delegate d1, Delegate d2) => Equals(d1, d2);
    public static bool operator !=(Delegate d1, Delegate d2) => !Equals(d1, d2);

    int Count => _list == null ? 1 : _count;

    Delegate[] CopyTo(Delegate[] list, int start) {
      if (_list == null) list[start] = this;
      else Array.Copy(_list, 0, list, start, _count);
      return list;
    }

    /// The last place among the calls of `all` at which those of `run` stand in a row, or -1.
    static extern int LastPlaceOf(Delegate run, Delegate all);

    static Delegate Of(Delegate[] list, int count) {
      if (count == 1) return list[0];
      var all = (Delegate)list[count - 1].MemberwiseClone();
      all._list = list;
      all._count = count;
      all._entry = 0;
      return all;
    }

    static void RequireAlike(Delegate a, Delegate b) {
      if (a.GetType() != b.GetType()) throw new ArgumentException("Delegates must be of the same type.");
    }

    static Delegate BindByName(Type type, Type owner, object target, string name, BindingFlags kind) {
      const BindingFlags Any = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.FlattenHierarchy;
      foreach (MethodInfo method in owner.GetMember(name, MemberTypes.Method, Any | kind)) {
        if (!method.IsGenericMethod && CreateDelegate(type, target, method, false) is Delegate made) return made;
      }
      throw Unbound();
    }

    static Exception Unbound() => new ArgumentException(
        "Cannot bind to the target method because its signature is not compatible with that of the delegate type.");
  }

  public abstract class MulticastDelegate : Delegate {
    internal MulticastDelegate() {}

    public static bool operator ==(MulticastDelegate d1, MulticastDelegate d2) => Equals(d1, d2);
    public static bool operator !=(MulticastDelegate d1, MulticastDelegate d2) => !Equals(d1, d2);
  }

  public interface IAsyncResult {
    object AsyncState { get; }
    Threading.WaitHandle AsyncWaitHandle { get; }
    bool CompletedSynchronously { get; }
    bool IsCompleted { get; }
  }
}
