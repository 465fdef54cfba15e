using System.Globalization;

namespace System.Reflection {
  /// Which methods of a class stand for those of an interface, place by place.
  public struct InterfaceMapping {
    public Type TargetType, InterfaceType;
    public MethodInfo[] TargetMethods, InterfaceMethods;
  }

  public abstract class MethodBase : MemberInfo {
    internal readonly Declaration _declared;
    internal readonly Type[] _typeArguments;
    ParameterInfo[] _parameters;
    Type[] _parameterTypes;
    long _handle;

    /// Without type arguments a generic method is open.
    internal MethodBase(Type owner, Declaration declared, Type[] typeArguments) {
      DeclaringType = owner;
      _declared = declared;
      _typeArguments = typeArguments ?? TypeParameter.AllOf(owner, declared.Member, declared.TypeParameters);
    }

    public override string Name => _declared.Name;
    public override Type DeclaringType { get; }
    public bool IsStatic => _declared.Is(Declaration.Trait.Static);
    public bool IsVirtual => _declared.Is(Declaration.Trait.Virtual);
    public bool IsAbstract => _declared.Is(Declaration.Trait.Abstract);
    public bool IsFinal => _declared.Is(Declaration.Trait.Sealed);
    public bool IsSpecialName => _declared.Is(Declaration.Trait.SpecialName);
    public MethodAttributes Attributes =>
        (MethodAttributes)(_declared.Access + 1) | MethodAttributes.HideBySig |
        (IsStatic ? MethodAttributes.Static : 0) | (IsVirtual ? MethodAttributes.Virtual : 0) |
        (IsAbstract ? MethodAttributes.Abstract : 0) | (IsFinal ? MethodAttributes.Final : 0) |
        (_declared.Is(Declaration.Trait.NewSlot) ? MethodAttributes.NewSlot : 0) |
        (IsSpecialName ? MethodAttributes.SpecialName : 0);
    public CallingConventions CallingConvention =>
        IsStatic ? CallingConventions.Standard : CallingConventions.Standard | CallingConventions.HasThis;
    public bool IsConstructor => this is ConstructorInfo && !IsStatic;
    public bool IsPublic => _declared.Access == Declaration.Reach.Public;
    public bool IsFamily => _declared.Access == Declaration.Reach.Protected;
    public bool IsAssembly => _declared.Access == Declaration.Reach.Internal;
    public bool IsPrivate => _declared.Access == Declaration.Reach.Private;
    public bool IsFamilyOrAssembly => _declared.Access == Declaration.Reach.ProtectedOrInternal;
    public bool IsFamilyAndAssembly => _declared.Access == Declaration.Reach.ProtectedAndInternal;
    public bool IsGenericMethod => _typeArguments.Length != 0;
    public bool IsGenericMethodDefinition => IsGenericMethod && _typeArguments[0].IsGenericParameter;
    public bool ContainsGenericParameters =>
        DeclaringType.ContainsGenericParameters || Array.Exists(_typeArguments, type => type.ContainsGenericParameters);

    public RuntimeMethodHandle MethodHandle => new RuntimeMethodHandle { _method = Handle };
    public static MethodBase GetMethodFromHandle(RuntimeMethodHandle handle) =>
        handle._method != 0 ? FromHandle(handle._method) : throw new ArgumentException("The handle is invalid.");
    public static MethodBase GetMethodFromHandle(RuntimeMethodHandle handle, RuntimeTypeHandle declaringType) =>
        GetMethodFromHandle(handle);
    public static MethodBase GetCurrentMethod() => new Diagnostics.StackFrame().GetMethod();

    public Type[] GetGenericArguments() => (Type[])_typeArguments.Clone();
    public ParameterInfo[] GetParameters() => (ParameterInfo[])Parameters.Clone();

    public object Invoke(
        object obj, BindingFlags invokeAttr, Binder binder, object[] parameters, CultureInfo culture) =>
        Invoke(obj, parameters);

    public object Invoke(object obj, object[] parameters) {
      if (this is ConstructorInfo) throw new NotSupportedException("A constructor runs only to make an object.");
      if (!IsStatic && obj == null) throw new TargetException("Non-static method requires a target.");
      if (!IsStatic && !DeclaringType.IsInstanceOfType(obj))
        throw new TargetException("Object does not match target type.");
      return Run(obj, parameters);
    }

    public static bool operator ==(MethodBase left, MethodBase right) => Equals(left, right);
    public static bool operator !=(MethodBase left, MethodBase right) => !Equals(left, right);
    public override int GetHashCode() => Name.GetHashCode();
    public override bool Equals(object obj) =>
        obj is MethodBase other && other._declared.Member == _declared.Member && other.DeclaringType == DeclaringType &&
        Type.AreSame(other._typeArguments, _typeArguments);

    public override string ToString() {
      string arguments = IsGenericMethod ? "[" + Listed(_typeArguments, ",") + "]" : "";
      return Resolve(
          _declared.Type).NameInSignature + " " + Name + arguments + "(" + Listed(ParameterTypes, ", ") + ")";
    }

    internal override Declaration Declared => _declared;
    internal Type Resolve(long type) =>
        Declaration.Resolve(type, DeclaringType, DeclaringType.TypeArguments, _typeArguments);
    internal Type[] ParameterTypes =>
        _parameterTypes ?? (_parameterTypes = Array.ConvertAll(Parameters, parameter => parameter.ParameterType));

