using System.Collections.Generic;
using System.IO;

namespace System.Reflection {
  /// A domain has three: the guest's, the class library and the host. Only the first lists its types.
  public sealed class Assembly : ICustomAttributeProvider {
    static readonly Assembly[] All =
        { new Assembly(Origin.Library), new Assembly(Origin.Host), new Assembly(Origin.Guest) };
    /// JSON that names types can be read elsewhere by this.
    const string Library = "mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";

    readonly Origin _origin;

    Assembly(Origin origin) { _origin = origin; }

    public static Assembly GetExecutingAssembly() => Of(Origin.Guest);
    public static Assembly GetCallingAssembly() => Of(Origin.Guest);
    public static Assembly GetEntryAssembly() => Of(Origin.Guest);
    public static Assembly GetAssembly(Type type) => Argument.NotNull(type, "type").Assembly;

    public string FullName => _origin == Origin.Guest ? GuestName() : _origin == Origin.Host ? "host" : Library;
    public AssemblyName GetName() =>
        _origin == Origin.Guest ? new AssemblyName(FullName) { Version = new Version(GuestVersion()) }
                                : new AssemblyName(FullName);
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

    /// The class library when nothing of this name is there, since it stands for all of the system's assemblies.
    public static Assembly Load(string assemblyString) {
      string name = new AssemblyName(Argument.NotNull(assemblyString, nameof(assemblyString))).Name;
      return Array.Find(All, assembly => assembly.GetName().Name == name) ??
          (name == "System" || name.StartsWith("System.")
              ? Of(Origin.Library) : throw new FileNotFoundException("Could not load assembly '" + name + "'.", name));
    }

    /// Null when there is none.
    public static Assembly LoadWithPartialName(string partialName) {
      try {
        return Load(partialName);
      } catch (FileNotFoundException) {
        return null;
      }
    }

    /// The files that were embedded when the assembly was compiled.
    public string[] GetManifestResourceNames() => _origin != Origin.Guest ? new string[0]
        : ResourceNames().Split(new[] { '\0' }, StringSplitOptions.RemoveEmptyEntries);
    public Stream GetManifestResourceStream(Type type, string name) =>
        GetManifestResourceStream(type?.Namespace == null ? name : type.Namespace + "." + name);

    /// Null when there is no such file.
    public Stream GetManifestResourceStream(string name) {
      int index = Array.IndexOf(GetManifestResourceNames(), Argument.NotNull(name, nameof(name)));
      return index < 0 ? null : new MemoryStream(ResourceBytes(index), false);
    }

    public object[] GetCustomAttributes(bool inherit) => GetCustomAttributes(typeof(object), inherit);
    public bool IsDefined(Type attributeType, bool inherit) => GetCustomAttributes(attributeType, inherit).Length != 0;
    public object[] GetCustomAttributes(Type attributeType, bool inherit) {
      // They are read as if they stood on a type of the assembly.
      Type[] types = GetTypes();
      var declared = new Declaration { Attributes = types.Length == 0 ? 0 : GuestAttributes() };
      return AttributeReader.Read(types.Length == 0 ? typeof(object) : types[0], declared, attributeType);
    }

    public object CreateInstance(string typeName) =>
        GetType(typeName) is Type type ? Activator.CreateInstance(type) : null;

    public override string ToString() => FullName;
    public static bool operator ==(Assembly left, Assembly right) => (object)left == (object)right;
    public static bool operator !=(Assembly left, Assembly right) => (object)left != (object)right;

    internal static Assembly Of(Origin origin) => All[(int)origin];
    internal static extern Type[] GuestTypes();
    static extern string GuestName();
    static extern string GuestVersion();
    static extern long GuestAttributes();
    static extern string ResourceNames();  // each is followed by a NUL
    static extern byte[] ResourceBytes(int index);
  }

  /// "zoo, Version=1.2.0.0, Culture=neutral, PublicKeyToken=null"
  public sealed class AssemblyName {
    string _token = "";  // with the comma before it

    public AssemblyName() {}

    public AssemblyName(string assemblyName) {
      string[] parts = Argument.NotNull(assemblyName, nameof(assemblyName)).Split(',');
      Name = parts[0].Trim();
      for (int i = 1; i < parts.Length; i++) {
        string part = parts[i].Trim(), value = part.Substring(part.IndexOf('=') + 1);
        if (part.StartsWith("Version=")) Version = new Version(value);
        else if (part.StartsWith("Culture=")) CultureName = value == "neutral" ? "" : value;
        else _token += ", " + part;
      }
    }

    public string Name { get; set; }
    public Version Version { get; set; }
    /// Null when it isn't known, and empty when the assembly is for all cultures.
    public string CultureName { get; set; }
    public Globalization.CultureInfo CultureInfo {
      get => CultureName == null ? null : Globalization.CultureInfo.GetCultureInfo(CultureName);
      set => CultureName = value?.Name;
    }

    public string FullName => Name + (Version == null ? "" : ", Version=" + Version) +
        (CultureName == null ? "" : ", Culture=" + (CultureName == "" ? "neutral" : CultureName)) + _token;
    public override string ToString() => FullName;
  }

  /// Nobody gets one: it is here to be asked for.
  public abstract class Module {
    internal Module() {}

    public static bool operator ==(Module left, Module right) => (object)left == (object)right;
    public static bool operator !=(Module left, Module right) => (object)left != (object)right;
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
    public bool IsFullyTrusted => true;
    public bool IsHomogenous => true;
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
