using System.Reflection;

namespace System {
  // As the interpreter has them.
  enum Form { Class, Interface, Delegate, String, Array, Primitive, Enum, Struct, Nullable, Reference, Void, Open }
  enum Origin { Library, Host, Guest }

  /// There is one object for each type, which the interpreter makes without a constructor.
  public abstract partial class Type : MemberInfo {
    internal static readonly Type[] NoTypes = new Type[0];  // the public one a guest could overwrite
    public static readonly Type[] EmptyTypes = NoTypes;
    public static readonly object Missing = Reflection.Missing.Value;

    /// By `Declaration.Reach`.
    static readonly TypeAttributes[] NestedAccess = {
      TypeAttributes.NestedPrivate, TypeAttributes.NestedFamANDAssem, TypeAttributes.NestedAssembly,
      TypeAttributes.NestedFamily, TypeAttributes.NestedFamORAssem, TypeAttributes.NestedPublic,
    };

    readonly long _class;  // the interpreter knows it by its place
    string _text, _name;
    Type[] _typeArguments;
    TypeCode _code;
    OwnMembers _members;
    internal EnumTable _enumTable;

    internal Type() {}

    public static extern Type GetTypeFromHandle(RuntimeTypeHandle handle);
    public static Type GetType(string typeName) => GetType(typeName, false);
    public static Type GetType(string typeName, bool throwOnError) => GetType(typeName, throwOnError, false);
    public static Type GetType(string typeName, bool throwOnError, bool ignoreCase) =>
        new TypeNameReader(Argument.NotNull(typeName, "typeName"), ignoreCase).ReadWhole() ??
        (throwOnError ? throw new TypeLoadException("Could not load type '" + typeName + "'.") : (Type)null);

    public static Type[] GetTypeArray(object[] args) =>
        Array.ConvertAll(Argument.NotNull(args, "args"), value => Argument.NotNull(value, "args").GetType());

    public static bool operator ==(Type left, Type right) => (object)left == (object)right;
    public static bool operator !=(Type left, Type right) => (object)left != (object)right;
    public bool Equals(Type o) => this == o;
    public new Type GetType() => base.GetType();

    public RuntimeTypeHandle TypeHandle => new RuntimeTypeHandle { _class = _class };
    public Type UnderlyingSystemType => this;
    public Assembly Assembly => HasElementType ? Element.Assembly : Assembly.Of(Origin);
    public override MemberTypes MemberType => IsNested ? MemberTypes.NestedType : MemberTypes.TypeInfo;

    public override string Name => _name ?? (_name = HasElementType ? Element.Name + Brackets : Declared.Name);
    public string AssemblyQualifiedName => FullName == null ? null : FullName + ", " + Assembly.FullName;

    public override string ToString() => _text ?? (_text = HasElementType ? Element + Brackets
        : IsGenericType ? Definition.Text + "[" + string.Join(",", (object[])TypeArguments) + "]" : Text);

    /// Null for what is made of type parameters.
    public virtual string FullName => !IsGenericTypeDefinition && ContainsGenericParameters ? null
        : HasElementType ? Element.FullName + Brackets
        : !IsConstructedGenericType ? Text
        : Definition.Text + "[[" + string.Join(
            "],[", Array.ConvertAll(Arguments, type => type.AssemblyQualifiedName)) + "]]";

    public string Namespace {
      get {
        if (HasElementType || IsNested || IsGenericParameter) return (DeclaringType ?? Element).Namespace;
        string whole = Definition.Text;
        return whole.Length > Name.Length ? whole.Substring(0, whole.Length - Name.Length - 1) : null;
      }
    }

    public override Type DeclaringType => Outer;
    public Type BaseType {
      get {
        Type type = Parent;
        while (type?.IsDefined(typeof(SharedBaseAttribute), false) == true) type = type.Parent;
        return type;
      }
    }
    internal Type Parent => Form != Form.Open ? Base : Declared.Type == 0 ? null : Resolve(Declared.Type);
    public Type[] GetInterfaces() => Array.FindAll(Closed.Interfaces, type => type.IsReachable);
    public Type[] FindInterfaces(TypeFilter filter, object filterCriteria) =>
        Array.FindAll(GetInterfaces(), type => filter(type, filterCriteria));
    public Type GetInterface(string name) => GetInterface(name, false);

    public Type GetInterface(string name, bool ignoreCase) {
      var comparer = ignoreCase ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal;
      return Array.Find(
          GetInterfaces(), type => comparer.Equals(type.Name, name) || comparer.Equals(type.Definition.Text, name));
    }

    public InterfaceMapping GetInterfaceMap(Type interfaceType) {
      if (!Argument.NotNull(interfaceType, nameof(interfaceType)).IsInterface || !interfaceType.IsAssignableFrom(this))
        throw new ArgumentException("Interface not found.", nameof(interfaceType));
      MethodInfo[] declared = interfaceType.GetMethods();
      return new InterfaceMapping {
        TargetType = this,
        InterfaceType = interfaceType,
        InterfaceMethods = declared,
        TargetMethods = Array.ConvertAll(
            declared, method => (MethodInfo)MethodBase.FromHandle(Calls.ImplementationOf(this, method.Handle))),
      };
    }

