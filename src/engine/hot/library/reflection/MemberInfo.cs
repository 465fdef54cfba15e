namespace System.Reflection {
  [Flags]
  public enum BindingFlags {
    Default = 0, IgnoreCase = 1, DeclaredOnly = 2, Instance = 4, Static = 8, Public = 16, NonPublic = 32,
    FlattenHierarchy = 64, InvokeMethod = 256, CreateInstance = 512, GetField = 1024, SetField = 2048,
    GetProperty = 4096, SetProperty = 8192,
  }

  [Flags]
  public enum MemberTypes {
    Constructor = 1, Event = 2, Field = 4, Method = 8, Property = 16, TypeInfo = 32, Custom = 64, NestedType = 128,
    All = 191,
  }

  [Flags]
  public enum CallingConventions { Standard = 1, VarArgs, Any, HasThis = 32, ExplicitThis = 64 }

  [Flags]
  public enum TypeAttributes {
    NotPublic, Public, NestedPublic, NestedPrivate, NestedFamily, NestedAssembly, NestedFamANDAssem, NestedFamORAssem,
    VisibilityMask = 7, Class = 0, Interface = 32, ClassSemanticsMask = 32, Abstract = 128, Sealed = 256,
    SpecialName = 1024, Serializable = 8192, BeforeFieldInit = 1048576,
  }

  // In the first three bits each of these has how far the member can be reached.
  [Flags]
  public enum FieldAttributes {
    PrivateScope, Private, FamANDAssem, Assembly, Family, FamORAssem, Public, FieldAccessMask, Static = 16,
    InitOnly = 32, Literal = 64, NotSerialized = 128, SpecialName = 512, HasDefault = 32768,
  }

  [Flags]
  public enum MethodAttributes {
    PrivateScope, Private, FamANDAssem, Assembly, Family, FamORAssem, Public, MemberAccessMask, Static = 16, Final = 32,
    Virtual = 64, HideBySig = 128, NewSlot = 256, VtableLayoutMask = 256, Abstract = 1024, SpecialName = 2048,
  }

  [Flags]
  public enum PropertyAttributes { None = 0, SpecialName = 512, HasDefault = 4096 }
  [Flags]
  public enum EventAttributes { None = 0, SpecialName = 512 }
  [Flags]
  public enum ParameterAttributes { None = 0, In = 1, Out = 2, Lcid = 4, Retval = 8, Optional = 16, HasDefault = 4096 }

  [Flags]
  public enum GenericParameterAttributes {
    None, Covariant, Contravariant, VarianceMask, ReferenceTypeConstraint, NotNullableValueTypeConstraint = 8,
    DefaultConstructorConstraint = 16, SpecialConstraintMask = 28,
  }

  /// There is just the standard way of choosing among overloads, so both are only ever null.
  public abstract class Binder { internal Binder() {} }
  public struct ParameterModifier {}

  public delegate bool TypeFilter(Type m, object filterCriteria);

  public interface ICustomAttributeProvider {
    object[] GetCustomAttributes(bool inherit);
    object[] GetCustomAttributes(Type attributeType, bool inherit);
    bool IsDefined(Type attributeType, bool inherit);
  }

  /// There is one object for each member, through whichever class it is found.
  public abstract class MemberInfo : ICustomAttributeProvider {
    internal MemberInfo() {}

    public abstract string Name { get; }
    public abstract MemberTypes MemberType { get; }
    public abstract Type DeclaringType { get; }
    public Type ReflectedType => DeclaringType;

    public object[] GetCustomAttributes(bool inherit) => AttributeReader.Read(this, typeof(object), inherit);
    public object[] GetCustomAttributes(Type attributeType, bool inherit) =>
        AttributeReader.Read(this, attributeType, inherit);
    public bool IsDefined(Type attributeType, bool inherit) => AttributeReader.Has(this, attributeType, inherit);

    public static bool operator ==(MemberInfo left, MemberInfo right) => Equals(left, right);
    public static bool operator !=(MemberInfo left, MemberInfo right) => !Equals(left, right);

    internal abstract Declaration Declared { get; }
    /// What it inherits attributes from: the base class, or the member that it overrides.
    internal virtual MemberInfo Predecessor => null;
    /// Whether a member of a base class isn't listed beside this one.
    internal virtual bool Hides(MemberInfo inherited) => false;
  }
}
