namespace System.Security.Principal {
  public interface IIdentity {
    string Name { get; }
    string AuthenticationType { get; }
    bool IsAuthenticated { get; }
  }

  /// Who a thread works for. The library asks nobody for his rights.
  public interface IPrincipal {
    IIdentity Identity { get; }
    bool IsInRole(string role);
  }

  public class GenericIdentity : IIdentity {
    public GenericIdentity(string name) : this(name, "") {}
    public GenericIdentity(string name, string type) {
      Name = Argument.NotNull(name, nameof(name));
      AuthenticationType = Argument.NotNull(type, nameof(type));
    }

    public virtual string Name { get; }
    public virtual string AuthenticationType { get; }
    public virtual bool IsAuthenticated => Name != "";
  }

  public class GenericPrincipal : IPrincipal {
    internal static readonly GenericPrincipal Nobody = new GenericPrincipal(new GenericIdentity(""), null);

    readonly string[] _roles;

    public GenericPrincipal(IIdentity identity, string[] roles) {
      Identity = Argument.NotNull(identity, nameof(identity));
      _roles = (string[])roles?.Clone() ?? new string[0];
    }

    public virtual IIdentity Identity { get; }
    public virtual bool IsInRole(string role) =>
        Array.Exists(_roles, own => string.Equals(own, role, StringComparison.OrdinalIgnoreCase));
  }
}