    public bool IsClass => !IsValueType && !IsInterface;
    public bool IsInterface => Form == Form.Open ? Declared.Is(Declaration.Trait.Interface) : Form == Form.Interface;
    public bool IsValueType => Form == Form.Open ? Parent == typeof(ValueType) || Parent == typeof(Enum)
                                                 : (Form >= Form.Primitive && Form <= Form.Nullable) ||
                                                     Form == Form.Void;
    public bool IsPrimitive => Form == Form.Primitive;
    public bool IsEnum => Form == Form.Enum;
    public bool IsArray => Form == Form.Array;
    public bool IsByRef => Form == Form.Reference;
    public bool IsPointer => false;
    public bool IsAbstract => Declared.Is(Declaration.Trait.Abstract);
    public bool IsSealed => IsArray || Declared.Is(Declaration.Trait.Sealed);
    public bool IsSerializable => IsEnum || IsArray || IsPrimitive || Form == Form.String ||
                                  Declared.Is(Declaration.Trait.Serializable);
    public TypeAttributes Attributes =>
        (IsNested ? NestedAccess[(int)Declared.Access] : IsPublic ? TypeAttributes.Public : 0) |
        (IsInterface ? TypeAttributes.Interface : 0) | (IsAbstract ? TypeAttributes.Abstract : 0) |
        (IsSealed ? TypeAttributes.Sealed : 0) | (IsSerializable ? TypeAttributes.Serializable : 0);
    public bool IsNested => Outer != null;
    public bool IsPublic =>
        HasElementType ? Element.IsPublic : !IsNested && Declared.Access == Declaration.Reach.Public;
    public bool IsNotPublic => !IsNested && !IsPublic;
    public bool IsNestedPublic => IsNested && Declared.Access == Declaration.Reach.Public;
    public bool IsNestedPrivate => IsNested && Declared.Access == Declaration.Reach.Private;
    public bool IsNestedFamily => IsNested && Declared.Access == Declaration.Reach.Protected;
    public bool IsNestedAssembly => IsNested && Declared.Access == Declaration.Reach.Internal;
    public bool IsNestedFamORAssem => IsNested && Declared.Access == Declaration.Reach.ProtectedOrInternal;
    public bool IsNestedFamANDAssem => IsNested && Declared.Access == Declaration.Reach.ProtectedAndInternal;
    public bool IsVisible => HasElementType ? Element.IsVisible : IsPublic || (IsNestedPublic && Outer.IsVisible);

    public bool IsAssignableFrom(Type c) =>
        c != null && (c == this || (!IsGenericParameter && Accepts(c.Closed)));
    public bool IsInstanceOfType(object o) => o != null && Accepts(o.GetType());

    public bool IsSubclassOf(Type c) {
      Argument.NotNull(c, "c");
      for (Type type = Parent; type != null; type = type.Parent) {
        if (type == c) return true;
      }
      return c == typeof(object) && this != c;
    }

    public bool HasElementType => IsArray || IsByRef;
    public Type GetElementType() => HasElementType ? Element : null;
    public int GetArrayRank() =>
        !IsArray ? throw new ArgumentException("Must be an array type.") : Rank == 0 ? 1 : Rank;
    public Type MakeArrayType() => ArrayOf(0);
    public Type MakeArrayType(int rank) => rank > 0 ? ArrayOf(rank) : throw new IndexOutOfRangeException();
    public extern Type MakeByRefType();

    public bool IsGenericType => TypeArguments.Length != 0;
    public bool IsGenericTypeDefinition => Form == Form.Open;
    public bool IsConstructedGenericType => IsGenericType && !IsGenericTypeDefinition;
    public bool IsGenericParameter => Definition == typeof(TypeParameter);
    public virtual int GenericParameterPosition => throw NoParameter();
    public virtual GenericParameterAttributes GenericParameterAttributes => throw NoParameter();
    public virtual MethodBase DeclaringMethod => throw NoParameter();
    public Type[] GenericTypeArguments => Arguments;
    public Type[] GetGenericArguments() => (Type[])TypeArguments.Clone();
    public bool ContainsGenericParameters => HasElementType ? Element.ContainsGenericParameters
        : IsGenericParameter || Array.Exists(TypeArguments, type => type.ContainsGenericParameters);

    static Exception NoParameter() => new InvalidOperationException(
        "Method may only be called on a Type for which Type.IsGenericParameter is true.");

    public Type GetGenericTypeDefinition() =>
        IsGenericType
            ? Definition : throw new InvalidOperationException("This operation is only valid on generic types.");

    public Type MakeGenericType(params Type[] typeArguments) {
      if (!IsGenericTypeDefinition) throw new InvalidOperationException(this + " is not a GenericTypeDefinition.");
      return Instance(CheckedArguments(typeArguments, TypeArguments.Length));
    }

