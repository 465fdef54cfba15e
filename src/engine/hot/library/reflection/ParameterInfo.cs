namespace System.Reflection {
  public sealed class ParameterInfo : ICustomAttributeProvider {
    readonly MethodBase _method;
    readonly Declaration _declared;
    Type _type;

    internal ParameterInfo(MethodBase method, int position) {
      _method = method;
      _declared = Declaration.ParameterAt(method._declared.Member, position);
      Position = position;
    }

    public string Name => _declared.Name;
    public int Position { get; }
    public MemberInfo Member => _method;
    public Type ParameterType => _type ?? (_type = _method.Resolve(_declared.Type));
    public bool IsIn => _declared.Is(Declaration.Trait.In);
    public bool IsOut => _declared.Is(Declaration.Trait.Out);
    public bool IsOptional => _declared.Is(Declaration.Trait.Optional);
    public bool IsRetval => Position < 0;
    public bool HasDefaultValue => _declared.Constant != 0;
    public ParameterAttributes Attributes =>
        (IsIn ? ParameterAttributes.In : 0) | (IsOut ? ParameterAttributes.Out : 0) |
        (IsOptional ? ParameterAttributes.Optional : 0) | (HasDefaultValue ? ParameterAttributes.HasDefault : 0);

    public object DefaultValue {
      get {
        if (!HasDefaultValue) return IsOptional ? Type.Missing : DBNull.Value;
        object value = Declaration.ValueOf(_declared.Constant);
        Type type = Nullable.GetUnderlyingType(ParameterType) ?? ParameterType;
        return value != null && type.IsEnum ? Enum.ToObject(type, value) : value;
      }
    }

    public object[] GetCustomAttributes(bool inherit) => GetCustomAttributes(typeof(object), inherit);
    public object[] GetCustomAttributes(Type attributeType, bool inherit) =>
        AttributeReader.Read(_method.DeclaringType, _declared, attributeType);
    public bool IsDefined(Type attributeType, bool inherit) => GetCustomAttributes(attributeType, inherit).Length != 0;

    public override string ToString() => ParameterType.NameInSignature + " " + Name;

    /// What `Calls` takes for a value.
    internal object Passed(object value) {
      if (value == Type.Missing) {
        value = HasDefaultValue ? DefaultValue
                                : throw new ArgumentException(
                                    "Missing parameter does not have a default value.", "parameters");
      }
      if (!ParameterType.IsByRef) return Calls.Coerce(value, ParameterType);
      Array cell = Array.CreateInstance(ParameterType.Element, 1);
      if (value != null) cell.SetValue(Calls.Coerce(value, ParameterType.Element), 0);
      return cell;
    }
  }

  public sealed class Missing {
    public static readonly Missing Value = new Missing();

    Missing() {}
  }
}
