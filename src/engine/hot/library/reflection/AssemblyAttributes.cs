namespace System.Reflection {
  // What an assembly says of itself.

  public sealed class AssemblyTitleAttribute : Attribute {
    public AssemblyTitleAttribute(string title) { Title = title; }
    public string Title { get; }
  }

  public sealed class AssemblyDescriptionAttribute : Attribute {
    public AssemblyDescriptionAttribute(string description) { Description = description; }
    public string Description { get; }
  }

  public sealed class AssemblyCompanyAttribute : Attribute {
    public AssemblyCompanyAttribute(string company) { Company = company; }
    public string Company { get; }
  }

  public sealed class AssemblyProductAttribute : Attribute {
    public AssemblyProductAttribute(string product) { Product = product; }
    public string Product { get; }
  }

  public sealed class AssemblyCopyrightAttribute : Attribute {
    public AssemblyCopyrightAttribute(string copyright) { Copyright = copyright; }
    public string Copyright { get; }
  }

  public sealed class AssemblyTrademarkAttribute : Attribute {
    public AssemblyTrademarkAttribute(string trademark) { Trademark = trademark; }
    public string Trademark { get; }
  }

  public sealed class AssemblyConfigurationAttribute : Attribute {
    public AssemblyConfigurationAttribute(string configuration) { Configuration = configuration; }
    public string Configuration { get; }
  }

  public sealed class AssemblyInformationalVersionAttribute : Attribute {
    public AssemblyInformationalVersionAttribute(string informationalVersion) {
      InformationalVersion = informationalVersion;
    }
    public string InformationalVersion { get; }
  }

  public sealed class AssemblyFileVersionAttribute : Attribute {
    public AssemblyFileVersionAttribute(string version) { Version = version; }
    public string Version { get; }
  }
}