    public Type GetEnumUnderlyingType() => Enum.GetUnderlyingType(this);
    public string[] GetEnumNames() => Enum.GetNames(this);
    public Array GetEnumValues() => Enum.GetValues(this);
    public string GetEnumName(object value) => Enum.GetName(this, value);
    public bool IsEnumDefined(object value) => Enum.IsDefined(this, value);

    public static TypeCode GetTypeCode(Type type) {
      if (type == null) return TypeCode.Empty;
      if (type._code == TypeCode.Empty) type._code = type.IsEnum ? GetTypeCode(type.Element) : type.FindCode();
      return type._code;
    }

    TypeCode FindCode() {
      Type[] coded = {
        typeof(DBNull), typeof(bool), typeof(char), typeof(sbyte), typeof(byte), typeof(short), typeof(ushort),
        typeof(int), typeof(uint), typeof(long), typeof(ulong), typeof(float), typeof(double), typeof(decimal),
        Find("System.DateTime"), null, typeof(string),
      };
      return TypeCode.DBNull + Array.FindIndex(coded, type => type == this);
    }

    internal override Declaration Declared => Declaration.MemberAt(this, Declaration.Table.Self, 0);
    internal override MemberInfo Predecessor => BaseType;
    internal string NameInSignature =>
        IsByRef ? Element.NameInSignature + " ByRef" : IsPrimitive || Form == Form.Void ? Name : ToString();
    internal Type Resolve(long type) => Declaration.Resolve(type, this, TypeArguments, NoTypes);

    /// Stand-ins where it is open.
    internal Type[] TypeArguments => _typeArguments ??
        (_typeArguments = Form == Form.Open ? TypeParameter.AllOf(this, 0, Declared.TypeParameters) : Arguments);

    internal static bool AreSame(Type[] a, Type[] b) {
      if (a.Length != b.Length) return false;
      for (int i = 0; i < a.Length; i++) {
        if (a[i] != b[i]) return false;
      }
      return true;
    }

    /// A copy, which no other thread can change after the check.
    internal static Type[] CheckedArguments(Type[] typeArguments, int count) {
      var copy = new Type[Argument.NotNull(typeArguments, "typeArguments").Length];
      if (copy.Length != count)
        throw new ArgumentException(
            "The number of generic arguments provided doesn't equal the arity of the definition.");
      for (int i = 0; i < count; i++) {
        copy[i] = Argument.NotNull(typeArguments[i], "typeArguments");
        if (copy[i].Form >= Form.Reference)
          throw new ArgumentException("The type '" + copy[i] + "' may not be used as a type argument.");
      }
      return copy;
    }

    /// An open type has its ancestry only with arguments. The stand-ins will do, except for a nullable.
    Type Closed => Form != Form.Open ? this : this == typeof(Nullable<>) ? typeof(int?) : Instance(TypeArguments);
    string Brackets => Text.Substring(Element.Text.Length);

    internal extern string Text { get; }
    internal extern Form Form { get; }
    internal extern Origin Origin { get; }
    internal extern bool IsReachable { get; }
    /// Also the integer of an enumeration, and what a nullable holds.
    internal extern Type Element { get; }
    internal extern bool Accepts(Type other);
    internal static extern Type Find(string fullName);
    extern int Rank { get; }
    extern Type Base { get; }
    extern Type[] Interfaces { get; }
    extern Type[] Arguments { get; }
    extern Type Definition { get; }
    extern Type Outer { get; }
    extern Type Instance(Type[] arguments);
    extern Type ArrayOf(int rank);
  }

  sealed class RuntimeType : TypeInfo {
    RuntimeType() {}
  }

  /// What `typeof` gives for a type that neither the library nor the host has, so that programs can ask whether
  /// something is one of those.
  sealed class MissingType : TypeInfo {
    MissingType() {}

    public override string Name => Text.Substring(Text.LastIndexOf('.') + 1);
  }

  /// The `T` of an open type or method. There is one object for each, which the interpreter makes.
  sealed class TypeParameter : TypeInfo {
    Type _owner;
    long _method;
    int _position, _traits;

    TypeParameter() {}

    public override string Name => Text;
    public override string FullName => null;
    public override string ToString() => Name;
    public override Type DeclaringType => _owner;
    public override MethodBase DeclaringMethod => _method == 0 ? null : _owner.MethodDefinedAs(_method);
    public override int GenericParameterPosition => _position;
    public override GenericParameterAttributes GenericParameterAttributes => (GenericParameterAttributes)_traits;

    /// The type parameters of the method, or those of the type when `method` is 0.
    public static Type[] AllOf(Type owner, long method, int count) {
      Type[] all = count == 0 ? NoTypes : new Type[count];
      for (int i = 0; i < count; i++) {
        var parameter = (TypeParameter)(all[i] = Declaration.TypeParameterAt(owner, method, i, out int traits));
        parameter._owner = owner;
        parameter._method = method;
        parameter._position = i;
        parameter._traits = traits;
      }
      return all;
    }
  }
}
