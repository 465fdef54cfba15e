using System.Reflection;
using System.Runtime.CompilerServices;

namespace System {
  public abstract class Delegate : ICloneable {
    // The interpreter knows these as `DelegateObject`.
    internal object _target;
    internal long _method;
    internal Delegate[] _list;
    internal long _entry;

    internal Delegate() {}

    public object Target => _target;
    /// Null for a method that the library or the host keeps to itself.
    public MethodInfo Method => MethodBase.FromHandle(_method) as MethodInfo;
    public Delegate[] GetInvocationList() => _list == null ? new[] { this } : (Delegate[])_list.Clone();
    public object Clone() => MemberwiseClone();
    public object DynamicInvoke(params object[] args) => GetType().GetMethod("Invoke").Invoke(this, args);

    public static Delegate Combine(Delegate a, Delegate b) {
      if ((object)a == null || (object)b == null) return a ?? b;
      RequireAlike(a, b);
      var list = new Delegate[a.Count + b.Count];
      for (int i = 0; i < list.Length; i++) list[i] = i < a.Count ? a.At(i) : b.At(i - a.Count);
      return Of(list);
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
      int start = source.Count - value.Count;
      while (start >= 0 && !source.Has(value, start)) start--;
      if (start < 0) return source;
      var list = new Delegate[source.Count - value.Count];
      for (int i = 0; i < list.Length; i++) list[i] = source.At(i < start ? i : i + value.Count);
      return Of(list);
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
        obj is Delegate other && other.GetType() == GetType() && other.Count == Count && Has(other, 0);
    public override int GetHashCode() =>
        RuntimeHelpers.GetHashCode(_target) ^ (int)(_method * 0x1E3779B97F4A7C15 >> 33);
    public static bool operator ==(Delegate d1, Delegate d2) => Equals(d1, d2);
    public static bool operator !=(Delegate d1, Delegate d2) => !Equals(d1, d2);

    int Count => _list == null ? 1 : _list.Length;
    Delegate At(int index) => _list == null ? this : _list[index];

    bool Has(Delegate run, int start) {
      for (int i = 0; i < run.Count; i++) {
        Delegate a = At(start + i), b = run.At(i);
        if (a._target != b._target || a._method != b._method) return false;
      }
      return true;
    }

    static Delegate Of(Delegate[] list) {
      if (list.Length < 2) return list.Length == 0 ? null : list[0];
      var all = (Delegate)list[list.Length - 1].MemberwiseClone();
      all._list = list;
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
