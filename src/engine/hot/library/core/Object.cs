using System.Runtime.CompilerServices;

namespace System {
  public class Object {
    public Object() {}
    ~Object() {}  // for destructors to call; none ever runs

    public virtual bool Equals(object obj) => this == obj;
    public virtual int GetHashCode() => RuntimeHelpers.GetHashCode(this);
    public virtual string ToString() => GetType().ToString();

    public static bool Equals(object objA, object objB) =>
        objA == objB || (objA != null && objB != null && objA.Equals(objB));
    public static bool ReferenceEquals(object objA, object objB) => objA == objB;

    public extern Type GetType();
    protected extern object MemberwiseClone();
  }

  /// Libraries derive from it what might be used from other domains. Here nothing is.
  public abstract class MarshalByRefObject {
    public object GetLifetimeService() => null;
    public virtual object InitializeLifetimeService() => null;
  }

  public abstract class ValueType {
    public extern override bool Equals(object obj);
    public extern override int GetHashCode();
    public override string ToString() => TextOfHost() ?? GetType().ToString();

    extern string TextOfHost();  // of a struct of the host, such as "(1, 2.5, 3)"; null for others
  }

  public sealed class DBNull {
    public static readonly DBNull Value = new DBNull();

    DBNull() {}

    public override string ToString() => "";
  }

  public struct Void {}
}
