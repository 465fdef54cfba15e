namespace System.Runtime.Serialization {
  // With these a class says by what names it is stored. `BinaryFormatter` doesn't look at them; other writers do.

  [AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum, Inherited = false)]
  public sealed class DataContractAttribute : Attribute {
    public string Name { get; set; }
    public string Namespace { get; set; }
    public bool IsReference { get; set; }
    public bool IsNameSetExplicitly => Name != null;
    public bool IsNamespaceSetExplicitly => Namespace != null;
  }

  [AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct, Inherited = false)]
  public sealed class CollectionDataContractAttribute : Attribute {
    public string Name { get; set; }
    public string Namespace { get; set; }
    public string ItemName { get; set; }
    public string KeyName { get; set; }
    public string ValueName { get; set; }
    public bool IsReference { get; set; }
  }

  [AttributeUsage(AttributeTargets.Property | AttributeTargets.Field, Inherited = false)]
  public sealed class DataMemberAttribute : Attribute {
    public string Name { get; set; }
    public int Order { get; set; } = -1;
    public bool IsRequired { get; set; }
    public bool EmitDefaultValue { get; set; } = true;
    public bool IsNameSetExplicitly => Name != null;
  }

  [AttributeUsage(AttributeTargets.Field, Inherited = false)]
  public sealed class EnumMemberAttribute : Attribute {
    public string Value { get; set; }
    public bool IsValueSetExplicitly => Value != null;
  }

  [AttributeUsage(AttributeTargets.Property | AttributeTargets.Field, Inherited = false)]
  public sealed class IgnoreDataMemberAttribute : Attribute {}

  /// Names a type that a member may hold, or a method that gives such types.
  [AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct, AllowMultiple = true)]
  public sealed class KnownTypeAttribute : Attribute {
    public KnownTypeAttribute(Type type) { Type = type; }
    public KnownTypeAttribute(string methodName) { MethodName = methodName; }

    public Type Type { get; }
    public string MethodName { get; }
  }
}
