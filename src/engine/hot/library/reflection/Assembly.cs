using System.Collections.Generic;

namespace System.Reflection {
  /// A domain has three: the guest's, the class library and the host. Only the first lists its types.
  public sealed class Assembly {
    static readonly Assembly[] All =
        { new Assembly(Origin.Library), new Assembly(Origin.Host), new Assembly(Origin.Guest) };
    readonly Origin _origin;

    Assembly(Origin origin) { _origin = origin; }

    public static Assembly GetExecutingAssembly() => Of(Origin.Guest);
    public static Assembly GetCallingAssembly() => Of(Origin.Guest);
    public static Assembly GetEntryAssembly() => Of(Origin.Guest);
    public static Assembly GetAssembly(Type type) => Argument.NotNull(type, "type").Assembly;

    public string FullName => _origin == Origin.Guest ? GuestName() : _origin == Origin.Host ? "host" : "library";
    public AssemblyName GetName() => new AssemblyName(FullName);
    public Type[] GetTypes() => _origin == Origin.Guest ? GuestTypes() : Type.NoTypes;
    public Type[] GetExportedTypes() => Array.FindAll(GetTypes(), type => type.IsVisible);
    public IEnumerable<Type> ExportedTypes => GetExportedTypes();
    public IEnumerable<TypeInfo> DefinedTypes => TypeInfo.Of(GetTypes());
    public bool IsDynamic => false;
    public Type GetType(string name) => GetType(name, false);
    public Type GetType(string name, bool throwOnError) => GetType(name, throwOnError, false);

    public Type GetType(string name, bool throwOnError, bool ignoreCase) {
      Type type = Type.GetType(name, false, ignoreCase);
      if (type?.Assembly == this) return type;
      return throwOnError ? throw new TypeLoadException("Could not load type '" + name + "'.") : (Type)null;
    }

    public object CreateInstance(string typeName) =>
        GetType(typeName) is Type type ? Activator.CreateInstance(type) : null;

    public override string ToString() => FullName;
    public static bool operator ==(Assembly left, Assembly right) => (object)left == (object)right;
    public static bool operator !=(Assembly left, Assembly right) => (object)left != (object)right;

    internal static Assembly Of(Origin origin) => All[(int)origin];
    internal static extern Type[] GuestTypes();
    static extern string GuestName();
  }

  public sealed class AssemblyName {
    public AssemblyName(string assemblyName) { Name = assemblyName; }

    public string Name { get; set; }
    public string FullName => Name;
    public override string ToString() => Name;
  }
}

namespace System {
  using Reflection;

  public delegate void UnhandledExceptionEventHandler(object sender, UnhandledExceptionEventArgs e);

  public class UnhandledExceptionEventArgs : EventArgs {
    public UnhandledExceptionEventArgs(object exception, bool isTerminating) {
      ExceptionObject = exception;
      IsTerminating = isTerminating;
    }

    public object ExceptionObject { get; }
    public bool IsTerminating { get; }
  }

  public sealed class AppDomain {
    AppDomain() {}

    public static AppDomain CurrentDomain { get; } = new AppDomain();
    public string FriendlyName => Assembly.GetEntryAssembly().FullName;
    public Assembly[] GetAssemblies() =>
        new[] { Assembly.Of(Origin.Library), Assembly.Of(Origin.Host), Assembly.Of(Origin.Guest) };

    /// Raised before the host reports the error. A game goes on afterwards, a program of its own ends.
    public event UnhandledExceptionEventHandler UnhandledException;

    // The interpreter calls this. The error of a listener is dropped, since the first one matters more.
    static void Tell(Exception error) {
      try {
        CurrentDomain.UnhandledException?.Invoke(
            CurrentDomain, new UnhandledExceptionEventArgs(error, Threading.Kernel.IsConsoleProgram()));
      } catch (Exception) {}
    }
  }
}
