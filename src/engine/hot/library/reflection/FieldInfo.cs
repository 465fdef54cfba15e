namespace System.Reflection {
  public sealed class FieldInfo : MemberInfo {
    readonly Declaration _declared;
    Type _type;

    internal FieldInfo(Type owner, Declaration declared) {
      DeclaringType = owner;
      _declared = declared;
    }

    public override string Name => _declared.Name;
    public override MemberTypes MemberType => MemberTypes.Field;
    public override Type DeclaringType { get; }
    public Type FieldType => _type ?? (_type = DeclaringType.Resolve(_declared.Type));
    public bool IsStatic => _declared.Is(Declaration.Trait.Static);
    public bool IsInitOnly => _declared.Is(Declaration.Trait.ReadOnly);
    public bool IsNotSerialized => _declared.Is(Declaration.Trait.NotSerialized);
    public bool IsLiteral => _declared.Constant != 0;
    public bool IsSpecialName => !IsStatic && DeclaringType.IsEnum;
    public FieldAttributes Attributes =>
        (FieldAttributes)(_declared.Access + 1) | (IsStatic ? FieldAttributes.Static : 0) |
        (IsInitOnly ? FieldAttributes.InitOnly : 0) | (IsLiteral ? FieldAttributes.Literal : 0) |
        (IsNotSerialized ? FieldAttributes.NotSerialized : 0);
    public bool IsPublic => _declared.Access == Declaration.Reach.Public;
    public bool IsFamily => _declared.Access == Declaration.Reach.Protected;
    public bool IsAssembly => _declared.Access == Declaration.Reach.Internal;
    public bool IsPrivate => _declared.Access == Declaration.Reach.Private;
    public bool IsFamilyOrAssembly => _declared.Access == Declaration.Reach.ProtectedOrInternal;
    public bool IsFamilyAndAssembly => _declared.Access == Declaration.Reach.ProtectedAndInternal;

    public object GetRawConstantValue() =>
        IsLiteral ? Declaration.ValueOf(_declared.Constant) : throw new InvalidOperationException();

    public object GetValue(object obj) {
      if (IsLiteral) return FieldType.IsEnum ? Enum.ToObject(FieldType, GetRawConstantValue()) : GetRawConstantValue();
      return Calls.LoadField(DeclaringType, _declared.Member, Target(obj));
    }

    public void SetValue(object obj, object value, BindingFlags invokeAttr, Binder binder,
                         Globalization.CultureInfo culture) => SetValue(obj, value);

    public void SetValue(object obj, object value) {
      if (IsLiteral) throw new FieldAccessException("Cannot set a constant field.");
      if (IsInitOnly && DeclaringType.Origin != Origin.Guest)
        throw new FieldAccessException("Cannot set a read-only field.");
      Calls.StoreField(DeclaringType, _declared.Member, Target(obj), Calls.Coerce(value, FieldType));
    }

    public override string ToString() => FieldType.NameInSignature + " " + Name;
    public static bool operator ==(FieldInfo left, FieldInfo right) => (object)left == (object)right;
    public static bool operator !=(FieldInfo left, FieldInfo right) => (object)left != (object)right;

    internal override Declaration Declared => _declared;

    object Target(object obj) {
      if (IsStatic) return null;
      if (obj == null) throw new TargetException("Non-static field requires a target.");
      if (DeclaringType.IsInstanceOfType(obj)) return obj;
      throw new ArgumentException("Field '" + Name + "' defined on type '" + DeclaringType +
                                  "' is not a field on the target object which is of type '" + obj.GetType() + "'.");
    }
  }
}