    /// A method that uses a missing type is listed like any other, but can't be called.
    internal bool HasKnownTypes {
      get {
        try {
          Resolve(_declared.Type);
          return ParameterTypes != null;
        } catch (TypeLoadException) {
          return false;
        }
      }
    }

    internal long Handle {
      get {
        if (_handle != 0) return _handle;
        if (ContainsGenericParameters) {
          throw new InvalidOperationException("Late bound operations cannot be performed on types or methods for " +
                                              "which ContainsGenericParameters is true.");
        }
        return _handle = Calls.MethodOf(DeclaringType, _declared.Member, _typeArguments);
      }
    }

    /// Null for a method that reflection doesn't show.
    internal static MethodBase FromHandle(long handle) {
      long definition = Calls.PartsOf(handle, out Type owner, out Type[] typeArguments);
      MethodBase method = owner.MethodDefinedAs(definition);
      return typeArguments.Length == 0 ? method : ((MethodInfo)method)?.MakeGenericMethod(typeArguments);
    }

    internal object Run(object target, object[] given) {
      long handle = Handle;
      Type[] types = ParameterTypes;
      if ((given?.Length ?? 0) != types.Length) throw new TargetParameterCountException();
      object[] arguments = types.Length == 0 ? Calls.NoArguments : new object[types.Length];
      for (int i = 0; i < types.Length; i++) arguments[i] = _parameters[i].Passed(given[i]);
      object result;
      try {
        result = this is ConstructorInfo ? Calls.Construct(handle, arguments) : Calls.Call(handle, target, arguments);
      } catch (Exception error) {
        throw new TargetInvocationException(error);
      }
      for (int i = 0; i < types.Length; i++) {
        if (types[i].IsByRef) given[i] = ((Array)arguments[i]).GetValue(0);
      }
      return result;
    }

    ParameterInfo[] Parameters {
      get {
        if (_parameters != null) return _parameters;
        var parameters = new ParameterInfo[_declared.Parameters];
        for (int i = 0; i < parameters.Length; i++) parameters[i] = new ParameterInfo(this, i);
        return _parameters = parameters;
      }
    }

    static string Listed(Type[] types, string separator) =>
        string.Join(separator, Array.ConvertAll(types, type => type.NameInSignature));
  }

  public sealed class MethodInfo : MethodBase {
    internal MethodInfo(Type owner, Declaration declared, Type[] typeArguments = null)
        : base(owner, declared, typeArguments) {}

    public override MemberTypes MemberType => MemberTypes.Method;
    public Type ReturnType => Resolve(_declared.Type);
    public ParameterInfo ReturnParameter => new ParameterInfo(this, -1);
    public ICustomAttributeProvider ReturnTypeCustomAttributes => ReturnParameter;

    public MethodInfo GetBaseDefinition() => ((MethodInfo)Predecessor)?.GetBaseDefinition() ?? this;
    public MethodInfo GetGenericMethodDefinition() =>
        IsGenericMethod
            ? (MethodInfo)DeclaringType.MethodDefinedAs(_declared.Member) : throw new InvalidOperationException();

    public MethodInfo MakeGenericMethod(params Type[] typeArguments) {
      if (!IsGenericMethodDefinition) throw new InvalidOperationException(this + " is not a GenericMethodDefinition.");
      return new MethodInfo(DeclaringType, _declared, Type.CheckedArguments(typeArguments, _typeArguments.Length));
    }

    public Delegate CreateDelegate(Type delegateType) => Delegate.CreateDelegate(delegateType, this);
    public Delegate CreateDelegate(Type delegateType, object target) =>
        Delegate.CreateDelegate(delegateType, target, this);

    public static bool operator ==(MethodInfo left, MethodInfo right) => Equals(left, right);
    public static bool operator !=(MethodInfo left, MethodInfo right) => !Equals(left, right);

    internal override MemberInfo Predecessor {
      get {
        for (Type type = DeclaringType.Parent; type != null; type = type.Parent) {
          MethodBase found = Array.Find(type.Members.Methods, Hides);
          if (found != null) return found;
        }
        return null;
      }
    }

    internal override bool Hides(MemberInfo inherited) =>
        IsVirtual && !_declared.Is(Declaration.Trait.NewSlot) && inherited is MethodInfo other && other.IsVirtual &&
        other.Name == Name && HasParametersOf(other);

    internal bool HasParametersOf(MethodInfo other) =>
        other._typeArguments.Length == _typeArguments.Length && other._declared.Parameters == _declared.Parameters &&
        (!HasKnownTypes || !other.HasKnownTypes || Type.AreSame(
            new MethodInfo(other.DeclaringType, other._declared, _typeArguments).ParameterTypes, ParameterTypes));
  }

  public sealed class ConstructorInfo : MethodBase {
    internal ConstructorInfo(Type owner, Declaration declared) : base(owner, declared, null) {}

    public override MemberTypes MemberType => MemberTypes.Constructor;

    public object Invoke(BindingFlags invokeAttr, Binder binder, object[] parameters, CultureInfo culture) =>
        Invoke(parameters);

    public object Invoke(object[] parameters) {
      if (IsStatic || DeclaringType.IsAbstract)
        throw new MemberAccessException("Cannot create an instance of " + DeclaringType + " with this constructor.");
      if (DeclaringType.Form == Form.Nullable) return Calls.Coerce(parameters[0], DeclaringType);
      return Run(null, parameters);
    }

    public static bool operator ==(ConstructorInfo left, ConstructorInfo right) => Equals(left, right);
    public static bool operator !=(ConstructorInfo left, ConstructorInfo right) => !Equals(left, right);
  }
}
